/*
 * Draws the measuring instruments and the tools for moving liquids, and exports them as two lists
 * of pieces. The options of a piece reach its `draw` as values, and `draw` turns them into parts
 * in coordinates whose y grows downwards, so heights above the base or tip are negative. Scale,
 * pointer and reading grip each work out the same straight-line relation between value and
 * position, so a changed range or length has to be carried through all three. The order of the
 * parts matters as well, since later ones are meant to cover earlier ones. Shared option objects
 * and drawing helpers stand before the list that uses them, because the lists are built while the
 * module loads.
 */
import { arc, curved, each, path, type XY } from '../drawing/geometry';
import {
  arrow,
  bar,
  bold,
  box,
  clear,
  curve,
  disc,
  foot,
  grip,
  holds,
  joint,
  letters,
  lines,
  marks,
  neck,
  type Parts,
  pipe,
  placed,
  plate,
  plug,
  sealed,
  smooth,
  times,
  top,
  turned,
  walls,
} from '../drawing/parts';
import { choice, color, graduated, label, labelled, length, piece, slider, spot, toggle } from '../piece';
import type { Deg } from '../types';
import { dial, knob, lamp, readingGrip, screen } from './fittings';
import { BORE, cased, hose, overWater, PORT, roundFlask, stopped, tapOption, turningTap } from './glass';

/**
 * Spread into the options of the electric instruments, so a new default here switches all of them.
 * Their `draw` methods read it as `on`.
 */
const power = { on: toggle('On', true) };

/** A bottle-shaped meter held in the hand, its probe on a lead. */
const handMeter = (text: string, unit: string, on: boolean, probe: Parts): Parts => [
  curve('0,-88 0,-70 16,-52 34,-66 46,-100 58,-118', 'main'),
  probe,
  box(40, -190, 86, -112, '#4f6f8f', 6),
  screen(46, -182, 80, -158, text, on),
  letters(unit, [63, -150], 6, { ink: '#ffffff' }),
  lamp(52, -138, on, '#59c26a', 3.5),
  disc(63, -138, 3.5, 'plastic', undefined, 'thin'),
  disc(74, -138, 3.5, 'plastic', undefined, 'thin'),
  disc(63, -126, 3.5, 'plastic', undefined, 'thin'),
];
/**
 * The body starts at y -88, exactly where the lead in `handMeter` begins, and ends at -30. The
 * sensor in `look` has to take over from there down to the tip near 0.
 */
const probeBody = (look: Parts): Parts => [box(-5, -88, 5, -30, 'dark', 3), look];

/**
 * The point given is the middle of the rim, and the strings meet 60 above it. A caller that wants
 * the pan to hang from a beam end at -146 therefore passes -86.
 */
const pan = (x: number, y: number, r = 26): Parts => [
  lines([`${x},${y - 60} ${x - r},${y}`, `${x},${y - 60} ${x + r},${y}`]),
  plate(path(`${x - r - 2},${y}`, curved(`${x - r},${y} ${x},${y + 8} ${x + r},${y}`), `${x + r + 2},${y}`), 'metal'),
  top(x, y, r * 1.6),
];

/**
 * Where a piece has no `type`, the tests and companions look it up by its label in lower case, as
 * with 'tape measure'. Renaming such a label breaks those lookups unless the old name is given as
 * `type`.
 */
export const measurement = [
  piece('Graduated cylinder', {
    type: 'cylinder',
    kind: 'cylinder',
    options: { ...graduated, ...labelled },
    liquid: { pours: true, meniscus: true, amount: 0.5 },
    // The marks span 192 units in 20 steps of 9.6, so a number every 38.4 units falls on each
    // fourth mark. The first, '20', stands one such interval above the bottom mark: -24 - 38.4 =
    // -62.4. The bottom mark itself stays without a number.
    draw: (v, pose) => [
      plate('-30,-7,3 30,-7,3 30,0,2 -30,0,2', 'glass'),
      overWater(holds(walls(['-22,-240 -16,-235,4 -16,-7,5 16,-7,5 16,-238,3 18,-240'], 'glass')), pose),
      v.scale && marks([-16, -24], [-16, -216], 20, 13, 4),
      v.scale && ['20', '40', '60', '80', '100'].map((text, i) => letters(text, [8, -62.4 - i * 38.4], 6.5)),
      label(v, [0, -24], 8),
      foot(),
    ],
  }),
  piece('Pipette', {
    options: { scale: toggle('Mark', true), length: length('Length', 320, 160, 420) },
    liquid: { amount: 0, meniscus: true, drains: true },
    // The two walls are listed in opposite directions, the right one from the top to the tip and
    // the left one back up, with mirrored x. A change to one side has to be made on the other too.
    draw: ({ length: l, scale }) => {
      // Turns a share of the length into a height above the tip, so bulb and mark stretch with the
      // tube. At length 320 the bulb lies between -115.2 and -179.2 and the mark at -256. The
      // taper at -18 is fixed; even at the shortest length, 160, it stays below the bulb's lower
      // neck at -48.
      const y = (share: number) => -l * share;
      return [
        holds(
          walls(
            [
              `3.5,${y(1)} 3.5,${y(0.62)},10 8,${y(0.56)},8 8,${y(0.36)},8 3.5,${y(0.3)},10 3.5,-18 1.2,0`,
              `-1.2,0 -3.5,-18 -3.5,${y(0.3)},10 -8,${y(0.36)},8 -8,${y(0.56)},8 -3.5,${y(0.62)},10 -3.5,${y(1)}`,
            ],
            'glass',
          ),
          [0, 0],
        ),
        scale && lines([`-3.5,${y(0.8)} 3.5,${y(0.8)}`], 'main'),
        joint(0, -l, 0, PORT),
      ];
    },
    companions: [{ label: 'Add suction pear', type: 'suction pear', place: ({ length: l }) => ({ at: [0, -l] }) }],
  }),
  piece('Mohr Pipette', {
    type: 'mohr',
    options: { ...graduated, length: length('Length', 320, 160, 420) },
    liquid: { amount: 0, meniscus: true, drains: true },
    // The numbers count down from the top, since the reading is what has run out: `5 - i` puts 5
    // at the lowest mark, -34, and 0 at 84 % of the length. The 25 steps give five to each number.
    // At length 320 the numbers are 234.8 / 5 = 46.96 apart.
    draw: ({ length: l, scale }) => [
      holds(walls([`5,${-l} 5,-24 1.2,0`, `-1.2,0 -5,-24 -5,${-l}`], 'glass'), [0, 0]),
      scale && marks([-5, -34], [-5, -l * 0.84], 25, 6),
      scale && times(6, (i) => letters(String(5 - i), [9, -34 - (i * (l * 0.84 - 34)) / 5], 6, { align: 'start' })),
      joint(0, -l, 0, PORT),
    ],
    companions: [{ label: 'Add suction pear', type: 'suction pear', place: ({ length: l }) => ({ at: [0, -l] }) }],
  }),
  piece('Burette', {
    kind: 'burette',
    options: { ...tapOption(), ...graduated, length: length('Length', 420, 240, 460) },
    liquid: { amount: 0.8, meniscus: true, drains: true },
    // Zero is at the top, 14 below the rim, and 50 always stands at -68, just above the tap. The
    // scale is therefore `l - 82` long, and that 82 is 14 + 68: change one and the numbers leave
    // their marks. At length 420 it runs from -406 to -68, with tens 67.6 apart. While the piece
    // drains, the tap is drawn open whatever the option says.
    draw: ({ length: l, scale, open }, pose) => [
      holds(
        walls(
          [
            `8,${-l} 7,${3 - l} 7,-58,5 2.2,-50,3 2.2,-8 1.2,0`,
            `-1.2,0 -2.2,-8 -2.2,-50,3 -7,-58,5 -7,${3 - l} -8,${-l}`,
          ],
          'glass',
        ),
        [0, 0],
      ),
      scale && marks([-7, 14 - l], [-7, -68], 50, 8),
      scale && times(6, (i) => letters(String(i * 10), [10, 14 - l + (i * (l - 82)) / 5], 7, { align: 'start' })),
      turningTap(0, -38, pose.draining ? 1 : open),
      neck(0, -l, 14),
    ],
    companions: [
      {
        label: 'Add burette holder',
        type: 'burette holder',
        // The holder is set 90 to the left and is given a length of 90, so the two numbers belong
        // together. Its height follows the burette: at length 420 it is placed at -231.
        place: ({ length: l }) => ({ at: [-90, -l * 0.55], with: { length: 90 } }),
      },
    ],
  }),
  piece('Eudiometer', {
    options: { ...graduated, ...labelled, length: length('Length', 300, 160, 420) },
    liquid: { amount: 0.55 },
    // Zero is at the closed top, where the gas gathers. The 30 steps cover `l - 36` units and
    // stand for 60, but only 0 to 50 are numbered, which is why six numbers are spaced by a sixth
    // of the scale. At length 300 they are 44 apart and '50' stands at -64. The options left in
    // `v` go to `label`.
    draw: ({ length: l, scale, ...v }) => [
      // The closed end is on top: the mouth stands in a trough, whose water stays in the tube.
      sealed(holds(walls([`12,0 10,-4 10,${-l},10 -10,${-l},10 -10,-4 -12,0`], 'glass'))),
      scale && marks([-10, 16 - l], [-10, -20], 30, 9),
      scale && times(6, (i) => letters(String(i * 10), [13, 16 - l + (i * (l - 36)) / 6], 7, { align: 'start' })),
      lines([`-6,${-l + 8} -16,${-l + 8}`, `6,${-l + 8} 16,${-l + 8}`], 'main'),
      label(v, [0, -l / 2], 8),
    ],
  }),
  piece('Thermometer', {
    kind: 'thermometer',
    options: {
      temperature: slider('Temperature', 20, -10, 110, 1, '°C'),
      scale: toggle('Numbers', true),
      length: length('Length', 260, 120, 420),
      bung: toggle('Bung'),
      /** How far above the tip; 0 = where one would hold it. */
      bungAt: spot(0),
    },
    draw: ({ temperature, scale, length: l, bung, bungAt }) => {
      // A `bungAt` of 0 counts as not set and gives 60 % of the length, so at length 260 the bung
      // sits at -156. It cannot be put exactly at the tip.
      const held = -(bungAt || l * 0.6);
      // Places a temperature on the stem: -10° at 14 % of the length and 110° at 92 %, so 120
      // degrees share 78 %. At length 260 a degree is 1.69 units, and 20° stands at -36.4 - 30 ×
      // 1.69 = -87.1. The 10 and 120 come from the slider's range and have to change with it.
      const y = (t: number) => -(l * 0.14) - ((t + 10) * l * 0.78) / 120;
      // Column, marks, numbers and grip all get their heights from `y`, which keeps the reading
      // true at every length. The 25 marks are 5° apart starting at -10°, so the even ones are the
      // tens and are drawn longer. With or without a bung, the fitting sits at `held`.
      return [
        bung ? placed(stopped({ diameter: BORE, length: 26, holes: 1 }, 'rubber'), [0, held]) : plug(0, held, PORT),
        turned(`0,${-l} 3.5,${-l},3.5 3.5,-14,2 3.5,0,3.5 0,0`, '#eef5f9'),
        disc(0, -7, 2.3, '#d8362f', 5.5, 'none'),
        lines([`0,-8 0,${y(temperature)}`], 'main', '#d8362f'),
        lines(each(25, (i) => `3.5,${y(i * 5 - 10)} ${i % 2 ? 2 : 0.9},${y(i * 5 - 10)}`)),
        scale && times(6, (i) => letters(String(i * 20), [6, y(i * 20)], 6.5, { align: 'start' })),
        readingGrip('temperature', temperature, -10, 110, [0, y(-10)], [0, y(110)]),
      ];
    },
  }),
  piece('Digital thermometer', {
    kind: 'thermometer',
    options: { temperature: slider('Temperature', 21.5, -50, 300, 0.5, '°C'), ...power },
    // There is no column to pull, so the grip travels sideways across the screen instead. Its 26
    // units cover 350 degrees, about 13.5 to a unit; the slider is the finer control.
    draw: ({ temperature, on }) => [
      turned('0,-120 1.8,-120 1.8,-6 0,0', 'metal'),
      box(-18, -205, 18, -118, '#e8edf0', 8),
      screen(-13, -198, 13, -176, temperature.toFixed(1), on),
      letters('°C', [0, -168], 7),
      disc(-7, -150, 4, 'dark'),
      disc(7, -150, 4, 'rubber'),
      lines(['-10,-132 10,-132', '-10,-127 10,-127']),
      readingGrip('temperature', temperature, -50, 300, [-13, -187], [13, -187]),
    ],
  }),
  piece('Balance', {
    options: { reading: slider('Reading', 0, 0, 500, 0.1, 'g'), ...power },
    // One decimal in the display matches the slider's step of 0.1; a finer step would be hidden by
    // the rounding. Other things can be set down on the surface at -71, which is the top of the
    // pan.
    draw: ({ reading, on }) => [
      plate('-95,-30,5 -80,-52,5 80,-52,5 95,-30,5 95,-5,4 -95,-5,4', 'plastic'),
      box(-84, -5, -66, 0, 'dark', 1),
      box(66, -5, 84, 0, 'dark', 1),
      box(-10, -64, 10, -52, 'metal'),
      box(-75, -71, 75, -64, 'metal', 3),
      screen(-40, -42, 40, -18, `${reading.toFixed(1)} g`, on),
      lamp(58, -25, on, '#59c26a', 4),
      disc(72, -25, 4, 'dark', undefined, 'thin'),
      top(0, -71, 144),
      foot(),
    ],
  }),
  piece('Triple Beam Balance', {
    options: { reading: slider('Reading', 165, 0, 610, 0.5, 'g') },
    draw: ({ reading }) => {
      // Splits the reading over three riders, largest first, as each later line needs what the
      // earlier ones left. 165 gives 100, 60 and 5. The caps matter at the upper end: 610 would
      // ask for six hundreds, but gets 5 × 100, 10 × 10 and a rest of 10, which puts all riders at
      // their last marks.
      const hundreds = Math.min(5, Math.floor(reading / 100));
      const tens = Math.min(10, Math.floor((reading - hundreds * 100) / 10));
      const rest = reading - hundreds * 100 - tens * 10;
      // Draws one beam with its rider. `share` runs from 0 to 1 over the 130 units between x -34
      // and 96. With one of five hundreds, the rider points to -34 + 26 = -8, where the number 100
      // stands.
      const beam = (y: number, share: number, steps: number, step: number): Parts => [
        box(-42, y - 3, 104, y + 3, '#f3f5f6', 1),
        marks([-34, y], [96, y], steps, 2.6),
        times(steps + 1, (i) => letters(String(i * step), [-34 + (i * 130) / steps, y + 6.8], 5)),
        plate(
          `${-34 + share * 130 - 5},${y - 7} ${-34 + share * 130 + 5},${y - 7} ${-34 + share * 130 + 5},${y + 4} ${-34 + share * 130},${y + 8} ${-34 + share * 130 - 5},${y + 4}`,
          'dark',
          'thin',
        ),
      ];
      // A single grip below the beams covers the whole 0 to 610, and the riders follow from the
      // split above. It has the same x range as the beams, but its position agrees with none of
      // the riders in general.
      return [
        plate('-110,-9,3 112,-9,3 116,0,2 -114,0,2', '#8fa3b0'),
        box(-62, -44, -46, -9, '#8fa3b0'),
        box(104, -66, 112, -9, '#8fa3b0'),
        lines(['100,-44 110,-44']),
        box(-90, -64, -84, -40, 'metal'),
        box(-110, -40, -40, -34, 'metal', 2),
        lines(['-84,-58 -42,-50'], 'main'),
        beam(-58, hundreds / 5, 5, 100),
        beam(-44, tens / 10, 10, 10),
        beam(-30, Math.min(1, rest / 10), 10, 1),
        box(-122, -74, -52, -66, 'metal', 3),
        readingGrip('reading', reading, 0, 610, [-34, -12], [96, -12]),
        top(-87, -74, 66),
        foot(),
      ];
    },
  }),
  piece('Beam Balance', {
    options: { lean: slider('Lean', 0, -1, 1, 0.05) },
    draw: ({ lean }) => {
      // Full lean is 0.22 radians, so at 1 the ends of the beam move in to about 78.1 and up or
      // down by about 17.5. Positive values lower the right side, because y grows downwards.
      const [dx, dy] = [80 * Math.cos(lean * 0.22), 80 * Math.sin(lean * 0.22)];
      // The pointer swings opposite to the lowered side, as it would if fixed at a right angle to
      // the beam. Its swing is held to 11 units so that it stays on the paper scale, which ends at
      // 12. The grip's 17.5 is the rounded drop of the beam's end and has to follow its length and
      // angle.
      return [
        turned('0,-150 3,-150 3,-14,5 38,-8,3 38,0 0,0', '#d9b45b'),
        plate('-16,-34 16,-34 16,-18 -16,-18', 'paper', 'thin'),
        marks([-12, -20], [12, -20], 10, -5),
        lines([`0,-146 ${-lean * 11},-26`], 'main', '#c8372d'),
        pan(-dx, -86 - dy),
        pan(dx, -86 + dy),
        bar(`${-dx},${-146 - dy} 0,-150 ${dx},${-146 + dy}`, 5, '#d9b45b'),
        disc(0, -150, 5, '#d9b45b'),
        readingGrip('lean', lean, -1, 1, [80, -146 - 17.5], [80, -146 + 17.5]),
        foot(),
      ];
    },
  }),
  piece('Dynamometer', {
    options: { force: slider('Force', 3, 0, 10, 0.1, 'N') },
    draw: ({ force }) => {
      // Ten units to a newton, the same as on the scale, where numbers 2 N apart are 20 units
      // apart.
      const y = force * 10;
      // Rod, hook, spring, red line and grip all move by `y`. At 3 N the red line stands at -128 +
      // 30 = -98, and the spring ends 2 above it. The spring keeps its 25 points and only spreads
      // them, with the first and last in the middle so that it hangs straight. The rod is listed
      // before the case, which is to hide its upper end.
      return [
        curve('0,-160 -7,-168 0,-176 7,-168 2,-161', 'main'),
        lines([`0,-20 0,${24 + y}`], 'main'),
        curve(`0,${24 + y} 8,${32 + y} 0,${40 + y} -8,${33 + y}`, 'main'),
        box(-14, -160, 14, 0, '#eef5f9', 5),
        lines([each(25, (i) => [i === 0 || i === 24 ? -5 : i % 2 ? -9 : -1, -150 + (i * (20 + y)) / 24])]),
        marks([13, -128], [13, -28], 20, -6, 4),
        times(6, (i) => letters(String(i * 2), [18, -128 + i * 20], 7, { align: 'start' })),
        letters('N', [18, -146], 8, { align: 'start' }),
        lines([`-8,${-128 + y} 13,${-128 + y}`], 'main', '#c8372d'),
        readingGrip('force', force, 0, 10, [0, 40], [0, 140]),
      ];
    },
  }),
  piece('Pycnometer', {
    options: { stopper: toggle('Stopper', true), ...labelled },
    liquid: { amount: 0.9 },
    // One option both draws the stopper and is handed to `sealed`, so a flask that looks open is
    // not treated as closed.
    draw: (v) => [
      sealed(holds(turned(roundFlask(30, 74, 8, 17, 8), 'glass')), v.stopper),
      v.stopper && [turned('0,-104 3,-104 3,-86,4 9,-82,3 9,-76 8,-72 7,-56 0,-56', 'glass'), lines(['0,-104 0,-56'])],
      label(v, [0, -26], 9),
      neck(0, -74, 16),
      foot(),
    ],
  }),
  piece('Hydrometer', {
    options: { density: slider('Density', 1, 0.7, 1.3, 0.01, 'g/cm³'), liquid: toggle('Cylinder with liquid', true) },
    draw: ({ density, liquid }) => {
      // How far the float shifts from where it rests at density 1. Its numbers are 9 units apart
      // for each 0.1, hence 90 for a whole unit. In a liquid of 0.7 it sinks by 27; at 1.3 it
      // rises by 27.
      const sunk = 30 * (1 - density) * 3;
      const level = -170;
      // The float's '1.0' is at -12 in its own coordinates, and the 12 added to the offset brings
      // it to the surface. At 0.7 the number is at -39, and -39 - 170 + 27 + 12 is again -170. The
      // front of the cylinder comes after the float so that the float appears inside it. The grip
      // follows the top of the stem, 80 above the float's origin.
      return [
        liquid && plate('-20,-170 20,-170 20,-7,4 -20,-7,4', 'water', 'none'),
        placed(
          [
            turned('0,-80 3,-80,3 3,20,5 9,32,8 9,66,9 3,76,4 3,84,3 0,84', '#f4fbff'),
            // What stands at the surface is the density.
            lines(each(13, (i) => `-3,${-39 + i * 4.5} ${i % 2 ? -0.5 : 2},${-39 + i * 4.5}`)),
            times(7, (i) => letters((0.7 + i / 10).toFixed(1), [5, -39 + i * 9], 5, { align: 'start' })),
            turned('0,64 8,64,3 8,66,8 3,76,3 0,83', 'dark', 'thin'),
          ],
          [0, level + sunk + 12],
        ),
        liquid && [
          turned('23,-200 20,-196 20,-7,4 0,-7', 'ink'),
          box(-28, -7, 28, 0, 'glass', 3),
          lines(['-20,-170 20,-170'], 'thin', '#4f7e8f'),
        ],
        readingGrip('density', density, 0.7, 1.3, [0, -158 + 27 - 80], [0, -158 - 27 - 80]),
        foot(),
      ];
    },
  }),
  piece('Manometer', {
    options: { pressure: slider('Pressure', 0, -1, 1, 0.05), ...graduated, color: color('Liquid', '#e33d4d') },
    draw: ({ pressure, scale, color }) => {
      const rise = pressure * 42;
      // Pressure on the left pushes that surface down and the right one up by the same amount, so
      // the quantity of liquid stays the same. At pressure 1 they stand at -54 and -138, 84 apart.
      const [left, right] = [-96 + rise, -96 - rise];
      // The liquid is a band along the middle of the tube, at x -26 and 26, and its width of 9
      // fills the gap between walls at 21.5 and 30.5. The scales are centred on -96, the level at
      // rest. The grip follows the right surface, from -54 at -1 to -138 at 1.
      return [
        scale && [
          box(-14, -150, 14, -40, 'paper', 2, 'thin'),
          marks([-14, -46], [-14, -146], 20, 8),
          marks([14, -46], [14, -146], 20, -8),
        ],
        cased(
          walls(
            [
              '-60,-160 -30.5,-160,8 -30.5,0,30.5 30.5,0,30.5 30.5,-214,4 60,-214',
              '60,-223 21.5,-223,12 21.5,-9,21.5 -21.5,-9,21.5 -21.5,-169,12 -60,-169',
            ],
            'glass',
          ),
          bar(`-26,${left} -26,-4.5,26 26,-4.5,26 26,${right}`, 9, color, 'none'),
        ),
        readingGrip('pressure', pressure, -1, 1, [26, -54], [26, -138]),
        joint(-60, -164.5, 270, 9),
        joint(60, -218.5, 90, 9),
      ];
    },
  }),
  piece('Ruler', {
    options: { length: length('Length', 150, 50, 500), ...graduated },
    draw: ({ length: l, scale }) => {
      // One unit is a millimetre. Only whole centimetres are marked: at length 155 the marks stop
      // at 15, and the last 5 units stay blank.
      const [w, cm] = [l / 2, Math.floor(l / 10)];
      // The ruler is centred on its origin, so the grip at the right end returns twice its x:
      // pulled to 100, it makes the ruler 200 long and the left end moves as well. Marks for whole
      // centimetres are the longest, those for halves come next.
      return [
        box(-w - 5, -14, w + 5, 14, '#f6dfa4'),
        scale && [
          bold(
            lines(each(cm * 10 + 1, (i) => `${-w + i},-14 ${-w + i},${i % 10 === 0 ? -5 : i % 5 === 0 ? -8 : -10.5}`)),
            0.4,
          ),
          times(cm + 1, (i) => letters(String(i), [-w + i * 10, 0], 6)),
          letters('cm', [5 - w, 9], 6),
        ],
        grip([w, 0], ([x]) => ({ length: x * 2 }), { free: { x: 1, y: 0 }, reading: true }),
      ];
    },
  }),
  piece('Tape measure', {
    options: { length: length('Length', 100, 20, 400), ...graduated },
    // Marks and numbers are counted back from `l`, so they travel with the hook when the tape is
    // pulled out. At length 100 the '1' stands at 90. A number is left out when it would come
    // within 8 units of the start of the tape: '9' at 10 is drawn, '10' is not. The case comes
    // later in the list to cover the inner end.
    draw: ({ length: l, scale }) => [
      box(0, -4, l, 10, '#ffe27a'),
      scale && [
        // It measures from the hook.
        bold(
          lines(each(Math.floor(l / 2), (i) => `${l - i * 2 - 2},-4 ${l - i * 2 - 2},${(i + 1) % 5 ? -0.5 : 3}`)),
          0.6,
        ),
        times(Math.floor(l / 10), (i) => l > i * 10 + 18 && letters(String(i + 1), [l - i * 10 - 10, 6.4], 5)),
      ],
      box(l - 1, -6, l + 3, 16, 'metal'),
      plate('-64,-44,16 -6,-44,14 4,-4,4 4,14,4 -64,14,10', '#e0a32e'),
      disc(-32, -15, 18, '#f3c55b'),
      letters('m', [-32, -15], 12),
      grip([l, 3], ([x]) => ({ length: x }), { free: { x: 1, y: 0 }, reading: true }),
    ],
  }),
  piece('Vernier Caliper', {
    type: 'vernier',
    options: { opening: slider('Opening', 20, 0, 100, 0.1, 'mm') },
    // A millimetre is 1.9 units, both on the fixed scale and in the shift of the slide, so the
    // numbers 0 to 10 are centimetres. A vernier division is nine tenths of that, 1.71. At 20.3 mm
    // its third division lies at -62 + 38.57 + 5.13 = -18.3, exactly on the scale's 23 mm mark,
    // which gives the 3 tenths.
    draw: ({ opening: d }) => [
      plate('-90,-12 140,-12 140,8 -74,8 -74,60 -82,66 -90,40', 'metal'),
      plate('-90,-12 -74,-12 -74,-34', 'metal'),
      bold(lines(each(101, (i) => `${-62 + i * 1.9},8 ${-62 + i * 1.9},${i % 10 ? (i % 5 ? 5 : 3.5) : 1}`)), 0.6),
      times(11, (i) => letters(String(i), [-62 + i * 19, -4], 6)),
      placed(
        [
          plate('-74,6 -30,6 -30,24 -58,24 -58,40 -66,66 -74,60', '#dfe6ea'),
          plate('-74,-12 -74,-34 -56,-14 -30,-14 -30,-10 -74,-10', '#dfe6ea'),
          // Ten divisions cover nine millimetres.
          bold(lines(each(11, (i) => `${-62 + i * 1.71},8 ${-62 + i * 1.71},${i % 5 ? 12 : 15}`)), 0.6),
          letters('0', [-62, 19.5], 4.5),
          letters('10', [-62 + 17.1, 19.5], 4.5),
          disc(-46, -17, 4, 'dark', 3),
        ],
        [d * 1.9, 0],
      ),
      readingGrip('opening', d, 0, 100, [-66, 50], [-66 + 190, 50]),
    ],
  }),
  piece('Protractor', {
    options: { angle: slider('Angle', 60, 0, 180, 1, '°'), ...graduated },
    draw: ({ angle, scale }) => {
      // Angles run anticlockwise from the right; the sine is negated because y grows downwards.
      // `at(90, 46)` is the point straight above the centre.
      const at = (a: number, r: number): XY => [r * Math.cos((a * Math.PI) / 180), -r * Math.sin((a * Math.PI) / 180)];
      // Beyond 180° the arctangent jumps to negative values. Adding 360 in the lower left quarter
      // keeps the angle next to the 180 end: a pull to (-10, 1) gives about 185.7 instead of
      // -174.3. The numbers are turned by their angle so that 90 stands upright.
      return [
        plate(path(arc(0, 0, 80, -90, 90), '80,10,3 -80,10,3'), '#d9ecf5b0'),
        lines([arc(0, 0, 46, -90, 90), '-80,0 80,0', '0,0 0,-46']),
        scale && [
          lines(each(37, (i) => [at(i * 5, 80), at(i * 5, i % 2 ? 76 : 72)])),
          // Those at both ends stand above the base line.
          times(7, (i) =>
            letters(String(i * 30), at(Math.min(173, Math.max(6, i * 30)), 62), 7, { angle: 90 - i * 30 }),
          ),
        ],
        lines([[[0, 0], at(angle, 94)]], 'main', '#c8372d'),
        disc(0, 0, 2, '#c8372d', undefined, 'thin'),
        grip(at(angle, 94), ([x, y]) => ({ angle: (Math.atan2(-y, x) * 180) / Math.PI + (y > 0 && x < 0 ? 360 : 0) }), {
          reading: true,
        }),
      ];
    },
  }),
  piece('pH Paper Pack', {
    options: { open: toggle('Open', true) },
    // The five strips fan out around the middle one, each 8 units and 7° further. Their lower ends
    // at -46 lie inside the box, which is listed after them to hide those ends. Seven swatches of
    // 7.43 fill the 52 units from -26 to 26, so another colour needs a narrower step.
    draw: ({ open }) => [
      open && times(5, (i) => placed(box(-4, -60, 4, 0, '#f2d04a', 0, 'thin'), [(i - 2) * 8, -46], (i - 2) * 7)),
      box(-32, -56, 32, 0, '#f7f7f2', 3),
      open ? lines(['-32,-50 32,-50']) : plate('-32,-56,3 32,-56,3 32,-49 0,-40 -32,-49', '#e9eef1'),
      letters('pH 1–14', [0, -30], 10),
      ['#d8352d', '#ef8a2c', '#f2d04a', '#6cb648', '#2f8f7c', '#3a62ad', '#6b3d90'].map((ink, i) =>
        box(-26 + i * 7.43, -18, -18.57 + i * 7.43, -7, ink, 0, 'thin'),
      ),
      foot(),
    ],
  }),
  piece('pH Paper Strip', {
    type: 'ph paper',
    kind: 'strip',
    options: { color: color('Colour', '#ef8a2c'), dipped: slider('Dipped part', 0.35, 0, 1, 0.05, '%') },
    // `dipped` is a share of the strip's 100 units, counted from the bottom: 0.35 colours it up to
    // -35. At 0 the coloured box is left out, as it would have no height.
    draw: ({ color, dipped }) => [
      box(-6, -100, 6, 0, '#f2d04a', 1),
      dipped > 0 && box(-6, -100 * dipped, 6, 0, color, 1),
      readingGrip('dipped', dipped, 0, 1, [26, 0], [26, -100]),
    ],
  }),
  piece('pH Probe', {
    options: { ph: slider('pH', 7, 0, 14, 0.1), ...power },
    draw: ({ ph, on }) =>
      handMeter(
        ph.toFixed(1),
        'pH',
        on,
        probeBody([turned('4,-30 4,-6,4 0,-6', 'glass'), disc(0, -4, 4.5, '#cfe6f1')]),
      ),
  }),
  piece('Litmus paper', {
    kind: 'strip',
    options: {
      paper: choice('Paper', { '#5f79c9': 'Blue', '#e06a7a': 'Red' }, '#5f79c9'),
      color: color('Dipped colour', '#e06a7a'),
      dipped: slider('Dipped part', 0.35, 0, 1, 0.05, '%'),
    },
    // The keys of the paper choice are the colours themselves and go straight to the box. The
    // dipped colour is a separate option and does not change with the paper.
    draw: ({ paper, color, dipped }) => [
      box(-6, -100, 6, 0, paper, 1),
      dipped > 0 && box(-6, -100 * dipped, 6, 0, color, 1),
      readingGrip('dipped', dipped, 0, 1, [26, 0], [26, -100]),
    ],
  }),
  piece('Conductimeter', {
    options: { reading: slider('Reading', 1.41, 0, 20, 0.01, 'mS/cm'), ...power },
    // Two decimals match the slider's step of 0.01, so 1.41 is shown without loss.
    draw: ({ reading, on }) =>
      handMeter(
        reading.toFixed(2),
        'mS/cm',
        on,
        probeBody([
          box(-4, -30, 4, -2, 'glass', 1),
          box(-2.5, -22, -1, -6, 'dark', 0, 'thin'),
          box(1, -22, 2.5, -6, 'dark', 0, 'thin'),
        ]),
      ),
  }),
  piece('Oxygen Saturation Probe', {
    type: 'oxsat probe',
    options: { reading: slider('Reading', 0.98, 0, 1, 0.01, '%'), ...power },
    // The reading is stored as a share and multiplied only for display. Rounding also removes the
    // trace of floating-point error, as 0.57 × 100 comes out slightly below 57.
    draw: ({ reading, on }) =>
      handMeter(
        `${(reading * 100).toFixed(0)} %`,
        'O₂',
        on,
        probeBody([
          box(-6.5, -32, 6.5, -4, '#e8edf0', 2),
          disc(0, -4, 6.5, 'rubber', 2, 'thin'),
          lines(['-6.5,-24 6.5,-24']),
        ]),
      ),
  }),
  piece('Spectrophotometer', {
    options: { reading: slider('Absorbance', 0.42, 0, 3, 0.01), ...power },
    draw: ({ reading, on }) => [
      plate('-95,0,6 -95,-58,8 -30,-66,6 95,-66,8 95,0,6', 'plastic'),
      plate('-84,-58,4 -36,-65,4 -36,-88,6 -84,-88,6', '#8fa3b0'),
      lines(['-84,-64 -36,-64']),
      screen(-18, -56, 54, -28, `A = ${reading.toFixed(2)}`, on),
      times(6, (i) => box(-16 + i * 12, -20, -8 + i * 12, -12, i === 5 ? 'rubber' : '#f4f7f9', 1.5, 'thin')),
      lamp(76, -44, on, '#59c26a', 3.5),
      foot(),
    ],
  }),
  piece('Spectrophotometer (Schematic)', {
    type: 'spectrophotometer-s',
    options: { names: toggle('Part names', true), color: color('Light', '#3ac433') },
    // The light takes the chosen colour only behind the prism, and the sample gets a see-through
    // tint of the same colour. The 0.42 is fixed text, as this drawing has no reading option.
    // Every second name is set 10 lower to keep neighbours apart.
    draw: ({ names, color }) => [
      lines(['-112,0 -72,0'], 'main', '#e0a32e'),
      lines(['-48,0 -6,0', '20,0 64,0'], 'main', color),
      [disc(-128, 0, 15, '#fff2a8'), lines(['-138.6,-10.6 -117.4,10.6', '-138.6,10.6 -117.4,-10.6'], 'main')],
      plate('-72,14 -48,14 -60,-14', '#d9ecf5b0'),
      box(-36, -18, -32, -3, 'dark'),
      box(-36, 3, -32, 18, 'dark'),
      box(-6, -20, 20, 20, 'glass'),
      box(-3, -12, 17, 17, clear(color, '66'), 0, 'none'),
      plate(path('64,-14', arc(64, 0, 14, 0, 180)), 'dark'),
      lines(['78,0 92,0'], 'main'),
      box(92, -16, 132, 16, 'plastic', 3),
      screen(97, -9, 127, 9, '0.42'),
      names &&
        (
          [
            ['Lamp', -128],
            ['Prism', -64],
            ['Slit', -34],
            ['Sample', 7],
            ['Detector', 68],
            ['Reading', 114],
          ] as const
        ).map(([text, x], i) => letters(text, [x, i % 2 ? 42 : 32], 8)),
    ],
  }),
  piece('Spectronic 20', {
    type: 'spec20',
    options: { reading: slider('Transmittance', 0.6, 0, 1, 0.01, '%'), ...power },
    // Switched off, the needle falls to 0, but the option keeps its value and the grip stays where
    // it was, so the reading returns when the power does.
    draw: ({ reading, on }) => [
      plate('-90,0,4 -90,-52,6 -66,-92,6 66,-92,6 90,-52,6 90,0,4', '#7f9bb0'),
      plate('-34,-50,3 -30,-86,3 62,-86,3 70,-50,3', 'paper', 'thin'),
      dial(18, -34, 44, on ? reading : 0, 84),
      box(-64, -104, -44, -84, 'dark', 2),
      knob(-60, -22, 11, on ? 0.5 : 0),
      knob(0, -22, 11, 0.4),
      lamp(-60, -44, on),
      letters('%T', [-14, -56], 6),
      readingGrip('reading', reading, 0, 1, [-20, -14], [60, -14]),
      foot(),
    ],
  }),
];

/**
 * Draws a syringe with its nozzle upwards, ending at y -112; the callers turn it afterwards.
 * `most` is the number at the end of the scale, and `angle` has to be the same turn that the
 * caller applies, since it is used to set the numbers level again.
 */
const syringe = (
  v: { drawn: number; scale: boolean },
  width: number,
  tip: Parts,
  look: 'glass' | '#f4f7f9aa',
  most: number,
  angle: Deg,
): Parts => {
  // `out` is how far the plunger has been pulled. Its face lies at `out - 112`, and the 14 puts it
  // on the zero mark at -98 when nothing is drawn. At 0.4 it stands at -58, which reads 40 on a
  // scale to 100.
  const [r, out] = [width / 2, 14 + v.drawn * 100];
  // The liquid's outline ends at the plunger's face, so both move together. The small space below
  // the zero mark belongs to it even with the plunger fully in. The grip runs from 53 to 153, the
  // plunger's outer end at 0 and at 1, and has to change with the 14 and the 39.
  return [
    cased(
      walls([`${r},20 ${r},-100,4 2.5,-104,2 2.5,-112`, `-2.5,-112 -2.5,-104,2 ${-r},-100,4 ${-r},20`], look),
      // What was drawn in, between the nozzle and the plunger.
      holds(
        plate(
          `${r},${out - 112} ${r},-100,4 2.5,-104,2 2.5,-112 -2.5,-112 -2.5,-104,2 ${-r},-100,4 ${-r},${out - 112}`,
          'ink',
          'none',
        ),
        [0, -112],
      ),
    ),
    box(-r + 1, out - 112, r - 1, out - 104, look === 'glass' ? 'glass' : 'dark', 1),
    box(-3, out - 104, 3, out + 34, look === 'glass' ? 'glass' : 'plastic'),
    box(-r - 3, out + 34, r + 3, out + 39, look === 'glass' ? 'glass' : 'plastic', 2),
    lines([`${-r - 9},20 ${r + 9},20`], 'main'),
    v.scale && marks([-r, -98], [-r, 2], 20, r * 0.7),
    v.scale && times(6, (i) => letters(String((i * most) / 5), [r * 0.62, -98 + i * 20], 5.5, { angle: -angle })),
    tip,
    readingGrip('drawn', v.drawn, 0, 1, [0, 53], [0, 153]),
    joint(0, -112, 0, PORT),
  ];
};
/**
 * A share of the full stroke, not a volume, so both syringes can use it with different scales.
 */
const drawn = { drawn: slider('Plunger', 0.4, 0, 1, 0.01, '%'), ...graduated };
const drops = { drops: slider('Drops', 0, 0, 5) };
/**
 * Drops hang one below the other, 14 apart. By default the first starts 4 below the origin, where
 * the droppers have their tip; the fifth ends at 4 + 56 + 9 = 69.
 */
const dripping = (count: number, x = 0, y = 4) =>
  times(count, (i) =>
    smooth(
      `${x},${y + i * 14},0 ${x + 2.6},${y + 6 + i * 14} ${x},${y + 9 + i * 14} ${x - 2.6},${y + 6 + i * 14}`,
      'water',
      'thin',
    ),
  );

/**
 * The pipettes above refer to 'suction pear' in this list by name, so its label cannot change
 * alone.
 */
export const extraction = [
  piece('Pump', {
    options: { on: toggle('Pumping') },
    // The outlet pipe, the joint and the hose companion all use the point (34, -24). Move one and
    // the hose no longer meets the outlet.
    draw: ({ on }) => [
      turned('0,-150 5,-150 5,-20 0,-20', 'metal'),
      box(-30, -160, 30, -150, 'dark', 5),
      turned('0,-104 14,-104,3 14,-10,3 0,-10', '#5c8fc4'),
      box(-34, -10, 34, 0, 'dark', 3),
      pipe('14,-24 34,-24', PORT, 'metal'),
      on && [arrow('-44,-152 -44,-112', '#c8372d'), arrow('40,-36 64,-36', '#c8372d')],
      joint(34, -24, 90, PORT),
      foot(),
    ],
    companions: [hose('Add rubber tube', 34, -24)],
  }),
  piece('Suction Pear', {
    options: { color: color('Colour', '#c9705c') },
    // The opening faces down, 4 below the origin. A pipette places the pear's origin at its own
    // upper end, so the neck overlaps the glass by those 4 units.
    draw: ({ color }) => [
      smooth('4,-14 20,-34 24,-54 14,-74 0,-80 -14,-74 -24,-54 -20,-34 -4,-14', color),
      box(-5, -18, 5, 4, color, 2),
      curve('-14,-60 -17,-50 -15,-40', 'thin', '#ffffff'),
      joint(0, 4, 180, PORT),
    ],
  }),
  piece('Dropper Pipette', {
    options: { ...drops, color: color('Bulb', '#c9705c') },
    liquid: { amount: 0.3, drains: true },
    draw: (v) => [
      holds(walls(['4,-98 4,-24,6 1.2,-10 1.2,0', '-1.2,0 -1.2,-10 -4,-24,6 -4,-98'], 'glass'), [0, 0]),
      smooth('5,-96 8,-112 9,-126 5,-140 0,-143 -5,-140 -9,-126 -8,-112 -5,-96', v.color),
      box(-6.5, -100, 6.5, -94, v.color, 2),
      dripping(v.drops),
    ],
  }),
  piece('Pipette Bottle', {
    options: { color: color('Bulb', '#3f3f46'), stopper: toggle('Pipette in it', true), ...labelled },
    liquid: { amount: 0.55 },
    // The pipette's stem comes first so that it shows through the tinted glass, while its cap and
    // bulb come last to cover the neck. The look of the glass is replaced after `turned` and
    // before `holds`, with a half-clear brown.
    draw: (v) => [
      v.stopper && walls(['2.5,-70 2.5,-14 1,-6', '-1,-6 -2.5,-14 -2.5,-70'], 'glass', 'thin'),
      sealed(holds({ ...turned('12,-76 12,-70,3 24,-60,9 24,0,5 0,0', 'glass'), look: '#d9a05a66' }), v.stopper),
      box(-19, -48, 19, -16, 'paper', 1, 'thin'),
      label(v, [0, -32], 9),
      v.stopper && [
        box(-14, -84, 14, -68, v.color, 2),
        smooth('7,-84 9,-96 7,-110 0,-114 -7,-110 -9,-96 -7,-84', v.color),
      ],
      foot(),
    ],
  }),
  piece('Plastic Pipette', {
    options: drops,
    liquid: { amount: 0.3, drains: true },
    // Bulb and stem are one wall: both sides meet at (0, -150), which closes the top. The marks
    // have no option and are always drawn.
    draw: (v) => [
      holds(
        walls(
          [
            '0,-150 6,-148,4 8,-136,5 8,-112,5 3,-98,5 3,-24 1,0',
            '-1,0 -3,-24 -3,-98,5 -8,-112,5 -8,-136,5 -6,-148,4 0,-150',
          ],
          '#f4f7f9aa',
        ),
        [0, 0],
      ),
      marks([-3, -30], [-3, -80], 5, 4),
      dripping(v.drops),
    ],
  }),
  piece('Micropipette', {
    options: { volume: slider('Volume', 100, 0, 1000, 5, 'µl'), tip: toggle('Tip', true) },
    // The volume is padded to four digits, set one below the other: 100 reads 0, 1, 0, 0 from the
    // top. Four digits fit the window and the slider's limit of 1000; a higher limit would need a
    // taller window.
    draw: ({ volume, tip }) => [
      tip && plate('-4,-38 4,-38 1,0 -1,0', '#f7e08aaa'),
      plate('-4,-96 4,-96 3.2,-30 -3.2,-30', 'plastic'),
      box(-2.5, -232, 2.5, -214, 'metal'),
      box(-8, -238, 8, -230, '#e0a32e', 3),
      plate('-10,-214,4 10,-214,4 11,-150,6 5,-94,3 -5,-94,3 -11,-150,6', '#5c8fc4'),
      plate('-10,-206,4 -30,-202,6 -28,-192,4 -10,-196', '#5c8fc4'),
      box(-5.5, -202, 5.5, -164, 'paper', 1, 'thin'),
      [...String(Math.round(volume)).padStart(4, '0')].map((digit, i) => letters(digit, [0, -197.5 + i * 9.6], 8)),
    ],
  }),
  piece('Microplate', {
    options: {
      wells: choice('Wells', { '96': '96 wells', '24': '24 wells', '6': '6 wells' }, '96'),
      filled: slider('Filled', 0.25, 0, 1, 0.01, '%'),
      color: color('Colour', '#ca57a4'),
    },
    draw: ({ wells, filled, color }) => {
      const [columns, rows] = { '96': [12, 8], '24': [6, 4], '6': [3, 2] }[wells];
      // The wells share 108 units of width, which makes the spacing 9, 18 or 36 for 96, 24 or 6
      // wells.
      const step = 108 / columns;
      return [
        plate('-64,-43,4 64,-43,4 64,43,4 -56,43,3 -64,35,3', 'plastic'),
        box(-58, -37, 58, 37, '#f4f7f9', 3, 'thin'),
        times(columns * rows, (i) => {
          // Counts down each column before moving to the next one, so filling starts at the top
          // left and goes on column by column.
          const [column, row] = [Math.floor(i / rows), i % rows];
          // The share is rounded to whole wells: 0.25 fills 24 of 96, and of 6 it fills 2, since
          // 1.5 is rounded up.
          const full = i < Math.round(filled * columns * rows);
          // Rows are centred on y 0 and never spaced wider than the columns. With 96 wells the
          // first one lies at (-49.5, -31.5).
          const at: XY = [-54 + (column + 0.5) * step, (row + 0.5 - rows / 2) * Math.min(step, 72 / rows)];
          // A radius of 0.4 of the spacing leaves a fifth of it free between neighbours.
          return disc(at[0], at[1], Math.min(step, 72 / rows) * 0.4, full ? color : '#ffffff', undefined, 'thin');
        }),
      ];
    },
  }),
  piece('Gas Syringe', {
    options: drawn,
    liquid: { amount: 0 },
    // The 270 appears twice on purpose: once to turn the syringe on its side, once so that its
    // numbers are turned back.
    draw: (v) => placed(syringe(v, 30, [], 'glass', 100, 270), [0, 0], 270),
  }),
  piece('Syringe', {
    options: { ...drawn, needle: toggle('Needle') },
    liquid: { amount: 0, drains: true },
    // The needle is drawn as the tip, from just inside the nozzle at -110 out to -160. The joint
    // stays at the nozzle whether or not the needle is shown.
    draw: (v) =>
      placed(
        syringe(
          v,
          22,
          v.needle && [box(-4, -122, 4, -110, '#5c8fc4', 1), box(-0.8, -160, 0.8, -122, 'metal', 0, 'thin')],
          '#f4f7f9aa',
          10,
          180,
        ),
        [0, 0],
        180,
      ),
  }),
  piece('Needle', {
    options: { color: color('Hub', '#5c8fc4'), length: length('Length', 60, 20, 150) },
    // The origin lies where shaft and hub meet, so a new length moves only the point at `-l`, cut
    // at a slant. The joint at the hub's open end, y 21, stays in place.
    draw: ({ color, length: l }) => [
      plate(`-1,${-l + 3} 1,${-l} 1,0 -1,0`, 'metal'),
      turned('0,0 3,0 4.5,8 4.5,18 6.5,18 6.5,21 0,21', color),
      joint(0, 21, 180, PORT),
    ],
  }),
];
