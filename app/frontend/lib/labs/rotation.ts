/** Turning apparatus. Some pieces look different at each angle: a liquid stays level while its vessel turns. */
import { getVynValue, setVynValue, type VynEngine } from '#/native-package';
import { asOneEdit, labEditBegin, labEditCommit, reportFailure } from './edits';
import { engineRotation, poseAt, readLabInfo, toDegrees, toRadians, wrapDegrees } from './itemInfo';
import { noteSelfEdit } from './itemQueue';
import { holdLiveRender } from './liveRenders';
import { itemUnitScales, labItem } from './registry';
import { labsRuntime, renderFor } from './runtime';
import { LIVE_MS, labSelectedIds, publishHandles, publishRotation, rotationBase } from './selected';
import { LABS_LIVE_RENDERS, LABS_ROTATION } from './slots';
import { syncLabItem } from './sync';

/** Degrees below which nobody sees the difference. */
const LEAST_TURN = 0.25;
/**
 * One clock for the whole selection, so that all its pieces are redrawn in the same pass.
 */
let lastPass = 0;
/**
 * Pose angle last tried for each item. It is noted before drawing, so an angle that gives no
 * drawing isn't tried again until the piece has turned further.
 */
const liveAngles = new Map<number, number>();
export const forgetLiveAngles = () => liveAngles.clear();

/** Draws the selected pieces for the angles that the engine's own turn passes through. */
export function showTurning(engine: VynEngine, turned: number, gid: number | undefined) {
  const renderer = labsRuntime();
  // The negated comparison turns away NaN as well as turns too small to matter.
  if (!engine.setItemLiveSvg || !renderer || !(Math.abs(turned) >= 1e-4)) return;
  if (Date.now() - lastPass < LIVE_MS) return;
  lastPass = Date.now();
  for (const id of labSelectedIds()) {
    const entry = labItem(id);
    const info = entry?.render.rotationSensitive && readLabInfo(engine, id);
    // A piece in a group is redrawn only while that same group is the one turning.
    if (!entry || !info || (info.gid && info.gid !== gid)) continue;
    const { rotation } = poseAt(toDegrees(info.rotation + turned) + (info.mirrorY ? 180 : 0), info.mirrorY);
    // With no angle noted yet the distance is infinite, so the first one is drawn. After 10
    // degrees, 10.2 is skipped and 10.3 is drawn.
    if (Math.abs(rotation - (liveAngles.get(id) ?? Infinity)) < LEAST_TURN) continue;
    liveAngles.set(id, rotation);
    const pose = { rotation, flipped: info.mirrorY };
    const render = renderFor(renderer, entry, pose);
    if (!render) continue;
    // The scale comes from the drawing that the entry holds: 40 units shown 80 pixels wide give 2,
    // so a new drawing of 50 units gets 100 pixels.
    const { ux, uy } = itemUnitScales(engine, entry, info);
    const box = { w: render.w * ux, h: render.h * uy };
    const [from, to] = [entry.render.pivotFrac, render.pivotFrac];
    // Only a drawing that the engine has taken is held, for adoptLiveRender to find by its hash.
    if (engine.setItemLiveSvg(id, render.svg, box.w, box.h, from.x, from.y, to.x, to.y) !== 1) continue;
    holdLiveRender(id, { render, pose, box });
    setVynValue(LABS_LIVE_RENDERS, getVynValue(LABS_LIVE_RENDERS) + 1);
  }
}

/** The turn of a dial: where it began, and whether the engine turns the selection by itself. */
let dial = { start: 0, isEngines: false };
let lastTurn = 0;

/**
 * If the engine doesn't turn the selection by itself, labRotateLive sets each item's angle. An
 * edit is then opened for each, which labRotateEnd has to commit.
 */
export function labRotateBegin(engine: VynEngine, ids: readonly number[]) {
  dial = { start: rotationBase(), isEngines: engine.selectionRotateBegin?.() === 1 };
  if (!dial.isEngines) for (const id of ids) labEditBegin(engine, id);
}

/** To an angle in degrees, which may have gone round several times. */
export function labRotateLive(engine: VynEngine, ids: readonly number[], degrees: number) {
  setVynValue(LABS_ROTATION, wrapDegrees(degrees));
  // The difference is not wrapped: going from 350 to 370 is a turn of 20 degrees forward, not 340
  // back.
  if (dial.isEngines) return engine.selectionRotateUpdate(toRadians(degrees - dial.start));
  if (Date.now() - lastTurn < LIVE_MS) return;
  lastTurn = Date.now();
  for (const id of ids) {
    const info = readLabInfo(engine, id);
    if (!info) continue;
    noteSelfEdit(id);
    engine.setItemRotation(id, engineRotation(degrees, info));
    if (labItem(id)?.render.rotationSensitive) syncLabItem(engine, id, { quiet: true }).catch(reportFailure);
  }
}

export async function labRotateEnd(engine: VynEngine, ids: readonly number[]) {
  // For the engine's own turn labRotateBegin opened no edits, so there are none to commit.
  if (dial.isEngines) {
    dial.isEngines = false;
    return engine.selectionRotateEnd(1);
  }
  // Edits are committed even when a sync fails. The error still reaches the caller, and nothing is
  // published then.
  try {
    for (const id of ids) await syncLabItem(engine, id);
  } finally {
    for (const id of ids) labEditCommit(engine, id);
  }
  publishHandles(engine);
  publishRotation(engine);
}

export async function labSetRotationDeg(engine: VynEngine, id: number, degrees: number) {
  const info = readLabInfo(engine, id);
  if (!info) return;
  await asOneEdit(engine, id, () => {
    engine.setItemRotation(id, engineRotation(degrees, info));
    return syncLabItem(engine, id);
  });
}
