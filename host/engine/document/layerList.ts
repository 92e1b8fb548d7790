/** The layer list as the script reads it. */
import type { LayerItem, LayerRecord } from '#/native-package/engineTypes';
import type { Node } from '../model.ts';
import type { Drawing } from './drawing.ts';

function listItem(node: Node): LayerItem {
  const { id, kind, visible, locked, opacity, owner } = node;
  const item: LayerItem = { id, type: kind === 'richtext' ? 'text' : kind, visible, locked, opacity };
  if (owner) item.owner = owner;
  if (kind === 'group') item.children = node.children.map(listItem);
  return item;
}

export function layersText(drawing: Drawing, detail: boolean): string {
  const records: LayerRecord[] = drawing.layers.map((layer) => ({
    id: layer.id,
    name: layer.name,
    visible: layer.visible,
    locked: layer.locked,
    opacity: layer.opacity,
    blend_mode: layer.blendMode,
    parent_id: 0,
    is_group: false,
    has_erasers: drawing.hasErasers(layer),
    active: layer === drawing.activeLayer,
    children: detail ? layer.children.map(listItem) : [],
  }));
  return JSON.stringify(records);
}
