/** What the layers panel calls the items. */
import type { LayerItem, LayerRecord } from '#/lib/layers/layerModel';

/** Where a copy that was made in the panel comes from. */
export interface DupRelation {
  sourceItemId: number;
  /** Counts the copies of that source, from 1. */
  copyNumber: number;
}

export type DupRelations = ReadonlyMap<number, DupRelation>;

/**
 * "stroke #2", each type counted by itself in the order in which the items were made, whatever layer they are on. A copy
 * isn't counted: "stroke #2[1]".
 */
export function buildItemLabels(layers: readonly LayerRecord[], relations: DupRelations): Map<number, string> {
  const items: LayerItem[] = [];
  const collect = (list: readonly LayerItem[]) => {
    for (const item of list) {
      items.push(item);
      if (item.children) collect(item.children);
    }
  };
  for (const { children } of layers) collect(children);
  items.sort((a, b) => a.id - b.id);

  const labels = new Map<number, string>();
  const counts = new Map<string, number>();
  for (const { id, type } of items) {
    if (relations.has(id)) continue;
    const count = (counts.get(type) ?? 0) + 1;
    counts.set(type, count);
    labels.set(id, `${type} #${count}`);
  }

  const resolve = (id: number): string => {
    const known = labels.get(id);
    if (known) return known;
    const relation = relations.get(id);
    // The source has gone.
    if (!relation) return '?';
    const label = `${resolve(relation.sourceItemId)}[${relation.copyNumber}]`;
    labels.set(id, label);
    return label;
  };
  for (const { id } of items) resolve(id);
  return labels;
}
