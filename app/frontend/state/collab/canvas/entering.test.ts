import { expect, test, vi } from 'vitest';
import type { Item } from '#/native-package/engineTypes';
import { answer, createPerson, type Person, pass } from '../testPeople';
import { draw, expectAlike, sheetOf } from './testHands';

const newest = ({ engine }: Person): Item => JSON.parse(engine.getAllStrokesPayload!()).at(-1).lid;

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
  expect(served.mock.calls.map(([address]) => address)).toContainEqual(expect.stringMatching(/document$/));
  expect(sheetOf(a).map(({ items }) => items.length)).toEqual([7, 1]);
  expectAlike(people);
});
