/** The selected items, in the order in which they were chosen. */
import type { Item } from '#/native-package/engineTypes';
import { isInside, topmost } from '../document/order.ts';
import type { Node } from '../model.ts';

export type Selection = ReturnType<typeof createSelection>;

/** `get` finds an item, `may` tells whether it can be chosen. */
export function createSelection(
  get: (id: Item) => Node | undefined,
  may: (node: Node) => boolean,
  changed: () => void,
) {
  let ids: Item[] = [];

  function replace(next: Item[]) {
    if (next.length === ids.length && next.every((id, index) => id === ids[index])) return;
    ids = next;
    changed();
  }

  /** An item whose group is selected belongs to it; a new group takes its members' places. */
  function withItem(list: readonly Item[], id: Item): readonly Item[] {
    const node = get(id);
    if (!node || !may(node)) return list;
    const chosen = new Set(list);
    for (let at: Node | null = node; at; at = at.parent) if (chosen.has(at.id)) return list;
    const others = node.kind === 'group' ? list.filter((other) => !isInside(get(other)!, node)) : list;
    return [...others, id];
  }

  return {
    get ids(): readonly Item[] {
      return ids;
    },
    nodes: () => ids.flatMap((id) => get(id) ?? []),
    select(next: readonly Item[]) {
      const nodes = next.flatMap((id) => get(id) ?? []).filter(may);
      replace(topmost(nodes).map(({ id }) => id));
    },
    add(id: Item) {
      replace([...withItem(ids, id)]);
    },
    clear() {
      replace([]);
    },
    /** Items have gone: those that were selected leave the selection. */
    dropMissing() {
      replace(ids.filter(get));
    },
  };
}
