import { createContext, type ReactNode, useContext, useLayoutEffect, useReducer } from 'react';
import type { LayerItem, LayerRecord } from '../lib/layers/layerModel';
import { layerMirror, receiveLayerActions, reduceLayerState } from './layerPanelStore';

// One context a value: who reads one renders only when that one changes.
const LayersContext = createContext<LayerRecord[]>([]);
const ActiveLayerContext = createContext(0);
const ThumbnailKeyContext = createContext(0);
const LoadingContext = createContext(false);

/** Hands the layer store's state to the layers panel below it. */
export function LayerPanelProvider({ children }: { children: ReactNode }) {
  const [state, dispatch] = useReducer(reduceLayerState, null, () => ({
    ...layerMirror,
    thumbnailRefreshKey: 0,
    isLoading: false,
  }));
  useLayoutEffect(() => {
    // What was written between the first render and now.
    dispatch({ type: 'FLUSH_DEFERRED', ...layerMirror });
    return receiveLayerActions(dispatch);
  }, []);
  return (
    <LayersContext value={state.layers}>
      <ActiveLayerContext value={state.activeLayerId}>
        <ThumbnailKeyContext value={state.thumbnailRefreshKey}>
          <LoadingContext value={state.isLoading}>{children}</LoadingContext>
        </ThumbnailKeyContext>
      </ActiveLayerContext>
    </LayersContext>
  );
}

export const useLayers = () => useContext(LayersContext);
export const useActiveLayerId = () => useContext(ActiveLayerContext);
export const useThumbnailRefreshKey = () => useContext(ThumbnailKeyContext);
export const useLayerPanelIsLoading = () => useContext(LoadingContext);

/** An item that was cut in the layers panel. It stays where it is until it is pasted. */
export interface PanelClipboard {
  itemId: number;
  op: 'cut';
}

/** What the rows of the layers panel can do, and may do in a room. */
export interface PanelOperations {
  clipboard: PanelClipboard | null;
  activeLayerId: number;
  onSelectLayer(layerId: number): void;
  onToggleLayerVisible(layerId: number): void;
  onToggleLayerLocked(layerId: number): void;
  onRenameLayer(layerId: number, name: string): void;
  onDeleteLayer(layerId: number): void;
  onPasteToLayer(layerId: number): void;
  onToggleItemVisible(itemId: number): void;
  onToggleItemLocked(itemId: number): void;
  onDeleteItem(itemId: number): void;
  onCopyItem(itemId: number): void;
  onLocateItem(itemId: number): void;
  onCutItem(itemId: number): void;
  onPasteAbove(itemId: number): void;
  onPasteBelow(itemId: number): void;
  onMoveOutOfGroup(itemId: number, groupId: number): void;
  canEditItem(item: LayerItem): boolean;
  /** Layers and the places of items may be changed. */
  canReorder: boolean;
  /** Not onto the cut item itself, nor into it. */
  canPasteAt(itemId: number): boolean;
}

export const PanelCtx = createContext<PanelOperations | null>(null);
