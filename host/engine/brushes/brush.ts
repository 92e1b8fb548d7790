import type { BrushRecord, Cu, Frac, Rad } from '#/native-package/engineTypes';

/**
 * How a brush lays its ink. There is no code per brush, only these:
 *
 *   Stroke  an outline that follows pressure, speed, tilt and the nib; flat colour or a pattern that lies on the canvas
 *   Pencil  a dry line that stays on the peaks of the paper (pencils, chalks, charcoal)
 *   Stamps  touches along the path that build up: pictures with scatter and rotation (sprays, spatter), or the nib's
 *           own mark
 *   Wash    wet colour that gathers at its border
 *   Screen  a printed tone of dots or lines that grow with pressure
 *   Mist    colour that settles softly around the path, and the longer the denser (airbrushes)
 *   Fill    the area that the path encloses
 *   None    no ink: a tool
 */
export type RenderType = 'Stroke' | 'Pencil' | 'Stamps' | 'Wash' | 'Screen' | 'Mist' | 'Fill' | 'None';

/** One brush as packs hold it: what the engine lists, and the settings that a fresh selection starts with. */
export interface Brush extends BrushRecord {
  renderTypeName: RenderType;
  width: Cu;
  opacity: Frac;
  smoothness: Frac;
  /** Opacity of one dab or stamp; they build up. */
  flow: Frac;
  /** Stamps set at each step. */
  count: number;
  /** Each stamp is smaller by up to this part. */
  sizeJitter: Frac;
  /** How much of a wash's colour gathers at its edge. */
  edge: Frac;
  /** How softly a wash ends: 0 = where it dried, 1 = it ran into wet paper. */
  bleed: Frac;
  /** How unevenly a wash dries: it gathers in pools, and is thin elsewhere. */
  pools: Frac;
  /** How ragged a wash's border is; a hurried brush leaves the paper bare within it too. */
  rough: Frac;
  /** How deep the paper's relief is to a dry or wet medium; 0 = smooth, above 1 a light touch leaves its pits bare. */
  tooth: number;
  /** The part of the half width over which the touch of a dry medium lightens towards its border. */
  rim: Frac;
  /** So many motifs stand along each side of the grain, in squares of their own, and show whole or not at all. */
  motifs: number;
  /** Thickness of a flat nib as part of its width; 1 = round. */
  nib: Frac;
  nibAngle: Rad;
}

/** Speeds run from 0 to this, in canvas units per millisecond. */
export const TOP_SPEED = 10;
export const CURVE_SIZE = 25;
const flat: number[] = new Array(CURVE_SIZE).fill(1);

/** What a record that leaves something out means. */
export const plainBrush: Brush = {
  id: '',
  name: '',
  packName: '',
  packId: '',
  minWidth: 0.5,
  maxWidth: 100,
  widthBookmarks: [2, 4, 8, 16, 32],
  renderTypeName: 'Stroke',
  isEraser: false,
  isSlice: false,
  minShapeSpacing: 0.1,
  maxShapeSpacing: 0.1,
  minShapeScatter: 0,
  maxShapeScatter: 0,
  minRotation: 0,
  maxRotation: 0,
  rotateAlongPath: false,
  forcedMinSpeed: 0,
  forcedMaxSpeed: TOP_SPEED,
  forcedMinPressure: 0,
  forcedMaxPressure: 1,
  forcedMinTilt: 0,
  forcedMaxTilt: 90,
  shapeTextures: [],
  grainScale: 1,
  grainRotation: 0,
  lockGrainPosition: false,
  filterShape: false,
  sizePressure: flat,
  sizeSpeed: flat,
  sizeTilt: flat,
  opacityPressure: flat,
  opacitySpeed: flat,
  opacityTilt: flat,
  spacingPressure: flat,
  spacingSpeed: flat,
  spacingTilt: flat,
  width: 4,
  opacity: 1,
  smoothness: 0.25,
  flow: 1,
  count: 1,
  sizeJitter: 0,
  edge: 0,
  bleed: 0,
  pools: 0.5,
  rough: 0.3,
  tooth: 0,
  rim: 1,
  motifs: 0,
  nib: 1,
  nibAngle: 0,
};

/** How far the ink around a point of the path may reach, in half widths: a stamp's corners, and what scatters. */
export function roomOf(brush: Brush): number {
  return 1.5 + 2 * Math.max(brush.minShapeScatter, brush.maxShapeScatter);
}
