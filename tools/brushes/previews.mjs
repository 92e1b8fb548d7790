/**
 * Writes the pictures that the dock shows for brushes of families that are not on the phone yet, drawn by the engine's own
 * brushes. `build.mjs` runs it; after a change of how brushes lay their ink it can run alone.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { root } from '../prepare.mjs';
import { openStudio } from './studio.mjs';

const offered = `${root}server/files/brushpacks/`;

/** Runs in the page: the picture of each of a pack's brushes, and one of the family, as Base64. */
async function drawPack({ pack, id }) {
  const load = (path) => import(path);
  const [{ createBrushShelf, createInker }, { drawBrush, drawFamily }] = await Promise.all([
    load('/host/engine/brushes/index.ts'),
    load('/host/engine/export/brushPreview.ts'),
  ]);
  const shelf = createBrushShelf();
  const inker = createInker(shelf);
  shelf.install(Uint8Array.from(atob(pack), (char) => char.charCodeAt(0)));
  const brushes = shelf.brushes.filter(({ packId }) => packId === id);
  const webp = (canvas) => canvas.toDataURL('image/webp', 0.8).split(',')[1];
  return [['', webp(drawFamily(inker, brushes))], ...brushes.map((brush) => [brush.id, webp(drawBrush(inker, brush))])];
}

export async function writePreviews() {
  const { previews, previewExt, families } = JSON.parse(readFileSync(`${offered}manifest.json`, 'utf8'));
  const { page, close } = await openStudio();

  rmSync(offered + previews, { recursive: true, force: true });
  mkdirSync(offered + previews, { recursive: true });
  for (const { id, name, pack } of families) {
    if (!pack) continue;
    const pictures = await page.evaluate(drawPack, { id, pack: readFileSync(offered + pack, 'base64') });
    for (const [brush, picture] of pictures) {
      writeFileSync(`${offered}${previews}/${brush || name}.${previewExt}`, Buffer.from(picture, 'base64'));
    }
  }
  await close();
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await writePreviews();
