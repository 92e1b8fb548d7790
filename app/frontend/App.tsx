/*
 * Builds the tree of providers around the navigator and ties the app to the window it runs in. The
 * insets come from the phone's slots or the safe area and go into the styles, the measured root
 * reports its place and size on layout, and a listener hides the system bars again. Nesting order
 * matters: a component that reads a context has to stand below its provider, as RootNavigator does
 * below AuthProvider.
 */
import { type ReactNode, useCallback, useEffect, useMemo, useRef } from 'react';
import { AppState, View } from 'react-native';
import { type EdgeInsets, SafeAreaProvider, useSafeAreaInsets } from 'react-native-safe-area-context';
import { Toaster } from '#/components/ui/app/Toast';
import { DoubleTapGuard } from '#/components/ui/DoubleTapGuard';
import { PortalHost } from '#/components/ui/Portal';
import { reportPortalHostRect } from '#/components/ui/portalHost';
import { reassertSystemBars } from '#/lib/systemActions';
import { EngineProvider, useVynValueState, VynKeyboardProvider } from '#/native-package';
import { MediaProvider } from '#/state/MediaContext';
import { reportMeasuredWindowSize, StyleProvider, StyleSheet } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { AppearanceSync } from './AppearanceSync';
import { armSplashFallback } from './lib/startup/bootGates';
import { RootNavigator } from './RootNavigator';
import { CollabProvider } from './state/collab/CollabProvider';
import { AuthProvider } from './state/session/AuthContext';

/**
 * The safe area provider stands outside AppShell because AppShell itself reads the insets, and a
 * hook cannot see a provider that its own component renders.
 */
export function App() {
  return (
    <SafeAreaProvider>
      <VynKeyboardProvider>
        <AppShell />
      </VynKeyboardProvider>
    </SafeAreaProvider>
  );
}

export function AppShell() {
  const insets = useAppInsets(useSafeAreaInsets());
  useImmersive();
  // Armed once per mount; what the call returns is handed to React as the cleanup.
  useEffect(() => armSplashFallback(8000), []);

  return (
    <StyleProvider insets={insets} config={appStyleConfig}>
      <AppearanceSync />
      <AuthProvider>
        <CollabProvider>
          <EngineProvider>
            <MediaProvider>
              <MeasuredRoot>
                <DoubleTapGuard>
                  <PortalHost>
                    <RootNavigator />
                    <Toaster />
                  </PortalHost>
                </DoubleTapGuard>
              </MeasuredRoot>
            </MediaProvider>
          </EngineProvider>
        </CollabProvider>
      </AuthProvider>
    </StyleProvider>
  );
}

/** Fills the window, and tells overlays and styles where it stands and how large it is. */
function MeasuredRoot({ children }: { children: ReactNode }) {
  const ref = useRef<View>(null);
  // onLayout calls this again when the size changes, so both reports follow a rotation.
  const measure = useCallback(() => {
    ref.current?.measureInWindow((x, y, width, height) => {
      reportPortalHostRect(x, y, width, height);
      reportMeasuredWindowSize(width, height);
    });
  }, []);
  return (
    <View ref={ref} style={styles.root} onLayout={measure}>
      {children}
    </View>
  );
}

/** The phone's own insets once it has reported them, else those of the safe area. */
export function useAppInsets(safeArea: EdgeInsets): EdgeInsets {
  // A flag of its own is needed because 0 is a valid inset and cannot stand for "not reported
  // yet".
  const seen = useVynValueState('__vynInsetSeen') > 0;
  const top = useVynValueState('__vynInsetTop');
  const bottom = useVynValueState('__vynInsetBottom');
  const left = useVynValueState('__vynInsetLeft');
  const right = useVynValueState('__vynInsetRight');
  // Depends on the single numbers, so a new safeArea object with equal values still gives back the
  // same result object.
  return useMemo(() => {
    if (seen) return { top, bottom, left, right };
    return { top: safeArea.top, bottom: safeArea.bottom, left: safeArea.left, right: safeArea.right };
  }, [seen, top, bottom, left, right, safeArea.top, safeArea.bottom, safeArea.left, safeArea.right]);
}

/** The system shows its bars again behind the app's back: hide them at each return to the foreground. */
export function useImmersive() {
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      // Going to the background also fires a change; the bars are hidden only on the way back.
      if (state === 'active') reassertSystemBars();
    });
    return () => subscription.remove();
  }, []);
}

const styles = StyleSheet.create({
  root: { flex: 1 },
});
