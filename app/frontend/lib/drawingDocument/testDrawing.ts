/** For tests: a drawing with something of every kind, and a form in which two drawings can be compared. */
import type { DocumentItem, VynEngine } from '#/native-package';
import type { DrawingDocument } from './document';

/**
 * A data address, so that image items need neither a file nor a connection.
 */
export const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

const BRUSH = { brushId: 'pen', width: 8, opacity: 1, smoothness: 0, color: [0, 0, 0] };

export function addStroke(engine: VynEngine, x = 0): number {
  // `x` also serves as the height, which sets strokes apart in both directions: 20 gives the
  // points (20, 20), (30, 20) and (40, 20).
  const points = [0, 1, 2].map((step) => ({ x: x + step * 10, y: x, p: 0.5 }));
  return engine.applyCollabStroke!('pen', JSON.stringify(BRUSH), JSON.stringify(points));
}

export const addImage = (engine: VynEngine, src = PIXEL) => engine.peerImageApply!(src, 5, 6, 70, 80, 0.3, 0.9);

function group(engine: VynEngine, ...ids: number[]): number {
  // The engine groups whatever is selected, so anything left from before would join the group.
  engine.selectionClear();
  for (const id of ids) engine.selectionAddItem(id);
  return engine.groupSelectedItems();
}

export function drawSomeOfEverything(engine: VynEngine, src = PIXEL) {
  // The first three strokes stay single and each get a state of their own; the last three go into
  // groups.
  const [first, hidden, locked, ...grouped] = [0, 20, 40, 60, 80, 100].map((x) => addStroke(engine, x));
  engine.setItemVisible(hidden!, 0);
  engine.setItemLocked(locked!, 1);
  engine.setItemOpacity(first!, 0.25);
  engine.setItemCollabId!(first!, 'named');
  // One group inside another: the inner one holds the strokes from 60 and 80, the outer one that
  // group and the stroke from 100.
  const inner = group(engine, grouped[0]!, grouped[1]!);
  group(engine, inner, grouped[2]!);
  // Makes the stacking differ from the order of creation, so that a mix-up of the two shows.
  engine.sendItemToBack(locked!);
  const upper = engine.createLayer('Upper');
  engine.setLayerBlendMode(upper, 3);
  engine.setLayerOpacity(upper, 0.5);
  // Must come before the text and the image, which are meant to lie on another layer than the
  // strokes.
  engine.setActiveLayer(upper);
  const text = engine.addRichText('<p>a <b>b</b></p>', 30, 40, 48, 1, 0, 0, 1, '');
  engine.setItemRotation(text, 0.5);
  const image = addImage(engine, src);
  engine.flipItem(image, 0, 10, 10);
  engine.setItemImageFilter!(image, 1);
  engine.setLayerLocked(engine.createLayer('Top'), 1);
  engine.setBackground(1, 0.1, 0.2, 0.3);
  engine.setGridType(2);
  engine.setArtboardPreset(1);
  engine.setArtboardEnabled(1);
  engine.guideSetVisible!(1);
  engine.setViewTransform(11, 12, 2, 0.25);
  engine.setColor(0.5, 0.25, 0, 1);
}

/** The same for equal drawings, whatever local ids their items and layers have. */
export function comparable({ layers, activeLayerId, itemsPayloadJson, ...rest }: DrawingDocument) {
  // Layers are compared by their position in the list, since ids may differ between engines; −1
  // means that no layer has the id.
  const place = (id: number) => layers.findIndex((layer) => layer.id === id);
  // The list's own order is the one that counts.
  const items = (JSON.parse(itemsPayloadJson) as DocumentItem[]).map(({ lid: _, order: __, layerId, ...item }) => ({
    ...item,
    layer: place(layerId),
  }));
  return {
    ...rest,
    items,
    active: place(activeLayerId),
    layers: layers.map(({ id: _, revision: __, ...layer }) => layer),
  };
}
