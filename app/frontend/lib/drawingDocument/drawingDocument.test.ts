/*
 * Takes drawings through capture, storage as text, parsing and applying, and checks that a second
 * engine ends up with the same content. Real engines from `createEngine` are used, with single
 * calls replaced or taken away to force the slower path or a failure. The remaining tests cover
 * the reset, the marking of the app's own changes, the change of pixel density and the stored
 * forms that the parser accepts.
 */
import { expect, test, vi } from 'vitest';
import { createEngine } from '../../../../host/engine/createEngine';
import { getRichTextSource } from '../richText/sources';
import { applyDrawingDocument } from './apply';
import { captureDrawingDocument, lacksItems } from './capture';
import { parseDrawingPayload } from './document';
import { isOwnCanvasChange } from './ownChanges';
import { resetDocumentSurface } from './reset';
import { addStroke, comparable, drawSomeOfEverything } from './testDrawing';

/** A drawing as it stands after it was stored as text. */
const stored = (engine: object) => parseDrawingPayload(JSON.stringify(captureDrawingDocument(engine)))!;

// The second case takes away `applyDocumentItems`, so the items have to be made by the calls for
// single ones.
test.each([
  ['at once', {}],
  ['one by one', { applyDocumentItems: undefined }],
])('a drawing applied %s is captured as it was', (_, lacking) => {
  const engine = createEngine();
  drawSomeOfEverything(engine);
  const before = stored(engine);
  // Six strokes, two groups, a text and an image: 6 + 2 + 1 + 1 = 10. A new item in
  // `drawSomeOfEverything` changes this number and the size of the id map below.
  expect(JSON.parse(before.itemsPayloadJson)).toHaveLength(10);

  const other = Object.assign(createEngine(), lacking);
  const { itemsMissing, wireIdToNewItemId } = applyDrawingDocument(other, before);
  expect(itemsMissing).toBeUndefined();
  expect(wireIdToNewItemId.size).toBe(10);
  const after = comparable(captureDrawingDocument(other));
  const expected = comparable(before);
  // The calls for single items have none that makes a mirrored one.
  if (!other.applyDocumentItems) for (const item of expected.items) if (item.mirrorY) delete item.mirrorY;
  expect(after).toEqual(expected);
});

test('a reset leaves one plain empty layer, and the app knows its own changes from the user’s', () => {
  const engine = createEngine();
  const edits: string[] = [];
  engine.setOnEvent((name) => {
    // Asked inside the event handler, because the mark holds only while the app's own call is
    // running.
    if (!isOwnCanvasChange()) edits.push(name);
  });
  drawSomeOfEverything(engine);
  const drawing = captureDrawingDocument(engine);
  // Drawing has raised events itself. They are dropped here, so that the list shows only what
  // reset and apply let through.
  edits.length = 0;
  resetDocumentSurface(engine);
  expect(JSON.parse(engine.getLayersJson())).toMatchObject([
    { name: 'Layer 1', visible: true, locked: false, opacity: 1, blend_mode: 0, active: true },
  ]);
  expect(engine.itemCount!()).toBe(0);
  applyDrawingDocument(engine, drawing);
  expect(edits).toEqual([]);
  // A stroke outside those calls must be heard: it proves that the listener works and that the
  // mark was taken back.
  addStroke(engine);
  expect(edits).toContain('itemAdded');
});

test('items that could not be read are told from an empty canvas', () => {
  const engine = createEngine();
  expect(lacksItems(engine, captureDrawingDocument(engine))).toBe(false);
  addStroke(engine);
  expect(lacksItems(engine, captureDrawingDocument(engine))).toBe(false);
  // The engine still counts one item while its payload throws. The capture then holds `[]`, and
  // just this mismatch makes `lacksItems` true.
  engine.getAllStrokesPayload = () => {
    throw new Error('out of memory');
  };
  expect(lacksItems(engine, captureDrawingDocument(engine))).toBe(true);
});

test('what cannot be applied is told, and costs nothing else', () => {
  const engine = createEngine();
  const drawing = stored(engine);
  const layers = [{ ...drawing.layers[0]!, name: 'Kept' }];
  // The item list breaks off in the middle, yet the renamed layer must still arrive.
  const result = applyDrawingDocument(engine, { ...drawing, layers, itemsPayloadJson: '[{"kind":' });
  expect(result.itemsMissing).toBe(true);
  expect(JSON.parse(engine.getLayersJson())[0].name).toBe('Kept');
  // With an empty payload the items are looked up under the key, and nothing was stored there in
  // this test.
  const gone = { ...drawing, itemsPayloadJson: '', itemsKvKey: 'drawing:none' };
  expect(applyDrawingDocument(createEngine(), gone).itemsMissing).toBe(true);
});

test('a document of an engine with other pixels lands in the same place', () => {
  const engine = createEngine();
  // The expected values are a third of those set here: 300 / 3 = 100 for the view, 30 / 3 = 10 for
  // the artboard, 90 / 3 = 30 for the guide. Zoom is a factor and stays 2.
  engine.setDevicePixelRatio(3);
  engine.setArtboardPosition!(30, 60);
  engine.guideSetOrigin!(90, 120);
  engine.setViewTransform(300, 600, 2, 0);
  const other = createEngine();
  applyDrawingDocument(other, stored(engine));
  expect(captureDrawingDocument(other)).toMatchObject({
    viewport: { panX: 100, panY: 200, zoom: 2 },
    workspace: { artboard: { x: 10, y: 20 } },
    overlays: { guide: { originX: 30, originY: 40 } },
  });
});

// A bare list is kept as text, an `items` list is written out again, and undefined stands for a
// payload that the parser turned down with null.
test.each([
  ['[]', '[]'],
  ['[{"kind":"group"}]', '[{"kind":"group"}]'],
  ['{"items":[1],"layers":[]}', '[1]'],
  ['{"itemsPayloadJson":"[2]"}', '[2]'],
  ['{"layers":[]}', undefined],
  ['null', undefined],
  ['{', undefined],
])('stored text %s', (text, items) => {
  expect(parseDrawingPayload(text)?.itemsPayloadJson).toBe(items);
});

test('an engine with few calls gets texts as plain text, and their HTML is kept for the editor without scripts', () => {
  const peerTextApply = vi.fn(() => 900_001);
  // `| 0` turns the colour into a signed 32-bit number. Its top byte 0x80 is the opacity, 128 /
  // 255 in the call below, and 0xff gives red 1.
  const paragraph = { runs: [{ kind: 'br' }, { kind: 'text', text: 'red', color: 0x80ff0000 | 0 }, { kind: 'br' }] };
  const item = {
    id: 'w',
    kind: 'richtext',
    paragraph,
    html: '<b onclick="x()">red</b><script>x()</script>',
    x: 1,
    y: 2,
  };
  // Neither the null nor the image, for which this engine has no call, may stop the text or show
  // up in the id map.
  const drawing = { ...parseDrawingPayload('[]')!, itemsPayloadJson: JSON.stringify([item, null, { kind: 'image' }]) };
  const { wireIdToNewItemId } = applyDrawingDocument({ peerTextApply }, drawing);
  expect(peerTextApply).toHaveBeenCalledExactlyOnceWith('w', '\nred\n', 1, 2, 24, 1, 0, 0, 128 / 255, '');
  expect([...wireIdToNewItemId]).toEqual([['w', 900_001]]);
  expect(getRichTextSource(900_001)).toBe('<b>red</b>');
});
