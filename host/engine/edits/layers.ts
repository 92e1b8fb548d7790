/** Layers, and emptying the canvas. */
import { BLEND_MODE } from '#/native-package/engineCodes';
import type { Frac, Layer, Wire } from '#/native-package/engineTypes';
import { type Context, isUndoable, mayChange } from '../context.ts';
import { newLayer } from '../document/drawing.ts';
import { withMembers } from '../document/order.ts';
import type { LayerNode } from '../model.ts';
import { removeNodes } from './presence.ts';
import { reportAdded, reportRemoved } from './reports.ts';

/** The names under which the script hears of a layer's members. */
const PROPERTY = {
  name: 'name',
  visible: 'visible',
  locked: 'locked',
  opacity: 'opacity',
  blendMode: 'blendMode',
} as const;

/**
 * Codes outside this set are ignored by setBlendMode, so a layer keeps its mode when an unknown
 * one arrives.
 */
const MODES: ReadonlySet<number> = new Set(Object.values(BLEND_MODE));

export function createLayers(context: Context) {
  const { drawing, history, events, selection, mode } = context;

  // Choosing the layer that is active already sends no event, so callers need not compare first.
  function activate(layer: LayerNode) {
    if (layer === drawing.activeLayer) return;
    drawing.activeLayer = layer;
    drawing.tell({ type: 'layers' });
    events.emit('activeLayerChanged', { layerId: layer.id });
  }

  // An unknown id is passed over. The event goes out even if the value is the old one, and no undo
  // step is recorded.
  function set<P extends keyof typeof PROPERTY>(id: Layer, property: P, value: LayerNode[P]) {
    const layer = drawing.layer(id);
    if (!layer) return;
    drawing.alterLayer(layer, { [property]: value });
    events.emit('layerPropertyChanged', { layerId: id, property: PROPERTY[property], value });
  }

  /** Takes the layer away with its items, and gives the way back. */
  function takeAway(layer: LayerNode) {
    // Read before the removal, since the way back needs the old place.
    const index = drawing.layers.indexOf(layer);
    const wasActive = layer === drawing.activeLayer;
    // The layer is still in the list here, so the neighbour of the lowest one is at index 1. Of A,
    // B, C, removing B activates A, and removing A activates B. This needs a second layer, which
    // both callers check.
    if (wasActive) drawing.activeLayer = drawing.layers[index > 0 ? index - 1 : 1];
    drawing.removeLayer(layer);
    for (const child of layer.children) reportRemoved(context, child);
    selection.dropMissing();
    events.emit('layerRemoved', { layerId: layer.id });
    if (wasActive) events.emit('activeLayerChanged', { layerId: drawing.activeLayer.id });
    // The removed layer keeps its children, so putting the same object back at its index brings
    // the items with it.
    return () => {
      drawing.insertLayer(layer, index);
      events.emit('layerAdded', { layerId: layer.id });
      for (const child of layer.children) reportAdded(context, child);
      if (wasActive) activate(layer);
      return true;
    };
  }

  return {
    activate(id: Layer) {
      const layer = drawing.layer(id);
      if (layer) activate(layer);
    },

    create(name: string): Layer {
      const layer = newLayer(name);
      drawing.insertLayer(layer);
      events.emit('layerAdded', { layerId: layer.id });
      // A peer's layer must not take the pen.
      if (!mode.remote && !mode.filling) activate(layer);
      return layer.id;
    },

    // Gives 0 and changes nothing if the layer is unknown, is the last one, or holds a direct
    // child that may not be changed. One such child is enough to keep the whole layer.
    remove(id: Layer): number {
      const layer = drawing.layer(id);
      if (!layer || drawing.layers.length === 1) return 0;
      if (!layer.children.every((node) => mayChange(context, node))) return 0;
      let restore = takeAway(layer);
      if (isUndoable(context)) {
        history.record({
          items: layer.children.flatMap((child) => withMembers(child).map((node) => node.id)),
          // Looks up `restore` when it runs. Each redo puts a new way back there, with the index
          // and active state of that moment; passing the function itself would keep the first one
          // for good.
          undo: () => restore(),
          redo() {
            // Other layers may have gone since the undo, so the rule that one must remain is
            // checked again.
            if (drawing.layer(id) !== layer || drawing.layers.length === 1) return false;
            restore = takeAway(layer);
            return true;
          },
        });
      }
      return 1;
    },

    move(id: Layer, index: number) {
      const layer = drawing.layer(id);
      if (!layer || !Number.isFinite(index)) return;
      drawing.moveLayer(layer, index);
      events.emit('layerReordered', { layerId: id });
    },

    setWire(id: Layer, wire: Wire) {
      const layer = drawing.layer(id);
      if (layer) layer.wire = wire;
    },
    rename: (id: Layer, name: string) => set(id, 'name', name),
    setVisible: (id: Layer, on: boolean) => set(id, 'visible', on),
    setLocked: (id: Layer, on: boolean) => set(id, 'locked', on),
    // Clamped to 0 to 1, so 1.4 becomes 1; NaN and infinities are dropped before that, as clamping
    // would let NaN through.
    setOpacity: (id: Layer, opacity: Frac) =>
      Number.isFinite(opacity) && set(id, 'opacity', Math.max(0, Math.min(1, opacity))),
    setBlendMode: (id: Layer, code: number) => MODES.has(code) && set(id, 'blendMode', code),

    /** Every stroke goes, also in groups; texts and pictures stay. */
    clearStrokes() {
      // Collected in full before the removal starts, as that changes the tree being walked.
      const strokes = [...drawing.nodes()].filter((node) => node.kind === 'stroke' && mayChange(context, node));
      // Silent, because canvasCleared tells of all strokes at once. The removal itself can still
      // be undone.
      removeNodes(context, strokes, true);
      events.emit('canvasCleared');
      selection.clear();
    },

    // Unlike clearStrokes this cannot be undone: the history goes too, since its steps refer to
    // items that the reset has taken away. The active layer is told last, as it is read from the
    // drawing after the reset.
    clearAll() {
      drawing.reset();
      history.clear();
      events.emit('canvasCleared');
      selection.clear();
      events.emit('activeLayerChanged', { layerId: drawing.activeLayer.id });
    },
  };
}
