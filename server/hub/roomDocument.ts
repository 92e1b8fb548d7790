/** A host hands over its whole drawing as a document file. */
import type { LayerOp } from '#/lib/collab/wire';
import type { LayerRecord } from '#/lib/layers/layerModel';
import { isVynFile, unpackVynFile } from '#/lib/vynFile/container';
import { Refusal } from '../replies';
import { isShallow } from '../shallow';
import { isLayerOp } from './shapes';

export interface RoomDocument {
  items: Record<string, unknown>[];
  layers: LayerOp[];
}

type Members = Record<string, unknown>;
const membersOf = (value: unknown): Members =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Members) : {};

/** Pictures come along in the file; `addImage` keeps one for the room and gives its id, or null when it can't. */
export function readRoomDocument(
  file: Uint8Array,
  layerWires: unknown,
  addImage: (base64: string) => string | null,
): RoomDocument {
  const body = readBody(file);
  const document = membersOf(body.document);
  const assets = membersOf(body.assets);
  // Items and layers refer to layers by the file's own ids; this leads from those to the ids used
  // in the room. Entries without a string `wire` are left out.
  const wires = new Map<unknown, string>();
  for (const { layerId, wire } of listOf(layerWires).map(membersOf)) {
    if (typeof wire === 'string') wires.set(layerId, wire);
  }

  const images = new Map<string, string | null>();
  const share = (source: string): string | null => {
    const stored = source.startsWith('kv://')
      ? membersOf(assets.kv)[source.slice(5)]
      : membersOf(assets.images)[source];
    if (typeof stored !== 'string') return source;
    // Failures are remembered too, so a picture used by five items is handed to `addImage` once,
    // whatever comes of it.
    if (!images.has(source)) images.set(source, addImage(stored));
    const id = images.get(source);
    return id ? `collab://files/${id}` : null;
  };

  // The items are JSON text inside the JSON body and need a second parse. If that fails there are
  // no items, but the layers are still read.
  const items = listOf(parse(document.itemsPayloadJson)).flatMap((given) => {
    if (!isShallow(given)) return [];
    const { lid: _, layerId, ...item } = membersOf(given);
    const src = item.kind === 'image' ? share(String(item.src)) : undefined;
    // Null means the picture couldn't be kept, and the item is dropped. Undefined means it isn't
    // an image, and it goes on.
    if (src === null) return [];
    return [{ ...item, layerWire: wires.get(layerId), ...(src && { src }) }];
  });
  const layers = listOf(document.layers).flatMap((given, index) => {
    const { id, name, visible, locked, opacity, blend_mode } = membersOf(given) as Partial<LayerRecord>;
    // `index` is the place in the file's list, so a rejected layer leaves a gap: if the second of
    // three fails, the others keep 0 and 2.
    const op = { op: 'create', layer: wires.get(id), name, index, visible, locked, opacity, blend: blend_mode };
    return isLayerOp(op) ? [op as LayerOp] : [];
  });
  return { items, layers };
}

function readBody(file: Uint8Array): Members {
  // Files packed by a phone's engine can't be read here; the app then sends its items one by one.
  const text = isVynFile(file) ? unpackVynFile({ vynUnpack: () => '' }, file) : '';
  const body = parse(text);
  // Text that can't be parsed is refused, and so is a bare `null`. An array passes but has no
  // members to read, which gives an empty drawing.
  if (!body) throw new Refusal(400, 'The drawing could not be read.');
  return membersOf(body);
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

function parse(text: unknown): unknown {
  try {
    return typeof text === 'string' ? JSON.parse(text) : null;
  } catch {
    return null;
  }
}
