/** All that a saved drawing has besides its items. */
import type { Context } from '../context.ts';
import { layersText } from '../document/layerList.ts';
import { wireOf } from '../document/record.ts';
import type { ImageNode, LayerNode } from '../model.ts';
import type { ActiveBrush } from '../tools/activeBrush.ts';
import type { GuideState } from '../workspace/guide.ts';
import type { WorkspaceState } from '../workspace/workspace.ts';

interface Modules {
  context: Context;
  workspace: WorkspaceState;
  guide: GuideState;
  brush: ActiveBrush;
}

/** Those that bring their picture along name none. */
function sourcesOf({ src, sealed }: ImageNode): string[] {
  const source = sealed ? /"src":"([^"]+)"/.exec(sealed.members)?.[1] : src;
  return !source || source.startsWith('data:') ? [] : [source];
}

/** `layerId` gives the ids under which the layers are saved. */
export function describeDrawing({ context, workspace, guide, brush }: Modules, layerId: (layer: LayerNode) => number) {
  const { drawing, selection, view } = context;
  const { panX, panY, zoom, rotation } = view;
  const { width, opacity, smoothness, color } = brush.state;
  const records: object[] = JSON.parse(layersText(drawing, false));
  return {
    version: 3,
    viewport: { panX, panY, zoom, rotation },
    layers: records.map((record, index) => {
      const layer = drawing.layers[index];
      return { ...record, revision: undefined, id: layerId(layer), wire: layer.wire || undefined };
    }),
    activeLayerId: layerId(drawing.activeLayer),
    workspace: workspace.snapshot(),
    brush: { id: brush.id, width, opacity, smoothness, color: [...color, brush.alpha] },
    overlays: guide.overlays,
    selectedWireIds: selection.nodes().map(wireOf),
    // So that whoever looks for pictures without a use need not read the whole drawing.
    pictures: [...new Set([...drawing.images].flatMap(sourcesOf))],
  };
}
