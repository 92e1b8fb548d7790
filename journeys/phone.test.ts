/** The app on a phone, from its start to a room with voice and a camera. Each test goes on where the last one ended. */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { HttpTransportType, type HubConnection, HubConnectionBuilder, LogLevel } from '@microsoft/signalr';
import { afterAll, afterEach, beforeAll, expect, inject, test } from 'vitest';
import { startPhone } from './phone/phone.ts';

/** The server's address is written into the bundle, but its port differs each time: the phone looks this name up. */
const SERVER_NAME = 'vyn.test';
const BUNDLE = 'dist/phoneTest';

/**
 * Holds the address of the server that the global setup started, including its port.
 */
const address = inject('address');
let phone: ReturnType<typeof startPhone>;
/**
 * The second person in the room. The room test sets it and the reaction test goes on using it, so
 * these tests need their order.
 */
let guest: HubConnection | undefined;

/**
 * Makes an identity token of three parts joined by dots, with "{}" as the head and an empty
 * signature, and trades it for a session. The e-mail comes from the name in lower case, so each
 * name stands for one account.
 */
async function signIn(name: string) {
  const claims = btoa(JSON.stringify({ email: `${name.toLowerCase()}@phone.test`, name }));
  const reply = await fetch(`${address}/auth/signin/google`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ idToken: `${btoa('{}')}.${claims}.` }),
  });
  return (await reply.json()).data;
}

beforeAll(async () => {
  const env = { ...process.env, VYN_API_BASE_URL: `http://${SERVER_NAME}` };
  await promisify(execFile)(process.execPath, ['tools/bundle.mjs', BUNDLE], { env });
  // Signs in over the network before the phone starts and puts the result into its secure storage.
  // The app then finds a session there and needs no sign-in screen.
  const { sessionToken, refreshToken, user } = await signIn('Ada');
  phone = startPhone(`${BUNDLE}/vyn.js`, {
    stored: { 'auth.sessionToken': sessionToken, 'auth.refreshToken': refreshToken, 'auth.user': JSON.stringify(user) },
    // Swaps the name for the server's real host and port. It replaces just the part after the two
    // slashes, so the scheme stays as it was and the rule serves both HTTP and WebSocket
    // addresses.
    locate: (url) => url.replace(`//${SERVER_NAME}`, `//${new URL(address).host}`),
  });
  // However long the bundler takes, it ends by itself.
}, 0);

// Nothing here empties the list, so an error in one test also fails those that follow it.
afterEach(() => expect(phone.exceptions).toEqual([]));

afterAll(async () => {
  // There is no guest if the run ended before the room test, and no phone if the preparation
  // failed. The question marks keep such a failure from being covered by a second one.
  await guest?.stop();
  phone?.stop();
});

test('the app starts signed in and shows its canvas', async () => {
  await phone.until(() => phone.views().some(({ name }) => name === 'VynSurface'), 'There is no canvas');
  await phone.until(() => phone.texts().includes('Untitled'), 'There is no drawing');
});

test.each([
  ['layers', 'New Layer'],
  ['inspector', 'Brush Inspector'],
  ['settings', 'Canvas, input, performance & account'],
  ['room', 'Start session'],
  ['chat', 'Everyone in this session'],
  ['collabSettings', 'Call settings'],
  ['measure', 'Measurement'],
  ['extensions', 'Apps that run inside Vyn'],
  ['labs', 'Beaker'],
  ['cbt', 'Computer-based tests'],
])('the panel "%s" is drawn', async (panel, text) => {
  // Panels open and close by a number in a slot, so "layers" becomes "ui:layersOpen" with 1 for
  // open and 0 for closed. This leaves out the buttons that would normally lead there.
  phone.setSlot(`ui:${panel}Open`, 1);
  await phone.until(() => phone.texts().includes(text), `The panel does not show "${text}"`);
  phone.setSlot(`ui:${panel}Open`, 0);
});

test('a row of the layers panel is swiped with all it shows, also where its numbers are', async () => {
  await phone.press('1 item');
  // A view without a command gives undefined, which the pattern reads as the word "undefined" and
  // so does not match.
  const isOpen = () => phone.views().some(({ props }) => /^openRight/.test(props.command));
  await phone.until(isOpen, "A tap on a number does not reach the row (a text can't let touches through)");
  const moved = phone.views().filter(({ name, props }) => name === 'RCTView' && /^swipe/.test(props.testID));
  // Collects the views that do not say `collapsable: false` outright. One where the attribute is
  // missing counts as well.
  const emptied = moved.filter(({ props }) => props.collapsable !== false).map(({ props }) => props.testID);
  expect(emptied, 'React Native takes out what is in these views, unless "collapsable" is false').toEqual([]);
});

test('in the library a tap on a name opens what has it, also while the keyboard is up', async () => {
  // Both return a function instead of an answer, because `until` has to ask again until the text
  // comes or goes.
  const isIn = (text: string) => () => phone.texts().includes(text);
  const isGone = (text: string) => () => !isIn(text)();
  const openLibrary = async () => {
    await phone.press('Menu');
    await phone.press('Open');
  };
  await openLibrary();
  await phone.press('New Folder');
  await phone.type('Folder name', 'Maths');
  // The first press on "New Folder" opened the field for the name, and this one confirms it. "New
  // Drawing" works the same way below.
  await phone.press('New Folder');
  await phone.press('Maths');
  await phone.until(isGone('My Drawings'), "The folder did not open (a text can't let touches through)");
  await phone.press('New Drawing');
  await phone.type('Drawing name', 'Circles');
  await phone.press('New Drawing');
  // "Modified" belongs to the library, so its disappearance is the sign that a drawing has taken
  // the library's place.
  await phone.until(isGone('Modified'), 'The new drawing did not open');

  await openLibrary();
  await phone.press('Circles');
  await phone.until(isGone('Modified'), "The drawing did not open (a text can't let touches through)");
  await openLibrary();
  await phone.press('Search');
  // Typing is what brings up the keyboard, and the tap on the result must work on the first try
  // while it is up.
  await phone.type('Search drawings or folders…', 'Circ');
  await phone.press('Circles');
  await phone.until(isGone('Modified'), 'The drawing did not open: the tap only hid the keyboard');
});

test('"Save & Share" hands the picture to the share sheet', async () => {
  await phone.press('Export');
  await phone.press('Save & Share');
  const missing = 'No file reached the share sheet (on Android, React Native\'s "Share" passes on texts alone)';
  await phone.until(() => phone.shared.length > 0, missing);
  expect(phone.shared).toEqual([{ mime: 'image/png', content: btoa('a picture') }]);
  await phone.press('Close');
});

test('a room opens, and who joins it draws on the same canvas', async () => {
  phone.setSlot('ui:roomOpen', 1);
  await phone.press('Start session');
  // Finds the code by its form, six characters from A to Z and 2 to 9: "K7PQ2M" would fit, while a
  // code with a 0 or 1 would not. `until` returns what it found, so the code can be used to join.
  const code = await phone.until(() => phone.texts().find((text) => /^[A-Z2-9]{6}$/.test(text)), 'No room opened');

  const { sessionToken, user } = await signIn('Ben');
  guest = new HubConnectionBuilder()
    .withUrl(`${address}/hubs/collaboration`, {
      transport: HttpTransportType.WebSockets,
      accessTokenFactory: () => sessionToken,
    })
    .configureLogging(LogLevel.None)
    .build();
  await guest.start();
  await guest.invoke('JoinRoom', code, user.id, 'Ben', null);
  await phone.until(() => phone.texts().includes('Ben'), 'Nobody joined');
  // Two points, (10, 10) and (90, 90), both with p at 0.5.
  const points = [10, 90].map((at) => ({ x: at, y: at, p: 0.5 }));
  await guest.invoke('SendStroke', { id: 'line', kind: 'stroke', brushId: 'pen', brushState: {}, points });
  await phone.until(() => phone.strokes.length > 0, 'No stroke arrived');
  expect(JSON.parse(phone.strokes[0]!)).toEqual(points);
});

test('in a room one reacts while one writes in its chat', async () => {
  const heard: string[] = [];
  // The listener is in place before the reaction is sent, since the event is not repeated for
  // those who listen later.
  guest!.on('ReactionReceived', ({ emoji }) => heard.push(emoji));
  phone.setSlot('ui:chatOpen', 1);
  await phone.type('Message everyone', 'Hello');
  await phone.press('React 👍');
  await phone.until(() => heard.length > 0, 'No reaction arrived: the tap only hid the keyboard');
  phone.setSlot('ui:chatOpen', 0);
});

test('in a room voice connects, and the camera shows its picture', async () => {
  // Any one connection is enough. These are real WebRTC connections running in Node, so the state
  // comes from an actual handshake.
  const isConnected = () => phone.connections.some(({ connectionState }) => connectionState === 'connected');
  await phone.until(isConnected, 'Voice did not connect');
  await phone.press('Turn camera on');
  const picture = await phone.until(() => phone.views().find(({ name }) => name === 'VynVideoTrack'), 'No picture');
  const missing = 'The view of the camera\'s picture gets no "trackId" (plain data alone reaches a native view)';
  // The view can exist without a usable track, so finding it is not enough.
  expect(picture.props.trackId, missing).toBeTruthy();
});
