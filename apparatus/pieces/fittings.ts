/** Parts that many devices share: screens, knobs, dials, flames, bubbles. */
import { arc, type XY } from '../drawing/geometry';
import {
  box,
  clear,
  curve,
  disc,
  type Grip,
  grip,
  letters,
  lines,
  type Parts,
  placed,
  smooth,
  thin,
  times,
} from '../drawing/parts';
import type { Pose } from '../piece';
import type { Hex, Unit } from '../types';

/** Numbers from 0 to 1 that look like chance, lie evenly and are the same every time; `salt` gives another row. */
export const chance = (i: number, salt: 0 | 1 = 0) => (0.5 + (i + 1) * [0.3645, 0.5625][salt]) % 1;

/** A display with its reading, dark when off. */
export const screen = (x0: Unit, y0: Unit, x1: Unit, y1: Unit, text: string, on = true): Parts => [
  box(x0, y0, x1, y1, on ? '#d9ead0' : '#7d8894', 2, 'thin'),
  on &&
    letters(
      text.replace('-', '−'),
      [(x0 + x1) / 2, (y0 + y1) / 2],
      Math.min((y1 - y0) * 0.62, (x1 - x0) / Math.max(3, text.length * 0.62)),
    ),
];

/** A knob whose mark points to `share` of its way round. */
export const knob = (x: Unit, y: Unit, r: Unit, share = 0): Parts => {
  const [tip] = arc(x, y, r * 0.8, share * 270 - 135, 0);
  return [disc(x, y, r, 'dark'), lines([[[x, y], tip]], 'thin', '#ffffff')];
};

export const lamp = (x: Unit, y: Unit, on: boolean, ink: Hex = '#ff5a4d', r = 2.5): Parts =>
  disc(x, y, r, on ? ink : '#5d6872', r, 'thin');

/** Outer and inner fill, and the line. */
const flameLooks = {
  blue: ['#6fb1e8cc', '#d3ecfbee', '#2f74b5'],
  yellow: ['#ffc83dee', '#fff2a8', '#e08a1e'],
} as const;
/** A flame that always rises, its foot at `x`, `y`. */
export function flame(
  x: Unit,
  y: Unit,
  height: Unit,
  look: 'blue' | 'yellow' | (string & {}),
  pose: Pose,
  width = height / 3,
): Parts {
  const known = look in flameLooks ? flameLooks[look as keyof typeof flameLooks] : undefined;
  const [outer, inner, ink] = known ?? [clear(look, 'cc'), '#ffffffb0', look.slice(0, 7)];
  const [w, h] = [width / 2, height];
  const tongue = (share: number, fill: Hex) => ({
    ...smooth(
      `0,${-h * share},0 ${w * share * 0.62},${-h * share * 0.62} ${w * share},${-h * share * 0.28} ${w * share * 0.62},0 ${-w * share * 0.62},0 ${-w * share},${-h * share * 0.28} ${-w * share * 0.62},${-h * share * 0.62}`,
      fill,
      'thin',
    ),
    ink,
  });
  return placed([tongue(1, outer), thin(tongue(0.52, inner), 0.7)], [x, y], -pose.tilt);
}

/** Bubbles that rise from `x`, `y`, each a little beside the one before. */
export const bubbles = (x: Unit, y: Unit, height: Unit, count: number, r: Unit, pose?: Pose): Parts =>
  placed(
    times(count, (i) => {
      const up = ((i + 0.5) * height) / count;
      return disc(
        (((i * 37) % 11) / 5 - 1) * r * 0.9,
        -up,
        r * (0.65 + ((i * 53) % 10) / 22),
        '#ffffffb0',
        undefined,
        'thin',
      );
    }),
    [x, y],
    pose ? -pose.tilt : 0,
  );

/** Steam or vapour: soft lines that rise. */
export const steam = (x: Unit, y: Unit, pose: Pose, count = 3, height = 30, ink: Hex = '#8fa3b0'): Parts =>
  placed(
    times(count, (i) => {
      const dx = (i - (count - 1) / 2) * 11;
      const h = height / 4;
      return curve(`${dx},0 ${dx + 4},${-h} ${dx - 4},${-2 * h} ${dx + 4},${-3 * h} ${dx},${-4 * h}`, 'main', ink);
    }),
    [x, y],
    -pose.tilt,
  );

/** The handle of a reading that runs from `from` (its least) to `to` (its most). */
export function readingGrip(key: string, value: number, min: number, max: number, from: XY, to: XY): Grip {
  const share = (value - min) / (max - min);
  const [dx, dy] = [to[0] - from[0], to[1] - from[1]];
  return grip(
    [from[0] + dx * share, from[1] + dy * share],
    ([x, y]) => ({
      [key]: min + ((max - min) * ((x - from[0]) * dx + (y - from[1]) * dy)) / (dx * dx + dy * dy),
    }),
    { reading: true, free: { x: dx === 0 ? 0 : 1, y: dy === 0 ? 0 : 1 } },
  );
}

/** A pointer instrument's scale: an arc with its marks, and the needle at `share`. */
export const dial = (x: Unit, y: Unit, r: Unit, share: number, sweep = 100, steps = 10): Parts => {
  const at = (part: number, reach: number): XY => arc(x, y, reach, -sweep / 2 + part * sweep, 0)[0];
  return [
    lines([arc(x, y, r, -sweep / 2, sweep / 2)]),
    lines(Array.from({ length: steps + 1 }, (_, i) => [at(i / steps, r), at(i / steps, r * (i % 5 ? 0.92 : 0.85))])),
    lines([[[x, y], at(share, r * 0.95)]], 'main', '#c8372d'),
    disc(x, y, 1.8, 'dark', undefined, 'thin'),
  ];
};
