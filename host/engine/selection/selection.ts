/** The selected items, in the order in which they were chosen. */
import type { Item } from '#/native-package/engineTypes';
import type { Node } from '../model.ts';
import { isInside } from '../document/order.ts';

export type Selection = ReturnType<typeof createSelection>;

export function createSelection(get: (id: Item) => Node | undefined, changed: () => void) {
  let ids: Item[] = [];

  function replace(next: Item[]) {
    if (next.length === ids.length && next.every((id, index) => id === ids[index])) return;
    ids = next;
    changed();
  }

  /** An item whose group is selected belongs to it; a new group takes its members' places. */
  function withItem(list: readonly Item[], id: Item): readonly Item[] {
    const node = get(id);
    if (!node) return list;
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
      let list: readonly Item[] = [];
      const groups = next.some((id) => get(id)?.kind === 'group' || get(id)?.parent);
      if (groups) for (const id of next) list = withItem(list, id);
      else list = [...new Set(next)].filter(get);
      replace([...list]);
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
