/*
 * Runs live looks, handle resizing and the joining of dragged apparatus against an engine without
 * a canvas. Pieces are added through the handle, while `behindTheHands` gives the side on which
 * the hands begin transforms, ask where a dragged piece joins and report its release. Several
 * tests wait with `endOfTurn` before they compare, since undo steps are told apart by turns. The
 * resize cases call `resize` directly and need no engine.
 */
import { expect, test } from 'vitest';
import { RESIZE_MODE } from '#/native-package/engineCodes';
import type { ItemInfo, VynEngine } from '#/native-package/engineTypes';
import { IDENTITY } from '../document/geometry.ts';
import { resize } from '../input/select.ts';
import type { ResizeCaps } from '../model.ts';
import { behindTheHands, endOfTurn, listenedEngine } from '../testKit.ts';

const info = (engine: VynEngine, id: number): ItemInfo => JSON.parse(engine.getItemInfo(id));

test('a piece shows another drawing while it turns, ends with the last one, and is taken back whole', async () => {
  const { engine } = listenedEngine();
  const id = engine.addSvgItem('<svg/>', 0, 0, 40, 40, 'lab://flask');
  await endOfTurn();
  const before = info(engine, id);
  const show = (text: string) => engine.setItemLiveSvg!(id, text, 80, 40, 0.5, 0.5, 0.5, 0.5);
  // No transform is running yet, so the look is refused with 0; during the turn below the same
  // call answers 1.
  expect(show('<svg a="0"/>')).toBe(0);

  const turn = behindTheHands(engine).beginTransform([id]);
  turn.update({ ...IDENTITY, rotation: 1 });
  expect([show('<svg a="1"/>'), show('<svg a="2"/>')]).toEqual([1, 1]);
  // Who draws the next one counts from where the turn began.
  expect(info(engine, id)).toEqual(before);
  turn.commit();
  expect(info(engine, id)).toMatchObject({ w: 80, rotation: 1 });
  // One undo takes back both the rotation and the last look, because the looks are recorded in the
  // step that the commit makes.
  engine.undoLayerOp!();
  expect(info(engine, id)).toEqual(before);

  const given = behindTheHands(engine).beginTransform([id]);
  given.update({ ...IDENTITY, rotation: 1 });
  show('<svg a="3"/>');
  // Cancelling puts back the look from before the first `show`, so no undo is needed.
  given.cancel();
  expect(info(engine, id)).toEqual(before);
});

test('what is drawn anew in a group that was turned is taken back and made again with the turn', async () => {
  const { engine } = listenedEngine();
  const id = engine.addSvgItem('<svg/>', 0, 0, 40, 40, 'lab://flask');
  engine.selectItems!([id, engine.addSvgItem('<svg/>', 90, 0, 40, 40, 'lab://flask')]);
  const group = engine.groupSelectedItems();
  await endOfTurn();
  const before = info(engine, id);
  const turn = behindTheHands(engine).beginTransform([group]);
  turn.update({ ...IDENTITY, rotation: 1 });
  turn.commit();
  await endOfTurn();
  // This arrives a turn after the commit, yet the single undo below must take back the rotation
  // and the new drawing together.
  engine.updateSvgItem(id, '<svg level=""/>', 60, 40, 0.5, 0.5, 0.5, 0.5);
  const after = info(engine, id);
  await endOfTurn();
  engine.undoLayerOp!();
  expect(info(engine, id)).toEqual(before);
  engine.redoLayerOp!();
  expect(info(engine, id)).toEqual(after);
});

const frame = { center: { x: 0, y: 0 }, width: 100, height: 50, rotation: 0 };
const range = (mode: ResizeCaps['mode']): ResizeCaps => ({ mode, width: [50, 150], height: [25, 100] });
// Each row gives the caps, the handle's side, the pointer and the expected scales. The opposite
// side stays put: with the left edge at -50, a pointer at 70 makes the width 120, so 1.2. Bounds
// clamp the result: under `HeightOnly`, y = -20 would leave a height of 5, but the least is 25 of
// 50, so 0.5.
test.each([
  ['freely', undefined, [1, 0], [150, 0], [2, 1]],
  ['both sides alike, also at a side', range(RESIZE_MODE.BothAlike), [1, 0], [70, 0], [1.2, 1.2]],
  ['up to its bounds', range(RESIZE_MODE.BothAlike), [1, 1], [900, 900], [1.5, 1.5]],
  ['each side for itself', range(RESIZE_MODE.Each), [1, 1], [70, 50], [1.2, 1.5]],
  ['in width only', range(RESIZE_MODE.WidthOnly), [1, 1], [70, 50], [1.2, 1]],
  ['in height only', range(RESIZE_MODE.HeightOnly), [1, 1], [70, -20], [1, 0.5]],
])('an item is stretched %s', (_, caps, [across, down], [x, y], scales) => {
  const { sx, sy, tx, ty } = resize({ ...frame, caps }, across, down, { x, y });
  expect([sx, sy]).toEqual(scales.map((scale) => expect.closeTo(scale)));
  // The other side stays in place.
  expect([tx, ty]).toEqual([expect.closeTo(50 * across * (sx - 1)), expect.closeTo(25 * down * (sy - 1))]);
});

const box = { x0: -10, y0: -10, w: 20, h: 20 };
/**
 * Box and item are both 20 wide, so the scale is 1 and `d` and `length` count directly in canvas
 * units. The joint sits in the middle of the box, which comes to lie at `x`, `y`; `snap` may
 * override the facing of 0, which is up.
 */
const joined = (engine: VynEngine, snap: object, x: number, y: number) => {
  const id = engine.addSvgItem('<svg/>', x, y, 20, 20, 'lab://a');
  engine.setItemSnapping!(id, JSON.stringify({ box, snaps: [{ at: { x: 0, y: 0 }, angle: 0, ...snap }], hull: [] }));
  return id;
};
// The pieces are let go within the reach of 12: the tubes at (4, 5) are about 6.4 away. A surface
// takes the foot anywhere across its 80, so x stays 20, while a rod runs up and down, so y stays
// 5. Bores of 24 and 7 differ by 17, more than a quarter of 24, and don't fit.
test.each([
  [
    'a foot anywhere on a surface',
    { kind: 'placeable', angle: 180 },
    { kind: 'placeable_surface', length: 80 },
    [20, 0],
  ],
  ['like tubes end to end', { kind: 'connectable', angle: 180, d: 7 }, { kind: 'connectable', d: 7 }, [0, 0]],
  ['unlike tubes never', { kind: 'connectable', angle: 180, d: 24 }, { kind: 'connectable', d: 7 }, [4, 5]],
  ['a cone in a mouth', { kind: 'connectable', angle: 180, d: 24, plug: true }, { kind: 'neck', d: 24 }, [0, 0]],
  ['a clamp anywhere on a rod', { kind: 'attachable_on', plug: true }, { kind: 'attachable_on', length: 80 }, [0, 5]],
])('a dragged piece joins %s', (name, own, other, place) => {
  const { engine } = listenedEngine();
  joined(engine, other, 0, 0);
  const id = joined(engine, own, 300, 0);
  const x = name.includes('surface') ? 20 : 4;
  const { cx, cy, tx, ty } = behindTheHands(engine).joinDragged(id, { ...IDENTITY, tx: x - 300, ty: 5 });
  // A joined piece answers with its own joint as the centre, so centre plus shift is where the
  // joint lands. An unjoined one gets its transform back unchanged, and its place is counted from
  // its start at 300.
  const [atX, atY] = name.includes('never') ? [300 + tx, ty] : [cx + tx, cy + ty];
  expect([atX, atY]).toEqual(place.map((at) => expect.closeTo(at)));
});

// At x = 0 both surfaces would hold the foot at the same x, so the upper one wins, though it is 7
// away and the lower only 1. At x = 15 the upper ends at 10, the two places are no longer stacked,
// and the nearer one wins.
test.each([
  ['the upper one of two surfaces', 0, 0],
  ['the lower one beside the upper', 15, 6],
])('a foot rests on %s', (_, x, y) => {
  const { engine } = listenedEngine();
  joined(engine, { kind: 'placeable_surface', length: 20 }, 0, 0);
  joined(engine, { kind: 'placeable_surface', length: 80 }, 0, 6);
  const id = joined(engine, { kind: 'placeable', angle: 180 }, 300, 0);
  expect(behindTheHands(engine).joinDragged(id, { ...IDENTITY, tx: x - 300, ty: 7 }).ty).toBeCloseTo(y);
});

// The joints are 0.1 rad short of facing each other, well under the limit of π/6, so the tube
// turns by that much. A bore of 2 counts as a lead and stays level.
test.each([
  ['tubes', 7, expect.closeTo(0.1)],
  ['leads, which bend', 2, 0],
])('a dragged piece turns to what it joins, but for %s', (_, d, rotation) => {
  const { engine } = listenedEngine();
  joined(engine, { kind: 'connectable', d, angle: 180 + (0.1 * 180) / Math.PI }, 0, 0);
  const id = joined(engine, { kind: 'connectable', d }, 300, 0);
  expect(behindTheHands(engine).joinDragged(id, { ...IDENTITY, tx: -297, ty: 0 }).rotation).toEqual(rotation);
});

// Between two necks only the plug matters, not the bores, so 20 goes into 24. The event then names
// the neck's bore, to which the stopper is to be redrawn.
test('a stopper dropped into a neck is fitted in the same undo step', async () => {
  const { engine, take } = listenedEngine();
  joined(engine, { kind: 'neck', d: 24 }, 0, 0);
  const bung = joined(engine, { kind: 'neck', angle: 180, d: 20, plug: true }, 300, 0);
  await endOfTurn();
  const before = info(engine, bung);
  const core = behindTheHands(engine);
  const drag = core.beginTransform([bung]);
  // `joinDragged` also remembers the neck for `dragEnded`, so it has to be the last join before
  // the release.
  drag.update(core.joinDragged(bung, { ...IDENTITY, tx: -297, ty: 4 }));
  drag.commit();
  // Empties the list of events heard so far, so that only those of `dragEnded` are compared.
  take();
  core.dragEnded();
  expect(take()).toEqual([{ name: 'labSnapped', text: `{"itemId":${bung},"diameter":24,"rotation":0}` }]);
  await endOfTurn();
  // The fitting comes a turn later as an edit of its own, yet joins the drag's step: one undo
  // leads back to the state before the drag.
  engine.itemEditBegin(bung);
  engine.updateSvgItem(bung, '<svg fitted=""/>', 24, 20, 0.5, 0.5, 0.5, 0.5);
  engine.itemEditCommit(bung);
  engine.undoLayerOp!();
  expect(info(engine, bung)).toEqual(before);
});
