/**
 * What the brushes look like: the members in which each look differs from a plain round pen (`plainBrush` in
 * `host/engine/brushes/brush.ts`, which also says what they mean). Textures are named without folder and ending.
 */

/** A curve of 25 values from `from` to `to`; `bend` above 1 keeps it low for longer. */
const curve = (from, to, bend = 1) =>
  Array.from({ length: 25 }, (_, i) => Math.round((from + (to - from) * (i / 24) ** bend) * 1000) / 1000);

/** Responses to pressure: 1 at half pressure, which is what mice report. */
const swelling = curve(0.25, 1.75);
const gentle = curve(0.7, 1.3);
const strong = curve(0.05, 1.95);
/** Thinner as the pen hurries; speeds of a hand lie in the lower third. */
const hurried = curve(1.2, 0.35, 0.4);
/** From a breath of colour to the tip pressed into the paper. */
const firm = curve(0.24, 1.48);
/** A pencil laid flat covers more and fainter. */
const broadside = curve(1, 2, 2);
const faint = curve(1, 0.45, 2);

const stamp = { renderTypeName: 'Stamps', minRotation: -180, maxRotation: 180 };

const pencil = {
  renderTypeName: 'Pencil',
  grainTexture: 'paper',
  grainScale: 0.667,
  lockGrainPosition: true,
  flow: 0.58,
  tooth: 0.85,
  rim: 0.45,
  width: 2.5,
  maxWidth: 40,
  sizePressure: gentle,
  opacityPressure: firm,
  sizeTilt: broadside,
  opacityTilt: faint,
};

const airbrush = {
  renderTypeName: 'Mist',
  shapeTextures: ['soft'],
  minShapeSpacing: 0.13,
  maxShapeSpacing: 0.13,
  flow: 0.13,
  width: 48,
  maxWidth: 300,
  widthBookmarks: [16, 32, 48, 96, 160],
  opacityPressure: curve(0.1, 1.9),
};

export const looks = {
  flat: { nib: 0.18, nibAngle: -0.7, width: 10, smoothness: 0.35 },
  pen: { width: 3, sizePressure: gentle },
  fountain: { width: 5, nib: 0.45, nibAngle: -0.8, sizePressure: swelling, sizeSpeed: hurried },
  dynamic: { width: 6, sizePressure: strong, sizeSpeed: hurried },
  fixed: { width: 4 },
  wire: { width: 1, minWidth: 0.25, maxWidth: 6, widthBookmarks: [0.5, 1, 1.5, 2, 3] },
  marker: { width: 18, opacity: 0.45, nib: 0.55, nibAngle: -0.8 },
  pencil,
  softPencil: { ...pencil, grainTexture: 'paper-rough', width: 5 },
  hardPencil: { ...pencil, grainTexture: 'paper-fine', width: 1.6, tooth: 0.7 },
  watercolor: {
    renderTypeName: 'Wash',
    grainTexture: 'pigment',
    grainScale: 0.667,
    lockGrainPosition: true,
    edge: 0.55,
    tooth: 0.15,
    pools: 0.45,
    rough: 0.35,
    rim: 0.3,
    width: 30,
    maxWidth: 200,
    widthBookmarks: [12, 20, 30, 60, 120],
    opacity: 0.7,
    smoothness: 0.4,
    sizePressure: gentle,
    sizeSpeed: curve(1.05, 0.7, 0.6),
    opacityPressure: curve(0.35, 1.65),
    // Colour runs out of a brush that rests.
    opacitySpeed: curve(1.25, 0.6, 0.5),
  },
  airbrush,
  fill: { renderTypeName: 'Fill', width: 1, minWidth: 0.5, maxWidth: 20 },
  dotted: { renderTypeName: 'Stamps', minShapeSpacing: 2, maxShapeSpacing: 2, width: 4, sizePressure: gentle },
  hardMask: { isEraser: true, width: 24, maxWidth: 200, widthBookmarks: [8, 16, 24, 48, 96] },
  softMask: {
    isEraser: true,
    renderTypeName: 'Mist',
    shapeTextures: ['soft'],
    minShapeSpacing: 0.1,
    maxShapeSpacing: 0.1,
    flow: 0.25,
    width: 40,
    maxWidth: 300,
    widthBookmarks: [16, 24, 40, 80, 160],
  },
  tool: { renderTypeName: 'None' },
  slice: { renderTypeName: 'None', isSlice: true, width: 2 },

  airbrushDynamic: { ...airbrush, sizePressure: strong },
  felt: { width: 6, nib: 0.75, nibAngle: -0.8, sizePressure: gentle },
  ballpoint: { width: 1.6, sizePressure: gentle },
  gel: { width: 2.4 },
  brushPen: { width: 10, smoothness: 0.35, sizePressure: strong, sizeSpeed: hurried },

  /** Uncovers a pattern that lies on the canvas. */
  tile: { lockGrainPosition: true, width: 80, maxWidth: 400, widthBookmarks: [40, 80, 120, 200, 320] },

  /** A printed tone; at usual pressure ink covers as much of it as `flow` says. */
  screen: {
    renderTypeName: 'Screen',
    lockGrainPosition: true,
    rim: 0.3,
    width: 80,
    maxWidth: 400,
    widthBookmarks: [40, 80, 120, 200, 320],
    opacityPressure: curve(0.4, 1.6),
  },

  chalk: {
    ...pencil,
    grainTexture: 'chalk',
    flow: 0.42,
    tooth: 1.5,
    rim: 0.3,
    opacityPressure: curve(0.08, 2),
    width: 16,
    maxWidth: 120,
    widthBookmarks: [8, 12, 16, 32, 64],
    sizeTilt: curve(1, 1.5, 2),
  },

  /** Soft and waxy: it smears over the pits. */
  oil: {
    ...pencil,
    grainTexture: 'oil',
    flow: 0.66,
    tooth: 1.3,
    rim: 0.25,
    opacityPressure: curve(0.3, 1.5),
    width: 18,
    maxWidth: 120,
    widthBookmarks: [8, 12, 18, 32, 64],
    sizeTilt: curve(1, 1.5, 2),
  },
  /** Graphite without wood around it, laid on its side. */
  stick: {
    ...pencil,
    grainTexture: 'paper-rough',
    flow: 0.5,
    rim: 0.25,
    width: 14,
    maxWidth: 120,
    widthBookmarks: [8, 12, 18, 32, 64],
  },

  spray: {
    ...stamp,
    shapeTextures: ['spray-1', 'spray-2'],
    minShapeSpacing: 0.14,
    maxShapeSpacing: 0.22,
    sizeJitter: 0.3,
    flow: 0.6,
    width: 50,
    maxWidth: 300,
    widthBookmarks: [20, 35, 50, 100, 180],
    opacityPressure: curve(0.3, 1.7),
  },
  spatter: {
    ...stamp,
    shapeTextures: ['spatter-1', 'spatter-2', 'spatter-3'],
    minShapeSpacing: 0.5,
    maxShapeSpacing: 1.2,
    maxShapeScatter: 0.3,
    sizeJitter: 0.6,
    flow: 0.9,
    width: 60,
    maxWidth: 300,
    widthBookmarks: [20, 40, 60, 120, 200],
  },
  blot: {
    ...stamp,
    shapeTextures: ['sponge-1', 'sponge-2'],
    minShapeSpacing: 0.22,
    maxShapeSpacing: 0.34,
    sizeJitter: 0.25,
    flow: 0.55,
    width: 60,
    maxWidth: 300,
    widthBookmarks: [20, 40, 60, 120, 200],
    opacityPressure: curve(0.4, 1.6),
  },
  /** Bundles of pen lines that keep their two directions, as one shades by hand. */
  hatch: {
    renderTypeName: 'Stamps',
    shapeTextures: ['hatch-1', 'hatch-1-across'],
    count: 2,
    minShapeSpacing: 0.55,
    maxShapeSpacing: 0.75,
    minRotation: -50,
    maxRotation: -40,
    maxShapeScatter: 0.1,
    sizeJitter: 0.15,
    flow: 0.9,
    width: 50,
    maxWidth: 300,
    widthBookmarks: [25, 50, 75, 120, 200],
  },
};
