import { createContext, type ReactNode, useContext, useLayoutEffect, useReducer } from 'react';
import type { LayerRecord } from '../lib/layers/layerModel';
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
