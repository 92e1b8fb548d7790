/** How a tool that ships its own items tells the sync of a room to leave them alone. */
import type { VynEngine } from '#/native-package';

/** The next text that appears on the canvas has this wire id and is shipped by the text tool. */
export let expectedTextWireId: string | null = null;

export function expectLocalTextItem(wireId: string | null) {
  expectedTextWireId = wireId;
}

/** From now on the item has this name on every device, and in the stored drawing. */
export function recordCollabWireMapping(itemId: number, wireId: string, engine: Partial<VynEngine>) {
  expectedTextWireId = null;
  engine.setItemCollabId?.(itemId, wireId);
}

/** Outside a room nothing is shipped, and the change stays one that can be undone. */
export const withCollabShippingSuppressed = <T>(change: () => T): T => change();
