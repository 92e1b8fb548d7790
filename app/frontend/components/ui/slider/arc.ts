/** Arcs in degrees clockwise from the top of the circle. */
import { lerpHexStops } from './colors';

export interface Arc {
  /** Both coordinates of the centre. */
  center: number;
  radius: number;
}

export function pointAt({ center, radius }: Arc, angle: number) {
  const turn = ((angle - 90) * Math.PI) / 180;
  return { x: center + radius * Math.cos(turn), y: center + radius * Math.sin(turn) };
}

export function arcPath(arc: Arc, from: number, to: number): string {
  const [start, end] = [pointAt(arc, from), pointAt(arc, to)];
  const large = Math.abs(to - from) > 180 ? 1 : 0;
  const clockwise = to > from ? 1 : 0;
  return `M${start.x} ${start.y}A${arc.radius} ${arc.radius} 0 ${large} ${clockwise} ${end.x} ${end.y}`;
}

/**
 * About one straight gradient for each 12 dp of the arc, each reaching under the next so that no seam shows. A stop inside
 * a piece is a stop of its gradient too.
 */
export function gradientSegments(arc: Arc, from: number, to: number, colors: readonly string[]) {
  const span = Math.max(to - from, 0.0001);
  const count = Math.min(128, Math.max(16, Math.round((arc.radius * span * Math.PI) / 180 / 12)));
  const step = span / count;
  const anglesOfColors = colors.map((_, i) => from + (span * i) / Math.max(1, colors.length - 1));
  return Array.from({ length: count }, (_, i) => {
    const start = from + step * i - (i === 0 ? 0 : step / 2);
    const end = from + step * (i + 1) + (i === count - 1 ? 0 : step / 2);
    const inside = anglesOfColors.filter((angle) => angle > start && angle < end);
    return {
      path: arcPath(arc, start, end),
      start: pointAt(arc, start),
      end: pointAt(arc, end),
      stops: [start, ...inside, end].map((angle) => ({
        offset: (angle - start) / (end - start),
        color: lerpHexStops(colors, (angle - from) / span),
      })),
    };
  });
}
