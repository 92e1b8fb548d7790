/** The layer list as the script reads it. */
import type { LayerItem, LayerRecord } from '#/native-package/engineTypes';
import type { Events } from '../events.ts';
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
    revision: layer.revision,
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

/** Tells of the list once after each turn in which it has come to read differently. */
export function createLayerList(events: Events, drawing: () => Drawing) {
  let told = '';
  const list = {
    /** While the items are listed too. */
    detail: false,
    changed: () =>
      events.afterTurn('layersChanged', () => {
        const text = layersText(drawing(), list.detail);
        if (text === told) return null;
        told = text;
        return text;
      }),
    /** Whoever opens the panel hears of the items also when nothing else has changed. */
    tellAgain() {
      told = '';
      list.changed();
    },
  };
  return list;
}
