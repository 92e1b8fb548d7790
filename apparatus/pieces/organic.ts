/*
 * Draws biological subjects, from cells and plant parts to organs, a potted plant and a DNA helix,
 * as layered vector shapes. A piece pairs a set of options with a draw function that turns their
 * current values into a list of shapes. Coordinates are plain numbers with y growing downwards, so
 * what stands higher has the smaller y. List order is paint order: later shapes cover earlier
 * ones, and many joins rely on that to hide the ends of pipes and bars. Conditions put false into
 * the lists where something is switched off. Nothing is kept between draws.
 */
import { arc, curved, each, inside, path, turn, type XY } from '../drawing/geometry';
import {
  bar,
  box,
  curve,
  disc,
  foot,
  grip,
  INK,
  letters,
  lines,
  mirrored,
  named,
  type Parts,
  pipe,
  placed,
  plate,
  smooth,
  times,
} from '../drawing/parts';
import { choice, color, piece, slider, toggle } from '../piece';
import { bubbles, chance } from './fittings';

/**
 * Spread into the options of the cells, plant parts and organs, so they share one toggle object
 * and the key `names` that their draw functions read. Changing the label here changes it for all
 * of them.
 */
const names = { names: toggle('Part names') };
/**
 * A function rather than a constant because the starting state differs: `cut()` starts opened,
 * while the leaf, the digestive system and the brain pass false and start whole.
 */
const cut = (value = true) => ({ cut: toggle('Cut open', value) });
/**
 * Red marks the aorta and the left chambers of the heart as well as the kidney's artery, and BLUE
 * their counterparts. The tooth's pulp repeats this value as a literal, so a change here doesn't
 * reach it.
 */
const RED = '#d9625a';
const BLUE = '#7f9fd0';
const GREEN = '#8cc06a';

/** Parts' names in two columns beside the drawing, each with its line. */
const naming = (
  shown: boolean,
  list: readonly (readonly [text: string, x: number, y: number, toX: number, toY: number])[],
  size = 8,
) => shown && list.map(([text, x, y, toX, toY]) => named(text, [x, y], [toX, toY], size));

/**
 * Drawn around the origin first, then turned and moved by `placed`, so the zigzag keeps its place
 * inside the ellipse at any angle. Its ends stop at -8 and 8, short of the ellipse's half width of
 * 11.
 */
const mitochondrion = (x: number, y: number, angle: number): Parts =>
  placed([disc(0, 0, 11, '#f0a24a', 5.5, 'thin'), lines(['-8,2 -6,-3 -3,3 0,-3 3,3 6,-3 8,1'])], [x, y], angle);
/**
 * Works like the mitochondrion: shape around the origin, then one placement. The outer bars are
 * shorter, 2.6 against 3.6 to each side, because the ellipse narrows towards its ends.
 */
const chloroplast = (x: number, y: number, angle: number): Parts =>
  placed(
    [
      disc(0, 0, 11, '#5da544', 6, 'thin'),
      lines(['-5,-2.6 -5,2.6', '-1.5,-3.6 -1.5,3.6', '2,-3.6 2,3.6', '5.5,-2.6 5.5,2.6']),
    ],
    [x, y],
    angle,
  );
/**
 * The inner spot is given in shares of r, so it stays inside at any size: its farthest point lies
 * about 0.58 r from the centre. For r = 21 it sits 4.2 to the right and 2.1 up, with a radius of
 * 7.56. The undefined stands in for the second radius, which a round disc leaves out.
 */
const nucleus = (x: number, y: number, r: number, ink = '#9a7fc0'): Parts => [
  disc(x, y, r, ink),
  disc(x + r * 0.2, y - r * 0.1, r * 0.36, '#6a4c96', undefined, 'thin'),
];
/**
 * Takes the spots as one string of x,y pairs in the coordinates of the whole drawing, not relative
 * to a cell. Nothing checks them against the outline, so after reshaping a cell its spots have to
 * be looked at too.
 */
const ribosomes = (spots: string): Parts => path(spots).map(([x, y]) => disc(x, y, 1.3, '#7d4a3a', undefined, 'none'));

const cells = [
  piece('Animal cell', {
    kind: 'cell',
    options: { ...names, color: color('Cytoplasm', '#f9dfc9') },
    // The body comes first because it would hide everything else. The folded lines precede the
    // nucleus, which covers them where they meet. They go through `(way) => curved(way)` and not
    // through a bare `map(curved)`, since `curved` has a second parameter and `map` would hand it
    // the index. Names stand at x = -90 and 90, outside the outline, which ends near 75.
    draw: ({ names, color }) => [
      smooth('-74,-4 -66,-36 -34,-52 2,-50 34,-54 64,-38 75,-4 66,32 36,52 0,50 -36,54 -66,32', color),
      ribosomes('-50,-22 -42,-34 -58,4 -30,-40 20,-42 44,-34 52,26 30,40 -8,42 -44,34 60,-4 14,38 -26,-32 56,-20'),
      lines(
        ['-10,-32,4 -2,-38,4 12,-36', '-30,18,4 -16,30,4 8,30,4 18,22', '-34,23,4 -17,36,4 10,36,4 23,26'].map((way) =>
          curved(way),
        ),
        'main',
        '#b86a8e',
      ),
      nucleus(-6, -3, 21),
      mitochondrion(42, -16, 30),
      mitochondrion(-50, -10, -62),
      mitochondrion(36, 22, -24),
      disc(-48, 22, 6.5, '#cfe6f1', undefined, 'thin'),
      naming(names, [
        ['nucleus', -12, -12, -90, -40],
        ['cell membrane', -73, 8, -90, 8],
        ['vacuole', -49, 23, -90, 34],
        ['mitochondrion', 46, -18, 90, -34],
        ['cytoplasm', 58, 8, 90, 6],
        ['ribosome', 52, 26, 90, 40],
      ]),
    ],
  }),
  piece('Plant cell', {
    kind: 'cell',
    options: { ...names, color: color('Cytoplasm', '#dcedc4') },
    // The wall is simply what remains visible of the larger plate: the second one lies 7 units
    // further in on every side, such as 55 against 62 and 77 against 84. The vacuole then fills
    // the middle, and the other bodies are set into the strip around it, the chloroplasts at the
    // sides turned by 82 to 96 degrees so that they stand along the wall.
    draw: ({ names, color }) => [
      plate('-62,-84,12 62,-84,12 66,0,40 62,84,12 -62,84,12 -66,0,40', '#a9c97a'),
      plate('-55,-77,10 55,-77,10 59,0,40 55,77,10 -55,77,10 -59,0,40', color, 'thin'),
      smooth('-30,-40 -4,-54 26,-44 36,-10 34,34 14,56 -18,52 -32,24', '#cfe8f5'),
      nucleus(-36, 50, 15),
      chloroplast(-43, -16, 84),
      chloroplast(-30, -64, 12),
      chloroplast(26, -63, -12),
      chloroplast(46, -26, 82),
      chloroplast(46, 22, 96),
      chloroplast(28, 66, 4),
      mitochondrion(2, -65, 0),
      naming(names, [
        ['cell wall', -63, -40, -84, -56],
        ['chloroplast', -44, -14, -84, -14],
        ['nucleus', -40, 50, -84, 50],
        ['vacuole', 18, 0, 84, -20],
        ['cell membrane', 57, 40, 84, 20],
        ['cytoplasm', 40, 48, 84, 56],
      ]),
    ],
  }),
  piece('Bacterium', {
    kind: 'cell',
    options: { ...names, color: color('Colour', '#cfe3b4'), tail: toggle('Flagellum', true) },
    // Flagellum and hairs come before the boxes, which cover their roots: the flagellum starts at
    // x = 58 inside an edge at 62, the hairs at y = -30 and 30 inside edges at 31. Of the 14
    // hairs, i from 0 to 6 run along the top and lean left, while 7 to 13 start again from the
    // left below and lean right. So i = 7 goes from -42,30 to -40,39. A corner radius equal to
    // half the height gives the boxes their round ends.
    draw: ({ names, color, tail }) => [
      tail && curve('58,2 74,-10 88,8 104,-10 120,8 134,-4', 'main'),
      lines(
        each(14, (i) =>
          i < 7 ? `${-42 + i * 14},-30 ${-44 + i * 14},-39` : `${-42 + (i - 7) * 14},30 ${-40 + (i - 7) * 14},39`,
        ),
      ),
      box(-62, -31, 62, 31, '#9dbb78', 31),
      box(-56, -25, 56, 25, color, 25, 'thin'),
      lines(
        [curved('-30,-4 -18,-14 -6,-4 8,-14 22,-6 32,4 18,12 4,4 -8,14 -22,8', true), curved('-30,-4 -26,2 -22,8')],
        'main',
        '#8a4f9e',
      ),
      disc(38, -10, 4.5, 'ink', undefined, 'main'),
      ribosomes('-44,-8 -40,10 -34,-16 -12,18 10,18 30,16 44,6 24,-18 0,-19 -46,2 46,-4'),
      naming(names, [
        ['cell wall', -58, -12, -80, -34],
        ['cell membrane', -55, 4, -80, 4],
        ['DNA', -18, 10, -80, 38],
        ['plasmid', 40, -13, 80, -44],
        ['ribosome', 30, 16, 80, 42],
      ]),
    ],
  }),
  piece('Amoeba', {
    kind: 'cell',
    options: { ...names, color: color('Cytoplasm', '#d7e4ee') },
    // The arms belong to the single outline: points such as -26,-44 -10,-60 2,-46 reach out and
    // the next one, 10,-24, pulls the edge back in. The bodies inside must stay clear of those
    // inward points when they are moved.
    draw: ({ names, color }) => [
      smooth(
        '-72,-20 -60,-34 -36,-22 -26,-44 -10,-60 2,-46 10,-24 34,-34 62,-48 74,-36 54,-16 40,0 64,20 70,36 54,40 30,24 14,34 4,56 -12,58 -16,34 -34,26 -58,38 -70,28 -52,8 -60,-6',
        color,
      ),
      nucleus(2, -4, 11),
      disc(-30, 8, 8, '#ffffff', undefined, 'thin'),
      disc(28, 10, 7, '#b9d98a', 5, 'thin'),
      disc(-26, -12, 5, '#e8c98a', 4, 'thin'),
      ribosomes('-44,0 -16,18 14,16 40,-26 -6,-34 44,18 -4,40 20,-14 -50,22 -58,-22'),
      naming(names, [
        ['pseudopod', -64, -24, -92, -40],
        ['contractile vacuole', -32, 9, -92, 46],
        ['nucleus', 6, -8, 92, -14],
        ['food vacuole', 30, 11, 92, 12],
      ]),
    ],
  }),
  piece('Neurone', {
    options: { ...names, color: color('Colour', '#f0c27a'), sheath: slider('Sheath cells', 4, 0, 6) },
    // The axon and its endings are laid down first. The cell body then covers the axon's start at
    // -40, and the sheath cells come last of the shapes because they wrap the axon.
    draw: ({ names, color, sheath }) => {
      // Shares a length of 110 among the sheath cells. Each fills 0.86 of its step, and the rest
      // shows as a bare gap. With 4 cells the step is 27.5, so they begin at -18, 9.5, 37 and
      // 64.5, each 23.65 long. The lower limit of 1 avoids a division by zero when the slider is
      // at 0, where `times` then draws no cell.
      const step = 110 / Math.max(1, sheath);
      return [
        bar(curved('-40,0 -10,2 40,-2 90,0 106,0'), 4.5, color),
        ['104,0 120,-14 132,-24', '104,0 122,-4 136,-6', '104,0 120,8 134,18'].map((way) => {
          // The third point of a branch is its tip, where the round ending goes. A branch
          // therefore needs at least three points, and with more than three the disc would no
          // longer sit at the end.
          const [x, y] = path(way)[2];
          return [bar(curved(way), 3, color), disc(x, y, 4, color)];
        }),
        smooth(
          '-44,4 -46,16 -58,34 -62,44 -66,42 -64,28 -70,20 -92,28 -98,24 -80,12 -82,0 -100,-10 -98,-15 -80,-12 -74,-22 -82,-42 -77,-45 -64,-28 -56,-26 -44,-46 -39,-43 -46,-22 -40,-8',
          color,
        ),
        nucleus(-62, -2, 9),
        times(sheath, (i) => box(-18 + i * step, -6.5, -18 + (i + 0.86) * step, 6.5, '#cfd8ea', 6)),
        naming(names, [
          ['nucleus', -66, -4, -112, -34],
          ['cell body', -58, 14, -112, 44],
          ['dendrite', -42, -42, -24, -50],
          ['axon', -24, 0, -16, 36],
          ['myelin sheath', 22, 4, 40, 36],
        ]),
      ];
    },
  }),
];

const plants = [
  piece('Leaf', {
    options: { ...cut(false), ...names, color: color('Colour', GREEN) },
    // The two states are separate drawings with nothing in common but the colour, which fills the
    // blade in one and the inner cells in the other. The whole leaf returns early, and what
    // follows is the cross-section.
    draw: ({ cut, names, color }) => {
      if (!cut) {
        const vein = (x: number, side: number): XY[] => {
          // Veins are longest near x = -2 and shrink to both sides, as the blade does, so that
          // their tips stay within its edge. The sign comes from side, -1 for above and 1 for
          // below. For x = 8 and side = -1 the height is -(29 - 4.2) = -24.8, and the vein runs
          // from 8,0 over 20,-11.4 to 30,-24.8.
          const height = side * (29 - Math.abs(x + 2) * 0.42);
          return curved(`${x},0 ${x + 12},${height * 0.46} ${x + 22},${height}`);
        };
        // The stalk runs on to x = -70 so that the blade, whose point is at -74, overlaps it. The
        // midrib follows the veins and covers the places where they start.
        return [
          bar(curved('-104,16 -88,8 -70,0'), 4, '#7aa85c'),
          smooth('-74,0,0 -50,-26 -14,-38 26,-32 58,-14 84,0,0 58,14 26,32 -14,38 -50,26', color),
          lines(
            [-52, -32, -12, 8, 28].flatMap((x) => [vein(x, -1), vein(x, 1)]),
            'thin',
            '#4d7a38',
          ),
          lines(['-74,0 80,0'], 'main', '#4d7a38'),
          naming(names, [
            ['stalk', -92, 10, -100, 40],
            ['vein', 8, -18, 24, -52],
            ['midrib', 20, 0, 64, 44],
            ['blade', -36, 18, -30, 54],
          ]),
        ];
      }
      // The layers are stacked from top to bottom over a backing without an outline, which shows
      // through as air between the cells. Ten cells of width 16 fill -80 to 80 in both epidermis
      // rows. The lower row leaves out i = 4, the stretch from -16 to 0, where the two guard cells
      // stand with an opening from -9 to -7 between them. Moving the stoma means changing the
      // skipped index, the guard cells and the gap in the spongy layer together.
      return [
        box(-80, -44, 80, 46, '#eef6e2', 0, 'none'),
        times(10, (i) => box(-80 + i * 16, -44, -64 + i * 16, -32, '#dcedc4', 2, 'thin')),
        times(16, (i) => [
          box(-79 + i * 10, -32, -70 + i * 10, -2, color, 4, 'thin'),
          times(4, (k) => disc(-76.5 + i * 10 + (k % 2) * 4, -27 + k * 7, 1.5, '#3f7f2c', undefined, 'none')),
        ]),
        times(19, (i) => {
          // Indexes 0 to 9 form the upper row and 10 to 18 the lower one, 14 further down and
          // shifted by half a step of 16. Subtracting 0.5 lets `chance` move a cell up as well as
          // down. The indexes skipped below, 13 and 14, would land at x = -16 and 0, so leaving
          // them out makes the air space right above the stoma at -8.
          const [x, y] = [-72 + (i % 10) * 16 + (i > 9 ? 8 : 0), 7 + (i > 9 ? 14 : 0) + (chance(i, 1) - 0.5) * 3];
          return (
            i !== 13 &&
            i !== 14 && [
              disc(x, y, 7.4, color, 6, 'thin'),
              disc(x - 2.5, y - 1, 1.4, '#3f7f2c', undefined, 'none'),
              disc(x + 2.5, y + 1, 1.4, '#3f7f2c', undefined, 'none'),
            ]
          );
        }),
        times(10, (i) => i !== 4 && box(-80 + i * 16, 34, -64 + i * 16, 46, '#dcedc4', 2, 'thin')),
        smooth('-16,36 -9,34 -9,45 -16,44', color, 'thin'),
        smooth('0,36 -7,34 -7,45 0,44', color, 'thin'),
        lines(['-80,-46.5 80,-46.5'], 'main', '#7a8f5c'),
        naming(names, [
          ['cuticle', 78, -46, 94, -58],
          ['upper epidermis', 74, -38, 94, -38],
          ['palisade layer', 75, -16, 94, -16],
          ['spongy layer', 72, 16, 94, 14],
          ['lower epidermis', 74, 40, 94, 40],
          ['stoma', -8, 43, -4, 62],
        ]),
      ];
    },
  }),
  piece('Flower', {
    options: { ...cut(), ...names, color: color('Petals', '#e98ab0') },
    draw: ({ cut, names, color }) => {
      // The petal's base is at the origin, so turning it by multiples of 60 degrees about that
      // point closes a ring of six. The disc in the middle then hides the shared base.
      const petal = smooth('0,0,0 -17,-22 -20,-48 -8,-64 8,-64 20,-48 17,-22', color);
      if (!cut) {
        return [
          pipe(curved('0,10 3,50 -2,104'), 5, '#7aa85c'),
          placed(smooth('0,0,0 16,-12 44,-14 58,-4,0 38,6 14,8', GREEN), [1, 74]),
          each(6, (i) => placed(petal, [0, 0], i * 60)),
          disc(0, 0, 13, '#f2cd4a'),
          times(12, (i) => disc(...arc(0, 0, 8, i * 30, 0)[0], 1.4, '#b8862e', undefined, 'none')),
          naming(names, [
            ['petal', 34, -22, 78, -40],
            ['stamens', -6, 4, -78, 20],
            ['leaf', 44, 76, 78, 62],
            ['stalk', 0, 96, -40, 92],
          ]),
        ];
      }
      // One formula serves both sides because each x is a multiple of the argument, so its sign
      // mirrors the curve. For 22 the filament runs from 8.8,4 over 22,-30 to 26.4,-58. The anther
      // is centred at 26.4,-62 with a half height of 7 and so covers the end of the filament.
      const stamen = (x: number): Parts => [
        lines([curved(`${x * 0.4},4 ${x},-30 ${x * 1.2},-58`)], 'main', '#b8a24a'),
        disc(x * 1.2, -62, 5, '#f2cd4a', 7),
      ];
      // Holds one petal and one sepal; `mirrored` supplies the other side, so an edit here changes
      // both.
      const half = [
        placed(smooth('0,4,0 -10,-24 -6,-64 12,-92 26,-88 24,-50 12,-14', color), [0, 8], 44),
        placed(smooth('0,0,0 -5,-14 0,-34,0 6,-14', GREEN), [6, 20], 76),
      ];
      // Drawn from the outside in. The style starts within the ovary and ends at y = -58, where
      // the stigma drawn after it covers the end. The four ovules come after the ovary since they
      // would vanish beneath it.
      return [
        pipe('0,24 0,70', 7, '#7aa85c'),
        half,
        mirrored(half),
        [-22, 22].map(stamen),
        smooth('-9,26 -15,10 -12,-6 -4,-16 4,-16 12,-6 15,10 9,26', '#b9d98a'),
        box(-2.5, -58, 2.5, -14, '#b9d98a', 1),
        disc(0, -60, 7, '#dcedc4', 4),
        [
          [-5, 2],
          [5, 2],
          [-5, 12],
          [5, 12],
        ].map(([x, y]) => disc(x, y, 3.4, '#ffffff', 4, 'thin')),
        naming(names, [
          ['petal', -50, -40, -92, -66],
          ['anther', -27, -64, -92, -86],
          ['filament', -23, -32, -92, -16],
          ['sepal', -24, 13, -92, 24],
          ['stigma', 4, -61, 92, -86],
          ['style', 1, -40, 92, -26],
          ['ovary', 12, 8, 92, 8],
          ['ovule', 6, 12, 92, 30],
        ]),
      ];
    },
  }),
  piece('Bean seed', {
    options: { ...cut(), ...names, color: color('Seed coat', '#b5704a') },
    draw: ({ cut, names, color }) => {
      // The coat is drawn in both states. When open, a paler outline about 5 units further in lies
      // over it, and the rim left visible is the coat in section. The names change along with it,
      // because the hilum is drawn only on the closed seed and the inner parts only on the open
      // one.
      return [
        smooth('0,-40 -34,-38 -56,-14 -52,18 -28,34 -8,24 8,22 28,34 52,18 56,-14 34,-38', color),
        cut
          ? [
              smooth('0,-35 -32,-33 -50,-12 -46,15 -27,28 -8,18 8,16 28,28 46,15 50,-12 32,-33', '#f6e8c4', 'thin'),
              smooth('-12,12 -8,2 4,2 14,8 26,18 22,22 8,16 -4,16', '#e9d08a'),
              smooth('-8,6,0 -24,-2 -30,-14 -18,-12 -6,-2', '#b9d98a', 'thin'),
              smooth('-6,4,0 -14,-10 -12,-20 -4,-12 0,0', '#b9d98a', 'thin'),
            ]
          : [disc(0, 20, 9, '#f3ead7', 3.5, 'thin'), curve('-40,-8 -34,-22 -20,-30', 'main', '#ffffff')],
        naming(
          names,
          cut
            ? [
                ['seed coat', -53, 8, -72, 30],
                ['cotyledon', 30, -14, 72, -26],
                ['plumule', -22, -8, -72, -20],
                ['radicle', 20, 16, 72, 26],
              ]
            : [
                ['seed coat', 40, -10, 72, -24],
                ['hilum', 4, 20, 20, 48],
              ],
        ),
      ];
    },
  }),
];

const organs = [
  piece('Heart', {
    kind: 'organ',
    options: { ...cut(), ...names, color: color('Muscle', '#e08a7c') },
    // Seen from the front, so the heart's right side is on the left of the drawing. Each branch on
    // the arch leans by -1 + i: left, upright, right. When cut, the boxes and plates without
    // outlines are patches that erase the border where two spaces join. The one from -32.2 to
    // -21.8, for example, opens the 12 wide vena cava into the atrium and stays slightly narrower
    // so that the pipe's own edges survive. Patches must follow the shapes they open, and the
    // valve lines must follow the patches.
    draw: ({ cut, names, color }) => [
      // Vessels behind, then the body, then what lies before it. The pulmonary arteries pass under the arch of the aorta.
      pipe(curved('-52,-34 -20,-39 10,-40 34,-42 54,-44'), 8, BLUE),
      pipe('-31,10 -31,64', 11, BLUE),
      pipe('-27,-64 -27,-20', 12, BLUE),
      [-24, -12].map((y) => pipe(`30,${y} 52,${y - 3}`, 8, RED)),
      [-8, 4, 16].map((x, i) => pipe(`${x},-52 ${x - 1 + i},-68`, 6, RED)),
      pipe(curved('-4,-14 -10,-34 -4,-51 12,-55 26,-46 29,-30'), 14, RED),
      smooth('-30,-30 -44,-14 -43,8 -30,30 -12,48 12,62 22,58 36,36 44,8 42,-14 30,-28 10,-26 -10,-26', color),
      cut
        ? [
            smooth('-33,-24 -20,-24 -13,-14 -16,0 -34,2 -40,-10', BLUE, 'thin'),
            smooth('-35,8 -16,5 -6,14 -2,32 4,50 -8,46 -24,32', BLUE, 'thin'),
            smooth('14,-22 30,-23 37,-12 33,-2 17,-3', RED, 'thin'),
            smooth('14,6 31,4 33,16 26,34 16,48 10,36 8,18', RED, 'thin'),
            plate('-32,-2 -20,-3 -20,11 -31,11', BLUE, 'none'),
            plate('18,-7 30,-7 29,9 19,10', RED, 'none'),
            box(-32.2, -26, -21.8, -20, BLUE, 0, 'none'),
            lines(['-33,3 -27,9', '-18,3 -24,9', '18,2 22,8', '31,1 26,8'], 'main'),
            pipe(curved('-4,16 0,-6 8,-22 11,-37'), 10, BLUE),
            box(6.6, -43, 15.2, -35.5, BLUE, 0, 'none'),
            box(-9, 10, 0, 20, BLUE, 0, 'none'),
          ]
        : [
            pipe(curved('-3,-8 5,-22 11,-37'), 10, BLUE),
            box(6.6, -43, 15.2, -35.5, BLUE, 0, 'none'),
            smooth('-34,-28 -20,-26 -14,-14 -24,0 -40,0 -44,-14', '#d67a6c', 'thin'),
            smooth('24,-28 40,-16 42,-2 30,-4 20,-16', '#d67a6c', 'thin'),
            curve('6,-12 8,10 14,34 18,56', 'main', '#b5413a'),
            curve('8,10 20,16 28,28', 'thin', '#b5413a'),
            curve('-20,2 -10,16 -8,34', 'main', '#5f7fb5'),
            curve('-12,14 -22,22 -26,30', 'thin', '#5f7fb5'),
          ],
      naming(names, [
        ['vena cava', -29, -54, -60, -58],
        ['right atrium', -32, -12, -60, -14],
        ['right ventricle', -20, 26, -60, 34],
        ['aorta', 10, -55, 62, -62],
        ['pulmonary artery', 48, -43, 62, -44],
        ['left atrium', 28, -12, 62, 0],
        ['left ventricle', 24, 24, 62, 26],
      ]),
    ],
  }),
  piece('Lungs', {
    kind: 'organ',
    options: { ...cut(), ...names, color: color('Colour', '#f0aFa6') },
    draw: ({ cut, names, color }) => {
      // Named from the body's view: `right` has the negative x. The two outlines are drawn
      // separately because they differ in shape, and both must exist before `airway` runs, since
      // it tests its points against their first ring.
      const right = smooth('-32,-98 -58,-84 -84,-42 -100,14 -106,66 -98,92 -70,82 -40,62 -24,38 -19,0 -18,-52', color);
      const left = smooth('32,-98 58,-84 84,-42 100,14 106,66 98,92 72,84 50,68 46,44 28,28 20,4 18,-52', color);
      /** The airways fork until they are fine, and stay in their lung. */
      const airway = (at: XY, angle: number, length: number, width: number, home: number): Parts => {
        // Angles are in degrees, with 0 pointing up and growing clockwise, hence sine for x and
        // minus cosine for y. From -33,-28 at 200 degrees over a length of 28 the end is about
        // -42.6,-1.7, down and slightly to the left.
        const to: XY = [
          at[0] + Math.sin((angle * Math.PI) / 180) * length,
          at[1] - Math.cos((angle * Math.PI) / 180) * length,
        ];
        // A segment ending outside the lung is dropped together with everything that would grow
        // from it. The lung is chosen by the sign of the end's x, not by where the airway started.
        // Only the end is tested, not the way to it.
        if (!inside((to[0] < 0 ? right : left).rings[0], to)) return false;
        // The fork opens wider on the thickest segment only, since 6 is above 4 and its children
        // have 3.96. The factor -0.9 makes the two sides uneven, and `home` pulls each child back
        // by 0.3 of its deviation so the tree keeps its general direction. For angle 200 and home
        // 214 the children go to 200 - 30.6 + 4.2 = 173.6 and 200 + 34 + 4.2 = 238.2 degrees.
        const spread = width > 4 ? 34 : 28;
        // Width ends the recursion: 6, 3.96, 2.61, 1.73 and 1.14, where the last no longer exceeds
        // 1.6. That makes at most five generations and 31 segments per tree. Raising the factor
        // 0.66 adds generations, each doubling the count. Children come before their parent so
        // that its bar covers the joint. Bars up to 2.4 wide have no outline and get a single dark
        // line instead.
        return [
          width > 1.6 &&
            [-0.9, 1].map((side) =>
              airway(to, angle + side * spread + (home - angle) * 0.3, length * 0.74, width * 0.66, home),
            ),
          bar([at, to], width, '#f7e3c6', width > 2.4 ? 'thin' : 'none'),
          width <= 2.4 && lines([[at, to]], 'thin', '#a8776a'),
        ];
      };
      // The airways start beneath the two bronchi, which cover their beginnings. The trachea
      // overlaps the bronchi in turn, and a plate without an outline wipes away the edges where
      // the three meet. The extra name is spread in only when cut, with `as const` keeping it a
      // tuple of fixed length as `naming` requires.
      return [
        right,
        left,
        !cut && [
          lines([curved('-99,10 -66,-6 -20,-8'), curved('-88,-34 -60,-8 -52,-7'), curved('20,-8 56,8 97,50')], 'main'),
        ],
        cut && [airway([-33, -28], 200, 28, 6, 214), airway([33, -28], 160, 28, 6, 146)],
        pipe('-3,-58 -34,-26', 10, '#f7e3c6'),
        pipe('3,-58 34,-26', 10, '#f7e3c6'),
        pipe('0,-126 0,-56', 17, '#f7e3c6'),
        plate('-7.6,-60 7.6,-60 10,-51 0,-45 -10,-51', '#f7e3c6', 'none'),
        lines(
          each(8, (i) => `-8,${-120 + i * 8} 8,${-120 + i * 8}`),
          'main',
          '#b98f6a',
        ),
        naming(
          names,
          [
            ['trachea', 6, -96, 60, -112],
            ['bronchus', -20, -40, -116, -66],
            ['lung', 84, 40, 122, 20],
            ...(cut ? ([['bronchioles', -58, 22, -122, 10]] as const) : []),
          ],
          11,
        ),
      ];
    },
  }),
  piece('Kidney', {
    kind: 'organ',
    options: { ...cut(), ...names, color: color('Colour', '#b9564a') },
    // Vessels and ureter come before the body, which hides their inner ends. A pyramid is drawn
    // with its tip at 0,22, pointing down, so adding 180 makes the third number the direction of
    // the tip, with 0 up and 90 right. The one at -30,2 with 88 has its tip near -8,1, at the edge
    // of the pale pelvis, which is drawn afterwards and covers it. Names of inner parts need both
    // toggles, while those of the vessels need only `names`.
    draw: ({ cut, names, color }) => [
      pipe(curved('12,8 26,14 32,34 30,60 32,92'), 7, '#f2d9a0'),
      pipe('10,-12 58,-16', 9, RED),
      pipe('10,2 58,0', 10, BLUE),
      smooth('-2,-52 -28,-42 -42,-10 -38,24 -16,50 10,48 24,30 17,12 13,-2 17,-16 24,-34 16,-48', color),
      cut && [
        smooth('-4,-42 -24,-34 -34,-8 -30,20 -13,40 6,38 15,26 8,8 6,-2 9,-14 14,-30 8,-40', '#e09a86', 'thin'),
        [
          [-4, -36, 158],
          [-24, -20, 116],
          [-30, 2, 88],
          [-22, 24, 58],
          [-2, 35, 22],
        ].map(([x, y, a]) =>
          placed(
            [
              smooth('0,22,0 -9,2 -5,-3 5,-3 9,2', '#a8443a', 'thin'),
              lines(['0,-1 0,18', '-4,0 -1,14', '4,0 1,14'], 'thin', '#e8b0a0'),
            ],
            [x, y],
            a + 180,
          ),
        ),
        smooth('14,12 2,16 -6,10 -8,0 -4,-12 4,-16 12,-8', '#f2d9a0', 'thin'),
      ],
      !cut && curve('-30,-14 -26,-28 -14,-38', 'main', '#ffffff'),
      naming(names && cut, [
        ['cortex', -37, -10, -60, -26],
        ['medulla', -24, 22, -60, 30],
      ]),
      naming(names, [
        ['artery', 44, -15, 72, -34],
        ['vein', 46, 1, 72, 4],
        ['ureter', 31, 64, 62, 64],
      ]),
    ],
  }),
  piece('Digestive system', {
    kind: 'organ',
    options: { ...cut(false), ...names, color: color('Large intestine', '#d99a7c') },
    // Opening affects the stomach alone. The order hides the joins: the small intestine ends at
    // -46,80 over the large one, and the pouch drawn next in the same colour covers both ends. The
    // tick marks follow the large intestine's centre lines at x = -46, y = 6 and x = 48, reaching
    // 9 to each side of a pipe 19 wide. They have to move along when its path does.
    draw: ({ cut, names, color }) => [
      pipe(curved('6,-150 6,-110 8,-62'), 9, '#eeb1a0'),
      // The large intestine frames the small one.
      pipe('-46,72 -46,6,16 48,6,16 48,84,14 20,100,10 4,112', 19, color),
      lines([
        ...each(5, (i) => `-55,${20 + i * 11} -37,${20 + i * 11}`),
        ...each(6, (i) => `${-28 + i * 12},-3 ${-28 + i * 12},15`),
        ...each(6, (i) => `39,${20 + i * 11} 57,${20 + i * 11}`),
      ]),
      box(-5, 104, 11, 132, color, 5),
      // The small intestine winds from the stomach to where the large one begins.
      pipe(
        '-8,-18 -23,-14,9 -25,27,9 30,27,7 30,41.5,7 -23,41.5,7 -23,56,7 30,56,7 30,70.5,7 -20,70.5,9 -46,80',
        10.5,
        '#f4c2a8',
      ),
      bar(curved('-47,88 -49,98 -43,104'), 5, color),
      smooth('-55.5,68 -36.5,68 -35,82 -46,92 -57,82', color),
      smooth('10,-72 4,-58 10,-40 0,-26 -14,-22 -18,-12 -6,-6 18,-10 38,-26 46,-52 40,-74 24,-80', '#e58f86'),
      cut
        ? [
            smooth('14,-66 10,-56 15,-40 6,-22 -10,-17 -6,-11 16,-15 34,-30 40,-52 36,-70 24,-74', '#f7cfc4', 'thin'),
            lines(['20,-68 18,-42 8,-20', '27,-68 26,-42 14,-20', '34,-62 32,-42 20,-24'].map((way) => curved(way))),
          ]
        : curve('18,-62 30,-54 32,-38 20,-24'),
      smooth('-26,-2,0 -4,-4 18,-2 44,-12,0 30,4 4,8 -16,6', '#f0d08a'),
      smooth('24,-74 8,-88 -20,-92 -48,-80 -62,-56 -62,-32 -56,-20 -44,-24 -26,-38 -4,-52 14,-62', '#a85f4c'),
      smooth('-34,-30 -28,-26 -28,-12 -34,-10 -38,-18', '#7aa85c', 'thin'),
      naming(
        names,
        [
          ['oesophagus', 6, -112, 76, -124],
          ['stomach', 34, -52, 76, -72],
          ['pancreas', 30, -2, 76, -20],
          ['large intestine', 52, 44, 76, 38],
          ['rectum', 6, 118, 76, 112],
          ['liver', -44, -56, -76, -92],
          ['gall bladder', -34, -20, -76, -34],
          ['small intestine', -18, 42, -76, 34],
          ['appendix', -45, 100, -76, 100],
        ],
        9,
      ),
    ],
  }),
  piece('Brain', {
    kind: 'organ',
    options: { ...cut(false), ...names, color: color('Colour', '#f2b9b0') },
    // Brain stem and cerebellum come first, so the cerebrum overlaps their upper edges. The stem's
    // outline joins two curves into one ring, which works only because the second runs back the
    // opposite way: the first ends at 14,64 and the second starts at 28,64. With both running
    // downwards the outline would cross itself.
    draw: ({ cut, names, color }) => [
      plate(path(curved('6,14 12,30 10,44 14,64'), curved('28,64 26,44 30,28 34,16')), '#e8c9a8'),
      smooth('20,26 28,14 48,12 62,20 62,34 48,44 30,42', '#d99a8e'),
      cut
        ? lines(['28,30 56,28', '36,30 44,20', '42,30 50,22', '36,30 44,38', '44,29 52,35'], 'main', '#ffffff')
        : lines([curved('24,24 40,18 60,22'), curved('22,30 40,26 63,29'), curved('25,36 42,34 60,36')]),
      smooth('-60,-2 -60,-30 -42,-52 -12,-64 20,-62 48,-46 62,-20 60,4 46,16 22,16 4,18 -14,26 -34,24 -46,14', color),
      cut
        ? [
            smooth(
              '-30,4 -34,-14 -18,-30 8,-32 28,-22 34,-4,0 28,-2 20,-16 4,-22 -14,-20 -24,-8 -22,4',
              '#ffffff',
              'thin',
            ),
            smooth('-8,0 2,-10 16,-6 18,6 8,14 -4,10', '#e0a090', 'thin'),
            lines([
              curved('-54,-8 -44,-12 -46,-22'),
              curved('-46,-38 -38,-32 -30,-40'),
              curved('-22,-56 -18,-44 -8,-44'),
              curved('6,-61 8,-48 18,-46'),
              curved('32,-54 28,-42 38,-36'),
              curved('52,-34 44,-26 48,-14'),
            ]),
            disc(-14, 22, 4, '#e8c9a8', undefined, 'thin'),
          ]
        : [
            lines([curved('2,-63 -4,-48 6,-36 -2,-22 4,-8'), curved('-46,8 -28,-2 -8,2 14,-4 34,-2')], 'main'),
            lines([
              curved('-52,-30 -40,-28 -38,-18 -50,-14'),
              curved('-38,-48 -30,-40 -34,-30 -24,-24'),
              curved('-20,-58 -18,-46 -10,-42 -14,-32'),
              curved('-28,-12 -18,-16 -12,-10'),
              curved('-34,16 -20,12 -8,14'),
              curved('16,-58 14,-46 24,-40 18,-30'),
              curved('34,-50 30,-38 40,-32 34,-22'),
              curved('14,-18 24,-14 32,-16'),
              curved('56,-30 46,-24 50,-12 58,-10'),
              curved('16,8 30,6 46,8'),
            ]),
          ],
      naming(
        names,
        cut
          ? [
              ['cerebrum', -40, -36, -78, -50],
              ['corpus callosum', -30, -8, -78, -4],
              ['cerebellum', 52, 36, 78, 44],
              ['brain stem', 20, 54, 56, 66],
            ]
          : [
              ['cerebrum', -40, -36, -78, -50],
              ['cerebellum', 52, 36, 78, 44],
              ['brain stem', 20, 54, 56, 66],
            ],
      ),
    ],
  }),
  piece('Eye', {
    kind: 'organ',
    options: { ...cut(), ...names, color: color('Iris', '#5f8fb5') },
    // Open, the coats are nested discs painted from the largest to the smallest, so each shows as
    // a ring: 50 to 45.5, 45.5 to 42, 42 to 39. A plate without an outline then covers them on the
    // left for the cornea. Closed, `arc(...)[0]` takes just the start point at a given angle,
    // which yields the iris streaks. The lashes follow half an ellipse: i = 4 has the root 0,-30
    // and the tip 0,-44, while i = 0 goes from -44,-22.8 to -52,-35.2, so they fan outwards.
    draw: ({ cut, names, color }) =>
      cut
        ? [
            disc(0, 0, 50, '#ffffff'),
            disc(0, 0, 45.5, '#c96a55', undefined, 'thin'),
            disc(0, 0, 42, '#f0b27a', undefined, 'thin'),
            disc(0, 0, 39, '#eaf5fa', undefined, 'thin'),
            plate(path(arc(0, 0, 53, 243, 297), '-30,-20 -28,0 -30,20'), '#dff0f7', 'none'),
            curve('-45,-23 -55,-13 -60,0 -55,13 -45,23', 'main'),
            smooth('-33,-22 -28,-27 -24,-20 -28,-16', '#c96a55', 'thin'),
            smooth('-33,22 -28,27 -24,20 -28,16', '#c96a55', 'thin'),
            bar('-40,-25 -36,-7', 4, color),
            bar('-40,25 -36,7', 4, color),
            lines(['-27,-17 -25,-14', '-27,17 -25,14']),
            smooth('-25,-16 -16,-8 -14,0 -16,8 -25,16 -32,8 -34,0 -32,-8', '#cfe6f1'),
            pipe(curved('39,14 54,22 74,25'), 13, '#f2d9a0'),
            naming(names, [
              ['cornea', -58, -6, -78, -44],
              ['pupil', -38, 0, -78, -14],
              ['iris', -39, 18, -78, 14],
              ['lens', -24, 8, -78, 40],
              ['retina', 30, -28, 76, -50],
              ['sclera', 47, -14, 76, -22],
              ['optic nerve', 62, 25, 82, 44],
            ]),
          ]
        : [
            smooth('-56,4,0 -34,-20 0,-30 34,-20 56,4,0 32,20 0,26 -32,20', '#ffffff'),
            disc(0, -3, 22, color),
            lines(
              each(24, (i) => [arc(0, -3, 12, i * 15, 0)[0], arc(0, -3, 19, i * 15, 0)[0]]),
              'thin',
              '#ffffff',
            ),
            disc(0, -3, 10, INK, undefined, 'thin'),
            disc(5, -8, 3.4, '#ffffff', undefined, 'none'),
            lines(
              each(
                9,
                (i) =>
                  `${-44 + i * 11},${-12 - Math.sqrt(Math.max(0, 1 - ((i - 4) / 5) ** 2)) * 18} ${-52 + i * 13},${-22 - Math.sqrt(Math.max(0, 1 - ((i - 4) / 5) ** 2)) * 22}`,
              ),
              'main',
            ),
            naming(names, [
              ['pupil', -6, -3, -76, 24],
              ['iris', 16, 2, 76, -14],
              ['sclera', 36, 8, 76, 20],
            ]),
          ],
  }),
  piece('Ear', {
    kind: 'organ',
    options: { ...cut(), ...names, color: color('Skin', '#f0c2a0') },
    // The canals are built directly as two rings, the inner one 4 smaller and running from 360
    // back to 0. The opposite direction makes it a hole under the nonzero fill rule. The cochlea's
    // spiral takes 40 points 26 degrees apart while the radius falls from 14 to 1.52, nearly three
    // turns. More than 43 steps of 0.32 would take the radius below zero. The two calls of
    // `naming` exclude each other, as opened and whole ears show different parts.
    draw: ({ cut, names, color }) => [
      cut && plate(path('-46,-58 96,-58,8 96,58,8 -40,58', curved('-40,58 -50,40 -44,12')), '#f6e3cf'),
      smooth('-46,-56 -66,-66 -88,-56 -98,-28 -92,4 -78,30 -70,54 -54,62 -42,50 -40,26 -36,8 -38,-26', color),
      curve('-50,-42 -68,-52 -84,-42 -88,-20 -80,2 -70,14', 'main'),
      curve('-56,-26 -68,-32 -74,-18 -66,-6 -56,2', 'main'),
      cut
        ? [
            plate(path(curved('-56,-8 -30,-8 -4,-14'), curved('0,10 -28,8 -54,8')), '#fffaf2'),
            smooth('6,-18 20,-24 34,-16 36,2 26,14 10,14 4,4', '#fffaf2', 'thin'),
            pipe(curved('24,8 40,30 62,54'), 8, '#fffaf2'),
            bar('0,-16 4,12', 3.5, '#d98a7c'),
            bar('6,-2 14,-14 20,-12', 4, '#efe3cf', 'thin'),
            bar('20,-14 26,-2', 4, '#efe3cf', 'thin'),
            bar('26,-2 36,-2', 3, '#efe3cf', 'thin'),
            [
              [46, -30, 14, 10, 0],
              [56, -32, 10, 14, 20],
              [42, -24, 12, 8, -50],
            ].map(([x, y, r, ry, a]) =>
              placed(
                {
                  look: '#c9a8d6',
                  line: 'thin' as const,
                  rings: [arc(0, 0, r, 0, 360, ry), arc(0, 0, r - 4, 360, 0, ry - 4)],
                },
                [x, y],
                a,
              ),
            ),
            smooth('38,-12 50,-14 56,-4 52,8 40,6', '#c9a8d6', 'thin'),
            disc(64, 8, 17, '#c9a8d6'),
            lines([each(40, (i) => arc(64, 8, 14 - i * 0.32, i * 26, 0)[0])], 'main'),
            pipe(curved('78,0 88,-8 98,-10'), 6, '#f2d9a0'),
          ]
        : [smooth('-58,-6 -50,-8 -46,4 -52,14 -58,8', '#c98a6c', 'thin'), curve('-74,24 -62,30 -56,20')],
      naming(names && !cut, [
        ['pinna', -90, -20, -108, -34],
        ['ear canal', -52, 2, -26, -10],
        ['ear lobe', -60, 46, -26, 52],
      ]),
      naming(names && cut, [
        ['outer ear', -86, 10, -106, 30],
        ['ear canal', -28, 0, -34, 74],
        ['eardrum', 2, 6, 14, 74],
        ['ear bones', 14, -13, 4, -76],
        ['semicircular canals', 52, -40, 62, -76],
        ['cochlea', 74, 12, 108, 22],
        ['nerve', 92, -9, 108, -10],
      ]),
    ],
  }),
  piece('Tooth', {
    kind: 'organ',
    options: { ...cut(), ...names, color: color('Gum', '#e58f96') },
    draw: ({ cut, names, color }) => {
      // Shared by both states, so the tooth keeps its silhouette when opened. The enamel and pulp
      // below have points of their own that follow this outline closely and must be adjusted with
      // it.
      const outline =
        '-30,-52 -14,-56 0,-50 14,-56 30,-52 36,-34 31,-8 27,20 20,56 13,62 9,50 5,24 0,14 -5,24 -9,50 -13,62 -20,56 -27,20 -31,-8 -36,-34';
      // Jaw and gum appear only when cut and lie behind the tooth. The second argument of `chance`
      // separates the y of a speck from its x; with the same call for both, the specks would line
      // up on a slanted line. The enamel is a band between two curves, the outer from left to
      // right and the inner back again.
      return [
        cut && [
          plate('-58,4 58,4 58,70 -58,70', '#f0dfc0'),
          times(24, (i) => disc(-54 + chance(i) * 108, 24 + chance(i, 1) * 42, 1.8, '#d9bf94', undefined, 'none')),
          smooth('-58,18 -58,0 -44,-12 -30,-8 -26,14,0 -40,14', color),
          smooth('58,18 58,0 44,-12 30,-8 26,14,0 40,14', color),
        ],
        smooth(outline, cut ? '#f0d59a' : '#ffffff'),
        cut
          ? [
              plate(
                path(
                  curved('-30,-9 -35,-34 -30,-51 -14,-55 0,-49 14,-55 30,-51 35,-34 30,-9'),
                  curved('24,-14 26,-34 20,-42 0,-38 -20,-42 -26,-34 -24,-14'),
                ),
                '#ffffff',
              ),
              smooth(
                '-13,-22 0,-18 13,-22 17,-6 15,16 15,54,0 10,20 0,2 -10,20 -15,54,0 -15,16 -17,-6',
                '#d9625a',
                'thin',
              ),
            ]
          : [curve('-28,-4 -10,4 10,4 28,-4'), curve('-24,-36 -20,-46 -10,-48', 'main', '#cfe0ea')],
        naming(names, [
          ['enamel', 30, -44, 72, -56],
          ['root', -18, 46, -72, 44],
        ]),
        naming(names && cut, [
          ['dentine', 22, -26, 72, -30],
          ['pulp', 8, -8, 72, -6],
          ['gum', -46, -2, -72, -22],
        ]),
      ];
    },
  }),
];

/**
 * Keeps the order within and between the lists: cells, then plants, then organs. A piece added to
 * one of them is exported without further steps.
 */
export const organic = [...cells, ...plants, ...organs];

export const otherBiology = [
  piece('Potted plant', {
    options: {
      leaves: slider('Leaves', 8, 2, 14),
      light: choice('Light', { left: 'From the left', above: 'From above', right: 'From the right' }, 'above'),
    },
    draw: ({ leaves, light }) => {
      // Turns the choice into a sign that multiplies every sideways offset below. From above it is
      // 0, which leaves the stem upright and the leaves symmetrical. From the right the stem's top
      // ends at 44,-205.
      const lean = { left: -1, above: 0, right: 1 }[light];
      const stem = curved(`0,-60 ${lean * 3},-110 ${lean * 16},-160 ${lean * 44},-205`);
      const leaf = [
        smooth('0,0,0 12,-13 34,-16 54,-6,0 34,6 12,8', GREEN),
        curve('2,0 26,-4 50,-6', 'thin', '#4d7a38'),
      ];
      // Soil and pot come after the stem and leaves because they hide the stem's lower end at y =
      // -60. The small leaf at the tip is additional to the number set by the slider.
      return [
        bar(stem, 5, '#7aa85c'),
        times(leaves, (i) => {
          // Picks a point of the stem by its share of the index range. With 8 leaves the first
          // sits at 1.4 / 8.4, about a sixth of the way up and clear of the pot, and the last at
          // 8.4 / 8.4, exactly the tip. The 0.4 in the divisor goes with the 1.4 above it:
          // together they make the last share 1 for any number of leaves.
          const at = stem[Math.round(((i + 1.4) / (leaves + 0.4)) * (stem.length - 1))] ?? stem[stem.length - 1];
          // Leaves get smaller upwards. Of 8, the first has the full size and the last 1 - 0.875 *
          // 0.45, about 0.61.
          const scale = 1 - (i / leaves) * 0.45;
          return i % 2 ? placed(leaf, at, -18 + lean * 14, scale) : placed(mirrored(leaf), at, 18 + lean * 14, scale);
        }),
        placed(leaf, stem[stem.length - 1], -80 + lean * 40, 0.5),
        disc(0, -62, 34, '#6b4a35', 5, 'thin'),
        plate('-36,-50 36,-50 28,0,3 -28,0,3', '#c9744f'),
        box(-41, -64, 41, -49, '#d98a64', 2),
        foot(),
      ];
    },
  }),
  piece('Pondweed', {
    options: { bubbles: slider('Bubbles', 5, 0, 20) },
    // The option is renamed to `count` because its own name would hide the imported function
    // `bubbles`, which is called at the end with the pose.
    draw: ({ bubbles: count }, pose) => [
      bar(curved('0,0 4,-30 -3,-64 3,-100 0,-124'), 3.4, '#6f9a4f', 'thin'),
      times(14, (i) => {
        // Whorls of four leaves climb from y = -6 to about -118, just below the stem's end at
        // -124. The sine of the index shifts each by up to 2 sideways, which looks irregular but
        // comes out the same on every draw.
        const y = -6 - i * 8.6;
        return [-68, -34, 34, 68].map((a) =>
          placed(smooth('0,0,0 -2.6,-9 0,-20 2.6,-9', '#7fb85a', 'thin'), [Math.sin(i) * 2, y], a),
        );
      }),
      placed(smooth('0,0,0 -3,-8 0,-16,0 3,-8', '#7fb85a', 'thin'), [0, -124]),
      bubbles(2, -132, count * 9, count, 3.4, pose),
    ],
  }),
  piece('Seedling', {
    options: { age: slider('Age', 0.6, 0, 1, 0.05, '%'), bend: slider('Bend', 0, -90, 90, 1, '°') },
    draw: ({ age, bend }) => {
      // Runs from 14 at age 0 to 100 at age 1. The stem, its bending point and the handle all
      // derive from it.
      const height = 14 + age * 86;
      const tip = turn([0, -height * 0.5], bend);
      // Only the upper half bends, around the point at half the height: `tip` is that half as a
      // turned vector, and adding the point gives the position. At age 0.6 the height is 65.6, so
      // a bend of 90 puts the top at 32.8,-32.8. The grip at the end reverses this, measuring the
      // angle from the same point, and must use the same 0.5 or the handle would jump when
      // dragged.
      const top: XY = [tip[0], -height * 0.5 + tip[1]];
      const leaf = smooth('0,0,0 10,-9 26,-11 38,-4,0 26,5 10,6', GREEN);
      // The leaves are drawn at the origin and then placed at the top with the same bend, so they
      // turn with the stem. Their scale grows from 0.3 to 0.9, and the upright middle leaf appears
      // only past age 0.5. The seed comes after roots and stem to cover where they start.
      return [
        lines(
          [
            curved(`0,4 -2,${14 + age * 14} 2,${24 + age * 40}`),
            curved(`0,12 10,${20 + age * 12} 16,${24 + age * 20}`),
            curved(`0,14 -10,${24 + age * 10} -17,${28 + age * 16}`),
          ],
          'main',
          '#c9a877',
        ),
        bar(curved([[0, 2], [0, -height * 0.3], [tip[0] * 0.25, -height * 0.56], top]), 4, '#8fbf6a'),
        placed(
          [
            placed(leaf, [0, 0], -14, 0.3 + age * 0.6),
            placed(mirrored(leaf), [0, 0], 14, 0.3 + age * 0.6),
            age > 0.5 && placed(smooth('0,0,0 -4,-8 0,-18,0 4,-8', GREEN), [0, 0], 0, age),
          ],
          top,
          bend,
        ),
        smooth('-12,4 -8,-5 4,-6 12,0 9,9 -4,11', '#c98a5a'),
        grip(top, ([x, y]) => ({ bend: (Math.atan2(x, -(y + height * 0.5)) * 180) / Math.PI }), { reading: true }),
      ];
    },
  }),
  piece('DNA double helix', {
    type: 'dna',
    options: { turns: slider('Turns', 2, 1, 5), names: toggle('Base letters') },
    draw: ({ turns, names }) => {
      const [step, r] = [90, 26];
      const h = turns * step;
      // A sine wave seen from the side, with 24 steps to a turn and one extra point to close the
      // last. Two turns give 49 points from y = -90 to 90. A shift of half a turn yields the
      // opposite strand, whose x is the negative of the first at each height. The slices at the
      // end count on the 24.
      const strand = (shift: number): XY[] =>
        each(turns * 24 + 1, (i) => [r * Math.sin((i / 24) * 2 * Math.PI + shift), -h / 2 + (i * step) / 24]);
      const strands = [strand(0), strand(Math.PI)];
      const colors = ['#8fb3d9', '#d9b45b'];
      const inks = ['#d8352d', '#3f6fae', '#59a14f', '#e8b23a'];
      return [
        strands.map((way, i) => bar(way, 6, colors[i])),
        times(turns * 10, (i) => {
          // Ten pairs to a turn, 9 apart. The added 0.5 keeps them off the places where the
          // strands cross: the first pair stands at 18 degrees, where x is about 8.
          const angle = ((i + 0.5) / 10) * 2 * Math.PI;
          const [x, y] = [r * Math.sin(angle), -h / 2 + ((i + 0.5) * step) / 10];
          if (Math.abs(x) < 6) return false;
          // Gives the fixed sequence 0, 3, 2, 1 over and over. Flipping the lowest bit with `^ 1`
          // pairs 0 with 1 and 2 with 3, which in 'ATGC' means A with T and G with C. The letters
          // and `inks` must therefore keep this order.
          const kind = (i * 7) % 4;
          const width = names ? 7 : 3.4;
          // Each half runs from 0.88 of x to the middle, where the two colours meet. Letters
          // appear only where x exceeds 15, which leaves out the narrow pairs beside a crossing.
          // The yellow base gets dark lettering: in the first half that is kind 3, in the second
          // kind 2, whose partner is 3.
          return [
            bar(`${x * 0.88},${y} 0,${y}`, width, inks[kind], 'thin'),
            bar(`${-x * 0.88},${y} 0,${y}`, width, inks[kind ^ 1], 'thin'),
            names &&
              Math.abs(x) > 15 && [
                letters('ATGC'[kind], [x * 0.42, y], 5.5, { ink: kind === 3 ? INK : '#ffffff' }),
                letters('ATGC'[kind ^ 1], [-x * 0.42, y], 5.5, { ink: kind === 2 ? INK : '#ffffff' }),
              ],
          ];
        }),
        // In front runs what rises to the right, as in a right-handed screw: from one widest place of a strand to the next.
        times(turns * 2 + 1, (i) => {
          const strand = (i + 1) % 2;
          // Repaints 13 points centred on a crossing, 6 to each side, over the pairs and the other
          // strand. Crossings are 12 points apart and the strands take turns, starting with the
          // second. The lower limit of 0 matters for i = 0, because a negative start would count
          // from the end of the array and give an empty slice. Past the end, `slice` simply stops.
          return pipe(strands[strand].slice(Math.max(0, i * 12 - 6), i * 12 + 7), 6, colors[strand]);
        }),
      ];
    },
  }),
];
