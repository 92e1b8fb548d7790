/*
 * Runs an engine with six strokes, three of them grouped, and checks what reordering and selecting
 * make of it. Before each test the scene is built anew, so ids and order start out the same. The
 * order is read back from the layer tree as a short string with the group in brackets, while the
 * selection is judged by the event that it raises.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Item, VynEngine } from '#/native-package/engineTypes';
import { addStroke, listenedEngine, treeOf } from '../testKit.ts';

let engine: VynEngine;
let take: ReturnType<typeof listenedEngine>['take'];
/** a b [c d e] f */
let ids: Record<string, Item>;
let group: Item;

beforeEach(() => {
  ({ engine, take } = listenedEngine());
  ids = Object.fromEntries([...'abcdef'].map((name, place) => [name, addStroke(engine, place * 50)]));
  engine.selectItems!([ids.c, ids.d, ids.e]);
  group = engine.groupSelectedItems();
});

const chosen = (names: string) => [...names].map((name) => ids[name]);

// The names are deliberately out of order, as the result must follow the painting order and not
// the order of selecting. Forward with b, a and d: b passes the group, then a passes it too and
// stops below b, while d passes e inside the group.
test.each([
  ['to the front', 0, 'bad', '[ced]fab'],
  ['forward', 1, 'bad', '[ced]abf'],
  ['backward', 2, 'feb', 'baf[ced]'],
  ['to the back', 3, 'feb', 'bfa[ecd]'],
] as const)('selected items go %s among their siblings, and keep their order', (_, direction, names, result) => {
  engine.selectItems!(chosen(names));
  engine.selectionReorder!(direction);
  const nameOf = (id: unknown): string => Object.keys(ids).find((name) => ids[name] === id)!;
  const [tree] = treeOf(engine) as (Item | { members: Item[] })[][];
  const shape = tree.map((each) =>
    typeof each === 'object' ? `[${each.members.map(nameOf).join('')}]` : nameOf(each),
  );
  expect(shape.join('')).toBe(result);
});

test('many are selected at once and told once; a group stands for its members', () => {
  take();
  // A member of a selected group, a repeated id and an unknown one all drop out, which leaves
  // three of the six given.
  engine.selectItems!([ids.c, ids.a, group, ids.a, 99_999, ids.f]);
  const { name, text } = take()[0];
  expect([name, JSON.parse(text)]).toEqual([
    'selectionChanged',
    { ids: [ids.a, group, ids.f], count: 3, hasGroup: true },
  ]);
  engine.selectItems!([ids.a, group, ids.f]);
  expect(take()).toEqual([]);
});
