/*
 * Clears the items first and then cuts the layers down to the first one, which gets plain settings
 * and becomes active, all marked as the app's own change.
 */
import type { LayerRecord } from '#/lib/layers/layerModel';
import type { VynEngine } from '#/native-package';
import { attempt } from './attempt';
import { asOwnCanvasChange } from './ownChanges';

/** Empties the canvas and leaves one blank layer. */
export function resetDocumentSurface(engine: Partial<VynEngine>) {
  asOwnCanvasChange(() => {
    attempt(() => (engine.clearAll ? engine.clearAll() : engine.clear?.()));
    attempt(() => {
      const [first, ...others] = JSON.parse(engine.getLayersJson?.(false) ?? '[]') as LayerRecord[];
      // Each removal has its own `attempt`, so one layer that can't be removed doesn't keep the
      // others.
      for (const { id } of others.reverse()) attempt(() => engine.removeLayer?.(id));
      if (!first) return;
      engine.renameLayer?.(first.id, 'Layer 1');
      engine.setLayerVisible?.(first.id, 1);
      engine.setLayerLocked?.(first.id, 0);
      engine.setLayerOpacity?.(first.id, 1);
      engine.setLayerBlendMode?.(first.id, 0);
      engine.setActiveLayer?.(first.id);
    });
  });
}
