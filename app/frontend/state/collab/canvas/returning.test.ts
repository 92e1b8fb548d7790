/*
 * Simulated people leave a room, start the app again, lose the connection or find the server
 * restarted, and then come back or stay away. Those in the room must end with the same sheet, with
 * nothing lost and nothing there twice, and a drawing of one's own must not take in what belongs
 * to a room. Since changes need time to be stored and sent, the waits between two steps are part
 * of each case: they decide what is done and what is still under way when the next step begins.
 */
import { expect, test, vi } from 'vitest';
import type { OwnRecord } from '#/lib/collab/ownRecords';
import { POINT_SIZE } from '../../../../../host/engine/model';
import { createPerson, openRoom, type Person, pass, restartServer } from '../testPeople';
import { draw, expectAlike, sheetOf } from './testHands';

const itemsOf = (person: Person) => sheetOf(person).flatMap(({ items }) => items.map(({ id }) => id));
/**
 * Counts the items of all layers, whatever their kind.
 */
const strokesOf = (person: Person) => itemsOf(person).length;

const refuse = () => {
  throw new Error('disk full');
};

test.each(['a', 'b'])(
  'an app that starts again on the drawing of a room is back in it, with all that was missed (%s)',
  async (id) => {
    const people = await openRoom('a', 'b');
    // Puts the one who starts again first. The comparator looks at one side only, which is enough
    // for a list of two.
    const [back, other] = people.toSorted((one) => (one.id === id ? -1 : 1));
    for (const person of people) draw(person, 100);
    await pass(3000);
    back!.quit();
    draw(other!, 200);
    await pass(1000);
    // The stroke drawn last goes below the others, so whoever is away misses a change of order
    // besides a new item.
    other!.engine.sendItemToBack(JSON.parse(other!.engine.getAllStrokesPayload!()).at(-1).lid);
    await back!.start();
    await pass(30_000);
    expect(back!.room()).toMatchObject({ isInRoom: true, hostId: 'a' });
    // One stroke from the opening of the room, one at 100 from each of the two, and the one at 200
    // drawn during the absence.
    expect(strokesOf(back!)).toBe(4);
    expect(back!.app.drawingStore.get('list').filter(({ name }) => name.endsWith('copy'))).toEqual([]);
    expectAlike(people);
  },
);

test.each([
  ['its host has left', 'a', ([a]: Person[]) => a!.client.leaveRoom()],
  ['a guest has left', 'b', ([, b]: Person[]) => b!.client.leaveRoom()],
  ['a guest was sent away from', 'b', ([a]: Person[]) => a!.client.kickParticipant('b')],
])('an app that starts again on the drawing of a room that %s stays out of it', async (_, id, leave) => {
  const people = await openRoom('a', 'b', 'c');
  const gone = people.find((person) => person.id === id)!;
  const drawing = gone.app.activeId();
  void leave(people);
  await pass(3000);
  // Leaving can bring another drawing onto the canvas. The room's drawing is opened again by hand,
  // because it has to be the active one when the app starts.
  void gone.app.loadDrawing(gone.engine, drawing);
  await pass(1000);
  draw(gone, 100);
  await pass(3000);
  await gone.start();
  await pass(10_000);
  // The two strokes are the one from the room and the one drawn after leaving. Staying out must
  // not cost the drawing either of them.
  expect([gone.room().isInRoom, gone.app.activeId(), strokesOf(gone)]).toEqual([false, drawing, 2]);
  // The class can still be called.
  expect(gone.room().status).toBe('connected');
  // c stays in all three cases and sees from within the room that nobody has come back.
  expect(people[2]!.room().participants).toHaveLength(2);
});

test('a host who has left, and starts a session again, leads those who have stayed, and all have what each has drawn', async () => {
  const people = await openRoom('a', 'b', 'c');
  const a = people[0]!;
  const { inviteCode } = a.room();
  void a.client.leaveRoom();
  await pass(3000);
  // a draws outside the room, b and c inside it, so the return has to join two drawings that have
  // grown apart.
  for (const person of people) draw(person, 100);
  await pass(3000);
  void a.client.createRoom(inviteCode);
  await pass(30_000);
  const rooms = people.map(({ room }) => [room().inviteCode, room().hostId, room().participants.length]);
  expect(rooms).toEqual(people.map(() => [inviteCode, 'a', 3]));
  // The stroke from the opening and one from each of the three.
  expect(strokesOf(a)).toBe(4);
  expectAlike(people);
  // The app finds the way back by itself again.
  await a.start();
  await pass(30_000);
  expect(a.room().inviteCode).toBe(inviteCode);
});

/** The first drawing that goes to a room as a whole takes so long. */
function delayDrawing(ms: number) {
  // Kept from before the stub is set, which would otherwise end up calling itself.
  const request = fetch;
  let wait = ms;
  vi.stubGlobal('fetch', async (address: string, init?: RequestInit) => {
    if (address.endsWith('/document')) {
      const mine = wait;
      // Set to zero before the waiting starts, so a second document request passes at once even
      // while the first is held. With 10000, the first waits ten seconds and the next none.
      wait = 0;
      await new Promise((resolve) => setTimeout(resolve, mine));
    }
    return request(address, init);
  });
}

/**
 * One second is enough for the room to be open, but not for a drawing that is held for ten.
 */
const leaveSoon = async ({ client }: Person) => {
  await pass(1000);
  void client.leaveRoom();
  await pass(1000);
};

/** Where somebody goes whose drawing is still on its way to the room that they have opened. */
const NEXT_ROOMS: Record<string, (host: Person, code: string) => unknown> = {
  async 'the next one, on another drawing'(host) {
    await leaveSoon(host);
    host.app.newDrawing(host.engine);
    void host.client.createRoom();
  },
  async "somebody else's"(host, code) {
    await leaveSoon(host);
    void host.client.joinRoom(code);
  },
};

test.each(Object.keys(NEXT_ROOMS))(
  'a drawing on its way to a room that is left neither comes into %s, nor holds up what is drawn there',
  async (next) => {
    const people = ['a', 'b', 'c'].map(createPerson);
    const [a, b, c] = people as [Person, Person, Person];
    for (const person of people) await person.start();
    draw(a, 100);
    void b.client.createRoom();
    await pass(3000);
    // Set only after b's room has had three seconds to get its drawing, so that the delay falls on
    // the drawing of a.
    delayDrawing(10_000);
    void a.client.createRoom();
    await NEXT_ROOMS[next]!(a, b.room().inviteCode!);
    await pass(1000);
    for (const x of [200, 300]) {
      draw(a, x);
      await pass(1000);
      // Whoever joins, also once more, gets what the room has.
      for (const { client } of [b, c]) void client.joinRoom(a.room().inviteCode!);
      await pass(1000);
      // One stroke after 200 and two after 300. The stroke at 100 belongs to the drawing left
      // behind, and would make it one more if it came along.
      expect(strokesOf(a)).toBe(x / 100 - 1);
      expectAlike(people);
      // Long enough for the held request to go through between the rounds, so the second round
      // would show anything that it brought into the wrong room.
      await pass(10_000);
    }
  },
);

test('what a host draws arrives, also when the connection was lost while the drawing was on its way to the room', async () => {
  const people = ['a', 'b'].map(createPerson);
  const [a, b] = people as [Person, Person];
  for (const person of people) await person.start();
  draw(a, 100);
  await pass(3000);
  delayDrawing(100_000);
  void a.client.createRoom();
  await pass(1000);
  // The network goes down before the connection is cut; otherwise the client could connect again
  // at once.
  a.network.isUp = false;
  a.network.cut();
  await pass(60_000);
  a.network.isUp = true;
  await pass(30_000);
  // About 91 seconds have passed since the room was opened, and the first request is held for 100.
  // The stroke is therefore drawn on a later connection while that request is still open.
  draw(a, 200);
  await pass(30_000);
  void b.client.joinRoom(a.room().inviteCode!);
  await pass(1000);
  expect(strokesOf(a)).toBe(2);
  expectAlike(people);
});

test('a host who has changed nothing since the room was opened, and starts again, brings nothing twice', async () => {
  const people = await openRoom('a', 'b');
  await people[0]!.start();
  await pass(30_000);
  // When a room is entered again, nameAll in enterRoom keeps the name that an item already has.
  // With a new name, the same stroke would count as two.
  expect(people.map(strokesOf)).toEqual([1, 1]);
  expectAlike(people);
});

test('what its host brings back from before the room by undo is there once, after the next start, too', async () => {
  const people = ['a', 'b'].map(createPerson);
  const [a, b] = people as [Person, Person];
  for (const person of people) await person.start();
  draw(a, 100);
  await pass(3000);
  await a.start();
  // Removed before the room is opened, so the room gets a drawing without this stroke and knows
  // nothing of it.
  a.engine.removeItem(JSON.parse(a.engine.getAllStrokesPayload!())[0].lid);
  void a.client.createRoom();
  await pass(1000);
  void b.client.joinRoom(a.room().inviteCode!);
  await pass(1000);
  // To the room the stroke that comes back is new. It needs a name that lasts, or the next start
  // would bring it in a second time.
  a.engine.undoLayerOp!();
  await pass(3000);
  await a.start();
  await pass(30_000);
  expect(strokesOf(a)).toBe(1);
  expectAlike(people);
});

test.each([1, 2])('a board prepared for the room is there for all, after %i starts of the app', async (starts) => {
  const people = await openRoom('a', 'b');
  const a = people[0]!;
  const { inviteCode } = a.room();
  // The stroke from the opening goes while a is still in the room, so the one counted at the end
  // can only be the one drawn outside.
  a.engine.removeItem(JSON.parse(a.engine.getAllStrokesPayload!())[0].lid);
  await pass(3000);
  void a.client.leaveRoom();
  await pass(3000);
  await a.start();
  draw(a, 100);
  await pass(3000);
  // This start comes after the drawing outside the room, so the stroke must also outlive a run of
  // the app in which the room was not entered.
  if (starts === 2) await a.start();
  void a.client.createRoom(inviteCode);
  await pass(30_000);
  expect(strokesOf(a)).toBe(1);
  expectAlike(people);
});

/** What its host does in a room where one stroke stands. */
const TAKEN_BACK: Record<string, (host: Person, stroke: number) => unknown> = {
  'a stroke': (host) => draw(host, 100),
  'a removal': ({ engine }, stroke) => engine.removeItem(stroke),
  'a wiped board': ({ client, engine, sync }) => {
    void client.hub!.clearCanvas();
    sync.tools.suppressed(() => engine.clear());
  },
  'a cut': ({ core }, stroke) =>
    core.replaceStrokes(new Map([[stroke, [1, 2].map(() => new Float64Array(POINT_SIZE))]])),
};

test.each(Object.keys(TAKEN_BACK).flatMap((name) => [0, 1].map((starts) => [name, starts] as const)))(
  '%s that its host takes back after leaving the room is taken back for all at the return, after %i starts of the app',
  async (name, starts) => {
    const people = await openRoom('a', 'b');
    const a = people[0]!;
    const { inviteCode } = a.room();
    const before = sheetOf(a);
    TAKEN_BACK[name]!(a, JSON.parse(a.engine.getAllStrokesPayload!())[0].lid);
    await pass(3000);
    void a.client.leaveRoom();
    await pass(3000);
    // Nobody in the room hears of this undo. After a stroke the canvas now holds less than the
    // room, after a removal more. On the return, enterRoom shares the canvas and also has the
    // names removed that were kept as undone.
    a.engine.undoLayerOp!();
    await pass(3000);
    // With a start in between, what was undone must be known from storage, as nothing in memory is
    // left of it.
    if (starts) await a.start();
    void a.client.createRoom(inviteCode);
    await pass(30_000);
    expect(strokesOf(a)).toBe(before[0]!.items.length);
    expectAlike(people);
  },
);

test('when the room has ended meanwhile, its host stays on the drawing and a guest is back at the own one', async () => {
  const people = await openRoom('a', 'b');
  const [a, b] = people as [Person, Person];
  draw(a, 100);
  await pass(3000);
  const drawing = a.app.activeId();
  // Both apps are closed before the server starts again, so they learn only at their next start
  // that the room is gone.
  for (const person of people) person.quit();
  restartServer([]);
  for (const person of people) await person.start();
  await pass(5000);
  expect([a.app.activeId(), strokesOf(a)]).toEqual([drawing, 2]);
  // b is on a drawing that has no room. One stroke shows that it is not the room's drawing, which
  // had two.
  expect([b.app.findDrawing(b.app.activeId())?.collabRoomId, strokesOf(b)]).toEqual([undefined, 1]);
});

test('who has handed the own drawing on to another host still has it open when the room has ended meanwhile', async () => {
  const people = await openRoom('a', 'b');
  const a = people[0]!;
  const drawing = a.app.activeId();
  // With a second drawing at hand, a does not keep the first one merely for want of another.
  a.app.createDrawingMeta('Another one');
  // After this a is a guest on a drawing of its own, and must not be sent away from it as b is in
  // the test before.
  void a.client.transferHost('b');
  await pass(3000);
  for (const person of people) person.quit();
  restartServer([]);
  await a.start();
  await pass(5000);
  expect([a.app.activeId(), strokesOf(a)]).toEqual([drawing, 1]);
});

test('a room that is joined before there is a canvas comes onto it, and the own drawing stays as it was', async () => {
  const people = await openRoom('a', 'b');
  const [a, b] = people as [Person, Person];
  const code = a.room().inviteCode!;
  void b.client.leaveRoom();
  await pass(3000);
  const own = b.app.activeId();
  // The callback runs while b has no canvas, when onRoomJoined can only note the room and return.
  // a draws in that time, so the canvas must also get what came after the joining.
  await b.start(async () => {
    void b.client.joinRoom(code);
    await pass(500);
    draw(a, 100);
    await pass(500);
  });
  await pass(10_000);
  expectAlike(people);
  draw(b, 200);
  await pass();
  expectAlike(people);
  expect(strokesOf(a)).toBe(3);
  void b.client.leaveRoom();
  await pass(3000);
  void b.app.loadDrawing(b.engine, own);
  await pass(1000);
  // The three strokes of the room have not gone into b's own drawing.
  expect(strokesOf(b)).toBe(1);
});

test('who cannot open the drawing of a room is not in the room, and hears so', async () => {
  const people = await openRoom('a', 'b');
  const [a, b] = people as [Person, Person];
  const code = a.room().inviteCode!;
  void b.client.leaveRoom();
  await pass(3000);
  // With one way of storing gone and the other throwing, the room's drawing can't be opened.
  // onRoomJoined catches the error and calls giveUp, before anything of the room reaches the
  // canvas.
  Object.assign(b.engine, { saveDocumentToKv: undefined, kvSet: refuse });
  void b.client.joinRoom(code);
  await pass(1000);
  expect([b.room().isInRoom, strokesOf(b)]).toEqual([false, 1]);
  expect(b.notices()[0]).toContain("Couldn't join the room");
});

test('an item whose number is the name of another one is there for the others, too', async () => {
  const people = await openRoom('a', 'b');
  const [a, b] = people as [Person, Person];
  const code = a.room().inviteCode!;
  for (const person of people) void person.client.leaveRoom();
  await pass(3000);
  draw(a, 100);
  const [old, fresh] = JSON.parse(a.engine.getAllStrokesPayload!());
  // If the new stroke has number 7, the old one is now called host-init-7. Names made from numbers
  // in that way would give both strokes the same one, and the others would see a single stroke.
  // nameAll takes new names from genWireId instead.
  a.engine.setItemCollabId!(old.lid, `host-init-${fresh.lid}`);
  void a.client.createRoom(code);
  await pass(1000);
  void b.client.joinRoom(code);
  await pass(1000);
  expect(strokesOf(b)).toBe(2);
  expectAlike(people);
});

test('a new canvas after a fault goes on where the old one was', async () => {
  const people = await openRoom('a', 'b');
  const [a, b] = people as [Person, Person];
  draw(b, 100);
  await pass();
  b.app.fault();
  // Read from b.engine after the fault, since numbers from the old canvas need not hold on the new
  // one. The second entry is b's stroke at 100.
  const [, mine] = JSON.parse(b.engine.getAllStrokesPayload!());
  b.engine.setItemOpacity(mine.lid, 0.5);
  draw(b, 200);
  draw(a, 300);
  await pass(500);
  expect(strokesOf(a)).toBe(4);
  // The change was made on the new canvas to a stroke from the old one. It reaches a only if the
  // stroke is still known by its name in the room.
  expect(sheetOf(a)[0]!.items[1]).toMatchObject({ opacity: 0.5 });
  expectAlike(people);
});

test.each(['a', 'b'])('a canvas that the room fills anew costs nothing, should it never be filled (%s)', async (id) => {
  const people = await openRoom('a', 'b');
  for (const person of people) draw(person, 100);
  await pass(6000);
  const person = people.find((each) => each.id === id)!;
  const { engine, network, app } = person;
  const before = itemsOf(person);
  const { clearAll } = engine;
  // The canvas is really emptied, and the network stalls right after, so what should fill it never
  // comes.
  engine.clearAll = () => {
    clearAll!();
    network.isStalled = true;
  };
  // A refused record makes enterRoom ask for everything from the start, and the answer empties the
  // canvas before it is filled.
  person.sync.handlers.onRecordRefused!({} as OwnRecord);
  await pass(1000);
  expect(itemsOf(person)).toEqual([]);
  draw(person, 200);
  // The canvas was empty, so this holds just the stroke drawn while the room's contents were
  // awaited.
  const late = itemsOf(person);
  await pass(6000);
  network.isUp = false;
  network.cut();
  // Long enough without a connection that the client is no longer in the room, which ends the
  // filling without a result.
  await pass(160_000);
  expect(person.room().isInRoom).toBe(false);
  const kept = await Promise.all(app.ids().map(async (each) => (await engine.kvGet!(app.contentKey(each))) ?? ''));
  // It does not matter which drawing holds an item: each name from before the emptying and from
  // after it must occur in the stored text of at least one.
  expect([...before, ...late].filter((item) => !kept.some((text) => text.includes(item)))).toEqual([]);
});
