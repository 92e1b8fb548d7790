/**
 * The catalogue of the labs, made from the declarations of the pieces: their sections, order and thumbnail cells, and a
 * description of each drawing.
 */
import { pieces, renderer, sections } from './pieces.mjs';

/**
 * The catalogue and the script that draws the sheet share these sizes. A drawing gets at most 80
 * of a cell's 96 pixels, which leaves 8 or more on each side.
 */
export const thumbs = { file: 'thumbs.png', cell: 96, columns: 12, inner: 80 };

/** Cells of the sheet keep their place for good, so the order is the one in which pieces came. */
const of = (id, from = 0, to = undefined) => sections.find((section) => section.id === id).pieces.slice(from, to);
/**
 * Strings stand for whole sections, the slices for parts of one. The slices begin with 10
 * containers, 3 of _Bio_Equipment, 16 containers and 2 more of _Bio_Equipment, so that section's
 * fifth piece is at position 30. A piece put into the middle of a section's list moves those after
 * it to other cells.
 */
const order = [
  ...of('Containers', 0, 10),
  ...of('_Bio_Equipment', 0, 3),
  ...of('Containers', 10, 26),
  ...of('_Bio_Equipment', 3, 5),
  ...of('Containers', 26),
  ...['Measurement', '_Mea_Extraction', 'Heating', 'Filtering', 'Condensers', 'Distillation', 'Tubes', 'Metallic'],
  ...['Ceramic', 'Devices', 'Chromatography', 'Storage', 'Substances', 'Labelling', 'Medical', 'Accessories'],
  ...['Basic shapes', 'Arrows', '3D'],
  ...of('_Bio_Equipment', 5),
  ...['Organic', '_Bio_Other', 'Electric & Magnetic', 'Optics', 'Dynamics'],
].flatMap((entry) => (typeof entry === 'string' ? of(entry) : [entry]));

/** Joints of the older pieces, by kind; newer ones tell their own. */
const TOLD = 158;
const flasks = ['conical flask', 'boiling flask', 'volumetric flask', 'round bottom flask', 'pear-shaped flask'];
const armed = ['conical flask with side arm', 'test tube with side arm', 'boiling tube with sidearm'];
const stands =
  'retort stand|tripod|wire gauze|clay triangle|hot plate|magnetic stirrer-heater|sand bath|heating mantle|balance|triple beam balance|bench mat|beehive stand|tank|ice bath';
/**
 * Kind of joint, then how many of it, then the types that have that many. Types must match in
 * full. The kinds stand in alphabetical order, the same order that sorting gives to the joints of
 * newer pieces.
 */
const joints = {
  attachable_on: { 1: ['retort stand'] },
  connectable: {
    1: [...armed, 'distillation flask', 'schlenk flask'],
    2: 'fractionating column|vigreux|waterless condenser|splash head|soxhlet extractor|dean-stark trap|manometer|gas wash bottle|drying tube|tube adapter|rubber tube|tube|s-bent tube|u-bent tube|tube bend'.split(
      '|',
    ),
    3: ['distillation head', 'claisen', 'receiver adaptor', '3-way crossing'],
    4: ['allihn', 'graham', 'liebig condenser', 'dimroth', '4-way crossing'],
    5: ['cowtype'],
  },
  neck: { 1: [...flasks, ...armed, 'schlenk flask', 'distillation flask', 'gas jar', 'distillation head', 'claisen'] },
  placeable: {
    1: [
      ...stands.split('|'),
      ...flasks,
      ...['schlenk flask', 'distillation flask', 'conical flask with side arm', 'beaker', 'evaporating dish'],
      ...['crucible', 'cylinder', 'bunsen', 'gas wash bottle', 'gas jar'],
    ],
  },
  placeable_surface: { 1: [...stands.split('|'), 'retort ring', 'fume hood'] },
};
/**
 * Repeats a kind as often as its count says: "allihn" gives "connectable" four times, and "conical
 * flask with side arm" gives connectable, neck and placeable. A type that is in no list gets an
 * empty array.
 */
const toldJoints = (type) =>
  Object.entries(joints).flatMap(([kind, counts]) =>
    Object.entries(counts).flatMap(([count, types]) => (types.includes(type) ? Array(Number(count)).fill(kind) : [])),
  );

/** Rows that others compare with: they describe these pieces in coordinates of their own. */
const given = {
  'test tube': {
    viewBox: [-9.5, -7.5, 43, 164.613],
    liquidMaskD: 'M-2,0c1.2,1 2,-1 2,5v133c0,15.48387 24,15.48387 24,0v-133c0,-6 0.8,-4 2,-5',
    bytes: 400,
  },
  'eppendorf tube': {
    viewBox: [-36.641, -32.515, 52.141, 90.015],
    h: 90.01,
    liquidMaskD: 'M8,0v25c0,0 -3,25 -8,25v0c-5,0 -8,-25 -8,-25v-25',
    bytes: 2477,
  },
  manometer: { viewBox: [-67.5, -167.5, 135, 238], bytes: 724 },
  'retort stand': { viewBox: [-47.5, -462, 215, 484.5], bytes: 1069 },
};
/** They hold a liquid by name only: there is no room for one in the drawing. */
const dry = ['cold finger', 'burette clamp'];

/**
 * Going back to a number drops trailing zeros: 12.50 is written as 12.5.
 */
const places = (value, digits) => Number(value.toFixed(digits));

/** The region that a liquid fills, as an outline of few corners. */
function maskOf(piece, appearance) {
  // Draws the piece upright and at rest. An appearance with a size of its own overrides the 1, and
  // the nested parts are flattened to find the first that holds something.
  const parts = [piece.draw({ size: 1, ...appearance }, { tilt: 0, draining: false, pouring: false })].flat(Infinity);
  const ring = parts.find((part) => part?.holds)?.rings[0];
  if (!ring) return null;
  const corners = [];
  // Thins out the ring by halves: the point farthest from the line between two ends is kept if it
  // is more than 0.6 away, and both sides are then treated alike. Between (0,0) and (10,0), a
  // point at (5,0.5) is dropped and one at (5,2) stays. The length falls back to 1 so that ends in
  // the same place don't divide by zero.
  const keep = (from, to) => {
    const [a, b] = [ring[from], ring[to]];
    const length = Math.hypot(b[0] - a[0], b[1] - a[1]) || 1;
    let [far, at] = [0.6, 0];
    for (let i = from + 1; i < to; i++) {
      const off = Math.abs((b[0] - a[0]) * (ring[i][1] - a[1]) - (b[1] - a[1]) * (ring[i][0] - a[0])) / length;
      if (off > far) [far, at] = [off, i];
    }
    // Zero means that no point was far enough, as the search begins after "from". Each call adds
    // only its end, the left half before the right, so corners come in ring order and the very
    // first point is added at the end.
    if (!at) return corners.push(b);
    keep(from, at);
    return keep(at, to);
  };
  keep(0, ring.length - 1);
  return `M${[ring[0], ...corners].map(([x, y]) => `${places(x, 1)},${places(y, 1)}`).join('L')}`;
}

/**
 * The one way in which pieces are drawn for both the catalogue and the sheet. What is in "changed"
 * wins over the default appearance; the sheet uses that to shorten long pieces.
 */
export const defaultRender = (type, changed = {}) => {
  const { appearance, liquid = null } = renderer.defaultItem(type);
  const set = { appearance: { ...appearance, ...changed }, liquid, rotation: 0, flipped: false };
  return renderer.renderApparatus(type, { ...set, engineLiquid: true, mesh3d: true });
};

/**
 * The position in the order decides two things: the cell, with 30 giving column 6 of row 2, and
 * whether joints come from the table or from the drawing itself. Values in "given" win over
 * measured ones. Slugs turn each run of other characters into one hyphen, so "3-way crossing"
 * becomes "3-way-crossing"; capitals would be lost that way too.
 */
const items = order.map((piece, i) => {
  const { type, label } = piece;
  const section = sections.find((one) => one.pieces.includes(piece));
  const { svg, x0, y0, w, h, snapping } = defaultRender(type);
  const known = given[type] ?? {};
  const viewBox = known.viewBox ?? [x0, y0, w, h];
  const liquid = Boolean(piece.liquid) || dry.includes(type);
  return {
    slug: type.replace(/[^a-z0-9]+/g, '-').replace(/^-|-$/g, ''),
    type,
    label,
    category: section.id,
    categoryLabel: section.label,
    module: section.module.toLowerCase(),
    w: places(viewBox[2], 2),
    h: known.h ?? places(viewBox[3], 2),
    viewBox,
    pivot: null,
    liquid,
    flippable: true,
    meniscus: Boolean(piece.liquid?.meniscus),
    pourable: Boolean(piece.liquid?.pours),
    defaultRotation: 0,
    liquidMaskD: known.liquidMaskD ?? (piece.liquid ? maskOf(piece, renderer.defaultItem(type).appearance) : null),
    snapping: i < TOLD ? toldJoints(type) : snapping.map(({ kind }) => kind).sort(),
    sprite: [i % thumbs.columns, Math.floor(i / thumbs.columns)],
    bytes: known.bytes ?? svg.length,
  };
});
// One piece is left out of the order on purpose of this count. A new section that isn't named in
// the order makes the numbers differ, and stops the build before anything is written.
if (items.length !== pieces.length - 1) throw new Error(`${items.length} of ${pieces.length - 1} pieces have a place`);

/**
 * Modules come in the order in which the sections first name them; their ids are the lowercase
 * labels, as in each item's module.
 */
const modules = [...new Set(sections.map(({ module }) => module))].map((label) => ({
  id: label.toLowerCase(),
  label,
  categories: sections
    .filter((section) => section.module === label)
    .map((section) => ({ id: section.id, label: section.label, count: section.pieces.length })),
}));

export const catalog = { version: 1, generatedAt: '2026-09-15', thumbs, modules, items };
