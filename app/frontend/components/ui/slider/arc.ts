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

/** About one straight gradient for each 12 dp of the arc, each reaching under the next so that no seam shows. */
export function gradientSegments(arc: Arc, from: number, to: number, stops: readonly string[]) {
  const span = Math.max(to - from, 0.0001);
  const count = Math.min(128, Math.max(16, Math.round((arc.radius * span * Math.PI) / 180 / 12)));
  const step = span / count;
  const colorAt = (angle: number) => lerpHexStops(stops, (angle - from) / span);
  return Array.from({ length: count }, (_, i) => {
    const start = from + step * i - (i === 0 ? 0 : step / 2);
    const end = from + step * (i + 1) + (i === count - 1 ? 0 : step / 2);
    return {
      path: arcPath(arc, start, end),
      start: { ...pointAt(arc, start), color: colorAt(start) },
      end: { ...pointAt(arc, end), color: colorAt(end) },
      outermost: i === 0 || i === count - 1,
    };
  });
}
