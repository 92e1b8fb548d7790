/** What the records of a room change, whether they come from others or were made here. */
import type { StampedCall } from './ownRecords';
import type { CollabEvents, RecordEvent } from './protocol';
import type { ItemKind, RoomTree } from './roomTree';
import type { LayerOp, WireItem } from './wire';

/**
 * The two batches aren't among the results of `changeOf`, but go through the same functions as
 * single changes.
 */
type ChangeEvent = RecordEvent | 'CanvasStateBatch' | 'LayerOpsBatch';

/**
 * Builds one member per event instead of one type with two loose unions, so testing `event` also
 * narrows `payload` in the functions below.
 */
export type RoomChange = {
  [Event in ChangeEvent]: { event: Event; payload: CollabEvents[Event] };
}[ChangeEvent];

/** An own change as the others hear of it. */
export function changeOf(call: StampedCall): RoomChange {
  // Taken apart together as constants, so each case on `method` knows the types of its `args`.
  const { method, args } = call;
  switch (method) {
    case 'SendStroke':
      return { event: 'StrokeAdded', payload: { payload: args[0] } };
    case 'RemoveStrokes':
      return { event: 'StrokesRemoved', payload: { itemIds: args[0] } };
    case 'ReplaceItems':
      return { event: 'ItemsReplaced', payload: args[0] };
    case 'TextFinalized':
      return { event: 'TextFinalized', payload: { textId: args[0], box: args[1] } };
    case 'TextRemoved':
      return { event: 'TextRemoved', payload: { textId: args[0] } };
    case 'ImageAdded':
      return { event: 'ImageAdded', payload: args[0] };
    case 'ItemTransformed':
      return { event: 'ItemTransformed', payload: { itemId: args[0], transform: args[1] } };
    case 'ItemPropertyChanged':
      return { event: 'ItemPropertyChanged', payload: { itemId: args[0], property: args[1], value: args[2] } };
    case 'ItemReordered':
      return { event: 'ItemReordered', payload: { itemId: args[0], action: args[1] } };
    case 'ItemsFlipped': {
      const [itemIds, axis, centerX, centerY] = args;
      return { event: 'ItemsFlipped', payload: { itemIds, axis, centerX, centerY } };
    }
    case 'ApplyItemsTransform': {
      // The arguments are told apart by position alone, and most are plain numbers: swapping two
      // names here would go unnoticed and move items differently than for the others.
      const [itemIds, pivotX, pivotY, translateX, translateY, scaleX, scaleY, rotation] = args;
      const move = { pivotX, pivotY, translateX, translateY, scaleX, scaleY, rotation };
      return { event: 'ApplyItemsTransform', payload: { itemIds, ...move } };
    }
    case 'LayerOp':
      return { event: 'LayerOp', payload: { payload: args[0] } };
    case 'ClearCanvas':
      return { event: 'CanvasCleared', payload: {} };
  }
}

/** Items that a change brings or writes whole, with all that can be said of them. */
export function writtenItems({ event, payload }: RoomChange): WireItem[] {
  if (event === 'StrokeAdded') return [payload.payload];
  if (event === 'ItemsReplaced') return payload.added;
  // The id and kind come after the spread, so they win over whatever the box carries.
  if (event === 'TextFinalized') return [{ ...payload.box, id: payload.textId, kind: 'text' }];
  // Transforms, property changes and the like name an item without describing it whole, so they
  // give an empty list.
  return event === 'CanvasStateBatch' ? payload.items : [];
}

/**
 * Gives one operation and a batch the same form, in the order in which they must be applied.
 */
export function layerOpsOf({ event, payload }: RoomChange): LayerOp[] {
  if (event === 'LayerOp') return [payload.payload];
  return event === 'LayerOpsBatch' ? payload.ops : [];
}

/**
 * An item without a kind is a stroke; text, images and the rest are 'other'.
 */
const kindOf = ({ kind = 'stroke' }: WireItem): ItemKind => (kind === 'stroke' ? kind : 'other');

/**
 * Library items never enter the tree, and a group is entered through its children. `isOld` is set
 * for items of a canvas state, not for newly made ones.
 */
function put(tree: RoomTree, item: WireItem, isOld = false) {
  if (item.kind === 'media-library-item') return;
  if (item.kind === 'group') tree.group(item.id, item.children);
  else tree.add(item.id, kindOf(item), item.layerWire, isOld);
}

function replace(tree: RoomTree, removed: string[], added: WireItem[]) {
  // The pieces of one stroke lie where it lay; of several strokes, whose they are is told by the moves that follow.
  const [only] = removed.length === 1 ? removed : [];
  // Looked up before anything is removed, because the old item marks the place for the new ones.
  // With several removed items, or one that has no parent, the new ones stay where `put` adds
  // them.
  const parent = only && tree.parentOf(only);
  for (const item of added) {
    put(tree, item);
    // The index is read anew for each piece, as every insertion pushes the old item back. In [a,
    // x, b], p goes to 1 and q to 2, which gives [a, p, q, x, b].
    if (parent) tree.move(item.id, parent, tree.members(parent).indexOf(only));
  }
  // Last, so that [a, p, q, x, b] becomes [a, p, q, b] with the pieces in their order.
  for (const id of removed) tree.remove(id);
}

function changeLayers(tree: RoomTree, op: LayerOp) {
  // Without an index the new layer goes to the end.
  if (op.op === 'create') tree.addLayer(op.layer, op.index ?? tree.layers.length);
  if (op.op === 'remove') tree.removeLayer(op.layer);
  if (op.op === 'reorder') tree.moveLayer(op.layer, op.index);
  if (op.op === 'moveItem') {
    // A group that the tree doesn't know as one is passed over, and the item goes to the layer
    // named in the same operation.
    const isInGroup = op.group !== undefined && tree.isGroup(op.group);
    // Infinity stands for the end of the list when no index is given, whatever its length.
    tree.move(op.item, isInGroup ? op.group! : op.layer, op.index ?? Number.POSITIVE_INFINITY);
  }
}

/** What the change does to layers, groups and order. The same changes in the same order give everybody the same tree. */
export function arrange(tree: RoomTree, { event, payload }: RoomChange) {
  // Events without a case, such as transforms, flips and property changes, leave the tree as it
  // is.
  switch (event) {
    case 'StrokeAdded':
      return put(tree, payload.payload);
    case 'TextFinalized':
      return tree.add(payload.textId, 'other', payload.box.layerWire);
    case 'CanvasStateBatch':
      // Marks the items as old, unlike those of `StrokeAdded` and `ItemsReplaced`.
      for (const item of payload.items) put(tree, item, true);
      return;
    case 'ItemsReplaced':
      return replace(tree, payload.removed, payload.added);
    case 'StrokesRemoved':
      for (const id of payload.itemIds) tree.remove(id);
      return;
    case 'TextRemoved':
      return tree.remove(payload.textId);
    case 'ItemReordered': {
      const parent = tree.parentOf(payload.itemId);
      // Moves within the present parent: 'back' means index 0, and any other action means the end.
      // An item without a known parent is ignored.
      if (parent) tree.move(payload.itemId, parent, payload.action === 'back' ? 0 : tree.members(parent).length);
      return;
    }
    case 'CanvasCleared':
      return tree.clearStrokes();
    case 'LayerOp':
      return changeLayers(tree, payload.payload);
    case 'LayerOpsBatch':
      // One after another, since a later operation may refer to a layer that an earlier one
      // created.
      for (const op of payload.ops) changeLayers(tree, op);
      return;
  }
}
