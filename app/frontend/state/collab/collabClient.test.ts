/*
 * Runs complete clients against a hub in memory and checks what their canvases and room states
 * hold after the network has failed in various ways. Each person has a network of their own that a
 * test can cut, stall, slow down or switch off. All of them reach the hub through one shared
 * variable, so putting a new hub there is a restart of the server. Time is faked and moves only
 * when a test lets it pass, which is why calls are started first and awaited, if at all, after
 * that. Two seeded tests do all this in random order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WireStroke } from '#/lib/collab/wire';
import { createHub, type Hub } from '../../../../server/hub/hub';
import { createNetwork, memoryConnection } from '../../../../server/hub/testNetwork';
import { memoryStore } from '../../../../server/store';
import { createCollabClient } from './collabClient';
import { createCollabStore } from './collabStore';
import type { CollabHandlers } from './handlers';

let hub: Hub;
/**
 * Shared by all persons of a test, so its calls do not tell whose client has made them.
 */
const notify = vi.fn();

beforeEach(() => {
  // Comes before the hub is made, so that whatever timers the hub starts are faked too.
  vi.useFakeTimers({ now: 1e12 });
  vi.clearAllMocks();
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  hub = createHub({ store: memoryStore() });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The async variant lets promises settle between timers, so a whole exchange of messages can run
 * within one call. With 0 only what is due now happens.
 */
const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);

/** Somebody with an app of their own, whose canvas is a list of names. */
function createPerson(id: string) {
  // One for each person, so that cutting it leaves the others connected.
  const network = createNetwork();
  const store = createCollabStore();
  const person = { id, name: `Person ${id}`, image: null };
  store.getState().setLocalUser(id, person.name);
  const client = createCollabClient({
    store,
    notify,
    // The hub is looked up through a function, so a connection made after a restart reaches the
    // new one.
    createConnection: (told) => memoryConnection({ hub: () => hub, person, network, ...told }),
  });
  // Holds what the room tells, not what this person draws: one's own strokes are not told back.
  // Refusals go into the same list, so their place among the strokes can be checked.
  const canvas: string[] = [];
  const handlers: CollabHandlers = {
    onStrokeAdded: ({ payload }) => canvas.push(payload.id),
    onRecordRefused: ({ method }) => canvas.push(`refused ${method}`),
  };
  client.registerHandlers(handlers);
  const stroke = (name: string): WireStroke => ({ id: name, brushId: 'pen', brushState: {}, points: [] });
  // A stroke that is refused or given up rejects, and without the catch that would count as an
  // unhandled error in the run.
  const draw = (name: string) => void client.hub!.sendStroke(stroke(name)).catch(() => {});
  return { client, store, network, canvas, draw, room: () => store.getState() };
}

async function openRoom(...guests: string[]) {
  const people = ['a', ...guests].map(createPerson);
  // The promise is awaited only after time has passed. Awaiting it at once would hang, since the
  // timers stand still.
  const created = people[0]!.client.createRoom();
  await pass();
  await created;
  const code = people[0]!.room().inviteCode!;
  // In lower case, to show that a code is taken in either.
  for (const person of people.slice(1)) void person.client.joinRoom(code.toLowerCase());
  await pass();
  return { people, code };
}

test('a room fills, is drawn in by all, and is left', async () => {
  const { people } = await openRoom('b', 'c');
  const [a, b, c] = people as [(typeof people)[0], (typeof people)[0], (typeof people)[0]];
  expect(b.room()).toMatchObject({ isInRoom: true, hostId: 'a', status: 'connected', joinInFlight: false });
  b.draw('1');
  c.draw('2');
  await pass();
  // The first has drawn nothing and gets both strokes, the other two get only each other's.
  expect([a, b, c].map(({ canvas }) => canvas)).toEqual([['1', '2'], ['2'], ['1']]);
  // The third stroke is still on its way to b when b leaves, and must not land on the canvas
  // afterwards.
  b.network.delayMs = 20;
  a.draw('3');
  void b.client.leaveRoom();
  await pass();
  expect(b.canvas).toEqual(['2']);
  expect(b.room()).toMatchObject({ isInRoom: false, status: 'idle', participants: [] });
  expect(a.room().participants.map(({ userId }) => userId)).toEqual(['a', 'c']);
  // The name outlives the seat, so strokes of somebody who has gone can still be given an author.
  expect(a.room().knownNames.b).toBe('Person b');
});

test('what is drawn without a connection arrives after it, in its order and once, and what was missed comes', async () => {
  const { people } = await openRoom('b');
  const [a, b] = people as [(typeof people)[0], (typeof people)[0]];
  b.draw('1');
  // The server has it, but its answer is lost.
  await pass(7);
  // With the 5 ms a way that other tests set, a stroke arrives after 5 ms and its answer after 10,
  // so a cut at 7 ms falls between the two.
  b.network.cut();
  b.draw('2');
  a.draw('3');
  await pass(3);
  b.draw('4');
  await pass(1000);
  // The first stroke is there once, although its sender could not know that it had arrived. Those
  // drawn during the gap follow in the order of drawing.
  expect(a.canvas).toEqual(['1', '2', '4']);
  expect(b.canvas).toEqual(['3']);
  b.draw('5');
  await pass(10_000);
  expect(a.canvas.at(-1)).toBe('5');
  expect(b.room()).toMatchObject({ status: 'connected', syncState: 'ok' });
  // Nothing is left waiting for an answer, so a later reconnection has nothing to send again.
  expect(b.client.hub!.ownRecords.after(0)).toEqual([]);
});

test('a connection that stays away for more than 90 s ends the room here, with a word', async () => {
  const { people } = await openRoom('b');
  const b = people[1]!;
  // Both are needed: the cut ends the present connection, and the network being down keeps the
  // client from making another.
  b.network.isUp = false;
  b.network.cut();
  await pass(120_000);
  // Two looks enclose the end of the room: after 120 s the person still has a seat, after 180 s no
  // longer.
  expect(b.room()).toMatchObject({ isInRoom: true, status: 'disconnected', syncState: 'syncing' });
  await pass(60_000);
  expect(b.room().isInRoom).toBe(false);
  expect(notify.mock.calls).toEqual([['Connection lost', expect.any(String)]]);
});

test('where the answer to an opening is lost, the next try begins after 20 s, and the former never joins in', async () => {
  const a = createPerson('a');
  // What the opening sends takes a minute, while the delay is back at 5 ms for the next try. The
  // first try is thus not dead but late, and its answer may still come when the second has long
  // succeeded.
  const loseAnswer = async (opening: () => unknown) => {
    a.network.delayMs = 60_000;
    opening();
    await pass(1);
    a.network.delayMs = 5;
  };
  await loseAnswer(() => a.client.createRoom());
  // Just over the 20 s after which the client stops waiting for the first try.
  await pass(21_000);
  expect(a.room()).toMatchObject({ isInRoom: true, status: 'connected' });

  await loseAnswer(a.network.cut);
  await pass(22_000);
  expect(a.room()).toMatchObject({ isInRoom: true, status: 'connected', syncState: 'ok' });
  // Long enough for the late messages of the former tries to come in. A single connection at the
  // hub shows that none of them has taken a place beside the present one.
  await pass(60_000);
  expect([a.room().status, hub.state.connections.size]).toEqual(['connected', 1]);

  // Nor does anybody who leaves wait for it.
  await loseAnswer(a.network.cut);
  // Leaves while a try is still unanswered. The 100 ms that follow are far less than the 20 s such
  // a try may last.
  void a.client.leaveRoom();
  await pass();
  expect(a.room()).toMatchObject({ isInRoom: false, status: 'idle' });
});

test('who lets go of the floor is off the air at once, also while the connection is lost', async () => {
  const { people } = await openRoom('b');
  const b = people[1]!;
  void b.client.requestFloor();
  await pass();
  expect(b.room().floorHolderId).toBe('b');
  b.network.isUp = false;
  b.network.cut();
  await pass();
  void b.client.releaseFloor();
  // Checked without letting any time pass: the release must show in the own state at once, since
  // no answer can come from the server.
  expect(b.room().floorHolderId).toBeNull();
});

test('who is muted by the host while the connection is lost comes back muted', async () => {
  const { people } = await openRoom('b');
  const [a, b] = people as [(typeof people)[0], (typeof people)[0]];
  void a.client.grantOpenMic('b', true);
  b.room().setMicOn(true);
  await pass();
  b.network.cut();
  // Lets the client notice the cut but gives it no time to return, so the muting happens while it
  // is away.
  await pass(0);
  void a.client.muteParticipant('b');
  await pass(10_000);
  expect(b.room()).toMatchObject({ status: 'connected', isMicOn: false });
});

test('a server that has started again ends the room, also for who comes back after it was opened anew', async () => {
  const { people, code } = await openRoom('b');
  const [a, b] = people as [(typeof people)[0], (typeof people)[0]];
  // The store lives on, but the rooms that the old hub held in memory are gone.
  hub = createHub({ store: hub.state.store });
  // Keeps b away until the room has been opened anew under the same code. Otherwise b would learn
  // of the restart at the same time as a.
  b.network.isUp = false;
  for (const { network } of people) network.cut();
  await pass(1000);
  expect(a.room().isInRoom).toBe(false);
  void a.client.createRoom(code);
  await pass(1000);
  expect(a.room().inviteCode).toBe(code);
  b.network.isUp = true;
  await pass(30_000);
  // The code is the same but the room is another one, in which b has no seat to come back to.
  expect(b.room().isInRoom).toBe(false);
});

test('a change that the room does not take is told to the canvas, one that it never answers is given up', async () => {
  const { people } = await openRoom('b');
  const [a, b] = people as [(typeof people)[0], (typeof people)[0]];
  a.draw('hers');
  await pass();
  void b.client.hub!.removeStrokes(['hers']);
  await pass();
  // A stroke of somebody else may not be removed by a guest, and the canvas hears of the refusal
  // under the name of the method.
  expect(b.canvas).toEqual(['hers', 'refused RemoveStrokes']);

  const call = hub.call.bind(hub);
  // Each time this stroke reaches the hub, the line breaks before an answer can be given, so
  // sending it again can never succeed. The next test gets a fresh hub, so the replaced method
  // need not be put back.
  hub.call = (line, method, args) => {
    if (JSON.stringify(args).includes('too much')) b.network.cut();
    return call(line, method, args);
  };
  b.draw('too much');
  b.draw('after it');
  await pass(60_000);
  // The stroke behind it in the queue arrives only because the client gives up the first one in
  // the end.
  expect(a.canvas).toEqual(['after it']);
  expect(notify.mock.calls).toEqual([['Not everything was shared', expect.any(String)]]);
});

test('who asks for the room again while its server is away comes back to it all the same', async () => {
  const { people, code } = await openRoom('b');
  const [a, b] = people as [(typeof people)[0], (typeof people)[0]];
  b.network.isUp = false;
  b.network.cut();
  await pass(3000);
  // This attempt may fail while the network is down. It must not cost the person the seat that the
  // client is already trying to regain.
  void b.client.joinRoom(code).catch(() => {});
  await pass(10_000);
  b.network.isUp = true;
  await pass(20_000);
  // A new stroke shows that b really hears the room again and does not only report to be
  // connected.
  a.draw('1');
  await pass();
  expect([b.room().status, b.canvas]).toEqual(['connected', ['1']]);
});

test('who asks for the room again after it has ended is not in it any more', async () => {
  const { people, code } = await openRoom('b');
  const b = people[1]!;
  b.network.isUp = false;
  b.network.cut();
  await pass(3000);
  // In contrast to the test before, the room itself is gone when the network returns, so asking
  // again must end in an error and not in a seat.
  hub = createHub({ store: hub.state.store });
  b.network.isUp = true;
  void b.client.joinRoom(code).catch(() => {});
  await pass(10_000);
  expect(b.room()).toMatchObject({ isInRoom: false, lastError: 'No room has this code.' });
});

test('a connection that breaks while somebody enters a room is told in words', async () => {
  const { code } = await openRoom();
  const b = createPerson('b');
  // Connected beforehand, so that the cut below hits the entering and not the making of the
  // connection. Time has to move while the promise is awaited.
  await Promise.all([b.client.connect(), pass()]);
  b.client.joinRoom(code).catch(() => {});
  await pass(1);
  b.network.cut();
  await pass(0);
  expect(b.room().lastError).toMatch(/^Can't reach the server/);
});

test('a seat that is not given back at once is asked for again', async () => {
  const { people } = await openRoom('b');
  const [a, b] = people as [(typeof people)[0], (typeof people)[0]];
  const call = hub.call.bind(hub);
  let refusals = 2;
  hub.call = (line, method, args) => {
    // The count is 2, then 1, at the two refused tries and 0 at the third, which is let through
    // and leaves -1. A count below 0 therefore proves that the client has asked at least three
    // times.
    if (method === 'RejoinRoom' && refusals-- > 0) throw new Error('Busy');
    return call(line, method, args);
  };
  b.network.cut();
  a.draw('1');
  await pass(10_000);
  expect([refusals < 0, b.canvas]).toEqual([true, ['1']]);
});

test('whoever signs in next sends nothing that the one before had drawn', async () => {
  const { people, code } = await openRoom('b');
  const [a, b] = people as [(typeof people)[0], (typeof people)[0]];
  a.network.cut();
  // Drawn after the cut, so it is still waiting unsent when the person signs out.
  a.draw('late');
  a.client.signOut();
  void a.client.connect();
  await pass();
  // Takes the same seat directly through the new hub. Had the old queue survived, its stroke would
  // go out now.
  void a.client.hub!.rejoinRoom(code, 'a', '');
  await pass(1000);
  a.draw('new');
  await pass();
  expect([a.room().isInRoom, b.canvas]).toEqual([true, ['new']]);
});

/** Whole numbers below a limit, the same for the same seed. */
function createRandom(seed: number) {
  let state = seed;
  return (below: number) => {
    // The multiplication is kept to 32 bits and the shift makes the state unsigned, so the
    // quotient below lies from 0 up to but not including 1, and the result stays below the limit.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

/** Those that found faults, and a few more. */
const SEEDS = [21, 170, 188, 252, ...Array.from({ length: 12 }, (_, seed) => seed)];

test.each(SEEDS)('whatever the network does, every change arrives once and in order (%i)', async (seed) => {
  const random = createRandom(seed * 7919 + 1);
  const { people } = await openRoom('b', 'c');
  const drawn = people.map(() => [] as string[]);
  for (let step = 0; step < 80; step++) {
    const index = random(people.length);
    const { network, draw } = people[index]!;
    // Of 20 chances 7 touch the network and 13 draw. Three of the 7 end a stall and only one
    // begins it, so stalls do not pile up.
    const chance = random(20);
    if (chance === 0) network.cut();
    else if (chance === 1) network.isStalled = true;
    else if (chance < 5) network.isStalled = false;
    else if (chance === 5) network.isUp = !network.isUp;
    else if (chance === 6) network.delayMs = 1 + random(400);
    else {
      const name = `${index}-${drawn[index]!.length}`;
      drawn[index]!.push(name);
      draw(name);
    }
    // Two steps of three follow each other without a pause. The remaining pauses are mostly below
    // 200 ms, but one in four may last up to 6 s.
    if (random(3) === 0) await pass(random(random(4) === 0 ? 6000 : 200));
  }
  // Every network has to work again before the long wait, or the queues could not empty and the
  // comparison would fail for no fault of the client.
  for (const { network } of people) Object.assign(network, { isStalled: false, isUp: true, delayMs: 5 });
  await pass(50_000);
  const [room] = hub.state.rooms.values();
  const all = room!.memory.entries.map(({ by, ids }) => ({ by, id: ids[0]! }));
  for (const [index, { canvas, room: state }] of people.entries()) {
    const id = 'abc'[index];
    expect(state()).toMatchObject({ isInRoom: true, status: 'connected' });
    // The hub's list for one person must equal what that person drew, which shows a loss, a
    // repetition and a wrong order alike.
    expect(all.filter(({ by }) => by === id).map(({ id }) => id)).toEqual(drawn[index]);
    // The canvas must follow the hub's order across all the others, not only the order of each
    // single person.
    expect(canvas).toEqual(all.filter(({ by }) => by !== id).map(({ id }) => id));
  }
});

test.each(SEEDS)('whoever comes and goes finds all that is there, once (%i)', async (seed) => {
  const random = createRandom(seed * 104_729 + 7);
  const { people, code } = await openRoom('b', 'c', 'd');
  // Counts how often each stroke has arrived, so that one coming twice shows up as 2 and is not
  // hidden.
  const sheets = people.map(() => new Map<string, number>());
  for (const [index, { client }] of people.entries()) {
    const sheet = sheets[index]!;
    // Joining and a full resync bring everything anew. Without emptying the sheet first, strokes
    // known before would be counted twice.
    const clear = () => sheet.clear();
    client.registerHandlers({
      onRoomJoined: clear,
      onResyncFull: clear,
      onStrokeAdded: ({ payload: { id } }) => void sheet.set(id, (sheet.get(id) ?? 0) + 1),
    });
  }
  for (let step = 0; step < 60; step++) {
    const index = random(people.length);
    const { client, network, draw, room } = people[index]!;
    const chance = random(16);
    // The first person does not leave by choice, so the room is not emptied by leaving. For that
    // person the third chance falls through to drawing.
    if (chance === 0) network.cut();
    else if (chance === 1) network.isStalled = !network.isStalled;
    else if (chance === 2 && index > 0)
      void (room().isInRoom ? client.leaveRoom() : client.joinRoom(code).catch(() => {}));
    else if (chance === 3) void people[0]!.client.transferHost('abcd'[index]!);
    else if (room().isInRoom) {
      // Entered by hand, because one's own strokes do not come back through the handler.
      sheets[index]!.set(`${index}-${step}`, 1);
      draw(`${index}-${step}`);
    }
    if (random(3) === 0) await pass(random(random(4) === 0 ? 6000 : 200));
  }
  for (const { network } of people) Object.assign(network, { isStalled: false, isUp: true });
  await pass(50_000);
  // Whoever is outside at the end comes in again, so that every sheet can be held against the
  // whole room.
  for (const { client, room } of people) if (!room().isInRoom) void client.joinRoom(code);
  await pass(10_000);
  const [room] = hub.state.rooms.values();
  // Strokes may have reached each sheet in another order, so both sides are sorted and only names
  // and counts are compared.
  const all = room!.memory.entries.map(({ ids }) => [ids[0], 1]).sort();
  for (const sheet of sheets) expect([...sheet].sort()).toEqual(all);
  expect(people.map((person) => person.room().hostId)).toEqual(people.map(() => room!.hostId));
});

test('two who ask at once share one connection, and a new one ends the old for good', async () => {
  const a = createPerson('a');
  const [first, second] = [a.client.connect(), a.client.connect()];
  await pass();
  // Both calls were made before any time passed, so the second has to find the first still under
  // way and take its connection.
  expect(await first).toBe(await second);
  void a.client.createRoom();
  await pass();
  // The old one would come back and throw this person out.
  a.network.cut();
  void a.client.connect();
  // A minute gives the old connection time to return, if anything in it were still trying.
  await pass(60_000);
  expect(hub.state.connections.size).toBe(1);
  expect(a.room()).toMatchObject({ isInRoom: true, status: 'connected' });
});
