/**
 * The process-wide mirror of the engine's layers. A hidden panel neither renders nor asks for thumbnails: what is written
 * meanwhile reaches it as one batch when it opens.
 */
import type { LayerRecord } from '../lib/layers/layerModel';

export interface LayerStoreState {
  layers: LayerRecord[];
  activeLayerId: number;
  /** Raised to ask for fresh thumbnails. */
  thumbnailRefreshKey: number;
  isLoading: boolean;
}

export type LayerAction =
  | { type: 'SET_LAYERS'; layers: LayerRecord[] }
  | { type: 'SET_ACTIVE_LAYER'; layerId: number }
  | { type: 'BUMP_THUMB_KEY' }
  | { type: 'PANEL_OPENED' }
  | { type: 'PANEL_READY' }
  | { type: 'FLUSH_DEFERRED'; layers: LayerRecord[]; activeLayerId: number };

export function reduceLayerState(state: LayerStoreState, action: LayerAction): LayerStoreState {
  const change = (next: Partial<LayerStoreState>) => {
    const keys = Object.keys(next) as (keyof LayerStoreState)[];
    return keys.every((key) => state[key] === next[key]) ? state : { ...state, ...next };
  };
  switch (action.type) {
    case 'SET_LAYERS':
      return change({ layers: action.layers });
    case 'SET_ACTIVE_LAYER':
      return change({ activeLayerId: action.layerId });
    case 'BUMP_THUMB_KEY':
      return change({ thumbnailRefreshKey: state.thumbnailRefreshKey + 1 });
    case 'PANEL_OPENED':
      return change({ isLoading: true });
    case 'PANEL_READY':
      return change({ isLoading: false });
    case 'FLUSH_DEFERRED':
      return change({ layers: action.layers, activeLayerId: action.activeLayerId });
  }
}

export const layerMirror: { layers: LayerRecord[]; activeLayerId: number } = { layers: [], activeLayerId: 0 };
let pending = false;
let panelVisible = false;
let dispatch: ((action: LayerAction) => void) | undefined;

function deliver(action: LayerAction) {
  if (panelVisible) dispatch?.(action);
  else pending = true;
}

/** The mounted panel takes the deliveries; returns its remover. */
export function receiveLayerActions(receiver: (action: LayerAction) => void): () => void {
  dispatch = receiver;
  return () => {
    if (dispatch === receiver) dispatch = undefined;
  };
}

/** Takes a list, or an updater that gives the very same list when nothing changes. */
export function storeLayers(next: LayerRecord[] | ((layers: LayerRecord[]) => LayerRecord[])) {
  const layers = typeof next === 'function' ? next(layerMirror.layers) : next;
  if (layers === layerMirror.layers) return;
  layerMirror.layers = layers;
  deliver({ type: 'SET_LAYERS', layers });
}

/** What the panel calls its optimistic edits. */
export const setLayers = storeLayers;

export function storeActiveLayerId(layerId: number) {
  if (layerId === layerMirror.activeLayerId) return;
  layerMirror.activeLayerId = layerId;
  deliver({ type: 'SET_ACTIVE_LAYER', layerId });
}

export const storeBumpThumbKey = () => deliver({ type: 'BUMP_THUMB_KEY' });
export const layerPanelOpened = () => dispatch?.({ type: 'PANEL_OPENED' });
export const layerPanelReady = () => dispatch?.({ type: 'PANEL_READY' });

export function setPanelVisible(visible: boolean) {
  if (visible === panelVisible) return;
  panelVisible = visible;
  if (!visible || !pending) return;
  pending = false;
  dispatch?.({ type: 'FLUSH_DEFERRED', ...layerMirror });
  dispatch?.({ type: 'BUMP_THUMB_KEY' });
}
