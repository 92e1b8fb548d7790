/** Keeps an entry and its engine item in step when the item was changed by hands, by undo or by peers. */
import type { VynEngine } from '#/native-package';
import type { ApparatusRender } from '../../../../apparatus';
import { isSamePose, type LabItemInfo, type LabPose, poseOf, readLabInfo } from './itemInfo';
import { noteSelfEdit, withItem } from './itemQueue';
import { drawSource, ensureLabItem, pushRules } from './items';
import { adoptLiveRender } from './liveRenders';
import { deferSync, type Scaled } from './patches';
import { bumpLabs, dropLabItem, itemUnitScales, type LabItem, labItem } from './registry';
import { fitSizeKeys, labSizeKeys } from './resize';
import { type LabsRuntime, loadLabsRuntime, renderFor, renderHash } from './runtime';
import { encodeLabSrc } from './source';

type Fractions = { x: number; y: number };
const MIDDLE: Fractions = { x: 0.5, y: 0.5 };
/** Sizes nearer to each other are the same. */
const isOther = (scale: number) => Math.abs(scale - 1) >= 1e-3;

interface Writing {
  /** Of the drawing's units, in world pixels. */
  scales: { ux: number; uy: number };
  /** This point of the old box stays in place … */
  from: Fractions;
  /** … and is this one of the new box. */
  to: Fractions;
  /** Under a finger, and soon again: the engine's rules for the item can wait. */
  live?: boolean;
}

/** Shows a drawing on the canvas. When the engine refuses, the entry stays as it was. */
export function writeRender(
  engine: VynEngine,
  entry: LabItem,
  render: ApparatusRender,
  pose: LabPose,
  { scales, from, to, live }: Writing,
): boolean {
  const [w, h] = [render.w * scales.ux, render.h * scales.uy];
  noteSelfEdit(entry.id);
  let done = 0;
  try {
    done = engine.updateSvgItem(entry.id, render.svg, w, h, from.x, from.y, to.x, to.y);
  } catch (error) {
    console.warn('[labs] the engine refused a drawing', error);
  }
  if (done !== 1) {
    deferSync(entry.id);
    return false;
  }
  Object.assign(entry, { render, pose, box: { w, h } });
  if (!live) pushRules(engine, entry, entry.box);
  return true;
}

/** In the scale that the drawing has had, with the slider values that come nearest to the new size. */
function resized(renderer: LabsRuntime, entry: LabItem, info: LabItemInfo) {
  const { box, render, type } = entry;
  const [sx, sy] = [info.w / box.w, info.h / box.h];
  const scales = { ux: box.w / render.w, uy: box.h / render.h };
  const appearance = {
    ...entry.appearance,
    ...fitSizeKeys(
      labSizeKeys(renderer, entry),
      isOther(sx) ? info.w / scales.ux - render.w : null,
      isOther(sy) ? info.h / scales.uy - render.h : null,
    ),
  };
  for (const { index, geometry, at, keep } of render.drivers) {
    if (!geometry || !at || keep) continue;
    const moved = renderer.driverAppearance(type, index, appearance, { x: at.x * sx, y: at.y * sy });
    if (moved) Object.assign(appearance, moved);
  }
  return { appearance, scales };
}

/** Enlarged like a picture, joints and all, with lines as thick as before. */
function enlarged({ box, render, appearance }: LabItem, { w, h }: LabItemInfo) {
  const lines = Number(appearance.lines) * Math.sqrt((box.w / w) * (box.h / h));
  const scales = { ux: w / render.w, uy: h / render.h };
  return { appearance: { ...appearance, lines: Number(lines.toFixed(4)) }, scales };
}

/** Hands have stretched it: it is drawn anew for its new size. */
function redraw(engine: VynEngine, renderer: LabsRuntime, entry: LabItem, info: LabItemInfo, how: Scaled): boolean {
  if (!isOther(info.w / entry.box.w) && !isOther(info.h / entry.box.h)) return false;
  const { appearance, scales } = how === 'alone' ? resized(renderer, entry, info) : enlarged(entry, info);
  const isChanged = Object.entries(appearance).some(([key, value]) => value !== entry.appearance[key]);
  const next = { type: entry.type, appearance, liquid: entry.liquid };
  const pose = poseOf(info);
  const redrawn = isChanged && renderFor(renderer, next, pose);
  if (!redrawn) {
    entry.box = { w: info.w, h: info.h };
    return false;
  }
  const src = encodeLabSrc(renderer, next);
  if (!writeRender(engine, entry, redrawn, pose, { scales, from: MIDDLE, to: MIDDLE })) return false;
  Object.assign(entry, { appearance, src });
  engine.setItemImageSrc(entry.id, src);
  bumpLabs();
  return true;
}

interface SyncOptions {
  /** Nobody need look again, unless the item has gone. */
  quiet?: boolean;
  scaled?: Scaled;
}

async function syncNow(engine: VynEngine, id: number, { quiet, scaled }: SyncOptions) {
  const renderer = await loadLabsRuntime();
  const info = readLabInfo(engine, id);
  if (!info) return dropLabItem(id);
  const entry = labItem(id);
  if (!entry) return void (await ensureLabItem(engine, id));
  if (info.gid) return deferSync(id, scaled);

  const pose = poseOf(info);
  const box = { w: info.w, h: info.h };
  const tell = () => {
    if (!quiet) bumpLabs();
  };
  const show = (render: ApparatusRender, writing: Writing) => {
    // Undo and peers bring the right drawing along.
    if (renderHash(render) !== info.svgHash) return writeRender(engine, entry, render, pose, writing);
    Object.assign(entry, { render, pose, box });
    pushRules(engine, entry, box);
    return true;
  };
  adoptLiveRender(entry, info);

  if (info.src !== entry.src) {
    const drawn = drawSource(renderer, info.src, info);
    if (!drawn) return;
    // Whoever gave it another form has given it its place, too.
    const scales = itemUnitScales(engine, drawn, info);
    Object.assign(entry, drawn.state, { src: info.src, props: renderer.apparatusProperties(drawn.state.type) ?? {} });
    show(drawn.render, { scales, from: MIDDLE, to: MIDDLE });
    return tell();
  }
  if (scaled && redraw(engine, renderer, entry, info, scaled)) return;

  const isShown = renderHash(entry.render) === info.svgHash;
  const isTurned = !isSamePose(pose, entry.pose);
  if (isShown && !isTurned) {
    entry.box = box;
    return;
  }
  if (isShown && !entry.render.rotationSensitive) Object.assign(entry, { pose, box });
  else {
    const render = renderFor(renderer, entry, pose);
    if (!render) return;
    const [from, to] = isShown ? [entry.render.pivotFrac, render.pivotFrac] : [MIDDLE, MIDDLE];
    const scales = itemUnitScales(engine, entry, isShown ? info : entry.box);
    show(render, { scales, from, to });
  }
  tell();
}

export const syncLabItem = (engine: VynEngine, id: number, options: SyncOptions = {}) =>
  withItem(id, () => syncNow(engine, id, options));
