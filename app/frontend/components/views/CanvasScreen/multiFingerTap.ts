/*
 * Carries out the action that the user has set for a tap with several fingers. The finger count
 * picks one of three settings, and the `switch` passes the action on to the engine, the panels,
 * the canvas signals or the settings. Actions that need the engine do nothing without one.
 */
import { toast } from '#/components/ui/toast/toast';
import { settingsStore } from '#/components/views/SettingsPanel/settingsStore';
import type { VynEngine } from '#/native-package';
import { emitConfigureBrush, emitToggleColorWheel } from '#/state/canvas/canvasSignals';
import { INSPECTOR_OPEN, LAYERS_OPEN } from '#/state/sidebarDock';
import { toggleChrome } from '../SideBar/chromeRetract';
import { toggleGuide } from './drawingActions';
import { togglePanel } from './panels';
import { selectAll } from './selectAll';

/** Nothing else on the canvas shows that the gesture is locked. */
const tellGesture = (what: string, isOn: boolean) => void toast(`${what} with two fingers is ${isOn ? 'on' : 'off'}`);

/** What tapping the canvas with two, three or more fingers does, as the user has set it. */
export function runMultiFingerTap(count: number, engine: VynEngine | null) {
  const settings = settingsStore.getState();
  // Whatever is neither 2 nor 3 takes the setting for four, so five fingers act like four.
  const action =
    count === 2 ? settings.doubleTapAction : count === 3 ? settings.tripleTapAction : settings.quadrupleTapAction;
  switch (action) {
    case 'Undo':
      return engine?.undoLayerOp?.();
    case 'Redo':
      return engine?.redoLayerOp?.();
    case 'ToggleLayers':
      // Goes through `togglePanel` so that the engine lists items only while the layers panel is
      // open.
      return togglePanel(engine, LAYERS_OPEN);
    case 'ToggleInspector':
      return togglePanel(engine, INSPECTOR_OPEN);
    case 'TogglePrecisionGuide':
      return toggleGuide(engine);
    case 'ToggleColorWheel':
      return emitToggleColorWheel();
    case 'ConfigureActiveTool':
      return emitConfigureBrush();
    case 'ToggleInterface':
      return toggleChrome();
    case 'SelectAll':
      return selectAll(engine);
    case 'ToggleCanvasRotation':
      settingsStore.setTwoFingerRotation(!settings.twoFingerRotation);
      // Relies on `settings` still holding the value from before the change: if that was true,
      // both lines pass false and the toast says "off".
      return tellGesture('Rotating', !settings.twoFingerRotation);
    case 'ToggleCanvasZoom':
      settingsStore.setTwoFingerZoom(!settings.twoFingerZoom);
      return tellGesture('Zooming', !settings.twoFingerZoom);
  }
}
