/** What of the tree is shown as rows, and how checks spread in it. */
import type { PanelNode } from './panelNodes';

export interface FlatRow {
  node: PanelNode;
  /** 0 for layers. */
  level: number;
  /** Something above it is folded. */
  hidden: boolean;
}

/** A node with no more than this below it folds and unfolds with a motion, for which its rows stay in the list. */
export const FOLD_THRESHOLD = 24;

export function countDescendants(node: PanelNode): number {
  return (node.children ?? []).reduce((count, child) => count + 1 + countDescendants(child), 0);
}

/** A large folded subtree costs nothing: it has no rows. */
export function flattenTree(data: readonly PanelNode[], expanded: ReadonlySet<string>): FlatRow[] {
  const rows: FlatRow[] = [];
  const walk = (nodes: readonly PanelNode[], level: number, shown: boolean) => {
    for (const node of nodes) {
      rows.push({ node, level, hidden: !shown });
      if (!node.children?.length) continue;
      const opens = shown && expanded.has(node.id);
      if (opens || countDescendants(node) <= FOLD_THRESHOLD) walk(node.children, level + 1, opens);
    }
  };
  walk(data, 0, true);
  return rows;
}

export function collectDescendantIds(node: PanelNode, ids: string[] = []): string[] {
  for (const child of node.children ?? []) {
    ids.push(child.id);
    collectDescendantIds(child, ids);
  }
  return ids;
}

/** From the layer down to the node itself; empty when it isn't there. */
export function pathTo(nodeId: string, data: readonly PanelNode[]): PanelNode[] {
  for (const node of data) {
    if (node.id === nodeId) return [node];
    const path = node.children ? pathTo(nodeId, node.children) : [];
    if (path.length > 0) return [node, ...path];
  }
  return [];
}

/** Everything below takes the node's new state; what stands above is checked exactly while all below it is. */
export function toggleCheck(checked: readonly string[], nodeId: string, data: readonly PanelNode[]): string[] {
  const next = new Set(checked);
  const put = (id: string, on: boolean) => (on ? next.add(id) : next.delete(id));
  const isChecked = !next.has(nodeId);
  const path = pathTo(nodeId, data);
  put(nodeId, isChecked);
  for (const node of path.slice(-1)) for (const id of collectDescendantIds(node)) put(id, isChecked);
  for (const above of path.slice(0, -1).reverse()) {
    put(
      above.id,
      above.children!.every((child) => next.has(child.id)),
    );
  }
  return [...next];
}
