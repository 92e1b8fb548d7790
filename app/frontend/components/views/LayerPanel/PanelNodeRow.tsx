/*
 * Turns a row of the tree into a layer section or an item row and ties its buttons to the
 * operations found in `PanelCtx`. The tree hands down the row's state and its two toggles as
 * props; the other actions come through the context. The memo compares contents, so a rebuilt tree
 * leaves equal rows alone.
 */
import { memo, useContext } from 'react';
import { View } from 'react-native';
import { Once } from '#/components/ui/Once';
import { PanelCtx, type PanelOperations } from '#/state/LayerPanelContext';
import { StyleSheet } from '#/styling';
import { ItemRow, isSameItem } from './ItemRow';
import { isSameLayer, LayerSection } from './LayerSection';
import type { TreeRow } from './LayerTree';
import type { ItemPanelNode, LayerPanelNode } from './panelNodes';

interface PanelNodeRowProps extends TreeRow {
  /** Of an item. */
  label: string;
}

/** One row of the tree, tied to what the panel can do. */
export const PanelNodeRow = memo(function PanelNodeRow(row: PanelNodeRowProps) {
  // The memo doesn't hold back a context change: a new value, after a cut for instance, renders
  // the row again though its props are equal.
  const operations = useContext(PanelCtx);
  if (!operations) return null;
  // Without a `top` the row stays in the flow, as a layer's own row does. The first item has `top`
  // 0 and must still be placed, hence the comparison with undefined.
  const { node, hidden, top } = row;
  return (
    <View style={[top !== undefined && [styles.placed, { top }], hidden && styles.hidden]}>
      <Once when={!hidden}>
        {node.__kind === 'layer' ? layerRow(node, row, operations) : itemRow(node, row, operations)}
      </Once>
    </View>
  );
}, panelNodeRowEqual);

/**
 * Two ids are in play: the tree's toggles take the node or its string id, the panel's operations
 * the layer's own number.
 */
function layerRow(node: LayerPanelNode, row: PanelNodeRowProps, panel: PanelOperations) {
  const { id } = node.__layer;
  return (
    <LayerSection
      layer={node.__layer}
      isActive={id === panel.activeLayerId}
      isExpanded={row.isExpanded}
      checked={row.checkedValue}
      clipboard={panel.clipboard}
      readOnly={!panel.canReorder}
      onToggleExpand={() => row.onToggleExpand(node.id)}
      onToggleCheck={() => row.onToggleCheck(node)}
      onSelect={() => panel.onSelectLayer(id)}
      onToggleVisible={() => panel.onToggleLayerVisible(id)}
      onToggleLocked={() => panel.onToggleLayerLocked(id)}
      onRename={(name) => panel.onRenameLayer(id, name)}
      onDelete={() => panel.onDeleteLayer(id)}
      onPasteToLayer={() => panel.onPasteToLayer(id)}
    />
  );
}

/**
 * `depth` is one less than the level and never negative: level 3 gives 2, level 0 gives 0. Outside
 * a group there is no `onMoveOutOfGroup`.
 */
function itemRow(node: ItemPanelNode, row: PanelNodeRowProps, panel: PanelOperations) {
  const { __item: item, __parentGroupId: groupId } = node;
  const { id } = item;
  return (
    <ItemRow
      item={item}
      label={row.label}
      checked={row.checkedValue}
      depth={Math.max(0, row.level - 1)}
      isCutSource={panel.clipboard?.itemId === id}
      canPaste={panel.canPasteAt(id)}
      readOnly={!panel.canEditItem(item)}
      canReorder={panel.canReorder}
      onToggleExpand={() => row.onToggleExpand(node.id)}
      onToggleCheck={() => row.onToggleCheck(node)}
      onToggleVisible={() => panel.onToggleItemVisible(id)}
      onToggleLocked={() => panel.onToggleItemLocked(id)}
      onDelete={() => panel.onDeleteItem(id)}
      onCopy={() => panel.onCopyItem(id)}
      onLocate={() => panel.onLocateItem(id)}
      onCut={() => panel.onCutItem(id)}
      onPasteAbove={() => panel.onPasteAbove(id)}
      onPasteBelow={() => panel.onPasteBelow(id)}
      onMoveOutOfGroup={groupId === undefined ? undefined : () => panel.onMoveOutOfGroup(id, groupId)}
    />
  );
}

/** Unchanged rows are left alone whenever the tree is built anew. */
export function panelNodeRowEqual(a: PanelNodeRowProps, b: PanelNodeRowProps): boolean {
  // A prop that is added to the row must be compared here too, or rows go on showing its old
  // value. The toggles compare equal because LayerTree makes them once.
  return (
    a.label === b.label &&
    a.top === b.top &&
    a.level === b.level &&
    a.checkedValue === b.checkedValue &&
    a.isExpanded === b.isExpanded &&
    a.hidden === b.hidden &&
    a.onToggleCheck === b.onToggleCheck &&
    a.onToggleExpand === b.onToggleExpand &&
    isSameNode(a.node, b.node)
  );
}

/**
 * The parent group counts as well, since moving out of the group is bound to its id.
 */
function isSameNode(a: TreeRow['node'], b: TreeRow['node']): boolean {
  if (a === b) return true;
  if (a.__kind === 'layer') return b.__kind === 'layer' && isSameLayer(a.__layer, b.__layer);
  return b.__kind === 'item' && a.__parentGroupId === b.__parentGroupId && isSameItem(a.__item, b.__item);
}

const styles = StyleSheet.create({
  placed: { position: 'absolute', left: 0, right: 0 },
  hidden: { height: 0, overflow: 'hidden' },
});
