/*
 * Changes a drawing at random and compares, pixel by pixel, what a Sheet shows with the same
 * drawing painted from scratch. openSheet builds both from one seed and passes the drawing's
 * changes on to the sheet, so a failing step can be repeated. The tests then alternate between
 * making a frame and painting a slice of pending work. Both are needed: work makes the new
 * pictures, but a tile that is already sharp takes over a changed look only while a frame is made.
 */
import { expect, test } from 'vitest';
import { Drawing, newLayer } from '../document/drawing';
import { newStroke } from '../document/nodes';
import type { Box, Change, LayerNode, Leaf } from '../model';
import { difference } from '../testCanvas';
import { createRandom } from '../testKit';
import type { Extra } from './composer';
import { applyFrame, createPicture, type Frame, type Rect } from './frame';
import { Sheet } from './tileCache';
import { lay, TILE } from './tilePicture';

const VIEW: Rect = { x: 0, y: 0, width: 620, height: 140 };
/**
 * The same scale and turn as the sheet below, so one unit of the drawing is one pixel and both
 * ways of painting can be compared exactly.
 */
const HERE: Frame = { x: 0, y: 0, scale: 1, rotation: 0 };

/** Two tiles, of so small a sheet that joins its layers as soon as three of them have ink. */
function openSheet(seed: number) {
  const random = createRandom(seed);
  const drawing = new Drawing(() => 0);
  // Read at each painting of the backdrop, by the sheet and by the reference alike; the sheet
  // learns of a new value only through changePaper.
  let paper = '#fff';
  const paintLeaf = (context: CanvasRenderingContext2D, leaf: Leaf) => {
    if (leaf.kind !== 'stroke') return;
    const { minX, minY, maxX, maxY } = leaf.bounds;
    context.save();
    context.globalCompositeOperation = leaf.isEraser ? 'destination-out' : 'source-over';
    context.fillStyle = leaf.brushId;
    context.fillRect(minX, minY, maxX - minX, maxY - minY);
    context.restore();
  };
  const paintBackdrop = (context: CanvasRenderingContext2D, frame: Frame, { x, y, width, height }: Rect) => {
    context.save();
    // The clip is given in pixels of the picture, so the transform goes first; the stripes follow
    // in the drawing's own coordinates and meet where tiles join.
    context.resetTransform();
    context.beginPath();
    context.rect(x, y, width, height);
    context.clip();
    context.fillStyle = paper;
    context.fill();
    applyFrame(context, frame);
    context.fillStyle = '#8cf';
    for (let line = 20; line < 1000; line += 40) context.fillRect(0, line, 2000, 4);
    context.restore();
  };
  // As isPlain is false, even a tile without ink goes through its flat picture instead of the
  // shortcut in draw.
  const tools = { content: drawing, paintLeaf, paintBackdrop, isPlain: () => false, isElsewhere: () => false };
  const sheet = new Sheet(1, 0, tools, () => 2);
  drawing.subscribe((change: Change) => {
    if (change.type === 'layers') sheet.recompose();
    else if (change.type === 'appended') sheet.append(change.node);
    else if (change.type === 'damaged') sheet.damage(change.layer, change.box);
  });

  const makeLeaf = () => {
    const [x, y] = [random.below(560), random.below(100)];
    // Two points of six numbers each: x and y of the second stand at 6 and 7, where the pen test
    // reads them.
    const points = new Float64Array([
      x,
      y,
      1,
      0,
      0,
      0,
      x + 20 + random.below(120),
      y + 20 + random.below(60),
      1,
      0,
      0,
      0,
    ]);
    // At half opacity, a leaf painted twice or in the wrong order gives another colour, which the
    // comparison notices.
    const brushId = `hsl(${random.below(360)} 70% 50% / ${random.pick([0.5, 1])})`;
    const state = { brushId, width: 1, opacity: 1, smoothness: 0, color: [0, 0, 0] as [number, number, number] };
    return newStroke({ brushId, state, points, isEraser: random.below(6) === 0 });
  };

  /** The drawing, layer by layer, with nothing kept from before. */
  function painted(extra?: { layer: LayerNode; leaf: Leaf }) {
    const target = createPicture(VIEW.width, VIEW.height);
    paintBackdrop(target, HERE, VIEW);
    for (const layer of drawing.layers.filter(({ visible }) => visible)) {
      // Each layer needs a picture of its own, as an eraser takes away whatever lies under it and
      // must not reach other layers or the paper.
      const ink = createPicture(VIEW.width, VIEW.height);
      for (const leaf of layer.children) paintLeaf(ink, leaf as Leaf);
      if (extra?.layer === layer) paintLeaf(ink, extra.leaf);
      lay(target, ink, layer, VIEW);
    }
    return target.getImageData(0, 0, VIEW.width, VIEW.height);
  }

  /** One frame, as the screen makes it. */
  function shown(extras: Extra[] = []) {
    const target = createPicture(VIEW.width, VIEW.height);
    const tiles = sheet.cover(VIEW);
    // All tiles are refreshed before settle, which swaps nothing while a sharp tile in view still
    // has pieces to paint.
    for (const tile of tiles) if (tile.sharp) sheet.refresh(tile);
    sheet.settle(tiles);
    for (const tile of tiles) {
      const rect = { x: 0, y: 0, width: Math.min(TILE, VIEW.width - tile.column * TILE), height: VIEW.height };
      // Extras are composed straight into the target, past the flat picture, which therefore never
      // holds unfinished ink.
      if (extras.length > 0) sheet.composer.compose(target, tile, rect, tile.column * TILE, 0, extras);
      else sheet.draw(target, tile, rect, tile.column * TILE, 0);
    }
    return target.getImageData(0, 0, VIEW.width, VIEW.height);
  }

  /** Paints for a moment; false = more is to do. */
  const work = () =>
    sheet.cover(VIEW).every((tile) => sheet.work(tile, 0)) && sheet.cover(VIEW).every((tile) => !tile.job);

  /** Until nothing is left to do. */
  function finish() {
    // The deadline of 0 has always passed, so a job stops after each slice. The frame in between
    // lets settle swap in finished pictures; without it, sharp tiles with a new stack would keep
    // their jobs for ever.
    for (let turn = 0; !work(); turn++) {
      if (turn > 300) throw new Error('It never comes to rest');
      shown();
    }
  }

  const anyLayer = () => random.pick(drawing.layers);
  const leaves = () => drawing.layers.flatMap((layer) => layer.children) as Leaf[];
  const put = (layer: LayerNode) => drawing.insert(makeLeaf(), drawing.placeOnTop(layer));
  const changes = {
    draw: () => put(drawing.activeLayer),
    'draw elsewhere': () => put(anyLayer()),
    'draw beneath': () => drawing.insert(makeLeaf(), drawing.placeAt(anyLayer(), null, 0)),
    remove: () => drawing.remove(random.pick(leaves())),
    'move to another layer': () => drawing.move(random.pick(leaves()), drawing.placeOnTop(anyLayer())),
    activate() {
      drawing.activeLayer = anyLayer();
      // Setting the field is followed by telling by hand, so that recompose notes the new active
      // layer and keeps the former one as recent.
      drawing.tell({ type: 'layers' });
    },
    hide: () => drawing.alterLayer(anyLayer(), { visible: random.below(2) === 0 }),
    fade: () => drawing.alterLayer(anyLayer(), { opacity: random.pick([0, 0.5, 1]) }),
    blend: () => drawing.alterLayer(anyLayer(), { blendMode: random.pick([0, 0, 1, 10]) }),
    reorder: () => drawing.moveLayer(anyLayer(), random.below(drawing.layers.length)),
    'new layer': () => drawing.insertLayer(newLayer(''), random.below(drawing.layers.length + 1)),
    'remove a layer and bring it back'() {
      const layer = anyLayer();
      if (layer === drawing.activeLayer) return;
      const place = drawing.layers.indexOf(layer);
      drawing.removeLayer(layer);
      if (random.below(2)) drawing.insertLayer(layer, place);
    },
    /** Somebody was dragging what lay on it. */
    'put something down where no layer is any more': () =>
      sheet.damage(newLayer(''), { minX: 0, minY: 0, maxX: 500, maxY: 100 }),
    /** Too much to be mended: its layer is painted anew. */
    'draw very much'() {
      // Keeps the drawing from growing by 310 leaves each time this is picked.
      if (drawing.size > 300) return;
      const layer = anyLayer();
      drawing.batch(() => {
        // 310 is just over AT_ONCE, 300, so mending a joined part with this layer marks it as worn
        // and leaves it to a job.
        for (let i = 0; i < 310; i++) put(layer);
      });
    },
    'change the paper'() {
      paper = random.pick(['#fff', '#ffc', '#334']);
      sheet.changePaper();
    },
  };

  for (let i = 1; i < 8; i++) drawing.insertLayer(newLayer(''));
  for (let i = 0; i < 60; i++) put(anyLayer());
  // The tests start from sharp tiles; before that a frame would lack the ink.
  finish();
  return { random, drawing, sheet, painted, shown, work, finish, changes, makeLeaf, anyLayer };
}

test('whatever happens to layers, each frame shows the drawing as it was or as it is, whole', () => {
  const { random, painted, shown, work, changes } = openSheet(3);
  let before = painted();
  expect(difference(shown(), before)).toBe(0);
  for (let step = 0; step < 60; step++) {
    const name = random.pick(Object.keys(changes)) as keyof typeof changes;
    changes[name]();
    const after = painted();
    for (let frames = 0; ; frames++) {
      const now = shown();
      const isNew = difference(now, after) === 0;
      // A frame that mixes old and new, such as one tile of each, equals neither picture and fails
      // here.
      if (!isNew) expect(difference(now, before), `${step}: ${name}, frame ${frames}`).toBe(0);
      if (work() && isNew) break;
      expect(frames, `${step}: ${name}`).toBeLessThan(100);
    }
    before = after;
  }
});

test('changes that come faster than pictures are made all show in the end', () => {
  const { random, painted, shown, work, finish, changes } = openSheet(5);
  for (let step = 0; step < 150; step++) {
    random.pick(Object.values(changes))();
    // None to two rounds, so the next change often meets a job that is half done.
    for (let i = random.below(3); i > 0; i--) {
      work();
      shown();
    }
    // Only steps 9, 19 and so on up to 149 go on to the comparison; until then work may pile up.
    if (step % 10 < 9) continue;
    finish();
    shown();
    finish();
    expect(difference(shown(), painted()), `${step}`).toBe(0);
  }
});

test('ink under a pen lies in its layer at once, whichever it is', () => {
  const { sheet, drawing, painted, shown, work, changes, makeLeaf, anyLayer } = openSheet(8);
  for (let step = 0; step < 25; step++) {
    changes.activate();
    const leaf = makeLeaf();
    const layer = step % 2 ? anyLayer() : drawing.activeLayer;
    const box: Box = { minX: leaf.points[0], minY: leaf.points[1], maxX: leaf.points[6], maxY: leaf.points[7] };
    // The leaf is never inserted, so its bounds are set here for paintLeaf, which fills just that
    // box.
    leaf.bounds = box;
    const extra: Extra = {
      layer,
      erases: leaf.isEraser,
      paint(context, x, y) {
        context.translate(x, y);
        context.globalCompositeOperation = leaf.isEraser ? 'destination-out' : 'source-over';
        context.fillStyle = leaf.brushId;
        context.fillRect(box.minX, box.minY, box.maxX - box.minX, box.maxY - box.minY);
      },
    };
    // Does nothing for the active layer. Another one is marked as live in the tiles the box
    // touches, which are then divided anew.
    sheet.isDrawnOn(layer, box);
    const wanted = painted({ layer, leaf });
    // Checked before any work is done: the first frame must be right even while the layer still
    // shares a joined picture, and so must each one until the tiles rest.
    do expect(difference(shown([extra]), wanted), `${step}`).toBe(0);
    while (!work());
  }
});
