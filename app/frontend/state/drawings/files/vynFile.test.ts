/*
 * Sends drawings out with `exportVynFile` or `buildVynFile` and takes them in with
 * `importVynFile`, on the host's engine and file module. Each test starts with a fresh engine and
 * a new active drawing, but nothing empties the store or the files in between, so the tests
 * compare with a state taken beforehand. `receive` writes a file by hand and imports it, and
 * `open` puts what was stored onto a second engine, so that a result comes from storage and not
 * from the canvas that drew it.
 */
import { NativeModules } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#/components/ui/toast/toast';
import { base64ToBytes, bytesToBase64 } from '#/lib/base64';
import { applyDrawingDocument } from '#/lib/drawingDocument/apply';
import { captureDrawingDocument } from '#/lib/drawingDocument/capture';
import { parseDrawingPayload } from '#/lib/drawingDocument/document';
import { addImage, addStroke, comparable, drawSomeOfEverything } from '#/lib/drawingDocument/testDrawing';
import { packVynFile } from '#/lib/vynFile/container';
import { attachVynStoreKv, type DocumentItem, type VynEngine } from '#/native-package';
import { createDrawingMeta, drawingStore, findDrawing } from '#/state/drawingStore';
import { loadDrawing } from '#/state/drawings/activeDrawing';
import { createEngine } from '../../../../../host/engine/createEngine';
import { CACHE, DOCUMENTS, listFiles, readFile, writeFile } from '../../../../../host/files';
import { createFsModule } from '../../../../../host/modules/fs';
import { buildVynFile } from './build';
import { documentFileName, exportVynFile } from './export';
import { importVynFile } from './import';
import { backfillVynSizes } from './sizes';

const GIF = 'R0lGODlhAQABAAAAACwAAAAAAQABAAA=';
const GIF_FILE = `${DOCUMENTS}media/picture.gif`;
const RECEIVED = `${CACHE}received.vyn`;

NativeModules.VynFs = createFsModule(async () => {});
/**
 * The spy outlives a single test; its calls are cleared before each, so that the counts below
 * start at zero.
 */
const refused = vi.spyOn(toast, 'error').mockReturnValue('');

let engine: VynEngine;

beforeEach(async () => {
  engine = createEngine();
  attachVynStoreKv(engine);
  // The list has to be read first: reading it later could replace the drawing made on the next
  // line.
  await drawingStore.whenHydrated();
  drawingStore.set('activeId', createDrawingMeta('Math: Ch. 3/4').id);
  writeFile(GIF_FILE, base64ToBytes(GIF));
  refused.mockClear();
});

const active = () => findDrawing(drawingStore.get('activeId'))!;
/**
 * Skips the 16 bytes of the header. The rest must be plain JSON, so a packed body would make this
 * throw.
 */
const bodyOf = (file: Uint8Array) => JSON.parse(new TextDecoder().decode(file.slice(16)));

/** A file with the given body, as another device could have written it. */
function receive(body: unknown, flags = 1) {
  // A string goes in as it is, which allows broken JSON. Anything else is serialized, and that
  // drops keys that are undefined: `meta: undefined` gives a file without `meta`.
  const text = new TextEncoder().encode(typeof body === 'string' ? body : JSON.stringify(body));
  // Eight letters, four bytes that start with 1, and four that start with the flags make the 16
  // bytes that `bodyOf` skips.
  const header = [...new TextEncoder().encode('VYNDRAW1'), 1, 0, 0, 0, flags, 0, 0, 0];
  writeFile(RECEIVED, new Uint8Array([...header, ...text]));
  return importVynFile(engine, RECEIVED);
}

async function open(id: string) {
  const document = parseDrawingPayload((await engine.kvGet!(`drawing:${id}`))!)!;
  const next = createEngine();
  const { itemsMissing } = applyDrawingDocument(next, document);
  return { document, itemsMissing, shown: captureDrawingDocument(next) };
}

/**
 * Keeps the order of the items, so the tests can tell the pictures apart by position.
 */
const sourcesOf = ({ itemsPayloadJson }: { itemsPayloadJson: string }) =>
  (JSON.parse(itemsPayloadJson) as DocumentItem[]).flatMap((item) => (item.kind === 'image' ? [item.src] : []));

test('a drawing arrives elsewhere as it left, with its pictures', async () => {
  engine.kvPutBlobBase64!('blob', GIF);
  drawSomeOfEverything(engine, GIF_FILE);
  // Added last, so that it is the second of the two sources read further down.
  addImage(engine, 'kv://blob');
  const sent = captureDrawingDocument(engine);
  const { uri, size } = (await exportVynFile(engine, active().id))!;
  // The colon, the dot and the slash are lost only in the file's name; the drawing keeps them, as
  // its record shows after the import.
  expect([uri, size]).toEqual([`${DOCUMENTS}vyn_exports/Math_Ch_34.vyn`, active().vynSize]);

  const id = (await importVynFile(engine, uri))!;
  expect(findDrawing(id)).toMatchObject({ name: 'Math: Ch. 3/4', tags: [], itemCount: 11, vynSize: size });
  const { document, shown } = await open(id);
  const [file, blob] = sourcesOf(document);
  // The copy must have sources of its own, or deleting one drawing could take the pictures of the
  // other.
  expect(file).not.toBe(GIF_FILE);
  expect(blob).not.toBe('kv://blob');
  expect([bytesToBase64(readFile(file!)!), engine.kvGetBlobBase64!(blob!.slice(5))]).toEqual([GIF, GIF]);
  // The sources differ after an import, so they are left out of the comparison. Cutting one from
  // between two fields leaves `,,`, which has to become one comma before the text can be parsed
  // again.
  const withoutSources = (text: string) => text.replaceAll(/"src":"[^"]*"/g, '');
  const plain = (drawing: typeof sent) =>
    comparable({ ...drawing, itemsPayloadJson: withoutSources(drawing.itemsPayloadJson).replaceAll(',,', ',') });
  expect(plain(shown)).toEqual(plain(sent));
});

test('a long drawing is written in pieces, which may end within a letter', async () => {
  const long = '😀'.repeat(150_000);
  // Each of these letters takes two UTF-16 units, and the `x` moves the second half by one unit.
  // Pieces of an even length that end in both halves therefore split a letter in one of them.
  const body = { document: { itemsPayloadJson: JSON.stringify([`${long}x${long}`]) } };
  // Not `toEqual`: nobody could read what it prints.
  expect(JSON.stringify(bodyOf(await packVynFile(engine, body))) === JSON.stringify(body)).toBe(true);
});

test('no file of the app but its pictures goes along, whatever an item names', async () => {
  writeFile(`${DOCUMENTS}private.gif`, base64ToBytes(GIF));
  // It has the folder and the ending of a picture, but not the content.
  writeFile(`${DOCUMENTS}media/notes.gif`, new TextEncoder().encode('a diary of some length'));
  // The second path starts in the pictures' folder and leads out of it again. Only the last one
  // may go along.
  const sources = ['private.gif', 'media/../private.gif', 'media/notes.gif', 'media/picture.gif'];
  for (const name of sources) addImage(engine, DOCUMENTS + name);
  for (const source of ['lab://beaker', 'kv://none', GIF_FILE]) addImage(engine, source);
  const { assets } = bodyOf((await buildVynFile(engine, active()))!);
  // Pictures are kept by their source, so the one that is used twice is there once.
  expect(assets).toEqual({ images: { [GIF_FILE]: GIF }, kv: {} });
});

test('a received drawing names no file of this device, and brings no scripts', async () => {
  const sources = ['file:///vyn/documents/vyn_boot_prefs.json', 'kv://theirs', 'blob:x', 'lab://beaker', 'https://a/b'];
  const items: object[] = sources.map((src) => ({ kind: 'image', src, width: 1, height: 1 }));
  // The markup has to be cut down on arrival: the paragraph stays, the tag with the handler goes.
  items.push({ kind: 'text', html: '<p>a<img src=x onerror=alert(1)></p>' });
  const id = await receive({ format: 'vyn', meta: {}, document: { itemsPayloadJson: JSON.stringify(items) } });
  expect(findDrawing(id!)!.name).toBe('Imported drawing');
  const { document } = await open(id!);
  // The first three point to something on a device and bring no content along, so an empty `data:`
  // address takes their place. The other two do not depend on the device and stay.
  expect(sourcesOf(document)).toEqual(['data:,', 'data:,', 'data:,', 'lab://beaker', 'https://a/b']);
  expect(document.itemsPayloadJson).toContain('"html":"<p>a</p>"');
});

/**
 * The base of the cases below. No item names its picture, yet it is stored when the file opens,
 * which is the one additional file that the test counts.
 */
const empty = {
  format: 'vyn',
  meta: { name: '' },
  document: { itemsPayloadJson: '[]' },
  assets: { images: { 'a.gif': GIF } },
};
const far = '[{"points":[{"x":1,"y":1},{"x":1e12,"y":1}]}]';
/**
 * Each group holds the next, a chain of 2500, and the last names a child that is not there.
 */
const groups = JSON.stringify(
  Array.from({ length: 2500 }, (_, i) => ({ id: `${i}`, kind: 'group', children: [`${i + 1}`] })),
);
/**
 * Put together as text, because serializing a real value of this depth could itself run out of
 * stack.
 */
const nested = `[{"points":${'['.repeat(1e5)}${']'.repeat(1e5)}}]`;
// Each row has the name, the body, the flags and whether the file opens. With flags 1 the body is
// read as plain JSON, with 0 it has to be unpacked first; 3 adds a bit that must not matter.
test.each([
  ['an empty drawing', empty, 1, true],
  ['unknown flags', empty, 3, true],
  ['a packed body that does not unpack', empty, 0, false],
  ['no JSON', '{"format":', 1, false],
  ['another format', { ...empty, format: 'other' }, 1, false],
  ['no details', { ...empty, meta: undefined }, 1, false],
  ['tags that are no list', { ...empty, meta: { tags: 'Math' } }, 1, false],
  ['no items text', { ...empty, document: {} }, 1, false],
  ['items that are no list', { ...empty, document: { itemsPayloadJson: '{}' } }, 1, false],
  ['a line that leads out of the world', { ...empty, document: { itemsPayloadJson: far } }, 1, false],
  ['thousands of groups in one another', { ...empty, document: { itemsPayloadJson: groups } }, 1, false],
  ['an item nested too deep', { ...empty, document: { itemsPayloadJson: nested } }, 1, false],
])('a received file with %s', async (_, body, flags, opens) => {
  const files = listFiles(DOCUMENTS).length;
  expect((await receive(body, flags)) !== null).toBe(opens);
  expect(refused).toHaveBeenCalledTimes(opens ? 0 : 1);
  // The received file itself lies in the cache and is not counted here.
  expect(listFiles(DOCUMENTS)).toHaveLength(files + (opens ? 1 : 0));
});

test('drawings that arrive together keep their own pictures', async () => {
  engine.kvPutBlobBase64!('blob', GIF);
  for (const source of [GIF_FILE, 'kv://blob']) addImage(engine, source);
  const { uri } = (await exportVynFile(engine, active().id))!;
  // Both imports run at the same time from one file. Two drawings with two pictures each must give
  // four different sources; names that depended on the time alone could coincide.
  const arrived = await Promise.all([importVynFile(engine, uri), importVynFile(engine, uri)]);
  const sources = await Promise.all(arrived.map(async (id) => sourcesOf((await open(id!)).document)));
  expect(new Set(sources.flat()).size).toBe(4);
});

test('a drawing that arrives before the stored list has been read waits for it', async () => {
  const { uri } = (await exportVynFile(engine, active().id))!;
  let isRead = () => {};
  // Only the next call gets this promise; later ones reach the real method again.
  vi.spyOn(drawingStore, 'whenHydrated').mockReturnValueOnce(
    new Promise((done) => {
      isRead = done;
    }),
  );
  const arriving = importVynFile(engine, uri);
  // The import must already be waiting when the list is replaced, or the test would prove nothing.
  await expect.poll(() => drawingStore.whenHydrated).toHaveBeenCalled();
  const stored = [{ ...active(), id: 'stored' }];
  // Stands for the stored list coming in. It replaces the whole list, so a record added before
  // this point would be gone.
  drawingStore.set('list', stored);
  isRead();
  const id = await arriving;
  expect(drawingStore.get('list').map((drawing) => drawing.id)).toEqual(expect.arrayContaining(['stored', id]));
});

test('a full disk takes nothing: no record and no file is left', async () => {
  addImage(engine, GIF_FILE);
  const { uri } = (await exportVynFile(engine, active().id))!;
  const before = [drawingStore.get('list'), listFiles(DOCUMENTS).sort()];
  // Set up only after the export, so that just the import meets the full disk.
  vi.spyOn(engine, 'kvSet').mockImplementation(() => {
    throw new Error('full');
  });
  expect(await importVynFile(engine, uri)).toBeNull();
  expect([drawingStore.get('list'), listFiles(DOCUMENTS).sort()]).toEqual(before);
  expect(refused).toHaveBeenCalledWith('There is no room left to keep this drawing.');
});

test('a thousand damaged files either open or leave nothing behind', async () => {
  drawSomeOfEverything(engine, GIF_FILE);
  const good = (await buildVynFile(engine, active()))!;
  // A fixed start gives the same damage in every run, so a round named in a failure can be
  // repeated. From 7 the state goes to 1282168116, and `random(6)` then gives 3.
  let state = 7;
  const random = (below: number) => {
    state = (state * 1103515245 + 12345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * below);
  };
  const VALUES = [null, -1, 1e300, '', 'x', [], {}, [null], true];
  /** Puts a value of another kind somewhere into the tree. */
  const spoil = (node: unknown): unknown => {
    // One node in six is replaced as a whole; otherwise the damage goes one level down. A plain
    // value is always replaced, so the descent ends.
    if (typeof node !== 'object' || node === null || random(6) === 0) return VALUES[random(VALUES.length)];
    const copy = (Array.isArray(node) ? [...node] : { ...node }) as Record<string, unknown>;
    const keys = Object.keys(copy);
    const key = keys[random(keys.length)];
    // An empty list or object has no key to go down into.
    if (key === undefined) return VALUES[random(VALUES.length)];
    // The items are a text within the JSON. In three of four cases it is opened and damaged
    // inside, or it would only ever be replaced as a whole.
    const isList = key === 'itemsPayloadJson' && random(4) > 0;
    copy[key] = isList ? JSON.stringify(spoil(JSON.parse(copy[key] as string))) : spoil(copy[key]);
    return copy;
  };
  let opened = 0;
  for (let round = 0; round < 1000; round++) {
    const before = JSON.stringify([drawingStore.get('list'), listFiles(DOCUMENTS)]);
    let id: string | null;
    // Odd rounds give valid JSON with wrong values, even rounds damage the bytes, header included.
    if (round % 2) {
      id = await receive(spoil(bodyOf(good)));
    } else {
      // One file in four is cut short. `slice` copies, so the good file stays whole for the next
      // round.
      const bad = good.slice(0, random(4) ? good.length : random(good.length));
      // Overwrites one to four bytes. If the cut left none, the write falls outside the array and
      // does nothing.
      for (let flip = random(4); flip >= 0; flip--) bad[random(bad.length)] = random(256);
      writeFile(RECEIVED, bad);
      id = await importVynFile(engine, RECEIVED);
    }
    if (id === null) {
      expect(JSON.stringify([drawingStore.get('list'), listFiles(DOCUMENTS)]), `round ${round}`).toBe(before);
      continue;
    }
    opened++;
    expect((await open(id)).itemsMissing, `round ${round}`).toBeUndefined();
    expect(findDrawing(id)).toMatchObject({ name: expect.any(String), tags: expect.any(Array) });
  }
  expect(refused).toHaveBeenCalledTimes(1000 - opened);
  // An import that refused everything would pass all the checks above.
  expect(opened).toBeGreaterThan(100);
});

test('sizes are worked out a few at a time, and drawings without content take no turn twice', async () => {
  drawingStore.set('list', []);
  const stored = createDrawingMeta('stored').id;
  engine.kvSet!(`drawing:${stored}`, '[]');
  for (const name of ['never saved', 'damaged']) createDrawingMeta(name);
  // New drawings come first in the list, so this is the one named "damaged".
  engine.kvSet!(`drawing:${drawingStore.get('list')[0]!.id}`, '{"layers":[]}');
  // Both places go to the two drawings without usable content. They are then remembered as
  // unbuildable, and the next call gets to the third.
  await backfillVynSizes(engine, 2);
  expect(findDrawing(stored)!.vynSize).toBeUndefined();
  await backfillVynSizes(engine, 2);
  // The header alone takes 16 bytes.
  expect(findDrawing(stored)!.vynSize).toBeGreaterThan(16);
});

// Runs of spaces become one underscore and those at the ends go. A name that leaves nothing usable
// falls back to `drawing`.
test.each([
  ['Math: Ch. 3/4', 'Math_Ch_34'],
  [' Lab  notes - part 2 ', 'Lab_notes_-_part_2'],
  ['Алгебра', 'drawing'],
])('the file of "%s" is called %s', (name, fileName) => {
  expect(documentFileName(name)).toBe(fileName);
});

test('a drawing that could not be shown leaves as it is stored, not as an empty one', async () => {
  const { id } = createDrawingMeta('Odd');
  engine.kvSet!(`drawing:${id}`, '[{"kind":"stroke","points":[{"x":1,"y":2}]}]');
  // Both ways of putting strokes on the canvas fail, this one by throwing and the other by
  // returning 0. The canvas stays empty although the stored text has a stroke.
  vi.spyOn(engine, 'applyDocumentItems').mockImplementation(() => {
    throw new Error('no memory');
  });
  vi.spyOn(engine, 'applyCollabStroke').mockReturnValue(0);
  await loadDrawing(engine, id);
  const { document } = bodyOf((await buildVynFile(engine, active()))!);
  expect(document.itemsPayloadJson).toContain('stroke');
});

test('a drawing whose items cannot be read gives no file', async () => {
  addStroke(engine);
  // The stroke is there but reads as nothing. A file built from that would look like a valid empty
  // drawing, so there must be none.
  vi.spyOn(engine, 'getAllStrokesPayload').mockReturnValue('');
  expect(await buildVynFile(engine, active())).toBeNull();
});
