/*
 * Draws condensers, columns, heads, receivers and traps, and works out where the next piece of a
 * setup belongs. Most outlines start from a lower cone at 0, 0, and condensers and columns carry
 * their socket at TOP; joints mark these places, and the place functions of companions repeat them
 * multiplied by size. Side arms come from limb, which yields the two edges, the tip and the joint
 * together, so drawing and attachment agree. Pieces with a side arm are drawn for the right and
 * mirrored as a whole for the left, while their companions have to mirror positions themselves.
 * SIDE ties arm, condenser and receiver angles together.
 */
import { arc, curved, each, path, rounded, type Step, steps, turn, type XY } from '../drawing/geometry';
import {
  box,
  disc,
  foot,
  holds,
  joint,
  lines,
  marks,
  mirrored,
  neck,
  type Parts,
  pipe,
  placed,
  plate,
  plug,
  smooth,
  times,
  turned,
  walls,
} from '../drawing/parts';
import { type Companion, choice, graduated, leaning, piece, slider, toggle } from '../piece';
import type { Deg } from '../types';
import { bubbles, readingGrip } from './fittings';
import { BORE, bore, cone, hose, limb, neckOf, PORT, roundFlask, socket, tap, tapOption, tubeOf } from './glass';

const water = { water: toggle('Water', true) };
/**
 * Height of the upper socket of condensers and columns. The joint, the column companion and
 * condenserAt all read it, but the jackets and inner tubes use plain numbers such as -212 and -208
 * that would not follow a change.
 */
const TOP = -236;

/**
 * The jacket of a condenser. Its ports lie so that water comes in from below and leaves on top where the condenser leads
 * down to the right.
 */
const jacket = (wet: boolean, r = 20, ends = 8): Parts => {
  // Two open lines that leave the ports free: one goes from the upper port over the top to the
  // lower port, the other from the lower port round the bottom and back. The gaps are 7 high,
  // -46.5 to -39.5 and -196.5 to -189.5, so the joints lie at their middles, -43 and -193.
  const paths = [
    `-30,-196.5 ${-r},-196.5,2 ${-r},-206,6 ${-ends},-212 ${ends},-212 ${r},-206,6 ${r},-46.5,2 30,-46.5`,
    `30,-39.5 ${r},-39.5,2 ${r},-30,6 ${ends},-24 ${-ends},-24 ${-r},-30,6 ${-r},-189.5,2 -30,-189.5`,
  ];
  // Written with the lower port on the right and then mirrored, so the finished jacket has it on
  // the left, where hoses puts the inlet. Water comes before glass so that the outline stays on
  // top.
  return mirrored([
    wet && { ...walls(paths, 'water', 'none') },
    walls(paths, 'glass'),
    joint(30, -43, 90, PORT),
    joint(-30, -193, 270, PORT),
  ]);
};
/** The inner tube, from the profile of its right wall, with the jacket's water round it. */
const jacketedTube = (wet: boolean, right = ''): Parts => {
  // The right wall of the inner tube from top to bottom. An empty right gives a straight tube;
  // otherwise the extra points shape it.
  const wall = rounded(`7,-212 7,-208 ${right} 7,-24`);
  // One side of the jacket as a closed ring: down the inner wall, then back up the outer line
  // given in other. Water and glass share the ring, so the water follows the shape of the tube.
  // The ports lines are the edges to stroke; they skip the mouth of the port, which would
  // otherwise be closed by a line.
  const half = (other: string, ports: string[]): Parts => {
    const ring = [...wall, ...rounded(other)];
    return [
      wet && { look: 'water', line: 'none', rings: [ring] },
      { look: 'glass', line: 'main', rings: [ring], edges: ports.map((port) => rounded(port)) },
    ];
  };
  // The inner mirrored puts the second half on the left, and the outer one then swaps both sides.
  // The low port ends up at -30, -43 and the high one at 30, -193, as hoses expects.
  return mirrored([
    half('8,-24 20,-30,6 20,-39.5 30,-39.5 30,-46.5 20,-46.5 20,-206,6 8,-212', [
      '8,-212 20,-206,6 20,-46.5,2 30,-46.5',
      '30,-39.5 20,-39.5,2 20,-30,6 8,-24',
    ]),
    mirrored(
      half('8,-24 20,-30,6 20,-189.5 30,-189.5 30,-196.5 20,-196.5 20,-206,6 8,-212', [
        '8,-212 20,-206,6 20,-196.5,2 30,-196.5',
        '30,-189.5 20,-189.5,2 20,-30,6 8,-24',
      ]),
    ),
    tubeOf(`${socket(TOP)} 7,-208,4 ${right} 7,-22,4 ${cone(0)}`),
    joint(30, -43, 90, PORT),
    joint(-30, -193, 270, PORT),
    joints,
  ]);
};
const joints = [joint(0, TOP, 0, BORE), { ...joint(0, 0, 180, BORE), plug: true as const }];
/**
 * These are positions after mirroring, so the x signs are opposite to those in the joints of
 * jacket and jacketedTube.
 */
const hoses = [hose('Add water inlet', -30, -43, 180), hose('Add water outlet', 30, -193)];
/** On the condenser's end, upright where the condenser leads down to either side. */
const receiver: Companion<{ size: number }> = {
  label: 'Add receiver adaptor',
  type: 'receiver adaptor',
  // The rotation is first brought into -180 to 180: 292 becomes -68, and 68 stays. Above 0 the
  // left-hand adaptor is used, otherwise, 0 included, the right-hand one. For a condenser at -68
  // the angle is 180 - 112 = 68, which cancels the tilt. The offset is the turned inlet tip,
  // negated, so that this tip lands on the condenser's cone at 0, 0. inlet and SIDE are declared
  // further down, so place must not run while the module is loading.
  place: ({ size }, rotation) => {
    const isLeft = ((rotation + 540) % 360) - 180 > 0;
    const [x, y] = inlet.tip;
    const angle = isLeft ? SIDE - 180 : 180 - SIDE;
    const [dx, dy] = turn([isLeft ? -x : x, y], angle);
    return { at: [-dx * size, -dy * size], angle, with: { size, side: isLeft ? 'left' : 'right' } };
  },
};
const head = [
  {
    label: 'Add distillation head',
    type: 'distillation head',
    place: ({ size }: { size: number }) => ({ at: [0, TOP * size] as const }),
  },
];

export const condensers = [
  piece('Allihn Condenser', {
    type: 'allihn',
    kind: 'condenser',
    options: { ...water, bulbs: slider('Bulbs', 5, 2, 8) },
    draw: (v) => {
      // The bulbs share the 172 between -204 and -32, so five get 34.4 each.
      const step = 172 / v.bulbs;
      const bulb = (i: number) => {
        // A bulb begins at the narrow 5 and is 14 wide from 0.3 to 0.7 of its step. Bulb 0 of five
        // starts at -204 and is widest from about -193.7 to -179.9. The narrowing comes from the
        // start of the next bulb, and for the last one from the closing point 5, -32.
        const y = -204 + i * step;
        return `5,${y},2 14,${y + step * 0.3},${step * 0.26} 14,${y + step * 0.7},${step * 0.26}`;
      };
      return jacketedTube(v.water, `${each(v.bulbs, bulb).join(' ')} 5,-32,2`);
    },
    companions: [...hoses, receiver],
  }),
  piece('Fractionating Column', {
    kind: 'column',
    options: {
      packing: choice('Packing', { beads: 'Beads', rings: 'Rings', none: 'None' }, 'beads'),
      rows: slider('Rows', 18, 4, 20),
    },
    draw: ({ packing, rows }) => [
      tubeOf(`${socket(TOP)} 15,-200,5 15,-28,5 ${cone(0)}`),
      lines(['-13,-32 13,-32']),
      packing !== 'none' &&
        times(rows * 3 - 1, (i) => {
          // Three places per row, counted from the bottom up. Odd rows drop the third and shift by
          // 4.7, half the spacing, so rows of three at -9.4, 0 and 9.4 alternate with rows of two
          // at ±4.7 and the pieces nest.
          const [row, place] = [Math.floor(i / 3), i % 3];
          if (row % 2 && place === 2) return false;
          const [x, y] = [(place - 1) * 9.4 + (row % 2 ? 4.7 : 0), -37 - row * 8.2];
          // The angle of a ring comes from its index, so the packing looks scattered but is the
          // same at every redraw.
          return packing === 'beads'
            ? disc(x, y, 4.5, '#cfe6f1', undefined, 'thin')
            : placed(box(-4, -3, 4, 3, '#efe3cf', 1, 'thin'), [x, y], (i * 71) % 180);
        }),
      joints,
    ],
    companions: head,
  }),
  piece('Graham Condenser', {
    type: 'graham',
    kind: 'condenser',
    options: { ...water, turns: slider('Turns', 7, 3, 10) },
    // The count is rounded because it sets how many halves are drawn, and because the coil comes
    // back to the middle, where the straight ends join, after whole turns only.
    draw: (v) => {
      // Half a turn after another, cut where the coil passes from behind to the front.
      const turns = Math.round(v.turns);
      // Thirteen points, 1/24 of a turn apart, make half a turn. x swings between -11 and 11, and
      // y goes from -194 to -42 over the full coil, about 21.7 per turn with seven turns. The
      // local turn hides the imported function of that name.
      const half = (from: number) =>
        each(13, (i): Step => {
          const turn = from + i / 24;
          return [11 * Math.sin(turn * 2 * Math.PI), -194 + (turn * 152) / turns];
        });
      const wound = (ways: Step[][]) => ways.map((way) => pipe(way, 6.5, '#eef5f9', 'thin'));
      // The halves from 0.25 run right to left and are painted first, so they lie behind; those
      // from 0.75 run back and cross over them. The two quarter-turn ends are added to the second
      // group with their middle point cut off, because the straight pieces at the top and bottom
      // take its place.
      return [
        jacket(v.water),
        wound(each(turns, (i) => half(i + 0.25))),
        wound([
          ...each(turns - 1, (i) => half(i + 0.75)),
          path('0,-210 0,-200', half(0).slice(1, 7)),
          path(half(turns - 0.25).slice(0, 6), '0,-36 0,-26'),
        ]),
        tubeOf(`${socket(TOP)} 7,-208,4 3.25,-203`),
        tubeOf(`3.25,-33 7,-26,4 ${cone(0)}`),
        joints,
      ];
    },
    companions: [...hoses, receiver],
  }),
  piece('Liebig Condenser', {
    kind: 'condenser',
    options: water,
    // With no extra wall points the inner tube stays straight.
    draw: (v) => jacketedTube(v.water),
    companions: [...hoses, receiver],
  }),
  piece('Dimroth Condenser', {
    type: 'dimroth',
    kind: 'condenser',
    options: { ...water, turns: slider('Turns', 8, 3, 12) },
    // The water runs in the coil and not in a jacket, so the toggle changes the colour of the
    // pipes. It enters on the left, goes down the straight pipe at x = -3 and climbs the coil to
    // the outlet. That pipe is drawn first so that the windings pass in front.
    draw: (v) => {
      const step = 150 / v.turns;
      const look = v.water ? '#a9dcee' : '#eef5f9';
      return [
        tubeOf(`${socket(TOP)} 12,-206,3 20,-200,6 20,-32,6 ${cone(0)}`),
        pipe(`-30,-190 -3,-190,4 -3,-40,4 6,-40,4 6,-44`, 4.5, look, 'thin'),
        times(v.turns, (i) => {
          // Windings are stacked upwards from -48, 18.75 apart with eight turns. Whatever the
          // count, the topmost ends close to -198, where the outlet pipe begins.
          const y = -48 - i * step;
          return pipe(
            curved(
              `9,${y + 5} 13,${y} 0,${y - step * 0.3} -12,${y - step * 0.5} 0,${y - step * 0.72} 12,${y - step * 0.9}`,
            ),
            4.5,
            look,
            'thin',
          );
        }),
        pipe('10,-198 10,-204,4 30,-204', 4.5, look, 'thin'),
        joint(-30, -190, 270, PORT),
        joint(30, -204, 90, PORT),
        joints,
      ];
    },
    companions: [hose('Add water inlet', -30, -190, 180), hose('Add water outlet', 30, -204)],
  }),
  piece('Vigreux Column', {
    type: 'vigreux',
    kind: 'column',
    options: { rows: slider('Rows of points', 7, 3, 10) },
    draw: ({ rows }) => {
      const step = 164 / rows;
      // lag moves the points by a fraction of a step. With seven rows a step is about 23.4, so the
      // first point lies at about -188.3 with lag 0 and at about -198.8 with -0.45; the two walls
      // are thus staggered. The tip at x = 4 sits 2 below the middle, which makes the points slope
      // downwards.
      const dents = (lag: number) =>
        each(rows, (i) => {
          const y = -200 + (i + 0.5 + lag) * step;
          return `13,${y - 4},2 4,${y + 2},1 13,${y + 4},2`;
        }).join(' ');
      // The left wall is the same kind of profile with x negated. It is reversed so that it runs
      // upwards and carries on the outline where the right wall ended.
      const left = steps(`${socket(TOP)} 13,-206,3 ${dents(0)} 13,-26,3 ${cone(0)}`)
        .map(([x, y, r]): Step => [-x, y, r])
        .reverse();
      return [walls([`${socket(TOP)} 13,-206,3 ${dents(-0.45)} 13,-26,3 ${cone(0)}`, left], 'glass'), joints];
    },
    companions: head,
  }),
  piece('Waterless condenser', {
    kind: 'condenser',
    options: { fins: slider('Fins', 14, 6, 20) },
    liquid: { amount: 0.9 },
    draw: ({ fins }) => [
      holds(box(7, -206, 15, -30, 'glass', 2)),
      holds(box(-15, -206, -7, -30, 'glass', 2)),
      times(fins, (i) => {
        // Spread from -200 to -36 with a fin at both ends, hence fins - 1; the slider's minimum of
        // 6 keeps the divisor above 0.
        const y = -200 + (i * 164) / (fins - 1);
        return [box(-26, y - 1.6, -15, y + 1.6, 'metal', 1, 'thin'), box(15, y - 1.6, 26, y + 1.6, 'metal', 1, 'thin')];
      }),
      tubeOf(`${socket(TOP)} 7,-208,4 7,-22,4 ${cone(0)}`),
      joints,
    ],
  }),
];

/**
 * Direction of a side arm in degrees, 22 below the horizontal on the right. The receiver's inlet
 * points the opposite way, at 292.
 */
const SIDE = 112;
/** Puts a condenser's socket on the cone at `tip`, which points to `angle`. */
const condenserAt = (tip: XY, angle: number, size: number) => {
  // A condenser hangs from its socket but is positioned by its cone, so the way from socket to
  // cone is turned and added to the tip. At 112 the piece turns by -68, and its cone lies about
  // 218.8 to the right of the tip and 88.4 below it. The tip is scaled by size, the condenser's
  // own length is not.
  const [dx, dy] = turn([0, -TOP], angle - 180);
  return { at: [tip[0] * size + dx, tip[1] * size + dy] as const, angle: angle - 180 };
};
const arm = limb(12, -44, SIDE, 36, 'cone');
/** The socket of a receiver, for what comes down from a side arm. */
const inlet = limb(0, -34, SIDE + 180, 42, 'socket', 8);
/** Its tip at `y`, in a bung that closes the mouth. */
const thermometerIn = (y: number, mouth: number) => ({
  label: 'Add thermometer',
  type: 'thermometer',
  // bungAt is the distance from the thermometer's tip up to the mouth: for the distillation head,
  // -38 - -92 = 54, times size.
  place: ({ size }: { size: number }) => ({
    at: [0, y * size] as const,
    with: { bung: true, bungAt: (y - mouth) * size },
  }),
});
const side = { side: choice('Side arm', { right: 'Right', left: 'Left' }, 'right') };
const sided = (v: { side: 'left' | 'right' }, parts: Parts): Parts => (v.side === 'left' ? mirrored(parts) : parts);
const addCondenser = (tip: XY) => ({
  label: 'Add condenser',
  type: 'liebig condenser',
  // On the left the tip's x is negated and the angle becomes 360 - 112 = 248, so the condenser
  // turns by 68 and the receiver then picks its left-hand form.
  place: (v: { side: 'left' | 'right'; size: number }) =>
    v.side === 'left' ? condenserAt([-tip[0], tip[1]], 360 - SIDE, v.size) : condenserAt(tip, SIDE, v.size),
});
const lower = { ...joint(0, 0, 180, BORE), plug: true as const };

export const distillation = [
  piece('Cold Finger', {
    options: water,
    // The thin pipe reaches down to 82, near the closed end at 94, so water has to flow through
    // the whole finger before it leaves by the side port at -47.
    draw: (v) => [
      v.water && turned('11,-50 11,94,11 0,94', 'water', 'none'),
      pipe('2,-70 2,82', 4.5, '#eef5f9', 'thin'),
      walls(
        [
          '30,-43.5 11,-43.5,2 11,-10 13,-4 12,0 10.5,24 11,26 11,94,11 -11,94,11 -11,26 -10.5,24 -12,0 -13,-4 -11,-10 -11,-58,5 -0.5,-60 -0.5,-74',
          '4.5,-74 4.5,-60 11,-58,5 11,-50.5,2 30,-50.5',
        ],
        'glass',
      ),
      joint(2, -74, 0, PORT),
      joint(30, -47, 90, PORT),
      plug(0, 0, BORE),
    ],
  }),
  piece('Distillation Head', {
    kind: 'head',
    options: side,
    // The wall is given in three stretches: from the rim into the arm, from the arm back down to
    // the cone, and up the far side. The breaks between them are the open ends of the arm and the
    // cone.
    draw: (v) =>
      sided(v, [
        walls(
          [path(`14,-92 12,-89 12,-66,2`, arm.out), path(arm.back, cone(0)), '-10.5,24 -12,0 -12,-89 -14,-92'],
          'glass',
        ),
        neck(0, -92, BORE),
        joint(0, -92, 0, BORE),
        arm.joint,
        lower,
      ]),
    companions: [thermometerIn(-38, -92), addCondenser(arm.tip)],
  }),
  piece('Claisen head', {
    type: 'claisen',
    kind: 'head',
    options: side,
    draw: (v) =>
      sided(v, [
        walls(
          [
            '14,-110 12,-107 12,-48,6 34,-48,8 34,-107 32,-110',
            '60,-110 58,-107 58,-24,22 12,-24,4 12,0 10.5,24',
            '-10.5,24 -12,0 -12,-107 -14,-110',
          ],
          'glass',
        ),
        neck(0, -110, BORE),
        joint(0, -110, 0, BORE),
        joint(46, -110, 0, BORE),
        lower,
      ]),
    companions: [
      thermometerIn(-30, -110),
      {
        label: 'Add condenser',
        type: 'liebig condenser',
        // The second neck stands at 46, midway between its walls at 34 and 58. sided does not
        // reach companions, so the sign is switched here.
        place: (v) => ({ at: [(v.side === 'left' ? -46 : 46) * v.size, -110 * v.size] }),
      },
    ],
  }),
  piece('Splash head', {
    kind: 'head',
    options: side,
    draw: (v) =>
      sided(v, [
        tubeOf(`12,-30 ${cone(0)}`),
        pipe('0,-26 0,-70,8 14,-80', 8, 'glass'),
        smooth('-12,-30,0 -30,-50 -32,-74 -16,-96 10,-98 30,-80 32,-54 12,-30,0', 'glass'),
        pipe('4,-94 4,-124,16 66,-100,10 66,-64', 10, 'glass'),
        joint(66, -64, 180, 10),
        lower,
      ]),
    companions: [
      {
        label: 'Add flask',
        type: 'round bottom flask',
        // The flask follows the head's size up to 1.5, so a head of size 2 still gets 1.5. The
        // offset of 140 is fixed.
        place: ({ size }) => ({ at: [0, 140], with: { size: Math.min(1.5, size) } }),
      },
    ],
  }),
  piece('Soxhlet Extractor', {
    options: { thimble: toggle('Thimble', true), level: slider('Solvent', 0.4, 0, 1, 0.05, '%') },
    // The solvent's surface is at -70 - level * 100, so 0.4 gives -110. At 0 the shape is left
    // out, since its rounded bottom down to -62 would still show. The thin siphon on the right
    // bends at -150, and it takes the water colour above 0.9, when the surface has passed -160.
    draw: ({ thimble, level }) => [
      pipe('-12,-34 -38,-34,10 -38,-196,10 -22,-196', 9, 'glass'),
      level > 0 && plate(`-22,${-70 - level * 100} 22,${-70 - level * 100} 22,-62,10 -22,-62,10`, 'water', 'none'),
      thimble && [
        plate('-14,-160 14,-160 14,-72,8 -14,-72,8', '#f3ead7'),
        plate('-14,-130 14,-130 14,-72,8 -14,-72,8', '#a67c3d', 'thin'),
      ],
      tubeOf('22,-226 20,-222 22,-216 22,-62,10 12,-56,5 12,-4 12,0 10.5,24'),
      lines(['-22,-70 -14,-62 14,-62 22,-70'], 'main'),
      pipe('18,-68 34,-68,6 34,-150,7 44,-150,7 44,-40,10 10,-26', 5, level > 0.9 ? '#a9dcee' : 'glass'),
      joint(0, -226, 0, BORE),
      lower,
    ],
    companions: [{ label: 'Add condenser', type: 'dimroth', place: ({ size }) => ({ at: [0, -226 * size] }) }],
  }),
  piece('Receiver Adaptor', {
    kind: 'adaptor',
    options: side,
    // The inlet comes from the shared limb that the receiver companion also measures, so its tip
    // fits the condenser. slice removes the points where the limb meets the body, and the rounded
    // corners written beside it take their place.
    draw: (v) => {
      const port = limb(8, -12, 90, 18, 'plain', 3.5);
      return sided(v, [
        walls(
          [
            path(inlet.back.slice(0, -1), '8,-39.4,10', port.out),
            path(port.back, '8,0,3 12,4,3 12,8 10.5,30 4,36 3,46'),
            path('-3,46 -4,36 -10.5,30 -12,8 -12,4,3 -8,0,3 -8,-28.6,4', inlet.out.slice(1)),
          ],
          'glass',
        ),
        inlet.joint,
        port.joint,
        { ...joint(0, 8, 180, BORE), plug: true },
      ]);
    },
    companions: [
      { label: 'Add flask', type: 'round bottom flask', place: ({ size }) => ({ at: [0, 8 * size + 140] }) },
    ],
  }),
  piece('Cow-type Distillation Receiver', {
    type: 'cowtype',
    options: { arms: slider('Arms', 4, 2, 4), turn: slider('Turned', 0, -30, 30, 1, '°') },
    draw: ({ arms, turn: angle }) => {
      // One outline round the bulb: from each limb to the next.
      const reach = 20;
      // Angles have to rise, because the outline is walked clockwise from limb to limb. The inlet
      // at 302 is therefore written as -58, and the arms are reversed: four of them give 129, 163,
      // 197 and 231. Turning shifts the arms by at most 30 and leaves the inlet where it is.
      const limbs = [302 - 360, ...each(arms, (i) => 180 + angle + (arms - 1) * 17 - i * 34).reverse()].map((a, i) => {
        const [x, y] = turn([0, -reach], a);
        return { a, ...limb(x, y, a, i ? 46 : 52, i ? 'cone' : 'socket', 7) };
      });
      // A limb reaches 7 to either side of its axis, which on the radius of 20 takes up about 20.5
      // degrees, so the bulb's arc starts 21 degrees away from it.
      const [gap, wall] = [21, 7];
      /** The bulb's outline between two limbs; close ones meet in a corner. */
      const between = (from: Deg, to: Deg) => {
        // Neighbouring arms are 34 apart, so half is 17, less than gap, and no arc fits. Their
        // facing walls then cross at 7 / sin 17°, about 23.9 from the centre, and the slice keeps
        // that single point. From the inlet at -58 to an arm at 129, half is 93.5 and an arc from
        // -37 to 108 is drawn.
        const half = (to - from) / 2;
        if (half > gap) return arc(0, 0, reach, from + gap, to - gap);
        return arc(0, 0, wall / Math.sin((half * Math.PI) / 180), from + half, 0).slice(0, 1);
      };
      return [
        walls(
          limbs.map(({ a, back }, i) => {
            // After the last arm the outline returns to the inlet, now counted as 302 so that the
            // difference stays positive: 302 - 231 = 71.
            const next = limbs[i + 1] ?? { ...limbs[0], a: 302 };
            return path(back.slice(0, -1), between(a, next.a), next.out.slice(1));
          }),
          'glass',
        ),
        limbs.map(({ joint }) => joint),
        readingGrip('turn', angle, -30, 30, [30, -28], [-30, -28]),
      ];
    },
  }),
  piece('Dean-Stark Trap', {
    options: { ...graduated, ...tapOption() },
    liquid: { amount: 0.35 },
    // holds gets the straight graduated leg alone, without the side arm and without a line of its
    // own; walls draws the glass. The side arm's joint at 54 is the middle of its opening between
    // 43.5 and 64.5.
    draw: (v) => [
      holds(turned('12,-187 12,-36,6 3.5,-28 3.5,-6 0,-6', 'ink', 'none')),
      walls(
        [
          `14,-190 12,-187 12,-150,4 60,-150,14 60,-74,3 66,-68,3 66,-64 64.5,-40`,
          '43.5,-40 42,-64 42,-68,3 48,-74,3 48,-138,6 12,-138,4 12,-36,6 3.5,-28 3.5,30',
          '-3.5,30 -3.5,-28 -12,-36,6 -12,-187 -14,-190',
        ],
        'glass',
      ),
      v.scale && marks([-12, -42], [-12, -126], 10, 9),
      tap(0, 0, v.open),
      readingGrip('open', v.open, 0, 1, [14, 0], [14, -14]),
      joint(0, -190, 0, BORE),
      joint(54, -64, 180, BORE),
    ],
    companions: [{ label: 'Add condenser', type: 'liebig condenser', place: ({ size }) => ({ at: [0, -190 * size] }) }],
  }),
  piece('Distillation Flask', {
    kind: 'flask',
    options: { ...bore, ...side },
    liquid: { amount: 0.35 },
    draw: (v) => {
      const n = neckOf(v, 42);
      const right = roundFlask(42, 160, n);
      // The half-width is divided by size because the whole piece is scaled afterwards: at size 2
      // it is 1.75 here and 3.5 when shown. The joint's diameter is divided in the same way, so
      // hoses fit a flask of any size.
      const out = limb(n, -124, 108, 66, 'plain', 3.5 / v.size);
      const left = right.map(([x, y, r]): Step => [-x, y, r]).reverse();
      // The arm has to be cut into the right side, so the first two points of right are replaced
      // by rim points written out here, followed by the arm's upper edge. Its lower edge then
      // leads into the rest of the flask.
      return sided(v, [
        holds(walls([path(`${n + 2},-160 ${n},-156`, out.out), path(out.back, right.slice(2), left)], 'glass')),
        neck(0, -160, v.bore / v.size),
        { ...out.joint, d: PORT / v.size },
        foot(),
      ]);
    },
    companions: [
      { label: 'Add thermometer', type: 'thermometer', place: ({ size }) => ({ at: [0, -118 * size] }) },
      {
        label: 'Add bung',
        type: 'bung',
        // The bung is a piece of its own, so it takes the bore undivided, while the neck in the
        // drawing uses bore / size.
        place: (v) => ({ at: [0, -160 * v.size], with: { diameter: v.bore, holes: 1 } }),
      },
    ],
  }),
  piece('Oil Bubbler', {
    options: { on: toggle('Bubbles', true) },
    liquid: { amount: 0.4 },
    // The inlet tube dips to -12, near the bottom, and the bubbles start beside its mouth. They
    // stop once the bubbler leans 60 degrees or more, even if the toggle is on.
    draw: ({ on }, pose) => [
      holds(
        walls(
          [
            '40,-87.5 9,-87.5,3 9,-80,4 22,-66,10 22,0,12 -22,0,12 -22,-66,10 -9,-80,4 -9,-101,4 9,-101,4 9,-94.5,2 40,-94.5',
          ],
          'glass',
        ),
      ),
      pipe('-40,-116 0,-116,10 0,-12', 5, '#eef5f9'),
      on && leaning(pose) < 60 && bubbles(8, -10, 26, 4, 3, pose),
      joint(-40, -116, 270, PORT),
      joint(40, -91, 90, PORT),
      foot(),
    ],
  }),
];
