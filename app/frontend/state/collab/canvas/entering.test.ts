/*
 * Simulated people share a drawing with a room, and their sheets must come out alike. The drawing
 * goes up through the document request, or in batches when that request fails. In the last test a
 * joiner draws while the room's contents are still on their way, with the network stalled at a
 * chosen engine call.
 */
import { expect, test, vi } from 'vitest';
import type { Item } from '#/native-package/engineTypes';
import { answer, createPerson, openRoom, type Person, pass } from '../testPeople';
import { draw, expectAlike, sheetOf } from './testHands';

const newest = ({ engine }: Person): Item => JSON.parse(engine.getAllStrokesPayload!()).at(-1).lid;

/**
 * The selection is cleared first, so that nothing selected earlier gets into the group.
 */
function group({ engine }: Person, ...ids: Item[]) {
  engine.selectionClear();
  for (const id of ids) engine.selectionAddItem(id);
  return engine.groupSelectedItems();
}

/** Groups within groups and hidden things, on two layers. */
function fillCanvas(person: Person) {
  const { engine } = person;
  const strokes = [1, 2, 3, 4, 5].map((x) => {
    draw(person, x * 50);
    return newest(person);
  });
  const hidden = group(person, strokes[0]!, strokes[1]!);
  engine.setItemVisible(hidden, 0);
  engine.setItemVisible(strokes[3]!, 0);
  group(person, hidden, strokes[2]!);
  engine.setLayerVisible(engine.createLayer('Answers'), 0);
  engine.addRichText('Cell', 0, 0, 24, 0, 0, 0, 1, '');
}

test.each([
  ['as a whole', 200],
  ['item by item', 400],
])('a drawing that goes to the room %s arrives as its host has it', async (_, status) => {
  const people = ['a', 'b'].map(createPerson);
  const [a, b] = people as [Person, Person];
  for (const person of people) await person.start();
  fillCanvas(a);
  await pass(3000);
  const served = vi.fn(async (address: string, init?: RequestInit) =>
    address.endsWith('/document') && status !== 200 ? new Response('', { status }) : answer(address, init),
  );
  vi.stubGlobal('fetch', served);
  void a.client.createRoom();
  await pass(1000);
  void b.client.joinRoom(a.room().inviteCode!);
  await pass(1000);
  // The document request must have been tried in both cases. Had the items gone in batches from
  // the start, the fallback after status 400 would not be tested.
  expect(served.mock.calls.map(([address]) => address)).toContainEqual(expect.stringMatching(/document$/));
  // Five strokes and two groups make seven on the first layer; the text is alone on the second.
  expect(sheetOf(a).map(({ items }) => items.length)).toEqual([7, 1]);
  expectAlike(people);
});

test.each([
  ['its layers', 'clearAll'],
  ['the rest of its strokes', 'applyCollabStroke'],
] as const)('what is drawn before %s have come is there for all, above what the room had', async (_, last) => {
  const people = await openRoom('a', 'b');
  const [a, b] = people as [Person, Person];
  void b.client.leaveRoom();
  for (const x of [100, 200]) draw(a, x);
  await pass(3000);
  // Taken before the spy is set, since inside the mock the same lookup would find the mock and
  // call it without end.
  const call = b.engine[last] as (...args: unknown[]) => never;
  vi.spyOn(b.engine, last).mockImplementation((...args: unknown[]) => {
    b.network.isStalled = true;
    return call(...args);
  });
  void b.client.joinRoom(a.room().inviteCode!);
  await pass(500);
  draw(b, 300);
  await pass(500);
  // The spy has to go before the network runs again: the next call through it would stall it once
  // more.
  vi.restoreAllMocks();
  b.network.isStalled = false;
  await pass(1000);
  expectAlike(people);
  const placesOf = ({ items }: ReturnType<typeof sheetOf>[number]) =>
    items.map((item) => item.kind === 'stroke' && item.points[0]!.x);
  // The stroke at 5 was there before the test drew. 300 lies on top, although b drew it before 100
  // and 200 had all come.
  expect(sheetOf(b).map(placesOf)).toEqual([[5, 100, 200, 300]]);
});
