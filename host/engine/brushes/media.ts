/** Dry and wet media, and printed tones: what each leaves on the paper. */
import type { Frac } from '#/native-package/engineTypes';
import type { MediumFor } from './film.ts';
import { GRAIN_SIZE } from './textures.ts';

/** Pixels per unit at which the paper shows all its relief; from farther away it evens out. */
const FULL_VIEW = 3;
const nearness = (scale: number): Frac => Math.min(1, Math.sqrt(scale / FULL_VIEW));

const soft = (value: number) => (value <= 0 ? 0 : value >= 1 ? 1 : value * value * (3 - 2 * value));

/** Steps of force from nothing to full, up to twice that. */
const STEPS = 128;
const HEIGHTS = 16;

/**
 * Pencils, chalks: the colour stays on the paper's peaks, and reaches the pits only under pressure. Towards the border the
 * touch lightens, so it breaks up there. Some dust settles everywhere, most where the relief is flat.
 */
export const dry: MediumFor = ({ tooth, flow }, { fine }, _, scale) => {
  const near = nearness(scale);
  const sharp = 1 / (0.7 - 0.42 * tooth);
  const dust = 0.45 * (1 - tooth);
  /** By force: how much colour the peaks take, and how much lies everywhere. */
  const grain = new Float32Array(2 * STEPS + 1);
  const ground = new Float32Array(2 * STEPS + 1);
  for (let step = 0; step < grain.length; step++) {
    const force = step / STEPS;
    const full = Math.min(1, force);
    grain[step] = (0.6 + 0.4 * full) * (1 - dust * (1 - full));
    ground[step] = dust * full * (1 - full);
    if (near === 1) continue;
    // What all heights together look like from afar: as dark as from near.
    let mean = 0;
    for (let i = 0; i < HEIGHTS; i++) mean += soft((force - (tooth * (i + 0.5)) / HEIGHTS) * sharp) / HEIGHTS;
    ground[step] += grain[step] * mean * (1 - near);
    grain[step] *= near;
  }
  return (row, from, end, x, y) => {
    const heights = fine(x, y, from, end);
    for (let i = from; i < end; i++) {
      const force = row[i] * flow;
      if (force <= 0) {
        row[i] = 0;
        continue;
      }
      const step = Math.min(2 * STEPS, (force * STEPS + 0.5) | 0);
      const above = (force - tooth * (1 - heights[i])) * sharp;
      const peak = above <= 0 ? 0 : above >= 1 ? 1 : above * above * (3 - 2 * above);
      row[i] = peak * grain[step] + ground[step];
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
