/** Opening and closing side panels from the canvas. The engine lists the items in the layers only for the layers panel. */
import { getVynValue, type VynEngine } from '#/native-package';
import { layerPanelOpened } from '#/state/layerPanelStore';
import { ANY_PANEL, LAYERS_OPEN, type PanelSlot, setPanelSlots } from '#/state/sidebarDock';
import { setLayersDetail } from './layerSync';

type MaybeEngine = VynEngine | null | undefined;

export function openPanel(engine: MaybeEngine, slot: PanelSlot) {
  // It shows as loading until its pictures are there.
  if (slot === LAYERS_OPEN) layerPanelOpened();
  setLayersDetail(engine, slot === LAYERS_OPEN);
  setPanelSlots(slot);
}

export function closePanels(engine: MaybeEngine) {
  // By a touch on the canvas, most often.
  if (getVynValue(ANY_PANEL) === 1) engine?.spendTap?.();
  setPanelSlots();
  setLayersDetail(engine, false);
}

export function togglePanel(engine: MaybeEngine, slot: PanelSlot) {
  if (getVynValue(slot) === 1) closePanels(engine);
  else openPanel(engine, slot);
}
