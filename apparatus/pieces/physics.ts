/*
 * Builds three lists of drawable physics pieces: electricity, optics and dynamics. A piece couples
 * its options with a draw function that turns the current values into nested parts, listed back to
 * front so that later ones cover earlier ones. Grips close the loop: a draw places a handle from
 * an option's value, and the handle's callback turns a dragged point back into that option, so the
 * two formulas must stay inverses. The page's y grows downwards, and angles given to arc count
 * clockwise from straight up. Companions offer a neighbouring piece and work out where it must lie
 * to meet this one.
 */
import { arc, curved, each, path, turn, type XY } from '../drawing/geometry';
import {
  arrow,
  bar,
  bold,
  box,
  curve,
  dashed,
  disc,
  foot,
  grip,
  holed,
  INK,
  joint,
  letters,
  lines,
  type Parts,
  placed,
  plate,
  rays,
  times,
} from '../drawing/parts';
import { choice, color, labelled, length, type Pose, piece, slider, toggle, when } from '../piece';
import { bentGrips, bentWay, endGrips, freeEnds, freePoint, heading, pointOf } from './ends';
import { dial, knob, lamp, readingGrip, screen } from './fittings';

/** Half the length of a circuit symbol: its ends lie 60 apart, so that symbols, wires and a grid of 10 meet. */
const HALF = 30;
const LEAD = 2;

/** A circuit symbol: its body between leads, which begin `reach` from the middle, and its label above. */
const symbol = (reach: number, body: Parts, v?: { text: string; chem: boolean }, height = 12): Parts => [
  lines([`${-HALF},0 ${-reach},0`, `${reach},0 ${HALF},0`], 'main'),
  body,
  v && letters(v.text, [0, -height - 8], 10, { chem: v.chem }),
  joint(-HALF, 0, 270, LEAD),
  joint(HALF, 0, 90, LEAD),
];
/** Half of a wire as it is placed. */
const WIRE = 80;
/** A wire at each of two terminals, `x` to either side. */
const wires = (x = HALF, y = 0) =>
  (
    [
      ['Add wire', 1],
      ['Add wire on the left', -1],
    ] as const
  ).map(([label, side]) => ({
    label,
    type: 'wire',
    // The terminal offset scales with the piece while the half wire does not, because the new wire
    // has its own size. At size 1 the middle lies at 30 + 80 = 110, at size 2 at 60 + 80 = 140,
    // and the near end meets the terminal both times.
    place: ({ size }: { size: number }) => ({ at: [side * (x * size + WIRE), y * size] as const }),
  }));
/**
 * One body shared by the resistor and the symbols derived from it. Its edges at 15 to either side
 * must agree with the reach of 15 those pieces pass to symbol, or the leads would leave a gap or
 * run into the box.
 */
const resistor = box(-15, -5, 15, 5, 'paper');
/** The two arrows of light that falls on a part or leaves it. */
const light = (from: XY, to: XY, ink = INK): Parts =>
  [0, 7].map((x) =>
    arrow(
      [
        [from[0] + x, from[1]],
        [to[0] + x, to[1]],
      ],
      ink,
      'thin',
      5,
    ),
  );

/** A symbol's letter stays upright in a branch that runs down the page. */
const sign = (letter: string, size: number, { tilt }: Pose) => letters(letter, [0, 0], size, { angle: -tilt });

/**
 * Gives the whole definition of a measuring piece, for both its circuit symbol and its instrument.
 * A centred scale runs from −max to max and starts at 0; otherwise it runs from 0 and starts at 40
 * % of max, so 2 for a maximum of 5.
 */
const meter = (letter: string, unit: string, max: number, centred = false) => {
  // Handed to `when`, which ties the reading to the instrument form, as the symbol has no pointer
  // to show it.
  const isDial = (a: Record<string, unknown>) => a.form === 'dial';
  return {
    kind: 'meter',
    companions: wires(),
    options: {
      form: choice('Form', { symbol: 'Symbol', dial: 'Instrument' }, 'symbol'),
      reading: when(isDial, slider('Reading', centred ? 0 : max * 0.4, centred ? -max : 0, max, max / 100, unit)),
      ...labelled,
    },
    draw: (v: { form: 'symbol' | 'dial'; reading: number; text: string; chem: boolean }, pose: Pose): Parts => {
      // The symbol needs the pose because its letter is turned back against the tilt; the
      // instrument below turns as a whole.
      if (v.form === 'symbol') return symbol(12, [disc(0, 0, 12, 'paper'), sign(letter, 14, pose)], v, 12);
      const min = centred ? -max : 0;
      // Position on the scale from 0 to 1. A centred meter of 50 that reads 0 gives 50 / 100 =
      // 0.5, the middle; an ammeter of 5 that reads 2 gives 0.4. It needs max above min, which a
      // positive max ensures.
      const share = (v.reading - min) / (max - min);
      return [
        plate('-46,-70,7 46,-70,7 46,16,7 -46,16,7', '#3f4a55'),
        plate('-40,-64,5 40,-64,5 40,-18,3 -40,-18,3', 'paper', 'thin'),
        dial(0, -16, 40, share, 90),
        letters(letter, [-28, -27], 11),
        [min, max].map((end, i) => letters(String(end).replace('-', '−'), [i ? 33 : -33, -52], 6)),
        disc(-30, 2, 6, '#2b3947'),
        disc(30, 2, 6, '#c8372d'),
        joint(-30, 2, 180, LEAD),
        joint(30, 2, 180, LEAD),
        letters(v.text, [0, 26], 10, { chem: v.chem }),
        readingGrip('reading', v.reading, min, max, [-28, -44], [28, -44]),
      ];
    },
  };
};

/** Loops of wire round a core, seen from the side: the front half of each turn. */
const winding = (count: number, x0: number, x1: number, r: number, ink = '#b8703a'): Parts =>
  times(count, (i) => {
    // Width of page for one turn: 5 turns between −32 and 32 get 12.8 each. The curve below is
    // laid out in fractions of it, so the slant follows the spacing.
    const step = (x1 - x0) / count;
    // The half step puts each turn in the middle of its share, so the coil stays centred between
    // x0 and x1.
    const x = x0 + (i + 0.5) * step;
    // The wire is at most 4 thick and thins when turns crowd, so that neighbours stay apart. Over
    // a length of 104, 10 turns would give 6.4 and are held at 4, while 20 turns give about 3.2.
    return bar(
      curved(
        `${x - step * 0.3},${r} ${x - step * 0.45},${r * 0.7} ${x + step * 0.2},${-r * 0.7} ${x + step * 0.3},${-r}`,
      ),
      Math.min(4, step * 0.62),
      ink,
      'thin',
    );
  });

export const electricity = [
  piece('Wire', {
    options: { ...freeEnds(160), ...freePoint('A', -40, 0), ...freePoint('B', 40, 0), color: color('Colour', INK) },
    // The way has its ends at index 0 and 3 and its bends at 1 and 2. Each joint takes its heading
    // from the neighbouring bend towards the end, so it faces outwards however the wire is bent.
    draw: (v) => {
      const way = bentWay(v);
      return [
        lines([way], 'main', v.color),
        joint(...way[0], heading(way[1], way[0]), LEAD),
        joint(...way[3], heading(way[2], way[3]), LEAD),
        bentGrips(v, 'corners', 'connectable'),
      ];
    },
  }),
  piece('Electric cell', {
    kind: 'symbol',
    companions: wires(),
    options: { signs: toggle('Signs'), ...labelled },
    // The long plate on the left is the positive one. The plates stand at −3 and 3, exactly where
    // the leads stop.
    draw: (v) =>
      symbol(
        3,
        [
          lines(['-3,-12 -3,12', '3,-6 3,6'], 'main'),
          v.signs && [letters('+', [-10, -9], 9), letters('−', [10, -9], 9)],
        ],
        v,
      ),
  }),
  piece('Battery', {
    kind: 'symbol',
    companions: wires(),
    options: { cells: slider('Cells', 3, 2, 6), signs: toggle('Signs'), ...labelled },
    draw: (v) => {
      // The row widens with the number of cells: 3 cells reach 11, and the largest choice of 6
      // reaches 23, which still leaves a lead before the terminal at 30.
      const reach = v.cells * 4 - 1;
      // Evenly spaced: a short plate beside the next cell's long one reads as cells turned round.
      const plates = each(v.cells * 2, (i) => {
        // There are two plates to a cell and one gap fewer than plates, so 3 cells space 6 plates
        // 22 / 5 = 4.4 apart from −11 to 11. Even plates are long and odd ones short, which makes
        // the left end positive and the right end negative.
        const [x, half] = [-reach + (i * 2 * reach) / (v.cells * 2 - 1), i % 2 ? 6 : 12];
        return `${x},${-half} ${x},${half}`;
      });
      return symbol(
        reach,
        [lines(plates, 'main'), v.signs && [letters('+', [-reach - 6, -9], 9), letters('−', [reach + 7, -9], 9)]],
        v,
      );
    },
  }),
  piece('Power supply', {
    options: {
      current: choice('Current', { dc: 'Direct', ac: 'Alternating' }, 'dc'),
      voltage: slider('Voltage', 6, 0, 24, 0.5, 'V'),
      on: toggle('On', true),
    },
    // The voltage is divided by 24, the slider's maximum, to give the knob a share from 0 to 1;
    // change both together. Likewise the joints at 30 to either side and y −13 must match the
    // offsets given to the companions' wires.
    draw: ({ current, voltage, on }) => [
      box(-60, -74, 60, 0, '#5c8fc4', 6),
      box(-52, 0, -38, 4, 'dark', 1),
      box(38, 0, 52, 4, 'dark', 1),
      screen(-50, -64, 10, -40, `${voltage.toFixed(1)} V`, on),
      knob(36, -50, 12, voltage / 24),
      lamp(-44, -28, on),
      letters(current === 'dc' ? 'd.c.' : 'a.c.', [-22, -27], 9, { ink: '#ffffff' }),
      [-30, 30].map((x) => [
        disc(x, -13, 6, x < 0 ? '#2b3947' : current === 'dc' ? '#c8372d' : '#e8c33a'),
        disc(x, -13, 2, '#ffffff', undefined, 'thin'),
        joint(x, -13, 180, LEAD),
      ]),
      letters(current === 'dc' ? '−' : '~', [-14, -13], 12, { ink: '#ffffff' }),
      letters(current === 'dc' ? '+' : '~', [14, -13], 12, { ink: '#ffffff' }),
      foot(0, 4),
    ],
    companions: wires(30, -13),
  }),
  piece('Switch', {
    kind: 'symbol',
    companions: wires(),
    options: { open: slider('Open', 28, 0, 60, 1, '°'), ...labelled },
    draw: (v) => {
      // A point on the line of the arm, `far` from the pivot at −14. Only the first point of the
      // arc is used, and 90 less the opening turns "from level" into "from straight up". Closed, a
      // distance of 28 ends at 14, right on the other contact.
      const along = (far: number): XY => arc(-14, 0, far, 90 - v.open, 0)[0];
      // The drag callback undoes `along`: it measures the pointer's height over the pivot against
      // its distance to the right. A pointer below the line counts as height 0, so to the right of
      // the pivot it reads as closed.
      return [
        symbol(14, [lines([[[-14, 0], along(28)]], 'main'), disc(-14, 0, 2, 'paper'), disc(14, 0, 2, 'paper')], v, 14),
        // Past the end of the arm, which leaves the switch itself free to be dragged.
        grip(along(50), ([x, y]) => ({ open: (Math.atan2(Math.max(0, -y), x + 14) * 180) / Math.PI }), {
          reading: true,
        }),
      ];
    },
  }),
  piece('Lamp (light bulb)', {
    type: 'lamp',
    kind: 'symbol',
    companions: wires(),
    options: { on: toggle('Lit'), ...labelled },
    // The half step of 22.5° sets the rays beside the horizontal, clear of the leads at 90° and
    // 270°. When lit, the label's height grows from 12 to 20 because the rays reach out to 21.
    draw: (v) =>
      symbol(
        12,
        [
          v.on &&
            each(8, (i) =>
              lines([[arc(0, 0, 16, i * 45 + 22.5, 0)[0], arc(0, 0, 21, i * 45 + 22.5, 0)[0]]], 'main', '#e0a32e'),
            ),
          disc(0, 0, 12, v.on ? '#ffe27a' : 'paper'),
          lines(['-8.5,-8.5 8.5,8.5', '-8.5,8.5 8.5,-8.5'], 'main'),
        ],
        v,
        v.on ? 20 : 12,
      ),
  }),
  piece('Resistor', {
    kind: 'symbol',
    companions: wires(),
    options: labelled,
    draw: (v) => symbol(15, resistor, v, 6),
  }),
  piece('Variable resistor (rheostat)', {
    type: 'variable resistor',
    kind: 'symbol',
    companions: wires(),
    options: { slide: slider('Slider', 0.5, 0, 1, 0.05, '%'), ...labelled },
    draw: (v) => {
      // The arrow's middle travels from −13 to 13, inside the body's edges at 15: a slide of 0.5
      // gives 0, the centre.
      const x = -13 + v.slide * 26;
      return [
        symbol(15, [resistor, arrow(`${x - 8},12 ${x + 8},-13`, INK, 'main', 6)], v, 14),
        readingGrip('slide', v.slide, 0, 1, [1, -28], [27, -28]),
      ];
    },
  }),
  piece('Thermistor', {
    kind: 'symbol',
    companions: wires(),
    options: labelled,
    // The label's height of 12 clears the slanting stroke, which rises to y −11.
    draw: (v) => symbol(15, [resistor, lines(['-16,11 -9,11 11,-11'], 'main')], v, 12),
  }),
  piece('Light-dependent resistor', {
    type: 'ldr',
    kind: 'symbol',
    companions: wires(),
    options: labelled,
    // These arrows run inwards and stop just above the body, while those of the light-emitting
    // diode start at the body and point away. The height of 24 lifts the label over their tails.
    draw: (v) => symbol(15, [resistor, light([-15, -24], [-6, -9])], v, 24),
  }),
  piece('Fuse', {
    kind: 'symbol',
    companions: wires(),
    options: labelled,
    // The stroke joins the inner ends of both leads, so the conductor runs straight through the
    // body.
    draw: (v) => symbol(15, [resistor, lines(['-15,0 15,0'], 'main')], v, 6),
  }),
  piece('Capacitor', {
    kind: 'symbol',
    companions: wires(),
    options: labelled,
    draw: (v) => symbol(3.5, lines(['-3.5,-11 -3.5,11', '3.5,-11 3.5,11'], 'main'), v),
  }),
  piece('Diode', {
    kind: 'symbol',
    companions: wires(),
    options: labelled,
    draw: (v) => symbol(8, [plate('-8,-9 8,0 -8,9', INK), lines(['8,-9 8,9'], 'main')], v, 10),
  }),
  piece('Light-emitting diode', {
    type: 'led',
    kind: 'symbol',
    companions: wires(),
    options: { on: toggle('Lit', true), color: color('Colour', '#e33d4d'), ...labelled },
    // Unlit, the triangle goes blank and the arrows fall back to ink, but they stay in place,
    // since they belong to the symbol and not to its state. That is why the label's height is
    // fixed at 24.
    draw: (v) =>
      symbol(
        8,
        [
          plate('-8,-9 8,0 -8,9', v.on ? v.color : 'paper'),
          lines(['8,-9 8,9'], 'main'),
          light([-1, -11], [8, -24], v.on ? v.color : INK),
        ],
        v,
        24,
      ),
  }),
  piece('Ammeter', meter('A', 'A', 5)),
  piece('Voltmeter', meter('V', 'V', 15)),
  piece('Galvanometer', meter('G', 'µA', 50, true)),
  piece('Electric motor', {
    kind: 'symbol',
    companions: wires(),
    options: { on: toggle('Turning'), ...labelled },
    // The arrow bends over the top at radius 17, outside the disc of 12, and so the label moves up
    // while the motor turns.
    draw: (v, pose) =>
      symbol(
        12,
        [disc(0, 0, 12, 'paper'), sign('M', 13, pose), v.on && arrow(arc(0, 0, 17, -60, 60), '#c8372d', 'main', 6)],
        v,
        v.on ? 20 : 12,
      ),
  }),
  piece('Transformer', {
    options: { primary: slider('Primary turns', 5, 2, 14), secondary: slider('Secondary turns', 9, 2, 14) },
    draw: ({ primary, secondary }) => {
      // winding lays its turns along x, so the coil is turned by 90° to run down a limb of the
      // core. Its half width of 12 is more than the limb's 10, which makes the wire stand out on
      // both sides.
      const coil = (count: number): Parts => placed(winding(count, -32, 32, 12), [0, 0], 90);
      return [
        holed(box(-60, -55, 60, 55, 'metal', 2), box(-40, -35, 40, 35, 'ink')),
        placed(coil(primary), [-50, 0]),
        placed(coil(secondary), [50, 0]),
        lines(['-62,-30 -90,-30', '-62,30 -90,30', '62,-30 90,-30', '62,30 90,30'], 'main', '#b8703a'),
        [-30, 30].map((y) => [joint(-90, y, 270, LEAD), joint(90, y, 90, LEAD)]),
        letters(String(primary), [-24, 0], 12),
        letters(String(secondary), [24, 0], 12),
      ];
    },
  }),
  piece('Solenoid', {
    options: { turns: slider('Turns', 10, 3, 20), core: toggle('Iron core'), field: toggle('Field lines') },
    // The order matters: field lines lie under the core or tube, and the winding goes over it,
    // since winding draws the front half of the turns.
    draw: ({ turns, core, field }) => [
      field && fieldLines(62),
      core ? box(-66, -9, 66, 9, 'metal', 1) : box(-56, -13, 56, 13, '#f3ead7', 2, 'thin'),
      winding(turns, -52, 52, 15),
      lines(['-49,15 -49,40', '49,-14 56,-14,3 56,40'], 'main', '#b8703a'),
      joint(-49, 40, 180, LEAD),
      joint(56, 40, 180, LEAD),
    ],
  }),
  piece('Magnet', {
    options: { form: choice('Form', { bar: 'Bar', horseshoe: 'Horseshoe' }, 'bar'), field: toggle('Field lines') },
    // The horseshoe's outlines follow the outer arc one way and the inner arc back, so each half
    // closes into a thick limb and the two meet at the top. Its field arrows cross the gap from N
    // to S, spaced 7.2 apart around y 34.
    draw: ({ form, field }) =>
      form === 'bar'
        ? [
            field && fieldLines(50),
            box(-50, -12, 0, 12, '#d8352d'),
            box(0, -12, 50, 12, '#3f6fae'),
            letters('N', [-36, 0], 14, { ink: '#ffffff' }),
            letters('S', [36, 0], 14, { ink: '#ffffff' }),
          ]
        : [
            field &&
              [-24, -12, 0, 12].map((y) => arrow(`-16,${34 + y * 0.6} 16,${34 + y * 0.6}`, '#5d6f7d', 'thin', 5)),
            plate(path('-40,50 -40,-6', arc(0, -6, 40, 270, 360), arc(0, -6, 18, 0, -90), '-18,50'), '#d8352d'),
            plate(path('40,50 40,-6', arc(0, -6, 40, 90, 0), arc(0, -6, 18, 0, 90), '18,50'), '#3f6fae'),
            letters('N', [-29, 40], 12, { ink: '#ffffff' }),
            letters('S', [29, 40], 12, { ink: '#ffffff' }),
          ],
  }),
  piece('Plotting compass', {
    options: { needle: slider('Needle', 0, 0, 359, 1, '°') },
    // The grip stands at radius 26, outside the case of 20. Its callback adds 360 and takes the
    // remainder because atan2 gives negative angles on the left: a pointer due left reads −90,
    // which becomes 270.
    draw: ({ needle }) => [
      disc(0, 0, 20, 'metal'),
      disc(0, 0, 16.5, 'paper'),
      placed(
        [plate('0,-15 3.4,0 -3.4,0', '#d8352d', 'thin'), plate('0,15 3.4,0 -3.4,0', '#ffffff', 'thin')],
        [0, 0],
        needle,
      ),
      disc(0, 0, 1.4, 'dark', undefined, 'thin'),
      grip(arc(0, 0, 26, needle, 0)[0], ([x, y]) => ({ needle: ((Math.atan2(x, -y) * 180) / Math.PI + 360) % 360 }), {
        reading: true,
      }),
    ],
  }),
  piece('Metre bridge', {
    options: { jockey: slider('Jockey', 50, 0, 100, 0.5, 'cm') },
    draw: ({ jockey }) => {
      // The 100 cm of wire are 300 units long, so one centimetre is 3 units and 50 cm falls at x
      // 0. The ticks, the figures and the grip's track below rest on the same scale.
      const x = -150 + jockey * 3;
      // Ticks lie 6 units or 2 cm apart, with a longer one at each fifth, that is every 10 cm. The
      // figures are held between −147 and 144 so that 0 and 100 do not run over the ends of the
      // rule. The jockey's tip ends at y −6, on the wire.
      return [
        box(-168, 0, 168, 14, 'wood', 1),
        box(-150, 2, 150, 11, '#ffe9a8', 0, 'thin'),
        bold(lines(each(51, (i) => `${-150 + i * 6},2 ${-150 + i * 6},${i % 5 ? 3.5 : 5}`)), 0.6),
        times(11, (i) => letters(String(i * 10), [Math.min(144, Math.max(-147, -150 + i * 30)), 8.1], 4.5)),
        plate('-166,-6 -150,-6 -150,-48 -96,-48 -96,-60 -166,-60', 'metal'),
        plate('166,-6 150,-6 150,-48 96,-48 96,-60 166,-60', 'metal'),
        box(-62, -60, 62, -48, 'metal'),
        [-158, -100, -56, 0, 56, 100, 158].map((at) => disc(at, -54, 3, '#d9b45b', undefined, 'thin')),
        lines(['-150,-6 150,-6'], 'main', '#b8703a'),
        box(x - 4, -34, x + 4, -14, 'dark', 2),
        plate(`${x - 3},-14 ${x + 3},-14 ${x},-6`, 'metal'),
        lines([curved(`${x},-34 ${x + 4},-44 0,-54`)], 'main'),
        readingGrip('jockey', jockey, 0, 100, [-150, 6], [150, 6]),
        foot(0, 14),
      ];
    },
  }),
  piece('Electroscope', {
    options: { charge: slider('Charge', 0.6, 0, 1, 0.05, '%') },
    // The leaf hangs from (2, −78), is 52 long and swings up to 30°, so a charge of 0.6 opens it
    // by 18°. The grip turns the same length by the same angle and adds the hinge, and its
    // callback subtracts the hinge before taking the angle. The cast is needed because map on a
    // pair gives a plain number array.
    draw: ({ charge }) => [
      box(-42, -110, 42, 0, '#d9c9a8', 4),
      box(-34, -102, 34, -8, '#f4f8fa', 3),
      box(-8, -118, 8, -104, 'rubber', 2),
      box(-2, -140, 2, -26, '#d9b45b', 1),
      box(-24, -146, 24, -140, '#d9b45b', 3),
      placed(box(0, 0, 2.4, 52, '#e8c33a', 0), [2, -78], -charge * 30),
      charge > 0.05 && [-14, 0, 14].map((x) => letters('+', [x, -152], 9, { ink: '#c8372d' })),
      grip(
        turn([0, 52], -charge * 30).map((n, i) => n + [2, -78][i]) as unknown as XY,
        ([x, y]) => ({ charge: (Math.atan2(x - 2, y + 78) * 180) / Math.PI / 30 }),
        { reading: true },
      ),
      foot(),
    ],
  }),
];

/** From pole to pole of a bar magnet, `half` from its middle: arcs that meet in the poles, a little inside its ends. */
function fieldLines(half: number): Parts {
  // The lines meet 5 inside the end of the magnet, so a half length of 50 puts the pole at 45.
  const pole = half - 5;
  // The sides are −1 above the axis and 1 below. Each gives three arcs and one straight arrow on
  // the axis: out of the left end, which is N on the bar magnet, and into the right one.
  return [-1, 1].flatMap((side) => [
    ...[0.52, 0.95, 1.55].map((share): Parts => {
      // Height of the arc over the line between the poles, as a share of half their distance.
      const rise = pole * share;
      // Radius of the circle through both poles and the top of the arc. With the pole at 45 and a
      // share of 0.52 the rise is 23.4 and the radius about 55.
      const r = (pole * pole + rise * rise) / (2 * rise);
      // Half the angle the arc spans, about 55° for a share of 0.52. Above a share of 1 it passes
      // 90°, so the outermost line bulges out beyond the poles.
      const reach = (2 * Math.atan(share) * 180) / Math.PI;
      // The centre is set so that the arc peaks at the rise, where its arrowhead sits, and the
      // last argument changes sign with the side to mirror the curve below the axis.
      return [
        lines([arc(0, side * (rise - r), r, -reach, reach, -side * r)], 'thin', '#5d6f7d'),
        arrow(`-2,${side * rise} 4,${side * rise}`, '#5d6f7d', 'thin', 6),
      ];
    }),
    arrow(side < 0 ? `${-half},0 ${-half - 34},0` : `${half + 34},0 ${half},0`, '#5d6f7d', 'thin', 6),
  ]);
}

const RED = '#d8352d';
/** A direction bent by a change of medium: `slow` is the ratio of the speeds, `normal` the normal's angle. */
const refracted = (angle: number, normal: number, ratio: number) => {
  // Snell's law, with the angle first taken relative to the normal. The ratio is the speed after
  // the surface over the speed before it: below 1 bends towards the normal, as on entering glass,
  // and above 1 away from it.
  const sine = Math.sin(((angle - normal) * Math.PI) / 180) * ratio;
  // Beyond total reflection the sine would pass 1 and asin would give NaN. The limit of 0.999
  // draws such a ray almost along the surface instead, about 87° from the normal.
  return normal + (Math.asin(Math.max(-0.999, Math.min(0.999, sine))) * 180) / Math.PI;
};
/**
 * Angles here are degrees from the positive x axis and grow clockwise on the page, unlike those of
 * arc: level to the right is 0 here but 90 there.
 */
const along = ([x, y]: XY, angle: number, length: number): XY => [
  x + length * Math.cos((angle * Math.PI) / 180),
  y + length * Math.sin((angle * Math.PI) / 180),
];

/** An axis with its focal points, and the handle that moves them. */
const focal = (focus: number, both: boolean, reach = focus + 20): Parts => [
  dashed(lines([`${-reach},0 ${reach},0`])),
  (both ? [-focus, focus] : [-focus]).map((x) => [disc(x, 0, 1.8, INK, undefined, 'none'), letters('F', [x, 9], 9)]),
];

export const optics = [
  piece('Lens', {
    options: {
      form: choice('Form', { convex: 'Convex', concave: 'Concave' }, 'convex'),
      axis: toggle('Axis and focus', true),
      focus: length('Focal length', 80, 30, 200),
    },
    draw: ({ form, axis, focus, size }) => {
      // The focal length is in units of the page, not of the scaled piece, so it is divided by the
      // size here and multiplied again in the grip. A focus of 80 at size 2 is drawn at 40 and
      // appears at 80.
      const f = focus / size;
      // A stronger lens is drawn fatter within limits: a focus of 80 gives 10, while 30 is held at
      // 16 and 200 is raised to 5. It is a picture of strength, not a computed surface.
      const bulge = Math.min(16, Math.max(5, 800 / focus));
      // Radius of a face that rises by `bulge` over a half height of 50, whose square is the 2500.
      // A bulge of 10 gives 2600 / 20 = 130.
      const r = (2500 + bulge * bulge) / (2 * bulge);
      const a = (Math.asin(50 / r) * 180) / Math.PI;
      // The convex faces meet in points at the rims, x 0. The concave ones come within 2 of the
      // middle on both sides, which leaves glass 4 thick there.
      return [
        axis && focal(f, true),
        form === 'convex'
          ? plate(path(arc(bulge - r, 0, r, 90 - a, 90 + a), arc(r - bulge, 0, r, 270 - a, 270 + a)), 'glass')
          : plate(path(arc(r + 2, 0, r, 270 + a, 270 - a), arc(-r - 2, 0, r, 90 + a, 90 - a)), 'glass'),
        axis && grip([f, 0], ([x]) => ({ focus: x * size }), { free: { x: 1, y: 0 }, reading: true }),
      ];
    },
  }),
  piece('Mirror', {
    options: {
      form: choice('Form', { plane: 'Plane', concave: 'Concave', convex: 'Convex' }, 'plane'),
      axis: toggle('Axis and focus', true),
      focus: length('Focal length', 80, 40, 200),
    },
    draw: ({ form, axis, focus, size }) => {
      // The radius of curvature is twice the focal length, brought into the piece's own scale.
      const r = (2 * focus) / size;
      // On an enlarged mirror the radius can fall below the half height of 50, where asin has no
      // value. The limit of 0.95 then stops the arc short: a focus of 40 at size 2 has radius 40
      // and a half height of 38.
      const a = (Math.asin(Math.min(0.95, 50 / r)) * 180) / Math.PI;
      // All three faces pass through the origin and run from top to bottom. The concave one has
      // its centre on the left, the side the light comes from, and the convex one on the right,
      // behind the hatching.
      const face =
        form === 'plane'
          ? path('0,-50 0,50')
          : form === 'concave'
            ? arc(-r, 0, r, 90 - a, 90 + a)
            : arc(r, 0, r, 270 + a, 270 - a);
      // focal marks the point at minus its argument, so the convex mirror passes a negative value
      // to get its focus behind the face. The reach is given outright because its default would be
      // computed from that signed value.
      return [
        axis && form !== 'plane' && focal(form === 'concave' ? r / 2 : -r / 2, false, r / 2 + 20),
        lines(
          each(14, (i) => {
            const at = face[Math.round(((i + 0.5) * (face.length - 1)) / 14)];
            // A plane face has just two points, too few to space the hatching, so its heights are
            // counted out from −46 in steps of 7.
            const y = form === 'plane' ? -46 + i * 7 : at[1];
            return [
              [at[0], y],
              [at[0] + 6, y + 5],
            ];
          }),
        ),
        lines([face], 'main'),
        axis &&
          form !== 'plane' &&
          grip([form === 'concave' ? -r / 2 : r / 2, 0], ([x]) => ({ focus: Math.abs(x) * size }), {
            free: { x: 1, y: 0 },
            reading: true,
          }),
      ];
    },
  }),
  piece('Glass prism', {
    options: {
      angle: slider('Angle', 60, 30, 75, 1, '°'),
      rays: choice('Rays', { white: 'White light', red: 'One colour', none: 'None' }, 'white'),
    },
    // The option `rays` is renamed because draw also calls the imported function of that name.
    draw: ({ angle, rays: kind }) => {
      const half = (angle / 2) * (Math.PI / 180);
      // Height and half the base of a triangle with sides of 92: at 60° about 79.7 and 46. The
      // apex is at the top middle, at y −h/2.
      const [h, w] = [80 * Math.cos(half) * 1.15, 80 * Math.sin(half) * 1.15];
      const spectrum =
        kind === 'white'
          ? ['#d8352d', '#ef8a2c', '#e8d020', '#3ac433', '#3f6fae', '#7a4fa0']
          : kind === 'red'
            ? ['#d8352d']
            : [];
      // A point on the left face, 55 % of the way down from the apex.
      const entry: XY = [-w * 0.55, h * 0.5 - h * 0.45];
      // The light comes in so that it passes nearly level.
      const comes = angle / 2 - (Math.asin(Math.min(0.98, 1.5 * Math.sin(half))) * 180) / Math.PI;
      return [
        plate(`0,${-h / 2} ${w},${h / 2} ${-w},${h / 2}`, 'glass'),
        spectrum.map((ink, i) => {
          // The index grows from 1.46 for the first colour to 1.55 for the last, so the colours
          // fan out in the order of the list, with red bent least.
          const ratio = 1.46 + i * 0.018;
          const inner = refracted(comes, angle / 2, 1 / ratio);
          // Where the ray meets the right face, from the apex down along (w, h).
          const [dx, dy] = [Math.cos((inner * Math.PI) / 180), Math.sin((inner * Math.PI) / 180)];
          // Solves for the distance at which the ray from the entry crosses the line of the right
          // face. For a level ray at 60° it comes to 1.1 × 46 = 50.6, from one face to its mirror
          // image.
          const run = (w * (entry[1] + h / 2) - h * entry[0]) / (h * dx - w * dy);
          const exit: XY = [entry[0] + run * dx, entry[1] + run * dy];
          // On the way out the normal tilts the other way and the ratio is inverted, since light
          // now speeds up.
          const out = refracted(inner, -angle / 2, ratio);
          return lines([[entry, exit, along(exit, out, 70)]], 'main', ink);
        }),
        kind !== 'none' && rays([along(entry, comes + 180, 70), entry], kind === 'white' ? '#e0a32e' : RED),
      ];
    },
  }),
  piece('Glass block', {
    options: {
      angle: slider('Angle of incidence', 45, 0, 80, 1, '°'),
      ray: toggle('Ray', true),
      normal: toggle('Normals', true),
    },
    draw: ({ angle, ray, normal }) => {
      const entry: XY = [-22, -32.5];
      // The angle sums to −90 less the angle of incidence, up and to the left of the entry. At 45°
      // that is −135°, and the ray starts near (−66, −76).
      const start = along(entry, angle - 90 - 2 * angle, 62);
      // Refraction into glass of index 1.5, measured from the normal: 45° outside becomes about
      // 28° inside.
      const inner = (Math.asin(Math.sin((angle * Math.PI) / 180) / 1.5) * 180) / Math.PI;
      // The block is 65 thick, so at 45° the ray shifts about 35 to the right. Even at 80° it
      // shifts under 57 and leaves through the bottom face.
      const exit: XY = [-22 + 65 * Math.tan((inner * Math.PI) / 180), 32.5];
      // The emerging ray takes 90 less the angle, the same direction as the incoming one, because
      // the two faces are parallel; it is only displaced sideways.
      return [
        box(-57.5, -32.5, 57.5, 32.5, 'glass'),
        normal && dashed(lines([`-22,-62 -22,-4`, `${exit[0]},4 ${exit[0]},62`])),
        ray && [
          rays([start, entry], RED),
          lines([[entry, exit]], 'main', RED),
          rays([exit, along(exit, 90 - angle, 56)], RED),
          grip(start, ([x, y]) => ({ angle: (Math.atan2(-22 - x, -32.5 - y) * 180) / Math.PI }), { reading: true }),
        ],
      ];
    },
  }),
  piece('Ray box', {
    options: {
      rays: slider('Rays', 3, 1, 7),
      length: length('Ray length', 120, 20, 400),
      color: color('Light', '#e0a32e'),
    },
    draw: ({ rays: count, length: l, color }) => [
      times(count, (i) => {
        // Rays lie 9 apart around the middle: three at −9, 0 and 9, seven out to 27, within the
        // plate's half height of 33. The slits below repeat this formula and must keep to it to
        // line up.
        const y = (i - (count - 1) / 2) * 9;
        return rays(`0,${y} ${l},${y}`, color);
      }),
      box(-70, -36, 0, 36, '#3f4a55', 4),
      disc(-44, 0, 12, '#ffe9a8'),
      lines(['-50,0 -47,-4,1 -44,4,1 -41,-4,1 -38,0'], 'main', '#e0862e'),
      box(-4, -33, 3, 33, 'dark', 1),
      times(count, (i) => {
        const y = (i - (count - 1) / 2) * 9;
        return box(-4, y - 1.5, 3, y + 1.5, '#fff6d6', 0, 'none');
      }),
      grip([l, 0], ([x]) => ({ length: x }), { free: { x: 1, y: 0 }, reading: true }),
    ],
  }),
  piece('Light ray', {
    options: { ...freeEnds(140), color: color('Colour', '#e0a32e') },
    draw: (v) => [rays([pointOf(v, '1'), pointOf(v, '2')], v.color), endGrips(v)],
  }),
  piece('Optical pin', {
    draw: () => [plate('-1.2,-60 1.2,-60 1.2,-6 0,0 -1.2,-6', 'metal'), disc(0, -64, 6, '#d8352d')],
  }),
];

const REST = 40;
const trolley = (text = '', chem = false): Parts => [
  box(-100, -44, 100, -16, '#e0a32e', 4),
  box(-92, -52, -84, -44, 'metal', 1),
  box(84, -52, 92, -44, 'metal', 1),
  [-62, 62].map((x) => [disc(x, -14, 14, 'dark'), disc(x, -14, 5, 'metal', undefined, 'thin')]),
  letters(text, [0, -30], 13, { chem }),
];
/**
 * The body's top is at y and its hook starts 8 higher, so callers pass a y that is 8 below the
 * point it hangs from.
 */
const weight = (x: number, y: number, grams = ''): Parts => [
  box(x - 15, y, x + 15, y + 26, '#d9b45b', 2),
  lines([`${x},${y} ${x},${y - 8}`], 'main'),
  letters(grams, [x, y + 13], 8),
];

export const dynamics = [
  piece('Spring', {
    options: {
      turns: slider('Turns', 10, 3, 30),
      length: length('Length', 120, 60, 400),
      diameter: length('Width', 24, 8, 60),
    },
    draw: ({ turns, length: l, diameter: d }) => {
      // Height of one turn once 20 is kept straight at each end: a length of 120 with 10 turns
      // gives 8. The shortest length of 60 still leaves 20 for the coils.
      const step = (l - REST) / turns;
      const r = d / 2;
      // The pale strokes form the back of the coil and come first, so the dark front strokes cross
      // over them. A back stroke goes right over half a step and the front one returns over the
      // other half, ending at l − 20, where the tail takes over.
      return [
        lines([`0,0 0,12,4 ${-r},${20 - step / 4}`], 'main'),
        times(turns, (i) => lines([`${-r},${20 + i * step} ${r},${20 + (i + 0.5) * step}`], 'main', '#8fa3b0')),
        times(turns, (i) => lines([`${r},${20 + (i + 0.5) * step} ${-r},${20 + (i + 1) * step}`], 'main')),
        lines([`${-r},20 ${-r},${20 - step / 4}`, `${-r},${l - 20} 0,${l - 12},4 0,${l}`], 'main'),
        grip([0, l], ([, y]) => ({ length: y }), { free: { x: 0, y: 1 }, reading: true }),
      ];
    },
  }),
  piece('Pulley', {
    options: {
      wheels: choice('Wheels', { '1': '1 wheel', '2': '2 wheels', '4': '4 wheels' }, '1'),
      left: length('Left rope', 90, 30, 300),
      right: length('Right rope', 60, 30, 300),
      load: toggle('Load', true),
    },
    draw: ({ wheels, left, right, load }) => {
      const wheel = (x: number, y: number, r: number): Parts => [
        disc(x, y, r, 'metal'),
        disc(x, y, r * 0.72, '#dfe6ea', undefined, 'thin'),
        disc(x, y, 3, 'dark'),
      ];
      const hook = (y: number): Parts => curve(`0,${y} 7,${y + 7} 0,${y + 13} -6,${y + 8}`, 'main');
      // With one wheel, `left` is the end of the rope on that side; with blocks, further on, it is
      // the depth of the lower block's large wheel.
      if (wheels === '1') {
        return [
          lines([path(`-22,${left}`, arc(0, 0, 22, 270, 450), `22,${right}`)], 'main', '#8a5a2b'),
          wheel(0, 0, 21),
          bar('0,-34 0,4', 7, 'dark'),
          lines(['0,-34 0,-42'], 'main'),
          load && weight(-22, left + 8),
          grip([-22, left], ([, y]) => ({ left: y }), { free: { x: 0, y: 1 }, reading: true }),
          grip([22, right], ([, y]) => ({ right: y }), { free: { x: 0, y: 1 }, reading: true }),
        ];
      }
      // Four wheels add a smaller one to each block, and the tie point moves down from 27 to 44 to
      // clear the upper small wheel.
      const inner = wheels === '4';
      /** Where the rope is tied to the upper block. */
      const end = inner ? 44 : 27;
      // The order of the arcs is the order of the rope: small lower, small upper, large lower,
      // large upper. That gives two strands to the lower block with 2 wheels and four with 4. The
      // load's grip sits 22 below the wheel's centre, so its callback takes 22 off again.
      return [
        // From there round each wheel in turn, and down to the hand: the strands between the blocks can be counted.
        lines(
          [
            path(
              `0,${end}`,
              inner ? [...arc(0, left - 26, 9.5, 90, 270), ...arc(0, 31, 9.5, 270, 450)] : [],
              arc(0, left, 16, 90, 270),
              arc(0, 0, 22, 270, 450),
              `22,${right}`,
            ),
          ],
          'main',
          '#8a5a2b',
        ),
        wheel(0, 0, 21),
        inner && wheel(0, 31, 8.5),
        inner && wheel(0, left - 26, 8.5),
        wheel(0, left, 15),
        bar(`0,-34 0,${end}`, 7, 'dark'),
        lines(['0,-34 0,-42'], 'main'),
        disc(0, end, 3, '#8a5a2b', undefined, 'thin'),
        bar(`0,${inner ? left - 28 : left - 4} 0,${left + 22}`, 6, 'dark'),
        load ? weight(0, left + 30) : hook(left + 22),
        grip([0, left + 22], ([, y]) => ({ left: y - 22 }), { free: { x: 0, y: 1 }, reading: true }),
        grip([22, right], ([, y]) => ({ right: y }), { free: { x: 0, y: 1 }, reading: true }),
      ];
    },
  }),
  piece('Slotted masses', {
    options: { masses: slider('Masses', 4, 0, 10) },
    // Each mass is 8 high and the first rests on the base plate at −6. Ten of them reach −86, just
    // below the hook, and with none the bare hanger remains.
    draw: ({ masses }) => [
      curve('0,-92 -7,-99 0,-106 7,-99', 'main'),
      lines(['0,-92 0,-4'], 'main'),
      times(masses, (i) => [
        box(-22, -14 - i * 8, 22, -6 - i * 8, '#d9b45b', 1.5),
        box(-2, -14 - i * 8, 2, -6 - i * 8, '#8a6a2b', 0, 'none'),
      ]),
      box(-22, -6, 22, 0, '#d9b45b', 1.5),
      foot(),
    ],
  }),
  piece('Trolley', {
    options: {
      forces: choice('Forces', { none: 'None', pull: 'Pull', both: 'Pull and friction', all: 'All' }, 'none'),
      ...labelled,
    },
    // Pull is drawn 60 long and friction 40, so the forward force is the greater. The two vertical
    // arrows are both 60 long and so balance.
    draw: ({ forces, text, chem }) => [
      trolley(text, chem),
      forces !== 'none' && arrow('100,-30 160,-30', RED, 'main', 10),
      (forces === 'both' || forces === 'all') && arrow('-100,-30 -140,-30', '#3f6fae', 'main', 10),
      forces === 'all' && [arrow('0,-16 0,44', '#3a9d5d', 'main', 10), arrow('0,-44 0,-104', '#3a9d5d', 'main', 10)],
      foot(),
    ],
  }),
  piece('Inclined plane', {
    options: {
      angle: slider('Angle', 20, 5, 60, 1, '°'),
      length: length('Length', 260, 100, 500),
      show: toggle('Angle shown', true),
    },
    draw: ({ angle, length: l, show }) => {
      const a = (angle * Math.PI) / 180;
      // Half the base and the full height, so the slope is centred on x 0.
      const [w, h] = [(l * Math.cos(a)) / 2, l * Math.sin(a)];
      // The number stands in the angle where it has room, else before it.
      const inside = Math.tan(a) * 62 > 15 && Math.cos(a / 2) * 62 + 12 < 2 * w;
      return [
        plate(`${-w},0 ${w},${-h} ${w},0`, 'wood'),
        show && [
          lines([arc(-w, 0, Math.min(46, w), 90 - angle, 90)]),
          inside
            ? letters(`${angle.toFixed(0)}°`, along([-w, 0], -angle / 2, 62), 10)
            : letters(`${angle.toFixed(0)}°`, [-w - 5, -5], 10, { align: 'end' }),
        ],
        grip([w, -h], ([x, y]) => ({ angle: (Math.atan2(-y, x + w) * 180) / Math.PI }), { reading: true }),
        foot(),
      ];
    },
    companions: [
      {
        label: 'Add trolley',
        type: 'trolley',
        // The trolley goes to the middle of the slope, half the height up, turned to lie along it.
        // Its size follows the length between 0.5 and 1: a slope of 260 gives 0.65.
        place: ({ angle, length: l }) => ({
          at: [0, (-l * Math.sin((angle * Math.PI) / 180)) / 2],
          angle: -angle,
          with: { size: Math.max(0.5, Math.min(1, l / 400)) },
        }),
      },
    ],
  }),
  piece('Pendulum', {
    options: {
      length: length('Length', 160, 50, 400),
      angle: slider('Angle', 18, -70, 70, 1, '°'),
      path: toggle('Path', true),
    },
    draw: ({ length: l, angle, path: shown }, pose) => {
      // Positive angles swing to the right, since turn counts clockwise and the sign is reversed.
      // The grip's atan2(x, y) measures from straight down and gives the same angle back.
      const bob = (a: number): XY => turn([0, l], -a);
      // The whole drawing is turned back by the piece's tilt so that the string's rest line stays
      // vertical, and the support is turned forward again so that it alone follows the tilt. The
      // dashed path joins 21 points from one side of the swing to the other.
      return placed(
        [
          placed(
            [box(-26, -8, 26, 0, 'wood', 1), lines(each(7, (i) => `${-24 + i * 8},-8 ${-18 + i * 8},-14`))],
            [0, 0],
            pose.tilt,
          ),
          shown && [dashed(lines([`0,0 0,${l}`])), dashed(lines([each(21, (i) => bob(-angle + (i * angle) / 10))]))],
          lines([[[0, 0], bob(angle)]], 'main'),
          disc(...bob(angle), 11, '#d9b45b'),
          grip(bob(angle), ([x, y]) => ({ angle: (Math.atan2(x, y) * 180) / Math.PI }), { reading: true }),
        ],
        [0, 0],
        -pose.tilt,
      );
    },
  }),
];
