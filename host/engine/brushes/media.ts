/** Dry and wet media, and printed tones: what each leaves on the paper. */
import type { MediumFor } from './film.ts';
import { GRAIN_SIZE } from './textures.ts';

/** Colour beyond this covers. */
const MOST = 8;
const TONES = 4096;
const tones = new Map<number, Float32Array>();

/**
 * How much of the paper colour covers, by its amount: what shows of the paper halves with each equal dose. `unrest` = how
 * unevenly the first of it lies within a pixel (its variance), which leaves more of the paper bare until its pits fill.
 */
function covering(unrest: number): Float32Array {
  const key = Math.round(unrest * 50);
  let table = tones.get(key);
  if (!table) {
    table = Float32Array.from({ length: TONES + 1 }, (_, i) => {
      const dose = (i * MOST) / TONES;
      const q = key / 50 / (1 + FILLING * dose) ** 2;
      return 1 - (q > 0 ? (1 + dose * q) ** (-1 / q) : Math.exp(-dose));
    });
    tones.set(key, table);
  }
  return table;
}

/** Colour fills the pits of the paper: after a dose of 1 / FILLING they are half as deep. */
const FILLING = 1;
/** Most of a sheet lies near its middle height; `RELIEF` = the variance of `relief` beside that of the heights. */
const relief = (height: number) => {
  const off = 2 * height - 1;
  return off * (0.5 + 0.5 * off * off);
};
const RELIEF = 0.66;

/**
 * Pencils, chalks: a light touch colours the paper's peaks, a firm one all of it. What lies there fills the pits, so with
 * pressure and each further pass the tone gets darker and its grain softer.
 */
export const dry: MediumFor = ({ tooth }, { fine, blur }) => {
  const cover = covering(4 * RELIEF * tooth * tooth * blur);
  const perDose = TONES / MOST;
  return (row, from, end, x, y) => {
    const heights = fine(x, y, from, end);
    for (let i = from; i < end; i++) {
      const dose = row[i] * (1 + (tooth * relief(heights[i])) / (1 + FILLING * row[i])) * perDose;
      row[i] = dose >= TONES ? 1 : dose > 0 ? cover[(dose + 0.5) | 0] : 0;
    }
  };
};

/** Canvas units over which colour gathers along a border. */
const SHORE = 1.1;
/** How much a further pass adds to a wash that is still wet. */
const AGAIN = 0.35;
/** What the lightest touch leaves of the colour. */
const LEAST = 0.55;

/**
 * Wet colour: it lies in pools and thins out between them, settles in the paper's pits, and dries in a dark line where a
 * pool ends. Each pass adds a little.
 */
export const wet: MediumFor = (brush, { fine, broad }, reach, scale) => {
  const { edge, tooth, pools, rough, bleed, rim } = brush;
  const cover = covering(0);
  const perDose = TONES / MOST;
  const body = -Math.log(Math.max(0.02, edge)) * perDose;
  /** A thin line has no border to tell from its middle. */
  const room = Math.min(1, (rim * reach) / 3);
  const line = 3 * edge * (1 - bleed) * room * perDose;
  const runs = Math.max(0, pools - 0.6);
  /** Pixels over which a pass fades in at its border. */
  const ramp = Math.max(1, rim * reach);
  const sharp = Math.max(1, (ramp / 1.3) ** (1 - bleed));
  const shore = ramp / Math.max(1, Math.min(SHORE * scale, ramp / 3));
  const ragged = Math.min(0.85, rough) * room;
  return (row, from, end, x, y) => {
    const heights = fine(x, y, from, end);
    const clouds = broad(x, y, from, end);
    for (let i = from; i < end; i++) {
      if (row[i] <= 0) {
        row[i] = 0;
        continue;
      }
      const cloud = clouds[i];
      const inside = row[i] - ragged * (0.75 * (1 - cloud) + 0.25 * heights[i]);
      if (inside <= 0) {
        row[i] = 0;
        continue;
      }
      // Where a pool ran back into drying colour it left a line of its own.
      const within = cloud + 0.14 * (heights[i] - 0.5) - 0.56;
      const back = runs > 0 && within > 0 ? (runs * (1 - cloud)) / (1 + within * within * 700) : 0;
      const gathers = Math.max(0, cloud - 0.35) * 1.7;
      const off = inside * shore;
      // A light touch leaves little colour, and so does the shallow water along a border.
      const layers = row[i] > 1 ? 1 + AGAIN * (row[i] - 1) : LEAST + (1 - LEAST) * row[i];
      const settled = 1 + 0.55 * pools * (2 * cloud - 1) + tooth * (1 - 2 * heights[i]);
      const dose = body * layers * Math.max(0.05, settled) + line * (gathers / (1 + off * off * off) + back);
      const border = inside * sharp;
      row[i] = cover[Math.min(TONES, dose | 0)] * Math.min(1, border);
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
