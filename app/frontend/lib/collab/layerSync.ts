/** Tells a room what becomes of the layers. */
import type { LayerOp } from '#/lib/layers/layerOp';
import { roomTools } from './strokeSync';

/** The name under which the room knows a layer, made at the first question. Outside a room nobody needs one. */
export const ensureLayerWire = (layerId: number): string | undefined => roomTools()?.ensureLayerWire(layerId);

export const shipLayerOp = (op: LayerOp) => roomTools()?.shipLayerOp(op);
