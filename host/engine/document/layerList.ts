/** The layer list as the script reads it. */
import { DEEPEST_GROUP } from '#/native-package/bearable';
import type { LayerItem, LayerRecord } from '#/native-package/engineTypes';
import type { Events } from '../events.ts';
import type { LayerNode, Node } from '../model.ts';
import type { Drawing } from './drawing.ts';

type OwnFields = Pick<Node, 'visible' | 'locked' | 'opacity' | 'owner'>;

const itemTexts = new WeakMap<Node, OwnFields & { text: string }>();

/** The item without its members, written anew only when it reads differently. */
function ownText(node: Node): string {
  const { id, kind, visible, locked, opacity, owner } = node;
  const known = itemTexts.get(node);
  if (known?.visible === visible && known.locked === locked && known.opacity === opacity && known.owner === owner)
    return known.text;
  const item: LayerItem = { id, type: kind === 'richtext' ? 'text' : kind, visible, locked, opacity };
  if (owner) item.owner = owner;
  const text = JSON.stringify(item);
  itemTexts.set(node, { visible, locked, opacity, owner, text });
  return text;
}

/** Members of groups that lie deeper than anybody makes them are not listed: no panel could show them. */
function itemText(node: Node, depth = 0): string {
  if (node.kind !== 'group') return ownText(node);
  const members = depth < DEEPEST_GROUP ? node.children.map((each) => itemText(each, depth + 1)) : [];
  return `${ownText(node).slice(0, -1)},"children":[${members.join()}]}`;
}

const written = new WeakMap<LayerNode, { revision: number; text: string }>();

/** The items of a layer, written once for each of its revisions: an edit leaves the other layers' thousands alone. */
function itemsText(layer: LayerNode): string {
  const { revision, children } = layer;
  const known = written.get(layer);
  if (known?.revision === revision) return known.text;
  const text = `[${children.map((node) => itemText(node)).join()}]`;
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
