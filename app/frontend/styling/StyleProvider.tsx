/*
 * Gathers what the tokens depend on (theme config, CSS variables, insets, live and settled window,
 * font scale, reduced motion, appearance), resolves it into one record and publishes that in the
 * token store. Publishing has two steps: the store is replaced during the render, and its
 * subscribers are called from a layout effect after the commit. The children sit behind a memo, so
 * a component below follows a change through its own subscription, not because the provider
 * rendered.
 */
import { memo, type ReactNode, useEffect, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { AccessibilityInfo, Dimensions, PixelRatio, useColorScheme } from 'react-native';
import { resolveTokens } from './resolveTokens';
import { getSettledWindow, getWindow, setWindowBreakpoints, subscribeWindow } from './settledWindow';
import { appCSSVariables, appStyleConfig } from './theme';
import { getManualDark, notifyTokenStoreListeners, setTokenStore, subscribeManualDark } from './tokenStore';
import type { CSSVariableSet, Insets, StyleConfig } from './tokens';

interface StyleProviderProps {
  children: ReactNode;
  config?: StyleConfig;
  cssVars?: CSSVariableSet;
  insets?: Insets;
}

/**
 * Shared constant, because a new default object in every render would change a dependency of the
 * memo and resolve the tokens each time.
 */
const NO_INSETS: Insets = { top: 0, bottom: 0, left: 0, right: 0 };

/** Keeps the tokens in step with theme, appearance, window and insets. Components below follow on their own. */
export function StyleProvider({
  children,
  config = appStyleConfig,
  cssVars = appCSSVariables,
  insets = NO_INSETS,
}: StyleProviderProps) {
  const screens = config.theme?.screens;
  useMemo(() => setWindowBreakpoints(screens), [screens]);

  const { width, height, scale } = useLiveWindow();
  const { width: settledWidth, height: settledHeight } = useSyncExternalStore(subscribeWindow, getSettledWindow);
  const reducedMotion = useReducedMotion();
  const fontScale = PixelRatio.getFontScale();
  const colorScheme = useAppColorScheme(config.darkMode);

  const tokens = useMemo(
    () =>
      resolveTokens({
        colorScheme,
        screenWidth: width,
        screenHeight: height,
        screenScale: scale,
        settled: { width: settledWidth, height: settledHeight },
        fontScale,
        insets,
        reducedMotion,
        config,
        cssVars,
      }),
    [colorScheme, width, height, scale, settledWidth, settledHeight, fontScale, insets, reducedMotion, config, cssVars],
  );
  // Installed during the render, so that everything that renders after it reads the new values.
  setTokenStore(tokens);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new store is announced once
  useLayoutEffect(notifyTokenStoreListeners, [tokens]);

  return <StableChildren>{children}</StableChildren>;
}

/** Keeps the provider's own renders from reaching what it holds. */
const StableChildren = memo(({ children }: { children: ReactNode }) => children);

function useLiveWindow() {
  // Kept as state, not read through useSyncExternalStore, because getWindow builds a new object on
  // every call and a snapshot has to be stable.
  const [window, setWindow] = useState(getWindow);
  useEffect(() => {
    const follow = () => setWindow(getWindow());
    const subscription = Dimensions.addEventListener('change', follow);
    // The size measured by the root view arrives here without a platform event, so both sources
    // are needed.
    const unsubscribe = subscribeWindow(follow);
    // Picks up a change that came after the first render but before these subscriptions existed.
    follow();
    return () => {
      subscription.remove();
      unsubscribe();
    };
  }, []);
  return window;
}

function useReducedMotion(): boolean {
  const [reduced, setReduced] = useState(false);
  useEffect(() => {
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', setReduced);
    // A phone that can't tell counts as one that keeps its motion.
    AccessibilityInfo.isReduceMotionEnabled().then(setReduced, () => {});
    return () => subscription.remove();
  }, []);
  return reduced;
}

function useAppColorScheme(darkMode: StyleConfig['darkMode'] = 'system') {
  const system = useColorScheme();
  const manualDark = useSyncExternalStore(subscribeManualDark, getManualDark);
  // A manual choice counts in "manual" mode alone: there, false gives "light" even on a dark
  // phone, while null falls back to the system.
  const dark = darkMode === 'manual' && manualDark !== null ? manualDark : system === 'dark';
  return dark ? 'dark' : 'light';
}
