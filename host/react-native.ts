/** React Native's surface for the browser: react-native-web, and in place of its own what it lacks or does otherwise. */
import './react-native/layoutEvents';
import './react-native/focusedInput';

export * from 'react-native-web';
export { requireNativeComponent } from './nativeViews';
export { Alert } from './react-native/Alert';
export { AppState } from './react-native/AppState';
export { BackHandler } from './react-native/BackHandler';
export { codegenNativeCommands } from './react-native/codegenNativeCommands';
export { Dimensions, useWindowDimensions } from './react-native/Dimensions';
export { Image } from './react-native/Image';
export { LayoutAnimation } from './react-native/LayoutAnimation';
export { Linking } from './react-native/Linking';
export { PermissionsAndroid } from './react-native/PermissionsAndroid';
export { Share } from './react-native/Share';
export { TurboModuleRegistry } from './react-native/TurboModuleRegistry';
