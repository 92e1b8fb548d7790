// biome-ignore-all lint/correctness/useHookAtTopLevel: __subscribePlivex is a hook by another name
import { useCallback, useMemo, useState, useSyncExternalStore } from 'react';
import type { ImageStyle, StyleProp, TextStyle } from 'react-native';
import { __resolveProp, __resolveStyle, type StyleFunction, type StyleObject, type StyleTracker } from './resolveStyle';
import {
  getManualDark,
  getTokenStore,
  notifyTokenStoreListeners,
  setManualDark,
  setTokenStore,
  subscribeTokenStore,
} from './tokenStore';
import type { TokenStore } from './tokens';
import { createTrackingProxy, getDepValue, type TokenReads } from './tracking';

function createTracker() {
  const current: TokenReads = new Map();
  let version = 0;
  let compared: TokenStore | undefined;
  /** Grows when a token that was read has another value than the one seen. */
  const getVersion = () => {
    const tokens = getTokenStore();
    if (tokens === compared) return version;
    compared = tokens;
    let changed = false;
    for (const [path, seen] of current) {
      const value = getDepValue(tokens, path);
      if (Object.is(value, seen)) continue;
      current.set(path, value);
      changed = true;
    }
    if (changed) version++;
    return version;
  };
  return { current, getVersion };
}

/** Renders the component again when a token that it read through the tracker has changed, and only then. */
export function __subscribePlivex(): StyleTracker {
  const [tracker] = useState(createTracker);
  useSyncExternalStore(subscribeTokenStore, tracker.getVersion);
  return tracker;
}

type Styleable = StyleProp<StyleObject> | StyleFunction<StyleObject>;

export interface Styled {
  /** Resolves a style, or a list of them. The result fits every kind of view. */
  (style: Styleable | readonly Styleable[]): StyleProp<TextStyle & ImageStyle>;
  /** Resolves any other property that depends on tokens: `color={styled.prop(({ colors }) => colors.text)}`. */
  prop<V>(value: V | ((tokens: TokenStore) => V)): V;
}

/**
 * Resolves styles that may be functions of the tokens. The component renders again when a token that they read has
 * changed, and only then.
 */
export function useStyled(): Styled {
  const tracker = __subscribePlivex();
  return useMemo(() => {
    const styled = (style: unknown) => __resolveStyle(style, tracker);
    return Object.assign(styled, { prop: (value: unknown) => __resolveProp(value, tracker) }) as Styled;
  }, [tracker]);
}

/** The tokens, for use outside styles. The component renders again when one that it read has changed. */
export function usePlivex(): TokenStore {
  const tracker = __subscribePlivex();
  const tokens = getTokenStore();
  return useMemo(() => createTrackingProxy(tokens, tracker.current), [tokens, tracker]);
}

/** A number, text or flag derived from the tokens. The component renders again when it changes. */
export function useTokenDerived<V>(select: (tokens: TokenStore) => V): V {
  return useSyncExternalStore(subscribeTokenStore, () => select(getTokenStore()));
}

/** Whether the app is dark, and how to change it. */
export function useTheme() {
  const theme = usePlivex().dark;
  const setTheme = useCallback((dark: boolean) => {
    setManualDark(dark);
    // The new scheme's colours follow with the provider's next render.
    setTokenStore({ ...getTokenStore(), dark, colorScheme: dark ? 'dark' : 'light' });
    notifyTokenStoreListeners();
  }, []);
  const toggleTheme = useCallback(() => setTheme(!(getManualDark() ?? theme)), [setTheme, theme]);
  return { theme, setTheme, toggleTheme };
}
