/** The grids, drawn into any region of any picture. */
import { GRID_TYPE } from '#/native-package/engineCodes';
import type { Workspace } from '#/native-package/engineTypes';
import { turnedBox, type Vec } from '../document/geometry.ts';
import type { Box } from '../model.ts';

/** Directions of the parallel lines, in degrees, and their distance as part of the spacing. */
const FAMILIES: Record<number, { angles: number[]; distance: number }> = {
  [GRID_TYPE.Square]: { angles: [0, 90], distance: 1 },
  [GRID_TYPE.Isometric]: { angles: [90, 30, -30], distance: Math.sqrt(3) / 2 },
  [GRID_TYPE.Lines]: { angles: [0], distance: 1 },
  [GRID_TYPE.Triangle]: { angles: [0, 60, -60], distance: Math.sqrt(3) / 2 },
};

/** Lines closer than this on the screen are a grey haze: they are left out, and coarser ones take over. */
const CLOSEST = 5;
const RAD = Math.PI / 180;
/** Between two main rays of a vanishing point. */
const RAY_STEP = 15;

interface GridJob {
  context: CanvasRenderingContext2D;
  /** What to cover, in canvas units. */
  box: Box;
  /** Pixels per canvas unit, and per CSS pixel of the screen. */
  scale: number;
  pixel: number;
  /** Main lines are enough: the view is moving. */
  rough: boolean;
}

/** Parallel lines over the box; every `skip`th is left out, since a stronger one lies there. */
function addLines({ context, box }: GridJob, angle: number, distance: number, skip: number) {
  const cos = Math.cos(angle * RAD);
  const sin = Math.sin(angle * RAD);
  const cx = (box.minX + box.maxX) / 2;
  const cy = (box.minY + box.maxY) / 2;
  const reach = Math.hypot(box.maxX - box.minX, box.maxY - box.minY) / 2;
  const middle = cy * cos - cx * sin;
  const along = cx * cos + cy * sin;
  for (let i = Math.ceil((middle - reach) / distance); i * distance <= middle + reach; i++) {
    if (skip && i % skip === 0) continue;
    const across = i * distance;
    context.moveTo((along - reach) * cos - across * sin, (along - reach) * sin + across * cos);
    context.lineTo((along + reach) * cos - across * sin, (along + reach) * sin + across * cos);
  }
}

function addDots({ context, box }: GridJob, distance: number, radius: number, skip: number) {
  for (let j = Math.ceil(box.minY / distance); j * distance <= box.maxY; j++) {
    for (let i = Math.ceil(box.minX / distance); i * distance <= box.maxX; i++) {
      if (skip && i % skip === 0 && j % skip === 0) continue;
      context.moveTo(i * distance + radius, j * distance);
      context.arc(i * distance, j * distance, radius, 0, 2 * Math.PI);
    }
  }
}

function addRays({ context, box }: GridJob, from: Vec, step: number, skip: number) {
  const reach =
    Math.max(Math.abs(box.minX - from.x), Math.abs(box.maxX - from.x)) +
    Math.max(Math.abs(box.minY - from.y), Math.abs(box.maxY - from.y));
  for (let i = 0; i * step < 360; i++) {
    if (skip && i % skip === 0) continue;
    context.moveTo(from.x, from.y);
    context.lineTo(from.x + reach * Math.cos(i * step * RAD), from.y + reach * Math.sin(i * step * RAD));
  }
}

/** One point on the horizon, two at its ends, or a third far below. */
function vanishingPoints(type: number, center: Vec, spacing: number): Vec[] {
  const far = spacing * 16;
  if (type === GRID_TYPE.Perspective1) return [center];
  const ends = [
    { x: center.x - far, y: center.y },
    { x: center.x + far, y: center.y },
  ];
  return type === GRID_TYPE.Perspective2 ? ends : [...ends, { x: center.x, y: center.y + far * 1.4 }];
}

/** The point, and what covers the box, as a context sees them that has turned by the angle. */
const seenTurned = ({ x, y }: Vec, angle: number): Vec => ({
  x: x * Math.cos(angle) + y * Math.sin(angle),
  y: y * Math.cos(angle) - x * Math.sin(angle),
});

function boxSeenTurned({ minX, minY, maxX, maxY }: Box, angle: number): Box {
  const [width, height] = [maxX - minX, maxY - minY];
  const middle = seenTurned({ x: (minX + maxX) / 2, y: (minY + maxY) / 2 }, angle);
  return turnedBox(middle.x - width / 2, middle.y - height / 2, width, height, angle);
}

const css = ([r, g, b, a]: readonly number[], opacity: number) =>
  `rgb(${r * 255} ${g * 255} ${b * 255} / ${(a ?? 1) * opacity})`;

/** `center` = where perspectives look; `dark` = the background is. */
export function paintGrid(given: GridJob, grid: Workspace['grid'], unitsPerCm: number, center: Vec, dark: boolean) {
  const { context, scale, pixel } = given;
  if (grid.type < 0) return;
  const angle = grid.angle * RAD;
  const job = { ...given, box: boxSeenTurned(given.box, angle) };
  let spacing = Math.max(0.01, grid.spacingCm) * unitsPerCm;
  while (spacing * scale < CLOSEST * 2 * pixel) spacing *= 2;
  const parts = Math.max(1, Math.round(grid.subdivisions));
  const automatic = dark ? [0.78, 0.84, 0.94, 1] : [0.3, 0.36, 0.48, 1];
  const weight = (grid.lineWeight * pixel) / scale;
  const showsMinor = !job.rough && parts > 1 && (spacing / parts) * scale >= CLOSEST * pixel;

  function paint(color: readonly number[], opacity: number, width: number, distance: number, skip: number) {
    context.beginPath();
    if (grid.type === GRID_TYPE.Dot) {
      addDots(job, distance, width, skip);
      context.fillStyle = css(color, opacity);
      context.fill();
      return;
    }
    const family = FAMILIES[grid.type];
    if (family) for (const angle of family.angles) addLines(job, angle, distance * family.distance, skip);
    else {
      const step = (RAY_STEP * distance) / spacing;
      for (const from of vanishingPoints(grid.type, seenTurned(center, angle), spacing)) addRays(job, from, step, skip);
    }
    context.strokeStyle = css(color, opacity);
    context.lineWidth = width;
    context.stroke();
  }

  context.save();
  context.rotate(angle);
  if (showsMinor) {
    const color = grid.autoColor ? automatic : (grid.minorColor ?? automatic);
    paint(color, grid.opacity * 0.5, weight * 0.5, spacing / parts, parts);
  }
  const color = grid.autoColor ? automatic : (grid.majorColor ?? automatic);
  paint(color, grid.opacity, weight * (grid.type === GRID_TYPE.Dot ? 1 : 0.7), spacing, 0);
  context.restore();
}
