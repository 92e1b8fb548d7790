/*
 * Defines loose substances, labels and signs, and a stethoscope, as piece() entries. Heaped pieces
 * pass a function that draws one item to heap, which works out the places and scatters the items a
 * little; the other substances scale an outline to the chosen width and height and strew details
 * over it. The scatter comes from chance, called with an item's index, and a second argument gives
 * a separate value for another direction. Bubbles, drops and vapour also read the pose and turn
 * against its tilt. The hazard table feeds both the list of choices and the drawing, so a new
 * entry there appears in both.
 */
import { curved, each, path, turn, type XY } from '../drawing/geometry';
import {
  bar,
  box,
  curve,
  disc,
  foot,
  INK,
  letters,
  lines,
  type Parts,
  pipe,
  placed,
  plate,
  smooth,
  times,
} from '../drawing/parts';
import { squaresIn } from '../letters/letters';
import { choice, color, field, labelled, length, piece, slider, toggle } from '../piece';
import { endGrips, freePoint, pointOf } from './ends';
import { chance } from './fittings';

/** Things in a heap, row upon row, `step` apart. */
const heap = (count: number, step: number, thing: (i: number) => Parts, lean = 70): Parts => {
  // Finds the smallest triangle that holds the count, then makes its base one wider for a flatter
  // heap. Nine things need a base of 4, which becomes 5, and they lie as 5 and 4. The count caps
  // the base, so a single thing stays a row of one.
  let width = 1;
  while ((width * (width + 1)) / 2 < count) width++;
  width = Math.min(count, Math.max(width + 1, 2));
  const spots: XY[] = [];
  for (let row = 0; spots.length < count; row++) {
    // Each row is one shorter than the row below and centred on x = 0, so things settle over the
    // gaps. Rows rise by only 0.72 of a step, which makes them overlap.
    const wide = Math.max(1, width - row);
    for (let k = 0; k < wide && spots.length < count; k++)
      spots.push([(k - (wide - 1) / 2) * step, -row * step * 0.72]);
  }
  // Upper things are drawn first, so that the lower rows lie in front. The index is reversed, not
  // the list, so thing and chance still get the number that belongs to the spot.
  return [...spots.keys()]
    .reverse()
    .map((i) =>
      placed(thing(i), [spots[i][0] + (chance(i) - 0.5) * step * 0.2, spots[i][1]], (chance(i, 1) - 0.5) * 2 * lean),
    );
};
/**
 * The minimum of 1 also keeps the flake size in Precipitate from dividing by zero.
 */
const amount = (value: number, max: number) => ({ amount: slider('Amount', value, 1, max) });

export const substances = [
  piece('Powder', {
    kind: 'heap',
    options: {
      color: color('Colour', '#f3ead7'),
      width: length('Width', 80, 20, 200),
      height: length('Height', 24, 6, 100),
    },
    // The outline is given as shares of the width and height, so the heap keeps its form at any
    // size. It begins and ends on y = 0, where the foot is.
    draw: ({ color, width: w, height: h }) => [
      plate(
        path(
          [[-w / 2, 0]],
          curved(
            `${-w / 2},0 ${-w * 0.32},${-h * 0.28} ${-w * 0.1},${-h * 0.9} 0,${-h} ${w * 0.12},${-h * 0.86} ${w * 0.34},${-h * 0.25} ${w / 2},0`,
          ),
        ),
        color,
      ),
      times(16, (i) => {
        const x = (chance(i) - 0.5) * w * 0.7;
        // The last factor falls from 1 in the middle to 0 at the edge, so specks lie lower where
        // the heap does. At width 80 and x = 20 it is 0.5, which halves the random part of the
        // height.
        return disc(x, -h * (0.08 + chance(i, 1) * 0.62 * (1 - (Math.abs(x) * 2) / w)), 0.8, INK, undefined, 'none');
      }),
      foot(),
    ],
  }),
  piece('Crystals', {
    kind: 'heap',
    options: { color: color('Colour', '#3f8fd0'), ...amount(9, 30) },
    // The facets alternate between two patterns by index, so neighbours differ. The bottom row is
    // centred on y = 0, so the foot lies 8 lower, about half a crystal; the other heaps set theirs
    // in the same way.
    draw: ({ color, amount }) => [
      heap(amount, 15, (i) => [
        plate(`-7,0 -4,-7 5,-8 9,-1 4,7 -5,6`, color),
        lines([i % 2 ? '-4,-7 0,0 9,-1' : '-7,0 1,-1 5,-8', '0,0 -5,6']),
      ]),
      foot(0, 8),
    ],
  }),
  piece('Granules', {
    kind: 'heap',
    options: { color: color('Colour', '#9aa3ab'), ...amount(16, 40) },
    draw: ({ color, amount }) => [heap(amount, 10, () => smooth('-5,1 -3,-4 2,-5 6,-1 4,4 -2,5', color)), foot(0, 5)],
  }),
  piece('Marble chips', {
    kind: 'heap',
    options: { color: color('Colour', '#f2efe6'), ...amount(8, 30) },
    draw: ({ color, amount }) => [
      heap(amount, 17, (i) => [
        plate('-9,2,1 -6,-7,2 3,-9,2 9,-3,2 7,6,2 -4,8,2', color),
        i % 2 ? lines(['-3,-3 2,0 5,-2']) : lines(['-4,2 1,-1']),
      ]),
      foot(0, 8),
    ],
  }),
  piece('Precipitate', {
    options: {
      color: color('Colour', '#ffffff'),
      ...amount(18, 40),
      width: length('Width', 70, 16, 240),
      height: length('Height', 34, 10, 120),
    },
    // Flakes start at 0.4 of the height, clear of the settled layer, whose top reaches 0.28. Their
    // scale follows the area each one has: 18 flakes in 70 by 34 keep full size, while 40 in 16 by
    // 10 have 4 units each and shrink to 2 / 9.
    draw: ({ color, amount, width: w, height: h }) => [
      // Flakes that still sink, and the soft layer of those that have settled.
      times(amount, (i) =>
        placed(
          smooth('-2.4,0.4 -1,-1.7 1.4,-1.3 2.3,0.6 0.4,1.7', color, 'thin'),
          [(chance(i) - 0.5) * w * 0.84, -h * (0.4 + chance(i, 1) * 0.56)],
          i * 77,
          Math.min(1, Math.sqrt((w * h) / amount) / 9),
        ),
      ),
      plate(
        path(
          [[-w / 2, 0]],
          curved(
            `${-w / 2},0 ${-w * 0.42},${-h * 0.17} ${-w * 0.22},${-h * 0.26} 0,${-h * 0.22} ${w * 0.2},${-h * 0.28} ${w * 0.42},${-h * 0.16} ${w / 2},0`,
          ),
        ),
        color,
      ),
    ],
  }),
  piece('Soil', {
    kind: 'heap',
    options: {
      color: color('Colour', '#8a5a3c'),
      ...amount(22, 40),
      width: length('Width', 110, 60, 300),
      height: length('Height', 34, 10, 150),
    },
    // Clods shrink when the heap is narrower than 100 or lower than 28, whichever asks for more,
    // and never grow beyond full size. At height 10 the scale is about 0.36. Colour and turn
    // follow from the index, with the three colours in rotation.
    draw: ({ color, amount, width: w, height: h }) => [
      plate(
        path(
          [[-w / 2, 0]],
          curved(
            `${-w / 2},0 ${-w * 0.42},${-h * 0.6} ${-w * 0.2},${-h * 0.92} ${w * 0.05},${-h * 0.8} ${w * 0.25},${-h} ${w * 0.42},${-h * 0.6} ${w / 2},0`,
          ),
        ),
        color,
      ),
      times(amount, (i) =>
        placed(
          smooth('-4,0 -1,-3 4,-1 2,3', ['#5d3b26', '#b98a63', '#3b2a1e'][i % 3], 'thin'),
          [(chance(i) - 0.5) * w * 0.76, -h * (0.16 + chance(i, 1) * 0.46)],
          i * 50,
          Math.min(1, w / 100, h / 28),
        ),
      ),
      foot(),
    ],
  }),
  piece('Metal ribbon', {
    options: {
      color: color('Colour', '#c3ccd4'),
      length: length('Length', 100, 60, 260),
      diameter: length('Width', 7, 3, 24),
    },
    draw: ({ color, length: l, diameter: d }) => {
      // A short wide ribbon bends less than its own width allows.
      const wave = Math.min(4.5, (0.008 * l * l) / d);
      // Six points along the length lie alternately below and above the axis, which makes the
      // ripple. The wave is 4.5 high at 100 by 7, but only 1.2 at 60 by 24.
      const way = [-0.5, -0.3, -0.08, 0.14, 0.34, 0.5].map((share, i): XY => [share * l, i % 2 ? -wave : wave]);
      // The white highlight is built from the same wave and length, so it moves with the ribbon
      // when either changes.
      return [
        bar(curved(way), d, color),
        curve(
          `${-l * 0.42},${wave * 0.1} ${-l * 0.3},${d * 0.2 - wave * 1.3} ${-l * 0.19},${-wave * 0.2}`,
          'thin',
          '#ffffff',
        ),
      ];
    },
  }),
  piece('Iron nails', {
    options: { nails: slider('Nails', 3, 1, 8), rust: slider('Rust', 0.4, 0, 1, 0.05, '%') },
    // Nails are spaced 17 apart around the middle, so three lie at -17, 0 and 17 before the
    // scatter. The patches of rust are counted by rounding but spaced by the unrounded value: rust
    // 0.4 gives four patches about 17.2 apart, the last near x = 22.7, still on the shaft. Max
    // keeps the divisor at 1 or more when there is little rust.
    draw: ({ nails, rust }) =>
      times(nails, (i) =>
        placed(
          [
            plate('-34,-2.4 30,-2.4 40,0 30,2.4 -34,2.4', 'metal'),
            box(-39, -6, -34, 6, 'metal', 1),
            times(Math.round(rust * 9), (k) =>
              placed(smooth('-5,0 -1,-2.3 5,-1 3,2.3 -3,2', '#b5562c', 'none'), [
                -29 + (k * 62) / Math.max(1, rust * 9),
                0,
              ]),
            ),
          ],
          [(chance(i) - 0.5) * 14, (i - (nails - 1) / 2) * 17],
          (chance(i, 1) - 0.5) * 24,
        ),
      ),
  }),
  piece('Ice cubes', {
    kind: 'heap',
    options: { cubes: slider('Cubes', 3, 1, 15) },
    // A lean of 14 instead of the default 70 keeps the cubes nearly upright, so they look stacked
    // and not tipped out.
    draw: ({ cubes }) => [
      heap(
        cubes,
        28,
        () => [
          box(-12, -12, 12, 12, '#e3f3fb', 4),
          curve('-7,-2 -6,-6 -2,-7', 'main', '#ffffff'),
          lines(['3,7 7,3'], 'thin', '#7fb4d1'),
        ],
        14,
      ),
      foot(0, 12),
    ],
  }),
  piece('Bubbles', {
    options: {
      count: slider('Bubbles', 8, 1, 24),
      width: length('Width', 34, 10, 150),
      height: length('Height', 90, 20, 300),
    },
    draw: ({ count, width: w, height: h }, pose) =>
      placed(
        times(count, (i) => {
          // The radius follows the smaller side, so bubbles also fit a narrow or low column.
          const r = Math.min(w, h) * (0.07 + chance(i, 1) * 0.07);
          // The radius is taken off both ranges, which keeps a whole bubble inside the box and not
          // just its centre. Each bubble has its own level, since i + 0.2 over count stays below 1
          // even for the last.
          return [disc((chance(i) - 0.5) * (w - 2 * r), -r - ((i + 0.2) * (h - 2 * r)) / count, r, '#eaf6fbcc')];
        }),
        [0, 0],
        -pose.tilt,
      ),
  }),
  piece('Liquid drop', {
    options: { color: color('Colour', '#80cce6') },
    // Turning by the negative tilt cancels the tilt of the piece, so the drop keeps hanging with
    // its point up. Bubbles and vapour do the same in order to rise straight.
    draw: ({ color }, pose) =>
      placed(
        [smooth('0,-22,0 9,-4 12,6 7,15 0,18 -7,15 -12,6 -9,-4', color), curve('-6,6 -5,11 -2,13', 'main', '#ffffff')],
        [0, 0],
        -pose.tilt,
      ),
  }),
  piece('Vapour', {
    options: {
      color: color('Colour', '#8fa3b0'),
      wisps: slider('Wisps', 3, 1, 7),
      height: length('Height', 60, 20, 200),
      width: length('Width', 46, 10, 200),
    },
    draw: ({ color, wisps, height: h, width: w }, pose) =>
      placed(
        times(wisps, (i) => {
          // A single wisp stands in the middle, because the general formula would divide zero by
          // zero. Otherwise they spread evenly from edge to edge: three at width 46 stand at -18,
          // 0 and 18. The 10 taken off leaves room for the sway of 5 to either side.
          const x = wisps === 1 ? 0 : (i / (wisps - 1) - 0.5) * (w - 10);
          return curve(
            `${x},0 ${x + 5},${-h * 0.2} ${x - 5},${-h * 0.5} ${x + 5},${-h * 0.8} ${x},${-h}`,
            'main',
            color,
          );
        }),
        [0, 0],
        -pose.tilt,
      ),
  }),
];

/** What stands on a red-edged diamond 100 wide. */
const hazards: Record<string, [name: string, draw: () => Parts]> = {
  flammable: [
    'Flammable',
    () => [
      smooth('-2,-32,0 10,-16 8,-6 15,-14 20,2 12,16 -12,16 -19,2 -14,-12 -8,-4 -8,-18', INK, 'none'),
      smooth('0,-6,0 7,4 5,12 -5,12 -7,4', '#ffffff', 'none'),
      box(-20, 19, 20, 22.5, INK, 0, 'none'),
    ],
  ],
  corrosive: [
    'Corrosive',
    () => [
      placed(box(-13, -4, 13, 4, INK, 1, 'none'), [-14, -14], -24),
      placed(box(-13, -4, 13, 4, INK, 1, 'none'), [15, -14], 24),
      times(3, (i) => [
        disc(-3 - i * 3, -4 + i * 5, 1.6, INK, undefined, 'none'),
        disc(3 + i * 4, -4 + i * 5, 1.6, INK, undefined, 'none'),
      ]),
      plate('-30,14 -18,14 -14,19 -8,14 -2,14 -2,20 -30,20', INK, 'none'),
      plate('2,12 14,10 18,14 24,9 30,12 26,18 4,18', INK, 'none'),
    ],
  ],
  toxic: [
    'Toxic',
    () => [
      bar('-24,10 24,24', 5, INK, 'none'),
      bar('24,10 -24,24', 5, INK, 'none'),
      smooth('0,-30 15,-24 17,-10 10,0 9,7 -9,7 -10,0 -17,-10 -15,-24', INK, 'none'),
      disc(-7, -11, 4.4, '#ffffff', undefined, 'none'),
      disc(7, -11, 4.4, '#ffffff', undefined, 'none'),
      plate('0,-6 3,0 -3,0', '#ffffff', 'none'),
      lines(['-3.5,3 -3.5,7', '0,3 0,7', '3.5,3 3.5,7'], 'thin', '#ffffff'),
    ],
  ],
  harmful: [
    'Harmful',
    () => [plate('-5.5,-28,3 5.5,-28,3 3,8,2 -3,8,2', INK, 'none'), disc(0, 18, 5, INK, undefined, 'none')],
  ],
  oxidising: [
    'Oxidising',
    () => [
      smooth('-2,-34,0 9,-20 7,-13 13,-19 16,-6 8,4 -8,4 -15,-6 -11,-18 -6,-12 -7,-22', INK, 'none'),
      { ...disc(0, 11, 10, 'ink'), ink: INK, weight: 2.4 },
      box(-20, 24, 20, 27, INK, 0, 'none'),
    ],
  ],
  explosive: [
    'Explosive',
    () => [
      disc(-3, 6, 12, INK, undefined, 'none'),
      each(8, (i) => placed(plate('-3,-17 3,-17 0,-34', INK, 'none'), [-3, 6], i * 45 + 20)),
      lines(['6,-6 16,-18 24,-14'], 'main'),
    ],
  ],
  health: [
    'Health hazard',
    () => [
      disc(0, -22, 8, INK, undefined, 'none'),
      plate('-19,-10,6 19,-10,6 19,24 -19,24', INK, 'none'),
      each(8, (i) => placed(plate('-2.4,0 2.4,0 0,-13', '#ffffff', 'none'), [0, 7], i * 45)),
    ],
  ],
  environment: [
    'Danger to the environment',
    () => [
      lines(['-14,20 -14,-22', '-14,-4 -26,-14', '-14,-10 -2,-22', '-14,2 -5,-5'], 'main'),
      lines(['-32,20 30,20'], 'main'),
      smooth('2,8,0 10,1 20,3 26,9 20,15 10,15', INK, 'none'),
      plate('24,9 32,3 32,15', INK, 'none'),
      disc(9, 7, 1.4, '#ffffff', undefined, 'none'),
    ],
  ],
  gas: [
    'Gas under pressure',
    () => placed(plate('-24,-6,5 14,-6,5 19,-3 26,-3 26,3 19,3 14,6,5 -24,6,5', INK, 'none'), [0, 0], -30),
  ],
};

export const labelling = [
  piece('Text label', {
    options: {
      ...labelled,
      text: field('Text', 'Label', 'textarea'),
      color: color('Colour', INK),
      frame: toggle('Frame'),
    },
    draw: ({ text, chem, color, frame }) => {
      const rows = text.split('\n');
      const widths = rows.map((row) => row.length * 5 + squaresIn(row) * 3);
      // These are half sizes, as the box runs from -w to w. A character counts 5 here, so 10
      // across, plus whatever squaresIn adds, and the minimum of 15 with the margin of 8 keeps a
      // short label from getting a sliver of a frame. Two lines of text give h = 28. Empty text
      // still splits into one row, so it has a size too.
      const [w, h] = [Math.max(15, ...widths) + 8, rows.length * 10 + 8];
      // The frame has a paper fill and must come before the letters, or it would cover them.
      return [
        frame && { ...box(-w, -h, w, h, 'paper', 4), ink: color },
        letters(text || ' ', [0, 0], 16, { chem, ink: color }),
        !frame && box(-1, -1, 1, 1, 'ink', 0, 'none'),
      ];
    },
  }),
  piece('Label line', {
    options: {
      ...freePoint('1', -40, 0),
      ...freePoint('2', 40, 0),
      ...labelled,
      text: field('Label', 'Label'),
      color: color('Colour', INK),
    },
    draw: (v) => {
      const [from, to] = [pointOf(v, '1'), pointOf(v, '2')];
      // The text belongs to the first end and runs away from the line. If that end is on the left,
      // the text finishes 4 to its left; once the ends are dragged past each other, it starts 4 to
      // the right instead. Equal x counts as left.
      const left = from[0] <= to[0];
      return [
        lines([[from, to]], 'main', v.color),
        letters(v.text, [from[0] + (left ? -4 : 4), from[1]], 12, {
          chem: v.chem,
          align: left ? 'end' : 'start',
          ink: v.color,
        }),
        endGrips(v),
      ];
    },
  }),
  piece('Bracket', {
    options: {
      length: length('Length', 120, 30, 500),
      side: choice('Turn', { '0': 'Down', '90': 'Left', '180': 'Up', '270': 'Right' }, '0'),
      ...labelled,
      text: field('Label', 'Label'),
    },
    draw: ({ length: l, side, text, chem }) => {
      const angle = Number(side);
      // The text's place is turned with the bracket but the text itself is not, so it stays level.
      // At 90 the point below the tip moves to the left, to x = -28.
      const at = turn([0, 28], angle);
      // Two strokes meet at the tip, 16 from the open side. A sideways bracket aligns the text so
      // that it runs away from the tip; otherwise it is centred.
      return [
        placed(
          lines([`${-l / 2},0 ${-l / 2},8,8 0,8,8 0,16`, `0,16 0,8,8 ${l / 2},8,8 ${l / 2},0`], 'main'),
          [0, 0],
          angle,
        ),
        letters(text, at, 12, { chem, align: side === '90' ? 'end' : side === '270' ? 'start' : 'middle' }),
      ];
    },
  }),
  piece('Hazard symbol', {
    options: {
      hazard: choice(
        'Hazard',
        Object.fromEntries(Object.entries(hazards).map(([key, [name]]) => [key, name])),
        'flammable',
      ),
    },
    // The chosen key comes from the same table, so the lookup finds its entry. Only the chosen
    // symbol's function runs, and it is drawn over the white diamond, whose ink and weight replace
    // those set by plate.
    draw: ({ hazard }) => [
      { ...plate('0,-66,2 66,0,2 0,66,2 -66,0,2', '#ffffff'), ink: '#d8231f', weight: 3 },
      placed(hazards[hazard][1](), [0, 2]),
    ],
  }),
];

export const medical = [
  piece('Stethoscope', {
    options: { color: color('Colour', '#3f6fae') },
    // The two ear tubes are mirror images through side and meet at (0, -28). The dark box hides
    // that meeting and the start of the coloured tube at y = -30, so it has to come after both.
    // The chest piece comes last for the same reason: its stem covers the tube's end at (50, 14).
    draw: ({ color }) => [
      curve('-26,-96 -32,-76 -22,-46 0,-30', 'main', '#7d8894'),
      [-1, 1].map((side) => [
        pipe(curved(`${side * 14},-104 ${side * 30},-92 ${side * 32},-66 ${side * 16},-40 0,-28`), 3.4, 'metal'),
        placed(smooth('-4,0 0,-6 4,0 0,4', 'dark'), [side * 13, -105], side * -70),
      ]),
      pipe(curved('0,-30 0,0 -8,40 10,74 44,70 52,36 50,14'), 6, color),
      box(-6, -34, 6, -24, 'dark', 3),
      placed(
        [box(-4, 0, 4, 12, 'metal', 1), box(-18, -8, 18, 0, 'metal', 4), box(-16, -11, 16, -8, '#eef2f4', 1)],
        [50, 4],
      ),
    ],
  }),
];
