// The theme comes first: loading it makes style sheets keep their function entries.
import '#/styling/theme';
import { AppRegistry } from 'react-native';
import { setupUiFont } from '#/components/ui/fonts';
import { App } from './App';
import { setupCrashReporting } from './lib/startup/crashReporting';

setupUiFont();
setupCrashReporting();
AppRegistry.registerComponent('Vyn', () => App);
