import { type ItemChange, patchItems } from '#/lib/layers/layerModel';
import { storeLayers } from '#/state/layerPanelStore';

let changes = new Map<number, ItemChange>();

/** Into the layer store, with all that the engine tells in the same turn: of thousands it tells one by one. */
export function storeItemChange(id: number, change: ItemChange) {
  if (changes.size === 0) {
    queueMicrotask(() => {
      const due = changes;
      changes = new Map();
      storeLayers((layers) => patchItems(layers, due));
    });
  }
  changes.set(id, { ...changes.get(id), ...change });
}
