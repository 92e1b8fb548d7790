/*
 * Runs a real server through sudden ends and refused starts, and checks what its data folder holds
 * afterwards. The first test saves several kinds of data at once over HTTP and a SignalR hub,
 * kills the server in between, and reads them back. Its closures share `tokens`, `code`, `fileId`
 * and `room`, which are reassigned along the way, so later calls use the newest values.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { HttpTransportType, HubConnectionBuilder, LogLevel } from '@microsoft/signalr';
import Database from 'libsql';
import { expect } from 'vitest';
import { test } from './visit.ts';

const LIVES = 4;
/** Each kind is confirmed this often before the end comes. */
const CONFIRMED = 4;

test('a server that ends in the middle of its work has kept all that it confirmed', async ({ server }) => {
  // Throws on a reply that is not ok, which is also how a saving loop learns of the server's end.
  // `tokens` is declared further down, so the first call has to come after that line.
  const send = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${tokens.accessToken}` };
    const reply = await fetch(server.address + path, { method, headers, body: body && JSON.stringify(body) });
    if (!reply.ok) throw new Error(`${method} ${path}: ${reply.status} ${await reply.text()}`);
    return reply;
  };
  const call = async (method: string, path: string, body?: object) =>
    (await (await send(method, path, body)).json()).data;
  let tokens = { accessToken: '', refreshToken: '' };
  const idToken = `${btoa('{}')}.${btoa(JSON.stringify({ email: 'bisi@example.test' }))}.`;
  // Sign-in calls the access token `sessionToken`, whereas the reply to a refresh is taken over
  // whole and so has to have the names used in `tokens`.
  const { sessionToken: accessToken, refreshToken } = await call('POST', '/auth/signin/google', { idToken });
  tokens = { accessToken, refreshToken };

  const sitting = await call('POST', '/examinations/exam-essay1/start', {});
  const attempt = `/examinations/exam-essay1/attempts/${sitting.attempt.id}`;
  let fileId = '';
  let renewed = '';
  let code: string | null = null;

  /** One's room, as it is opened again after each end. */
  const openRoom = async () => {
    const options = { transport: HttpTransportType.WebSockets, accessTokenFactory: () => tokens.accessToken };
    const hub = new HubConnectionBuilder()
      .withUrl(`${server.address}/hubs/collaboration`, options)
      .configureLogging(LogLevel.None)
      .build();
    let drawingName = '';
    // Registered before the hub starts, so the event can't be missed. `code` is null for the first
    // room and then asks for the same room after a restart.
    hub.on('RoomCreated', (room) => {
      code = room.inviteCode;
      drawingName = room.drawingName;
    });
    await hub.start();
    await hub.invoke('CreateRoom', '', '', null, code);
    // The name is copied here, so it is the one the server gave on opening; later renames don't
    // change it.
    return { hub, drawingName };
  };
  let room = await openRoom();

  // `save` settles once the server has answered; `read` fetches what the restarted server still
  // has.
  const kinds: Record<string, { save(text: string): Promise<unknown>; read(): Promise<string | undefined> }> = {
    profile: {
      save: (phone) => call('PUT', '/users/profile', { phone }),
      read: async () => (await call('GET', '/users/profile')).phone,
    },
    preferences: {
      save: (language) => call('PUT', '/users/preferences', { display: { language } }),
      read: async () => (await call('GET', '/users/preferences')).display.language,
    },
    enrollment: {
      save: (registrationNumber) => call('POST', '/enrollment/neco', { registrationNumber }),
      read: async () =>
        (await call('GET', '/enrollment')).find(({ type }: { type: string }) => type === 'neco').registrationNumber,
    },
    review: {
      save: (body) => call('PUT', '/reviews/extension/cbt', { stars: 5, body }),
      read: async () => (await call('GET', '/reviews/extension/cbt')).summary.mine.body,
    },
    upload: {
      async save(text) {
        const file = { fileName: 'a', contentType: 'text/plain', storageType: 1, accessLevel: 0 };
        // Set after the reply has come, so an upload cut short leaves the id of the last confirmed
        // file.
        fileId = (await call('POST', '/files/upload', { ...file, base64Content: btoa(text) })).fileId;
      },
      read: async () => (await send('GET', `/files/download/${fileId}`)).text(),
    },
    answer: {
      save: (answer) => {
        const answeredAt = new Date().toISOString();
        return call('PUT', `${attempt}/answers`, {
          answers: [{ questionId: sitting.questions[0].id, answer, answeredAt }],
        });
      },
      read: async () => (await call('GET', attempt)).answers[0].answer,
    },
    room: {
      // `room` is looked up at the call, so the next life saves through its new hub.
      save: (name) => room.hub.invoke('UpdateDrawingName', name, null),
      read: async () => room.drawingName,
    },
    session: {
      async save(text) {
        // If the server dies before replying, the older pair stays in `tokens`, and `read` has to
        // get by with that.
        tokens = await call('POST', '/auth/refresh', tokens);
        renewed = text;
      },
      // Whoever is still signed in can do it again.
      async read() {
        tokens = await call('POST', '/auth/refresh', tokens);
        return renewed;
      },
    },
  };

  for (let life = 1; life <= LIVES; life++) {
    const confirmed: Record<string, string[]> = {};
    // The kinds save side by side, each in a loop that ends when a save fails. If "2-5" fails
    // after "2-4" was confirmed, the result is both texts.
    const works = Object.entries(kinds).map(async ([kind, { save }]) => {
      confirmed[kind] = [];
      for (let count = 1; ; count++) {
        const text = `${life}-${count}`;
        try {
          await save(text);
        } catch {
          // The last one may have got through, too.
          return [kind, [confirmed[kind].at(-1), text]] as const;
        }
        confirmed[kind].push(text);
      }
    });
    // The lists exist before the first poll, as the loops run up to their first await at once. The
    // saving goes on meanwhile, so the kill lands amid work.
    await expect.poll(() => Object.values(confirmed).every(({ length }) => length >= CONFIRMED)).toBe(true);
    await server.restart('SIGKILL');
    await room.hub.stop();
    // Waited for before `room` is replaced: a loop still running would go on writing through the
    // new hub.
    const possible = await Promise.all(works);
    room = await openRoom();
    // Either the last confirmed text or the interrupted one may be there; an older one means a
    // confirmed save was lost.
    for (const [kind, texts] of possible) expect(texts, kind).toContain(await kinds[kind]!.read());
  }
});

test('a server that has to give up says where the other one is, and leaves the data alone', async ({ server }) => {
  // Blocks until the process ends, so a second server that kept running would hold up the test.
  const start = (port: string, folder: string) => {
    const env = { ...process.env, PORT: port, VYN_DATA: folder };
    return spawnSync(process.execPath, ['dist/server/main.js', '--reset'], { env, encoding: 'utf8' });
  };
  const refused = { status: 1, stderr: expect.stringContaining(`Vyn is running already, at ${server.address}`) };
  // Port 0 picks a free port, so the data folder is the sole thing in conflict.
  expect(start('0', server.data)).toMatchObject(refused);

  const folder = mkdtempSync(join(tmpdir(), 'vyn-journeys-'));
  writeFileSync(join(folder, 'server.json'), JSON.stringify({ accounts: { new: { name: 'Still here' } } }));
  // Now the folder is its own and the port is taken. The account put in as JSON must be in the
  // database afterwards, despite `--reset`.
  expect(start(new URL(server.address).port, folder)).toMatchObject(refused);
  const accounts = new Database(join(folder, 'server.db')).prepare("SELECT * FROM records WHERE kind = 'accounts'");
  expect(JSON.stringify(accounts.all())).toContain('Still here');
});
