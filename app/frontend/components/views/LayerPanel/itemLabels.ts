/** What the layers panel calls the items. */
import type { LayerItem, LayerRecord } from '#/lib/layers/layerModel';
import { countUntil, remember } from './lookups';

/** Where a copy that was made in the panel comes from. */
export interface DupRelation {
  sourceItemId: number;
  /** Counts the copies of that source, from 1. */
  copyNumber: number;
}

export type DupRelations = ReadonlyMap<number, DupRelation>;

/** Ascending, for each type. */
const idsByType = remember(({ children }: LayerRecord) => {
  const ids = new Map<string, number[]>();
  const collect = (items: readonly LayerItem[]) => {
    for (const { id, type, children } of items) {
      const list = ids.get(type);
      if (list) list.push(id);
      else ids.set(type, [id]);
      if (children) collect(children);
    }
  };
  collect(children);
  for (const list of ids.values()) list.sort((a, b) => a - b);
  return ids;
});

/**
 * "stroke #2", each type counted by itself in the order in which the items were made, whatever layer they are on. A copy
 * isn't counted: "stroke #2[1]". Worked out for the items that are asked for: there may be thousands.
 */
export function buildItemLabels(layers: readonly LayerRecord[], relations: DupRelations) {
  const lists = layers.map(idsByType);
  const upTo = (type: string, last: number) =>
    lists.reduce((count, ids) => count + countUntil(ids.get(type) ?? [], (id) => id > last), 0);
  const isThere = (type: string, id: number) => upTo(type, id) > upTo(type, id - 1);

  return function labelOf(id: number, type: string): string {
    const relation = relations.get(id);
    if (relation) {
      const { sourceItemId: source, copyNumber } = relation;
      return `${isThere(type, source) || relations.has(source) ? labelOf(source, type) : '?'}[${copyNumber}]`;
    }
    const copies = [...relations.keys()].filter((copy) => copy < id && isThere(type, copy));
    return `${type} #${upTo(type, id) - copies.length}`;
  };
}
