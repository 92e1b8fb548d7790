/*
 * Builds lab equipment out of flat shapes in three exported lists: larger devices, chromatography,
 * and storage vessels. An entry hands piece a name and its options, and draw turns the current
 * option values into an array of parts. Upwards is negative y, angles run clockwise from straight
 * up, and later parts lie over earlier ones, so the order inside an array decides what hides what.
 * A toggle that is off leaves false in the array instead of a part. Where a handle drives a level,
 * the end points given to readingGrip repeat the range of the formula for that level, so the two
 * have to change together.
 */
import { arc, curved, each, path, type Step, turn, type XY } from '../drawing/geometry';
import {
  arrow,
  box,
  clear,
  dashed,
  disc,
  foot,
  holds,
  holed,
  joint,
  letters,
  lines,
  neck,
  type Parts,
  pipe,
  placed,
  plate,
  sealed,
  smooth,
  times,
  top,
  turned,
  walls,
} from '../drawing/parts';
import { color, field, label, labelled, piece, slider, toggle } from '../piece';
import { knob, lamp, readingGrip, screen } from './fittings';
import { cased, PORT, roundFlask, tap, tapOption, turningTap } from './glass';

/**
 * Spread into the options of several pieces, so the key on is what their draw functions
 * destructure; renaming it breaks them all.
 */
const power = { on: toggle('On', true) };
/**
 * The key stays closed whatever label is shown, so draw can rely on it. The default is closed,
 * which the centrifuge overrides with false to show its rotor.
 */
const closed = (name: string, value = true) => ({ closed: toggle(name, value) });

/** A screw cap on a mouth at 0, 0. */
const cap = (r: number, height: number, ink: string): Parts => [
  box(-r, -height + 3, r, 3, ink, 2.5),
  lines(each(5, (i) => `${(i - 2) * r * 0.36},${-height + 7} ${(i - 2) * r * 0.36},-1`)),
];

export const devices = [
  piece('Fume Hood', {
    options: { sash: slider('Sash', 0.45, 0, 1, 0.05, '%') },
    // y is the lower edge of the sash. It runs from -150 at 0, down on the sill, to -300 at 1, and
    // the default 0.45 gives -217.5. The pane is drawn from the fixed top at -404 to y, so opening
    // shortens it instead of moving it. The grip ends at the same -150 and -300.
    draw: ({ sash }) => {
      const y = -150 - sash * 150;
      return [
        box(-60, -460, 60, -420, 'metal', 2),
        box(-210, -424, 210, 0, '#dfe6ea', 5),
        box(-190, -130, -4, -14, '#eef2f4', 3),
        box(4, -130, 190, -14, '#eef2f4', 3),
        box(-16, -80, -10, -60, 'dark', 2, 'thin'),
        box(10, -80, 16, -60, 'dark', 2, 'thin'),
        box(-180, -404, 180, -150, '#b9c6cf', 2),
        lines(
          each(5, (i) => `${-150 + i * 75},-390 ${-150 + i * 75 + 30},-390`),
          'main',
          '#7d8894',
        ),
        box(-180, -404, 180, y, 'glass', 1),
        box(-184, y - 8, 184, y, 'metal', 2),
        box(-24, y - 5, 24, y - 2, 'dark', 1, 'thin'),
        box(-214, -150, 214, -138, 'metal', 2),
        knob(-120, -142, 4, 0.3),
        readingGrip('sash', sash, 0, 1, [150, -150], [150, -300]),
        top(0, -150, 350),
        foot(),
      ];
    },
  }),
  piece('Rotary Evaporator', {
    type: 'rotavap',
    options: { ...power, color: color('Solution', '#e9a23b') },
    // The flask is placed at a tilt of 58 degrees, and the solution inside is an arc in the
    // flask's own frame, centred on 180 - 58. It spans 60 to 184 there, which the tilt turns into
    // 118 to 242, evenly about straight down, so the chord that closes it lies flat. The 58 in the
    // arc and the 58 of the placement must stay equal. The arc's radius of 31 keeps the liquid 3
    // inside the bulb of 34.
    draw: ({ on, color }) => [
      // The stand with its drive, the bath, then the glass.
      box(-30, -10, 150, 0, 'dark', 3),
      box(112, -230, 128, -10, 'metal', 2),
      box(-134, -66, -18, 0, 'plastic', 5),
      screen(-100, -32, -54, -14, on ? '60 °C' : '', on),
      knob(-32, -22, 6, 0.5),
      plate('-126,-60 -26,-60 -30,-40,5 -122,-40,5', 'water', 'thin'),
      placed(
        [
          holds(turned(roundFlask(34, 104, 9), '#eef5f9')),
          // Level, however the flask leans.
          plate(path(arc(0, -34, 31, 180 - 58 - 62, 180 - 58 + 62)), clear(color, 'bb'), 'none'),
        ],
        [-94, -26],
        58,
      ),
      placed([box(-15, -34, 15, 30, 'plastic', 4), box(-10, 30, 10, 40, 'dark', 1)], [26, -104], 58),
      box(48, -126, 114, -112, 'metal', 2),
      placed([jacketed(), walls(['9,-126 9,0,6 -9,0,6 -9,-126'], 'ink', 'thin')], [58, -118], 20),
      placed(turned(roundFlask(26, 60, 8), '#eef5f9'), [66, -32]),
      lines(['58,-118 66,-92'], 'main'),
      on && arrow(arc(-60, -92, 16, 250, 430), '#c8372d'),
      foot(10),
    ],
  }),
  piece('Vacuum Pump', {
    options: power,
    // The needle is a vector of length 8 turned about 0, 0 and then shifted by the gauge centre
    // 62, -34, one coordinate at a time. Turned by 60 it ends near 68.9, -38, and by -120 near
    // 55.1, -30, exactly opposite. map gives back a plain number array, hence the cast to XY.
    // Moving the gauge means changing the disc and both copies of its centre.
    draw: ({ on }) => [
      plate('-90,-8,3 -90,0,2 90,0,2 90,-8,3', 'dark'),
      box(-84, -64, 20, -8, '#5c8fc4', 12),
      lines(each(8, (i) => `${-66 + i * 9},-56 ${-66 + i * 9},-16`)),
      box(20, -72, 78, -8, 'metal', 5),
      box(30, -46, 44, -20, 'water', 3),
      box(54, -100, 66, -72, 'metal', 2),
      pipe('60,-86 92,-86', PORT, 'metal'),
      pipe('-60,-64 -60,-84,6 -20,-84,6 -20,-64', 8, 'dark'),
      disc(62, -34, 10, 'paper'),
      lines(
        [[[62, -34], turn([0, -8], on ? 60 : -120).map((n, i) => n + [62, -34][i]) as unknown as XY]],
        'main',
        '#c8372d',
      ),
      lamp(10, -20, on, undefined, 3.5),
      joint(92, -86, 90, PORT),
      foot(),
    ],
  }),
  piece('Centrifuge', {
    options: { ...closed('Lid closed', false), ...power },
    // Lid and power are independent. The lid picks between the closed cover and the raised one
    // with the rotor, and also sets the text 4000 or 0, while power goes to the screen, knob and
    // lamp. The raised lid is drawn from its hinge at 0, 0, so placing it at 70, -72 pins the
    // hinge to the right edge of the housing. The two tubes lean 24 degrees to opposite sides.
    draw: ({ closed, on }) => [
      plate('-80,0,6 -80,-70,12 80,-70,12 80,0,6', 'plastic'),
      box(-66, 0, -50, 5, 'dark', 1),
      box(50, 0, 66, 5, 'dark', 1),
      closed
        ? plate(path('-70,-70', curved('-70,-70 -60,-86 -30,-94 30,-94 60,-86 70,-70')), '#c3d4de')
        : [
            placed(plate(path('0,0', curved('0,0 10,-16 40,-24 100,-24 130,-16 140,0')), '#c3d4de'), [70, -72], 248),
            placed(
              [
                box(-52, -6, 52, -1, 'metal', 2),
                placed(turned('4,-26 4,0,4 0,0', 'glass'), [-42, 4], 24),
                placed(turned('4,-26 4,0,4 0,0', 'glass'), [42, 4], -24),
                box(-5, -14, 5, 0, 'dark', 2),
              ],
              [0, -74],
            ),
          ],
      screen(-26, -48, 26, -28, closed ? '4000' : '0', on),
      letters('rpm', [0, -18], 7),
      knob(-52, -34, 9, on ? 0.6 : 0),
      lamp(52, -34, on, '#59c26a', 4),
      foot(0, 5),
    ],
  }),
  piece('Water bath', {
    kind: 'heater',
    options: { temperature: slider('Temperature', 40, 0, 100, 1, '°C'), on: toggle('On', true) },
    // The knob takes a fraction from 0 to 1, so the temperature is divided by the slider's maximum
    // of 100: 40 °C gives 0.4. Switched off, the knob goes back to 0, but the set temperature is
    // kept and still handed to the screen. The divisor has to follow the slider if its range
    // changes.
    draw: ({ temperature, on }) => [
      box(-100, -108, 100, 0, 'plastic', 6),
      box(-84, -100, 84, -42, '#f4f8fa', 4),
      plate('-84,-86 84,-86 84,-42,4 -84,-42,4', 'water', 'none'),
      lines(['-84,-86 84,-86'], 'thin', '#4f7e8f'),
      lines(
        ['-60,-50 -50,-46,3 -40,-50 -30,-46,3 -20,-50 -10,-46,3 0,-50 10,-46,3 20,-50 30,-46,3 40,-50 50,-46,3 60,-50'],
        'main',
        on ? '#e8552d' : '#7d8894',
      ),
      screen(-28, -32, 28, -12, `${temperature.toFixed(0)} °C`, on),
      knob(-62, -22, 9, on ? temperature / 100 : 0),
      lamp(62, -22, on, undefined, 4),
      top(0, -46, 160),
      foot(),
    ],
  }),
  piece('Kipp apparatus', {
    options: { ...tapOption(), color: color('Acid', '#b9dfe8') },
    // The tap has two states for the acid, split at 0.3, although its handle turns smoothly. Open,
    // the lower acid fills its bulb and reaches y of about -124 in the middle one, among the
    // grains stacked from -116 to -132. Closed, it stops at -48, the middle of the lower bulb,
    // well clear of them. The 16 grains lie in rows of 6, 6 and 4, and the shift of 8 for i above
    // 11 centres the short row.
    draw: ({ open, color }) => {
      // One fill for the lower pool, the top bulb and the stem between them, so that the three
      // shapes read as one body of liquid.
      const acid = clear(color, 'cc');
      // With the tap open, the acid rises to the solid; closed, the gas drives it up into the top bulb.
      const flows = open > 0.3;
      // The surface in the top bulb. It is tied to the arc angles used further down: on a radius
      // of 39 about -248, angle 114 lies at about -232 and angle 70 at about -261. A new level
      // needs new angles, or the surface no longer meets the glass.
      const up = flows ? -232 : -262;
      return [
        turned(
          path('11,-196', arc(0, -148, 40, 17, 146), arc(0, -48, 46, 28, 125), '36,-10 46,-4,3 46,0 0,0'),
          'glass',
        ),
        plate(
          path(
            flows ? arc(0, -148, 39, 128, 146) : [],
            arc(0, -48, 45, flows ? 28 : 90, 125),
            '36,-10 -36,-10',
            arc(0, -48, 45, 235, flows ? 332 : 270),
            flows ? arc(0, -148, 39, 214, 232) : [],
          ),
          acid,
          'none',
        ),
        times(16, (i) =>
          placed(
            box(-4.5, -3.5, 4.5, 3.5, '#c9ccc4', 1.5, 'thin'),
            [-21 + (i % 6) * 8.4 + (i > 11 ? 8 : 0), -116 - Math.floor(i / 6) * 8],
            i * 47,
          ),
        ),
        lines(['-20,-108 20,-108'], 'main'),
        turned(path(arc(0, -248, 40, 12, 168), '5,-206 5,-14 0,-14'), '#eef5f9'),
        plate(
          path(
            each(2, (i): Step => [i ? 38 : -38, up]).reverse(),
            arc(0, -248, 39, flows ? 114 : 70, flows ? 246 : 290),
          ),
          acid,
          'none',
        ),
        // The joint that keeps the gas in.
        turned('0,-209 13,-209,1.5 11.5,-190,1.5 0,-190', '#eef5f9'),
        lines(['-5,-209 -5,-190', '5,-209 5,-190']),
        box(-4, -212, 4, -14, acid, 0, 'none'),
        pipe('36,-150 92,-150', PORT, 'glass'),
        tap(64, -150, open, 90),
        readingGrip('open', open, 0, 1, [64, -164], [78, -150]),
        turned('9,-298 8,-292 8,-286 0,-286', 'glass'),
        joint(92, -150, 90, PORT),
        foot(),
      ];
    },
  }),
  piece('Hofmann voltameter', {
    options: { ...tapOption(), gas: slider('Gas', 0.5, 0, 1, 0.05, '%'), signs: toggle('Signs', true) },
    // The negative x side is the cathode and the positive one the anode; sign, lead colour and gas
    // level all follow from the sign of x. Both taps share the one open value, with a single grip
    // on the right tap. Opening them does not change the levels, which depend on gas alone.
    draw: ({ open, gas, signs }) => {
      // Top of the water in the limb at x. Electrolysis of water gives two volumes of hydrogen to
      // one of oxygen, so the cathode side falls twice as far: at 0.5 the left stands at -186 and
      // the right at -216. Even at 1 the left reaches just -126, still above the electrodes, whose
      // tops are at -88.
      const level = (x: number) => -246 + gas * (x < 0 ? 120 : 60);
      return [
        box(-64, -8, 64, 0, 'wood', 2),
        box(-3, -60, 3, -8, 'metal'),
        [-38, 38].map((x) => box(x - 8, level(x), x + 8, -52, 'water', 0, 'none')),
        box(-38, -92, 38, -82, 'water', 0, 'none'),
        plate('-4,-92 -4,-262 -20,-284 20,-284 4,-262 4,-92', 'water', 'none'),
        walls(
          [
            path('20,-300 20,-284,10 4,-262,6 4,-92,2 30,-92,2 30,-252,4 34.5,-262 34.5,-290'),
            path('41.5,-290 41.5,-262 46,-252,4 46,-44'),
            path('30,-44 30,-82,2 -30,-82,2 -30,-44'),
            path('-46,-44 -46,-252,4 -41.5,-262 -41.5,-290'),
            path('-34.5,-290 -34.5,-262 -30,-252,4 -30,-92,2 -4,-92,2 -4,-262,6 -20,-284,10 -20,-300'),
          ],
          'glass',
        ),
        [-38, 38].map((x) => [
          box(x - 3, -88, x + 3, -52, 'dark', 1),
          placed(turned('0,-56 9.5,-56 7.5,-40 0,-40', 'rubber'), [x, 0]),
          lines([`${x},-40 ${x},-24 ${x * 2},-24`], 'main', x < 0 ? '#2b3947' : '#c8372d'),
          tap(x, -272, open, 0, 0.8),
          signs && letters(x < 0 ? '−' : '+', [x * 2 + Math.sign(x) * 8, -24], 16),
        ]),
        readingGrip('open', open, 0, 1, [49, -272], [38, -283]),
        joint(-76, -24, 270, 2),
        joint(76, -24, 90, 2),
        foot(),
      ];
    },
    companions: [
      { label: 'Add power supply', type: 'power supply', place: ({ size }) => ({ at: [0, 10 * size + 84] }) },
    ],
  }),
  piece('Electrolytic cell', {
    options: {
      electrodes: color('Electrodes', '#5d6872'),
      color: color('Electrolyte', '#80cce6'),
      signs: toggle('Signs', true),
      ...labelled,
    },
    // v stays whole because label needs it along with the colours. The leads spread from 26 to 26
    // * 1.6 = 41.6 on either side, and the joints use the same product so that they sit on the
    // wire ends. Electrodes and leads are among the contents given to cased, together with the
    // electrolyte.
    draw: (v) => [
      cased(walls(['-53,-98 -50,-94,3 -50,0,8 50,0,8 50,-94,3 53,-98'], 'glass'), [
        plate('-50,-72 50,-72 50,0,8 -50,0,8', clear(v.color), 'none'),
        lines(['-50,-72 50,-72'], 'thin', '#4f7e8f'),
        [-26, 26].map((x) => [
          lines([`${x},-112 ${x},-140 ${x * 1.6},-140`], 'main'),
          box(x - 5, -114, x + 5, -16, v.electrodes, 1),
          v.signs && letters(x < 0 ? '−' : '+', [x * 1.6 + Math.sign(x) * 8, -140], 15),
          joint(x * 1.6, -140, x < 0 ? 270 : 90, 2),
        ]),
      ]),
      label(v, [0, -38], 9),
      foot(),
    ],
    companions: [{ label: 'Add power supply', type: 'power supply', place: ({ size }) => ({ at: [0, -160 * size] }) }],
  }),
  piece('Desiccator', {
    options: closed('Lid on'),
    // The beads lie in two rows of 13, from -30 to 30 in steps of 5. They come first so that the
    // plate and the glass are drawn over them. The lid is built with its rim at 0, so a shift of
    // -66 sets it on the base, whose rim is at -66; taken off, it is moved right and up and tilted
    // by 16 degrees.
    draw: ({ closed }) => [
      times(26, (i) => disc(-30 + (i % 13) * 5, -7 - Math.floor(i / 13) * 5, 2.6, '#6f8fd6', undefined, 'thin')),
      box(-58, -46, 58, -42, 'ceramic', 1),
      turned('70,-66 70,-60 62,-58,3 60,-44,6 40,-30,8 36,0,4 0,0', 'glass'),
      placed(
        turned(
          path('0,-64 7,-64,3 7,-56,2 4,-54 4,-50,3', curved('6,-50 36,-44 56,-24 62,-8'), '70,-6 70,0 0,0'),
          'glass',
        ),
        closed ? [0, -66] : [46, -78],
        closed ? 0 : 16,
      ),
      foot(),
    ],
  }),
  piece('Bomb calorimeter', {
    options: { cut: toggle('Cut open', true), temperature: slider('Temperature', 24.6, 0, 60, 0.1, '°C') },
    // The inside is drawn between the housing and the lid, so the lid covers the wires and the
    // thermometer where they pass through. The thread of the thermometer ends at -160 -
    // temperature * 0.9: 24.6 °C gives about -182.1, and 60 °C gives -214, which is the upper end
    // of the grip and stays below the tube's top at -220. The part above the lid is drawn whether
    // or not the vessel is cut open.
    draw: ({ cut, temperature }) => [
      box(-74, -150, 74, 0, '#c3d4de', 6),
      cut && [
        box(-62, -138, 62, -12, '#f4f8fa', 4),
        plate('-62,-122 62,-122 62,-12,4 -62,-12,4', 'water', 'none'),
        box(-26, -96, 26, -22, 'metal', 8),
        box(-19, -88, 19, -30, 'paper', 5),
        lines(['-8,-96 -8,-52', '8,-96 8,-52', '-8,-52 -3,-48,2 3,-48,2 8,-52'], 'main'),
        plate('-9,-46 9,-46 6,-36,3 -6,-36,3', 'ceramic'),
        plate('-7,-46 7,-46 5,-41 -5,-41', '#8a5a2b', 'none'),
        lines(['-8,-96 -8,-170', '8,-96 8,-170'], 'main', '#c8372d'),
        lines(['-44,-176 -44,-40'], 'main'),
        plate('-54,-40 -34,-40 -34,-34 -54,-34', 'dark'),
        box(41, -160, 47, -56, '#eef5f9', 3),
        box(42.5, -68, 45.5, -59, '#c8372d', 1.5, 'none'),
        lines(['44,-160 44,-62'], 'main', '#c8372d'),
      ],
      box(-80, -160, 80, -148, 'dark', 4),
      box(41, -220, 47, -148, '#eef5f9', 3),
      lines([`44,-152 44,${-160 - temperature * 0.9}`], 'main', '#c8372d'),
      letters(`${temperature.toFixed(1)} °C`, [52, -200], 9, { align: 'start' }),
      readingGrip('temperature', temperature, 0, 60, [44, -160], [44, -214]),
      foot(),
    ],
  }),
  piece('Melting point apparatus', {
    options: { temperature: slider('Temperature', 122, 0, 300, 0.5, '°C'), ...power },
    // As the slider ends at 300, dividing by 300 keeps the knob between 0 and 1; 122 °C gives
    // about 0.41. The screen shows one decimal because the slider moves in steps of 0.5.
    draw: ({ temperature, on }) => [
      plate('-70,0,5 -70,-40,6 -20,-64,6 -20,-124,6 36,-124,6 36,-64,5 70,-56,6 70,0,5', 'plastic'),
      placed([box(-11, -16, 11, 16, 'dark', 3), disc(0, -16, 12, '#cfe6f1', 5)], [8, -134], 24),
      times(3, (i) => lines([`${-12 + i * 5},-124 ${-12 + i * 5},-150`], 'main')),
      screen(-54, -32, 12, -10, `${temperature.toFixed(1)} °C`, on),
      knob(44, -22, 10, on ? temperature / 300 : 0),
      lamp(24, -40, on),
      foot(),
    ],
  }),
];

/**
 * The condenser of the rotary evaporator, upright about x = 0, which the caller tilts and moves
 * into place. The coil is nine separate strokes, each rising 8 from left to right and starting 12
 * above the last, so the first runs from -18 to -26 and the ninth from -114 to -122, inside a
 * jacket that reaches up to -134. Being a function declaration, it can stand below the list that
 * uses it.
 */
function jacketed(): Parts {
  return [
    walls(['14,-134 14,-4,6 6,0 -6,0 -14,-4,6 -14,-134,8 14,-134,8'], 'glass'),
    times(9, (i) => pipe(curved(`-9,${-18 - i * 12} 0,${-22 - i * 12} 9,${-26 - i * 12}`), 4, '#a9dcee', 'thin')),
  ];
}

export const chromatography = [
  piece('Chromatography jar', {
    options: {
      lid: toggle('Lid', true),
      front: slider('Solvent front', 0.6, 0, 1, 0.01, '%'),
      spots: slider('Spots', 3, 1, 5),
    },
    draw: ({ lid, front, spots }) => {
      // The solvent front on the paper. It starts at the liquid's surface, -16, and ends at -112
      // when front is 1; the default 0.6 gives -73.6. The grip below uses the same two ends.
      const y = -16 - front * 96;
      // Collected first because cased takes the glass and what stands inside it as separate
      // arguments. The order inside matters too: the wetted area has to cover the paper before the
      // lines and spots go on top.
      const contents = [
        plate('-36,-16 36,-16 36,0,5 -36,0,5', 'water', 'none'),
        box(-26, -124, 26, -6, 'paper', 0, 'thin'),
        box(-26, y, 26, -6, '#dcecf2', 0, 'none'),
        lines(['-26,-26 26,-26'], 'thin', '#7d8894'),
        lines([`-26,${y} 26,${y}`], 'thin', '#2f74b5'),
        times(spots, (i) => {
          // Centres the spots about 0. Three spots lie at about -14.7, 0 and 14.7, five reach 17.6
          // to either side, and one sits in the middle. Math.max keeps one or two spots at the
          // spacing of three instead of spreading them to the edges.
          const x = (i - (spots - 1) / 2) * (44 / Math.max(3, spots));
          // The spot's height. Up to a front of 0.1 it stays on the start line at -26, since the
          // solvent reaches that line at about that point. After that each spot climbs at its own
          // fixed rate, from 0.35 for i = 0 to 0.93 for i = 2, so it trails the front. With front
          // 0.6, spot 2 is at -26 - 0.5 * 92 * 0.93, about -68.8, under the front at -73.6.
          const up = -26 - Math.max(0, front - 0.1) * 92 * (0.35 + ((i * 29) % 60) / 100);
          return [
            disc(x, -26, 1.4, '#7d8894', undefined, 'none'),
            disc(x, up, 3.2, ['#c8372d', '#3a62ad', '#59a14f', '#8b5fa8', '#e08a1e'][i], 4.2, 'thin'),
          ];
        }),
      ];
      return [
        cased(walls(['-39,-132 -36,-129 -36,0,5 36,0,5 36,-129 39,-132'], 'glass'), contents),
        lid && box(-42, -138, 42, -132, 'glass', 1),
        lines(['-30,-124 30,-124'], 'main'),
        readingGrip('front', front, 0, 1, [32, -16], [32, -112]),
        foot(),
      ];
    },
  }),
  piece('Chromatogram', {
    options: {
      spots: slider('Spots', 4, 1, 8),
      color: color('Colour', '#8b5fa8'),
      front: slider('Solvent front', 0.86, 0.2, 1, 0.01, '%'),
    },
    draw: ({ spots, color, front }) => {
      // The distance from the start line at 52 to the front. It is 103.2 by default, which puts
      // the front at -51.2. At the slider's ends the front lies at 28 and -68, the two ends of the
      // grip, and still on the paper, which stops at -70.
      const run = front * 120;
      return [
        box(-46, -70, 46, 70, 'paper'),
        lines(['-46,52 46,52'], 'thin', '#7d8894'),
        dashed(lines([`-46,${52 - run} 46,${52 - run}`], 'thin', '#2f74b5')),
        times(spots, (i) => {
          // Centred lanes, never wider apart than with four: four lanes lie at ±10.25 and ±30.75,
          // and eight reach about ±35.9 on paper 46 wide to either side.
          const x = (i - (spots - 1) / 2) * (82 / Math.max(4, spots));
          // Lane 0 shows three spots, at 0.25, 0.51 and 0.77 of the run, in the first three inks.
          // Every further lane shows one spot that takes height and ink from the same index, (i -
          // 1) % 3, so it matches one spot of lane 0; lane 4 repeats lane 1. Since heights are
          // fractions of run, the ratios hold when the front moves.
          const inks = [color, '#c8372d', '#3a62ad', '#59a14f', '#e08a1e'];
          return [
            disc(x, 52, 1.4, '#2b3947', undefined, 'none'),
            times(i === 0 ? 3 : 1, (k) =>
              disc(
                x,
                52 - run * (i === 0 ? 0.25 + k * 0.26 : 0.25 + ((i - 1) % 3) * 0.26),
                3.6,
                inks[i === 0 ? k : (i - 1) % 3],
                5,
                'thin',
              ),
            ),
          ];
        }),
        readingGrip('front', front, 0.2, 1, [0, 28], [0, -68]),
      ];
    },
  }),
  piece('Chromatography column', {
    options: { bands: slider('Bands', 3, 0, 5), ...tapOption(1) },
    // Bands start every 21 and are 10 high. With all five, the lowest ends at -54, still above the
    // white layer at -40. The colour list has as many entries as the slider allows, so raising the
    // maximum needs more colours.
    draw: ({ bands, open }) => [
      cased(
        walls(['14,-220 11,-216 11,-32,6 2.5,-22,3 2.5,20', '-2.5,20 -2.5,-22,3 -11,-32,6 -11,-216 -14,-220'], 'glass'),
        [
          box(-11, -186, 11, -166, 'water', 0, 'none'),
          box(-11, -166, 11, -40, '#f3ead7', 0, 'none'),
          times(bands, (i) =>
            box(
              -11,
              -148 + i * 21,
              11,
              -138 + i * 21,
              ['#59a14f', '#e8d54a', '#e08a1e', '#c8372d', '#8b5fa8'][i],
              0,
              'none',
            ),
          ),
          box(-11, -40, 11, -34, '#ffffff', 0, 'thin'),
          lines(['-11,-166 11,-166', '-11,-186 11,-186']),
        ],
      ),
      turningTap(0, -8, open),
      neck(0, -220, 22),
      joint(0, 20, 180, PORT),
    ],
  }),
];

/**
 * Shared by the reagent bottle and the powder jar. The jar names color again after the spread, and
 * that order makes its own default win.
 */
const bottle = { color: color('Contents', '#80cce6'), ...labelled, stopper: toggle('Stopper', true) };

export const storage = [
  piece('Reagent bottle', {
    kind: 'bottle',
    options: bottle,
    liquid: { amount: 0.6 },
    // stopper is renamed and taken out, and the rest stays together as v for label. In this
    // drawing v.color tints just the strip along the top of the label. shut serves twice: it is
    // handed to sealed and it decides whether the glass stopper is drawn.
    draw: ({ stopper: shut, ...v }) => [
      sealed(holds(turned('15,-116 11,-112 11,-102,4 30,-88,10 30,0,6 0,0', 'glass')), shut),
      box(-22, -62, 22, -22, 'paper', 1, 'thin'),
      box(-22, -62, 22, -56, v.color, 0, 'thin'),
      label(v, [0, -39], 10),
      shut && turned('0,-140 4,-140 13,-137,4 13,-131,4 6,-126,2 11,-116 9.5,-100 0,-100', 'glass'),
      foot(),
    ],
  }),
  piece('Powder jar', {
    kind: 'bottle',
    options: { ...bottle, color: color('Contents', '#3f8fd0') },
    // The powder is an uneven heap whose curved top runs between -52 and -60, inside the glass and
    // in the chosen colour. The cap is built round a mouth at 0, so at -88 it spans -103 to -85
    // and hides the rim, which lies between -94 and -86.
    draw: ({ stopper: shut, ...v }) => [
      cased(
        turned('22,-94 22,-86,3 30,-80,6 30,0,6 0,0', 'glass'),
        plate(path('-30,-52', curved('-30,-52 -10,-58 12,-54 30,-60'), '30,0,6 -30,0,6'), v.color, 'none'),
      ),
      box(-22, -50, 22, -18, 'paper', 1, 'thin'),
      label(v, [0, -34], 9),
      shut && placed(cap(25, 18, '#3f3f46'), [0, -88]),
      foot(),
    ],
  }),
  piece('Aspirator bottle', {
    kind: 'bottle',
    options: { ...labelled, ...tapOption() },
    liquid: { amount: 0.7, drains: true },
    // The outline is left open on the right between -21 and -13, and the outlet pipe starts in the
    // middle of that gap at -17. The point 88, -5 given to holds is the end of that pipe, so both
    // have to move together. The drop below it shows while the pose is draining, or once the tap
    // is more than half open.
    draw: (v, pose) => [
      holds(
        walls(
          [
            '18,-190 15,-186 15,-172,5 48,-148,16 48,-21,2 62,-21',
            '62,-13 48,-13,2 48,0,8 -48,0,8 -48,-148,16 -15,-172,5 -15,-186 -18,-190',
          ],
          'glass',
        ),
        [88, -5],
      ),
      box(44, -24, 56, -10, 'rubber', 1),
      pipe('56,-17 88,-17,4 88,-5', PORT, 'metal'),
      placed([box(-2.5, -14, 2.5, 0, 'metal'), box(-10, -18, 10, -13, 'dark', 2.5)], [72, -17]),
      (pose.draining || v.open > 0.5) && smooth('88,0,0 90,6 88,9 86,6', 'water', 'thin'),
      label(v, [0, -76], 14),
      turned('0,-200 17,-200,2 13,-176 0,-176', 'rubber'),
      readingGrip('open', v.open, 0, 1, [72, -34], [84, -34]),
      foot(),
    ],
  }),
  piece('Gas cylinder', {
    options: { color: color('Colour', '#3f6fae'), ...labelled, text: field('Label', 'O2') },
    // The joint sits on the end of the outlet, at x = 24 and halfway between its edges at -276 and
    // -270. The text field comes after the spread of labelled so that O2 is the default here.
    draw: (v) => [
      turned('0,-262 7,-262,2 7,-246 16,-240,6 30,-218,16 30,0,5 0,0', v.color),
      lines(['-30,-200 30,-200']),
      box(-6, -284, 6, -262, '#d9b45b', 1),
      box(-14, -292, 14, -284, 'dark', 3),
      box(6, -276, 24, -270, '#d9b45b'),
      disc(34, -272, 10, 'paper'),
      lines(['34,-272 39,-278'], 'main', '#c8372d'),
      disc(14, -254, 0.1, 'ink', undefined, 'none'),
      box(-24, -160, 24, -110, 'paper', 2, 'thin'),
      label(v, [0, -135], 16),
      joint(24, -273, 90, PORT),
      foot(),
    ],
  }),
  piece('Waste container', {
    options: { color: color('Colour', '#e8c33a'), ...labelled, text: field('Label', 'Waste') },
    // The second plate passed to holed is the opening of the handle. The cap is 17 wide to either
    // side, 3 more than the neck, and reaches 3 below the mouth at -118, so it overlaps the neck.
    draw: (v) => [
      holed(
        plate('-48,-96,8 -14,-112,5 -14,-118 14,-118 14,-112,5 48,-96,8 44,0,6 -44,0,6', v.color),
        plate('18,-102,3 40,-92,4 40,-76,4 26,-84,3', 'ink'),
      ),
      placed(cap(17, 16, '#3f3f46'), [0, -118]),
      box(-34, -66, 34, -18, 'paper', 2, 'thin'),
      label(v, [0, -42], 14),
      foot(),
    ],
  }),
  piece('Chemical cabinet', {
    options: { open: toggle('Doors open', true), ...labelled, text: field('Label', 'Chemicals') },
    // open is split off and the rest goes to label. The two states are separate blocks: shelves,
    // bottles and swung doors, or a door gap, handles and a warning sign. The label comes last and
    // at -284, above the interior that starts at -268, so it is visible in both.
    draw: ({ open, ...v }) => [
      box(-90, -300, 90, 0, '#e8c33a', 3),
      open && [
        box(-80, -268, 80, -10, '#f7ecc0', 1),
        lines(['-80,-182 80,-182', '-80,-96 80,-96'], 'main'),
        times(15, (i) => {
          // Five columns, 32 apart from -64 to 64, and rows 86 apart at -182, -96 and -10, which
          // are the two shelves and the floor. (i * 3) % 5 runs 0, 3, 1, 4, 2 and starts again
          // with every row, so the bottles in a column share a colour.
          const [x, y, ink] = [
            -64 + (i % 5) * 32,
            -182 + Math.floor(i / 5) * 86,
            ['#6b4a2b', '#cfe6f1', '#ffffff', '#5c8fc4', '#9dc48a'][(i * 3) % 5],
          ];
          // The bottle is drawn with its base at 0, so the y it is placed at is the surface it
          // stands on.
          return placed(
            [
              turned('0,-54 6,-54,1 6,-44,2 11,-36,4 11,0,2 0,0', ink, 'thin'),
              box(-8, -26, 8, -12, 'paper', 0, 'thin'),
            ],
            [x, i > 9 ? -10 : y],
          );
        }),
        plate('-90,-300 -150,-284 -150,16 -90,0', '#e8c33a'),
        plate('90,-300 150,-284 150,16 90,0', '#e8c33a'),
      ],
      !open && [
        lines(['0,-268 0,-6'], 'main'),
        box(-14, -150, -7, -120, 'dark', 2),
        box(7, -150, 14, -120, 'dark', 2),
        plate('0,-232 22,-194 -22,-194', 'paper'),
        letters('!', [0, -207], 22),
      ],
      label(v, [0, -284], 16),
      foot(),
    ],
  }),
];
