import { settingsStore } from '#/components/views/SettingsPanel/settingsStore';
import { getVynValue, type VynEngine } from '#/native-package';
import { emitToggleColorWheel } from '#/state/canvasSignals';
import { INSPECTOR_OPEN, LAYERS_OPEN, type PanelSlot, setPanelSlots } from '#/state/sidebarDock';
import { openLayersPanel } from './openLayersPanel';
import { setLayersDetail } from './layerSync';

/** What tapping the canvas with two, three or more fingers does, as the user has set it. */
export function runMultiFingerTap(count: number, engine: VynEngine | null) {
  const settings = settingsStore.getState();
  const action =
    count === 2 ? settings.doubleTapAction : count === 3 ? settings.tripleTapAction : settings.quadrupleTapAction;
  switch (action) {
    case 'Undo':
      return engine?.undoLayerOp?.();
    case 'Redo':
      return engine?.redoLayerOp?.();
    case 'ToggleLayers':
      return getVynValue(LAYERS_OPEN) === 1 ? closePanels(engine) : openLayersPanel(engine);
    case 'ToggleInspector':
      return togglePanel(INSPECTOR_OPEN, engine);
    case 'TogglePrecisionGuide':
      return engine?.guideSetVisible?.(engine.guideIsVisible?.() === 1 ? 0 : 1);
    case 'ToggleColorWheel':
      return emitToggleColorWheel();
    case 'ToggleCanvasRotation':
      return settingsStore.setTwoFingerRotation(!settings.twoFingerRotation);
    case 'ToggleCanvasZoom':
      return settingsStore.setTwoFingerZoom(!settings.twoFingerZoom);
  }
}

function closePanels(engine: VynEngine | null) {
  setPanelSlots();
  setLayersDetail(engine, false);
}

function togglePanel(slot: PanelSlot, engine: VynEngine | null) {
  setPanelSlots(getVynValue(slot) === 1 ? undefined : slot);
  setLayersDetail(engine, false);
}
