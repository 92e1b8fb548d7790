/** React Native's surface for the browser: react-native-web, plus what it lacks. */
// @ts-expect-error react-native-web ships no types
export * from 'react-native-web';
export { requireNativeComponent } from './nativeViews';

export const TurboModuleRegistry = { get: () => null, getEnforcing: () => null };
