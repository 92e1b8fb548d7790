/** Every browser test file starts on a fresh phone; what a test renders fills its screen as the app does. */
import './page.css';
import { keepInMemoryOnly } from './durable';
import { registerFont } from './modules/fonts';
import { startPhone } from './phone';

const screen = document.createElement('style');
screen.textContent = 'body > div { display: flex; flex-direction: column; height: 100%; }';
document.head.append(screen);

// The test browser leaves bundler constants alone.
Object.assign(globalThis, { __DEV__: true });

keepInMemoryOnly();
await startPhone();
// Texts are as wide as in the app, whatever fonts the machine has.
await registerFont('IBM Plex Sans', 'asset://fonts/IBMPlexSans-Variable.ttf');
