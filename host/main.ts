/** Starts the phone in the browser window, then the app on it. */
import { AppRegistry } from 'react-native';
import { becomeOnlyWindow } from './onlyWindow';
import { startPhone } from './phone';

try {
  await becomeOnlyWindow();
  await startPhone();
} catch (error) {
  // Most likely the browser lets this page keep nothing, and every drawing would be lost.
  window.alert(`Vyn can't start in this window. ${error instanceof Error ? error.message : error}`);
  throw error;
}
await import('#/index');
AppRegistry.runApplication('Vyn', { rootTag: document.getElementById('root')! });
