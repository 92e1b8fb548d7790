/*
 * Runs the file module against the store of ../files, with a save step that does nothing unless a
 * test passes its own. The tests share that store and nothing clears it between them, so each
 * works with names of its own.
 */
import { expect, test } from 'vitest';
import { CACHE, DOCUMENTS, readFile, writeFile } from '../files';
import { createFsModule } from './fs';

const fs = createFsModule(async () => {});
const text = (uri: string) => fs.read(uri, false);

test('keeps texts and bytes, under every form of an address', async () => {
  // A percent sign before a space is no valid escape, so decoding this name as part of a URL would
  // throw. The leading byte order mark must survive the reading too.
  await fs.write(`${DOCUMENTS}100% täglich.txt`, '\uFEFFGrüße', false);
  expect(await text('/vyn/documents/x/../100% täglich.txt')).toBe('\uFEFFGrüße');
  expect(await text(`file://${DOCUMENTS}100% täglich.txt`)).toBe('\uFEFFGrüße');
  expect(await text(await fs.contentUri(`${DOCUMENTS}100% täglich.txt`))).toBe('\uFEFFGrüße');

  // Every byte value occurs, and 100,000 leaves a remainder of 1 when divided by 3, so the base64
  // text ends in padding.
  const bytes = Buffer.from(Uint8Array.from({ length: 100_000 }, (_, index) => index % 256));
  await fs.write(`${CACHE}a/b.bin`, bytes.toString('base64'), true);
  expect(bytes.equals(readFile(`${CACHE}a/b.bin`)!)).toBe(true);
  expect(await fs.read(`${CACHE}a/b.bin`, true)).toBe(bytes.toString('base64'));
});

test('files written in the same moment are stored together', async () => {
  const names = ['one', 'two', 'three'].map((name) => `${CACHE}${name}`);
  const thereWhenStored: number[] = [];
  const phone = createFsModule(async () => {
    // Counts the files already there when saving begins. The first save must see all three, since
    // each write stores its bytes before it gives up its turn.
    thereWhenStored.push(names.filter(readFile).length);
  });
  await Promise.all(names.map((name) => phone.write(name, 'x', false)));
  expect(thereWhenStored[0]).toBe(3);
});

test('folders are there when made or filled, and go with their contents', async () => {
  const missing = { exists: false, isDirectory: false, size: 0 };
  await fs.mkdir(`${CACHE}made/deep`);
  await fs.write(`${CACHE}made/file`, 'abc', false);
  // The name merely begins like the folder's, so removing the folder by a bare prefix would take
  // it along.
  await fs.write(`${CACHE}made up`, '', false);
  expect(await fs.info(`${CACHE}made`)).toEqual({ exists: true, isDirectory: true, size: 0 });
  expect(await fs.info(`${CACHE}made/file`)).toEqual({ exists: true, isDirectory: false, size: 3 });
  await fs.remove(`${CACHE}made/`);
  expect(await fs.info(`${CACHE}made/deep`)).toEqual(missing);
  expect(await fs.info(`${CACHE}made/file`)).toEqual(missing);
  expect((await fs.info(`${CACHE}made up`)).exists).toBe(true);
  await fs.remove(`${CACHE}made`); // already gone: no failure
});

test('a missing file is told by its code, and does not harm the target of a copy', async () => {
  await fs.write(`${CACHE}old`, 'old', false);
  // The source is read before the target is touched, so the old text stays.
  await expect(fs.copy(`${CACHE}none`, `${CACHE}old`)).rejects.toMatchObject({ code: 'vynfs_read' });
  expect(await text(`${CACHE}old`)).toBe('old');
});

test('changes nothing outside the two folders', async () => {
  const shipped = 'file:///vyn/bundle/pack';
  writeFile(shipped, new Uint8Array([1]));
  await fs.write(`${CACHE}mine`, 'x', false);
  const refused = { code: 'vynfs_write' };
  // Besides foreign places, reached directly or by climbing out, the list holds the documents
  // folder itself and an address that resolves to the cache folder itself. Neither may be
  // overwritten or removed as a whole.
  for (const outside of [shipped, `${CACHE}../bundle/pack`, `${DOCUMENTS}../../etc/x`, DOCUMENTS, `${CACHE}sub/..`]) {
    await expect(fs.write(outside, 'x', false), outside).rejects.toMatchObject(refused);
    await expect(fs.copy(`${CACHE}mine`, outside), outside).rejects.toMatchObject(refused);
    await expect(fs.remove(outside), outside).rejects.toMatchObject(refused);
    // The source holds no picture, yet the refusal comes first because the target is checked
    // before any conversion.
    await expect(fs.transcodeImage(`${CACHE}mine`, outside, 'png', 80, 0), outside).rejects.toMatchObject(refused);
  }
  await expect(fs.mkdir('file:///vyn/other')).rejects.toMatchObject(refused);
  expect(readFile(shipped)).toEqual(new Uint8Array([1]));
});
