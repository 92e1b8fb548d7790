/*
 * Defines flat shapes, arrows and see-through solids as tables of piece() entries, plus one arrow
 * that is exported by itself. An entry pairs its options with a draw function, which gets the
 * current option values and returns parts laid out around the origin, with y growing downward.
 * Closed flat shapes go through figure, which sets their paint and adds the label, and single
 * arrows go through shaft, which decides on the heads. A grip works the other way round: it turns
 * a dragged point back into option values, so its formula has to undo the one that placed it.
 */
import { arc, bow, each, type Step, type XY } from '../drawing/geometry';
import {
  arrow,
  box,
  clear,
  dashed,
  disc,
  grip,
  INK,
  letters,
  lines,
  mixed,
  type Parts,
  placed,
  plate,
} from '../drawing/parts';
import { choice, color, field, labelled, length, piece, slider, toggle } from '../piece';
import { endGrips, freeEnds, freePoint, pointOf } from './ends';

/**
 * The lower bound of 10 also matters to the corner grips, which divide by the width.
 */
const flat = (width: number, height: number) => ({
  width: length('Width', width, 10, 600),
  height: length('Height', height, 10, 600),
});
const drawn = { color: color('Line', INK), filled: toggle('Filled'), ...labelled };
/** Pale enough for the line and the label, on dark grounds too. */
const look = ({ color, filled }: { color: string; filled: boolean }) =>
  filled ? mixed(color, '#ffffff', 0.75) : 'ink';
/**
 * The values figure reads; text and chem reach a piece through the spread of labelled.
 */
type Drawn = { color: string; filled: boolean; text: string; chem: boolean };
/**
 * The look and ink come after the spread, so they replace whatever the shape was built with,
 * including the 'ink' its caller passed. The shape must be one single part: spreading an array
 * here would copy its indexes instead of a part's fields.
 */
const figure = (v: Drawn, shape: Parts & object, at: XY = [0, 0]): Parts => [
  { ...(shape as object), look: look(v), ink: v.color } as Parts,
  letters(v.text, at, 12, { chem: v.chem, ink: v.color, within: true }),
];
/** Where a corner stands along the top, as a share of the width. */
const leaning = (value: number, min = -1) => ({ lean: slider('Corner', value, min, 1, 0.01, '%') });
/**
 * The corner stands lean half-widths away from base, and a drag divides by that same half-width.
 * At width 110 and lean 0.5 the grip sits at x = 27.5, and 27.5 * 2 / 110 gives 0.5 back.
 */
const leanGrip = (v: { lean: number; width: number; height: number }, base = 0) =>
  grip([base + (v.lean * v.width) / 2, -v.height / 2], ([x]) => ({ lean: ((x - base) * 2) / v.width }), {
    free: { x: 1, y: 0 },
    reading: true,
  });

export const basicShapes = [
  piece('Line', {
    options: { ...freeEnds(120), color: color('Line', INK), dashes: toggle('Dashed') },
    draw: (v) => {
      const line = lines([[pointOf(v, '1'), pointOf(v, '2')]], 'main', v.color);
      return [v.dashes ? dashed(line) : line, endGrips(v)];
    },
  }),
  piece('Circle / Ellipse', {
    type: 'ellipse',
    kind: 'shape',
    options: { ...flat(100, 100), ...drawn },
    draw: (v) => figure(v, disc(0, 0, v.width / 2, 'ink', v.height / 2)),
  }),
  piece('Rectangle / Square', {
    type: 'rectangle',
    kind: 'shape',
    options: { ...flat(120, 80), ...drawn },
    draw: (v) => figure(v, box(-v.width / 2, -v.height / 2, v.width / 2, v.height / 2, 'ink')),
  }),
  piece('Triangle', {
    kind: 'shape',
    options: { ...flat(110, 95), ...leaning(0), ...drawn },
    draw: (v) => {
      const [w, h] = [v.width / 2, v.height / 2];
      // The label sits below the middle, where a triangle is wider, and follows the corner by 0.3
      // of its shift.
      return [
        figure(v, plate(`${v.lean * w},${-h} ${w},${h} ${-w},${h}`, 'ink'), [v.lean * w * 0.3, h * 0.4]),
        leanGrip(v),
      ];
    },
  }),
  piece('Parallelogram', {
    kind: 'shape',
    options: { ...flat(130, 70), ...leaning(0.4), ...drawn },
    draw: (v) => {
      const [w, h, d] = [v.width / 2, v.height / 2, (v.lean * v.width) / 2];
      // One of the two is 0, depending on the sign of the lean, so the slant is cut out of the
      // given width instead of added to it. With width 130 and lean 0.4, d is 26: the top runs
      // from -39 to 65 and the base from -65 to 39.
      const [left, right] = [Math.max(0, d), Math.min(0, d)];
      return [
        figure(v, plate(`${left - w},${-h} ${w + right},${-h} ${w - left},${h} ${-w - right},${h}`, 'ink')),
        grip([left - w, -h], ([x]) => ({ lean: ((x + w) * 2) / v.width }), { free: { x: 1, y: 0 }, reading: true }),
      ];
    },
  }),
  piece('Trapezium', {
    kind: 'shape',
    options: { ...flat(130, 70), lean: slider('Corner', 0.5, 0.05, 1, 0.01, '%'), ...drawn },
    draw: (v) => {
      const [w, h] = [v.width / 2, v.height / 2];
      // One share places both top corners, so dragging the right one moves the left one too. At 1
      // the figure is a rectangle.
      return [figure(v, plate(`${-w * v.lean},${-h} ${w * v.lean},${-h} ${w},${h} ${-w},${h}`, 'ink')), leanGrip(v)];
    },
  }),
  piece('Regular polygon', {
    options: { sides: slider('Sides', 6, 3, 12), ...drawn },
    // Angles count clockwise from the top. An odd number of sides puts a corner there; an even
    // number is turned by half a step to get a flat top, so a hexagon starts at 30°. The one-point
    // arc serves to turn an angle into a point.
    draw: (v) =>
      figure(
        v,
        plate(
          each(v.sides, (i) => arc(0, 0, 50, ((i + (v.sides % 2 ? 0 : 0.5)) * 360) / v.sides, 0)[0]),
          'ink',
        ),
      ),
  }),
  piece('Sector', {
    options: { angle: slider('Angle', 70, 5, 355, 1, '°'), ...drawn },
    // The sector opens from the right-hand side upward, and its label lies on the bisector. The
    // grip negates y because y grows downward, and adds 360 before the remainder because atan2
    // turns negative past a half turn: -160 becomes 200.
    draw: (v) => [
      figure(v, plate([[0, 0], ...arc(0, 0, 55, 90 - v.angle, 90)], 'ink'), arc(0, 0, 30, 90 - v.angle / 2, 0)[0]),
      grip(
        arc(0, 0, 55, 90 - v.angle, 0)[0],
        ([x, y]) => ({ angle: ((Math.atan2(-y, x) * 180) / Math.PI + 360) % 360 }),
        { reading: true },
      ),
    ],
  }),
];

const heads = { heads: choice('Heads', { end: 'One', both: 'Both', none: 'None' }, 'end') };
/**
 * Draws one way as a plain line, with a head at its end, or with heads at both ends, by the keys
 * of the heads choice.
 */
const shaft = (way: readonly Step[], v: { heads: string; color: string }): Parts => {
  if (v.heads === 'none') return lines([way], 'main', v.color);
  // The second head comes from a second arrow along the reversed way. The copy is needed because
  // reverse works in place and would turn the caller's way round.
  return [arrow(way, v.color, 'main', 10), v.heads === 'both' && arrow([...way].reverse(), v.color, 'main', 10)];
};

export const arrows = [
  piece('Straight arrow', {
    kind: 'arrow',
    options: { ...freeEnds(120), ...heads, color: color('Colour', INK), ...labelled },
    draw: (v) => {
      const [from, to] = [pointOf(v, '1'), pointOf(v, '2')];
      return [
        shaft([from, to], v),
        letters(v.text, [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2 - 12], 12, { chem: v.chem, ink: v.color }),
        endGrips(v),
      ];
    },
  }),
  piece('Curved arrow', {
    kind: 'arrow',
    options: { ...freeEnds(110), ...freePoint('B', 0, -42), ...heads, color: color('Colour', INK), ...labelled },
    draw: (v) => {
      const bend = pointOf(v, 'B');
      return [
        shaft(bow(pointOf(v, '1'), bend, pointOf(v, '2')), v),
        letters(v.text, [bend[0], bend[1] - 12], 12, { chem: v.chem, ink: v.color }),
        endGrips(v),
        // Beyond the bend, which leaves the arrow's middle free to be dragged.
        grip([bend[0], bend[1] * 1.1], ([x, y]) => ({ xB: x, yB: y / 1.1 })),
      ];
    },
  }),
  piece('Equilibrium arrows', {
    options: { shift: slider('Position', 0, -1, 1, 0.1), ...labelled },
    draw: ({ shift, ...v }) => {
      // Only the arrow that loses gets shorter, down to 40% of its length. A shift of 1 leaves the
      // right arrow at 50 and takes the left one to 20; a shift of -1 does the opposite.
      const [right, left] = [50 * (1 + Math.min(0, shift) * 0.6), 50 * (1 - Math.max(0, shift) * 0.6)];
      // A line with half a head, lying just above the axis. Turned by 180° it becomes the partner
      // below, pointing left.
      const half = (length: number) => lines([`${-length},-4 ${length},-4 ${length - 12},-12`], 'main');
      return [half(right), placed(half(left), [0, 0], 180), letters(v.text, [0, -22], 11, { chem: v.chem })];
    },
  }),
];

const solid = { color: color('Colour', '#80cce6'), hidden: toggle('Hidden edges', true) };
const back = (ways: (string | Step[])[]) => dashed(lines(ways, 'main', '#5d6f7d'));

export const solids = [
  piece('Cuboid', {
    kind: 'solid',
    options: { ...flat(120, 80), ...solid },
    draw: ({ width, height, color, hidden }) => {
      // The depth is taken out of the given size, so the whole solid stays inside width and
      // height. At 120 by 80 it is 24, and the front face runs from x = -60 to 36.
      const d = Math.min(width, height) * 0.3;
      const [w, h, x] = [width / 2, height / 2, width / 2 - d];
      return [
        plate(`${-w},${-h + d} ${-w + d},${-h} ${w},${-h} ${x},${-h + d}`, clear(color, '66')),
        plate(`${x},${-h + d} ${w},${-h} ${w},${h - d} ${x},${h}`, clear(color, 'cc')),
        box(-w, -h + d, x, h, clear(color)),
        hidden && back([`${-w},${h} ${-w + d},${h - d} ${w},${h - d}`, `${-w + d},${h - d} ${-w + d},${-h}`]),
      ];
    },
  }),
  piece('Cylinder', {
    type: 'solid cylinder',
    kind: 'solid',
    options: { ...flat(80, 110), ...solid },
    draw: ({ width, height, color, hidden }) => {
      const [r, h] = [width / 2, height / 2];
      // The rim's half-height follows the radius, but a low, wide cylinder is held to 0.4 of h.
      // Two whole rims then take at most 1.6 h of the 2 h there are, and never meet.
      const e = Math.min(r * 0.3, h * 0.4);
      // The outline is one continuous way: left to right over the far side of the top, where the
      // negative radius flips the arc upward, then back along the near side of the base. The lid
      // is painted over it.
      return [
        plate([...arc(0, -h + e, r, 270, 90, -e), ...arc(0, h - e, r, 90, 270, e)], clear(color)),
        disc(0, -h + e, r, clear(color, '66'), e),
        hidden && back([arc(0, h - e, r, 270, 450, e)]),
      ];
    },
  }),
  piece('Cone', {
    kind: 'solid',
    options: { ...flat(90, 110), ...solid },
    draw: ({ width, height, color, hidden }) => {
      const [r, h] = [width / 2, height / 2];
      const e = Math.min(r * 0.3, h * 0.4);
      // The slanting sides are not drawn as such: they arise where the way joins the tip to both
      // ends of the base arc.
      return [
        plate([[0, -h], ...arc(0, h - e, r, 90, 270, e)], clear(color)),
        hidden && back([arc(0, h - e, r, 270, 450, e)]),
      ];
    },
  }),
  piece('Sphere', {
    kind: 'solid',
    options: solid,
    // The near half of the equator is solid and the far half dashed; the two arcs meet at 90° and
    // 270°.
    draw: ({ color, hidden }) => [
      disc(0, 0, 50, clear(color)),
      lines([arc(0, 0, 50, 90, 270, 15)], 'main'),
      hidden && back([arc(0, 0, 50, 270, 450, 15)]),
    ],
  }),
];

/** The piece that every app has had: it stands under "Labels & arrows". */
export const arrowLabel = piece('Arrow / Label', {
  type: '__arrow',
  kind: 'arrow',
  options: {
    ...freePoint('1', -52, 0),
    ...freePoint('2', 52, 0),
    ...heads,
    color: color('Colour', INK),
    ...labelled,
    text: field('Label', 'Label'),
  },
  // The text field stands after the spread of labelled in the options, so its default wins over
  // the one in labelled.
  draw: (v) => {
    const [from, to] = [pointOf(v, '1'), pointOf(v, '2')];
    return [
      shaft([from, to], v),
      letters(v.text, [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2 - 12], 12, { chem: v.chem, ink: v.color }),
      endGrips(v),
    ];
  },
});
