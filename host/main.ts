/** Starts the phone in the browser window, then the app on it. */
import '#/index';
import { AppRegistry } from 'react-native';

AppRegistry.runApplication('Vyn', { rootTag: document.getElementById('root')! as never });
