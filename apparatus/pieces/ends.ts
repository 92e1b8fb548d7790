/** Pieces with free ends, such as wires and hoses: handles at the ends do what size sliders do elsewhere. */
import type { XY } from '../drawing/geometry';
import { type Grip, grip } from '../drawing/parts';
import { type Option, spot } from '../piece';
import type { SnapKind, Unit } from '../types';

type Keys<P extends string> = `x${P}` | `y${P}`;

/** A point that a handle moves, under the keys `x` and `y` with the point's name behind them. */
export const freePoint = <const P extends string>(name: P, x: Unit, y: Unit) =>
  ({ [`x${name}`]: spot(x), [`y${name}`]: spot(y) }) as Record<Keys<P>, Option<number>>;

export const pointOf = <P extends string>(values: Record<Keys<P>, number>, name: P): XY => [
  values[`x${name}`],
  values[`y${name}`],
];

export const pointGrip = <P extends string>(values: Record<Keys<P>, number>, name: P, lands?: SnapKind): Grip =>
  grip(pointOf(values, name), ([x, y]) => ({ [`x${name}`]: x, [`y${name}`]: y }), lands && { lands });

/** Two ends, `length` apart on the axis. */
export const freeEnds = (length: Unit) => ({ ...freePoint('1', -length / 2, 0), ...freePoint('2', length / 2, 0) });
export const endGrips = (values: Record<Keys<'1' | '2'>, number>, lands?: SnapKind): Grip[] => [
  pointGrip(values, '1', lands),
  pointGrip(values, '2', lands),
];

/** The way a line leaves a point, for what is drawn at its end. */
export const heading = (from: XY, to: XY) => (Math.atan2(to[1] - from[1], to[0] - from[0]) * 180) / Math.PI + 90;
