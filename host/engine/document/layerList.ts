/** The layer list as the script reads it. */
import { DEEPEST_GROUP } from '#/native-package/bearable';
import type { LayerItem, LayerRecord } from '#/native-package/engineTypes';
import type { Events } from '../events.ts';
import type { LayerNode, Node } from '../model.ts';
import type { Drawing } from './drawing.ts';

/** Members of groups that lie deeper than anybody makes them are not listed: no panel could show them. */
function listItem(node: Node, depth = 0): LayerItem {
  const { id, kind, visible, locked, opacity, owner } = node;
  const item: LayerItem = { id, type: kind === 'richtext' ? 'text' : kind, visible, locked, opacity };
  if (owner) item.owner = owner;
  if (kind === 'group')
    item.children = depth < DEEPEST_GROUP ? node.children.map((each) => listItem(each, depth + 1)) : [];
  return item;
}

const written = new WeakMap<LayerNode, { revision: number; text: string }>();

/** The items of a layer, written once for each of its revisions: an edit leaves the other layers' thousands alone. */
function itemsText(layer: LayerNode): string {
  const { revision, children } = layer;
  const known = written.get(layer);
  if (known?.revision === revision) return known.text;
  const text = JSON.stringify(children.map((node) => listItem(node)));
  written.set(layer, { revision, text });
  return text;
}

/** All but the items, which read as before while the revision stands. */
const recordsOf = (drawing: Drawing): string[] =>
  drawing.layers.map((layer) => {
    const record: Omit<LayerRecord, 'children'> = {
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
    };
    return JSON.stringify(record).slice(0, -1);
  });

export function layersText(drawing: Drawing, detail: boolean): string {
  const pieces = recordsOf(drawing).flatMap((record, place) => [
    place > 0 ? ',' : '[',
    record,
    ',"children":',
    detail ? itemsText(drawing.layers[place]) : '[]',
    '}',
  ]);
  // One copy of what may be a long text.
  return [...pieces, ']'].join('');
}

/** Tells of the list once after each turn in which it has come to read differently. */
export function createLayerList(events: Events, drawing: () => Drawing) {
  let told = '';
  const list = {
    /** While the items are listed too. */
    detail: false,
    changed: () =>
      events.afterTurn('layersChanged', () => {
        const state = `${list.detail}${recordsOf(drawing()).join()}`;
        if (state === told) return null;
        told = state;
        return layersText(drawing(), list.detail);
      }),
    /** Whoever opens the panel hears of the items also when nothing else has changed. */
    tellAgain() {
      told = '';
      list.changed();
    },
  };
  return list;
}
