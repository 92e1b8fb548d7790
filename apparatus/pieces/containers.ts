/*
 * Builds an array of vessels, each with its options, a draw function and, for many, companion
 * pieces that can be attached. Glass outlines go through holds to become the space for liquid,
 * while the liquid entry gives its starting amount and whether it pours or has a meniscus. The
 * mouth height of a vessel appears in its outline, in its neck and in its companion, so these
 * numbers must change together. Outlines are in unscaled units, whereas companion positions are
 * multiplied by size where the piece has one. Covers and stoppers pass one condition both to the
 * drawing and to sealed.
 */
import { arc, curved, path, type Step } from '../drawing/geometry';
import {
  box,
  clear,
  curve,
  foot,
  holds,
  INK,
  joint,
  lines,
  marks,
  mirrored,
  neck,
  pipe,
  placed,
  plate,
  sealed,
  times,
  top,
  turned,
  walls,
} from '../drawing/parts';
import { color, graduated, label, labelled, length, piece, slider, toggle } from '../piece';
import {
  BORE,
  bore,
  cased,
  holesOf,
  neckOf,
  overWater,
  PORT,
  pierced,
  plugOptions,
  roundFlask,
  stopped,
  stopper,
  tap,
} from './glass';

/**
 * Shared by the two test tubes. The boiling tubes list their own options because their bore starts
 * at 30.
 */
const tube = { length: length('Length', 150, 80, 260), diameter: length('Bore', BORE, 10, 50) };

/**
 * Gives the right half of the tube from lip to base. Rounding the bottom corner by the full radius
 * r makes the end a half circle, and the lip flares by 2 over the top 3 units. Length 150 with r =
 * 12 gives 14,-150 then 12,-147 then 12,0 rounded by 12.
 */
const testTube = (l: number, r: number) => holds(turned(`${r + 2},${-l} ${r},${3 - l} ${r},0,${r} 0,0`, 'glass'));
/**
 * The arm breaks the symmetry, so both sides are written out as two open walls instead of a turned
 * profile. The first runs from the right lip to the upper edge of the arm, the second from its
 * lower edge round the base to the left lip; the gap between them is the channel.
 */
const armTube = (l: number, r: number) => {
  // The arm is centred 30 below the mouth: a length of 150 puts it at -120, with edges at -123.5
  // and -116.5. The pieces that use this place their joint at the same height and 28 out from the
  // wall, so they must follow any change here.
  const arm = 30 - l;
  return holds(
    walls(
      [
        `${r + 2},${-l} ${r},${3 - l} ${r},${arm - 3.5},2 ${r + 28},${arm - 3.5}`,
        `${r + 28},${arm + 3.5} ${r},${arm + 3.5},2 ${r},0,${r} ${-r},0,${r} ${-r},${3 - l} ${-r - 2},${-l}`,
      ],
      'glass',
    ),
  );
};
/**
 * The scale covers 12 to 72 percent of the length, measured up from the base, so it stretches with
 * the tube: at length 150 it runs from -18 to -108.
 */
const tubeMarks = (l: number, r: number) => marks([-r, -l * 0.12], [-r, -l * 0.72], 10, r * 0.7);
const tubeBung = {
  label: 'Add bung',
  type: 'bung',
  // The bung lands at the mouth and takes over the bore as its diameter, so it fits whatever width
  // was chosen.
  place: (v: { length: number; diameter: number }) => ({ at: [0, -v.length] as const, with: { diameter: v.diameter } }),
};
/**
 * Takes the mouth height of the flask in unscaled units, which has to equal the height used in
 * that flask's outline and neck.
 */
const flaskBung = (height: number) => ({
  label: 'Add bung',
  type: 'bung',
  // The height is multiplied by size but the bore is not, because bore is already a finished
  // width. A flask of height 145 at size 2 gets its bung at -290 with the diameter unchanged.
  place: (v: { size: number; bore: number }) => ({ at: [0, -height * v.size] as const, with: { diameter: v.bore } }),
});
const beehive = { label: 'Add beehive stand', type: 'beehive stand', place: () => ({ at: [0, -3] as const }) };

export const containers = [
  piece('Test tube', {
    kind: 'tube',
    options: { ...tube, scale: toggle('Graduations'), ...labelled },
    liquid: { pours: true, meniscus: true },
    // The neck is as wide as the bore and sits at the mouth, the same spot and width that the bung
    // companion uses.
    draw: (v, pose) => [
      overWater(testTube(v.length, v.diameter / 2), pose),
      v.scale && tubeMarks(v.length, v.diameter / 2),
      label(v, [0, -v.length / 2], 10),
      neck(0, -v.length, v.diameter),
      foot(),
    ],
    companions: [tubeBung],
  }),
  piece('Test tube with side arm', {
    kind: 'tube',
    options: { ...tube, scale: toggle('Graduations'), ...labelled },
    liquid: { amount: 0.3 },
    // The joint marks the open end of the arm, 28 beyond the tube wall and 30 below the mouth,
    // matching the outline made by armTube.
    draw: (v) => [
      armTube(v.length, v.diameter / 2),
      v.scale && tubeMarks(v.length, v.diameter / 2),
      label(v, [0, -v.length / 2], 10),
      neck(0, -v.length, v.diameter),
      joint(v.diameter / 2 + 28, 30 - v.length, 90, PORT),
      foot(),
    ],
    companions: [tubeBung],
  }),
  piece('Bung / Stopper', {
    type: 'bung',
    kind: 'stopper',
    fits: 'diameter',
    options: { ...plugOptions, color: color('Colour', '#c9705c') },
    draw: (v) => stopped(v, v.color),
    companions: [
      {
        label: 'Add glass tube',
        type: 'tube',
        // A bung with no holes falls back to the position for one hole, so there is still an x to
        // place the glass tube at. With several holes the tube goes into the first.
        place: (v) => ({ at: [holesOf(v.holes || 1, v.diameter)[0], -10] }),
      },
    ],
  }),
  piece('Beaker', {
    kind: 'beaker',
    options: { ...graduated, ...labelled },
    liquid: { pours: true, meniscus: true },
    // Only the glass is mirrored while pouring; the label and graduations stay outside it and keep
    // reading the right way round. Adding 360 before the remainder brings negative tilts into
    // range: 30 stays 30 and mirrors, while -30 becomes 330 and does not, because the spout is
    // already on the left.
    draw: (v, pose) => {
      const glass = holds(walls(['-41,-95 -36,-88,6 -36,0,8 36,0,8 36,-92,3 37.5,-95'], 'glass'));
      return [
        // It is held so that the liquid runs over its spout.
        pose.pouring && (pose.tilt + 360) % 360 < 180 ? mirrored(glass) : glass,
        v.scale && marks([-36, -12], [-36, -72], 10, 11),
        label(v, [4, -19]),
        foot(),
      ];
    },
    companions: [
      {
        label: 'Add stirring rod',
        type: 'stirring rod',
        place: ({ size }) => ({ at: [4 * size, -96], angle: 10 }),
      },
    ],
  }),
  piece('Displacement Beaker', {
    kind: 'beaker',
    options: { ...graduated, ...labelled },
    liquid: { amount: 0.74 },
    // The two walls leave a gap that forms the overflow spout. The joint at 64,-62 is the midpoint
    // between their ends, 62,-58 and 66,-66, so it has to move with them. The graduations stop at
    // -62, below the opening.
    draw: (v) => [
      holds(
        walls(['-37.5,-95 -36,-92,3 -36,0,8 36,0,8 36,-66,3 62,-58', '66,-66 36,-75,3 36,-92,3 37.5,-95'], 'glass'),
      ),
      v.scale && marks([-36, -12], [-36, -62], 10, 11),
      label(v, [2, -36]),
      joint(64, -62, 105, PORT),
      foot(),
    ],
    companions: [
      { label: 'Add cylinder', type: 'cylinder', place: ({ size }) => ({ at: [78 * size, 150], with: { size: 0.8 } }) },
    ],
  }),
  piece('Conical flask', {
    kind: 'flask',
    options: { ...bore, ...graduated, ...labelled },
    liquid: { pours: true, meniscus: true },
    draw: (v) => {
      // Half the neck width in the flask's own units, with 42 being the half-width of its base.
      // The outline and the upper end of the scale are both measured from it.
      const n = neckOf(v, 42);
      // The neck width is divided by size because the bore keeps its real width when the flask is
      // scaled. A bore of 24 at size 2 is given as 12 here and comes out as 24 again.
      return [
        holds(turned(`${n + 2},-145 ${n},-141 ${n},-107,12 42,0,10 0,0`, 'glass')),
        v.scale && marks([-34, -16], [-n - 5, -92], 8, 10),
        label(v, [2, -32]),
        neck(0, -145, v.bore / v.size),
        foot(),
      ];
    },
    companions: [flaskBung(145)],
  }),
  piece('Conical flask with side arm', {
    kind: 'flask',
    options: { ...bore, ...graduated, ...labelled },
    liquid: { amount: 0.25 },
    draw: (v) => {
      const n = neckOf(v, 42);
      // Half the thickness of the side arm. Dividing by size keeps the arm as thick as the tubing
      // it connects to, so at size 2 this is 1.75; the port at its end is divided in the same way.
      const half = 3.5 / v.size;
      // As with the side arm tube, two open walls leave a channel, here centred on y = -124. The
      // second wall has to trace the whole base and the left side up to the lip.
      return [
        holds(
          walls(
            [
              `${n + 2},-145 ${n},-141 ${n},${-124 - half},2 ${n + 28},${-124 - half}`,
              `${n + 28},${half - 124} ${n},${half - 124},2 ${n},-107,12 42,0,10 -42,0,10 ${-n},-107,12 ${-n},-141 ${-n - 2},-145`,
            ],
            'glass',
          ),
        ),
        v.scale && marks([-34, -16], [-n - 5, -92], 8, 10),
        label(v, [2, -18]),
        neck(0, -145, v.bore / v.size),
        joint(n + 28, -124, 90, PORT / v.size),
        foot(),
      ];
    },
    companions: [flaskBung(145)],
  }),
  piece('Boiling Flask', {
    kind: 'flask',
    options: { ...bore, scale: toggle('Graduations'), ...labelled },
    liquid: { pours: true },
    draw: (v) => {
      const n = neckOf(v, 42);
      // The fourth argument to roundFlask is what separates this from the round bottom flask,
      // which leaves it out. The height of 136 is repeated for the neck and the bung.
      return [
        holds(turned(roundFlask(42, 136, n, 20), 'glass')),
        v.scale && marks([-30, -14], [-30, -60], 5, 10),
        label(v, [0, -36]),
        neck(0, -136, v.bore / v.size),
        foot(),
      ];
    },
    companions: [flaskBung(136)],
  }),
  piece('Volumetric Flask', {
    kind: 'flask',
    options: { mark: toggle('Graduation mark', true), stopper: toggle('Stopper', true), ...labelled },
    liquid: { pours: true, meniscus: true, amount: 0.62 },
    // The stopper is taken out while pouring, and sealed gets the same condition, so the flask is
    // never closed without a stopper being drawn. The neck width of 16 is twice the half-width of
    // 8 given to roundFlask.
    draw: (v, pose) => [
      sealed(holds(turned(roundFlask(40, 205, 8, 22, 30), 'glass')), v.stopper && !pose.pouring),
      v.mark && lines(['-8,-138 8,-138'], 'main'),
      label(v, [0, -32]),
      v.stopper && !pose.pouring && placed(stopper(8), [0, -205]),
      neck(0, -205, 16),
      foot(),
    ],
  }),
  piece('Round bottom flask', {
    kind: 'flask',
    options: { ...bore, scale: toggle('Graduations'), ...labelled },
    liquid: { amount: 0.35 },
    draw: (v) => {
      const n = neckOf(v, 42);
      return [
        holds(turned(roundFlask(42, 140, n), 'glass')),
        v.scale && marks([-32, -20], [-32, -62], 5, 10),
        label(v, [0, -34]),
        neck(0, -140, v.bore / v.size),
        foot(),
      ];
    },
    companions: [flaskBung(140)],
  }),
  piece('Watch glass', {
    kind: 'dish',
    options: { ...labelled },
    liquid: { amount: 0 },
    // The dish is an arc of radius 69 centred 69 above the origin, so its lowest point rests
    // exactly on y = 0. Running 38 degrees to either side of straight down makes it about 85 wide
    // and 15 deep.
    draw: (v) => [holds(walls([arc(0, -69, 69, 218, 142)], 'glass')), label(v, [0, -8], 8), foot()],
  }),
  piece('Gas Jar', {
    kind: 'jar',
    options: { cover: toggle('Cover'), ...labelled },
    liquid: { amount: 0, meniscus: true },
    // The solid foot fills the bottom 7 units, so the inner floor is at -7 and not at 0. The cover
    // lies on the rim from -204 to -200, and the same toggle tells sealed that the jar is closed.
    // The neck width of 48 is twice the inner half-width of 24.
    draw: (v, pose) => [
      box(-28, -7, 28, 0, 'glass', 3),
      sealed(overWater(holds(turned('28,-200 28,-196 24,-195 24,-7,5 0,-7', 'glass')), pose), v.cover),
      label(v, [0, -100]),
      v.cover && box(-33, -204, 33, -200, 'glass'),
      neck(0, -200, 48),
      foot(),
    ],
    companions: [
      {
        label: 'Add beehive stand',
        type: 'beehive stand',
        // Under the foot, or under the mouth of a jar that stands on its head.
        place: ({ size }, rotation) =>
          Math.abs(rotation % 360) > 90 && Math.abs(rotation % 360) < 270
            ? { at: [0, -200 * size - 36], angle: 180 }
            : { at: [0, 36] },
      },
    ],
  }),
  piece('Tank', {
    kind: 'tank',
    options: { width: length('Width', 280, 120, 500), height: length('Height', 130, 50, 300), ...labelled },
    liquid: { amount: 0.6, pours: true, meniscus: true },
    // Width and height are taken out, and the remaining options are passed on to label. The inner
    // walls stand 3 inside the full width, with a sloped rim over the top 4 units. The floor also
    // counts as a surface, slightly narrower than the tank, on which other pieces can stand.
    draw: ({ width, height, ...v }) => {
      const w = width / 2;
      return [
        holds(
          walls(
            [
              `${-w},${-height} ${3 - w},${4 - height} ${3 - w},0,5 ${w - 3},0,5 ${w - 3},${4 - height} ${w},${-height}`,
            ],
            'glass',
          ),
        ),
        label(v, [0, -height / 3]),
        top(0, 0, width - 8),
        foot(),
      ];
    },
    companions: [beehive],
  }),
  piece('Ice Bath', {
    kind: 'tank',
    options: { ice: slider('Ice cubes', 12, 0, 18) },
    draw: ({ ice }) => [
      plate('-76,-62 76,-62 66,0,10 -66,0,10', 'water', 'none'),
      times(ice, (i) => {
        // Cubes fill rows of six from the top down, and the slider limit of 18 gives three rows at
        // y = -60, -41 and -22.
        const row = Math.floor(i / 6);
        // Columns are 22 apart and centred by the 2.5, with odd rows shifted by 5 so that cubes do
        // not line up. The first row runs from -57 to 53.
        const x = ((i % 6) - 2.5) * 22 + (row % 2) * 5 - 2;
        // Lower rows are squeezed by 5 percent per row because the bath narrows toward its base.
        // The angle comes from the index, so a cube keeps its tilt on every redraw: index 0 gives
        // -35, index 1 gives 12 and index 2 gives -11.
        return placed(
          box(-8, -8, 8, 8, '#f4fbff', 2.5, 'thin'),
          [x * (1 - row * 0.05), -60 + row * 19],
          ((i * 47) % 70) - 35,
        );
      }),
      { ...turned('82,-80 78,-77 67,0,10 0,0', 'glass'), look: '#dfe6ea66' },
      top(0, -4, 120),
      foot(),
    ],
  }),
  piece('Boiling tube', {
    kind: 'tube',
    options: {
      length: length('Length', 150, 80, 260),
      diameter: length('Bore', 30, 14, 50),
      scale: toggle('Graduations'),
      ...labelled,
    },
    liquid: { pours: true, meniscus: true },
    draw: (v, pose) => [
      overWater(testTube(v.length, v.diameter / 2), pose),
      v.scale && tubeMarks(v.length, v.diameter / 2),
      label(v, [0, -v.length / 2], 10),
      neck(0, -v.length, v.diameter),
      foot(),
    ],
    companions: [tubeBung],
  }),
  piece('Boiling Tube with side arm', {
    type: 'boiling tube with sidearm',
    kind: 'tube',
    options: {
      length: length('Length', 150, 80, 260),
      diameter: length('Bore', 30, 14, 50),
      scale: toggle('Graduations'),
      ...labelled,
    },
    liquid: { amount: 0.3 },
    draw: (v) => [
      armTube(v.length, v.diameter / 2),
      v.scale && tubeMarks(v.length, v.diameter / 2),
      label(v, [0, -v.length / 2], 10),
      neck(0, -v.length, v.diameter),
      joint(v.diameter / 2 + 28, 30 - v.length, 90, PORT),
      foot(),
    ],
    companions: [tubeBung],
  }),
  piece('Thiele Tube', {
    options: { stopper: toggle('Stopper'), ...labelled },
    liquid: { amount: 0.68 },
    // The second outline passed to pierced is the opening enclosed by the side loop, so the glass
    // forms a ring there. There is no foot, unlike the flat-based vessels. The stopper has one
    // hole in the middle, where the companion thermometer goes in.
    draw: (v) => [
      holds(
        pierced('14,-150 12,-147 12,-112,5 64,-74,14 7,2,14 -12,2,13 -12,-147 -14,-150', '12,-30,4 12,-90,4 44,-68,6'),
      ),
      label(v, [0, -60], 9),
      v.stopper && placed(stopped({ diameter: BORE, length: 26, holes: 1 }, 'rubber'), [0, -150]),
      neck(0, -150, BORE),
    ],
    companions: [{ label: 'Add thermometer', type: 'thermometer', place: ({ size }) => ({ at: [0, -90 * size] }) }],
  }),
  piece('Pear-shaped flask', {
    kind: 'flask',
    options: { ...bore, scale: toggle('Graduations'), ...labelled },
    liquid: { amount: 0.35 },
    draw: (v) => {
      const n = neckOf(v, 42);
      // The neck is straight and the body is a smooth curve that begins at the same point, n,-97,
      // so the two join without a gap. The first shoulder point lies 34 percent of the way from
      // the neck to 36: with n = 12 that is 20.16, so a wide neck gets a gentler shoulder.
      return [
        holds(
          turned(
            path(
              `${n + 2},-135 ${n},-131 ${n},-97`,
              curved(`${n},-97 ${n + (36 - n) * 0.34},-88 36,-72 38,-56 31,-34 16,-12 4,-1 0,0`),
              [],
            ),
            'glass',
          ),
        ),
        v.scale && marks([-24, -28], [-24, -62], 5, 9),
        label(v, [0, -56]),
        neck(0, -135, v.bore / v.size),
        foot(),
      ];
    },
    companions: [flaskBung(135)],
  }),
  piece('Schlenk Flask', {
    kind: 'flask',
    options: { ...bore, open: toggle('Tap open'), ...labelled },
    liquid: { amount: 0.35 },
    draw: (v) => {
      const n = neckOf(v, 38);
      const right = roundFlask(38, 150, n);
      // The left side is the right one with x negated and the order reversed, so the path can
      // carry on from the bottom up to the left lip. The corner radius is kept as it is.
      const left = right.map(([x, y, r]): Step => [-x, y, r]).reverse();
      const h = 3.5;
      // The first two points of the right side are skipped because the first wall already draws
      // the lip and upper neck; this relies on roundFlask starting with those two. The tap sits at
      // n + 26, halfway along the arm of 52, and the joint is at its end.
      return [
        holds(
          walls(
            [
              `${n + 2},-150 ${n},-146 ${n},${-116 - h},2 ${n + 52},${-116 - h}`,
              path(`${n + 52},${h - 116} ${n},${h - 116},2`, right.slice(2), left),
            ],
            'glass',
          ),
        ),
        tap(n + 26, -116, v.open, 90),
        label(v, [0, -38]),
        neck(0, -150, v.bore / v.size),
        joint(n + 52, -116, 90, PORT),
        foot(),
      ];
    },
    companions: [flaskBung(150)],
  }),
  piece('Weight boat', {
    kind: 'dish',
    options: { ...labelled },
    liquid: { amount: 0 },
    // The amount starts at 0, so the boat is shown empty until something is put in it.
    draw: (v) => [holds(turned('45,-22 42,-22 30,0,4 0,0', 'plastic')), label(v, [0, -9], 8), foot()],
  }),
  piece('Eureka can', {
    type: 'eureka',
    kind: 'beaker',
    options: { ...labelled },
    liquid: { amount: 0.78, meniscus: true },
    // The look is overridden after the walls are built, giving a grey whose last two hex digits
    // are its opacity, here 60 percent, so the liquid can show through. The joint at 72,-60 is the
    // midpoint of the spout opening between 70,-56 and 74,-64.
    draw: (v) => [
      holds({
        ...walls(['-34,-100 -34,0,3 34,0,3 34,-72,3 70,-56', '74,-64 34,-82,3 34,-100'], 'glass'),
        look: '#c3ccd499',
      }),
      label(v, [0, -40]),
      joint(72, -60, 115, PORT),
      foot(),
    ],
    companions: [
      { label: 'Add cylinder', type: 'cylinder', place: ({ size }) => ({ at: [84 * size, 150], with: { size: 0.8 } }) },
    ],
  }),
  piece('Calorimetry cup', {
    options: { lid: toggle('Lid', true), ...labelled },
    liquid: { pours: true },
    // Two cups are nested, and only the inner one is passed to holds, so the liquid stays clear of
    // the outer wall and begins 5 above the base. The neck is 8 wide, the same as the dark hole in
    // the lid, and the lid is taken off while pouring.
    draw: (v, pose) => [
      turned('43,-100 39,-98 30,0,3 0,0', 'ceramic'),
      holds(turned('35,-98 27,-5,3 0,-5', 'ceramic')),
      label(v, [0, -22]),
      v.lid && !pose.pouring && [box(-45, -107, 45, -99, 'ceramic', 2), box(-4, -107, 4, -99, 'dark', 0, 'thin')],
      neck(0, -107, 8),
      foot(),
    ],
    companions: [{ label: 'Add thermometer', type: 'thermometer', place: ({ size }) => ({ at: [0, -20 * size] }) }],
  }),
  piece('Vacuum Flask', {
    type: 'thermos',
    options: { cut: toggle('Cut open', true), stopper: toggle('Stopper', true), ...labelled },
    liquid: { amount: 0.6, meniscus: true },
    // The inner vessel, and with it the space for liquid, exists only in the cut view; the closed
    // view shows just the outer shell with its bands. The thin lines at 28.5 lie midway between
    // the glass at 26 and the inner lining at 31.
    draw: (v) => [
      turned('24,-166 36,-150,10 36,0,5 0,0', '#8fb3cf'),
      v.cut
        ? [
            turned('18,-168 20,-160 31,-146,10 31,-7,14 0,-7', 'ceramic'),
            sealed(holds(turned('15,-168 15,-160 26,-143,10 26,-13,12 0,-13', 'glass')), v.stopper),
            lines(['-28.5,-140 -28.5,-26', '28.5,-140 28.5,-26'], 'thin', '#9aa7b2'),
          ]
        : [lines(['-36,-18 36,-18', '-36,-134 36,-134'], 'main'), box(-15, -168, 15, -160, '#8fb3cf')],
      label(v, [0, -60]),
      v.stopper && turned('0,-180 17,-180,3 14,-154,2 0,-154', 'wood'),
      foot(),
    ],
  }),
  piece('Cuvette', {
    options: { mark: toggle('Mark', true), ...labelled },
    liquid: { amount: 0.75 },
    // The outer block and the cavity are separate shapes, which leaves side walls 4 thick and a
    // base 5 thick. Only the cavity holds liquid.
    draw: (v) => [
      box(-16, -90, 16, 0, 'glass', 1),
      holds(walls(['-12,-90 -12,-5,1 12,-5,1 12,-90'], 'glass', 'thin')),
      v.mark && plate('-3,-82 3,-82 0,-77', INK, 'none'),
      label(v, [0, -40], 9),
      foot(),
    ],
  }),
  piece('Autosampler Vial', {
    options: { color: color('Cap', '#3f6fae'), cap: toggle('Cap on', true), ...labelled },
    liquid: { pours: true },
    // Sealing and drawing the cap depend on the same test, so the vial opens exactly when the cap
    // disappears for pouring.
    draw: (v, pose) => [
      sealed(holds(turned('10,-74 10,-62,3 16,-56,5 16,0,4 0,0', 'glass')), v.cap && !pose.pouring),
      label(v, [0, -14], 9),
      v.cap &&
        !pose.pouring && [
          box(-13, -78, 13, -62, v.color, 2),
          lines(['-8,-74 -8,-66', '-3,-74 -3,-66', '3,-74 3,-66', '8,-74 8,-66']),
          box(-5, -80, 5, -78, 'rubber', 0, 'thin'),
        ],
      neck(0, -74, 20),
      foot(),
    ],
  }),
  piece('Cell Culture Flask', {
    type: 'cell flask',
    options: { color: color('Cap', '#d9534f'), cap: toggle('Cap on', true), ...labelled },
    liquid: { amount: 0.25 },
    // The slanted mouth runs from 44,-73 to 64,-54, a slope of about 43.5 degrees. The cap is
    // drawn level and then turned by 43 and moved to 55,-65 to sit over it, so its angle and
    // position depend on those two points.
    draw: (v) => [
      sealed(holds(walls(['44,-73 34,-62,5 -70,-62,8 -70,0,5 50,0,8 74,-44,5 64,-54'], 'glass')), v.cap),
      lines(['-60,-52 -60,-12']),
      label(v, [-8, -36]),
      v.cap &&
        placed(
          [box(-17, -16, 17, 5, v.color, 3), lines(['-10,-12 -10,1', '-3,-12 -3,1', '4,-12 4,1', '11,-12 11,1'])],
          [55, -65],
          43,
        ),
      foot(),
    ],
  }),
  piece('Wash Bottle', {
    options: { color: color('Cap', '#d9534f'), on: toggle('Squirt'), ...labelled },
    liquid: { amount: 0.6 },
    // The tube is drawn twice: once first, so that its lower part lies behind the half-transparent
    // bottle, and again after the cap, so that the spout runs in front. The jet starts at
    // -58,-133, right at the tip of the spout.
    draw: (v) => [
      pipe('-4,-12 -4,-164,8 -44,-152,6 -56,-136', 4, 'plastic', 'thin'),
      holds(turned('14,-128 14,-122 34,-106,10 34,0,7 0,0', '#f4f8faaa')),
      turned('0,-148 8,-148,2 8,-140 18,-140,2 18,-124,1 0,-124', v.color),
      pipe('-4,-148 -4,-166,8 -44,-154,6 -58,-134', 4, 'plastic'),
      v.on && curve('-58,-133 -74,-112 -86,-82 -94,-44', 'main', '#5fb4d6'),
      label(v, [0, -52]),
      foot(),
    ],
  }),
  piece('Half-cell tube', {
    options: { color: color('Solution', '#80cce6'), electrode: color('Electrode', '#c98a4b'), ...labelled },
    // The solution is drawn here as a fixed box in a clear version of the chosen colour, and the
    // piece has no liquid setting. The ceramic plug comes after it and covers its lowest 8 units.
    // The lead runs from the top of the electrode through the stopper to -160, where the joint
    // takes a wire.
    draw: (v) => [
      cased(turned('14,-120 12,-117 12,0,3 0,0', 'glass'), [
        box(-12, -88, 12, 0, clear(v.color), 3, 'none'),
        box(-12, -8, 12, 0, 'ceramic', 1, 'thin'),
        box(-3.5, -78, 3.5, -18, v.electrode, 1),
      ]),
      turned('0,-134 14,-134,2 11,-110,1 0,-110', 'rubber'),
      lines(['0,-78 0,-160'], 'main'),
      label(v, [0, -100], 7),
      joint(0, -160, 0, 2),
      foot(),
    ],
    companions: [{ label: 'Add wire', type: 'wire', place: ({ size }) => ({ at: [80, -160 * size] }) }],
  }),
  piece('Stemmed Glass', {
    options: { ...labelled },
    liquid: { pours: true },
    // The foot and stem are a separate shape from the bowl, so liquid fills the bowl alone. The
    // bowl ends at -63, just above the top of the stem at -62.
    draw: (v) => [
      turned('0,-62 3,-58,4 3,-10,8 28,-2,2 28,0 0,0', 'glass'),
      holds(turned(path('26,-140', curved('26,-140 31,-116 26,-86 12,-68 0,-63')), 'glass')),
      label(v, [0, -102]),
      foot(),
    ],
  }),
];
