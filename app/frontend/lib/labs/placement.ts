import { TOOL_SELECT } from '#/lib/canvas/toolModes';
import type { VynEngine } from '#/native-package';
import type { Appearance, Pt } from '../../../../apparatus';
import { screenToWorld } from './geometry';
import { engineRotation, poseAt, unitScale } from './itemInfo';
import { registerLabItem } from './items';
import { loadLabsRuntime, renderFor } from './runtime';
import { encodeLabSrc } from './source';

interface PlaceOptions {
  appearance?: Appearance;
  /** Degrees. */
  rotation?: number;
  /** Mirrored left to right. */
  flipped?: boolean;
  /** World pixels for one unit of the drawing, as a piece has them that this one is to fit. */
  unit?: number;
}

function middleOfView(engine: VynEngine): Pt {
  const scale = engine.getRenderScale?.() || 1;
  const [x, y] = [(engine.getRenderWidth() * 0.5) / scale, (engine.getRenderHeight() * 0.5) / scale];
  const world = screenToWorld(engine, x, y);
  return Number.isFinite(world.x + world.y) ? world : { x, y };
}

/**
 * A new piece as it comes from the catalogue, selected; `at` is its middle in the world, else that of the view. Its
 * item, or 0. Fails when the renderer can't be loaded.
 */
export async function placeApparatus(
  engine: VynEngine,
  type: string,
  at?: Pt,
  options: PlaceOptions = {},
): Promise<number> {
  const renderer = await loadLabsRuntime();
  const preset = renderer.defaultItem(type);
  const appearance = { ...preset.appearance, ...options.appearance };
  const state = { type, appearance, liquid: preset.liquid ?? null };
  const degrees = options.rotation ?? preset.rotation ?? 0;
  const { flipped = false } = options;
  const pose = poseAt(degrees, flipped);
  const render = renderFor(renderer, state, pose);
  if (!render) return 0;
  const zoom = Math.max(0.01, engine.getViewZoom?.() || 1);
  const unit = options.unit ?? unitScale(engine) / zoom;
  const size = { w: render.w * unit, h: render.h * unit };
  const { x, y } = at ?? middleOfView(engine);
  const id = engine.addSvgItem(render.svg, x, y, size.w, size.h, encodeLabSrc(renderer, state));
  if (!id) return 0;
  if (flipped) engine.flipItem(id, 0, x, y);
  if (degrees !== 0) engine.setItemRotation(id, engineRotation(degrees, { mirrorY: flipped }));
  registerLabItem(engine, renderer, id, state, pose, render, size);
  // The finger that comes next moves the piece and doesn't draw on it.
  engine.setToolMode(TOOL_SELECT);
  engine.selectionSelectItem(id);
  return id;
}
