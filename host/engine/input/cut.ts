/** Cutting strokes along a path: what the blade touches goes, the rest stays as pieces. */
import type { Vec } from '../document/geometry.ts';
import { type Box, POINT_SIZE } from '../model.ts';

/** Halvings in search of the place where a line meets the blade. */
const PRECISION = 8;

interface Part extends Box {
  a: Vec;
  b: Vec;
}

export function partsOf(path: readonly Vec[], radius: number): Part[] {
  const ends = path.length > 1 ? path.slice(1) : path;
  return ends.map((b, i) => {
    const a = path[i];
    return {
      a,
      b,
      minX: Math.min(a.x, b.x) - radius,
      minY: Math.min(a.y, b.y) - radius,
      maxX: Math.max(a.x, b.x) + radius,
      maxY: Math.max(a.y, b.y) + radius,
    };
  });
}

function isNear(parts: readonly Part[], x: number, y: number, radius: number): boolean {
  for (const { a, b, minX, minY, maxX, maxY } of parts) {
    if (x < minX || x > maxX || y < minY || y > maxY) continue;
    const dx = b.x - a.x;
    const dy = b.y - a.y;
    const length = dx * dx + dy * dy;
    const t = length && Math.max(0, Math.min(1, ((x - a.x) * dx + (y - a.y) * dy) / length));
    if ((a.x + t * dx - x) ** 2 + (a.y + t * dy - y) ** 2 < radius * radius) return true;
  }
  return false;
}

/** The pieces of a stroke that a blade of this radius leaves; null = it does not touch the stroke. */
export function cutStroke(points: Float64Array, parts: readonly Part[], radius: number): Float64Array[] | null {
  const pieces: Float64Array[] = [];
  let piece: number[] = [];
  let touched = false;

  const mix = (from: number, t: number) =>
    Array.from(
      { length: POINT_SIZE },
      (_, k) => points[from + k] + (points[from + POINT_SIZE + k] - points[from + k]) * t,
    );
  const isCut = (from: number, t: number) => {
    const x = points[from] + (points[from + POINT_SIZE] - points[from]) * t;
    const y = points[from + 1] + (points[from + POINT_SIZE + 1] - points[from + 1]) * t;
    return isNear(parts, x, y, radius);
  };
  const close = () => {
    // One point left over is no piece, unless it was all there is.
    if (piece.length > POINT_SIZE) pieces.push(Float64Array.from(piece));
    piece = [];
  };

  let cut = isNear(parts, points[0], points[1], radius);
  touched = cut;
  if (!cut) piece.push(...points.subarray(0, POINT_SIZE));
  for (let from = 0; from + POINT_SIZE < points.length; from += POINT_SIZE) {
    const length = Math.hypot(
      points[from + POINT_SIZE] - points[from],
      points[from + POINT_SIZE + 1] - points[from + 1],
    );
    const steps = Math.max(1, Math.min(1000, Math.ceil(length / radius)));
    for (let step = 1; step <= steps; step++) {
      const next = isCut(from, step / steps);
      if (next === cut) continue;
      touched = true;
      let low = (step - 1) / steps;
      let high = step / steps;
      for (let i = 0; i < PRECISION; i++) {
        const middle = (low + high) / 2;
        if (isCut(from, middle) === cut) low = middle;
        else high = middle;
      }
      piece.push(...mix(from, cut ? high : low));
      if (next) close();
      cut = next;
    }
    if (!cut) piece.push(...points.subarray(from + POINT_SIZE, from + 2 * POINT_SIZE));
  }
  if (!touched) return null;
  close();
  return pieces;
}
