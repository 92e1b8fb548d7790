/*
 * Lets simulated people, usually a host `a` and a guest `b`, enter and leave rooms and compares
 * what their canvases hold afterwards. Each test starts a client call, lets time go by with
 * `pass`, and then reads the engines, so the lengths and order of the passes are part of the
 * scenario. Entering is tested whole, item by item, and interrupted halfway by a stalled network.
 * The later tests check that what a guest has at home is neither lost nor needlessly copied.
 */
import { expect, test, vi } from 'vitest';
import type { Item } from '#/native-package/engineTypes';
import { answer, createPerson, openRoom, type Person, pass } from '../testPeople';
import { draw, expectAlike, penDown, penUp, sheetOf } from './testHands';

const newest = ({ engine }: Person): Item => JSON.parse(engine.getAllStrokesPayload!()).at(-1).lid;

/**
 * Clears the selection first, so that nothing selected earlier ends up in the group. The returned
 * id can be selected like any other item, which is how `fillCanvas` nests one group in another.
 */
function group({ engine }: Person, ...ids: Item[]) {
  engine.selectionClear();
  for (const id of ids) engine.selectionAddItem(id);
  return engine.groupSelectedItems();
}

/** Groups within groups and hidden things, on two layers. */
function fillCanvas(person: Person, text: string) {
  const { engine } = person;
  const strokes = [1, 2, 3, 4, 5].map((x) => {
    draw(person, x * 50);
    return newest(person);
  });
  // The first two strokes form a hidden group, which then joins the third in an outer group. The
  // fourth is hidden by itself and the fifth stays plain.
  const hidden = group(person, strokes[0]!, strokes[1]!);
  engine.setItemVisible(hidden, 0);
  engine.setItemVisible(strokes[3]!, 0);
  group(person, hidden, strokes[2]!);
  engine.setLayerVisible(engine.createLayer('Answers'), 0);
  engine.addRichText(text, 0, 0, 24, 0, 0, 0, 1, '');
}

test.each([
  ['as a whole', 200, 'Cell'],
  ['item by item', 400, 'Cell'],
  ['item by item, as it is large,', null, 'Cell '.repeat(60_000)],
])('a drawing that goes to the room %s arrives as its host has it', async (_, status, text) => {
  const people = ['a', 'b'].map(createPerson);
  const [a, b] = people as [Person, Person];
  for (const person of people) await person.start();
  fillCanvas(a, text);
  await pass(3000);
  // Any status but 200 makes the `/document` request fail, which forces the way item by item. The
  // large text, 300,000 characters, must not lead to such a request at all, hence the expected
  // zero calls for `null`.
  const served = vi.fn(async (address: string, init?: RequestInit) =>
    address.endsWith('/document') && status !== 200 ? new Response('', { status: 400 }) : answer(address, init),
  );
  vi.stubGlobal('fetch', served);
  void a.client.createRoom();
  await pass(1000);
  void b.client.joinRoom(a.room().inviteCode!);
  await pass(1000);
  expect(served.mock.calls.filter(([address]) => address.endsWith('/document'))).toHaveLength(status ? 1 : 0);
  // Five strokes and two groups on the first layer make 7; the text is alone on the second.
  expect(sheetOf(a).map(({ items }) => items.length)).toEqual([7, 1]);
  expectAlike(people);
});

/** From its next such call on, the canvas hears nothing of the room, until the mocks are restored and the stall ends. */
function stallAt({ engine, network }: Person, name: 'clearAll' | 'applyCollabStroke') {
  // Taken before the spy replaces it, as the mock would otherwise call itself. The call that
  // starts the stall still does its work.
  const call = engine[name] as (...args: unknown[]) => never;
  vi.spyOn(engine, name).mockImplementation((...args: unknown[]) => {
    network.isStalled = true;
    return call(...args);
  });
}

test.each([
  ['its layers', 'clearAll'],
  ['the rest of its strokes', 'applyCollabStroke'],
] as const)('what is drawn before %s have come is there for all, above what the room had', async (_, last) => {
  const people = await openRoom('a', 'b');
  const [a, b] = people as [Person, Person];
  void b.client.leaveRoom();
  for (const x of [100, 200]) draw(a, x);
  await pass(3000);
  stallAt(b, last);
  void b.client.joinRoom(a.room().inviteCode!);
  await pass(500);
  // Makes sure that the stall caught the guest halfway; otherwise the stroke at 300 would prove
  // nothing.
  expect(b.room().syncState).toBe('syncing');
  draw(b, 300);
  await pass(500);
  // The spy has to go before the stall ends, or the next call would stall the network again.
  vi.restoreAllMocks();
  b.network.isStalled = false;
  await pass(1000);
  expectAlike(people);
  const placesOf = ({ items }: ReturnType<typeof sheetOf>[number]) =>
    items.map((item) => item.kind === 'stroke' && item.points[0]!.x);
  expect(sheetOf(b).map(placesOf)).toEqual([[5, 100, 200, 300]]);
});

async function wipe({ client, engine, sync }: Person) {
  await Promise.all([client.hub!.clearCanvas(), pass()]);
  sync.tools.suppressed(() => engine.clear());
  await pass();
}

/** What the guest of a lesson may have at home when the next one begins; and whether that must not get lost. */
const AT_HOME: Record<string, [(guest: Person, host: Person) => unknown, isKept: boolean]> = {
  'what the room had': [() => {}, false],
  'a stroke of their own': [(guest) => draw(guest, 7), true],
  'notes on an empty board, in an app that has started again': [
    async (guest) => {
      guest.engine.clearAll!();
      await pass(6000);
      await guest.start();
      draw(guest, 7);
    },
    true,
  ],
  'a correction of their own text': [
    (guest) => {
      const text = JSON.parse(guest.engine.getAllStrokesPayload!()).find(
        ({ kind }: { kind: string }) => kind === 'text',
      );
      guest.engine.updateText(text.lid, 'Cell wall');
    },
    true,
  ],
  'the drawing of a room that has ended': [
    async (_, host) => {
      // Read before the host leaves, because the new room must open under the same code: the guest
      // joins with it afterwards.
      const code = host.room().inviteCode!;
      void host.client.leaveRoom();
      await pass();
      host.engine.clearAll!();
      void host.client.createRoom(code);
      await pass(1000);
    },
    true,
  ],
};

test.each(Object.entries(AT_HOME))(
  'what a guest has at home is kept beside the drawing of the room, unless the room has had it (%s)',
  async (_, [atHome, isKept]) => {
    const people = await openRoom('a', 'b');
    const [a, b] = people as [Person, Person];
    const code = a.room().inviteCode!;
    const drawing = b.app.activeId();
    b.engine.addRichText('Cell', 0, 0, 24, 0, 0, 0, 1, '');
    for (let lesson = 1; lesson <= 3; lesson++) {
      draw(a, lesson);
      await pass(6000);
      void b.client.leaveRoom();
      await pass(3000);
      await wipe(a);
      // Two lessons have passed by now, so the guest goes back to the drawing they began with, and
      // only then does the case change what is at home.
      if (lesson === 3) {
        await b.app.loadDrawing(b.engine, drawing);
        await atHome(b, a);
        await pass(6000);
      }
      void b.client.joinRoom(code);
      await pass(1000);
      draw(b, lesson);
      await pass(6000);
    }
    // Beside those of the room and of the guest.
    const copies = b.app.drawingStore.get('list').slice(0, -2);
    // A kept copy is named like "Untitled, 5 March, 09:30". The whole list is compared, so three
    // lessons may leave one copy at most.
    expect(copies.map(({ name }) => name)).toEqual(
      isKept ? [expect.stringMatching(/^Untitled, \d+ \w+, \d\d:\d\d$/)] : [],
    );
  },
);

test.each(['is there in the end', 'is left before'])(
  'a drawing that comes slowly costs no copy, and %s',
  async (end) => {
    const [a, b] = (await openRoom('a', 'b')) as [Person, Person];
    const code = a.room().inviteCode!;
    const drawing = b.app.activeId();
    for (const x of [100, 200]) draw(a, x);
    await pass(6000);
    void b.client.leaveRoom();
    await pass(3000);
    stallAt(b, 'applyCollabStroke');
    void b.client.joinRoom(code);
    await pass(15_000);
    // One more comes.
    b.network.isStalled = false;
    // The spy is still in place, so the next stroke applied stalls the network again.
    await pass(15_000);
    vi.restoreAllMocks();
    if (end === 'is left before') void b.client.leaveRoom();
    b.network.isStalled = false;
    await pass(6000);
    if (b.app.activeId() !== drawing) void b.app.loadDrawing(b.engine, drawing);
    await pass();
    // The stroke there since `openRoom` and those at 100 and 200 make three items, whichever way
    // it ends. A third drawing in the list would be an unwanted copy.
    expect([b.engine.itemCount!(), b.app.ids().length]).toEqual([3, 2]);
  },
);

test('the stroke under the pen of somebody who is removed from the room does not end in their own drawing', async () => {
  const [a, b] = (await openRoom('a', 'b')) as [Person, Person];
  penDown(b, 100);
  await pass();
  void a.client.kickParticipant('b');
  await pass(1000);
  penUp(b);
  await pass();
  // Neither side keeps the interrupted stroke: each has just the one item from `openRoom`.
  expect([a, b].map(({ engine }) => engine.itemCount!())).toEqual([1, 1]);
  // A fresh stroke must still count, so the removal may not leave the pen blocked.
  draw(b, 200);
  await pass();
  expect(b.engine.itemCount!()).toBe(2);
});
