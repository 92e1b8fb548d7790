/** Lets apparatus follow what the engine's own tools, other people and opened drawings do to it. */
import {
  addEngineEventListener,
  type EngineEventName,
  type EngineEvents,
  getVynValue,
  readEngineEvent,
  type VynEngine,
} from '#/native-package';
import { followView } from '#/state/canvas/viewEvents';
import { LAB_PROPS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { fitPluggable, labApply, reportFailure } from './edits';
import { readLabInfo } from './itemInfo';
import { isSelfEditEcho, noteSelfEdit, withItem } from './itemQueue';
import { drawSource, ensureLabItem, registerLabItem } from './items';
import { deferSync, type Scaled, takeDeferred } from './patches';
import { itemUnitScales, labItem, labItemIds, onLabsChange } from './registry';
import { forgetLiveAngles, showTurning } from './rotation';
import { loadLabsRuntime } from './runtime';
import {
  labSelectedIds,
  publishHandles,
  publishHandlesThrottled,
  publishLiveRotation,
  publishRotation,
  setLabSelection,
  setMoving,
} from './selected';
import { isLabSrc } from './source';
import { syncLabItem } from './sync';

/**
 * The listeners read `current` at each event, so a new engine needs no new listeners, and while it
 * is null events are dropped.
 */
export interface EngineRef {
  current: VynEngine | null;
}

/**
 * The first request starts the wait and later ones don't lengthen it: requests at 0 and 30 ms
 * share the sweep at 40.
 */
const SWEEP_MS = 40;
const DRAIN_MS = 200;
/** Less is a hand that trembles. */
const LEAST_SCALING = 1e-3;

let engineRef: EngineRef | null = null;
/** The group under a running transform. */
let movingGroup: number | undefined;
/** Items that have been scaled since the last sweep; null while none is due. */
let sweep: Map<number, Scaled> | null = null;
let isDrainDue = false;
/**
 * All selected ids, also those that are no apparatus, unlike labSelectedIds().
 */
let lastSelection: readonly number[] = [];

/** Once for the run; later engines come through the same reference. */
export function installLabsHooks(ref: EngineRef) {
  // Must be read before the assignment below: after it the reference is set, and the listeners
  // would never be added.
  const isFirst = engineRef === null;
  engineRef = ref;
  if (ref.current) drainPendingLabSvg(ref.current);
  if (!isFirst) return;
  onLabsChange((quiet) => {
    const engine = engineRef?.current;
    if (!engine) return;
    if (quiet) return publishHandlesThrottled(engine);
    showSelected(engine);
  });
  addEngineEventListener((name, payload) => {
    const engine = engineRef?.current;
    const handler = handlers[name] as Handler | undefined;
    if (engine && handler) handler(engine, () => readEngineEvent(name, payload) as never);
  });
}

function showSelected(engine: VynEngine) {
  publishHandles(engine);
  publishRotation(engine);
}

function followHandles(engine: VynEngine) {
  if (labSelectedIds().length === 1) publishHandlesThrottled(engine);
}

/**
 * One item after the other. A failure is reported and the rest still get their turn; handles and
 * rotation are published once, at the end.
 */
async function syncAll(engine: VynEngine, ids: Iterable<number>, scaled?: ReadonlyMap<number, Scaled>) {
  for (const id of ids) await syncLabItem(engine, id, { scaled: scaled?.get(id) }).catch(reportFailure);
  showSelected(engine);
}

/** Looks through everything known, soon and once, on the canvas that is there by then. */
function scheduleSweep(scaled: readonly (readonly [id: number, Scaled])[] = []) {
  // The map is also the sign that a timer runs. A later request only adds to it, and for the same
  // id the later word counts.
  if (sweep) {
    for (const [id, how] of scaled) sweep.set(id, how);
    return;
  }
  sweep = new Map(scaled);
  setTimeout(() => {
    const due = sweep ?? undefined;
    // Cleared before the work begins, so that what is asked for during it starts a sweep of its
    // own.
    sweep = null;
    const engine = engineRef?.current;
    // A Set keeps the order of insertion and drops repeats, so selected items come first: with 7
    // selected and 3, 7 known, the order is 7, 3.
    if (engine && labItemIds().length > 0) void syncAll(engine, new Set([...labSelectedIds(), ...labItemIds()]), due);
  }, SWEEP_MS);
}

function flushDeferred(engine: VynEngine) {
  const { patches, syncs } = takeDeferred();
  for (const [id, patch] of patches) labApply(engine, id, patch).catch(reportFailure);
  // Syncs without a scaling are left out of the list but not lost: the sweep goes through all
  // known items anyway.
  const scaled = syncs.flatMap(([id, how]) => (how ? [[id, how] as const] : []));
  if (patches.length + syncs.length > 0) scheduleSweep(scaled);
}

/**
 * Number of the latest selection. A call of `select` that finds another number after waiting gives
 * up before it publishes anything.
 */
let selections = 0;

async function select(engine: VynEngine, ids: readonly number[]) {
  // The same ids in the same order need no work. An empty selection always passes, and 1, 2 after
  // 2, 1 counts as new.
  if (ids.length > 0 && ids.length === lastSelection.length && ids.every((id, at) => id === lastSelection[at])) return;
  lastSelection = ids;
  selections += 1;
  const own = selections;
  const labs: number[] = [];
  for (const id of ids) {
    if (await ensureLabItem(engine, id).catch(reportFailure)) labs.push(id);
    // Meanwhile something else was selected.
    if (own !== selections) return;
  }
  setLabSelection(labs);
  followView(engine, 'labs', labs.length === 1);
  showSelected(engine);
  const isOnlyLabs = labs.length > 0 && labs.length === ids.length;
  if (!isOnlyLabs && getVynValue(LAB_PROPS_OPEN) === 1) setPanelSlots();
}

/** Requests from before anybody listened. */
export function drainPendingLabSvg(engine: VynEngine) {
  const requests: EngineEvents['labSvgRequested'][] = JSON.parse(engine.getPendingLabSvgRequests?.() || '[]');
  for (const request of requests) answerRequest(engine, request);
}

/** An item has a source but no drawing: it comes from a file, a peer or a copy. */
function answerRequest(engine: VynEngine, { src, itemId }: EngineEvents['labSvgRequested']) {
  // The source in the request only decides whether to go on. What gets drawn is read from the item
  // once its turn in the queue comes, as it may have changed by then.
  if (!isLabSrc(src)) return;
  withItem(itemId, async () => {
    const renderer = await loadLabsRuntime();
    const info = readLabInfo(engine, itemId);
    const drawn = info && drawSource(renderer, info.src, info);
    if (!drawn) return;
    const { state, pose, render } = drawn;
    // From drawing units to world pixels: 100 by 50 units at a scale of 3 both ways give a box of
    // 300 by 150.
    const { ux, uy } = itemUnitScales(engine, { render }, info);
    const box = { w: render.w * ux, h: render.h * uy };
    const { x, y } = render.pivotFrac;
    // Noted before the engine is changed, so that an itemsTransformed event from this update is
    // skipped as our own.
    noteSelfEdit(itemId);
    engine.updateSvgItem(itemId, render.svg, box.w, box.h, x, y, x, y);
    registerLabItem(engine, renderer, itemId, state, pose, render, box);
  }).catch(reportFailure);
}

type Handler<Event = unknown> = (engine: VynEngine, read: () => Event) => void;

const handlers: { [Name in EngineEventName]?: Handler<EngineEvents[Name]> } = {
  bootRefreshDone: drainPendingLabSvg,
  layersChanged(engine) {
    if (isDrainDue) return;
    isDrainDue = true;
    setTimeout(() => {
      isDrainDue = false;
      drainPendingLabSvg(engine);
    }, DRAIN_MS);
  },
  labSvgRequested: (engine, read) => answerRequest(engine, read()),
  selectionChanged(engine, read) {
    const { ids, count = 0 } = read();
    // A count above 0 without a list of ids changes nothing; a count of 0, or none given, without
    // a list clears the selection.
    if (Array.isArray(ids) || count === 0) void select(engine, ids ?? []);
  },
  selectionTransformBegan(engine, read) {
    movingGroup = read().gid;
    forgetLiveAngles();
    publishRotation(engine);
  },
  selectionTransformLive(engine, read) {
    const live = read();
    const { rot, gid } = live;
    setMoving(live);
    publishLiveRotation(rot);
    if (gid === movingGroup) showTurning(engine, rot, gid);
    followHandles(engine);
  },
  selectionTransformCommit(_engine, read) {
    forgetLiveAngles();
    movingGroup = undefined;
    setMoving(null);
    const { sx = 1, sy = 1, bake } = read();
    // The larger deviation decides: 1.0005 by 1 is off by 0.0005 and counts as unscaled, 1 by 1.5
    // is off by 0.5 and counts.
    const isScaled = !bake && Math.max(Math.abs(sx - 1), Math.abs(sy - 1)) > LEAST_SCALING;
    const how = lastSelection.length === 1 && labSelectedIds().length === 1 ? 'alone' : 'together';
    // Every known item gets the mark, not just the selected ones, because members of a scaled
    // group are not selected themselves.
    scheduleSweep(isScaled ? labItemIds().map((id) => [id, how] as const) : []);
  },
  selectionTransformEnded(engine) {
    movingGroup = undefined;
    forgetLiveAngles();
    setMoving(null);
    followHandles(engine);
    // Comes after movingGroup is cleared: what was put off during the gesture is now carried out,
    // patches through the item queues and syncs through a sweep.
    flushDeferred(engine);
  },
  itemsTransformed(engine, read) {
    // Passes over steps of a running gesture, items that are not known as apparatus, and echoes of
    // our own edits.
    const ids = read().items.flatMap(({ id, live }) => (!live && labItem(id) && !isSelfEditEcho(id) ? id : []));
    // A sweep that is due will look at these items too, so syncing them here would be double work.
    if (ids.length === 0 || sweep) return;
    if (movingGroup) for (const id of ids) deferSync(id);
    else void syncAll(engine, ids);
  },
  viewTransformChanged: followHandles,
  /** Copies and what undo brings back may lie in a group, and then are never selected themselves. */
  itemAdded(engine, read) {
    const { itemId, type } = read();
    if (type === 'image') ensureLabItem(engine, itemId).catch(reportFailure);
  },
  itemsFlipped: () => scheduleSweep(),
  undoStateChanged: () => scheduleSweep(),
  itemsPasted: () => scheduleSweep(),
  labSnapped(engine, read) {
    // The rotation is in degrees here, as fitPluggable passes it to engineRotation.
    const { itemId, diameter, rotation } = read();
    fitPluggable(engine, itemId, diameter, rotation).catch(reportFailure);
  },
};
