/** What people do on a shared canvas, and what then stands on it. */
import { expect } from 'vitest';
import type { DocumentItem, LayerRecord, VynEngine } from '#/native-package';
import type { Modules } from '../../../../../host/engine/assemble';
import { type Ink, POINT_SIZE } from '../../../../../host/engine/model';
import { type createRandom, idsOf } from '../../../../../host/engine/testKit';
import type { RoomClient } from '../collabClient';
import type { CollabStore } from '../collabStore';
import type { CanvasSync } from './canvasSync';

/** Somebody with a canvas and a pen. */
export interface Hands {
  /**
   * Every edit below acts on this engine directly, as a panel would, while strokes and drags go
   * through core.
   */
  readonly engine: VynEngine;
  readonly core: Modules['core'];
  /** The stroke under it. */
  readonly pen: { activeStroke: Ink | null };
  /**
   * Layer edits call its tools themselves after changing the engine.
   */
  readonly sync: CanvasSync;
  readonly client: RoomClient;
  /**
   * A function and not a value, so an edit that asks who is host gets the answer of that moment.
   */
  room(): ReturnType<CollabStore['getState']>;
}

/** What is on somebody's canvas, by the names that hold for everybody. */
export function sheetOf({ engine }: Hands) {
  // Local layer ids serve here only to put items with their layer, since two engines may number
  // the same layer differently. The sheet carries the shared id instead. Local ids and order are
  // dropped from the items too, so their sequence is compared by their places in the array.
  const layers: LayerRecord[] = JSON.parse(engine.getLayersJson(false));
  const items: DocumentItem[] = JSON.parse(engine.getAllStrokesPayload!());
  return layers.map(({ id, name, visible, locked, opacity, blend_mode }) => ({
    layer: engine.getLayerCollabId!(id),
    name,
    visible,
    locked,
    opacity,
    blend_mode,
    items: items.filter(({ layerId }) => layerId === id).map(({ lid: _, layerId: __, order: ___, ...item }) => item),
  }));
}

/** Turning an item there and back leaves it where it was, but for the last digits. */
const near = (value: unknown, other: unknown): unknown => {
  // Numbers less than 0.1 apart count as equal by taking over the other one: 10.04 against 10
  // becomes 10, while 10.2 stays 10.2 and fails the comparison.
  if (typeof value === 'number' && typeof other === 'number') return Math.abs(value - other) < 0.1 ? other : value;
  if (typeof value !== 'object' || value === null || typeof other !== 'object' || other === null) return value;
  // The length of the first array is kept, so a missing or an extra element still shows up as a
  // difference.
  if (Array.isArray(value)) return value.map((each, index) => near(each, (other as unknown[])[index]));
  return Object.fromEntries(
    Object.entries(value).map(([key, each]) => [key, near(each, (other as Record<string, unknown>)[key])]),
  );
};

/**
 * The first person's sheet is the measure for all the others. With a single person nothing is
 * compared.
 */
export function expectAlike(people: readonly Hands[]) {
  const [first, ...others] = people.map(sheetOf);
  for (const sheet of others) expect(near(sheet, first)).toEqual(first);
}

/**
 * Two points, so that slice has something to cut: with x = 100 they begin with 100, 0 and 110, 5.
 * Each call makes its own state and points, so no two strokes share them.
 */
const inkAt = (x: number): Ink => ({
  brushId: 'pen',
  state: { brushId: 'pen', width: 4, opacity: 1, smoothness: 0, color: [0, 0, 0] as [number, number, number] },
  points: new Float64Array([x, 0, 0.5, 1, 1, 1, x + 10, 5, 0.5, 1, 1, 1]),
});

/**
 * A pen that is down already stays with its stroke, and x is ignored.
 */
export function penDown({ core, pen }: Hands, x: number) {
  if (pen.activeStroke) return;
  pen.activeStroke = inkAt(x);
  core.strokeBegan(false);
}
/**
 * Does nothing without a stroke, so it may be called at any time. The stroke is still under the
 * pen while core is told of its end.
 */
export function penUp({ core, pen }: Hands) {
  if (!pen.activeStroke) return;
  core.strokeEnded(pen.activeStroke);
  pen.activeStroke = null;
}
/**
 * The first penUp ends a stroke that an earlier penDown edit has left open. Without it penDown
 * would return at once, and the old stroke would be ended in place of a new one at x.
 */
export function draw(person: Hands, x: number) {
  penUp(person);
  penDown(person, x);
  penUp(person);
}

export type Random = ReturnType<typeof createRandom>;
/**
 * The id is that of an item on the canvas, or 0 where there is none. What an edit returns is
 * ignored, also the promise of clear.
 */
type Edit = (person: Hands, random: Random, id: number) => unknown;

const layersOf = (engine: VynEngine): LayerRecord[] => JSON.parse(engine.getLayersJson(false));

/**
 * A drag either turns with one size for both axes, or scales the two axes separately without
 * turning. The ids may name the same item twice.
 */
function dragItems({ core }: Hands, ids: readonly number[], random: Random) {
  const drag = core.beginTransform(ids);
  const isTurn = random.below(2) === 0;
  const size = random.between(0.5, 2);
  const end = {
    cx: random.below(200),
    cy: random.below(200),
    tx: random.below(50),
    ty: random.below(50),
    sx: size,
    sy: isTurn ? size : random.between(0.5, 2),
    rotation: isTurn ? random.between(-1, 1) : 0,
  };
  // A step on the way, which the later update has to replace and not add to. It comes before the
  // possible cancel, so that there is something to take back.
  drag.update({ ...end, tx: 1 });
  if (random.below(5) === 0) return drag.cancel();
  drag.update(end);
  drag.commit();
}

/** What hands and panels do. */
const EDITS: Record<string, Edit> = {
  draw: (person, random) => draw(person, random.below(300)),
  penDown: (person, random) => penDown(person, random.below(300)),
  penUp: (person) => penUp(person),
  write: ({ engine }, random) =>
    engine.addRichText(`<p>${random.below(99)}</p>`, random.below(300), 9, 24, 1, 0, 0, 1, ''),
  retype: ({ engine }, random, id) => engine.updateText(id, `<p>${random.below(99)}</p>`),
  place: ({ engine }, random) => engine.addSvgItem('<svg/>', random.below(300), random.below(300), 40, 30, 'lab://a'),
  drag: (person, random, id) => dragItems(person, [id, random.pick(idsOf(person.engine))], random),
  dragOne: (person, random, id) => dragItems(person, [id], random),
  move: ({ engine }, random, id) => engine.setItemPosition(id, random.below(300), random.below(300)),
  turn: ({ engine }, random, id) => engine.setItemRotation(id, random.between(-3, 3)),
  flip: ({ engine }, random, id) => engine.flipItem(id, random.below(2) as 0 | 1, 100, 100),
  fade: ({ engine }, random, id) => engine.setItemOpacity(id, random.below(100) / 100),
  hide: ({ engine }, random, id) => engine.setItemVisible(id, random.below(2) as 0 | 1),
  remove: ({ engine }, _, id) => engine.removeItem(id),
  undo: ({ engine }) => engine.undoLayerOp!(),
  // The same as undo under a second name, which gives undo two places in KINDS against one for
  // redo.
  undoMore: ({ engine }) => engine.undoLayerOp!(),
  redo: ({ engine }) => engine.redoLayerOp!(),
  order({ engine }, random, id) {
    engine.selectionSelectItem(id);
    engine.selectionAddItem(random.pick(idsOf(engine)));
    engine.selectionReorder!(random.below(4) as 0 | 1 | 2 | 3);
  },
  // The two picks may repeat each other or the first item, so the group is made from one to three
  // items.
  group({ engine }, random, id) {
    engine.selectionSelectItem(id);
    for (let i = 0; i < 2; i++) engine.selectionAddItem(random.pick(idsOf(engine)));
    engine.groupSelectedItems();
  },
  ungroup: ({ engine }, _, id) => engine.ungroupItem!(id),
  duplicate({ engine }, _, id) {
    engine.selectionSelectItem(id);
    engine.selectionDuplicate(7, 7);
  },
  slice({ engine, core }, random) {
    // Cuts after the first point. A piece of one point that is cut again gives an empty second
    // half.
    const halves = (id: number) => {
      const node = core.content.get(id);
      return node?.kind === 'stroke' ? [node.points.slice(0, POINT_SIZE), node.points.slice(POINT_SIZE)] : [];
    };
    const strokes = idsOf(engine).filter((id) => core.content.get(id)?.kind === 'stroke' && random.below(3) === 0);
    core.replaceStrokes(new Map(strokes.map((id) => [id, halves(id)])));
  },
  newLayer({ engine, sync }, random) {
    if (random.below(3) > 0) return;
    // Counted before the layer is made, so it is the place on top: with two layers there, the new
    // one gets index 2.
    const index = layersOf(engine).length;
    const layer = engine.createLayer('New');
    sync.tools.ensureLayerWire(layer);
    sync.tools.shipLayerOp({
      op: 'create',
      layer,
      name: 'New',
      index,
      visible: true,
      locked: false,
      opacity: 1,
      blend: 0,
    });
  },
  pickLayer: ({ engine }, random) => engine.setActiveLayer(random.pick(layersOf(engine)).id),
  fadeLayer({ engine, sync }, random) {
    const layer = random.pick(layersOf(engine)).id;
    const opacity = random.below(10) / 10;
    engine.setLayerOpacity(layer, opacity);
    sync.tools.shipLayerOp({ op: 'opacity', layer, opacity });
  },
  dropLayer({ engine, sync, room }, random) {
    if (room().hostId !== room().localUserId || random.below(3) > 0) return;
    const layer = random.pick(layersOf(engine)).id;
    // A result of 0 means that no layer went, and then there is nothing to tell the others.
    if (engine.removeLayer(layer) !== 0) sync.tools.shipLayerOp({ op: 'remove', layer });
  },
  async clear({ client, engine, sync, room }, random) {
    if (room().hostId !== room().localUserId || random.below(4) > 0) return;
    // Nobody waits for an edit, so a refusal has to be caught here, or the test run would report
    // an unhandled rejection. Other edits may happen before the engine is cleared.
    await client.hub!.clearCanvas().catch(() => {});
    sync.tools.suppressed(() => engine.clear());
  },
  moveInTree({ engine, sync, room }, random, item) {
    if (room().hostId !== room().localUserId) return;
    const layer = random.pick(layersOf(engine)).id;
    // May lie beyond the number of items in the layer. Engine and room get the same index.
    const index = random.below(4);
    engine.moveItemToParent(item, layer, 0, index);
    sync.tools.shipLayerOp({ op: 'moveItem', layer, item, index });
  },
};

/**
 * Keys keep the order in which they are written, so adding or moving an edit changes what a given
 * seed does.
 */
const KINDS = Object.keys(EDITS);

export function editOnce(person: Hands, random: Random) {
  // The kind is drawn before the item, and on an empty canvas no item is drawn at all. A seed
  // repeats its run only while this order stays.
  const kind = random.pick(KINDS);
  const ids = idsOf(person.engine);
  EDITS[kind]!(person, random, ids.length > 0 ? random.pick(ids) : 0);
}
