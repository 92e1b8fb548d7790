/** The saved content of one drawing. */
import type { LayerRecord } from '#/lib/layers/layerModel';
import type { OverlayState, WorkspaceState } from '../workspaceSnapshot';

export interface Viewport {
  panX: number;
  panY: number;
  zoom: number;
  rotation: number;
}

export interface DrawingDocument {
  version: number;
  /** A JSON list of items; "" when the engine keeps them itself. */
  itemsPayloadJson: string;
  /** Where the engine keeps them. */
  itemsKvKey?: string;
  viewport: Viewport | null;
  layers: LayerRecord[];
  activeLayerId: number;
  workspace: WorkspaceState;
  brush?: { id: string; width: number; opacity: number; smoothness: number; color: [number, number, number, number] };
  overlays?: OverlayState;
  selectedWireIds?: string[];
}

const onlyItems = (itemsPayloadJson: string): DrawingDocument => ({
  version: 2,
  itemsPayloadJson,
  viewport: null,
  layers: [],
  activeLayerId: 0,
  workspace: {},
});

/** Reads every form in which drawings have been stored; null for what is none. */
export function parseDrawingPayload(text: string): DrawingDocument | null {
  let stored: unknown;
  try {
    stored = JSON.parse(text);
  } catch {
    return null;
  }
  if (Array.isArray(stored)) return onlyItems(text);
  if (typeof stored !== 'object' || stored === null) return null;
  const document = stored as DrawingDocument & { items?: unknown };
  if (typeof document.itemsPayloadJson === 'string') return document;
  if (!Array.isArray(document.items)) return null;
  const { items, ...rest } = document;
  return { ...rest, itemsPayloadJson: JSON.stringify(items) };
}
