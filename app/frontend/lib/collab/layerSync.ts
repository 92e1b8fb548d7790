/** Tells a room what becomes of the layers. */
import type { LayerOp } from '#/lib/layers/layerOp';

/** The name under which the room knows a layer, made at the first question. Outside a room nobody needs one. */
export function ensureLayerWire(_layerId: number): string | undefined {
  return undefined;
}

/** Outside a room there is nobody to tell. */
export function shipLayerOp(_op: LayerOp) {}
