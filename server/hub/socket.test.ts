/*
 * Runs the real server app on a free port with a store in memory and talks to it over real
 * sockets. Most of the talking is done by the SignalR client that `connect` sets up, which records
 * each event it hears. A bare WebSocket stands in where a test must stop reading, and a plain HTTP
 * request where the status of the handshake matters. Store, hub and port are made anew before each
 * test, so sessions have to be opened on the current store.
 */
import { once } from 'node:events';
import { request, type Server } from 'node:http';
import { createAdaptorServer } from '@hono/node-server';
import { HttpTransportType, type HubConnection, HubConnectionBuilder, LogLevel } from '@microsoft/signalr';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { CollabEvent } from '#/lib/collab/protocol';
import type { CollabRoom } from '#/lib/collab/wire';
import { createServerApp } from '../app';
import { listen } from '../localOnly';
import { createSessions } from '../sessions';
import { createUpgrade } from '../sockets';
import { memoryStore } from '../store';
import { MESSAGE_TYPE, toFrame } from './frames';
import { createHub } from './hub';

const connections: HubConnection[] = [];
const servers: Server[] = [];
let port: number;
let store: ReturnType<typeof memoryStore>;
let hub: ReturnType<typeof createHub>;

// `listen` calls the factory once for each loopback address, so one test may own two servers on
// the same port. Each needs its own upgrade listener, and each is kept for closing.
beforeEach(async () => {
  store = memoryStore();
  hub = createHub({ store });
  const app = createServerApp({ store, hub, filesFolder: '.' });
  port = await listen(() => {
    const server = createAdaptorServer({ fetch: app.fetch }) as Server;
    servers.push(server.on('upgrade', createUpgrade(hub)));
    return server;
  }, 0);
});
// Clients stop before the servers close, since an open connection would hold a closing server up.
// The splices empty both lists, so the next test starts with none.
afterEach(async () => {
  await Promise.all(connections.splice(0).map((connection) => connection.stop()));
  for (const server of servers.splice(0)) server.close();
});

/** The app's own hub client, and what it hears. */
async function connect(userId: string) {
  // An empty user id opens no session and leaves the token empty, which is how a test tries to
  // connect as nobody.
  const { sessionToken } = userId ? await createSessions(store).open(userId) : { sessionToken: '' };
  const connection = new HubConnectionBuilder()
    .withUrl(`http://localhost:${port}/hubs/collaboration`, {
      transport: HttpTransportType.WebSockets,
      accessTokenFactory: () => sessionToken,
    })
    .configureLogging(LogLevel.None)
    .build();
  const heard: [string, unknown][] = [];
  // Listening begins before `start`, so an event sent right after the handshake is recorded too.
  for (const event of Object.values(CollabEvent)) connection.on(event, (payload) => heard.push([event, payload]));
  connections.push(connection);
  await connection.start();
  return { connection, heard, names: () => heard.map(([name]) => name) };
}

test("the app's hub client gets events before replies, errors in words, and who it is from its session", async () => {
  const tola = await connect('u-tola');
  // The id and name given here are another person's. The room below must still show the ones that
  // belong to the session.
  await tola.connection.invoke('CreateRoom', 'u-bisi', 'Somebody else', null, null);
  // Read without polling on purpose: the events must be there once the call resolves, so this
  // fails if a reply overtakes them.
  expect(tola.names()).toEqual(['RoomCreated', 'FloorChanged', 'VoiceFilterChanged', 'ClassChanged']);
  const room = tola.heard[0]![1] as { inviteCode: string; hostId: string };
  expect(room).toMatchObject({ hostId: 'u-tola', participants: [{ userId: 'u-tola', displayName: 'Tola Reed' }] });

  const bisi = await connect('u-bisi');
  await expect(bisi.connection.invoke('JoinRoom', 'NOBODY', '', '', null)).rejects.toThrow(
    /HubException: No room has this code\.$/,
  );
  // A number where SendMessage needs text fails the shape check, whereas 'NOBODY' above has a
  // valid shape and is refused only for lack of such a room.
  await expect(bisi.connection.invoke('SendMessage', 7)).rejects.toThrow('HubException: The call could not be read.');
  await bisi.connection.invoke('JoinRoom', ` ${room.inviteCode.toLowerCase()} `, '', '', null);
  await bisi.connection.invoke('SendMessage', 'hi');
  // Bisi's call resolving says nothing about when the event reaches Tola's connection, hence the
  // poll.
  await expect
    .poll(() => tola.heard.at(-1))
    .toMatchObject(['MessageReceived', { text: 'hi', senderName: 'Bisi Lark' }]);
});

test('the whole room goes to nobody twice at a time, and in the end all get their answers', async () => {
  const tola = await connect('u-tola');
  await tola.connection.invoke('CreateRoom', '', '', null, null);
  const { inviteCode } = tola.heard[0]![1] as CollabRoom;
  const { sessionToken } = await createSessions(store).open('u-bisi');
  const bisi = new WebSocket(`ws://localhost:${port}/hubs/collaboration?access_token=${sessionToken}`);
  await once(bisi, 'open');
  let answers = 0;
  bisi.on('message', (data) => {
    // One frame may carry several messages, so matches are counted, not frames: three replies
    // split the text into four pieces, and 4 - 1 = 3.
    answers += data.toString().split('"type":3').length - 1;
  });
  const join = {
    type: MESSAGE_TYPE.Call,
    target: 'JoinRoom',
    arguments: [inviteCode, '', '', null],
    invocationId: 'join',
  };
  const called = vi.spyOn(hub, 'call');
  const joins = () => called.mock.calls.filter(([, method]) => method === 'JoinRoom').length;
  // A paused socket reads no pings and so sends no pongs. Without a pong the server cannot confirm
  // the first join, and the other 49 have to wait although all arrived in one frame with the
  // handshake.
  bisi.pause();
  bisi.send([{ protocol: 'json', version: 1 }, ...Array(50).fill(join)].map(toFrame).join(''));
  await expect.poll(joins).toBe(1);
  await tola.connection.invoke('SendMessage', 'hi');
  // Tola's call has gone there and back meanwhile, so the count stayed at 1 while the server was
  // at work, and one slow reader did not hold up the others.
  expect(joins()).toBe(1);
  // Reading again lets each pong release the next join, until all 50 are answered.
  bisi.resume();
  await expect.poll(() => answers).toBe(50);
  bisi.close();
});

test('nobody connects without a session, and signing out hangs up', async () => {
  await expect(connect('')).rejects.toThrow(/401|Unauthorized/);
  const { connection } = await connect('u-musa');
  const closed = new Promise<void>((resolve) => connection.onclose(() => resolve()));
  hub.hangUp('u-musa');
  await closed;
});

// Each row carries a valid session, so only path and origin decide the status.
test.each([
  ['/hubs/collaboration', 'http://localhost:5206', 101],
  ['/hubs/collaboration', 'https://example.com', 403],
  ['/rtc', 'https://example.com', 403],
  ['//', 'http://localhost:5206', 400],
])('a socket to %s, opened by a page at %s: %i', async (path, origin, status) => {
  const { sessionToken } = await createSessions(store).open('u-bisi');
  const answered = await new Promise<number | undefined>((resolve, reject) => {
    // A handshake written by hand, because the test picks path and origin itself. The key must be
    // 16 bytes in base64, and the text has exactly 16 characters.
    const headers = {
      Connection: 'Upgrade',
      Upgrade: 'websocket',
      Origin: origin,
      Authorization: `Bearer ${sessionToken}`,
      'Sec-WebSocket-Version': '13',
      'Sec-WebSocket-Key': btoa('sixteen letters.'),
    };
    request({ port, host: 'localhost', path, headers })
      .on('upgrade', ({ statusCode }, stream) => {
        // Node hands over the raw stream after a 101, and it would stay open if not destroyed. A
        // refusal arrives as an ordinary response instead.
        stream.destroy();
        resolve(statusCode);
      })
      .on('response', ({ statusCode }) => resolve(statusCode))
      .on('error', reject)
      .end();
  });
  expect(answered).toBe(status);
});
