/** The canvas's paper textures: seamless colour tiles, as light or dark as the background presets say. */
import { clamp, clouds, rise } from './noise.mjs';

const SIZE = 512;

/** Light falling from the upper left onto a height field. */
function relief(height, depth) {
  const step = 1.5 / SIZE;
  return (u, v) => (height(u + step, v) - height(u - step, v) + height(u, v + step) - height(u, v - step)) * depth;
}

/** Creases of a sheet that was balled up and smoothed again: straight for a while, then lost. */
function creases(seed) {
  const ways = [
    [1, 2],
    [3, 1],
    [2, -3],
    [4, -1],
    [1, -4],
    [5, 3],
    [-3, 5],
    [6, -4],
  ];
  const layers = ways.map(([a, b], i) => {
    const bend = clouds(seed + i, 4, 1);
    const force = clouds(seed + 50 + i, 4, 1);
    return (u, v) =>
      (Math.abs(Math.sin(Math.PI * (a * u + b * v + 0.5 * bend(u, v)))) * rise(0.35, 0.8, force(u, v))) /
      Math.hypot(a, b);
  });
  return (u, v) => layers.reduce((sum, layer) => sum + layer(u, v), 0);
}

const fine = clouds(201, 170, 2);
const broad = clouds(203, 5, 3);
const fibres = clouds(207, 150, 2, 4);
const rib = clouds(211, 8, 2);

const tooth = relief(clouds(213, 110, 2), 1);
const coarse = relief(clouds(217, 60, 3), 1);
const crumple = relief(creases(219), 1);

/** File name → colour of the sheet and how much lighter or darker it is at a place. */
const papers = {
  Crumpled: [[238, 236, 232], (u, v) => 1.3 * crumple(u, v) + 0.025 * (fine(u, v) - 0.5)],
  Lightweight: [[241, 240, 236], (u, v) => 0.03 * tooth(u, v) + 0.02 * (fibres(u, v) - 0.5)],
  Heavyweight: [[238, 234, 226], (u, v) => 0.11 * coarse(u, v) + 0.03 * (broad(u, v) - 0.5)],
  Rippled: [
    [238, 236, 232],
    (u, v) => 0.035 * Math.sin(2 * Math.PI * (22 * v + 0.9 * rib(u, v))) + 0.03 * (fine(u, v) - 0.5),
  ],
  Blueprint: [[24, 48, 90], (u, v) => 0.07 * (broad(u, v) - 0.5) + 0.05 * (fine(u, v) - 0.5)],
  BrownPaper: [
    [188, 161, 127],
    (u, v) => 0.07 * (fibres(u, v) - 0.5) + 0.05 * (broad(u, v) - 0.5) + 0.03 * tooth(u, v),
  ],
  DarkPrint: [[36, 38, 43], (u, v) => 0.05 * (fine(u, v) - 0.5) + 0.025 * (fibres(u, v) - 0.5)],
  TransparencyPattern: [[52, 55, 62], (u, v) => ((Math.floor(u * 32) + Math.floor(v * 32)) % 2 ? 0.05 : -0.02)],
};

/** File name → red, green, blue and alpha bytes. */
export const paperFiles = Object.entries(papers).map(([name, [color, shade]]) => ({
  file: `Background_${name}.avif`,
  size: SIZE,
  draw() {
    const bytes = new Uint8Array(SIZE * SIZE * 4);
    for (let i = 0; i < SIZE * SIZE; i++) {
      const light = shade(((i % SIZE) + 0.5) / SIZE, (Math.floor(i / SIZE) + 0.5) / SIZE);
      for (let k = 0; k < 3; k++) bytes[i * 4 + k] = Math.round(255 * clamp(color[k] / 255 + light));
      bytes[i * 4 + 3] = 255;
    }
    return bytes;
  },
}));
