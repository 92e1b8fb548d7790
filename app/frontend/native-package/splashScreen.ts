/*
 * Passes splash screen calls on to the native module, with a neutral answer for when it is absent.
 */
import { answerOr, NativeVynSplashScreen, noSubscription, onDeviceEvent } from './nativeModules';

export const hideSplashScreen = (options: { policy?: 'finish' } = {}) =>
  answerOr<void>(undefined, () => NativeVynSplashScreen()?.hide(options));

/**
 * The module must be present at the time of subscribing; otherwise the listener is not attached.
 */
export const onSplashAnimationEnd = (listener: (event: unknown) => void) =>
  NativeVynSplashScreen() ? onDeviceEvent('vynSplashScreenAnimationEnd', listener) : noSubscription;

/** Draws the splash for a dark or a light phone; null follows the system again. */
export const setSplashNight = (night?: boolean | null) =>
  answerOr<void>(undefined, () => {
    const splash = NativeVynSplashScreen();
    // The loose comparison takes undefined like null, while false is a real choice and sets a
    // light override.
    return night == null ? splash?.clearNightOverride?.() : splash?.setNightOverride?.(night);
  });

export const splashScreenAnimationDone = () => answerOr(false, () => NativeVynSplashScreen()?.animationDone?.());
export const splashScreenVisible = () => answerOr(false, () => NativeVynSplashScreen()?.isVisible?.());
