/*
 * Follows pictures whose file is removed or that nothing names any more. The first test moves a
 * picture's bytes from its file into the rows; the second sets up files, drawings, lists and rows,
 * runs the clean-up once and compares what is left.
 */
import { expect, test } from 'vitest';
import { CACHE, DOCUMENTS, isFile, removeFile, writeFile } from '../../files.ts';
import { createEngine } from '../createEngine.ts';
import { pictures, takeOverPictures } from './keptPictures.ts';
import { rows } from './rows.ts';
import { freeUnnamedPictures } from './unnamedPictures.ts';

/** Only the first bytes of a picture matter here. */
const png = Uint8Array.from([
  0x89,
  0x50,
  0x4e,
  0x47,
  ...new Array(15).fill(0),
  9,
  0,
  0,
  0,
  9,
  ...new Array(20).fill(0),
]);
const media = (name: string) => `${DOCUMENTS}media/${name}`;
const pathOf = (uri: string) => uri.replace('file://', '');

test('a picture is kept once, and outlives the file that held it', async () => {
  writeFile(media('once.png'), png);
  const engine = createEngine();
  const src = pathOf(media('once.png'));
  expect(engine.addImageFromFile!(src, 0, 0, 1)).toBeGreaterThan(0);
  const copies = async () => [...(await rows.read([], ['picture:'])).keys()];
  // The file lies in the app's documents, so only its name is noted and no bytes are copied.
  expect(await copies()).toEqual([]);
  // The gallery lets go of it; it may still come back by an undo.
  await takeOverPictures(media('once.png'));
  // The bytes are copied from the file, so taking over has to come before the removal.
  removeFile(media('once.png'));
  expect(await copies()).toEqual([`picture:${src}`]);
  expect(await pictures.read(src)).toEqual(png);
});

test('at the start what nothing names goes, and all else stays', async () => {
  const named = ['saved.png', 'text.png', 'trash.png', 'gallery.png', 'everywhere.png'].map(media);
  const unnamed = [media('old.png'), media('gone.png'), `${CACHE}picked/1/photo.png`];
  // Nothing names these two either, but they lie outside the media and picked folders.
  const others = [`${DOCUMENTS}vyn_boot_prefs.json`, `${CACHE}thumb.png`];
  for (const uri of [...named, ...unnamed, ...others]) writeFile(uri, png);

  const engine = createEngine();
  engine.addImageFromFile!(pathOf(media('saved.png')), 0, 0, 1);
  engine.peerImageApply!('https://a/b.png', 0, 0, 1, 1, 0, 1);
  engine.saveDocumentToKv!('drawing:saved');
  const itemsPayloadJson = JSON.stringify([
    { kind: 'image', src: pathOf(media('text.png')) },
    { kind: 'image', src: 'kv://blob' },
  ]);
  engine.kvSet!('drawing:text', JSON.stringify({ itemsPayloadJson }));
  engine.kvSet!('store:drawings', JSON.stringify({ list: [{ id: 'saved' }, { id: 'binned', deletedAt: 5 }] }));
  // An entry protects its file while its drawing is in the list, even one marked as deleted, or
  // when it names no drawing. The last entry's drawing is missing from the list, so gone.png goes.
  const gallery = [
    { uri: media('gallery.png'), drawingId: 'saved' },
    { uri: media('trash.png'), drawingId: 'binned' },
    { uri: media('everywhere.png'), drawingId: '' },
    { uri: media('gone.png'), drawingId: 'deleted for good' },
  ];
  engine.kvSet!('store:media', JSON.stringify({ media: gallery, docs: [] }));
  for (const key of ['blob', 'old blob']) engine.kvPutBlobBase64!(key, 'AAAA');
  for (const src of ['https://a/b.png', 'https://a/old.png']) pictures.keep(src, png);

  await freeUnnamedPictures();
  expect([...named, ...others].filter((uri) => !isFile(uri))).toEqual([]);
  expect(unnamed.filter(isFile)).toEqual([]);
  const left = (await rows.names()).filter((name) => /^(picture|blob|shown):/.test(name));
  // The blob is named only inside the drawing kept as text, the web picture only in the saved one;
  // their old counterparts are named nowhere.
  expect(left.sort()).toEqual(['blob:blob', 'picture:https://a/b.png', `shown:${pathOf(media('saved.png'))}`]);
});
