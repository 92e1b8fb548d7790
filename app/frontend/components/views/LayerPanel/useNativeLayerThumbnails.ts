import { useEffect, useRef } from 'react';
import type { LayerRecord } from '#/lib/layers/layerModel';
import { useEngine } from '#/native-package';
import { useThumbnailRefreshKey } from '#/state/LayerPanelContext';
import { usePlivex } from '#/styling';
import { THUMB_MAX } from './constants';
import { remember } from './lookups';
import { enqueueThumb } from './thumbQueue';

/** Pixels per dp of a shown picture. */
const SHARPNESS = 4;

/** A box of the window's shape. */
export function thumbSize({ width, height }: { width: number; height: number }, longSide: number) {
  const [across, down] = [Math.max(1, width), Math.max(1, height)];
  const scale = longSide / Math.max(across, down);
  return { width: Math.max(1, Math.round(across * scale)), height: Math.max(1, Math.round(down * scale)) };
}

/** Differs when the layer may look different. */
export function buildLayerHash({ revision, visible, opacity, blend_mode, children }: LayerRecord): string {
  const fields: unknown[] = [visible, opacity, blend_mode];
  // The engine's own count knows also of items that were moved or rewritten.
  if (revision !== undefined) return [...fields, revision].join('|');
  fields.push(children.length);
  for (const item of children) {
    fields.push(item.id, item.visible ?? true, item.opacity ?? 1, item.children?.length ?? 0);
  }
  return fields.join('|');
}

const hashOf = remember(buildLayerHash);

/** Has the engine make a new picture of each layer that has changed. */
export function useNativeLayerThumbnails(layers: readonly LayerRecord[], enabled: boolean) {
  const { getEngine } = useEngine();
  const refreshKey = useThumbnailRefreshKey();
  const { width, height } = usePlivex().settled;
  const wanted = useRef<ReadonlyMap<number, string>>(new Map());
  const rendered = useRef(new Map<number, string>());
  const engine = getEngine();

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key asks for another look
  useEffect(() => {
    if (!enabled || !engine) return;
    const size = thumbSize({ width, height }, THUMB_MAX * SHARPNESS);
    wanted.current = new Map(layers.map((layer) => [layer.id, hashOf(layer)]));
    for (const id of rendered.current.keys()) if (!wanted.current.has(id)) rendered.current.delete(id);

    for (const [id, hash] of wanted.current) {
      if (rendered.current.get(id) === hash) continue;
      enqueueThumb(() => {
        const present = getEngine();
        // The layer may have changed again, or its picture may be there already.
        const latest = wanted.current.get(id);
        if (!present || latest === undefined || rendered.current.get(id) === latest) return;
        rendered.current.set(id, latest);
        try {
          present.cacheLayerThumbnail(id, size.width, size.height);
        } catch (error) {
          console.error(
            `[LayerPanel] cacheLayerThumbnail(${id}) threw: ${error instanceof Error ? error.message : error}`,
          );
        }
      });
    }
  }, [layers, refreshKey, engine, width, height, enabled, getEngine]);
}
