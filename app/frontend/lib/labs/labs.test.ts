/*
 * Checks that apparatus on the canvas stays in step with its source through sliders, resizing,
 * undo, groups, peers and selection. Each test gets a new engine, which the hooks reach through
 * one shared reference, while the state of the labs modules lives on from test to test. Items are
 * changed through lab functions or straight through the engine. The hooks answer later, in timers
 * and item queues, so results that depend on them are awaited with `soon`. The common check is
 * expectInStep, which compares the entry in the registry with what the engine holds.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import {
  attachVynStoreKv,
  getVynData,
  getVynValue,
  installEngineEventMux,
  setVynValue,
  type VynEngine,
} from '#/native-package';
import { LAB_PROPS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { svgHash } from '../../../../host/engine/document/svgHash';
import { behindTheHands, endOfTurn, listenedEngine, soon } from '../../../../host/engine/testKit';
import { labAlign, labDistributeGaps } from './arrange';
import { addCompanion } from './companions';
import { labApplyLive, labEditBegin, labEditCommit, labResetAppearance, labSet } from './edits';
import { labItemToWorld, labWorldToItem, makeScreenToWorldDelta, makeWorldToScreen, readHandles } from './geometry';
import { installLabsHooks } from './hooks';
import { readItemInfo, readLabInfo } from './itemInfo';
import { placeApparatus } from './placement';
import { itemUnitScale, labItem } from './registry';
import { fnv1a, renderHash } from './runtime';
import { setLabStrokeTheme } from './settings';
import { LABS_HANDLES, LABS_SELECTED } from './slots';

const ref: { current: VynEngine | null } = { current: null };
let engine: VynEngine;

beforeEach(() => {
  engine = listenedEngine().engine;
  // Gives 3 world pixels for one unit of a drawing, which the factors of 3 in the tests below rely
  // on.
  engine.setDevicePixelRatio(3);
  engine.initGLES?.(1200, 2400);
  // Set before the hooks are installed, because installing drains the requests that wait in the
  // current engine.
  ref.current = engine;
  installEngineEventMux(engine);
  attachVynStoreKv(engine);
  installLabsHooks(ref);
});

/** What the canvas shows is what the source describes. */
function expectInStep(id: number) {
  const entry = labItem(id)!;
  const info = readLabInfo(engine, id)!;
  // Source and drawing are compared together: a new source with an old drawing, or the reverse,
  // fails here.
  expect([entry.src, renderHash(entry.render)]).toEqual([info.src, info.svgHash]);
  expect(entry.box).toEqual({ w: expect.closeTo(info.w), h: expect.closeTo(info.h) });
}

const place = (type: string, x = 0, y = 0) => placeApparatus(engine, type, { x, y });
const undo = () => engine.undoLayerOp!();

test('a drag of a slider is one undo step, and undo brings the piece back whole', async () => {
  const id = await place('beaker');
  const before = readLabInfo(engine, id)!;
  labEditBegin(engine, id);
  // The loop runs without a pause, so all three patches are merged before the queued task starts,
  // and only size 2 gets drawn.
  for (const size of [1.1, 1.5, 2]) labApplyLive(engine, id, { appearance: { size } });
  await soon(() => expect(readLabInfo(engine, id)!.src).toContain('2'));
  labEditCommit(engine, id);
  expectInStep(id);
  const { w, h } = labItem(id)!.render;
  expect(readLabInfo(engine, id)).toMatchObject({ w: w * 3, h: h * 3 });

  undo();
  // The engine is back at once, whereas the registry follows only with the sweep that undo
  // schedules, hence the wait after this.
  expect(readLabInfo(engine, id)).toEqual(before);
  await soon(() => expect(labItem(id)!.appearance.size).toBe(1));
  expectInStep(id);
  engine.redoLayerOp!();
  await soon(() => expect(labItem(id)!.appearance.size).toBe(2));
  undo();
  await soon(() => expect(labItem(id)!.appearance.size).toBe(1));

  // There and back again is nothing to take back.
  labEditBegin(engine, id);
  // labApplyLive returns nothing to wait for. The await merely ends the turn, so that 1.5 can
  // leave the queue before 1 is merged over it.
  for (const size of [1.5, 1]) await labApplyLive(engine, id, { appearance: { size } });
  await soon(() => expect(labItem(id)!.appearance.size).toBe(1));
  labEditCommit(engine, id);
  // The edit ended where it began and left no step, so this undo reaches the placing itself and
  // the beaker goes.
  undo();
  await soon(() => expect(labItem(id)).toBeUndefined());
});

test('a change that fails leaves no edit open, which later work would join', async () => {
  const id = await place('beaker');
  const commit = vi.spyOn(engine, 'itemEditCommit');
  // Fails once, in the midst of applyNow when the new drawing has already been written. The error
  // has to pass through the item queue and still meet the `finally` that commits.
  vi.spyOn(engine, 'setItemImageSrc').mockImplementationOnce(() => {
    throw new Error('Gone');
  });
  await expect(labSet(engine, id, { appearance: { size: 0.5 } })).rejects.toThrow('Gone');
  expect(commit).toHaveBeenCalledWith(id);
});

test('what a piece brings along fits it, however near the view has come since, also mirrored', async () => {
  const id = await place('conical flask', 300, 600);
  engine.flipItem(id, 0, 300, 600);
  // The view changes between placing the flask and adding its stopper, so a stopper scaled by the
  // present view would not fit.
  engine.setViewTransform(40, 0, 4, 0);
  const flask = labItem(id)!;
  const scaleOf = (of: number) => itemUnitScale(engine, labItem(of)!, readLabInfo(engine, of)!);
  const bung = await addCompanion(engine, flask, flask.props.actions[0] as never);
  expect(labItem(bung)).toMatchObject({ type: 'bung', appearance: { diameter: 24 } });
  expect(scaleOf(bung)).toBeCloseTo(scaleOf(id));
  const { x, y } = readLabInfo(engine, bung)!;
  // The expected place is worked out from the flask's own drawing, mirroring included; the
  // stopper's centre may be off by less than half a pixel.
  const mouth = labItemToWorld(flask, readLabInfo(engine, id)!, { x: 0, y: -145 }, scaleOf(id));
  expect([x, y]).toEqual([expect.closeTo(mouth.x, 0), expect.closeTo(mouth.y, 0)]);
});

test('a resized piece is drawn anew with other sliders, not stretched', async () => {
  const id = await place('beaker');
  const { w, h } = readLabInfo(engine, id)!;
  // The commit asks labSelectedIds() whether the piece is scaled alone, so the selection must have
  // been published before the gesture.
  await soon(() => expect(getVynData(LABS_SELECTED)).toBe(`[${id}]`));
  const session = behindTheHands(engine).beginTransform([id]);
  session.update({ cx: 0, cy: 0, tx: 0, ty: 0, sx: 1.5, sy: 1.5, rotation: 0 });
  session.commit();
  await soon(() => expect(labItem(id)!.appearance.size).toBeGreaterThan(1.4));
  expectInStep(id);
  const { box, render } = labItem(id)!;
  // Still 3 world pixels for a unit: the drawing itself has grown. A stretched one would give 3 ×
  // 1.5 = 4.5.
  expect(box.w / render.w).toBeCloseTo(3);
  undo();
  expect(readLabInfo(engine, id)).toMatchObject({ w, h, src: 'lab://beaker' });
});

test.each(['group', 'selection'])(
  'joints in a %s still meet when it is scaled, and lines are as thick as before',
  async (kind) => {
    const ids = [await place('conical flask'), await place('bung', 0, -72)];
    engine.selectItems!(ids);
    const scaled = kind === 'group' ? [engine.groupSelectedItems()] : ids;
    await endOfTurn();
    const before = ids.map((id) => readLabInfo(engine, id)!);
    const session = behindTheHands(engine).beginTransform(scaled);
    session.update({ cx: 0, cy: 0, tx: 0, ty: 0, sx: 0.5, sy: 0.5, rotation: 0 });
    session.commit();
    // At half the scale, lines of 2 look as thick as lines of 1 did before: 0.5 × 2 = 1.
    await soon(() => expect(ids.map((id) => labItem(id)!.appearance.lines)).toEqual([2, 2]));
    for (const [at, id] of ids.entries()) {
      expectInStep(id);
      const { x, y, w, h } = before[at];
      // Scaling about 0, 0 halves the distances as well as the sizes, so a centre at y = -60 must
      // come to -30. That keeps the joint closed.
      const half = { x: x / 2, y: y / 2, w: w / 2, h: h / 2 };
      for (const [key, value] of Object.entries(half))
        expect(readLabInfo(engine, id)).toHaveProperty(key, expect.closeTo(value));
    }
    undo();
    expect(ids.map((id) => readLabInfo(engine, id))).toEqual(before);
  },
);

test('a liquid stays level in a copied group, and in one that undo has brought back', async () => {
  engine.selectItems!([await place('beaker'), await place('beaker', 600)]);
  const group = engine.groupSelectedItems();
  await endOfTurn();
  const copy = engine.peekNextItemId();
  engine.selectionDuplicate(90, 0);
  await endOfTurn();
  undo();
  // The copy's entry has to be forgotten first; otherwise the wait after redo would be met by the
  // old one.
  await soon(() => expect(labItem(copy + 1)).toBeUndefined());
  engine.redoLayerOp!();
  for (const turned of [copy, group]) {
    // A copied group is numbered before its members, so the first is copy + 1. The original group
    // was made after its members, so the id before it is the second beaker.
    const member = turned === copy ? copy + 1 : group - 1;
    await soon(() => expect(labItem(member)).toBeDefined());
    const turn = behindTheHands(engine).beginTransform([turned]);
    turn.update({ cx: 0, cy: 0, tx: 0, ty: 0, sx: 1, sy: 1, rotation: 1 });
    turn.commit();
    // One radian is 180 / π, about 57.3 degrees; poses are kept in degrees.
    await soon(() => expect(labItem(member)!.pose.rotation).toBeCloseTo(57.3, 0));
    expectInStep(member);
  }
});

test('a picture that once was apparatus is left alone', async () => {
  const id = await place('beaker');
  // The registry may still hold the beaker's entry. What stops the calls below is the fresh look
  // at the source, which is no longer one of the labs.
  engine.setItemImageSrc(id, 'file:///photo.png');
  const photo = readItemInfo(engine, id);
  setLabStrokeTheme(engine, 'l');
  await labSet(engine, id, { appearance: { size: 2 } });
  expect(readItemInfo(engine, id)).toEqual(photo);
  await soon(() => expect(labItem(id)).toBeUndefined());
});

test('apparatus of a peer or a file is drawn here, also when it belongs to somebody else', async () => {
  engine.setCollabOwnership!('me', 'host', 1);
  engine.setRemoteApply!(true);
  const id = engine.peerImageApply!('lab://conical-flask', 0, 0, 93, 160, 0, 1);
  engine.setRemoteApply!(false);
  // No lab function is called here: the drawing comes about only through the hooks, which answer
  // the engine's request for it.
  await soon(() => expectInStep(id));
  engine.setRemoteApply!(true);
  engine.setItemImageSrc(id, 'lab://conical-flask?a=%7B%22text%22%3A%22acid%22%7D');
  engine.setRemoteApply!(false);
  await soon(() => expect(labItem(id)!.appearance.text).toBe('acid'));
  expectInStep(id);
});

test('apparatus that a peer has resized keeps the size that the peer gave it', async () => {
  engine.setRemoteApply!(true);
  const id = engine.peerImageApply!('lab://beaker', 0, 0, 100, 118, 0, 1);
  engine.setRemoteApply!(false);
  await soon(() => expectInStep(id));
  const { x, y, w, h } = readLabInfo(engine, id)!;
  // Long after it was drawn here.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 10_000);
  // The clock now stands 10 seconds on, well past the 400 ms in which an event counts as an echo,
  // so the peer's change is not mistaken for our own.
  engine.setRemoteApply!(true);
  // The pivot is in canvas units, so world pixels are divided by the ratio of 3. Size and source
  // arrive in separate turns, and between them the item has half its box but its old source.
  engine.applyItemTransform(id, x / 3, y / 3, 0, 0, 0.5, 0.5, 0);
  await endOfTurn();
  engine.setItemImageSrc(id, 'lab://beaker?a=%7B%22size%22%3A0.5%7D');
  engine.setRemoteApply!(false);
  await soon(() => expect(labItem(id)!.appearance.size).toBe(0.5));
  expectInStep(id);
  expect(readLabInfo(engine, id)).toMatchObject({ w: expect.closeTo(w / 2), h: expect.closeTo(h / 2) });
  // A clock that stands still would keep every later self-edit young, and real changes would be
  // skipped as echoes.
  clock.mockRestore();
});

test('the last of two quick selections counts; with a stroke among them the panel closes', async () => {
  const b = await place('bung');
  // Nobody has looked at it yet: to know it takes longer.
  const a = engine.addSvgItem('<svg/>', 0, 0, 90, 90, 'lab://beaker');
  setPanelSlots(LAB_PROPS_OPEN);
  engine.selectionSelectItem(a);
  // Comes while the first selection still waits for its unknown item. That item is registered all
  // the same, but only the second selection may be published.
  engine.selectionSelectItem(b);
  await soon(() => expect(labItem(a)).toBeDefined());
  await endOfTurn();
  expect(getVynData(LABS_SELECTED)).toBe(`[${b}]`);
  expect(getVynValue(LAB_PROPS_OPEN)).toBe(1);
  // One apparatus among two selected ids is no longer a selection of apparatus alone, which closes
  // the panel.
  engine.selectionAddItem(engine.applyCollabStroke!('pen', '{}', '[{"x":1,"y":1}]'));
  await soon(() => expect(getVynValue(LAB_PROPS_OPEN)).toBe(0));
  setVynValue(LAB_PROPS_OPEN, 0);
});

test('each selection ends the look at the one before', async () => {
  const ids = Array.from({ length: 40 }, () => engine.applyCollabStroke!('pen', '{}', '[{"x":1,"y":1}]'));
  const look = vi.spyOn(engine, 'getItemInfo');
  for (const id of ids) engine.selectionAddItem(id);
  await endOfTurn();
  // Looking through every selection to its end would take 1 + 2 + … + 40 = 820 looks; the limit is
  // 3 × 40 = 120.
  expect(look.mock.calls.length).toBeLessThan(3 * ids.length);
});

test('a handle lies on the screen where its point is drawn, also mirrored and turned', async () => {
  const id = await place('thermometer', 300, 600);
  engine.flipItem(id, 0, 300, 600);
  engine.setItemRotation(id, 0.4);
  const info = readLabInfo(engine, id)!;
  const entry = labItem(id)!;
  const at = { x: 12, y: -40 };
  const world = labItemToWorld(entry, info, at, 3);
  // The way back must undo the steps in reverse: first the turn, then the mirroring, then the
  // scale.
  const back = labWorldToItem(entry, info, world, 3);
  expect([back.x, back.y]).toEqual([expect.closeTo(12), expect.closeTo(-40)]);
  const screen = makeWorldToScreen(engine)(world);
  // The engine's own conversion serves as the independent check of makeWorldToScreen.
  expect(engine.screenToWorld(screen.x, screen.y).split(',').map(Number)).toEqual([
    expect.closeTo(world.x, 3),
    expect.closeTo(world.y, 3),
  ]);
  const way = makeScreenToWorldDelta(engine)(30, 0);
  // Only the length is compared, so a view that is turned would pass too.
  expect(Math.hypot(way.x, way.y)).toBeCloseTo(30);
  await soon(() => expect(readHandles(getVynData(LABS_HANDLES)).handles).not.toEqual([]));
});

test('reset stands a mirrored, turned piece upright and keeps its liquid', async () => {
  const id = await place('beaker');
  await labSet(engine, id, { appearance: { size: 2 }, liquid: { amountRatio: 0.9 } });
  engine.flipItem(id, 0, 0, 0);
  engine.setItemRotation(id, 1);
  await labResetAppearance(engine, id);
  expect(readLabInfo(engine, id)).toMatchObject({ mirrorY: false, rotation: 0 });
  // The size returns to that of the catalogue, while the liquid keeps the 0.9 set above.
  expect(labItem(id)).toMatchObject({ appearance: { size: 1 }, liquid: { amountRatio: 0.9 } });
  expectInStep(id);
});

test('pieces are lined up by what they cover, each as a step of its own', async () => {
  const ids = [await place('beaker', 0), await place('ruler', 200), await place('beaker', 900)];
  engine.setItemRotation(ids[1], Math.PI / 2);
  const spans = () =>
    ids.map((id) => {
      const { x, w, h, rotation } = readLabInfo(engine, id)!;
      // After its quarter turn the ruler covers its height along x. This shortcut holds for
      // quarter turns only, not for angles between.
      const half = (rotation ? h : w) / 2;
      return [x - half, x + half];
    });
  labDistributeGaps(engine, ids, 'x');
  const [a, b, c] = spans();
  // Equal gaps are expected between the edges, not equal distances between centres, as the pieces
  // differ in width.
  expect(b[0] - a[1]).toBeCloseTo(c[0] - b[1]);
  labAlign(engine, ids, 'left');
  // Rounded to whole pixels, the three left edges must fall together into one value.
  expect(new Set(spans().map(([left]) => Math.round(left))).size).toBe(1);
});

test('the hash of a drawing is that of the engine', () => {
  // The text mixes plain letters with characters that take several bytes in UTF-8 and one that
  // takes two UTF-16 units, where hashes over different units would part. expectInStep depends on
  // both sides agreeing.
  expect(fnv1a('a é ½ – 😀')).toBe(svgHash('a é ½ – 😀'));
});
