/** Dry and wet media, and printed tones: what each leaves on the paper. */
import type { Frac } from '#/native-package/engineTypes';
import type { MediumFor } from './film.ts';
import { GRAIN_SIZE } from './textures.ts';

/** Pixels per unit at which the paper shows all its relief; from farther away it evens out. */
const FULL_VIEW = 3;
const nearness = (scale: number): Frac => Math.min(1, Math.sqrt(scale / FULL_VIEW));

/** Colour beyond this covers. */
const MOST = 8;
const TONES = 4096;
const tones = new Map<number, Float32Array>();

/**
 * How much of the paper colour covers, by its amount: what shows of the paper halves with each equal dose. `unrest` = how
 * unevenly the doses lie within a pixel (their variance), which leaves more of it bare.
 */
function covering(unrest: number): Float32Array {
  const key = Math.round(unrest * 50);
  let table = tones.get(key);
  if (!table) {
    const q = key / 50;
    table = Float32Array.from({ length: TONES + 1 }, (_, i) => {
      const dose = (i * MOST) / TONES;
      return 1 - (q > 0 ? (1 + dose * q) ** (-1 / q) : Math.exp(-dose));
    });
    tones.set(key, table);
  }
  return table;
}

/**
 * Pencils, chalks: most colour stays on the paper's peaks, some reaches the pits. Pressure and each further pass darken the
 * tone, until the peaks are full and the pits fill up.
 */
export const dry: MediumFor = ({ tooth }, { fine, blur }) => {
  const cover = covering(4 * tooth * tooth * blur);
  const perDose = TONES / MOST;
  return (row, from, end, x, y) => {
    const heights = fine(x, y, from, end);
    for (let i = from; i < end; i++) {
      const dose = row[i] * perDose * (1 - tooth + 2 * tooth * heights[i]);
      row[i] = dose >= TONES ? 1 : dose > 0 ? cover[(dose + 0.5) | 0] : 0;
    }
  };
};

/** Wet colour floats outwards and dries in a dark rim; the rest lies in clouds, and settles in the paper's pits. */
export const wet: MediumFor = ({ edge, tooth }, { fine, broad }, reach, scale) => {
  const rim = 1 / Math.max(2, Math.min(reach * 0.16, 12));
  const ragged = Math.min(6, reach * 0.1);
  const relief = tooth * nearness(scale);
  return (row, from, end, x, y) => {
    const heights = fine(x, y, from, end);
    const clouds = broad(x, y, from, end);
    for (let i = from; i < end; i++) {
      const inside = row[i] * reach - ragged * (0.6 * clouds[i] + 0.25 * heights[i]);
      if (inside <= 0) {
        row[i] = 0;
        continue;
      }
      const off = inside * rim;
      const gathered = 0.85 / (1 + off * off * (1 + off));
      const body = (1 - edge) * (0.72 + 0.56 * clouds[i]) * (1 + relief * (0.5 - heights[i]));
      const wash = body + (1 - body) * gathered;
      row[i] = inside * 0.7 < 1 ? inside * 0.7 * wash : wash;
    }
  };
};

/**
 * Printed tones: dots or lines that grow with the touch until they meet. The grain is one cell of them, whose heights are
 * equally frequent: so the part of it that a touch reaches is the tone.
 */
export const screen: MediumFor = ({ flow, grainScale }, { fine }, _, scale) => {
  const cell = GRAIN_SIZE * grainScale * scale;
  const sharp = cell / 2.5;
  // Cells too small to be seen are one even tone.
  const near = Math.max(0, Math.min(1, cell / 4 - 0.5));
  return (row, from, end, x, y) => {
    const heights = fine(x, y, from, end);
    for (let i = from; i < end; i++) {
      const tone = Math.min(1, row[i] * flow);
      if (tone <= 0) {
        row[i] = 0;
        continue;
      }
      // Soft borders, but neither a trace of ink in white nor of white in ink.
      const border = Math.min(0.5, tone * sharp) + Math.max(0, 0.5 - (1 - tone) * sharp);
      const ink = Math.max(0, Math.min(1, (heights[i] - 1 + tone) * sharp + border));
      row[i] = tone + (ink - tone) * near;
    }
  };
};
