/** Sets the canvas view to typed, picked or dragged values. Turning and zooming leave the middle of the screen alone. */

import type { VynEngine } from '#/native-package';
import { RAD_TO_DEG } from '#/native-package/viewSlots';

/** Percent. */
export const ZOOM_MIN = 1;
export const ZOOM_MAX = 6400;

type Engine = VynEngine | null | undefined;

/** Pan in surface pixels, rotation in radians. */
export function readView(engine: Engine) {
  return {
    x: engine?.getViewPanX?.() ?? 0,
    y: engine?.getViewPanY?.() ?? 0,
    zoom: engine?.getViewZoom?.() || 1,
    rotation: engine?.getViewRotation?.() ?? 0,
  };
}

/** The middle of the surface, in its pixels. The screen's size in dp serves while the engine has none. */
function viewCentre(engine: VynEngine, screenWidth: number, screenHeight: number) {
  const width = engine.getRenderWidth?.() ?? 0;
  const height = engine.getRenderHeight?.() ?? 0;
  const isDrawing = width > 0 && height > 0;
  const scale = isDrawing ? 1 / (engine.getRenderScale?.() || 1) : engine.getDevicePixelRatio?.() || 1;
  return {
    x: ((isDrawing ? width : screenWidth) / 2) * scale,
    y: ((isDrawing ? height : screenHeight) / 2) * scale,
  };
}

export function commitPosition(engine: Engine, x: number, y: number) {
  if (!engine || !Number.isFinite(x) || !Number.isFinite(y)) return;
  const { zoom, rotation } = readView(engine);
  engine.setViewTransform?.(x, y, zoom, rotation);
}

/** Brings a place of the canvas, in world pixels, to the middle of the screen. */
export function lookAt(engine: VynEngine, x: number, y: number) {
  const { zoom, rotation } = readView(engine);
  const centre = viewCentre(engine, 0, 0);
  const [cos, sin] = [Math.cos(rotation) * zoom, Math.sin(rotation) * zoom];
  engine.setViewTransform?.(centre.x - x * cos + y * sin, centre.y - x * sin - y * cos, zoom, rotation);
}

export function commitRotationDeg(engine: Engine, screenWidth: number, screenHeight: number, degrees: number) {
  if (!engine || !Number.isFinite(degrees)) return;
  const view = readView(engine);
  const centre = viewCentre(engine, screenWidth, screenHeight);
  const rotation = degrees / RAD_TO_DEG;
  const cos = Math.cos(rotation - view.rotation);
  const sin = Math.sin(rotation - view.rotation);
  const dx = view.x - centre.x;
  const dy = view.y - centre.y;
  engine.setViewTransform?.(centre.x + dx * cos - dy * sin, centre.y + dx * sin + dy * cos, view.zoom, rotation);
}

export function commitZoomPct(engine: Engine, screenWidth: number, screenHeight: number, percent: number) {
  if (!engine || !Number.isFinite(percent)) return;
  const view = readView(engine);
  const centre = viewCentre(engine, screenWidth, screenHeight);
  const zoom = Math.min(ZOOM_MAX, Math.max(ZOOM_MIN, percent)) / 100;
  const growth = zoom / view.zoom;
  const x = centre.x - (centre.x - view.x) * growth;
  const y = centre.y - (centre.y - view.y) * growth;
  engine.setViewTransform?.(x, y, zoom, view.rotation);
}
