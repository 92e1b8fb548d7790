/** Reads the canvas into a document. */

import type { LayerRecord } from '#/lib/layers/layerModel';
import type { VynEngine } from '#/native-package';
import { withLastingBrush } from '../canvas/heldBrush';
import type { OverlayState, WorkspaceState } from '../workspaceSnapshot';
import { attempt } from './attempt';
import type { DrawingDocument, Viewport } from './document';

/**
 * Each call may be absent, so the reads below go through `?.` or a check and bring a fallback of
 * their own.
 */
type Engine = Partial<VynEngine>;

/**
 * Two characters long: `lacksItems` takes any payload of at most that length for an empty list.
 */
const NO_ITEMS = '[]';

/**
 * Until a reader is registered, the selection counts as empty.
 */
let readSelected: () => readonly number[] = () => [];
export const selectedItems = () => readSelected();

/** The engine tells its selection only by events: whoever keeps it registers here. */
export function captureSelectionFrom(read: () => readonly number[]) {
  readSelected = read;
}

/**
 * A missing or throwing call, broken JSON and texts of up to two characters such as `{}` all give
 * undefined, so that each caller picks its own fallback.
 */
function readJson<T>(read: () => string | undefined): T | undefined {
  return attempt(() => {
    const text = read();
    return typeof text === 'string' && text.length > 2 ? (JSON.parse(text) as T) : undefined;
  });
}

export const readLayers = (engine: Engine) => {
  const layers = readJson<LayerRecord[]>(() => engine.getLayersJson?.(false));
  return Array.isArray(layers) ? layers : [];
};
export const readActiveLayer = (engine: Engine) => attempt(() => engine.activeLayerId?.()) ?? 0;
export const readWorkspace = (engine: Engine) => readJson<WorkspaceState>(() => engine.getWorkspaceStateJson?.());
export const readOverlays = (engine: Engine) => readJson<OverlayState>(() => engine.getOverlaysStateJson?.());

/**
 * Null without `getViewZoom`, and also when one of the getters throws: a view is taken whole or
 * not at all. A zoom of 0 becomes 1.
 */
export function readViewport(engine: Engine): Viewport | null {
  const view = attempt(() => {
    if (!engine.getViewZoom) return null;
    return {
      panX: engine.getViewPanX?.() ?? 0,
      panY: engine.getViewPanY?.() ?? 0,
      zoom: engine.getViewZoom() || 1,
      rotation: engine.getViewRotation?.() ?? 0,
    };
  });
  return view ?? null;
}

/**
 * Hands the engine's text on unparsed. A failed read gives the same `[]` as an empty canvas, which
 * is why `lacksItems` compares with the item count.
 */
function readItems(engine: Engine): string {
  const text = attempt(() => engine.getAllStrokesPayload?.());
  return typeof text === 'string' && text.length >= 2 ? text : NO_ITEMS;
}

function readBrush(engine: Engine): DrawingDocument['brush'] {
  return attempt(() => {
    const id = engine.getActiveBrushId?.();
    if (!id) return undefined;
    return {
      id,
      width: engine.getWidth?.() ?? 8,
      opacity: engine.getOpacity?.() ?? 1,
      smoothness: engine.getSmoothness?.() ?? 0,
      color: [
        engine.getColorR?.() ?? 0,
        engine.getColorG?.() ?? 0,
        engine.getColorB?.() ?? 0,
        engine.getColorA?.() ?? 1,
      ],
    };
  });
}

function readSelection(engine: Engine): string[] | undefined {
  const ids = selectedItems();
  if (ids.length === 0) return undefined;
  // An empty id is replaced as well as a missing one: item 7 becomes `host-init-7`. If one lookup
  // throws, the whole selection is left out.
  return attempt(() => ids.map((id) => engine.getItemCollabId?.(id) || `host-init-${id}`));
}

/** Never fails: what cannot be read stands at its starting value. Before it is stored, ask `lacksItems`. */
export function captureDrawingDocument(engine: Engine): DrawingDocument {
  const document: DrawingDocument = {
    version: 2,
    itemsPayloadJson: readItems(engine),
    viewport: readViewport(engine),
    layers: readLayers(engine),
    activeLayerId: readActiveLayer(engine),
    workspace: readWorkspace(engine) ?? {},
  };
  const brush = withLastingBrush(() => readBrush(engine));
  const overlays = readOverlays(engine);
  const selectedWireIds = readSelection(engine);
  // Optional parts are set only when they were read, so that their keys are absent instead of
  // holding undefined.
  if (brush) document.brush = brush;
  if (overlays) document.overlays = overlays;
  if (selectedWireIds) document.selectedWireIds = selectedWireIds;
  return document;
}

/** The canvas holds items that the capture could not read: it must not take the place of anything. */
export const lacksItems = (engine: Engine, { itemsPayloadJson }: DrawingDocument) =>
  itemsPayloadJson.length <= 2 && (attempt(() => engine.itemCount?.()) ?? 0) > 0;
