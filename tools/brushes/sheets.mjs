/**
 * Draws contact sheets of all brushes as a phone shows them, with 3 pixels per point: light and heavy pressure, and a
 * scribble over its own ink. Look at them after a change of how brushes lay their ink:
 * node tools/brushes/sheets.mjs <folder> [part of a family's or brush's name]
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { root } from '../prepare.mjs';
import { families } from './families.mjs';
import { openStudio } from './studio.mjs';

const [folder, wanted = ''] = process.argv.slice(2);
if (!folder) throw new Error('Which folder shall the sheets go to?');

const offered = `${root}server/files/brushpacks/`;
const packs = new Map(
  JSON.parse(readFileSync(`${offered}manifest.json`, 'utf8')).families.map(({ id, pack }) => [id, pack]),
);

/** The files of a family: one archive, or those that are shipped unpacked. */
function filesOf(id) {
  const pack = packs.get(id);
  if (pack) return { pack: readFileSync(offered + pack, 'base64') };
  const home = `${root}host/engine/assets/brushes/${id}/`;
  return { files: readdirSync(home).map((name) => [name, readFileSync(home + name, 'base64')]) };
}

/** Runs in the page: one sheet with a row for each brush of a family, two rows side by side. */
async function drawSheet({ id, pack, files = [], ids }) {
  const load = (path) => import(path);
  const [{ createBrushShelf, createInker }, { writeFile, BUNDLE }] = await Promise.all([
    load('/host/engine/brushes/index.ts'),
    load('/host/files.ts'),
  ]);
  const bytesOf = (text) => Uint8Array.from(atob(text), (char) => char.charCodeAt(0));
  const shelf = createBrushShelf();
  for (const [name, text] of files) writeFile(`${BUNDLE}brushes/${id}/${name}`, bytesOf(text));
  if (pack) shelf.install(bytesOf(pack));
  else shelf.load(`${BUNDLE}brushes`);
  const inker = createInker(shelf);

  const RATIO = 3;
  const [wide, high] = [300, 96];
  const brushes = shelf.brushes.filter((brush) => ids.includes(brush.id) && brush.renderTypeName !== 'None');
  if (brushes.length === 0) return null;
  const canvas = document.createElement('canvas');
  canvas.width = 2 * wide * RATIO;
  canvas.height = Math.ceil(brushes.length / 2) * high * RATIO;
  const context = canvas.getContext('2d');
  context.fillStyle = '#fdfcf9';
  context.fillRect(0, 0, canvas.width, canvas.height);

  const path = (count, at) => {
    const points = new Float64Array(count * 6).fill(Number.NaN);
    for (let i = 0; i < count; i++) points.set(at(i / (count - 1)), i * 6);
    return points;
  };
  const wave = (x, y, pressure) => path(40, (t) => [x + 92 * t, y + 9 * Math.sin(6 * t), pressure]);
  const scribble = (x, y) => path(110, (t) => [x + 62 * t, y + 24 * Math.sin(30 * t), 0.5]);

  brushes.forEach((brush, i) => {
    const [x, y] = [(i % 2) * wide, Math.floor(i / 2) * high];
    context.setTransform(RATIO, 0, 0, RATIO, x * RATIO, y * RATIO);
    context.save();
    context.beginPath();
    context.rect(0, 0, wide, high);
    context.clip();
    if (brush.isEraser) {
      context.fillStyle = '#56789a';
      context.fillRect(0, 14, wide, high - 14);
    }
    const { opacity, smoothness } = brush;
    const draw = (points, width, seed) => {
      const state = { brushId: brush.id, width, opacity, smoothness, color: [0.13, 0.2, 0.42], seed };
      inker.paint(context, { brushId: brush.id, state, points }, RATIO);
    };
    // Patterns and the like need room to show.
    const isBroad = brush.width > 70;
    const width = Math.min(brush.width, isBroad ? 64 : 30);
    if (isBroad) {
      draw(
        path(40, (t) => [44 + 150 * t, 54 + 6 * Math.sin(6 * t), 0.1 + 0.9 * t]),
        width,
        1,
      );
    } else {
      draw(wave(22, 34, 0.2), width, 1);
      draw(wave(22, 72, 0.9), width, 2);
      draw(scribble(150, 54), Math.min(width, 14), 3);
    }
    draw(
      path(14, (t) => [238 + 42 * t, 78 - 44 * t * t, 0.2 + 0.7 * t]),
      Math.min(width, 30),
      4,
    );
    context.restore();
    context.fillStyle = '#a33';
    context.font = '8px sans-serif';
    context.fillText(`${brush.name}  ${width}`, 4, 9);
  });
  return canvas.toDataURL('image/png').split(',')[1];
}

mkdirSync(folder, { recursive: true });
const { page, close } = await openStudio();
for (const { id, name, brushes } of families) {
  const ids = brushes
    .filter((brush) => `${name} ${brush[1]}`.toLowerCase().includes(wanted.toLowerCase()))
    .map(([uuid]) => `brush_object_${uuid}`);
  const sheet = ids.length > 0 && (await page.evaluate(drawSheet, { id, ids, ...filesOf(id) }));
  if (sheet) writeFileSync(`${folder}/${name}.png`, Buffer.from(sheet, 'base64'));
}
await close();
