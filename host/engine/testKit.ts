/** What the engine's tests share. */
import { expect } from 'vitest';
import type { DocumentItem, LayerItem, LayerRecord, VynEngine } from '#/native-package/engineTypes';
import { createModules, type Modules } from './assemble.ts';
import { createHandle } from './createEngine.ts';
import { POINT_SIZE } from './model.ts';

/**
 * A timer fires only after the promise callbacks already waiting have run, so work that an edit
 * put off with a resolved promise is done when this settles.
 */
export const endOfTurn = () => new Promise<void>((done) => setTimeout(done));

/** Until nothing in `check` fails any more. */
export const soon = (check: () => void) =>
  expect
    .poll(() => {
      check();
      // `check` reports by throwing, and the poll tries again after a throw. The constant result
      // lets the first run without one pass.
      return true;
    })
    .toBe(true);

/**
 * Leads from the handle to the modules under it. It has entries only for engines made by
 * `listenedEngine`; helpers that look here fail with any other. Being weak, it keeps no engine of
 * a finished test alive.
 */
const behind = new WeakMap<VynEngine, Modules>();

/** An engine, and a log of its events since the last `take`. */
export function listenedEngine() {
  const modules = createModules();
  const engine = createHandle(modules);
  behind.set(engine, modules);
  let log: { name: string; text: string }[] = [];
  engine.setOnEvent((name, text) => log.push({ name, text }));
  const take = () => {
    const taken = log;
    // A new array, not an emptied one: the caller keeps the old one, which later events must not
    // change.
    log = [];
    return taken;
  };
  return { engine, take };
}

/**
 * Each point lies 10 to the right of and 5 below the one before: from (100, 50) with length 3 come
 * (100, 50), (110, 55) and (120, 60).
 */
export function addStroke(engine: VynEngine, x = 0, y = 0, length = 2) {
  const points = Array.from({ length }, (_, i) => ({ x: x + i * 10, y: y + i * 5, p: 0.5 }));
  return engine.applyCollabStroke!('pen', '{"width":4}', JSON.stringify(points));
}

/** The same numbers every time, so that a fault found once is found again. */
export function createRandom(seed: number) {
  let state = seed;
  const next = () => {
    // `Math.imul` keeps the low 32 bits of the product, which a plain multiplication would round
    // away, and `>>> 0` makes the sum unsigned, so that `next` stays from 0 up to but not
    // including 1. Seed 0 gives 1013904223 first, about 0.236, and `below(500)` makes 118 of it.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
  return {
    below: (end: number) => Math.floor(next() * end),
    pick: <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)],
    between: (low: number, high: number) => low + next() * (high - low),
  };
}

export const idsOf = (engine: VynEngine) =>
  (JSON.parse(engine.getAllStrokesPayload!()) as DocumentItem[]).map(({ lid }) => lid);

/** What is on the canvas, as a tree; fails where the engine's own lists disagree about it. */
export function treeOf(engine: VynEngine): unknown {
  engine.setLayerTreeDetail!(true);
  const layers: LayerRecord[] = JSON.parse(engine.getLayersJson());
  const listed: number[] = [];
  const shape = ({ id, children }: LayerItem): unknown => {
    const members = children?.map(shape);
    // A single item has no `children`, so `members` is undefined and passes; only a group left
    // empty fails.
    expect(members, 'the members of a group').not.toEqual([]);
    // Comes after the members were walked, so a group is listed behind them: group 3 of items 1
    // and 2 gives 1, 2, 3. The payload is held to this very order below.
    listed.push(id);
    return members ? { id, members } : id;
  };
  const tree = layers.map(({ children }) => children.map(shape));
  const { drawing } = behind.get(engine)!.context;
  const everywhere = { minX: -1e9, minY: -1e9, maxX: 1e9, maxY: 1e9 };
  // The search is expected to find no groups, only what lies in them, in the same order.
  const leaves = listed.filter((id) => drawing.get(id)?.kind !== 'group');
  expect(idsOf(engine)).toEqual(listed);
  expect(engine.itemCount!()).toBe(listed.length);
  expect(drawing.search(everywhere, true).map(({ id }) => id)).toEqual(leaves);
  return tree;
}

/**
 * `id` is the item to edit. Edits that need several items, or none, leave it out and pick their
 * own through `random`.
 */
type Edit = (engine: VynEngine, random: ReturnType<typeof createRandom>, id: number) => void;

/** Every kind of edit, on items picked by chance. */
export const edits: Record<string, Edit> = {
  draw: (engine, random) => addStroke(engine, random.below(500), random.below(500), 2 + random.below(4)),
  write: (engine, random) => engine.addRichText('<p>text</p>', random.below(500), 5, 24, 1, 0, 0, 1, ''),
  place: (engine, random) => engine.addSvgItem('<svg/>', random.below(500), random.below(500), 40, 30, 'lab://a'),
  remove: (engine, _, id) => engine.removeItem(id),
  move: (engine, random, id) => engine.setItemPosition(id, random.below(500), random.below(500)),
  turn: (engine, random, id) => engine.setItemRotation(id, random.between(-3, 3)),
  flip: (engine, random, id) => engine.flipItem(id, random.below(2) as 0 | 1, 100, 100),
  fade: (engine, random, id) => engine.setItemOpacity(id, random.below(100) / 100),
  hide: (engine, random, id) => engine.setItemVisible(id, random.below(2) as 0 | 1),
  front: (engine, _, id) => engine.bringItemToFront(id),
  back: (engine, _, id) => engine.sendItemToBack(id),
  forward: (engine, _, id) => engine.bringItemForward!(id),
  group(engine, random) {
    const ids = idsOf(engine);
    engine.selectionClear();
    // The same id may come up twice, so fewer than three items may be grouped.
    for (let i = 0; i < 3; i++) engine.selectionAddItem(random.pick(ids));
    engine.groupSelectedItems();
  },
  /** Several groups into one another, as long rows of edits rarely make them. */
  nest(engine, random) {
    for (let i = 0; i < 3; i++) {
      // The ids are read again in each round, because grouping changes them; a group just made can
      // be picked for the next.
      engine.selectionAddItem(random.pick(idsOf(engine)));
      engine.groupSelectedItems();
    }
  },
  slice(engine, random) {
    const strokes = idsOf(engine).filter(() => random.below(3) === 0);
    const { core } = behind.get(engine)!;
    const halves = (id: number) => {
      const node = core.content.get(id);
      if (node?.kind !== 'stroke' || random.below(2)) return [];
      // The first two points and the last two. A stroke of three shares its middle point between
      // both halves, and one of two comes back twice as a whole.
      return [node.points.slice(0, 2 * POINT_SIZE), node.points.slice(-2 * POINT_SIZE)];
    };
    core.replaceStrokes(new Map(strokes.map((id) => [id, halves(id)])));
  },
  ungroup: (engine, _, id) => engine.ungroupItem!(id),
  // Nothing sifts the pick: it may be the item itself or something that is no group.
  into: (engine, random, id) =>
    engine.moveItemToParent(id, engine.activeLayerId(), random.pick(idsOf(engine)), random.below(3)),
  layer: (engine, random, id) =>
    engine.moveItemToLayer!(id, random.pick(JSON.parse(engine.getLayersJson()) as { id: number }[]).id),
  duplicate(engine, _, id) {
    engine.selectionSelectItem(id);
    engine.selectionDuplicate(7, 7);
  },
  reorder(engine, random) {
    for (let i = 0; i < 3; i++) engine.selectionAddItem(random.pick(idsOf(engine)));
    engine.selectionReorder!(random.below(4) as 0 | 1 | 2 | 3);
  },
  // Acts about one time in four, but draws a random number each time, as `clear` does.
  dropLayer: (engine, random) => random.below(4) === 0 && engine.removeLayer(engine.activeLayerId()),
  clear: (engine, random) => random.below(4) === 0 && engine.clear(),
};

/** What hands work with. */
export const behindTheHands = (engine: VynEngine) => behind.get(engine)!.core;
