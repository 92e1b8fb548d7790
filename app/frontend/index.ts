// The theme comes first: loading it makes style sheets keep their function entries.
import '#/styling/theme';
import { AppRegistry } from 'react-native';
import { setupUiFont } from '#/components/ui/fonts';
import { App } from './App';
import { completeUrl } from './lib/startup/completeUrl';
import { setupCrashReporting } from './lib/startup/crashReporting';

completeUrl();
setupUiFont();
setupCrashReporting();
AppRegistry.registerComponent('Vyn', () => App);
