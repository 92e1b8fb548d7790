import { DeviceEventEmitter, NativeModules, TurboModuleRegistry } from 'react-native';
import type {
  VynFonts,
  VynFs,
  VynMessaging,
  VynNotification,
  VynSplashScreen,
  VynSystemModule,
  VynVideoMotion,
} from './moduleTypes';

/**
 * A native module of the package, or null on a device or build without it. Ask again at each use: a module may
 * register late, and everything built on one must work without it.
 */
export function getVynModule<T extends object>(name: string): T | null {
  try {
    const module = TurboModuleRegistry?.get(name);
    if (module) return module as unknown as T;
  } catch {
    // A failing registry counts as one that does not know the module: the older table may.
  }
  return (NativeModules?.[name] as T | undefined) ?? null;
}

export const NativeVynNotification = () => getVynModule<VynNotification>('VynNotification');
export const NativeVynSplashScreen = () => getVynModule<VynSplashScreen>('VynSplashScreen');
export const NativeVynFonts = () => getVynModule<VynFonts>('VynFonts');
export const NativeVynSystemModule = () => getVynModule<VynSystemModule>('VynSystemModule');
export const NativeVynMessaging = () => getVynModule<VynMessaging>('VynMessaging');
export const NativeVynVideoMotion = () => getVynModule<VynVideoMotion>('VynVideoMotion');
export const NativeVynFs = () => getVynModule<VynFs>('VynFs');

/** The native answer; `neutral` when module or method is missing, the call fails or answers nothing. */
export async function answerOr<T>(neutral: T, call: () => T | Promise<T> | null | undefined): Promise<T> {
  try {
    return (await call()) ?? neutral;
  } catch {
    return neutral;
  }
}

export function onDeviceEvent<Payload>(event: string, listener: (payload: Payload) => void): () => void {
  const subscription = DeviceEventEmitter.addListener(event, listener);
  return () => subscription.remove();
}

/** The remover of a subscription that was never made. */
export const noSubscription = () => {};
