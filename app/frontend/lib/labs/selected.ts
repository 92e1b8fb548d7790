/** What is shown of the selected apparatus over the canvas and in panels: handles and angle. */
import { setVynData, setVynValue, type VynEngine } from '#/native-package';
import { labHandlePositions, NO_HANDLES, type RunningTransform } from './geometry';
import { readLabInfo, shownRotation, toDegrees, wrapDegrees } from './itemInfo';
import { itemUnitScale, labItem } from './registry';
import { LABS_HANDLES, LABS_ROTATION, LABS_SELECTED } from './slots';

let selected: readonly number[] = [];
/** Selected items that are apparatus, in the order of selection. */
export const labSelectedIds = () => selected;

export function setLabSelection(ids: readonly number[]) {
  selected = ids;
  setVynData(LABS_SELECTED, JSON.stringify(ids));
}

/** The ids in the slot's text. */
export function readLabSelection(text: string): number[] {
  try {
    const ids: unknown = JSON.parse(text || '[]');
    return Array.isArray(ids) ? ids : [];
  } catch {
    return [];
  }
}

let moving: RunningTransform | null = null;
/** The engine tells where items stand only when the hand has let go: until then the handles go along by themselves. */
export function setMoving(transform: RunningTransform | null) {
  moving = transform;
}

let lastHandles: string | null = null;

export function publishHandles(engine: VynEngine) {
  const [id] = selected;
  const entry = selected.length === 1 ? labItem(id) : undefined;
  const info = entry && readLabInfo(engine, id);
  const view = info ? labHandlePositions(engine, entry, info, itemUnitScale(engine, entry, info), moving) : NO_HANDLES;
  const text = JSON.stringify(view);
  if (text !== lastHandles) setVynData(LABS_HANDLES, text);
  lastHandles = text;
}

/** Between two drawings of what follows a finger. */
export const LIVE_MS = 33;
let lastPublish = 0;
let trailing: ReturnType<typeof setTimeout> | undefined;

/** The last call always counts. */
export function publishHandlesThrottled(engine: VynEngine) {
  const publish = () => {
    clearTimeout(trailing);
    trailing = undefined;
    lastPublish = Date.now();
    publishHandles(engine);
  };
  if (Date.now() - lastPublish >= LIVE_MS) publish();
  else trailing ??= setTimeout(publish, LIVE_MS);
}

/** Degrees of the first selected piece when it was last at rest. */
let base = 0;
export const rotationBase = () => base;

export function publishRotation(engine: VynEngine) {
  const info = selected.length > 0 && readLabInfo(engine, selected[0]);
  if (!info) return;
  base = shownRotation(info);
  setVynValue(LABS_ROTATION, base);
}

/** While the engine turns it. */
export function publishLiveRotation(turned: number) {
  if (selected.length > 0 && Number.isFinite(turned)) setVynValue(LABS_ROTATION, wrapDegrees(base + toDegrees(turned)));
}
