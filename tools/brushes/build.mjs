/**
 * Writes everything that comes from the brush tables: the shipped packs, the packs and the manifest that the local server
 * offers, and the app's copy of the manifest. Run it after a change there: node tools/brushes/build.mjs
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { root, runTool } from '../prepare.mjs';
import { families } from './families.mjs';
import { looks } from './looks.mjs';
import { namesOf } from './names.mjs';
import { openPainter } from './paint.mjs';
import { paperFiles } from './papers.mjs';
import { patterns } from './patterns.mjs';
import { greyPng } from './png.mjs';
import { writePreviews } from './previews.mjs';
import { tar } from './tar.mjs';
import { textures } from './textures.mjs';

const VERSION = '98ee46ed5d';
/** A grain tile's width at scale 1, in canvas units. */
const GRAIN_SIZE = 128;
const shipped = `${root}host/engine/assets/brushes`;
const papers = `${root}host/engine/assets/textures`;
const offered = `${root}server/files/brushpacks`;
const appManifest = `${root}app/frontend/lib/brushManifest.json`;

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
      if (cell?.cells) brush.motifs = cell.cells;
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
const sizes = new Map();
for (const family of families) {
  const files = await packFiles(family);
  if (family.bytes === 0) {
    for (const [name, bytes] of Object.entries(files)) write(`${shipped}/${family.id}/${name}`, bytes);
  } else {
    const pack = tar(files);
    sizes.set(family.id, pack.length);
    write(`${offered}/${VERSION}/${family.id}.tar`, pack);
  }
}

function manifest(bytesOf) {
  return {
    version: VERSION,
    previews: `${VERSION}/previews`,
    previewExt: 'webp',
    mathFonts: { pack: `${VERSION}/mathfonts.tar`, bytes: 1426432, dirs: ['greek', 'cyrillic'] },
    families: families.map((family) => ({
      id: family.id,
      name: family.name,
      names: namesOf(family.name, family.languages),
      order: family.order,
      bundled: family.bytes === 0,
      pack: family.bytes ? `${VERSION}/${family.id}.tar` : null,
      bytes: bytesOf(family),
      brushes: family.brushes.map(([id, name], i) => ({
        id: `brush_object_${id}`,
        name,
        names: namesOf(name, family.languages),
        order: Math.max(0, (family.start ?? 0) + i * (family.step ?? 1)),
      })),
    })),
  };
}
write(`${offered}/manifest.json`, JSON.stringify(manifest((family) => sizes.get(family.id) ?? 0)));
// The app tells the published sizes, whatever the local packs weigh.
write(appManifest, `${JSON.stringify(manifest((family) => family.bytes))}\n`);

// The browser goes by the content, which is WebP: it has no encoder for what the names say.
for (const { file, size, draw } of paperFiles) write(`${papers}/${file}`, await painter.webp(size, draw(), 0.85));
await painter.close();
await writePreviews();

// As the check wants them, and readable in a comparison.
runTool('@biomejs/biome/bin/biome', ['format', '--write', shipped, `${offered}/manifest.json`, appManifest]);
