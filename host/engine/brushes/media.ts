/** Dry and wet media: what each leaves on the paper. */
import type { Frac } from '#/native-package/engineTypes';
import type { MediumFor } from './film.ts';

const soft = (value: number) => (value <= 0 ? 0 : value >= 1 ? 1 : value * value * (3 - 2 * value));

/**
 * Pencils, chalks: the colour stays on the paper's peaks, and reaches the pits only under pressure. Towards the border the
 * touch lightens, so it breaks up there. Some dust settles everywhere, most where the relief is flat.
 */
export const dry: MediumFor = ({ tooth, flow }, { fine }, _, near) => {
  const blur = 0.7 - 0.42 * tooth;
  const dust = 0.45 * (1 - tooth);
  const cover = (force: number, height: Frac): Frac => {
    const full = Math.min(1, force);
    const grain = soft((force - tooth * (1 - height)) / blur) * (0.6 + 0.4 * full);
    return grain * (1 - dust * (1 - full)) + dust * full * (1 - full);
  };
  const even = near < 1 ? evened(cover) : null;
  return (row, x, y) => {
    const heights = fine(x, y, row.length);
    for (let i = 0; i < row.length; i++) {
      const force = row[i] * flow;
      row[i] = cover(force, heights[i]);
      if (!even) continue;
      const mean = even[Math.min(even.length - 1, Math.round(force * STEPS))];
      row[i] = mean + (row[i] - mean) * near;
    }
  };
};

/** Steps of force from nothing to full. */
const STEPS = 64;
const HEIGHTS = 16;

/** What all heights together look like from afar, by force: as dark as from near. */
function evened(cover: (force: number, height: Frac) => Frac): Float32Array {
  return Float32Array.from({ length: 2 * STEPS }, (_, step) => {
    let sum = 0;
    for (let i = 0; i < HEIGHTS; i++) sum += cover(step / STEPS, (i + 0.5) / HEIGHTS);
    return sum / HEIGHTS;
  });
}

/** Wet colour floats outwards and dries in a dark rim; the rest lies in clouds, and settles in the paper's pits. */
export const wet: MediumFor = ({ edge, tooth }, { fine, broad }, reach, near) => {
  const rim = 1 / Math.max(2, Math.min(reach * 0.16, 12));
  const ragged = Math.min(6, reach * 0.1);
  return (row, x, y) => {
    const heights = fine(x, y, row.length);
    const clouds = broad(x, y, row.length);
    for (let i = 0; i < row.length; i++) {
      const inside = row[i] * reach - ragged * (0.6 * clouds[i] + 0.25 * heights[i]);
      if (inside <= 0) {
        row[i] = 0;
        continue;
      }
      const off = inside * rim;
      const gathered = 1 / (1 + off * off * (1 + off));
      const body = (1 - edge) * (0.72 + 0.56 * clouds[i]) * (1 + tooth * near * (0.5 - heights[i]));
      row[i] = Math.min(1, inside * 0.7) * (body + (1 - body) * gathered * 0.85);
    }
  };
};
