import type { VynEngine } from '#/native-package';
import { layerPanelOpened } from '#/state/layerPanelStore';
import { LAYERS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { setLayersDetail } from './layerSync';

/** The one way to open the layers panel: it shows as loading until its pictures are there. */
export function openLayersPanel(engine: VynEngine | null) {
  layerPanelOpened();
  setPanelSlots(LAYERS_OPEN);
  setLayersDetail(engine, true);
}
