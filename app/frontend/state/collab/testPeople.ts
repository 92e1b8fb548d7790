/** People in the rooms of the real server, each with the whole app on a device of their own. */
import { tmpdir } from 'node:os';
import { afterEach, beforeEach, vi } from 'vitest';
import type { ConnectionOptions } from '#/lib/collab/connection';
import type { VynEngine } from '#/native-package';
import type { Ink } from '../../../../host/engine/model';
import { createServerApp } from '../../../../server/app';
import { createHub, type Hub } from '../../../../server/hub/hub';
import { createNetwork, memoryConnection, type Network } from '../../../../server/hub/testNetwork';
import { createSessions } from '../../../../server/sessions';
import { memoryStore, type Store } from '../../../../server/store';
import { type App, newDevice, startApp } from '../drawings/testApp';
import { draw } from './canvas/testHands';

// Real signatures take real time.
vi.mock('hono/jwt', () => ({
  // The two must mirror each other: a token is the claims as plain JSON, and `verify` parses just
  // that. Neither looks at a key or an expiry time.
  sign: async (claims: object) => JSON.stringify(claims),
  verify: async (token: string) => JSON.parse(token),
}));

// Node.js has no `XMLHttpRequest`.
vi.mock('#/lib/download', () => ({ download: (address: string) => fetch(address) }));

interface Server {
  store: Store;
  hub: Hub;
  answers: ReturnType<typeof createServerApp>;
}
/**
 * Replaced as a whole by startServer. Read it through `server` or `hub()` at the time of use,
 * since a kept hub belongs to the server before a restart.
 */
let server: Server;
export const hub = () => server.hub;
/** Answers what the apps ask without a connection to a room. */
export const answer = (address: string, init?: RequestInit) =>
  server.answers.request(new URL(new URL(address).pathname, 'http://localhost'), init);

/**
 * The hub and the HTTP app share one store. Passing the old store in again keeps accounts and
 * sessions while the hub starts out new.
 */
function startServer(store: Store) {
  const hub = createHub({ store });
  server = { store, hub, answers: createServerApp({ store, hub, filesFolder: tmpdir() }) };
}

/** By their tokens. */
const networks = new Map<string, Network>();

// The clock is faked before the server starts, so time stands still until a test calls `pass`.
beforeEach(() => {
  vi.useFakeTimers({ now: 1e12 });
  for (const kind of ['info', 'warn'] as const) vi.spyOn(console, kind).mockImplementation(() => {});
  networks.clear();
  startServer(memoryStore());
  vi.stubGlobal('fetch', async (address: string, init?: RequestInit) => {
    // The Authorization header tells whose network the request travels on. A request without a
    // known token gets a fresh network, so cutting a person's network does not touch it.
    const network = networks.get(new Headers(init?.headers).get('Authorization') ?? '') ?? createNetwork();
    // With a `delayMs` of 50 the request takes 100 ms of fake time. `isUp` is read only after the
    // wait, so a network that goes down meanwhile fails the request too, and the server never sees
    // it.
    await new Promise((resolve) => setTimeout(resolve, 2 * network.delayMs));
    if (!network.isUp) throw new TypeError('Failed to fetch');
    return answer(address, init);
  });
});
afterEach(() => {
  // Has to come before the real timers return, as it clears the fake ones.
  vi.clearAllTimers();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * The async variant also lets promises settle between timers, which chains of requests and answers
 * need.
 */
export const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);

/** Forgets all rooms; every connection ends. */
export function restartServer(people: readonly Person[]) {
  // The new server stands before the connections are cut, so an app that reconnects at once finds
  // the new hub.
  startServer(server.store);
  for (const { network } of people) network.cut();
}

export type Person = ReturnType<typeof createPerson>;

/**
 * Stores the account at once but starts no app: `app`, `engine`, `client` and the like are usable
 * only after `start`. Call it inside a test, once beforeEach has made the server.
 */
export function createPerson(id: string) {
  const device = newDevice();
  const account = { id, name: `Person ${id}`, email: `${id}@school.test`, image: null, provider: 'google' };
  server.store.keep({ accounts: { [id]: account } });
  const pen: { activeStroke: Ink | null } = { activeStroke: null };
  // Nobody looks at it.
  const display = new Proxy(pen, { get: (_, name) => (name === 'activeStroke' ? pen.activeStroke : () => false) });
  let network = createNetwork();
  let app: App;
  let rooms: Awaited<ReturnType<typeof openRooms>>;

  /** The rest of the app that rooms need, in the place of its providers. */
  async function openRooms(getEngine: () => VynEngine | null) {
    const { createFsModule } = await import('../../../../host/modules/fs');
    device.nativeModules.VynFs = createFsModule(async () => {});
    // Loaded here and not at the top, because vi.doMock in `start` affects only imports that come
    // after it.
    const [{ VynFs }, { saveTokens }, { roomClient }, { collabStore }, { canvasSync, startStrokeSync }, returning] =
      await Promise.all([
        import('#/native-package'),
        import('#/lib/secureStore'),
        import('./roomClient'),
        import('./collabStore'),
        import('./strokeSync'),
        import('./canvas/returning'),
      ]);
    const [gallery, { notificationsStore }] = await Promise.all([
      import('../media/mediaStore'),
      import('../inbox/notifications'),
    ]);
    const tokens = await createSessions(server.store).open(id);
    // Registered before the tokens are saved, so the first request that carries this token already
    // finds its network.
    networks.set(`Bearer ${tokens.sessionToken}`, network);
    await saveTokens({ ...tokens, user: { ...account, isAnonymous: false } });
    collabStore.getState().setLocalUser(id, account.name);
    startStrokeSync(getEngine);
    returning.connectForDrawing(roomClient);
    return {
      client: roomClient,
      store: collabStore,
      sync: canvasSync,
      files: VynFs,
      gallery,
      notices: () => notificationsStore.get('items').map(({ title, body }) => `${title}: ${body}`),
    };
  }

  // Getters, because `start` replaces the network, the app and the rooms. A value taken out by
  // destructuring stays with the run it came from.
  return {
    id,
    device,
    pen,
    get network() {
      return network;
    },
    get app() {
      return app;
    },
    get engine() {
      return app.engine();
    },
    get core() {
      // Each read puts the silent display on the screen module again, since a restarted app may
      // have new modules.
      const { core, screen } = app.modules();
      Object.assign(screen, { display });
      return core;
    },
    get client() {
      return rooms.client;
    },
    get store() {
      return rooms.store;
    },
    get sync() {
      return rooms.sync;
    },
    room: () => rooms.store.getState(),
    get files() {
      return rooms.files;
    },
    get gallery() {
      return rooms.gallery;
    },
    notices: () => rooms.notices(),

    /** The app ends without a word. */
    quit() {
      // Marked as down before the cut, so a request made in reply to the cut already fails.
      Object.assign(network, { isUp: false, isStalled: false });
      network.cut();
    },
    /** The app, anew if it runs. `early` happens before there is a canvas. */
    async start(early?: () => unknown) {
      // Relies on `this`, so call it as `person.start()`, not as a detached function.
      this.quit();
      network = createNetwork();
      pen.activeStroke = null;
      // A constant for this run. The connection factory below would otherwise follow `network` to
      // the one of a later run.
      const mine = network;
      vi.doMock('#/lib/collab/connection', () => ({
        // `hub` is a function so that reconnecting after restartServer reaches the new hub. The
        // options the app passes come last and win over these.
        createHubConnection: (told: ConnectionOptions) =>
          memoryConnection({ hub: () => server.hub, person: account, network: mine, ...told }),
      }));
      app = await startApp(device, {
        // `early` runs once the rooms are open, so it may use `client` or `store`, but `app` is
        // not yet set to the new run.
        async beforeCanvas(engineRef) {
          rooms = await openRooms(() => engineRef.current);
          await early?.();
        },
      });
      await app.ready();
    },
  };
}

/** Each has a drawing of their own; the first one shares it. */
export async function openRoom(...ids: string[]): Promise<Person[]> {
  const people = ids.map((id) => createPerson(id));
  // One after the other, because the mocked connection module is shared: starting two at once
  // could give one person the other's connection.
  for (const person of people) {
    await person.start();
    draw(person, 5);
  }
  await pass(3000);
  const [host, ...guests] = people;
  // Not awaited, since only `pass` moves the clock and the delays on the way would not end. The
  // invite code read below exists only after that pass.
  void host!.client.createRoom();
  await pass(500);
  for (const { client } of guests) void client.joinRoom(host!.room().inviteCode!);
  await pass(500);
  return people;
}

/** Only the first bytes matter here. */
export function picture(mark = 0) {
  // Filled first, then partly written over: bytes 0 to 3 and 16 to 23 are the same in every
  // picture, and the rest carry `mark`. Different marks thus give different contents.
  const bytes = Buffer.alloc(40, mark);
  bytes.set([0x89, 0x50, 0x4e, 0x47]);
  bytes.writeUInt32BE(40, 16);
  bytes.writeUInt32BE(20, 20);
  return bytes.toString('base64');
}

/** On the device of this person, until the app ends. */
export async function keepFile({ files }: Person, name: string, mark?: number) {
  // The name is appended as it is, so the directory has to end with a slash.
  const uri = `${await files.documentDirectoryAsync()}${name}`;
  await files.writeAsStringAsync(uri, picture(mark), { encoding: 'base64' });
  return uri;
}

export const place = ({ engine }: Person, file: string, x = 100) =>
  engine.addImageFromFile!(file.replace('file://', ''), x, 100, 1);
