/*
 * Lists lab equipment as `piece` entries, from dishes and tubes to a microscope and a potometer.
 * The keys of an entry's `options` come back as the values its `draw` reads, and `draw` returns
 * nested parts in painting order, so a later part covers an earlier one. A part that is switched
 * off leaves `false` in the list. The drawings keep no state: scattered things get their places
 * from `chance` and their index, so the same values give the same picture. Where a reading can be
 * dragged, `readingGrip` is given the option's own key.
 */
import { arc, curved, each, path, rounded } from '../drawing/geometry';
import {
  box,
  clear,
  curve,
  disc,
  foot,
  holds,
  lines,
  marks,
  mirrored,
  named,
  neck,
  type Parts,
  pipe,
  placed,
  plate,
  sealed,
  smooth,
  times,
  turned,
  walls,
} from '../drawing/parts';
import { color, graduated, label, labelled, piece, slider, toggle } from '../piece';
import { chance, readingGrip } from './fittings';
import { PORT, tap, tapOption } from './glass';

const names = { names: toggle('Part names') };

export const equipment = [
  piece('Petri dish', {
    kind: 'dish',
    options: { lid: toggle('Lid', true), ...labelled },
    liquid: { amount: 0.4 },
    // The lid is 3 wider than the dish on both sides and reaches down past its rim, from -17 to -6
    // where the rim is at -14. The label sits above both, so it stays clear with or without the
    // lid.
    draw: (v) => [
      sealed(holds(walls(['-43,-14 -43,0,2 43,0,2 43,-14'], 'glass')), v.lid),
      v.lid && walls(['-46,-6 -46,-17,2 46,-17,2 46,-6'], 'glass'),
      label(v, [0, -24], 8),
      foot(),
    ],
  }),
  piece('Petri Dish (Top view)', {
    type: 'petri top',
    options: {
      colonies: slider('Colonies', 9, 0, 40),
      color: color('Colony colour', '#e8d9a0'),
      agar: color('Agar', '#f2e3c0'),
    },
    draw: ({ colonies, color, agar }) => [
      disc(0, 0, 46, 'glass'),
      disc(0, 0, 42, agar, undefined, 'thin'),
      times(colonies, (i) => {
        // The square root spreads the colonies by area instead of crowding them in the middle.
        // Colony 0 has chance 0.0625, root 0.25, and so lies 13.25 from the centre. With this salt
        // the chances repeat after 16 colonies, but by then the angle has moved on by 40 degrees,
        // so no two coincide.
        const [x, y] = arc(0, 0, 6 + 29 * Math.sqrt(chance(i, 1)), i * 137.5, 0)[0];
        // The same chance sets size and distance, so outer colonies are larger. At the very most a
        // colony reaches 35 + 5 = 40, inside the agar's 42.
        return disc(x, y, 2 + chance(i, 1) * 3, color, undefined, 'thin');
      }),
    ],
  }),
  piece('Choice Chamber', {
    options: {
      left: color('Left half', '#ffffff'),
      right: color('Right half', '#7d8894'),
      animals: slider('Woodlice', 6, 0, 20),
    },
    // The dividing wall stops 12 short of the centre on both sides. That leaves the gap through
    // which the two halves join.
    draw: ({ left, right, animals }) => [
      disc(0, 0, 62, 'glass'),
      plate(arc(0, 0, 57, 180, 360), left, 'thin'),
      plate(arc(0, 0, 57, 0, 180), right, 'thin'),
      lines(['0,-57 0,-12', '0,12 0,57'], 'main'),
      disc(0, 0, 7, 'ink', undefined, 'thin'),
      times(animals, (i) => {
        // Every third animal, starting with the first, goes to the left half and the others to the
        // right: 6 animals give 2 and 4. They keep within 22 of a point 28 off the centre, so they
        // stay inside the floor's radius of 57.
        const at = arc(i % 3 ? 28 : -28, 0, 22 * Math.sqrt(chance(i, 1)), i * 137.5, 0)[0];
        return placed(
          [disc(0, 0, 3, '#5d6872', 5, 'thin'), lines(['-3,-2 3,-2', '-3,1 3,1', '-1,-5 -3,-8', '1,-5 3,-8'])],
          at,
          i * 77,
        );
      }),
    ],
  }),
  piece('Centrifuge tube', {
    kind: 'tube',
    options: { cap: toggle('Cap', true), color: color('Cap colour', '#3f6fae'), ...graduated, ...labelled },
    liquid: { amount: 0.4 },
    // Only the right half of the outline is given; `turned` makes the other side. The neck is 28
    // wide, twice the rim's 14, and is there only while the cap is off. The seven ridges of the
    // cap run from -12 to 12, 4 apart.
    draw: (v) => [
      sealed(holds(turned('14,-116 14,-34,3 3,0,3 0,0', 'glass')), v.cap),
      v.scale && marks([-14, -40], [-14, -100], 10, 8),
      label(v, [3, -66], 8),
      v.cap
        ? [box(-17, -126, 17, -108, v.color, 2), lines(each(7, (i) => `${-12 + i * 4},-122 ${-12 + i * 4},-112`))]
        : neck(0, -116, 28),
    ],
  }),
  piece('Eppendorf Tube', {
    kind: 'tube',
    options: { closed: toggle('Lid closed'), ...graduated, ...labelled },
    liquid: { amount: 0.4 },
    // The open lid is drawn with its hinge at 0,0 and then turned by 231 degrees, so it swings
    // about the hinge, not about its middle. The label moves with the state: above the lid when
    // closed, on the body when open.
    draw: (v) => [
      sealed(holds(turned('9.4,-50 8,-47 8,-25,4 3,0,3 0,0', '#f4f7f9aa')), v.closed),
      box(-10, -52, 10, -48.5, '#eef2f4', 1),
      v.scale && marks([-7, -18], [-8, -42], 5, 5),
      v.closed
        ? [box(-10, -56, 12, -52, '#eef2f4', 1.5), label(v, [0, -61], 6)]
        : [
            lines(['-10,-50.5 -13,-53,2 -12.5,-57'], 'main'),
            placed([box(0, -2.6, 20, 1.6, '#eef2f4', 1.5), box(3, 1.6, 16, 6.4, '#eef2f4', 1)], [-12, -56], 231),
            label(v, [0, -34], 5.5),
          ],
    ],
  }),
  piece('Microscope', {
    options: { on: toggle('Light', true), ...names },
    // The parts stack by matching numbers: the slide lies on the stage at -92, and the upright
    // objective ends at -140 + 42 = -98, just 3 above the slide's top. The lens turret and the
    // eyepiece tube are drawn round their own origins and then placed. The name pointers are fixed
    // points on the finished drawing, so a part that moves needs its pointer moved by hand.
    draw: ({ on, names }) => [
      plate('-70,0,4 -70,-14,6 -10,-24,6 70,-24,8 78,0,4', '#3f4a55'),
      plate(
        '34,-22 46,-22 70,-70,20 70,-140,40 44,-206,10 18,-206,6 18,-184,4 34,-178,10 50,-132,26 48,-84,10 30,-60,4',
        '#dfe6ea',
      ),
      on && plate('-18,-36 -6,-36 0,-84 -24,-84', '#ffe27a99', 'none'),
      box(-26, -38, 2, -22, '#5d6872', 3),
      disc(-12, -38, 10, on ? '#ffe27a' : '#c3ccd4', 3, 'thin'),
      box(-54, -92, 52, -84, '#3f4a55', 2),
      box(-34, -95, 10, -92, '#cfe6f1', 0, 'thin'),
      box(-20, -84, -4, -76, 'dark', 1),
      disc(60, -96, 11, 'dark'),
      disc(60, -96, 6, 'metal', undefined, 'thin'),
      placed(
        [
          placed(box(-5, 0, 5, 20, 'metal', 1), [0, 0], 42),
          box(-6, 0, 6, 36, 'metal', 1),
          box(-4, 36, 4, 42, 'dark', 1),
          plate(path(arc(0, 0, 18, 270, 450, 10)), '#5d6872'),
          box(-16, -2, 16, 3, '#5d6872', 2),
        ],
        [-12, -140],
      ),
      plate('-26,-150 2,-150 2,-204 -26,-204', '#dfe6ea'),
      placed(
        [box(-11, -66, 11, 0, '#dfe6ea', 2), box(-9, -84, 9, -66, '#3f4a55', 2), box(-12, -90, 12, -84, '#3f4a55', 2)],
        [-10, -198],
        -26,
      ),
      plate('-30,-208,4 22,-208,4 22,-182,4 -30,-182,4', '#c3ccd4'),
      names && [
        named('eyepiece', [-50, -268], [-84, -268], 10),
        named('objective lens', [-18, -112], [-84, -122], 10),
        named('stage', [-52, -88], [-84, -88], 10),
        named('light source', [-26, -30], [-84, -40], 10),
        named('arm', [68, -150], [96, -160], 10),
        named('focus knob', [71, -96], [96, -96], 10),
      ],
      foot(),
    ],
  }),
  piece('Microscope slide', {
    options: {
      specimen: color('Specimen colour', '#b9d98a'),
      on: toggle('Specimen', true),
      cover: toggle('Cover slip', true),
      ...labelled,
    },
    // The cover slip comes after the specimen and is half transparent, so the specimen shows
    // through it. The label is centred on the paper strip, which runs from -76 to -48.
    draw: (v) => [
      box(-76, -25, 76, 25, 'glass', 1),
      box(-76, -25, -48, 25, 'paper', 1, 'thin'),
      label(v, [-62, 0], 7),
      v.on && smooth('-4,-10 14,-13 26,-4 24,9 8,13 -6,8 -10,-2', v.specimen, 'thin'),
      v.cover && box(-14, -19, 30, 19, '#e6f1f688', 0, 'thin'),
    ],
  }),
  piece('Hand lens (magnifying glass)', {
    type: 'hand lens',
    draw: () => [
      box(-6, 38, 6, 108, 'wood', 5),
      box(-4, 30, 4, 42, 'metal', 1),
      disc(0, 0, 36, 'metal'),
      disc(0, 0, 30, '#e6f1f6'),
      curve('-20,-6 -16,-16 -6,-21', 'main', '#ffffff'),
    ],
  }),
  piece('Scalpel', {
    draw: () => [
      plate(path('-92,4', curved('-92,4 -80,-6 -62,-9 -44,-7'), '-40,-6 -40,4 -60,4'), '#eef2f4'),
      plate('-44,-5 -30,-6,3 60,-5,4 86,-3,3 86,4,3 60,5,4 -30,5,3 -44,4', 'metal'),
      lines(each(9, (i) => `${-22 + i * 5},-3.5 ${-22 + i * 5},3`)),
    ],
  }),
  piece('Forceps (tweezers)', {
    type: 'forceps',
    options: { open: slider('Opening', 0.6, 0, 1, 0.05, '%') },
    draw: ({ open }) => {
      // Half of this is the height of the tip above the axis. At 0.6 the gap is 8.7 and the tip
      // lies at -4.35. The handle's track below runs from -0.7 to -6.7 to stay on that tip, so a
      // change to these numbers must be made there too.
      const gap = 1.5 + open * 12;
      const arm = plate(
        path(
          curved(`-74,0 -30,${-4 - gap * 0.8} 30,${-2 - gap * 0.8} 76,${-gap * 0.5}`),
          curved(`76,${-gap * 0.5 + 1.5} 30,${2.4 - gap * 0.8} -30,${0.4 - gap * 0.8} -74,3`),
        ),
        'metal',
      );
      // Mirroring left to right and then turning by half a circle comes to a flip across the long
      // axis: the tip at 76,-4.35 lands at 76,4.35. Both arms therefore meet at the same end,
      // under the block at the left.
      const other = placed(mirrored(arm), [0, 0], 180);
      return [
        arm,
        other,
        box(-82, -3.5, -70, 3.5, 'metal', 2),
        readingGrip('open', open, 0, 1, [76, -0.7], [76, -6.7]),
      ];
    },
  }),
  piece('Quadrat', {
    options: { squares: slider('Squares a side', 5, 1, 10), plants: slider('Plants', 8, 0, 40) },
    // Plants take x from one row of chances and y from the other, or they would stand on a
    // diagonal. The grid needs one line fewer than there are squares: 5 squares give lines at -36,
    // -12, 12 and 36, and 1 square gives none. The frame's two rings run opposite ways round,
    // which leaves the middle open.
    draw: ({ squares, plants }) => [
      times(plants, (i) =>
        placed(
          [
            smooth('0,0,0 -4,-8 0,-14,0 4,-8', '#6cb648', 'thin'),
            placed(smooth('0,0,0 -3,-7 0,-12,0 3,-7', '#6cb648', 'thin'), [0, 0], -50),
            placed(smooth('0,0,0 -3,-7 0,-12,0 3,-7', '#6cb648', 'thin'), [0, 0], 50),
          ],
          [(chance(i) - 0.5) * 104, (chance(i, 1) - 0.5) * 104 + 5],
        ),
      ),
      lines(
        each(
          Math.max(0, squares - 1),
          (i) => `${-60 + ((i + 1) * 120) / squares},-60 ${-60 + ((i + 1) * 120) / squares},60`,
        ),
      ),
      lines(
        each(
          Math.max(0, squares - 1),
          (i) => `-60,${-60 + ((i + 1) * 120) / squares} 60,${-60 + ((i + 1) * 120) / squares}`,
        ),
      ),
      {
        look: 'wood',
        line: 'main',
        rings: [rounded('-66,-66 66,-66 66,66 -66,66', true), rounded('-60,-60 -60,60 60,60 60,-60', true)],
      },
    ],
  }),
  piece('Insect net', {
    options: { color: color('Net', '#dfe9d2') },
    // The handle comes first so that it shows faintly through the net, and the rim comes last to
    // cover the upper ends of the threads.
    draw: ({ color }) => [
      box(-4, 20, 4, 170, 'wood', 3),
      plate(path('-40,-20', curved('-40,-20 -34,30 -10,74 16,92 30,70 38,20 40,-20')), clear(color, 'cc')),
      lines(
        [
          ...each(6, (i) => curved(`${-30 + i * 12},-12 ${-24 + i * 10.4},34 ${-2 + i * 4.4},74`)),
          ...each(5, (i) => curved(`${-38 + i * 4.4},${-2 + i * 17} 0,${6 + i * 17} ${39 - i * 1.6},${-2 + i * 17}`)),
        ],
        'thin',
        '#7f9468',
      ),
      disc(0, -20, 40, 'ink', 12),
    ],
  }),
  piece('Potometer', {
    options: { ...tapOption(), bubble: slider('Bubble', 0.4, 0, 1, 0.01, '%') },
    draw: ({ open, bubble }) => {
      // The bubble runs left from -10 to -120, and 0.4 puts it at -54. The scale and the bubble's
      // handle use the same two ends, so all three must change together.
      const x = -10 - bubble * 110;
      return [
        shoot(80, -66),
        pipe('-125,16 -125,-3.5,8 80,-3.5,10 80,-56', PORT, '#bfe3ee'),
        box(x - 5, -6.4, x + 5, -0.6, '#ffffff', 2.5, 'thin'),
        box(-122, 3, -4, 14, 'paper', 1, 'thin'),
        marks([-120, 3], [-10, 3], 22, 6),
        placed(turned('0,-70 8,-70,2 6,-46,2 0,-46', 'rubber'), [80, 0]),
        walls(['12,-96 12,-50,4 27.5,-30,4 27.5,-7', '34.5,-7 34.5,-30,4 50,-50,4 50,-96'], 'glass'),
        plate('12,-84 12,-50,4 27.5,-30,4 27.5,-20 34.5,-20 34.5,-30,4 50,-50,4 50,-84', 'water', 'none'),
        tap(31, -20, open),
        plate('-144,8 -106,8 -110,44,4 -140,44,4', 'glass'),
        plate('-142,18 -108,18 -110,44,4 -140,44,4', 'water', 'none'),
        readingGrip('bubble', bubble, 0, 1, [-10, -3.5], [-120, -3.5]),
        readingGrip('open', open, 0, 1, [44, -20], [31, -33]),
      ];
    },
  }),
];

/** A leafy shoot that stands at `x`, `y`. */
function shoot(x: number, y: number): Parts {
  // The leaf's base is at 0,0, so placing it puts the base on the stem and turning it pivots
  // there. Odd leaves are mirrored to the left, and each pair of neighbours is 19 apart in height.
  const leaf = smooth('0,0,0 8,-10 22,-16 38,-12,0 26,-3 12,0', '#6cb648', 'thin');
  return placed(
    [
      pipe(curved('0,24 0,-20 3,-56 0,-84'), 4, '#8fbf6a', 'thin'),
      [0, 1, 2, 3].map((i) => placed(i % 2 ? mirrored(leaf) : leaf, [i % 2 ? 1 : 2, -10 - i * 19], i % 2 ? 16 : -16)),
      placed(leaf, [0, -84], -70),
    ],
    [x, y],
  );
}
