import { selectItems } from '#/lib/canvas/selectItems';
import { TOOL_SELECT } from '#/lib/canvas/toolModes';
import { getVynValue, type LayerRecord, type VynEngine } from '#/native-package';
import { LAYERS_OPEN } from '#/state/sidebarDock';

const isInReach = ({ visible, locked }: { visible: boolean; locked: boolean }) => visible && !locked;

/** Everything that a finger could select, on all layers. */
export function selectAll(engine: VynEngine | null) {
  if (!engine) return;
  // The items are listed for the layers panel only.
  engine.setLayerTreeDetail?.(true);
  const layers: LayerRecord[] = JSON.parse(engine.getLayersJson());
  if (getVynValue(LAYERS_OPEN) !== 1) engine.setLayerTreeDetail?.(false);
  engine.setToolMode(TOOL_SELECT);
  const items = layers.filter(isInReach).flatMap(({ children }) => children.filter(isInReach));
  selectItems(
    engine,
    items.map(({ id }) => id),
  );
}
