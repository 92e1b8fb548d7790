/*
 * Builds an array of small laboratory accessories, where every entry pairs a name with a draw
 * function that turns option values into shapes. Sizes are plain drawing units with y growing
 * downward, so a block 50 high spans -50 to 0. The option keys are the names that draw
 * destructures, so renaming one means changing both places. A part that is switched off leaves
 * false in the list instead of a shape, and lists may be nested. No state is kept here: a picture
 * follows from the options and, where flames or running water need it, from the pose.
 */
import { arc, curved, each, type Step, type XY } from '../drawing/geometry';
import {
  bar,
  box,
  clamped,
  curve,
  dashed,
  disc,
  foot,
  grip,
  INK,
  joint,
  letters,
  lines,
  mirrored,
  pipe,
  placed,
  plate,
  plug,
  rod,
  smooth,
  times,
  top,
  turned,
} from '../drawing/parts';
import { choice, color, field, length, piece, slider, toggle } from '../piece';
import { bentGrips, bentWay, endGrips, freePoint, heading, pointOf } from './ends';
import { chance, flame } from './fittings';
import { BORE, holesOf, hose, PORT, plugOptions, stopped } from './glass';

/**
 * Rows are looked up by the value of the kind option, so these keys have to match the keys of that
 * choice exactly. A new kind needs an entry in both places. Each row holds the printed name and
 * the band colour.
 */
const extinguishers = {
  water: ['Water', '#d8352d'],
  foam: ['Foam', '#f3ead7'],
  powder: ['Powder', '#3f6fae'],
  co2: ['Carbon dioxide', '#2b3947'],
} as const;

export const accessories = [
  piece('Safety goggles', {
    options: { color: color('Frame', '#3f6fae') },
    // Straps come first so that the frame covers their inner ends, and the lens comes after the
    // frame it sits in. Mapping over -1 and 1 gives the pair of side clips, centred on x = -63 and
    // 63.
    draw: ({ color }) => [
      curve('-58,-6 -78,-10 -90,4 -92,22', 'main'),
      curve('58,-6 78,-10 90,4 92,22', 'main'),
      plate('-60,-22,14 60,-22,14 58,16,14 16,24,12 6,10,6 -6,10,6 -16,24,12 -58,16,14', color),
      plate('-53,-15,9 53,-15,9 51,11,9 18,17,8 8,3,7 -8,3,7 -18,17,8 -51,11,9', '#e6f1f6'),
      lines(['-40,-8 -30,-8', '28,-8 38,-8'], 'main', '#ffffff'),
      [-1, 1].map((side) => box(side * 63 - 5, -12, side * 63 + 5, 6, 'dark', 2)),
    ],
  }),
  piece('Lab coat', {
    options: { color: color('Colour', '#ffffff') },
    // The sleeves go first because the body overlaps them at the shoulders. The four buttons start
    // at y = -130 and step by 28, which puts the last at -46, just left of the front seam at x =
    // 0.
    draw: ({ color }) => [
      [-1, 1].map((side) =>
        plate(`${side * 34},-190,6 ${side * 76},-70,3 ${side * 54},-60,3 ${side * 34},-130`, color),
      ),
      plate('-16,-200 -38,-192,10 -40,-100 -46,0,2 46,0,2 40,-100 38,-192,10 16,-200 0,-176', color),
      lines(['0,-150 0,0'], 'main'),
      plate('-16,-200 -24,-174 -12,-172 0,-148 0,-176', '#eef2f4'),
      plate('16,-200 24,-174 12,-172 0,-148 0,-176', '#eef2f4'),
      times(4, (i) => disc(-5, -130 + i * 28, 2, '#ffffff', undefined, 'thin')),
      lines([
        '-34,-70 -14,-70 -15,-42,3 -36,-42,3 -34,-70',
        '34,-70 14,-70 15,-42,3 36,-42,3 34,-70',
        '14,-132 32,-132 32,-112,2 14,-112,2 14,-132',
      ]),
      lines(['20,-132 20,-140', '23,-132 23,-138'], 'main', '#3f6fae'),
    ],
  }),
  piece('Gloves', {
    options: { color: color('Colour', '#5c8fc4') },
    draw: ({ color }) => {
      const glove = [
        smooth(
          '-16,60,0 -15,22 -20,-4 -21,-30 -18,-46 -13,-44 -11,-14 -9,-16 -9,-50 -6,-58 -1,-52 0,-16 2,-16 4,-50 8,-55 12,-48 10,-14 12,-12 16,-38 20,-42 23,-36 20,-4 22,4 32,-10 38,-12 40,-6 26,22 17,34 15,60,0',
          color,
        ),
        box(-18, 54, 17, 62, color, 3),
      ];
      // One outline serves both hands: the left is the mirrored copy, and opposite offsets and
      // angles spread the pair apart. An edit to the outline therefore changes both gloves.
      return [placed(mirrored(glove), [-26, 4], -6), placed(glove, [26, 0], 6)];
    },
  }),
  piece('Fire extinguisher', {
    options: {
      kind: choice('Kind', { water: 'Water', foam: 'Foam', powder: 'Powder', co2: 'Carbon dioxide' }, 'water'),
    },
    draw: ({ kind }) => {
      // Only the band and the text depend on the kind; the body stays the same red. The long name
      // is swapped for the formula further down by comparing it with the text in the table, so
      // rewording that row would also stop the swap.
      const [name, band] = extinguishers[kind];
      return [
        turned('0,-150 8,-150 9,-144 26,-130,12 26,0,5 0,0', '#d8352d'),
        plate('-6,-158 20,-174,2 26,-168,2 6,-150 -6,-150', 'dark'),
        plate('-6,-158 24,-158,2 24,-152,2 -6,-150', 'dark'),
        pipe(curved('-6,-154 -28,-150 -38,-120 -36,-70'), 6, '#3f3f46'),
        plate('-39,-74 -33,-74 -28,-40 -44,-40', '#3f3f46'),
        box(-26, -118, 26, -102, band),
        box(-19, -90, 19, -40, 'paper', 2, 'thin'),
        letters(name === 'Carbon dioxide' ? 'CO2' : name, [0, -65], 9, { chem: true }),
        foot(),
      ];
    },
  }),
  piece('Fire blanket', {
    draw: () => [
      box(-34, -90, 34, 0, '#d8352d', 4),
      box(-26, -80, 26, -38, '#ffffff', 2, 'thin'),
      letters('Fire\nblanket', [0, -59], 10),
      [-1, 1].map((side) =>
        plate(`${side * 14 - 5},-2 ${side * 14 + 5},-2 ${side * 14 + 5},26,2 ${side * 14 - 5},26,2`, '#f3ead7'),
      ),
    ],
  }),
  piece('First aid box', {
    // The handle is drawn first and ends at y = -74, two units below the lid edge at -76, so the
    // box hides its ends.
    draw: () => [
      lines(['-16,-74 -16,-86,6 16,-86,6 16,-74'], 'main'),
      box(-52, -76, 52, 0, '#3a9d5d', 7),
      lines(['-52,-56 52,-56']),
      plate('-7,-50 7,-50 7,-37 20,-37 20,-23 7,-23 7,-10 -7,-10 -7,-23 -20,-23 -20,-37 -7,-37', '#ffffff'),
      foot(),
    ],
  }),
  piece('Eye wash', {
    // Profiles given to turned describe just the right half, from the axis at the top round to the
    // axis at the bottom. The water profile repeats the bottle's lower wall at x = 24, so the two
    // have to change together.
    draw: () => [
      turned('0,-94 5,-94 6,-90 16,-80,6 30,-74,5 32,-66 20,-62,8 24,-52,6 24,0,5 0,0', '#e6f1f6'),
      turned('0,-52 24,-52 24,0,5 0,0', 'water', 'none'),
      { ...turned('24,-52 24,0,5 0,0', 'ink') },
      box(-19, -42, 19, -10, '#3a9d5d', 2, 'thin'),
      smooth('-12,-26,0 0,-34 12,-26,0 0,-18', '#ffffff', 'thin'),
      disc(0, -26, 3, INK, undefined, 'none'),
      foot(),
    ],
  }),
  piece('Water tap', {
    options: { on: toggle('Running') },
    // The stream is rotated by minus the tilt so that it still falls straight down when the tap is
    // tilted. It starts at 40,30, the mouth of the nozzle, which is also where the joint and the
    // companion hose attach; moving the nozzle means moving all of them.
    draw: ({ on }, pose) => [
      on && placed(plate('-4,0 4,0 3,80 -3,80', 'water', 'thin'), [40, 30], -pose.tilt),
      pipe('-60,-16 40,-16,22 40,20', 14, 'metal'),
      box(31, 18, 49, 30, 'metal', 2),
      box(-68, -30, -58, -2, 'metal', 2),
      box(-10, -46, 2, -24, 'metal', 1),
      placed(
        [box(-22, -5, 22, 5, 'metal', 5), disc(0, 0, 4, on ? '#3f8fd0' : 'dark', undefined, 'thin')],
        [-4, -50],
        on ? -18 : 0,
      ),
      joint(40, 30, 180, PORT),
    ],
    companions: [hose('Add rubber tube', 40, 30, 90)],
  }),
  piece('Sink', {
    options: { water: slider('Water', 0, 0, 1, 0.05, '%') },
    // The surface rises 62 units over the full slider range from the basin floor at -14: half full
    // gives -45 and full gives -76, still below the rim at -92. At zero the plate would have no
    // height, so it is left out. The water is drawn before the ceramic, whose walls then cover its
    // edges.
    draw: ({ water }) => [
      water > 0 && plate(`-84,${-14 - water * 62} 84,${-14 - water * 62} 84,-14,12 -84,-14,12`, 'water', 'none'),
      plate(
        '-110,-92 -110,-84 -92,-84,3 -92,-6,16 -10,-6 -10,14 10,14 10,-6 92,-6,16 92,-84,3 110,-84 110,-92 84,-92,3 84,-14,12 5,-14 5,14 -5,14 -5,-14 -84,-14,12 -84,-92,3',
        'ceramic',
      ),
      pipe('-70,-92 -70,-152,20 -28,-152,20 -28,-124', 9, 'metal'),
      box(-78, -96, -62, -90, 'metal', 1),
    ],
  }),
  piece('Lab bench', {
    options: { length: length('Length', 420, 150, 900) },
    // The work surface is y = 0 and the legs reach down to 120, which is why foot gets that height
    // here. Legs are inset 22 from the ends: a length of 420 puts their centres at -188 and 188.
    draw: ({ length: l }) => [
      [-1, 1].map((side) => box(side * (l / 2 - 22) - 8, 12, side * (l / 2 - 22) + 8, 120, 'metal', 1)),
      box(20 - l / 2, 12, l / 2 - 20, 26, '#f0d9b4'),
      box(-l / 2, 0, l / 2, 12, 'wood', 2),
      top(0, 0, l),
      foot(0, 120),
    ],
  }),
  piece('Lab jack', {
    options: { width: length('Width', 120, 70, 200), height: length('Height', 70, 30, 130) },
    draw: ({ width: w, height: h }) => {
      // The 12 taken off the height is the thickness of the two plates, 6 each, so y is the room
      // left for the scissor arms. At width 120 and height 70 this gives x = 43.2 and y = 58; the
      // arms cross over at -35 and end at -64, the underside of the top plate.
      const [x, y] = [w * 0.36, h - 12];
      // The grip sits on the top plate and turns its y into a height by changing the sign, so
      // dragging it to y = -90 asks for a height of 90. The pins are placed at the bottom, middle
      // and top of the arms, using the same x and y as the bars.
      return [
        bar(`${-x},-6 ${x},${-6 - y / 2} ${-x},${-6 - y}`, 5, 'metal'),
        bar(`${x},-6 ${-x},${-6 - y / 2} ${x},${-6 - y}`, 5, 'metal'),
        lines([`${-x},${-6 - y / 2} ${x + 14},${-6 - y / 2}`], 'main'),
        disc(x + 18, -6 - y / 2, 7, 'dark'),
        [0, -y / 2, -y].flatMap((up) => [
          disc(-x, up - 6, 2.5, 'dark', undefined, 'thin'),
          disc(x, up - 6, 2.5, 'dark', undefined, 'thin'),
        ]),
        box(-w / 2, -6, w / 2, 0, 'metal', 1),
        box(-w / 2, -h, w / 2, -h + 6, 'metal', 1),
        grip([0, -h], ([, up]) => ({ height: -up }), { free: { x: 0, y: 1 }, reading: true }),
        top(0, -h, w),
        foot(),
      ];
    },
  }),
  piece('Boss head', {
    // The front disc and the rod share the centre 0,9, so they have to move together, while the
    // clamp point stays at the origin. The two screws sit at different heights, the left one
    // around y = -9 and the right one around 9.
    draw: () => [
      box(-14, -22, 14, 22, 'dark', 4),
      box(-5, -24, 5, 24, '#c3ccd4', 0, 'thin'),
      box(-26, -13, -14, -5, 'metal', 1),
      box(-32, -16, -26, -2, 'metal', 2),
      box(14, 5, 26, 13, 'metal', 1),
      box(26, 2, 32, 16, 'metal', 2),
      disc(0, 9, 7, '#eef2f4'),
      clamped(0, 0),
      rod(0, 9, 20, 90),
    ],
  }),
  piece('Wooden block', {
    options: { width: length('Width', 100, 20, 300), height: length('Height', 50, 10, 200) },
    draw: ({ width: w, height: h }) => [
      box(-w / 2, -h, w / 2, 0, 'wood', 1),
      times(Math.max(1, Math.floor(h / 12)), (i) => {
        // Grain lines are 12 apart, starting 7 below the top: a height of 50 gives -43, -31, -19
        // and -7. Blocks lower than 12 still try one line because of the minimum of 1, and the
        // check below drops it when it would touch the base, as at height 10, where y is -3.
        const y = -h + 7 + i * 12;
        return (
          y < -3 &&
          curve(`${-w * 0.44},${y} ${-w * 0.15},${y - 2} ${w * 0.12},${y + 2} ${w * 0.44},${y}`, 'thin', '#a8763e')
        );
      }),
      top(0, -h, w),
      foot(),
    ],
  }),
  piece('Stopwatch', {
    options: { seconds: slider('Time', 12.5, 0, 60, 0.1, 's') },
    draw: ({ seconds }) => {
      // Turns a share of a full turn into a point on the dial by taking the first point of an arc,
      // so 0.25 means 90 degrees. Ticks, numerals and the red hand all go through it and so agree
      // on where zero is.
      const hand = (share: number, r: number): XY => arc(0, 0, r, share * 360, 0)[0];
      // Every fifth tick reaches further in, to radius 31 instead of 34. The numeral at index 0
      // would be 0, which is falsy, so it reads 60. Adding 0.5 to the share puts the tail of the
      // hand opposite its tip: 12.5 seconds points to 75 degrees, with the tail at 255.
      return [
        box(-5, -56, 5, -42, 'metal', 2),
        placed(box(-4, -54, 4, -42, 'metal', 2), [0, 0], 38),
        disc(0, 0, 44, 'metal'),
        disc(0, 0, 37, 'paper'),
        lines(each(60, (i) => [hand(i / 60, 36), hand(i / 60, i % 5 ? 34 : 31)])),
        times(4, (i) => letters(String(i * 15 || 60), hand(i / 4, 25), 8)),
        letters(`${seconds.toFixed(1)} s`, [0, 12], 7),
        lines([[hand(seconds / 60 + 0.5, 7), hand(seconds / 60, 32)]], 'main', '#c8372d'),
        disc(0, 0, 2.5, '#c8372d', undefined, 'thin'),
      ];
    },
  }),
  piece('Data logger', {
    options: { reading: slider('Reading', 24.3, -50, 200, 0.1), unit: field('Unit', '°C'), on: toggle('On', true) },
    // Switching it off darkens the screen and removes the axes, trace, reading and unit together.
    // The trace is a fixed shape and does not follow the reading, which is printed with one
    // decimal.
    draw: ({ reading, unit, on }) => [
      box(-62, -44, 62, 44, '#e8b23a', 9),
      box(-50, -34, 50, 12, on ? '#d9ead0' : 'dark', 3),
      on && [
        lines(['-44,-4 -44,6 6,6']),
        curve('-43,4 -34,-2 -24,2 -14,-12 -4,-16 5,-20', 'main', '#c8372d'),
        letters(reading.toFixed(1), [28, -16], 13),
        letters(unit, [28, 0], 9),
      ],
      times(4, (i) => disc(-36 + i * 24, 28, 6, i === 3 ? '#59a14f' : '#f4f7f9', undefined, 'thin')),
      pipe(curved('62,-20 84,-20 92,0 94,30'), 3, 'dark'),
      box(91, 28, 97, 70, 'metal', 3),
    ],
  }),
  piece('Candle', {
    options: {
      on: toggle('Lit', true),
      color: color('Wax', '#f6edd6'),
      height: length('Height', 90, 20, 200),
      width: length('Width', 24, 10, 80),
    },
    // The wax drip scales with short candles and is capped on tall ones. At height 20 its lowest
    // point is 10 below the top, half the candle; from height 40 upward it stays at 20. The flame
    // and wick are placed from the top edge, so they follow the height.
    draw: ({ on, color, height: h, width: w }, pose) => [
      on && flame(0, -h - 5, 36, 'yellow', pose, 15),
      curve(`0,${-h + 2} 1,${-h - 5} 0,${-h - 10}`, 'main'),
      box(-w / 2, -h, w / 2, 0, color, 2),
      on &&
        smooth(
          `${-w / 2},${-h},0 ${-w / 2 + 3},${-h} ${-w / 2 + 4},${-h + Math.min(16, h * 0.4)} ${-w / 2 + 1},${-h + Math.min(20, h * 0.5)} ${-w / 2 - 1},${-h + Math.min(14, h * 0.3)}`,
          color,
          'thin',
        ),
      foot(),
    ],
  }),
  piece('Matches', {
    options: { on: toggle('One is lit', true) },
    // The single match is drawn upright and then turned by 44 degrees about 14,-16, which carries
    // its head to roughly 45,-48. The flame is placed separately at 44,-48, so changing the angle
    // or offset means moving the flame too.
    draw: ({ on }, pose) => [
      on && flame(44, -48, 26, 'yellow', pose, 11),
      placed([box(-1.8, -44, 1.8, 8, 'wood', 0.5), disc(0, -45, 3.4, on ? INK : '#c8372d', 4.4)], [14, -16], 44),
      box(-44, -30, 12, 0, '#e8c33a', 1),
      box(-40, -26, -26, -4, '#ffffff', 0, 'thin'),
      box(-44, -30, 12, -24, '#8a5a3c', 0, 'thin'),
      times(3, (i) => [
        box(12, -19 + i * 6, 24, -16.4 + i * 6, 'wood', 0, 'thin'),
        disc(25, -17.7 + i * 6, 2.6, '#c8372d', 2, 'thin'),
      ]),
      foot(-16),
    ],
  }),
  piece('Wooden splint', {
    options: {
      state: choice('State', { unlit: 'Unlit', glowing: 'Glowing', burning: 'Burning' }, 'glowing'),
      length: length('Length', 130, 50, 240),
    },
    // Both burning and glowing blacken the last 12 units, which at length 130 is x from 53 to 65.
    // The ember and its three rays belong to the glowing state alone, and unlit leaves plain wood.
    draw: ({ state, length: l }, pose) => [
      state === 'burning' && flame(l / 2, 0, 34, 'yellow', pose, 14),
      box(-l / 2, -2.5, l / 2, 2.5, 'wood'),
      state !== 'unlit' && [
        box(l / 2 - 12, -2.5, l / 2, 2.5, INK),
        state === 'glowing' && [
          disc(l / 2, 0, 4.5, '#ff7a33', undefined, 'none'),
          lines(
            [`${l / 2 + 8},0 ${l / 2 + 13},0`, `${l / 2 + 6},-6 ${l / 2 + 10},-10`, `${l / 2 + 6},6 ${l / 2 + 10},10`],
            'main',
            '#e8552d',
          ),
        ],
      ],
    ],
  }),
  piece('Cork', {
    kind: 'stopper',
    fits: 'diameter',
    options: plugOptions,
    draw: (v) =>
      stopped(
        v,
        'wood',
        times(9, (i) => {
          // Two separate chance values per speck give its x and y. Subtracting 0.5 centres the
          // spread, and the factors keep specks away from the edges: if chance runs from 0 to 1, a
          // diameter of 25 keeps x within 8 of the middle.
          const [x, y] = [(chance(i) - 0.5) * (v.diameter - 5) * 0.8, (chance(i, 1) - 0.5) * v.length * 0.7];
          // Specks closer than 5 to the centre of a hole are dropped rather than moved, so a cork
          // with holes shows fewer of them. The holes come from the same options that stopped
          // receives.
          const inHole = holesOf(v.holes, v.diameter).some((at) => Math.abs(at - x) < 5);
          return !inHole && disc(x, y, Math.min(0.9, v.diameter / 20), '#a8763e', undefined, 'none');
        }),
      ),
  }),
  piece('White screen', {
    options: { width: length('Width', 120, 40, 300), height: length('Height', 140, 50, 300) },
    // The feet are centred at 0.3 of the width to either side and spread to 24 at the base. At the
    // smallest width, 40, they are centred on 12 and just meet in the middle. The screen is drawn
    // over their upper half.
    draw: ({ width: w, height: h }) => [
      [-1, 1].map((side) =>
        plate(
          `${side * w * 0.3 - 3},-12 ${side * w * 0.3 + 3},-12 ${side * w * 0.3 + 12},0,2 ${side * w * 0.3 - 12},0,2`,
          'wood',
        ),
      ),
      box(-w / 2, -h, w / 2, -6, '#ffffff', 1),
      dashed(lines([`0,${-h + 6} 0,-12`, `${-w / 2 + 6},${-h / 2} ${w / 2 - 6},${-h / 2}`], 'thin', '#a0a8ae')),
      foot(),
    ],
  }),
  piece('Delivery tube', {
    options: {
      ...freePoint('1', -60, 50),
      ...freePoint('A', -60, -30),
      ...freePoint('B', 50, -30),
      ...freePoint('2', 50, 60),
      corners: choice('Corners', { '2': 'Two', '3': 'Three' }, '2'),
      // From the third corner to the end.
      ...freePoint('C', 40, 0),
    },
    draw: (v) => {
      const [from, a, b, to] = bentWay(v);
      const [dx, dy] = pointOf(v, 'C');
      // Point C is an offset from the fourth point, not a position, so moving that point carries
      // the end along. With the fourth point at 50,60 and the default offset of 40,0, the tube
      // ends at 90,60. With two corners the offset is ignored.
      const end: XY = v.corners === '3' ? [to[0] + dx, to[1] + dy] : to;
      // A third number on a step rounds that corner. The fourth point becomes a rounded corner
      // when there are three corners, and otherwise it is itself the end.
      const way: Step[] = [from, [...a, 14], [...b, 14], ...(v.corners === '3' ? [[...to, 14] as const] : []), end];
      // Each joint takes its direction from the neighbouring point, so the end joint looks back at
      // the fourth point with three corners and at b with two. The extra grip converts a dragged
      // position back into an offset and levels the last stretch when it is nearly flat: 4 units
      // off becomes 0, while 6 is kept.
      return [
        pipe(way, PORT, 'glass'),
        joint(...from, heading(a, from), PORT),
        joint(...end, heading(v.corners === '3' ? to : b, end), PORT),
        bentGrips(v, 'corners', 'connectable'),
        v.corners === '3' &&
          grip(end, ([x, y]) => ({ xC: x - to[0], yC: Math.abs(y - to[1]) < 6 ? 0 : y - to[1] }), {
            lands: 'connectable',
            reading: true,
          }),
      ];
    },
  }),
  piece('Gas jar cover', {
    options: { length: length('Width', 66, 30, 140) },
    draw: ({ length: l }) => box(-l / 2, -4, l / 2, 0, 'glass', 1),
  }),
  piece('Cotton wool', {
    draw: () => [
      smooth(
        '-26,12 -33,4 -29,-7 -20,-9 -16,-20 -4,-20 2,-25 14,-22 18,-13 29,-10 32,2 24,9 20,17 8,16 0,21 -12,16 -18,19',
        '#ffffff',
      ),
      [
        [-12, -6],
        [6, -10],
        [14, 4],
        [-6, 7],
      ].map(([x, y]) => placed(curve('-6,2 -4,-5 3,-5 5,1'), [x, y])),
    ],
  }),
  piece('Thread', {
    options: { ...freePoint('1', 0, -70), ...freePoint('2', 0, 70), color: color('Colour', INK) },
    draw: (v) => [lines([[pointOf(v, '1'), pointOf(v, '2')]], 'main', v.color), endGrips(v)],
  }),
  piece('Knife edge', {
    options: { width: length('Width', 50, 16, 160), height: length('Height', 50, 16, 200) },
    // The resting surface at the tip is 6 wide whatever the width of the base, since the triangle
    // comes to a point there.
    draw: ({ width: w, height: h }) => [plate(`0,${-h} ${w / 2},0 ${-w / 2},0`, 'dark'), top(0, -h, 6), foot()],
  }),
  piece('Test tube brush', {
    options: { color: color('Bristles', '#f3ead7') },
    // The 27 bristle rows run from y = -100 to about -27 and alternate between half-widths of 10
    // and 11 for a ragged edge. The five tip bristles fan out from one point, the middle one
    // reaching -110 and the outer ones -105.2.
    draw: ({ color }) => [
      box(-7, -100, 7, -26, color, 7, 'none'),
      lines(
        each(27, (i) => `${-10 - (i % 2)},${-100 + i * 2.8} ${10 + (i % 2)},${-102 + i * 2.8}`),
        'main',
        '#8a7a5c',
      ),
      lines(
        each(5, (i) => `0,-100 ${-9 + i * 4.5},${-110 + Math.abs(i - 2) * 2.4}`),
        'main',
        '#8a7a5c',
      ),
      bar('0,-102 0,56', 2.4, 'metal', 'thin'),
      lines(['0,54 0,60'], 'main'),
      disc(0, 68, 8, 'ink', 9),
    ],
  }),
  piece('Balloon', {
    options: { color: color('Colour', '#e33d4d'), full: slider('Fullness', 0.7, 0.1, 1, 0.05, '%') },
    draw: ({ color, full }) => {
      // Half-width and height grow linearly from a small limp shape: fullness 0.1 gives 12.2 by
      // 38.4, and 1 gives 50 by 114.
      const [w, h] = [8 + full * 42, 30 + full * 84];
      // The outline and highlight scale with these two sizes, but the mouth keeps fixed points
      // around the origin. The plug therefore stays at 0,0 with the same bore however full the
      // balloon is.
      return [
        smooth(
          `0,${-h} ${w * 0.72},${-h * 0.9} ${w},${-h * 0.6} ${w * 0.62},${-h * 0.25} 4,-4,0 -4,-4,0 ${-w * 0.62},${-h * 0.25} ${-w},${-h * 0.6} ${-w * 0.72},${-h * 0.9}`,
          color,
        ),
        curve(`${-w * 0.66},${-h * 0.56} ${-w * 0.62},${-h * 0.72} ${-w * 0.4},${-h * 0.86}`, 'main', '#ffffff'),
        plate('-4,-5 4,-5 6,3,1 -6,3,1', color),
        plug(0, 0, BORE),
      ];
    },
  }),
];
