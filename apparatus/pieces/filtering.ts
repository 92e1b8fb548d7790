/*
 * Lists pieces for separating mixtures, chiefly funnels and filters, as `piece` entries. A `draw`
 * turns option values into parts, and `holds` marks the outline that liquid fills, which may
 * differ from the glass that is seen. Every entry whose liquid `drains` also gives `holds` the
 * point at the end of its spout; the evaporating dish gives none. Two of the funnels read
 * `pose.draining` as well, to show the running stream. Companions work out where a fitting second
 * piece goes, mostly from `size`.
 */
import { arc, curved, each, path, type Step } from '../drawing/geometry';
import {
  box,
  clear,
  dashed,
  disc,
  foot,
  holds,
  joint,
  lines,
  neck,
  placed,
  plate,
  plug,
  sealed,
  smooth,
  times,
  turned,
  walls,
} from '../drawing/parts';
import { color, label, labelled, length, piece, slider, toggle } from '../piece';
import { BORE, PORT, running, stopper, tapOption, turningTap } from './glass';

/**
 * The tripod's place is the same at any size. `as const` keeps `at` a pair; without it the type
 * would widen to a list of numbers.
 */
const dish = { label: 'Add tripod', type: 'tripod', place: () => ({ at: [0, 200] as const }) };

export const filtering = [
  piece('Filter Funnel', {
    kind: 'funnel',
    options: { paper: toggle('Filter paper', true), stem: length('Stem', 62, 20, 120) },
    liquid: { amount: 0.4, drains: true },
    draw: ({ paper, stem, size }, pose) => {
      // Dividing cancels the scale of the piece, so the stem keeps its set length: at size 2 a
      // stem of 62 is drawn 31 long. Both walls, the stream, the outlet and the joint hang on this
      // end.
      const end = stem / size;
      return [
        walls([`37.5,-68 36,-66 3.5,0,4 3.5,${end - 4}`, `-3.5,${end} -3.5,0,4 -36,-66 -37.5,-68`], 'glass'),
        paper && plate('-31,-62 31,-62 0,-2', '#fffdf5b0', 'thin'),
        holds(turned(paper ? '31,-62 0,-2' : '36,-66 3.5,0 0,0', 'ink', 'none'), [-1, end]),
        running(pose.draining, 3, 0, end - 2),
        plug(0, 10, PORT),
        joint(0, end, 180, PORT),
      ];
    },
    companions: [
      { label: 'Add conical flask', type: 'conical flask', place: ({ size }) => ({ at: [0, 145 + 6 * size] }) },
    ],
  }),
  piece('Thistle tube', {
    kind: 'funnel',
    options: { bore: length('Bore', PORT, 4, 14), length: length('Length', 260, 120, 360) },
    liquid: { amount: 0, drains: true },
    // The bowl is fixed at 42 high and hangs from the rim at `-l`, so only the stem grows with the
    // length. The left wall repeats the right one from the bottom up with its signs turned; change
    // a point in both.
    draw: ({ bore: b, length: l }) => [
      holds(
        walls(
          [
            path(
              `18,${-l} 13,${6 - l},3`,
              curved(`13,${6 - l} 16,${18 - l} 12,${32 - l} ${b / 2},${42 - l}`),
              `${b / 2},0`,
            ),
            path(`${-b / 2},0`, curved(`${-b / 2},${42 - l} -12,${32 - l} -16,${18 - l} -13,${6 - l}`), `-18,${-l}`),
          ],
          'glass',
        ),
        [0, 0],
      ),
      plug(0, -l / 2, b),
    ],
  }),
  piece('Sieve', {
    options: { mesh: slider('Mesh', 6, 3, 14, 1, 'mm') },
    // The first line is half a mesh in from the edge, and rounding down keeps the last one inside.
    // A mesh of 6 gives 15 lines, from -43 to 41.
    draw: ({ mesh }) => [
      box(-50, -36, 50, 0, 'metal', 2),
      box(-54, -40, 54, -34, 'metal', 2),
      box(-46, -5, 46, 0, '#f4f7f9', 0, 'thin'),
      lines(each(Math.floor(92 / mesh), (i) => `${-46 + (i + 0.5) * mesh},-5 ${-46 + (i + 0.5) * mesh},0`)),
      lines(['-50,-20 50,-20']),
      foot(),
    ],
  }),
  piece('Buchner Funnel', {
    type: 'buchner',
    kind: 'funnel',
    options: {
      paper: toggle('Filter paper', true),
      residue: color('Residue colour', '#d9b45b'),
      cake: toggle('Residue on it'),
    },
    liquid: { amount: 0, drains: true },
    // The liquid's walls are invisible and stop at -48, just above the perforated plate, so liquid
    // stands on the plate and not in the stem. Its outlet is still the stem's tip at 56.
    draw: ({ paper, residue, cake }) => [
      { ...walls(['36,-92 34,-90 34,-42,5 5,-10,6 5,52', '-5,56 -5,-10,6 -34,-42,5 -34,-90 -36,-92'], 'ceramic') },
      holds(walls(['34,-90 34,-48', '-34,-48 -34,-90'], '#ffffff00', 'none'), [0, 56]),
      lines(['-34,-47 34,-47'], 'main'),
      lines(each(11, (i) => `${-30 + i * 6},-47 ${-30 + i * 6},-43`)),
      paper && box(-32, -50.5, 32, -48, 'paper', 0, 'thin'),
      cake && plate(path('-31,-50', curved('-31,-57 -16,-60 4,-57 20,-61 31,-56'), '31,-50'), residue, 'thin'),
      plug(0, 10, BORE),
    ],
    companions: [
      {
        label: 'Add flask with side arm',
        type: 'conical flask with side arm',
        place: ({ size }) => ({ at: [0, 145 + 4 * size] }),
      },
    ],
  }),
  piece('Separatory Funnel', {
    kind: 'funnel',
    options: { stopper: toggle('Stopper', true), ...tapOption() },
    liquid: { amount: 0.7, drains: true },
    // While liquid drains, the tap is shown fully open whatever its option says. The liquid's
    // outline ends at -16, above the tap, though the glass goes on to 42.
    draw: (v, pose) => {
      // One curve serves the right wall, the left wall and the liquid. The left wall reverses the
      // copy that `map` makes, so this list keeps its order for the liquid's outline.
      const right = curved('12,-182 18,-174 30,-156 35,-134 31,-108 20,-78 10,-52 4,-38');
      return [
        walls(
          [
            path('14,-214 12,-211 12,-188,5', right, '3.5,-24 3.5,38'),
            path('-3.5,42 -3.5,-24', right.map(([x, y]): Step => [-x, y]).reverse(), '-12,-188,5 -12,-211 -14,-214'),
          ],
          'glass',
        ),
        sealed(
          holds(turned(path('12,-211 12,-188,5', right, '3.5,-24 3.5,-16 0,-16'), 'ink', 'none'), [0, 41]),
          v.stopper,
        ),
        running(pose.draining, 3, -16, 38),
        turningTap(0, -14, pose.draining ? 1 : v.open),
        v.stopper && placed(stopper(12), [0, -214]),
        neck(0, -214, BORE),
      ];
    },
    companions: [
      {
        label: 'Add retort ring',
        type: 'retort ring',
        // The arm's length of 90 equals the sideways offset, which brings the ring under the
        // funnel's axis; change both together. The height follows the size: -126 at size 1.5.
        place: ({ size }) => ({ at: [-90, -84 * size], with: { length: 90 } }),
      },
    ],
  }),
  piece('Filter paper', {
    options: { color: color('Residue colour', '#d9b45b'), residue: slider('Residue', 0, 0, 1, 0.05, '%') },
    // The blob's twelve points vary from 0.85 to 1.15 times the base radius, by a fixed pattern.
    // At residue 0.5 the first lies at 17 and the second at about 21.7; at 1 none passes 46,
    // within the paper's 55.
    draw: ({ color, residue }) => [
      disc(0, 0, 55, 'paper'),
      residue > 0 &&
        smooth(
          each(12, (i) => arc(0, 0, 40 * residue * (0.85 + ((i * 37) % 10) / 30), i * 30, 0)[0]),
          color,
          'thin',
        ),
      dashed(lines(['0,-55 0,55', '-55,0 55,0'], 'thin', '#a39a86')),
    ],
  }),
  piece('Fluted Filter paper', {
    options: { color: color('Residue colour', '#d9b45b'), residue: toggle('Residue') },
    // Crease 0 starts at the zigzag's second point, so odd and even swap heights here. Multiplying
    // x by 0.06 gathers the creases at the foot: -45.5 ends at -2.73, inside the tip's 3.
    draw: ({ color, residue }) => [
      plate(
        path(
          each(17, (i): Step => [-52 + i * 6.5, i % 2 ? -62 : -54]),
          '3,0,2 -3,0,2',
        ),
        'paper',
      ),
      lines(each(15, (i) => `${-45.5 + i * 6.5},${i % 2 ? -54 : -62} ${(-45.5 + i * 6.5) * 0.06},-2`)),
      residue && plate('-20,-24 20,-24 3,-2,2 -3,-2,2', clear(color, 'cc'), 'thin'),
    ],
  }),
  piece('Evaporating Dish', {
    kind: 'dish',
    options: { ...labelled },
    liquid: { amount: 0.4 },
    draw: (v) => [
      holds(turned(path('43,-36 40,-35', curved('40,-35 37,-20 27,-7 15,0'), '0,0'), 'ceramic')),
      label(v, [0, -7], 8),
      foot(),
    ],
    companions: [dish],
  }),
  piece('Syringe Filter', {
    options: { color: color('Colour', '#5c8fc4') },
    draw: ({ color }) => [
      turned('0,-34 5,-34 5,-14,2 24,-11,3 26,-4,2 0,-4', color),
      turned('0,4 26,4,2 24,11,3 4,14,2 2.4,34 0,34', color),
      box(-27, -4, 27, 4, 'plastic', 1),
      box(-8, -36, 8, -31, color, 1),
      joint(0, -36, 0, PORT),
      joint(0, 34, 180, PORT),
    ],
  }),
  piece('SPE Cartridge', {
    options: { layers: slider('Layers', 2, 1, 4) },
    liquid: { amount: 0.8, drains: true },
    draw: ({ layers }) => [
      holds(
        walls(
          ['16,-110 12,-107 12,-14,3 2.5,-6,2 1.6,16', '-1.6,16 -2.5,-6,2 -12,-14,3 -12,-107 -16,-110'],
          '#f4f7f9aa',
        ),
        [0, 16],
      ),
      times(layers, (i) => {
        // The layers share a fixed bed of 44, so its top stays at -62, right under the upper disc.
        // Two layers are 22 high each. There are four colours for at most four layers; a higher
        // limit needs more colours.
        const h = 44 / layers;
        return [
          box(-12, -18 - (i + 1) * h, 12, -18 - i * h, ['#f3ead7', '#d9b45b', '#c9705c', '#b8c7a0'][i], 0, 'thin'),
          box(-12, -20 - i * h, 12, -17 - i * h, '#ffffff', 0, 'thin'),
        ];
      }),
      box(-12, -65, 12, -62, '#ffffff', 0, 'thin'),
      joint(0, 16, 180, PORT),
    ],
  }),
];
