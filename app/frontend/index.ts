// The theme comes first: loading it makes style sheets keep their function entries.
import '#/styling/theme';
import { AppRegistry } from 'react-native';
import { setupUiFont } from '#/components/ui/fonts';
import { setupCrashReporting } from '#/lib/crashReporting';
import { App } from './App';

setupUiFont();
setupCrashReporting();
AppRegistry.registerComponent('Vyn', () => App);
