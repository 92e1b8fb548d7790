/*
 * Draws sources of heat, electric heaters, and the tools that stand over a flame or hold hot
 * things. Each draw function reads the option values and returns parts from back to front, so the
 * order in the lists decides what covers what. The electric devices share a temperature and a
 * switch, which between them drive the display, the knob or lamp and the glow. Flames and steam
 * also get the pose of the piece. The gripping tools build one half, mirror it, and open both with
 * a single value from 0 to 1.
 */
import { arc, between, curved, each, path, type XY } from '../drawing/geometry';
import {
  bar,
  box,
  curve,
  disc,
  foot,
  grip,
  holds,
  holed,
  joint,
  lines,
  mirrored,
  type Parts,
  pipe,
  placed,
  plate,
  sealed,
  smooth,
  times,
  top,
  turned,
} from '../drawing/parts';
import { choice, color, length, piece, slider, toggle, when } from '../piece';
import { flame, knob, lamp, readingGrip, screen, steam } from './fittings';
import { PORT } from './glass';

const lit = { on: toggle('Lit', true) };
/**
 * Takes the maximum first and the starting value second, the other way round than `slider`. The
 * temperature is kept apart from the switch, so turning a device off doesn't lose its setting.
 * Knobs divide by the maximum as a plain number, 400 or 300 in the drawings, which must match what
 * is given here.
 */
const heat = (max: number, value: number) => ({
  temperature: slider('Temperature', value, 0, max, 1, '°C'),
  on: toggle('On', true),
});
const jaw = (value = 0.25) => ({ open: slider('Jaw', value, 0, 1, 0.05, '%') });

/** A heating device with a flat top and a display. */
const plateDevice = (v: { temperature: number; on: boolean }, stirs: boolean): Parts => [
  plate('-75,0,4 -75,-34,8 75,-34,8 75,0,4', 'plastic'),
  box(-66, 0, -52, 4, 'dark', 1),
  box(52, 0, 66, 4, 'dark', 1),
  plate('-68,-34 68,-34 60,-42 -60,-42', 'dark'),
  box(-70, -52, 70, -42, stirs ? '#f4f7f9' : 'metal', 2),
  screen(-26, -28, 26, -10, `${v.temperature.toFixed(0)} °C`, v.on),
  knob(-48, -18, 9, v.on ? v.temperature / 400 : 0),
  stirs ? knob(48, -18, 9, v.on ? 0.6 : 0) : lamp(48, -18, v.on, undefined, 4),
  top(0, -52, 132),
  foot(0, 4),
];

/** Two arms that cross at a rivet, the one above the other's mirror image. */
const pincers = (open: number, arm: Parts): Parts => [
  placed(mirrored(arm), [0, 0], -3 - open * 14),
  placed(arm, [0, 0], 3 + open * 14),
  disc(0, 0, 3, 'dark'),
];
/**
 * The handle travels 30 to the right from shut to open, whatever distance the jaw itself covers.
 */
const jawGrip = (x: number, y: number, open: number) => readingGrip('open', open, 0, 1, [x, y], [x + 30, y]);

export const heating = [
  piece('Bunsen Burner', {
    type: 'bunsen',
    options: {
      on: toggle('Lit', true),
      flame: choice('Flame', { blue: 'Blue', roaring: 'Roaring', yellow: 'Yellow' }, 'blue'),
      air: when((a) => a.flame !== 'yellow', slider('Air hole', 1, 0, 1, 0.1, '%')),
    },
    // The option is taken as `kind` because `flame` is the function that draws it.
    draw: ({ on, flame: kind, ...v }, pose) => {
      // A flame without air is a yellow one.
      const air = kind === 'yellow' ? 0 : v.air;
      // No air decides the colour whatever kind is chosen: with the slider at 0 a roaring flame
      // stays 74 high but turns yellow and wide and loses its inner cone. The dark opening grows
      // both ways from the bottom of the collar's disc: at 0.5 it covers the lower half, at 1 the
      // whole.
      return [
        on && flame(0, -140, kind === 'roaring' ? 74 : 60, air ? 'blue' : 'yellow', pose, air ? 20 : 26),
        on && air > 0 && kind === 'roaring' && flame(0, -140, 26, '#2f74b5', pose, 9),
        pipe('10,-21 50,-21', 7, 'metal'),
        lines(['40,-25.5 40,-16.5', '45,-25.5 45,-16.5']),
        turned('0,-140 7,-140 7,-24 0,-24', 'metal'),
        box(-10, -56, 10, -36, '#d9b45b', 1.5),
        disc(0, -46, 4.5, 'metal', undefined, 'thin'),
        air > 0 && plate(path(arc(0, -46, 4.5, 180 - air * 180, 180 + air * 180)), '#2b3947', 'none'),
        turned('0,-30 13,-30,3 13,-14 38,-8,3 38,0 0,0', '#8fa3b0'),
        joint(50, -21, 90, PORT),
        foot(),
      ];
    },
    companions: [{ label: 'Add tripod', type: 'tripod', place: () => ({ at: [0, 0], with: { third: false } }) }],
  }),
  piece('Torch Burner', {
    options: lit,
    // The flame is made upright at 0, 0 with a pose that neither tilts nor drains, then turned by
    // 78 degrees and moved to the nozzle's mouth. The nozzle, 62 long and turned by 76 about 0,
    // -132, ends near 60, -147, so both must be moved together.
    draw: ({ on }, pose) => [
      on && placed(flame(0, 0, 56, 'blue', { ...pose, tilt: 0, draining: false }, 18), [62, -148], 78),
      placed(turned('0,-62 7,-62,1 7,-44 4,-40 4,0 0,0', 'metal'), [0, -132], 76),
      plate('-14,-140,4 12,-140,4 14,-114 8,-104 -8,-104 -14,-114', '#c8372d'),
      knob(-2, -122, 6, 0.4),
      turned('0,-106 10,-106 10,-98 24,-88,8 24,0,4 0,0', '#5c8fc4'),
      box(-24, -62, 24, -26, 'paper', 0, 'thin'),
      smooth('0,-58,0 7,-44 4,-33 0,-31 -4,-33 -7,-44', '#e08a1e', 'thin'),
      foot(),
    ],
  }),
  piece('Flame', {
    options: {
      color: color('Colour', '#ffc83d'),
      height: length('Height', 60, 20, 160),
      width: length('Width', 22, 8, 80),
    },
    // The starting colour stands for the ordinary `yellow` flame; any other is passed on as it is.
    // The text must equal the default of the option above, or an untouched flame would be drawn as
    // a plain colour.
    draw: ({ color, height, width }, pose) => [
      flame(0, 0, height, color === '#ffc83d' ? 'yellow' : color, pose, width),
      grip([0, -height], ([, y]) => ({ height: -y }), { free: { x: 0, y: 1 }, reading: true }),
    ],
  }),
  piece('Hot Plate', { kind: 'heater', options: heat(400, 150), draw: (v) => plateDevice(v, false) }),
  piece('Magnetic Stirrer', {
    type: 'magnetic stirrer-heater',
    kind: 'heater',
    options: heat(400, 60),
    // Same body as the hot plate; the flag gives it a light top and a second knob in place of the
    // lamp. That knob shows a fixed 0.6 while the device is on.
    draw: (v) => plateDevice(v, true),
  }),
  piece('Spirit Lamp', {
    options: lit,
    liquid: { amount: 0.55 },
    // The wick lies behind the glass, so it shows through, and the metal collar comes last to
    // cover the neck. The vessel is sealed, as the collar closes its mouth.
    draw: ({ on }, pose) => [
      on && flame(0, -86, 42, 'yellow', pose, 17),
      curve('0,-86 1,-52 -6,-30 4,-16 -4,-8', 'main', '#b9a884'),
      sealed(holds(turned('11,-66 11,-60,3 30,-42,10 38,-14,10 34,0,5 0,0', 'glass'))),
      box(-14, -72, 14, -62, 'metal', 2),
      box(-4, -86, 4, -72, 'metal', 1),
      foot(),
    ],
  }),
  piece('Stick Lighter', {
    options: lit,
    draw: ({ on }, pose) => [
      on && flame(98, -3, 26, 'yellow', pose, 10),
      box(10, -5, 98, 1, 'metal', 1),
      plate('-86,-10,8 10,-10,3 18,-2,3 10,6,3 -14,10,4 -22,18,3 -30,10,4 -86,14,8', '#c8372d'),
      plate('-26,12 -16,12 -18,22,3 -25,20,3', 'dark', 'thin'),
      disc(-64, 2, 4, '#ffffff88', undefined, 'thin'),
    ],
  }),
  piece('Sand bath', {
    kind: 'heater',
    options: heat(400, 180),
    // The sand comes before the dish, whose outline is drawn over it. Grains are scattered by
    // remainders, so they stay put at each redraw: grain 5 has 185 % 117 = 68 and 115 % 15 = 10,
    // which puts it at 10, -52.
    draw: (v) => [
      plate('-75,0,4 -75,-34,8 75,-34,8 75,0,4', 'plastic'),
      screen(-26, -28, 26, -10, `${v.temperature.toFixed(0)} °C`, v.on),
      knob(-48, -18, 9, v.on ? v.temperature / 400 : 0),
      lamp(48, -18, v.on, undefined, 4),
      plate(path('-64,-38', curved('-64,-58 -40,-62 -10,-59 20,-63 64,-58'), '64,-38'), '#ecd29a', 'thin'),
      times(34, (i) => disc(-58 + ((i * 37) % 117), -42 - ((i * 23) % 15), 0.8, '#a67c3d', undefined, 'none')),
      { ...turned('72,-64 68,-62 68,-34,3 0,-34', 'ink') },
      top(0, -60, 120),
      foot(),
    ],
  }),
  piece('Heating Mantle', {
    kind: 'heater',
    options: heat(400, 120),
    // Angles run clockwise from the top, so 270 to 90 passes through the bottom and makes a bowl
    // open upwards. The lining goes out along radius 46 and back along 39, and the wire lies
    // halfway, at 42.5; a change of one radius needs the others to follow.
    draw: (v) => [
      plate(path('-62,0,5 -62,-72,6 -46,-72', arc(0, -72, 46, 270, 90), '62,-72,6 62,0,5'), '#dfe6ea'),
      plate(path(arc(0, -72, 46, 270, 90), arc(0, -72, 39, 90, 270)), '#b9c2c9', 'thin'),
      lines([arc(0, -72, 42.5, 264, 96)], 'main', v.on ? '#e8552d' : '#7d8894'),
      screen(-20, -18, 20, -5, `${v.temperature.toFixed(0)} °C`, v.on),
      knob(-45, -14, 7, v.on ? v.temperature / 400 : 0),
      lamp(45, -14, v.on),
      top(0, -32, 30),
      foot(),
    ],
  }),
  piece('Soft Heating Mantle', {
    type: 'soft mantle',
    kind: 'heater',
    options: heat(400, 120),
    // Each seam joins the first point of two arcs that start at the same angle, one on the outer
    // edge and one on the inner. Eleven of them run from 105 to 255 degrees, with the sixth at the
    // very bottom.
    draw: (v) => [
      curve('48,-30 70,-26 76,-8 92,-2 112,-4', 'main'),
      plate(path(arc(0, -54, 54, 270, 90), arc(0, -54, 42, 90, 270)), '#d8d2c4'),
      lines(each(11, (i) => [arc(0, -54, 54, 105 + i * 15, 105)[0], arc(0, -54, 42, 105 + i * 15, 105)[0]])),
      lines([arc(0, -54, 48, 262, 98)], 'main', v.on ? '#e8552d' : '#7d8894'),
      box(112, -16, 152, 8, '#5d6872', 4),
      screen(117, -11, 147, 3, `${v.temperature.toFixed(0)}°`, v.on),
      foot(),
    ],
  }),
  piece('Oven', {
    kind: 'heater',
    options: heat(300, 105),
    // The window glows only by the switch, not by the temperature. The knob divides by 300, the
    // maximum given to this oven, so its full turn matches the end of the slider.
    draw: (v) => [
      box(-90, -150, 90, 0, 'plastic', 6),
      box(-78, -112, 78, -10, '#eef2f4', 4),
      box(-58, -96, 58, -26, v.on ? '#f3d9a0' : '#b7c4cc', 3),
      lines(['-58,-72 58,-72', '-58,-50 58,-50'], 'main', '#7d8894'),
      box(64, -80, 70, -42, 'dark', 3),
      screen(-30, -142, 30, -120, `${v.temperature.toFixed(0)} °C`, v.on),
      knob(-60, -131, 9, v.on ? v.temperature / 300 : 0),
      lamp(58, -131, v.on, undefined, 4),
      box(-80, 0, -64, 6, 'dark', 1),
      box(64, 0, 80, 6, 'dark', 1),
      foot(0, 6),
    ],
  }),
  piece('Kettle', {
    kind: 'heater',
    options: heat(100, 100),
    // Steam needs both the switch and more than 80 °C; at exactly 80 there is none. Spout and
    // handle come before the body, which covers the ends where they join it.
    draw: (v, pose) => [
      v.on && v.temperature > 80 && steam(-72, -130, pose, 2, 30),
      plate('-42,-110 -72,-128 -74,-122 -40,-78', 'metal'),
      pipe('34,-110 66,-110,16 62,-30,14 42,-26', 12, '#5d6872'),
      plate('-36,-124,6 34,-124,6 48,-10,3 -48,-10,3', '#e8edf0'),
      box(-14, -136, 14, -130, 'dark', 3),
      plate('-32,-124 -28,-130,3 28,-130,3 31,-124', 'metal'),
      box(-52, -10, 52, 0, '#5d6872', 3),
      screen(-20, -66, 20, -48, `${v.temperature.toFixed(0)} °C`, v.on),
      lamp(0, -24, v.on, '#59c2f0', 3.5),
      foot(),
    ],
  }),
  piece('Stirring rod', {
    options: { length: length('Length', 180, 60, 300), diameter: length('Thickness', 6, 3, 14) },
    // Its origin is the middle, so it turns about its centre. Corners of half the thickness make
    // the ends fully round.
    draw: ({ length: l, diameter: d }) => box(-d / 2, -l / 2, d / 2, l / 2, 'glass', d / 2),
  }),
  piece('Magnetic Stir Bar', {
    options: { color: color('Colour', '#ffffff'), length: length('Length', 40, 12, 90) },
    draw: ({ color, length: l }) => [box(-l / 2, -5, l / 2, 5, color, 5), box(-2.5, -6, 2.5, 6, color, 2), foot(0, 5)],
  }),
  piece('Elliptical Stir Bar', {
    type: 'stirbar2',
    options: { color: color('Colour', '#ffffff'), length: length('Length', 44, 12, 90) },
    // The half height stays 7 whatever the length, which is why the foot can lie at a fixed 7.
    draw: ({ color, length: l }) => [
      disc(0, 0, l / 2, color, 7),
      curve(`${-l * 0.3},-2.5 0,-4 ${l * 0.3},-2.5`),
      foot(0, 7),
    ],
  }),
  piece('Glass Wool', {
    draw: () => [
      smooth('-38,4 -32,-14 -16,-18 -4,-26 14,-20 30,-18 38,-2 32,14 18,18 2,24 -16,18 -32,18', '#f4f8fa'),
      times(16, (i) => {
        // Rows of six; the last has only four strands, from i = 12, and is moved 8 to the right so
        // that it lies about in the middle: it starts at -14 instead of -22.
        const [x, y] = [-22 + (i % 6) * 8.6 + (i > 11 ? 8 : 0), -8 + Math.floor(i / 6) * 9.5];
        return placed(curve('-9,0 -7,-6 0,-8 6,-4 5,3 -2,5 -6,0 -2,-4 8,0 12,4'), [x, y], i * 67);
      }),
    ],
  }),
  piece('Wire Gauze', {
    options: { length: length('Width', 130, 60, 220) },
    // The mesh hangs from y = 0 down to 4. Wires stand 5 apart and leave the edges free: a width
    // of 130 gives 25 of them, from -60 to 60.
    draw: ({ length: l }) => [
      box(-l / 2, 0, l / 2, 4, 'metal', 1),
      lines(each(Math.floor(l / 5) - 1, (i) => `${-l / 2 + 5 + i * 5},0 ${-l / 2 + 5 + i * 5},4`)),
      box(-l * 0.3, -1.5, l * 0.3, 3, 'ceramic', 1.5),
      top(0, -1.5, l),
      foot(0, 4),
    ],
  }),
  piece('Clay triangle', {
    options: { length: length('Width', 110, 60, 200) },
    draw: ({ length: l }) => {
      // Seen a little from above.
      const corner = (a: number, r: number): XY => [
        Math.sin((a * Math.PI) / 180) * r,
        -Math.cos((a * Math.PI) / 180) * r * 0.42 + l * 0.06,
      ];
      // Corners lie at 0.42 of the width from the centre, and `corner` flattens the height by
      // another 0.42. With a width of 110 the radius is 46.2, the back corner lies at 0, -12.8 and
      // the right one at about 40, 16.3.
      const r = l * 0.42;
      // The side from 120 to 240 degrees is the front one, so it comes last and lies over the
      // others. Each round draws the wire's tail beyond its corner, the side, and a clay tube over
      // the middle 80 percent of it.
      return [0, 240, 120].map((a) => {
        const [from, to] = [corner(a, r), corner(a + 120, r)];
        return [
          lines([[from, corner(a, r * 1.5)]], 'main'),
          lines([[from, to]], 'main'),
          bar([between(from, to, 0.1), between(from, to, 0.9)], 9, '#efe3cf'),
        ];
      });
    },
    companions: [{ label: 'Add crucible', type: 'crucible', place: ({ length: l }) => ({ at: [0, l * 0.18] }) }],
  }),
  piece('Beaker/Crucible Tongs', {
    type: 'tongs',
    options: jaw(),
    // The arms cross at the rivet, so the arm whose jaw is on the right has its finger ring on the
    // left. Both therefore spread together: at 0.25 each arm is turned by 3 + 3.5 = 6.5 degrees.
    draw: ({ open }) => [
      pincers(open, [
        plate(
          path(
            curved('-3,0 4,-30 12,-58 4,-88 1,-104'),
            curved('5,-105 9,-88 17,-58 8,-30 3,0'),
            curved('2,40 -12,90 -16,118'),
            curved('-21,118 -17,88 -3,40'),
          ),
          'metal',
        ),
        placed(holed(disc(0, 0, 10, 'metal', 13), disc(0, 0, 5.5, 'ink', 8)), [-19, 128]),
      ]),
      jawGrip(6, -104, open),
    ],
  }),
  piece('Test Tube Holder Peg', {
    type: 'peg',
    options: jaw(0.4),
    draw: ({ open }) => {
      // Turns about 0, 0, just below the spring, so the handles close as the jaws part. At the
      // full 5 degrees the inner corner at 9, 90 comes in to about x = 1, so the two halves just
      // don't cross.
      const half = placed(
        plate('9,90,3 1,-12 1,-36,3 4,-48,5 4,-62,5 1,-74,3 1,-92 12,-92,5 14,-30,8 18,92,3', 'wood'),
        [0, 0],
        open * 5,
      );
      return [
        half,
        mirrored(half),
        box(-13, -22, 13, -14, 'metal', 3),
        disc(0, -18, 4, 'metal'),
        jawGrip(8, -92, open),
      ];
    },
  }),
  piece('Test Tube Holder (Metal)', {
    type: 'test tube holder',
    options: jaw(0.3),
    draw: ({ open }) => {
      // Runs from 4 to 16 and bends the wire instead of turning it: the bulge moves out by all of
      // it, the tips by only 0.4. At 0.3 it is 7.6, with the tips about 7 from the middle. The
      // lower ends stay at 3, 96 under the disc that joins them.
      const s = 4 + open * 12;
      const half: Parts = [
        pipe(
          path(
            curved(`3,96 ${14 + s},70 ${15 + s},34 6,8 4,-20 ${4 + s * 0.5},-44`),
            curved(`${4 + s * 0.5},-44 ${16 + s * 0.4},-56 ${15 + s * 0.4},-70 ${4 + s * 0.4},-78`),
          ),
          3.2,
          'metal',
        ),
      ];
      return [half, mirrored(half), box(-9, -8, 9, 0, 'metal', 2), disc(0, 96, 6, 'metal'), jawGrip(4, -78, open)];
    },
  }),
];
