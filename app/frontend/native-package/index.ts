/** The public surface of the native package: everything the app takes from it. */
import * as VynFs from './fs';

export { areBearable, bearableName } from './bearable';
export * from './brushPacks';
export { create, type PlainStore } from './create';
export { createVynEngine, type EngineHolder, EngineProvider, useEngine } from './engine';
export { addEngineEventListener, installEngineEventMux, readEngineEvent } from './engineEvents';
export type * from './engineEventTypes';
export type * from './engineTypes';
export { vynFonts } from './fonts';
export { safeFileName } from './fs';
export { vynMessaging } from './messaging';
export type * from './moduleTypes';
export { getVynModule } from './nativeModules';
export {
  createVynStackNavigator,
  useVynNavigation,
  useVynRoute,
  type VynNavigation,
  VynNavigationContainer,
  type VynRoute,
} from './navigation';
export { VynNotificationImportance, vynNotification } from './notification';
export { vynSecureStore } from './secureStore';
export {
  useVynBoolState,
  useVynJsonState,
  useVynRefState,
  useVynSlot,
  useVynState,
  useVynStringState,
  useVynValue,
} from './slotHooks';
export {
  getVynData,
  getVynValue,
  setVynData,
  setVynValue,
  subscribeVynValue,
  useVynDataState,
  useVynValueState,
} from './slots';
export {
  hideSplashScreen,
  onSplashAnimationEnd,
  setSplashNight,
  splashScreenAnimationDone,
  splashScreenVisible,
} from './splashScreen';
export { attachVynStoreKv, detachVynStoreKv, flushVynStores } from './storedCopies';
export { createVynStore, type VynStore, type VynStoreOptions } from './stores';
export { type VynMotionGrid, vynVideoMotion } from './videoMotion';
export * from './views/VynAccordion';
export * from './views/VynAnimatedView';
export * from './views/VynBind';
export * from './views/VynBlurView';
export * from './views/VynBrushPreview';
export * from './views/VynCamera';
export * from './views/VynGestureHandler';
export * from './views/VynKeyboardProvider';
export { default as VynKeyboardProvider } from './views/VynKeyboardProvider';
export * from './views/VynLayerList';
export * from './views/VynLayerThumb';
export * from './views/VynLayoutTransition';
export * from './views/VynLiquidGlass';
export * from './views/VynLottie';
export * from './views/VynShadow';
export * from './views/VynSurface';
export * from './views/VynSwatches';
export * from './views/VynSwipeable';
export * from './views/VynTable';
export * from './views/VynTiming';
export * from './views/VynVideoTrack';
export * from './views/VynWebView';
export * from './views/VynWheel';
export { vynWebFsAvailable, vynWebFsDelete, vynWebFsList, vynWebFsRead, vynWebFsWrite } from './webFs';
export { VynFs };
