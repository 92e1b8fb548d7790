/*
 * Saves drawings with one engine and opens them on a new one, then compares what both give out.
 * The engines share the module's rows and the drawings held in memory, so a drawing can be opened
 * right after its save without being fetched. Some tests also count rows or writes, to show that
 * saving stays small, and others feed in documents with extreme or broken items.
 */
import { expect, test, vi } from 'vitest';
import type { LayerItem, VynEngine } from '#/native-package/engineTypes';
import { createEngine } from '../createEngine.ts';
import { addStroke, createRandom, endOfTurn, idsOf } from '../testKit.ts';
import { rows } from './rows.ts';

const KEY = 'drawing:a';

/** The saved drawing on a new canvas, as the script opens it. */
function open(key = KEY) {
  const engine = createEngine();
  const head = JSON.parse(engine.loadDocumentMeta!(key));
  // A new engine already has one layer, which takes the first saved layer; the others are created
  // in saved order. The pairs lead from saved layer ids to the new ones, so that the items find
  // their layer.
  const layers = head.layers.map(({ id, name }: { id: number; name: string }, index: number) => [
    id,
    index === 0 ? engine.activeLayerId() : engine.createLayer(name),
  ]);
  const reply = JSON.parse(engine.applyDocumentItemsFromKv!(key, JSON.stringify(Object.fromEntries(layers))));
  return { engine, head, ids: reply.ids as Record<string, number> };
}

/**
 * A new engine gives out its own item and layer ids, so these two are left out of the comparison.
 */
const contentOf = (text: string) =>
  JSON.parse(text).map(({ lid: _, layerId: __, ...item }: Record<string, unknown>) => item);

test('a drawing comes back whole, and saving writes only what is new', async () => {
  const engine = createEngine();
  const [first, second] = [addStroke(engine), addStroke(engine, 50)];
  engine.setItemCollabId!(second, 'wire "2"');
  engine.setLayerCollabId!(engine.createLayer('top'), 'room-layer');
  // Pages separate pieces by line breaks and fields by tabs, so a line break inside a text must
  // not reach a page as it is.
  const text = engine.addRichText('<p>ü\n"x"</p>', 5, 6, 24, 1, 0, 0, 1, 'Caveat');
  engine.setItemLocked(text, 1);
  engine.selectionAddItem(first);
  engine.selectionAddItem(second);
  engine.sendItemToBack(engine.groupSelectedItems());
  engine.sendItemToBack(addStroke(engine, 200));
  engine.saveDocumentToKv!(KEY);

  const again = open();
  expect(contentOf(again.engine.getAllStrokesPayload!())).toEqual(contentOf(engine.getAllStrokesPayload!()));
  expect(again.head.selectedWireIds).toHaveLength(1);
  expect(again.head.layers.map(({ wire }: { wire?: string }) => wire)).toEqual([undefined, 'room-layer']);
  // Three strokes, the text and the group.
  expect(contentOf(JSON.parse((await engine.kvGet!(KEY))!).itemsPayloadJson)).toHaveLength(5);

  const write = vi.spyOn(rows, 'set');
  const written = () => write.mock.calls.splice(0).length;
  addStroke(again.engine, 90);
  again.engine.saveDocumentToKv!(KEY);
  // The head and the row of the new stroke; the page from the first save is not written again.
  expect(written()).toBe(2);
  again.engine.removeItem(again.ids[`host-init-${text}`]);
  again.engine.saveDocumentToKv!(KEY);
  // The head again, and a null row: the page still holds the text, so only a newer mark can say
  // that it is gone.
  expect(written()).toBe(2);
  write.mockRestore();
  expect(contentOf(open().engine.getAllStrokesPayload!())).toEqual(contentOf(again.engine.getAllStrokesPayload!()));
});

test('a group that has one member left stays in its group', () => {
  const engine = createEngine();
  const group = (...ids: number[]) => {
    engine.selectionClear();
    for (const id of ids) engine.selectionAddItem(id);
    return engine.groupSelectedItems();
  };
  const [a, b, c] = [0, 50, 100].map((x) => addStroke(engine, x));
  // The inner group of a and b becomes a member of an outer group beside c.
  group(group(a, b), c);
  engine.removeItem(b);
  engine.saveDocumentToKv!('drawing:groups');
  const tree = (of: VynEngine) => {
    of.setLayerTreeDetail!(true);
    return JSON.parse(of.getLayersJson())[0].children.map(function shape({ type, children }: LayerItem): unknown {
      return children ? children.map(shape) : type;
    });
  };
  // The innermost list is the inner group with only a left, next to it is c, and the list around
  // both is the outer group.
  expect(tree(open('drawing:groups').engine)).toEqual([[['stroke'], 'stroke']]);
});

test('a drawing that is changed a thousand times stays right and takes few rows', async () => {
  const random = createRandom(3);
  let engine = createEngine();
  for (let save = 0; save < 60; save++) {
    for (let i = 0; i < 30; i++) {
      const ids = idsOf(engine);
      if (ids.length > 100 || random.below(3) === 0) engine.removeItem(random.pick(ids));
      else if (random.below(2)) addStroke(engine, random.below(500));
      else engine.setItemOpacity(random.pick(ids), random.below(100) / 100);
    }
    engine.saveDocumentToKv!('drawing:long');
    if (save % 7 > 0) continue;
    const again = open('drawing:long').engine;
    expect(contentOf(again.getAllStrokesPayload!())).toEqual(contentOf(engine.getAllStrokesPayload!()));
    // Work goes on with the reopened drawing, so the following saves build on what was read back
    // and a small loss would carry on.
    engine = again;
  }
  // Once 200 changes have gathered they become one page, so at most 199 item rows remain, and the
  // pages add only a few.
  expect((await rows.read([], ['page:drawing:long:', 'item:drawing:long:'])).size).toBeLessThan(250);
});

test('a text under the same key takes the place of a saved drawing, and back', async () => {
  const engine = createEngine();
  addStroke(engine);
  engine.saveDocumentToKv!(KEY);
  engine.kvSet!(KEY, '[]');
  // Setting a text also forgets the drawing, in memory and in the rows, so there is no head left
  // to load.
  expect([engine.loadDocumentMeta!(KEY), await engine.kvGet!(KEY)]).toEqual(['', '[]']);
  engine.saveDocumentToKv!(KEY);
  expect(open().engine.itemCount!()).toBe(1);
  engine.kvDelete(KEY);
  expect([engine.loadDocumentMeta!(KEY), await engine.kvGet!(KEY)]).toEqual(['', null]);
});

test('a drawing of this device keeps what the canvas cannot bear, and nests of groups of any depth', async () => {
  const far = { id: 'far', kind: 'stroke', order: 9000, brushId: 'pen', brushState: { width: 3 } };
  const points = [
    { x: 1, y: 2, p: 0.5 },
    { x: 1e12, y: -1e11, p: 1 },
  ];
  const long = { id: 'long', kind: 'text', order: 9001, html: 'x'.repeat(2e6), x: 5, y: 6, width: 1e300 };
  // Each group holds a stroke and the group before it, which makes 2500 levels; g0 names a g-1
  // that does not exist. With far and long this gives 2 × 2500 + 2 = 5002 items.
  const nest = Array.from({ length: 2500 }, (_, i) => [
    { id: `s${i}`, points: [{ x: i, y: i }] },
    { id: `g${i}`, kind: 'group', children: [`s${i}`, `g${i - 1}`] },
  ]).flat();
  const engine = createEngine();
  engine.applyDocumentItems!(JSON.stringify([...nest, { ...far, points }, long]), '{}');
  // Whatever it is, it is a small box that can be moved, and goes on as it came.
  const id = engine.peekNextItemId() - 1;
  engine.setItemPosition(id, 50, 50);
  expect(JSON.parse(engine.getItemInfo(id))).toMatchObject({ kind: 'image', w: 96, h: 96 });
  engine.saveDocumentToKv!('drawing:heavy');
  const again = open('drawing:heavy').engine;
  expect(again.itemCount!()).toBe(5002);
  expect(contentOf(again.getAllStrokesPayload!()).slice(-2)).toEqual([{ ...far, points }, long]);
});

test('whatever order a document gives, new ink lies on top', () => {
  const engine = createEngine();
  // In floating point 1e300 + 1 is 1e300 again, so new ink could not get above "a" by counting on
  // from the order as given.
  engine.applyDocumentItems!('[{"id":"a","order":1e300,"points":[]},{"id":"b","order":-1e300,"points":[]}]', '{}');
  const drawn = [addStroke(engine), addStroke(engine)];
  expect(contentOf(engine.getAllStrokesPayload!()).map(({ id }: { id: string }) => id)).toEqual([
    'b',
    'a',
    ...drawn.map((id) => `host-init-${id}`),
  ]);
});

test('foreign documents: order, broken groups, strange members and ids of their own', async () => {
  const engine = createEngine();
  // The document uses numbers far ahead of the engine's own, once as a lid and once inside an id.
  const above = engine.peekNextItemId() + 5000;
  const items = [
    { id: 'b', order: 2, points: [{ x: 1, y: 1, pressure: 0.7 }, { x: 'no' }] },
    { id: 'a', order: 1, kind: 'text', html: '<p onclick="x()">t</p>', lid: above },
    { id: `host-init-${above + 10}`, kind: 'image', src: 'data:,x', width: -5, order: 1.5 },
    { id: 'g', kind: 'group', children: ['b', 'g', 'a', 'missing'], order: 3 },
    { id: 'alone', kind: 'group', children: ['b'] },
    { id: 'old', kind: 'hologram' },
    null,
  ];
  const { ids } = JSON.parse(engine.applyDocumentItems!(JSON.stringify(items), 'null'));
  // "alone" is dropped because "g" has already taken its only member, and so are the unknown kind
  // and the null.
  expect(Object.keys(ids)).toEqual(['b', 'a', `host-init-${above + 10}`, 'g']);
  // Names like host-init-7 are made from item ids, so new ids have to start beyond the highest
  // number the document mentions, or two items could share a name.
  expect(Math.min(...(Object.values(ids) as number[]))).toBeGreaterThan(above + 10);
  const content = JSON.parse(engine.getAllStrokesPayload!());
  // Order 1.5 comes before "a" with order 1, since "a" and "b" count inside their group: "g"
  // stands at 3, and its members are listed just before it.
  expect(content.map(({ id }: { id: string }) => id)).toEqual([`host-init-${above + 10}`, 'a', 'b', 'g']);
  expect(content[1].html).toBe('<p>t</p>');
  expect(content[2].points).toEqual([{ x: 1, y: 1, p: 0.7 }]);
  await endOfTurn();
});
