/** Brings the engine's layer list into the layer store. */

import type { LayerRecord } from '#/lib/layers/layerModel';
import type { VynEngine } from '#/native-package';
import { storeActiveLayerId, storeLayers } from '#/state/layerPanelStore';
import { bumpLayerThumbs } from './layerThumbs';

let lastList = '';
let lastRecords: ReadonlyMap<string, LayerRecord[]> = new Map();

/** So begins each layer, and nothing else: inside a text the quotes would be escaped. */
const RECORD = '{"revision":';

/** Reads only what is new: a layer that stands there as before stays the very same record. */
function parseLayers(text: string): LayerRecord[] {
  if (!text.startsWith('[') || !text.endsWith(']')) return JSON.parse(text);
  const records = new Map<string, LayerRecord[]>();
  for (const [index, part] of text.slice(1, -1).split(`,${RECORD}`).entries()) {
    records.set(part, lastRecords.get(part) ?? JSON.parse(`[${index > 0 ? RECORD : ''}${part}]`));
  }
  lastRecords = records;
  return [...records.values()].flat();
}

/** Takes a list as the engine writes it; throws, changing nothing, when it can't be read. */
export function takeLayerList(text: string): LayerRecord[] | null {
  if (text === lastList) return null;
  const layers = parseLayers(text);
  lastList = text;
  storeLayers(layers);
  return layers;
}

export function resyncLayers(engine: VynEngine | null) {
  if (!engine) return;
  try {
    const layers = takeLayerList(engine.getLayersJson());
    storeActiveLayerId(engine.activeLayerId());
    if (layers) bumpLayerThumbs();
  } catch {
    // The next "layersChanged" brings the list.
  }
}

/** The engine lists the items inside the layers only while somebody looks at them. */
export function setLayersDetail(engine: VynEngine | null | undefined, on: boolean) {
  try {
    engine?.setLayerTreeDetail?.(on);
  } catch {
    // The panel then shows layers without their items.
  }
}
