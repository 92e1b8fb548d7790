/*
 * Draws stands, clamps, small metal tools and ceramic ware, gathered in two exported lists of
 * pieces. A piece pairs its options with a draw function that turns their present values into
 * parts about its own 0, 0, listed from back to front; y grows downwards, so what stands on the
 * bench has negative heights. The clamps share one rule: their origin lies on the rod, whatever
 * their reach, so a stand can place them by height alone. Companions place a second piece in
 * coordinates that fit the first one's drawing, so their numbers must follow it when it changes.
 */
import { arc, curved, each, path, type XY } from '../drawing/geometry';
import {
  bar,
  box,
  clamped,
  curve,
  dashed,
  disc,
  foot,
  grip,
  holds,
  lines,
  mirrored,
  type Parts,
  pipe,
  placed,
  plate,
  rod,
  smooth,
  times,
  top,
  turned,
} from '../drawing/parts';
import { color, label, labelled, length, piece, slider, toggle } from '../piece';
import { flame, readingGrip } from './fittings';

/**
 * Distance from the rod to the middle of what is held. A clamp chooses only the starting value,
 * and the range of 50 to 260 is common to those that use this.
 */
const reach = (value: number) => ({ length: length('Reach', value, 50, 260) });
/**
 * A fraction, not a distance: each clamp turns it into its own gap. At 0.4 the retort clamp gets
 * 3.5 + 0.4 * 14 = 9.1 on each side of its middle, the burette holder 5 + 0.4 * 8 = 8.2.
 */
const jaw = { open: slider('Jaw', 0.4, 0, 1, 0.05, '%') };

/** What a clamp holds at 0, 0 is `back` away from its rod: there its own origin lies, so that it stays on the rod. */
const onRod = (back: number, parts: Parts): Parts => placed(parts, [back, 0]);

/** A boss that clamps to a rod: the rod runs up and down through its middle. */
export const boss = (x = 0): Parts => [
  box(x - 10, -12, x + 12, 12, 'dark', 3),
  box(x - 20, -4, x - 10, 4, 'metal', 1),
  box(x - 26, -7, x - 20, 7, 'metal', 2),
  clamped(x, 0),
];

/** Two jaws with a lining of cork, their middle at 0, 0, opening sideways. */
const jaws = (open: number, back: number): Parts => {
  // Half the opening, measured from the middle line: 3.5 when shut, 17.5 when fully open.
  const gap = 3.5 + open * 14;
  const half: Parts = [
    // An arm that stays on the knuckle however far the jaw stands out.
    plate(
      `${-back},${-Math.min(gap, 5) - 1} -14,${-gap - 5},4 14,${-gap - 5},3 18,${-gap},2 14,${-gap + 2} -12,${-gap + 2} ${-back},${-Math.min(gap, 5) + 3}`,
      'metal',
    ),
    box(-10, -gap - 1, 14, -gap + 2.5, 'wood', 1, 'thin'),
  ];
  // Mirroring swaps left and right, and the half turn swaps both directions, so together they flip
  // the upper jaw into the lower one with its arm still on the knuckle's side.
  return [half, placed(mirrored(half), [0, 0], 180)];
};
/**
 * The two points are where the upper jaw's edge lies at 0 and at 1, y = -3.5 and y = -17.5. They
 * repeat the range of `gap` in `jaws`, so change both together or the handle leaves the jaw.
 */
const jawGrip = (open: number) => readingGrip('open', open, 0, 1, [8, -3.5], [8, -17.5]);

export const metallic = [
  piece('Test Tube Rack', {
    options: { holes: slider('Holes', 6, 2, 12) },
    // Half the width. Six holes give 115, so the posts begin at 105, just beyond the outermost
    // holes, which end at 90 + 14 = 104.
    draw: ({ holes }) => {
      const w = holes * 19 + 1;
      return [
        box(-w, -12, w, 0, 'wood', 1),
        box(-w, -110, 10 - w, 0, 'wood', 1),
        box(w - 10, -110, w, 0, 'wood', 1),
        box(-w, -92, w, -82, 'wood', 1),
        times(holes, (i) => {
          // Spreads the holes evenly about 0, 36 apart: six of them lie at -90, -54, -18, 18, 54
          // and 90. The companions use the same formula to find their holes.
          const x = (i - (holes - 1) / 2) * 36;
          return [
            box(x - 14, -92, x + 14, -82, '#fbf3e6', 0, 'thin'),
            plate(path(arc(x, -12, 9, 90, 270, 4)), '#fbf3e6', 'thin'),
          ];
        }),
        foot(),
      ];
    },
    companions: [0, 1, 2].map((i) => ({
      label: ['Add first test tube', 'Add second test tube', 'Add third test tube'][i],
      type: 'test tube',
      // The rack's own coordinates times its size, since the tube is placed outside the scaled
      // drawing. With six holes at size 1 the first tube goes to -90, -8.
      place: ({ holes, size }: { holes: number; size: number }) => ({
        at: [(i - (holes - 1) / 2) * 36 * size, -8 * size] as const,
      }),
    })),
  }),
  piece('Retort stand', {
    options: { width: length('Base', 200, 120, 320), height: length('Rod', 470, 200, 700) },
    // The rod, not the middle of the base, is at x = 0: the base runs from -45 to w - 45, hence
    // the shifted foot. The grip on the rod's tip moves only up and down and turns a y above the
    // bench into a positive height.
    draw: ({ width: w, height: h }) => [
      box(-5, -h, 5, -12, 'metal', 3),
      plate(`-45,0,2 -45,-14,4 ${w - 45},-14,4 ${w - 45},0,2`, 'dark'),
      box(-9, -20, 9, -14, 'dark', 1),
      rod(0, -h / 2, h - 30),
      top(w / 2, -14, w - 70),
      foot(w / 2 - 45, 0),
      grip([0, -h], ([, y]) => ({ height: -y }), { free: { x: 0, y: 1 }, reading: true }),
    ],
    companions: [
      {
        label: 'Add clamp',
        type: 'clamp',
        // x is 0 because a clamp's origin lies on its rod. With a rod of 470 the clamp sits 329
        // above the bench and the ring below it at 211.5, so the two bosses don't meet.
        place: ({ height }) => ({ at: [0, -height * 0.7], with: { length: 110 } }),
      },
      {
        label: 'Add ring',
        type: 'retort ring',
        place: ({ height }) => ({ at: [0, -height * 0.45], with: { length: 90 } }),
      },
    ],
  }),
  piece('Retort clamp', {
    type: 'clamp',
    kind: 'clamp',
    options: { ...reach(130), ...jaw },
    // Everything here is laid out with the held object at 0, 0 and the boss at -back; `onRod` then
    // shifts the whole by `back`, which brings the boss to 0. The arm runs in under the knuckle,
    // so no gap shows between them.
    draw: ({ length: back, open }) =>
      onRod(back, [
        box(-back - 2, -3.5, -26, 3.5, 'metal', 1),
        placed(boss(), [-back, 0]),
        box(-36, -8, -24, 8, 'metal', 2),
        jaws(open, 28),
        jawGrip(open),
      ]),
  }),
  piece('Retort clamp (Front view)', {
    type: 'clamp front',
    kind: 'clamp',
    options: reach(70),
    draw: ({ length: back }) =>
      onRod(back, [
        box(-back, -3.5, -18, 3.5, 'metal', 1),
        placed(boss(), [-back, 0]),
        box(-20, -8, 20, 8, 'metal', 3),
        box(-16, -5, 16, 5, 'wood', 2, 'thin'),
        disc(0, 0, 2.5, 'dark', undefined, 'thin'),
      ]),
  }),
  piece('Retort Ring', {
    kind: 'clamp',
    options: { ...reach(100), diameter: length('Ring', 80, 40, 160) },
    draw: ({ length: back, diameter }) => {
      // Keeps the ring's edge at least 25 from the rod, clear of the boss, which reaches out 12.
      // With a reach of 50 a ring of 160 is drawn with a radius of 25 instead of 80.
      const r = Math.min(diameter / 2, back - 25);
      return onRod(back, [
        box(-back, -3, -r, 3, 'metal', 1),
        placed(boss(), [-back, 0]),
        box(-r, -3, r, 3, 'metal', 3),
        top(0, -3, 2 * r),
      ]);
    },
  }),
  piece('Burette Holder', {
    kind: 'clamp',
    options: { ...reach(90), ...jaw },
    draw: ({ length: back, open }) => {
      // From the middle to each rubber pad, 5 to 13. The pads are 4 thick, so the grip's x of 7 to
      // 15 follows the middle of the upper right one.
      const gap = 5 + open * 8;
      return onRod(back, [
        box(-back, -4, -16, 4, 'ceramic', 1),
        placed(boss(), [-back, 0]),
        [-1, 1].map((end) => box(-16, end * 26 - 3, 16, end * 26 + 3, 'ceramic', 3)),
        plate('-22,-30,4 -14,-30,3 -14,30,3 -22,30,4', 'ceramic'),
        [-1, 1].map((end) => [
          box(-gap - 4, end * 26 - 7, -gap, end * 26 + 7, 'rubber', 1.5),
          box(gap, end * 26 - 7, gap + 4, end * 26 + 7, 'rubber', 1.5),
        ]),
        readingGrip('open', open, 0, 1, [7, -26], [15, -26]),
      ]);
    },
  }),
  piece('Burette Clamp', {
    kind: 'clamp',
    options: { ...reach(76), ...jaw },
    // Without `onRod`, since the rod already runs through 0, 0 and the arms reach out to both
    // sides. Only the outer pads move: the inner ones end at back - 4, the outer ones start at
    // back + 4 + open * 6, so the opening grows from 8 to 14.
    draw: ({ length: back, open }) => {
      // One arm on each side of the rod, for two burettes.
      const arm: Parts = [
        plate(
          `8,-6 ${back - 22},-6,3 ${back - 12},-24,4 ${back - 4},-24 ${back - 4},-18 ${back - 8},-4 ${back - 8},4 ${back - 4},18 ${back - 4},24 ${back - 12},24,4 ${back - 22},6,3 8,6`,
          'metal',
        ),
        [-1, 1].map((end) => [
          box(back - 8, end * 20 - 5, back - 4, end * 20 + 5, 'rubber', 1.5),
          box(back + 4 + open * 6, end * 20 - 5, back + 8 + open * 6, end * 20 + 5, 'rubber', 1.5),
          lines([`${back - 4},${end * 20} ${back + 4 + open * 6},${end * 20}`], 'main'),
        ]),
      ];
      // One option moves both arms, because the left one is the mirror image; the handle sits on
      // the right arm only.
      return [
        arm,
        mirrored(arm),
        box(-11, -14, 11, 14, 'dark', 3),
        box(-4, 14, 4, 24, 'metal', 1),
        box(-7, 24, 7, 30, 'metal', 2),
        clamped(0, 0),
        readingGrip('open', open, 0, 1, [back + 6, -20], [back + 12, -20]),
      ];
    },
  }),
  piece('Spatula', {
    options: { color: color('Heap colour', '#3f8fd0'), heap: toggle('Heap', true) },
    // The heap comes first so that the blade covers its lower edge.
    draw: ({ color, heap }) => [
      heap && smooth('-92,-3,0 -82,-10 -72,-14 -62,-11 -52,-3,0', color),
      plate(
        path(
          curved('-98,-5 -96,0 -76,4 -50,2 -34,-1'),
          '64,-1 96,-5,2 96,3,2 64,2 -34,2',
          curved('-50,5 -76,7 -98,2 -101,-4'),
        ),
        'metal',
      ),
    ],
  }),
  piece('Tripod', {
    options: {
      width: length('Width', 130, 70, 240),
      height: length('Height', 200, 90, 320),
      third: toggle('Third leg', true),
    },
    // The third leg is drawn first, behind the others, and can be left out: the Bunsen burner does
    // so when it adds a tripod over itself. The gauze goes 4 above the ring because its mesh hangs
    // 4 below its own origin.
    draw: ({ width: w, height: h, third }) => [
      third && box(-2.5, 3 - h, 2.5, 0, 'dark'),
      [-1, 1].map((side) => bar(`${side * (w / 2 - 16)},${3 - h} ${side * (w / 2 - 3)},0`, 5.5, 'metal')),
      box(-w / 2 + 6, -h, w / 2 - 6, -h + 6, 'metal', 2),
      top(0, -h, w - 12),
      foot(),
    ],
    companions: [
      { label: 'Add wire gauze', type: 'wire gauze', place: ({ height }) => ({ at: [0, -height - 4] }) },
      {
        label: 'Add bunsen burner',
        type: 'bunsen',
        // A burner of full size needs 200: 140 up to its mouth and 60 of blue flame. It shrinks
        // until the tip stays 10 below the ring, so a tripod of 200 gives 0.95, and from 210
        // upwards it keeps its full size.
        place: ({ height }) => ({ at: [0, 0], with: { size: Math.min(1, (height - 10) / 200) } }),
      },
    ],
  }),
  piece('Nichrome Loop', {
    options: { length: length('Length', 160, 110, 280), color: color('Handle', '#8a5a2b') },
    // The handle begins at -84 and the loop ends at l - 84, so `length` is the whole tool; only
    // the wire between them stretches.
    draw: ({ length: l, color }) => [
      lines([`-14,0 ${l - 94},0`], 'main', '#8d6f5a'),
      { ...disc(l - 89, 0, 5, 'ink'), ink: '#8d6f5a' },
      box(-84, -4, -14, 4, color, 4),
      box(-18, -3, -8, 3, 'metal', 1),
    ],
  }),
  piece('Combustion spoon', {
    options: { color: color('Substance', '#e8d54a'), on: toggle('Burning') },
    draw: ({ color, on }, pose) => [
      on && flame(0, -7, 34, 'yellow', pose, 18),
      smooth('-10,-6,0 -5,-11 2,-10 10,-6,0', color, 'thin'),
      plate(path('-13,-7 13,-7', arc(0, -7, 12, 90, 270, 12)), 'metal'),
      pipe('12,-7 17,-7,3 17,-180,8 30,-180', 2.6, 'metal'),
      box(2, -128, 32, -125, 'metal', 1),
    ],
  }),
  piece('Steel Wool', {
    options: { on: toggle('Glowing') },
    draw: ({ on }) => [
      smooth('-38,2 -34,-14 -18,-22 0,-18 16,-24 34,-14 40,4 30,18 12,22 -8,18 -26,20', on ? '#f0a24a' : '#b9c2c9'),
      times(21, (i) => {
        // Seven columns in three rows. The turn of i * 71 degrees gives each strand another
        // direction without chance, so the wool looks the same at every redraw: strand 8 lies at
        // -18, -2.5, turned by 568.
        const at: XY = [-27 + (i % 7) * 9, -11 + Math.floor(i / 7) * 8.5];
        return placed(curve('-10,2 -6,-6 2,-6 6,2 0,6 -6,1 2,-3 11,4', 'thin', on ? '#a03015' : '#5d6872'), at, i * 71);
      }),
    ],
  }),
  piece('Hoffman Clamp', {
    options: { gap: slider('Opening', 0.6, 0, 1, 0.05, '%') },
    draw: ({ gap }) => {
      // Upper edge of the moving bar, which hangs on the screw: 14 when closed, where the bar's
      // lower edge at 19 almost meets the frame at 20, and -2 when open. The screw, its thread and
      // its wings are all drawn from it.
      const y = 14 - gap * 16;
      return [
        box(-2, y - 46, 2, y, 'metal'),
        lines(each(9, (i) => `-2,${y - 40 + i * 4} 2,${y - 38 + i * 4}`)),
        plate(
          `-3,${y - 46} -16,${y - 52},5 -16,${y - 60},5 0,${y - 54} 16,${y - 60},5 16,${y - 52},5 3,${y - 46}`,
          'metal',
        ),
        { ...plate('-24,-20 24,-20 24,26 -24,26', 'ink') },
        plate('-26,-22,2 26,-22,2 26,26,2 -26,26,2 -26,20 20,20 20,-16 -20,-16 -20,20 -26,20', 'metal'),
        box(-18, y, 18, y + 5, 'metal', 1),
        readingGrip('gap', gap, 0, 1, [0, -42], [0, -58]),
      ];
    },
  }),
];

const wells = (count: number, r: number) => {
  // Aims at a tile wider than it is high. For 12 wells the root of 18 rounds up to 5, which leaves
  // a remainder, so 4 columns are taken. For 7 none of the three tries divides evenly, and it
  // stays at 4 with a last row of 3.
  const about = Math.ceil(Math.sqrt(count * 1.5));
  // Full rows, where the number allows them.
  const columns = [about, about - 1, about + 1].find((each) => count % each === 0) ?? about;
  return each(
    count,
    (i): XY => [
      ((i % columns) - (columns - 1) / 2) * r * 2.7,
      (Math.floor(i / columns) - (Math.ceil(count / columns) - 1) / 2) * r * 2.7,
    ],
  );
};

export const ceramic = [
  piece('Mortar', {
    draw: () => [
      plate(
        path(
          '-58,-60 50,-60',
          curved('50,-60 46,-34 28,-12 22,-7'),
          '30,0,2 -30,0,2 -22,-7',
          curved('-22,-7 -28,-12 -44,-32 -49,-50 -58,-60'),
        ),
        'ceramic',
      ),
      dashed(lines([curved('-42,-60 -36,-34 -14,-18 0,-16 14,-18 36,-34 42,-60')])),
      foot(),
    ],
    companions: [
      { label: 'Add pestle', type: 'pestle', place: ({ size }) => ({ at: [4 * size, -16 * size], angle: 28 }) },
    ],
  }),
  piece('Pestle', {
    // Its rounded lower end is at 0, 0, so the mortar can set that point on the floor of its
    // hollow, at -16, and lean the pestle about it.
    draw: () =>
      smooth('0,0 12,-4 15,-14 10,-26 6,-40 6,-84 8,-98 0,-104 -8,-98 -6,-84 -6,-40 -10,-26 -15,-14 -12,-4', 'ceramic'),
  }),
  piece('Beehive stand', {
    draw: () => [
      plate(path('-38,0', '-38,0 -38,-36,30 38,-36,30 38,0'), '#d9a27c'),
      box(-8, -36, 8, -32, '#8a5a3c', 0, 'thin'),
      plate(path('16,0', arc(27, 0, 7, 270, 450)), '#8a5a3c', 'thin'),
      top(0, -36, 40),
      foot(),
    ],
    companions: [
      { label: 'Add gas jar', type: 'gas jar', place: ({ size }) => ({ at: [0, -36 * size - 200], angle: 180 }) },
    ],
  }),
  piece('Spotting Tile', {
    options: {
      wells: slider('Wells', 12, 2, 24),
      filled: slider('Filled', 3, 0, 24),
      color: color('Drops', '#3f5fa8'),
    },
    draw: ({ wells: count, filled, color }) => {
      const spots = wells(count, 8);
      // The outermost centre plus 15 on each side, so the tile grows with its wells: 12 of them
      // reach 32.4 and 21.6, which gives 47.4 by 36.6. `filled` may exceed the number of wells;
      // then all of them get a drop.
      const [w, h] = [Math.max(...spots.map(([x]) => x)) + 15, Math.max(...spots.map(([, y]) => y)) + 15];
      return [
        box(-w, -h, w, h, 'ceramic', 4),
        spots.map(([x, y], i) => [
          disc(x, y, 8, '#eef2f4', undefined, 'thin'),
          i < filled && disc(x, y + 0.5, 5.5, color, undefined, 'thin'),
        ]),
      ];
    },
  }),
  piece('Bench Mat (Tile)', {
    type: 'bench mat',
    options: { length: length('Width', 180, 80, 300) },
    // The specks come from the index alone, so they don't move between redraws. Their heights step
    // through four values from -2.2 to -5.2, inside the mat's 7.
    draw: ({ length: l }) => [
      box(-l / 2, -7, l / 2, 0, '#e3d9c6', 1),
      times(Math.floor(l / 9), (i) =>
        disc(-l / 2 + 6 + i * 9, -2.2 - ((i * 5) % 4), 0.6, '#a39a86', undefined, 'none'),
      ),
      top(0, -7, l),
      foot(),
    ],
  }),
  piece('Crucible', {
    options: { ...labelled },
    liquid: { amount: 0 },
    draw: (v) => [
      holds(turned(path('21,-38', curved('21,-38 20,-24 14,-6 10,0'), '0,0'), 'ceramic')),
      label(v, [0, -20], 8),
      foot(),
    ],
    companions: [
      { label: 'Add crucible cover', type: 'crucible cover', place: ({ size }) => ({ at: [0, -38 * size] }) },
    ],
  }),
  piece('Crucible Cover', {
    options: { length: length('Width', 46, 24, 90) },
    draw: ({ length: l }) => [
      plate(
        path(
          `${-l / 2},0 ${-l / 2},-3,1.5`,
          curved(`${-l / 2 + 2},-4 ${-l / 4},-7 0,-8 ${l / 4},-7 ${l / 2 - 2},-4`),
          `${l / 2},-3,1.5 ${l / 2},0`,
        ),
        'ceramic',
      ),
      lines(['-4,-8 -4,-14,3 4,-14,3 4,-8'], 'main'),
    ],
  }),
];
