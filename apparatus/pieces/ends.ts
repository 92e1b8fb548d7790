/** Pieces with free ends, such as wires and hoses: handles at the ends do what size sliders do elsewhere. */
import { between, distance, type XY } from '../drawing/geometry';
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

const pointGrip = <P extends string>(values: Record<Keys<P>, number>, name: P, lands?: SnapKind): Grip =>
  grip(pointOf(values, name), ([x, y]) => ({ [`x${name}`]: x, [`y${name}`]: y }), lands && { lands });

/** Two ends, `length` apart on the axis. */
export const freeEnds = (length: Unit) => ({ ...freePoint('1', -length / 2, 0), ...freePoint('2', length / 2, 0) });
export const endGrips = (values: Record<Keys<'1' | '2'>, number>, lands?: SnapKind): Grip[] => [
  pointGrip(values, '1', lands),
  pointGrip(values, '2', lands),
];

type Bent = Record<Keys<'1' | 'A' | 'B' | '2'>, number>;
export const bentWay = (values: Bent): [from: XY, a: XY, b: XY, to: XY] => [
  pointOf(values, '1'),
  pointOf(values, 'A'),
  pointOf(values, 'B'),
  pointOf(values, '2'),
];
/** Where bends lie on a straight line, as a share of it. Corners leave room between them for a finger to drag it by. */
const SHARE = { soft: 1 / 3, corners: 1 / 4 };
/** As near to level with a neighbour as a finger can bring it. */
const LEVEL = 6;

/**
 * The handles of a line with two bends. When an end moves, soft bends keep to the line between the ends, and so do
 * corners that lie on it; other corners stay level with what is beside them.
 */
export function bentGrips(values: Bent, bends: 'soft' | 'corners', lands?: SnapKind): Grip[] {
  const [from, a, b, to] = bentWay(values);
  const onLine = (start: XY, end: XY) => [SHARE[bends], 1 - SHARE[bends]].map((share) => between(start, end, share));
  const own = onLine(from, to);
  const keeps = bends === 'soft' || [a, b].every((bend, i) => distance(bend, own[i]) < 1);
  const valuesOf = ([newFrom, newA, newB, newTo]: XY[]) => ({
    ...{ x1: newFrom[0], y1: newFrom[1], xA: newA[0], yA: newA[1] },
    ...{ xB: newB[0], yB: newB[1], x2: newTo[0], y2: newTo[1] },
  });
  const follow = (newFrom: XY, newTo: XY) => {
    if (keeps) {
      const next = onLine(newFrom, newTo);
      const [nextA, nextB] = [a, b].map(([x, y], i): XY => [x + next[i][0] - own[i][0], y + next[i][1] - own[i][1]]);
      return valuesOf([newFrom, nextA, nextB, newTo]);
    }
    const beside = (bend: XY, end: XY, newEnd: XY): XY => [
      bend[0] === end[0] ? newEnd[0] : bend[0],
      bend[1] === end[1] ? newEnd[1] : bend[1],
    ];
    return valuesOf([newFrom, beside(a, from, newFrom), beside(b, to, newTo), newTo]);
  };
  const bend = (name: 'A' | 'B', beside: XY[]) =>
    grip(pointOf(values, name), (at) => {
      const [x, y] = at.map((value, axis) => {
        const level = bends === 'corners' && beside.find((other) => Math.abs(other[axis] - value) < LEVEL);
        return level ? level[axis] : value;
      });
      return { [`x${name}`]: x, [`y${name}`]: y };
    });
  const more = lands && { lands };
  return [
    grip(from, (at) => follow(at, to), more),
    grip(to, (at) => follow(from, at), more),
    bend('A', [from, b]),
    bend('B', [to, a]),
  ];
}

/** The way a line leaves a point, for what is drawn at its end. */
export const heading = (from: XY, to: XY) => (Math.atan2(to[1] - from[1], to[0] - from[0]) * 180) / Math.PI + 90;
