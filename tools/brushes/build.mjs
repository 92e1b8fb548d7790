/**
 * Writes everything that comes from the brush tables: the shipped packs, the packs and the manifest that the local server
 * offers, and the app's copy of the manifest. Run it after a change there: node tools/brushes/build.mjs
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { root } from '../prepare.mjs';
import { families } from './families.mjs';
import { looks } from './looks.mjs';
import { openPainter } from './paint.mjs';
import { patterns } from './patterns.mjs';
import { greyPng } from './png.mjs';
import { tar } from './tar.mjs';
import { textures } from './textures.mjs';

const VERSION = '98ee46ed5d';
/** A grain tile's width at scale 1, in canvas units. */
const GRAIN_SIZE = 128;
const shipped = `${root}host/engine/assets/brushes`;
const offered = `${root}server/files/brushpacks`;

function write(file, content) {
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, content);
}

const painter = await openPainter();

const drawn = new Map();
async function textureFile(name) {
  if (!drawn.has(name)) {
    const pattern = patterns[name];
    const picture = pattern ? { ...(await painter.pattern(pattern)), depth: 4 } : textures[name]();
    drawn.set(name, greyPng(picture));
  }
  return drawn.get(name);
}

/** A pack's files: the brushes and the textures they name. */
async function packFiles(family) {
  const named = new Set();
  const use = (name) => {
    if (!patterns[name] && !textures[name]) throw new Error(`No texture "${name}"`);
    named.add(name);
    return `${name}.png`;
  };
  const brushes = family.brushes.map(([id, name, look, own]) => {
    if (!looks[look]) throw new Error(`No look "${look}"`);
    const brush = { id: `brush_object_${id}`, name, ...looks[look], ...own };
    if (brush.shapeTextures) brush.shapeTextures = brush.shapeTextures.map(use);
    if (brush.grainTexture) {
      const cell = patterns[brush.grainTexture];
      if (cell) brush.grainScale = ((brush.grainScale ?? 1) * cell.w) / GRAIN_SIZE;
      brush.grainTexture = use(brush.grainTexture);
    }
    return brush;
  });
  const files = {};
  for (const name of named) files[`${name}.png`] = await textureFile(name);
  const pack = JSON.stringify({ id: family.id, name: family.name, order: family.order, brushes });
  return { 'pack.json': Buffer.from(pack), ...files };
}

rmSync(shipped, { recursive: true, force: true });
rmSync(offered, { recursive: true, force: true });
let total = 0;
for (const family of families) {
  const files = await packFiles(family);
  if (family.bytes === 0) {
    for (const [name, bytes] of Object.entries(files)) write(`${shipped}/${family.id}/${name}`, bytes);
  } else {
    const pack = tar(files);
    total += pack.length;
    write(`${offered}/${VERSION}/${family.id}.tar`, pack);
  }
}
console.log(`Offered packs: ${Math.round(total / 1024)} KB`);
await painter.close();
