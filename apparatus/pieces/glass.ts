/** Forms that many vessels share: one bore for all that plugs together, tubes 7 thick. */
import { arc, distance, path, rounded, type Step, steps, turn, type Way, type XY } from '../drawing/geometry';
import {
  box,
  disc,
  grip,
  holds,
  holed,
  joint,
  type Look,
  type Parts,
  placed,
  plug,
  type Shape,
  sealed,
  turned,
  walls,
} from '../drawing/parts';
import { leaning, length, type Pose, slider } from '../piece';
import type { Deg, Unit } from '../types';

export const BORE = 24;
/** Tubes, side arms, ports, stems. */
export const PORT = 7;
export const bore = { bore: length('Neck', BORE, 14, 40) };
/** Half the neck's bore in a drawing that is scaled by `size`; never so wide that no body of radius `r` is left. */
export const neckOf = ({ bore, size }: { bore: Unit; size: number }, r: Unit) => Math.min(bore / 2 / size, r * 0.75);

/**
 * The right half of a round flask from its mouth to the axis; `base` is half the width that it stands on, `shoulder` the
 * radius with which the neck runs into the body.
 */
export function roundFlask(r: Unit, height: Unit, neck: Unit, base = 0, shoulder = 7): Step[] {
  const centre = -Math.sqrt(r * r - base * base);
  const lean = Math.asin((neck + shoulder) / (r + shoulder));
  const from = (lean * 180) / Math.PI;
  const start = centre - (r + shoulder) * Math.cos(lean);
  const to = 180 - (Math.asin(base / r) * 180) / Math.PI;
  return path(
    `${neck + 2},${-height} ${neck},${4 - height}`,
    arc(neck + shoulder, start, shoulder, 270, 180 + from),
    arc(0, centre, r, from, to).slice(1),
    base ? '0,0' : [],
  );
}

/** A glass stopper in a mouth at 0, 0. */
export const stopper = (neck: Unit): Parts =>
  turned(`0,-15 ${neck + 2},-15,4 ${neck + 2},-7,3 ${neck},-4 ${neck},0 ${neck - 1.5},14 0,14`, 'glass');

/** A stopper that narrows downwards; the mouth that it fits lies at its middle. */
export const plugOptions = {
  diameter: length('Fits a bore of', BORE, 8, 60),
  length: length('Length', 26, 12, 50),
  holes: slider('Holes', 0, 0, 2),
};
/** Where the holes of a stopper lie. */
export const holesOf = (holes: number, diameter: Unit): Unit[] => {
  const side = Math.max(9, diameter * 0.45) / 2;
  return [[], [0], [-side, side]][Math.round(holes)];
};
export const stopped = (
  { diameter: d, length: l, holes }: { diameter: Unit; length: Unit; holes: number },
  look: Look,
  grain?: Parts,
): Parts => [
  holesOf(holes, d).reduce(
    (body, x) => holed(body, box(x - 3.5, -l / 2, x + 3.5, l / 2, 'ink')),
    turned(`0,${-l / 2} ${d / 2 + 1.5},${-l / 2},2 ${d / 2 - 1.5},${l / 2},2 0,${l / 2}`, look),
  ),
  grain,
  holesOf(holes, d).map((x) => [joint(x, -l / 2, 0, PORT), joint(x, l / 2, 180, PORT)]),
  plug(0, 0, d),
];

/** A vessel that stands on its mouth stands in a trough: what is in it stays. */
export const overWater = (vessel: Shape, pose: Pose): Shape => sealed(vessel, leaning(pose) > 177);

/** The action that puts a rubber tube on the port at `x`, `y`, leading away at `angle` (0 = to the right). */
export const hose = (label: string, x: Unit, y: Unit, angle: Deg = 0) => ({
  label,
  type: 'rubber tube',
  place: ({ size }: { size: number }) => {
    // From its end, which overlaps the port, to its middle.
    const [dx, dy] = turn([84, 0], angle);
    return { at: [x * size + dx, y * size + dy] as const, angle };
  },
});

/** What runs down a stem while its vessel drains. */
export const running = (draining: boolean, half: Unit, from: Unit, to: Unit): Parts =>
  draining && holds(box(-half, from, half, to, 'ink', 0, 'none'), undefined, true);

/** The tap of a tube that runs up and down through `x`, `y`; its key lies along the tube when open. */
export const tap = (x: Unit, y: Unit, open: boolean | number, angle: Deg = 0, size = 1): Parts =>
  placed(
    [
      disc(0, 0, 7.5, 'glass'),
      placed([box(-3, -15, 3, 15, '#f4f7f9', 3), disc(0, 0, 2, 'dark', 2, 'thin')], [0, 0], 90 - Number(open) * 90),
    ],
    [x, y],
    angle,
    size,
  );
/** A tap that turns, with a handle at the end of its key. */
export const turningTap = (x: Unit, y: Unit, open: number, key = 'open'): Parts => [
  tap(x, y, open),
  grip(
    [x + 13 * Math.cos((open * Math.PI) / 2), y - 13 * Math.sin((open * Math.PI) / 2)],
    ([px, py]) => ({ [key]: Math.atan2(Math.max(0, y - py), Math.max(0, px - x)) / (Math.PI / 2) }),
    { reading: true },
  ),
];
export const tapOption = (open = 0) => ({ open: slider('Tap open', open, 0, 1, 0.05, '%') });

/** A glass vessel whose wall runs round a hole: one ring that passes through it, so that liquid leaves the hole free. */
export function pierced(outline: Way, opening: Way): Shape {
  const [outer, hole] = [rounded(outline), rounded(opening, true)];
  const turns = (ring: XY[]) =>
    ring.reduce((sum, [x, y], i) => sum + x * ring[(i + 1) % ring.length][1] - y * ring[(i + 1) % ring.length][0], 0);
  if (turns(outer) * turns(hole) > 0) hole.reverse();
  let [from, to, least] = [0, 0, Number.POSITIVE_INFINITY];
  outer.forEach((a, i) => {
    hole.forEach((b, k) => {
      const gap = distance(a, b);
      if (gap < least) [from, to, least] = [i, k, gap];
    });
  });
  const round = [...hole.slice(to), ...hole.slice(0, to + 1)];
  const ring = [...outer.slice(0, from + 1), ...round, ...outer.slice(from)];
  return { look: 'glass', line: 'main', rings: [ring], edges: [outer, round] };
}

/** What stands in a glass vessel, between its back and its front: the glass doesn't pale it. */
export const cased = (vessel: Shape, contents: Parts): Parts => [
  { ...vessel, line: 'none' },
  contents,
  { ...vessel, look: 'ink' },
];

/** A glass tube open at both ends, from its right wall, given from the top down. */
export function tubeOf(right: Way, look: Look = 'glass'): Shape {
  const left = steps(right)
    .map(([x, y, r]): Step => [-x, y, r])
    .reverse();
  return walls([right, left], look);
}

/** The right wall of a ground socket (lip at `y`) and of a cone (shoulder at `y`, tip 24 below). */
export const socket = (y: Unit) => `14,${y} 12,${y + 3} 12,${y + 24},3`;
export const cone = (y: Unit) => `12,${y - 4},3 12,${y} 10.5,${y + 24}`;

const ends = {
  plain: (length: Unit, r: Unit) => `0,${-r},3 ${length},${-r}`,
  /** Its shoulder lies at `length`. */
  cone: (length: Unit, r: Unit) =>
    `0,${-r},3 ${length - 10},${-r},4 ${length - 4},-12,3 ${length},-12 ${length + 24},-10.5`,
  /** Its lip lies at `length`. */
  socket: (length: Unit, r: Unit) =>
    `0,${-r},3 ${length - 30},${-r},4 ${length - 24},-12,3 ${length - 3},-12 ${length},-14`,
};
/**
 * A tube that leaves a vessel at `x`, `y`: its wall on the way out and on the way back, seen clockwise, and its joint.
 */
export function limb(x: Unit, y: Unit, angle: Deg, length: Unit, end: keyof typeof ends, r: Unit = 6) {
  // The first corner lies on the upright wall that the limb leaves.
  const lean = ((angle - 90) * Math.PI) / 180;
  const start = Math.abs(Math.cos(lean)) > 0.5 ? Math.tan(lean) : 0;
  const upper = steps(ends[end](length, r));
  const place = ([along, side, round]: Step): Step => {
    const [dx, dy] = turn([along || side * start, side], angle - 90);
    return [x + dx, y + dy, round];
  };
  const lower = upper.map(([along, side, round]): Step => [along, -side, round]).reverse();
  const [tx, ty] = place([length, 0]);
  return {
    out: upper.map(place),
    back: lower.map(place),
    tip: [tx, ty] as XY,
    joint: joint(tx, ty, angle, end === 'plain' ? 2 * r : BORE),
  };
}
