/*
 * Builds the SVG path of a ring sector with rounded corners. The path runs clockwise along the
 * outer edge, in along the end side, back along the inner edge and out along the start side, with
 * a small arc at each corner.
 */
import { pointAt } from '#/components/ui/slider/arc';

/** A part of a ring with round corners. Angles in degrees clockwise from the top. */
export interface Sector {
  /** Both coordinates of the ring's centre. */
  center: number;
  inner: number;
  outer: number;
  start: number;
  end: number;
  corner: number;
}

const toDegrees = (radians: number) => (radians * 180) / Math.PI;

export function sectorPath({ center, inner, outer, start, end, corner }: Sector): string {
  const shorterEdge = ((end - start) * Math.PI * inner) / 180;
  // The corner may take at most half the thickness and half the inner arc: with radii 100 and 140
  // over 90 degrees, a corner of 30 becomes 19.99. An empty span gives 0.
  const c = Math.max(0, Math.min(corner, (outer - inner) / 2 - 0.01, shorterEdge / 2 - 0.01));
  const [onOuter, onInner] = [toDegrees(c / outer), toDegrees(c / inner)];
  const at = (radius: number, angle: number) => {
    const { x, y } = pointAt({ center, radius }, angle);
    return `${x.toFixed(2)} ${y.toFixed(2)}`;
  };
  // The large-arc flag looks at what is left of the angle after both corners are taken off.
  const arc = (radius: number, clockwise: 0 | 1, inset: number, to: string) =>
    `A${radius} ${radius} 0 ${end - start - 2 * inset > 180 ? 1 : 0} ${clockwise} ${to}`;
  const turn = (to: string) => `A${c} ${c} 0 0 1 ${to}`;
  return [
    `M${at(outer, start + onOuter)}`,
    arc(outer, 1, onOuter, at(outer, end - onOuter)),
    turn(at(outer - c, end)),
    `L${at(inner + c, end)}`,
    turn(at(inner, end - onInner)),
    arc(inner, 0, onInner, at(inner, start + onInner)),
    turn(at(inner + c, start)),
    `L${at(outer - c, start)}`,
    turn(at(outer, start + onOuter)),
    'Z',
  ].join('');
}
