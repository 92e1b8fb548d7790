/*
 * Defines glass and rubber tubes, crossings with a tap, and vessels built around tubes, as piece()
 * entries. A draw function takes the option values, and for some pieces a pose as well, and
 * returns walls, pipes and fills together with joints that mark where other pieces can connect.
 * Order in the returned list matters, since later parts lie over earlier ones: contents come
 * before the glass in front of them. Joints are computed from the same sizes as the tube ends, so
 * a change to an end has to reach both.
 */
import { curved, turn, type XY } from '../drawing/geometry';
import {
  arrow,
  box,
  clear,
  curve,
  disc,
  foot,
  grip,
  holds,
  joint,
  lines,
  marks,
  type Parts,
  pipe,
  placed,
  plate,
  smooth,
  times,
  turned,
  walls,
} from '../drawing/parts';
import { choice, color, graduated, label, labelled, leaning, length, piece, slider, toggle } from '../piece';
import { bentGrips, bentWay, freeEnds, freePoint, heading } from './ends';
import { bubbles, readingGrip } from './fittings';
import { BORE, cone, limb, PORT, running, stopper, tapOption, tubeOf, turningTap } from './glass';

/**
 * Sizes shared by the bent tubes. Width and height run between the centre lines of the two ends,
 * not across the outer glass.
 */
const bend = (width: number, height: number) => ({
  width: length('Width', width, 40, 300),
  height: length('Height', height, 40, 300),
  bore: length('Bore', PORT, 4, 30),
});
/** A handle that pulls the far end of a tube: resizing on the canvas does the same by the sliders. */
const corner = (at: XY) =>
  grip(at, ([x, y]) => ({ width: Math.abs(x) * 2, height: Math.abs(y) * 2 }), { reading: true });

/** A crossing of tubes with a tap in the middle, whose passage has as many ways as the crossing. */
const crossing = (ways: number[], tapAt: string): Parts => {
  // The key points away from the tap's own direction. If a limb lies there, it moves 45° aside: in
  // the three-way crossing, tap 0 gives 180, which is taken, so the key goes to 135. Tap 180 gives
  // 0, which is free, and the key stays.
  const below = (Number(tapAt) + 180) % 360;
  // Beside a tube, not as if it lay in it.
  const key = ways.includes(below) ? below + (below > 90 ? -45 : 45) : below;
  const limbs = ways.map((angle) => ({ angle, ...limb(0, 0, angle, 46, 'plain', 3.5) }));
  // The limbs stay where they are and only the passage in the plug turns. With ways 90, 180 and
  // 270, a tap at 90 has its passage at 180, 270 and 0, so the limb at 90 is shut off.
  return [
    limbs.map(({ out, back, joint }) => [walls([out, back], 'glass'), joint]),
    disc(0, 0, 12, '#eef5f9'),
    placed(
      [
        ways
          .map((angle) => lines([[[0, 0], turn([0, -11], angle)]], 'main', '#5fb4d6'))
          .map((line) => ({ ...line, weight: 2.4 })),
      ],
      [0, 0],
      Number(tapAt),
    ),
    placed(box(-3.5, -24, 3.5, -12, 'dark', 3), [0, 0], key),
  ];
};
/**
 * The keys are strings, which is why crossing turns its argument into a number before it
 * calculates or rotates.
 */
const tapAt = { tap: choice('Tap', { '0': '0°', '90': '90°', '180': '180°', '270': '270°' }, '0') };

export const tubes = [
  piece('Rubber Tube', {
    options: {
      ...freeEnds(180),
      ...freePoint('A', -30, 26),
      ...freePoint('B', 30, -26),
      color: color('Colour', '#d98b6a'),
    },
    draw: (v) => {
      // The two middle points are handles that shape the curve. Each joint takes its direction
      // from the nearest handle to the end, so it keeps facing outward along the tube while the
      // handles move.
      const [from, a, b, to] = bentWay(v);
      const way = curved([from, a, b, to]);
      return [
        pipe(way, 10, v.color),
        joint(...from, heading(a, from), PORT),
        joint(...to, heading(b, to), PORT),
        bentGrips(v, 'soft', 'connectable'),
      ];
    },
  }),
  piece('Capillary Tube', {
    kind: 'glass tube',
    options: { length: length('Length', 160, 40, 400), diameter: length('Bore', 3, 1, 12) },
    liquid: { amount: 0.4, meniscus: true },
    // The glass body is 3 wider than the bore on either side, and the bore is painted over it: a
    // bore of 3 makes a body 9 wide. The walls run down the right and up the left, going once
    // round the space that holds the liquid. The tube is centred, so the grip doubles its
    // distance: y = -80 means a length of 160.
    draw: ({ length: l, diameter: d }) => [
      box(-d / 2 - 3, -l / 2, d / 2 + 3, l / 2, 'glass'),
      holds(
        walls([`${d / 2},${-l / 2} ${d / 2},${l / 2}`, `${-d / 2},${l / 2} ${-d / 2},${-l / 2}`], '#ffffff', 'thin'),
      ),
      grip([0, -l / 2], ([, y]) => ({ length: -2 * y }), { free: { x: 0, y: 1 }, reading: true }),
    ],
  }),
  piece('Straight tube', {
    type: 'tube',
    kind: 'glass tube',
    options: { length: length('Length', 140, 30, 400), diameter: length('Bore', PORT, 4, 40) },
    // tubeOf gets just the right-hand wall. The joints face 0° at the top and 180° at the bottom,
    // out of the tube.
    draw: ({ length: l, diameter: d }) => [
      tubeOf(`${d / 2},${-l / 2} ${d / 2},${l / 2}`),
      joint(0, -l / 2, 0, d),
      joint(0, l / 2, 180, d),
      grip([0, -l / 2], ([, y]) => ({ length: -2 * y }), { free: { x: 0, y: 1 }, reading: true }),
    ],
  }),
  piece('Tube bend', {
    kind: 'bent tube',
    options: bend(80, 80),
    // The corner radius grows with the bore, so the inner wall keeps a curve of its own: a bore of
    // 10 bends at 18 along the centre line, which leaves 13 on the inside.
    draw: ({ width: w, height: h, bore }) => [
      pipe(`${-w / 2},${h / 2} ${-w / 2},${-h / 2},${8 + bore} ${w / 2},${-h / 2}`, bore, 'glass'),
      joint(-w / 2, h / 2, 180, bore),
      joint(w / 2, -h / 2, 90, bore),
      corner([w / 2, -h / 2]),
    ],
  }),
  piece('S-Bent Tube', {
    kind: 'bent tube',
    options: bend(100, 120),
    draw: ({ width: w, height: h, bore }) => [
      pipe(`${-w / 2},${-h / 2} 0,${-h / 2},${8 + bore} 0,${h / 2},${8 + bore} ${w / 2},${h / 2}`, bore, 'glass'),
      joint(-w / 2, -h / 2, 270, bore),
      joint(w / 2, h / 2, 90, bore),
      corner([w / 2, h / 2]),
    ],
  }),
  piece('U-Bent Tube', {
    kind: 'bent tube',
    options: { ...bend(60, 140), bore: length('Bore', 14, 4, 40) },
    // Both corners take half the width as their radius, so they meet in the middle and form a half
    // circle. At width 60 that is 30 each. A fixed radius would leave a flat bottom on wide tubes.
    draw: ({ width: w, height: h, bore }) => [
      pipe(
        `${-w / 2},${-h / 2} ${-w / 2},${h / 2},${w / 2} ${w / 2},${h / 2},${w / 2} ${w / 2},${-h / 2}`,
        bore,
        'glass',
      ),
      joint(-w / 2, -h / 2, 0, bore),
      joint(w / 2, -h / 2, 0, bore),
      corner([w / 2, -h / 2]),
    ],
  }),
  piece('Adapter Tube', {
    type: 'tube adapter',
    options: {
      length: length('Length', 90, 40, 200),
      diameter: length('Wide bore', BORE, 8, 50),
      bore: length('Narrow bore', PORT, 4, 40),
    },
    // The taper takes the middle 16% of the length, so at length 90 it runs from -7.2 to 7.2. The
    // wide end flares by 2 over its first 4 units. Each joint carries the bore of its own end.
    draw: ({ length: l, diameter, bore }) => [
      tubeOf(
        `${diameter / 2 + 2},${-l / 2} ${diameter / 2},${4 - l / 2} ${diameter / 2},${-l * 0.08},6 ${bore / 2},${l * 0.08},6 ${bore / 2},${l / 2}`,
      ),
      joint(0, -l / 2, 0, diameter),
      joint(0, l / 2, 180, bore),
    ],
  }),
  piece('3-Way Crossing', { kind: 'crossing', options: tapAt, draw: (v) => crossing([90, 180, 270], v.tap) }),
  piece('4-Way Crossing', { kind: 'crossing', options: tapAt, draw: (v) => crossing([0, 90, 180, 270], v.tap) }),
  piece('Dropping Funnel', {
    kind: 'funnel',
    options: { ...tapOption(), stopper: toggle('Stopper', true), ...graduated },
    liquid: { amount: 0.55, drains: true },
    // The origin is the lower joint, which goes into another vessel, and the thin stem reaches on
    // to y = 48 below it. While the pose is draining, the tap is shown fully open whatever the
    // option says. The stopper and the upper joint share the mouth at y = -216, so they have to
    // move together.
    draw: (v, pose) => [
      holds(
        walls(
          [
            '14,-216 12,-212 12,-196,5 24,-184,7 24,-86,12 4,-66,6 4,-40',
            '-4,-40 -4,-66,6 -24,-86,12 -24,-184,7 -12,-196,5 -12,-212 -14,-216',
          ],
          'glass',
        ),
        [0, 48],
      ),
      tubeOf(`4,-40 4,-14,4 ${cone(0)}`),
      tubeOf('2,-8 2,40 1,48'),
      running(pose.draining, 1.6, -8, 46),
      v.scale && marks([-24, -90], [-24, -176], 10, 11),
      turningTap(0, -46, pose.draining ? 1 : v.open),
      v.stopper && placed(stopper(12), [0, -216]),
      joint(0, -216, 0, BORE),
      { ...joint(0, 0, 180, BORE), plug: true },
    ],
  }),
  piece('Gas Wash Bottle', {
    options: { on: toggle('Bubbles', true), ...labelled },
    liquid: { amount: 0.45 },
    // The inlet dips to 12 above the floor, while the outlet starts high up at y = -100; the
    // difference sends gas through the liquid. Bubbles show only while the bottle leans by less
    // than 60. The bung comes before the pipes so that they lie over it.
    draw: ({ on, ...v }, pose) => [
      holds(turned('16,-130 14,-126 14,-116,4 28,-104,8 28,0,6 0,0', 'glass')),
      turned('0,-140 17,-140,2 13,-112 0,-112', 'rubber'),
      pipe('-46,-164 -6,-164,9 -6,-12', PORT - 1, '#eef5f9'),
      pipe('6,-100 6,-164,9 46,-164', PORT - 1, '#eef5f9'),
      on && leaning(pose) < 60 && bubbles(3, -10, 36, 5, 3.2, pose),
      label(v, [6, -76], 9),
      joint(-46, -164, 270, PORT),
      joint(46, -164, 90, PORT),
      foot(),
    ],
  }),
  piece('Drying tube', {
    options: { color: color('Filling', '#ffffff'), bent: toggle('Bent', false) },
    // The 28 beads fill seven columns of four: i / 4 picks the column and i % 4 the row, so bead
    // 27 lies at x = 7.6, y = 9. The side tube and its joint both depend on bent and must switch
    // together, or the joint would hang beside the glass.
    draw: ({ color, bent }) => [
      plate('-34,-12 16,-12,4 24,-4 24,4 16,12,4 -34,12', '#f4f8fa', 'none'),
      times(28, (i) => disc(-29 + Math.floor(i / 4) * 6.1, -9 + (i % 4) * 6, 2.9, color, undefined, 'thin')),
      lines(['-35,-12 -35,12'], 'main', '#c9b48a'),
      walls(['-60,-13 -52,-12 16,-12,8 28,-3.5,5 64,-3.5', '64,3.5 28,3.5,5 16,12,8 -52,12 -60,13'], 'glass'),
      placed(turned('0,-10 13.5,-10,2 10.5,8,2 0,8', 'rubber'), [-58, 0], 270),
      bent ? pipe('-68,0 -96,0,9 -96,40', PORT, 'glass') : pipe('-68,0 -92,0', PORT, 'glass'),
      bent ? joint(-96, 40, 180, PORT) : joint(-92, 0, 270, PORT),
      joint(64, 0, 90, PORT),
    ],
  }),
  piece('Osmosis Tube', {
    options: { level: slider('Level', 0.5, 0, 1, 0.01, '%'), color: color('Solution', '#e9a23b') },
    draw: ({ level, color }) => {
      // Level 0 stands at y = -48, just above the bulb's neck, and level 1 at -218, still 22 below
      // the open end; 0.5 gives -133. The reading grip spans the same two heights, so both have to
      // change together.
      const y = -48 - level * 170;
      return [
        plate(`-3.5,${y} 3.5,${y} 3.5,-46,8 30,-18,12 30,0 -30,0 -30,-18,12 -3.5,-46,8`, clear(color, 'aa'), 'none'),
        walls(['3.5,-240 3.5,-46,8 30,-18,12 30,0 33,3', '-33,3 -30,0 -30,-18,12 -3.5,-46,8 -3.5,-240'], 'glass'),
        lines([`-3.5,${y} 3.5,${y}`]),
        lines([curved('-31,1 0,5 31,1')], 'main', '#8a5a2b'),
        box(-33, -9, -29.5, -3, '#8a5a2b', 1, 'thin'),
        box(29.5, -9, 33, -3, '#8a5a2b', 1, 'thin'),
        readingGrip('level', level, 0, 1, [26, -48], [26, -218]),
      ];
    },
  }),
  piece('Dialysis Tube', {
    options: { full: slider('Fullness', 0.6, 0.1, 1, 0.05, '%'), color: color('Thread', '#c8372d') },
    liquid: { amount: 0.85 },
    draw: ({ full, color }) => {
      // Fullness changes only the girth: 0.1 gives a radius of 9.6, 0.6 gives 17.6 and 1 gives 24.
      // The tied ends stay at ±74, so the knots and threads need no adjusting.
      const r = 8 + full * 16;
      return [
        holds(
          smooth(
            `0,-74,0 ${r * 0.8},-56 ${r},-20 ${r},24 ${r * 0.8},58 0,74,0 ${-r * 0.8},58 ${-r},24 ${-r},-20 ${-r * 0.8},-56`,
            '#f3ead799',
          ),
        ),
        [-1, 1].map((end) => [
          plate(`0,${end * 72} 8,${end * 92} 2,${end * 88} -3,${end * 93} -8,${end * 90}`, '#f3ead7'),
          lines([`-5,${end * 73} 5,${end * 73}`, `-5,${end * 76} 5,${end * 76}`], 'main', color),
        ]),
        curve('3,-75 14,-84 12,-98 24,-108', 'main', color),
      ];
    },
  }),
  piece('Venturi Tube', {
    options: { flow: slider('Flow', 0.5, 0, 1, 0.05, '%') },
    // Water stands equally high in the three side tubes at rest and drops with the flow, most of
    // all over the narrow part: 46, 29 and 43 at flow 0.5. The middle column starts at -8 instead
    // of -20 because the wall is lower there. The upper wall is split into four ways to leave the
    // side tubes open. The arrows lengthen with the flow, the middle one being the longest, and
    // vanish at 0.
    draw: ({ flow }) => [
      plate(
        '-110,-20 -46,-20,10 -14,-8,10 14,-8,10 46,-20,10 110,-20 110,20 46,20,10 14,8,10 -14,8,10 -46,20,10 -110,20',
        'water',
        'none',
      ),
      [
        [-78, 46],
        [0, 46 - flow * 34],
        [78, 46 - flow * 6],
      ].map(([x, h]) => [
        box(x - 4, -18 - h, x + 4, x ? -20 : -8, 'water', 0, 'none'),
        lines([`${x - 4},${-18 - h} ${x + 4},${-18 - h}`]),
      ]),
      walls(
        [
          '-110,-20 -82,-20 -82,-84',
          '-74,-84 -74,-20 -46,-20,10 -14,-8,10 -4,-8 -4,-84',
          '4,-84 4,-8 14,-8,10 46,-20,10 74,-20 74,-84',
          '82,-84 82,-20 110,-20',
          '110,20 46,20,10 14,8,10 -14,8,10 -46,20,10 -110,20',
        ],
        'glass',
      ),
      flow > 0 && [
        arrow(`-100,0 ${-100 + 14 + flow * 26},0`, '#2f74b5'),
        arrow(`${-10 - flow * 14},0 ${12 + flow * 16},0`, '#2f74b5'),
        arrow(`70,0 ${84 + flow * 20},0`, '#2f74b5'),
      ],
    ],
  }),
];
