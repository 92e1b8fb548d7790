/** How tools of the canvas work together with the sync of a room. Outside a room nobody listens. */
import type { LayerOp } from '#/lib/layers/layerOp';
import type { VynEngine } from '#/native-package';

export interface RoomTools {
  /** The next text that appears on the canvas has this wire id, and is shipped by the text tool. */
  expectText(wireId: string | null): void;
  recordItem(itemId: number, wireId: string): void;
  /** Makes a change here that the room knows of already. */
  suppressed<T>(change: () => T): T;
  isPeerApplied(itemId: number): boolean;
  ensureLayerWire(layerId: number): string | undefined;
  shipLayerOp(op: LayerOp): void;
}

let tools: RoomTools | null = null;

export function registerRoomTools(next: RoomTools) {
  tools = next;
}
export const roomTools = () => tools;

export const expectLocalTextItem = (wireId: string | null) => tools?.expectText(wireId);

/** From now on the item has this name on every device, and in the stored drawing. */
export function recordCollabWireMapping(itemId: number, wireId: string, engine: Partial<VynEngine>) {
  if (tools) tools.recordItem(itemId, wireId);
  else engine.setItemCollabId?.(itemId, wireId);
}

export const withCollabShippingSuppressed = <T>(change: () => T): T => (tools ? tools.suppressed(change) : change());

/** The name under which the room knows a layer, made at the first question. Outside a room nobody needs one. */
export const ensureLayerWire = (layerId: number): string | undefined => tools?.ensureLayerWire(layerId);

export const shipLayerOp = (op: LayerOp) => tools?.shipLayerOp(op);
