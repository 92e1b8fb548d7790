/** Makes apparatus known, and tells the engine what it has to know of it. */
import type { VynEngine } from '#/native-package';
import type { ApparatusProperties, ApparatusRender } from '../../../../apparatus';
import { type LabItemInfo, type LabPose, poseOf, readItemInfo, readLabInfo } from './itemInfo';
import { itemUnitScales, keepLabItem, type LabItem, labItem } from './registry';
import { labResizeCaps } from './resize';
import { type LabsRuntime, labsRuntime, loadLabsRuntime, renderFor } from './runtime';
import { decodeLabSrc, encodeLabSrc, type LabState, resolveLabState } from './source';

type Size = { w: number; h: number };

/** Where it can be joined to other pieces. */
function pushSnapping(engine: VynEngine, id: number, { x0, y0, w, h, snapping, hull }: ApparatusRender) {
  const isEmpty = snapping.length === 0 && hull.length === 0;
  engine.setItemSnapping?.(id, isEmpty ? '' : JSON.stringify({ box: { x0, y0, w, h }, snaps: snapping, hull }));
}

/** How far its handles may pull it. */
function pushResizeCaps(engine: VynEngine, entry: LabItem, info: Size | null) {
  const renderer = labsRuntime();
  if (!engine.setItemResizeCaps || !renderer || !info) return;
  const caps = labResizeCaps(renderer, entry, itemUnitScales(engine, entry, info));
  engine.setItemResizeCaps(entry.id, JSON.stringify(caps));
}

/** After each change of its drawing. */
export function pushRules(engine: VynEngine, entry: LabItem, size: Size | null = readItemInfo(engine, entry.id)) {
  try {
    pushSnapping(engine, entry.id, entry.render);
    pushResizeCaps(engine, entry, size);
  } catch (error) {
    // It stays usable: stretched freely, joined to nothing.
    console.warn('[labs] the engine did not take the rules of an item', error);
  }
}

export function registerLabItem(
  engine: VynEngine,
  renderer: LabsRuntime,
  id: number,
  state: LabState,
  pose: LabPose,
  render: ApparatusRender,
  { w, h }: Size,
): LabItem {
  const entry: LabItem = {
    ...state,
    id,
    src: encodeLabSrc(renderer, state),
    pose,
    render,
    props: renderer.apparatusProperties(state.type) ?? ({} as ApparatusProperties),
    box: { w, h },
  };
  pushRules(engine, entry, entry.box);
  keepLabItem(entry);
  return entry;
}

/** What an item's source describes, drawn as the item stands; null for what can't be read or drawn. */
export function drawSource(renderer: LabsRuntime, src: string, info: Pick<LabItemInfo, 'rotation' | 'mirrorY'>) {
  const decoded = decodeLabSrc(src);
  if (!decoded) return null;
  const state = resolveLabState(renderer, decoded);
  const pose = poseOf(info);
  const render = renderFor(renderer, state, pose);
  return render && { state, pose, render };
}

/** The item's entry, made if need be; null when it has gone or is no apparatus. */
export async function ensureLabItem(engine: VynEngine, id: number): Promise<LabItem | null> {
  const known = labItem(id);
  if (known) return known;
  if (!readLabInfo(engine, id)) return null;
  const renderer = await loadLabsRuntime();
  // Much may have happened while the renderer came.
  const info = readLabInfo(engine, id);
  const drawn = info && drawSource(renderer, info.src, info);
  if (!drawn) return null;
  return labItem(id) ?? registerLabItem(engine, renderer, id, drawn.state, drawn.pose, drawn.render, info);
}
