import { toast } from '#/components/ui/toast/toast';
import type { EngineEvents } from '#/native-package';
import { layerMirror } from '#/state/layerPanelStore';

/** The layers of which it was said since one was last locked, hidden or opened. */
const told = new Set<number>();

const WAYS_OUT = {
  locked: 'Unlock it in the layers panel to draw on it, or choose another layer there.',
  hidden: 'Show it in the layers panel to draw on it, or choose another layer there.',
};

/** Says once why the pen leaves no ink. */
export function explainRefusedStroke({ layer, why }: EngineEvents['strokeRefused']) {
  if (told.has(layer)) return;
  told.add(layer);
  const name = layerMirror.layers.find(({ id }) => id === layer)?.name ?? 'This layer';
  toast.warning(`${name} is ${why}`, { id: 'stroke-refused', description: WAYS_OUT[why] });
}

export function layerBarsChanged() {
  told.clear();
  toast.dismiss('stroke-refused');
}
