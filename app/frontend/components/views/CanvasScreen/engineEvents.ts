/*
 * Looks up the handler for an engine event and lets it change the canvas screen, the layer store,
 * the panels or the thumbnails. A handler gets the raw payload and a `read` function that parses
 * it on demand, so an event that needs no data can't fail on a bad payload. Errors end up in
 * `handleCanvasEngineEvent`, which puts the selection and the layer list back into a known state.
 * Item changes and layer lists go through helpers of their own, which merge changes or skip
 * repeated lists.
 */
import { PixelRatio } from 'react-native';
import { explainRefusedStroke, layerBarsChanged } from '#/components/views/LayerPanel/refusedStroke';
import { TOOL_SELECT, TOOL_TEXT } from '#/lib/canvas/toolModes';
import { itemChange, type LayerRecord, patchLayer } from '#/lib/layers/layerModel';
import { type EngineEventName, type EngineEvents, setVynValue, type VynEngine } from '#/native-package';
import { emitEngineToolMode } from '#/state/canvas/canvasSignals';
import { BOOT_VEIL_RELEASE } from '#/state/canvas/uiSlots';
import { pushNotification } from '#/state/inbox/notifications';
import { storeActiveLayerId, storeLayers } from '#/state/layerPanelStore';
import { puckStore } from '#/state/puckStore';
import { cbtSittingHoldsPanel } from '#/state/sidebarDock';
import { storeItemChange } from './itemChanges';
import { resyncLayers, takeLayerList } from './layerSync';
import { bumpLayerThumbs } from './layerThumbs';
import { runMultiFingerTap } from './multiFingerTap';
import { closePanels } from './panels';

export interface SelectionState {
  count: number;
  /**
   * True only together with a `count` above 0.
   */
  hasGroup: boolean;
  /** −1 = none applies. */
  imageFilter: number;
}

export interface TextTap {
  hitId: number;
  x: number;
  y: number;
}

/** What the canvas screen lends to the events that concern it. */
export interface CanvasEventTarget {
  getEngine(): VynEngine | null;
  getToolMode(): number;
  /** The engine changed the mode itself: the screen must not send it back. */
  setToolModeFromEngine(mode: number): void;
  setActiveBrushId(id: string): void;
  setSelection(selection: SelectionState): void;
  /** At a point of the canvas view, in dp. Does nothing while there is nothing to paste. */
  openPasteMenu(x: number, y: number): void;
  onTextTap(tap: TextTap): void;
  /** After each undo and redo. */
  onHistory(): void;
}

/** Turns the engine's events into changes of the canvas screen, the layer store and the panels. */
export function handleCanvasEngineEvent(target: CanvasEventTarget, name: EngineEventName, payload: string) {
  // The cast gives up the link between a name and its payload type, which can't be followed for a
  // name known only at run time. Events without a handler are ignored.
  const handler = handlers[name] as Handler | undefined;
  if (!handler) return;
  try {
    handler(target, () => JSON.parse(payload), payload);
  } catch (error) {
    if (name === 'longPress') console.error('[Paste] longPress event parse failed', error);
    if (name === 'selectionChanged') target.setSelection({ count: 0, hasGroup: false, imageFilter: -1 });
    // `takeLayerList` throws before it stores anything, so the old list is still there until the
    // engine is asked for a new one.
    if (name === 'layersChanged') resyncLayers(target.getEngine());
    // Any other unreadable event leaves the screen as it was.
  }
}

type Handler<Event = unknown> = (target: CanvasEventTarget, read: () => Event, payload: string) => void;

const handlers: { [Name in EngineEventName]?: Handler<EngineEvents[Name]> } = {
  undoSkipped(_target, _read, payload) {
    // The payload is searched as text, so it must hold `"redo":true` without a space; anything
    // else reads as an undo.
    pushNotification({
      kind: 'collab',
      title: payload.includes('"redo":true') ? 'Redo skipped' : 'Undo skipped',
      body: 'That item was removed by another collaborator.',
    });
  },
  strokeStateChanged(target, read) {
    // A panel in which a test is being sat stays open while the user draws.
    if (!read().isDrawing || cbtSittingHoldsPanel()) return;
    closePanels(target.getEngine());
  },
  strokeRefused(_target, read) {
    explainRefusedStroke(read());
  },
  itemPropertyChanged(_target, read) {
    const { itemId, property, value } = read();
    // Reaches the store in a microtask, merged with the other changes of this turn.
    storeItemChange(itemId, itemChange(property, value));
    if (property === 'visible' || property === 'opacity') bumpLayerThumbs();
  },
  layerPropertyChanged(_target, read) {
    const { layerId, property, value } = read();
    // Lets a refused stroke be explained again, since the reason may be a new one.
    if (property === 'locked' || property === 'visible') layerBarsChanged();
    storeLayers((layers: LayerRecord[]) => patchLayer(layers, layerId, property, value));
    if (property === 'visible' || property === 'opacity' || property === 'blendMode') bumpLayerThumbs();
  },
  activeLayerChanged(_target, read) {
    storeActiveLayerId(read().layerId);
  },
  selectionChanged(target, read) {
    const { count = 0, hasGroup } = read();
    // −1 stands for an empty selection, and also for an engine that is absent or lacks the method.
    const filter = count > 0 ? Number(target.getEngine()?.selectionGetImageFilter?.() ?? -1) : -1;
    target.setSelection({
      count,
      hasGroup: hasGroup === true && count > 0,
      imageFilter: Number.isFinite(filter) ? filter : -1,
    });
  },
  guideVisibleChanged(target) {
    puckStore.set('guideOn', target.getEngine()?.guideIsVisible?.() === 1);
  },
  bootRefreshDone() {
    setVynValue(BOOT_VEIL_RELEASE, 1);
  },
  longPress(target, read) {
    if (target.getToolMode() !== TOOL_SELECT) return;
    const { x, y, dpr } = read();
    // A `dpr` that is missing or 0 would spoil the division, so the device's own ratio steps in.
    const ratio = dpr > 0 ? dpr : PixelRatio.get();
    target.openPasteMenu(x / ratio, y / ratio);
  },
  textTap(target, read) {
    if (target.getToolMode() === TOOL_TEXT) target.onTextTap(read());
  },
  undoStateChanged(target) {
    target.onHistory();
  },
  toolModeChanged(target, read) {
    const { mode } = read();
    // The screen and the other listeners are told separately, the screen through the setter that
    // sends nothing back.
    target.setToolModeFromEngine(mode);
    emitEngineToolMode(mode);
  },
  brushChanged(target) {
    const id = target.getEngine()?.getActiveBrushId?.();
    if (id) target.setActiveBrushId(id);
  },
  multiFingerTap(target, read) {
    runMultiFingerTap(read().count, target.getEngine());
  },
  layersChanged(_target, _read, payload) {
    // Null means the same text as last time: the active layer and the thumbnails are then left
    // alone.
    const layers = takeLayerList(payload);
    if (!layers) return;
    const active = layers.find((layer) => layer.active);
    if (active) storeActiveLayerId(active.id);
    bumpLayerThumbs();
  },
};
