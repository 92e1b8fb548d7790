const piece = (length: number) =>
  Math.random()
    .toString(36)
    .slice(2, 2 + length);

/** A name for an item that no other device will ever give. */
export const genWireId = (): string =>
  globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${piece(12)}${piece(12)}`;

export const genLayerWireId = (): string => `layer-${Date.now().toString(36)}-${piece(8)}${piece(8)}`;
