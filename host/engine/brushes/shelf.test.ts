/*
 * Checks the brush shelf against real packs: the asset folders stand in as the shipped brushes,
 * and the server's pack files are installed over them. Before each test the documents folder is
 * emptied and the shipped files are written anew, so no test sees another's installs. The tests
 * then compare the shelf with the manifest, reload it from disk, and feed it damaged packs that
 * must leave no trace.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { beforeEach, expect, test } from 'vitest';
import manifest from '#/lib/brushManifest.json';
import { BUNDLE, DOCUMENTS, listFiles, readFile, removeFile, writeFile } from '../../files.ts';
import { createBrushShelf } from './shelf.ts';

const SHIPPED = `${BUNDLE}brushes`;
const assets = new URL('../assets/brushes/', import.meta.url);
const offered = new URL('../../../server/files/brushpacks/', import.meta.url);
const airbrushes = manifest.families.find(({ name }) => name === 'Airbrushes')!;
/**
 * Each call reads the file into a fresh array, so `altered` may write into its copy without
 * spoiling the next test's pack.
 */
const packOf = (family: { pack: string | null }) => new Uint8Array(readFileSync(new URL(family.pack!, offered)));

beforeEach(() => {
  for (const uri of listFiles(DOCUMENTS)) removeFile(uri);
  for (const name of readdirSync(assets, { recursive: true, withFileTypes: true })) {
    if (!name.isFile()) continue;
    // The last folder becomes the family, so `.../Basics/x.png` lands in `brushes/Basics/x.png`.
    const family = name.parentPath.split('/').at(-1);
    writeFile(`${SHIPPED}/${family}/${name.name}`, readFileSync(`${name.parentPath}/${name.name}`));
  }
});

function loaded() {
  const shelf = createBrushShelf();
  shelf.load(SHIPPED);
  return shelf;
}

test('the shipped and the offered packs hold the brushes that the manifest names, family by family', () => {
  const shelf = loaded();
  expect(new Set(shelf.brushes.map(({ packName }) => packName))).toEqual(new Set(['Basics', 'Tools']));
  for (const family of manifest.families) if (family.pack) expect(shelf.install(packOf(family))).toBe(family.id);

  // Every family starts with an empty list: one whose brushes are missing then fails the
  // comparison instead of being skipped.
  const listed = new Map(manifest.families.map(({ id }) => [id, [] as object[]]));
  for (const { id, name, packId, packName } of shelf.brushes) listed.get(packId)!.push({ id, name, packName });
  for (const { id, name: packName, brushes } of manifest.families) {
    expect(listed.get(id)).toEqual(brushes.map((brush) => ({ id: brush.id, name: brush.name, packName })));
  }
});

test('an installed family is there again after a reload, with textures that image views can read', () => {
  let told = 0;
  const shelf = loaded();
  // Listening starts after `load`, which tells its listeners too; so the count holds the install
  // alone.
  shelf.onChange(() => told++);
  shelf.install(packOf(airbrushes));
  expect(told).toBe(1);

  // A second shelf shares no memory with the first, so the brush can only come from the files that
  // `install` wrote.
  const brush = loaded().get(airbrushes.brushes[0].id)!;
  expect(brush.packId).toBe(airbrushes.id);
  expect(readFile(`file://${brush.shapeTextures[0]}`)?.subarray(1, 4)).toEqual(new TextEncoder().encode('PNG'));
});

/** The pack with one text in it replaced by another of the same length, and the header's sum left right. */
function altered(from: string, to: string): Uint8Array {
  const pack = packOf(airbrushes);
  // The first match counts. Quotes in the searched text keep it off the bare file names in the
  // archive's headers.
  const at = Buffer.from(pack).indexOf(from);
  expect(at).toBeGreaterThan(0);
  expect(to).toHaveLength(from.length);
  pack.set(Buffer.from(to), at);
  return pack;
}

const pen = manifest.families[0].brushes.find(({ name }) => name === 'Pen')!;

// Packs are made inside each test, so a failed check in `altered` fails that case alone. "rusta"
// has the letters of "ustar", which keeps the header's sum.
test.each<[string, () => Uint8Array]>([
  ['nothing', () => new Uint8Array()],
  ['another kind of file', () => new Uint8Array(4096).fill(7)],
  ['a wrong magic', () => altered('ustar', 'rusta')],
  ['a pack cut in the middle', () => packOf(airbrushes).slice(0, 6000)],
  ['a pack without its end', () => packOf(airbrushes).slice(0, -1024)],
  ['text that is no JSON', () => altered('"brushes":[', '"brushes";[')],
  ['a number that is a text', () => altered('"width":48', '"width":""')],
  ['a number out of bounds', () => altered('"flow":0.13', '"flow":1130')],
  ['an unknown way to draw', () => altered('"Mist"', '"Most"')],
  ['a texture that is not there', () => altered('"firm.png"', '"fern.png"')],
  ["another family's brush", () => altered(airbrushes.brushes[0].id, pen.id)],
])('refuses %s and changes nothing', (_, pack) => {
  const shelf = loaded();
  const before = [...shelf.brushes];
  expect(shelf.install(pack())).toBe('');
  expect(shelf.brushes).toEqual(before);
  expect(listFiles(DOCUMENTS)).toEqual([]);
});
