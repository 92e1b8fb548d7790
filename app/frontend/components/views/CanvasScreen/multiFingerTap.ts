import { settingsStore } from '#/components/views/SettingsPanel/settingsStore';
import type { VynEngine } from '#/native-package';
import { emitToggleColorWheel } from '#/state/canvas/canvasSignals';
import { INSPECTOR_OPEN, LAYERS_OPEN } from '#/state/sidebarDock';
import { toggleGuide } from './drawingActions';
import { togglePanel } from './panels';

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
      return togglePanel(engine, LAYERS_OPEN);
    case 'ToggleInspector':
      return togglePanel(engine, INSPECTOR_OPEN);
    case 'TogglePrecisionGuide':
      return toggleGuide(engine);
    case 'ToggleColorWheel':
      return emitToggleColorWheel();
    case 'ToggleCanvasRotation':
      return settingsStore.setTwoFingerRotation(!settings.twoFingerRotation);
    case 'ToggleCanvasZoom':
      return settingsStore.setTwoFingerZoom(!settings.twoFingerZoom);
  }
}
