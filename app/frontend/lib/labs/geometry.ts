/** From a drawing's own units to the canvas and the screen, and back. */
import type { VynEngine } from '#/native-package';
import type { LabDriver, Pt } from '../../../../apparatus';
import { type LabItemInfo, unitScale } from './itemInfo';
import type { LabItem } from './registry';

type Drawn = { render: Pick<LabItem['render'], 'x0' | 'y0'> };
type Placed = Pick<LabItemInfo, 'x' | 'y' | 'w' | 'h' | 'rotation' | 'mirrorY'>;

function turn({ x, y }: Pt, radians: number): Pt {
  const [cos, sin] = [Math.cos(radians), Math.sin(radians)];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

/** `unit`: world pixels for one unit of the drawing. */
export function labItemToWorld({ render }: Drawn, info: Placed, at: Pt, unit: number): Pt {
  const down = (at.y - render.y0) * unit - info.h / 2;
  const way = turn({ x: (at.x - render.x0) * unit - info.w / 2, y: info.mirrorY ? -down : down }, info.rotation);
  return { x: info.x + way.x, y: info.y + way.y };
}

export function labWorldToItem({ render }: Drawn, info: Placed, world: Pt, unit: number): Pt {
  const way = turn({ x: world.x - info.x, y: world.y - info.y }, -info.rotation);
  const down = info.mirrorY ? -way.y : way.y;
  return { x: (way.x + info.w / 2) / unit + render.x0, y: (down + info.h / 2) / unit + render.y0 };
}

export function screenToWorld(engine: Partial<VynEngine>, x: number, y: number): Pt {
  const [worldX, worldY] = (engine.screenToWorld?.(x, y) ?? '').split(',').map(Number);
  return { x: worldX, y: worldY };
}

const SAMPLE = 100;

/** The world's corner under the screen's, and the way in the world for one pixel across and one down. */
function sampleView(engine: Partial<VynEngine>) {
  const origin = screenToWorld(engine, 0, 0);
  const axis = (x: number, y: number): Pt => {
    const end = screenToWorld(engine, x, y);
    return { x: (end.x - origin.x) / SAMPLE, y: (end.y - origin.y) / SAMPLE };
  };
  return { origin, across: axis(SAMPLE, 0), down: axis(0, SAMPLE) };
}

/** To surface pixels, in the view of this moment. */
export function makeWorldToScreen(engine: Partial<VynEngine>): (world: Pt) => Pt {
  const { origin, across, down } = sampleView(engine);
  const size = across.x * down.y - down.x * across.y || 1e-9;
  return ({ x, y }) => {
    const [dx, dy] = [x - origin.x, y - origin.y];
    return { x: (dx * down.y - dy * down.x) / size, y: (dy * across.x - dx * across.y) / size };
  };
}

/** The way in the world for a way in surface pixels. */
export function makeScreenToWorldDelta(engine: Partial<VynEngine>): (dx: number, dy: number) => Pt {
  const { across, down } = sampleView(engine);
  return (dx, dy) => ({ x: across.x * dx + down.x * dy, y: across.y * dx + down.y * dy });
}

/** Where a handle is after the finger has gone that way since its start. */
export function driverPointFromDrag(
  info: Pick<LabItemInfo, 'rotation' | 'mirrorY'>,
  { scale }: Pick<LabDriver, 'scale'>,
  start: Pt,
  way: Pt,
  unit: number,
): Pt {
  const { x, y } = turn(way, -info.rotation);
  return { x: start.x + (x / unit) * scale.x, y: start.y + ((info.mirrorY ? -y : y) / unit) * scale.y };
}

/** The point, or what the engine finds near it that such a handle may land on. */
export function labSnapDriverPoint(
  engine: Partial<VynEngine>,
  entry: LabItem,
  info: LabItemInfo,
  driver: LabDriver,
  at: Pt,
  unit: number,
): Pt {
  if (!driver.snapType || !engine.labSnapPoint) return at;
  const world = labItemToWorld(entry, info, at, unit);
  const [x, y, isSnapped] = engine.labSnapPoint(entry.id, driver.snapType, world.x, world.y).split(',').map(Number);
  return isSnapped === 1 && Number.isFinite(x + y) ? labWorldToItem(entry, info, { x, y }, unit) : at;
}

export const labSnapDriverEnd = (engine: Partial<VynEngine>, id: number) => void engine.labSnapPoint?.(id, '', 0, 0);

export interface LabHandlesView {
  handles: { index: number; x: number; y: number }[];
  lines: Pt[][];
}

export const NO_HANDLES: LabHandlesView = { handles: [], lines: [] };

/** What the slot holds; a bare list is one of handles. */
export function readHandles(text: string): LabHandlesView {
  try {
    const view: unknown = JSON.parse(text || '[]');
    const { handles, lines } = (Array.isArray(view) ? { handles: view } : (view ?? {})) as Partial<LabHandlesView>;
    return { handles: Array.isArray(handles) ? handles : [], lines: Array.isArray(lines) ? lines : [] };
  } catch {
    return NO_HANDLES;
  }
}

/** What a hand has done to the selection so far, in canvas units. */
export interface RunningTransform {
  pivotX: number;
  pivotY: number;
  tx: number;
  ty: number;
  sx: number;
  sy: number;
  rot: number;
}

/** Where a point of the world has gone with it; `unit`: world pixels for one canvas unit. */
function carried({ pivotX, pivotY, tx, ty, sx, sy, rot }: RunningTransform, { x, y }: Pt, unit: number): Pt {
  const way = turn({ x: (x - pivotX * unit) * sx, y: (y - pivotY * unit) * sy }, rot);
  return { x: (pivotX + tx) * unit + way.x, y: (pivotY + ty) * unit + way.y };
}

/** In dp on the screen. */
export function labHandlePositions(
  engine: Partial<VynEngine>,
  entry: LabItem,
  info: LabItemInfo,
  unit: number,
  moving: RunningTransform | null = null,
) {
  const { drivers, xray } = entry.render;
  if (drivers.length === 0) return NO_HANDLES;
  const toScreen = makeWorldToScreen(engine);
  const pixels = unitScale(engine);
  const place = (at: Pt): Pt => {
    const rest = labItemToWorld(entry, info, at, unit);
    const { x, y } = toScreen(moving ? carried(moving, rest, pixels) : rest);
    return { x: x / pixels, y: y / pixels };
  };
  return {
    handles: drivers.flatMap(({ index, at, visible, geometry }) =>
      at && visible && geometry ? [{ index, ...place(at) }] : [],
    ),
    lines: xray.map((line) => line.map(place)),
  };
}
