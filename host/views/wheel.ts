/** Where the colours of the wheel lie: each family begins a column, each column holds up to twelve, from inside out. */
import type { VynWheelPick } from '#/native-package/views/VynWheel';
import { angleAt } from './ring';

export const BANDS = 12;

export type Colors = Readonly<Record<string, Readonly<Record<string, string>>>>;

export function columnsOf(colors: Colors): VynWheelPick[][] {
  return Object.entries(colors).flatMap(([family, codes]) => {
    const picks = Object.entries(codes).map(([code, color]) => ({ color, code, family }));
    return Array.from({ length: Math.ceil(picks.length / BANDS) }, (_, i) => picks.slice(i * BANDS, (i + 1) * BANDS));
  });
}

export interface Tap {
  x: number;
  y: number;
  /** How far the ring was turned, degrees. */
  rot: number;
}

export function pickAt(
  columns: readonly VynWheelPick[][],
  { size, inner, outer }: { size: number; inner: number; outer: number },
  { x, y, rot }: Tap,
): VynWheelPick | undefined {
  const middle = { cx: size / 2, cy: size / 2 };
  const band = Math.floor(((Math.hypot(x - middle.cx, y - middle.cy) - inner) / (outer - inner)) * BANDS);
  const angle = (((angleAt(middle, { x, y }) - rot) % 360) + 360) % 360;
  return columns[Math.floor((angle / 360) * columns.length)]?.[band];
}
