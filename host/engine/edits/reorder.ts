/** The order of items: among their siblings, and across groups and layers. */
import { type CodeOf, REORDER } from '#/native-package/engineCodes';
import type { Item, Layer } from '#/native-package/engineTypes';
import { type Context, isUndoable, mayChange } from '../context.ts';
import {
  comparePainting,
  isInside,
  isTooDeep,
  type Place,
  siblingIndex,
  siblingsAt,
  topmost,
} from '../document/order.ts';
import type { GroupNode, Node } from '../model.ts';
import { removeEmptied } from './presence.ts';
import { reportTouched } from './reports.ts';

type Direction = CodeOf<typeof REORDER>;

export function createOrdering(context: Context) {
  const { drawing, history, events, mode } = context;

  function reportOrder(node: Node) {
    events.emit('itemReordered', { itemId: node.id, newIndex: siblingIndex(node) });
    reportTouched(context, [node]);
  }

  /** The node itself and the groups that it left or joined read differently now. */
  function reportTreeMove(node: Node, left: GroupNode | null) {
    // The group that was left may have been emptied by the move and removed since, so groups that
    // the drawing no longer knows are dropped. The set keeps a group from being told twice when
    // the node stayed in it.
    const groups = [left, node.parent].filter((group) => group && drawing.get(group.id)) as GroupNode[];
    reportTouched(context, [...new Set([node, ...groups])]);
  }

  // Moves the node, makes the move undoable and tells of it through `tell`, which differs for a
  // change of order and a change of parent. The old place has to be read before the move, as both
  // undo and the report need it.
  function place(node: Node, to: Place, tell: (node: Node, left: GroupNode | null) => void) {
    const from = drawing.placeOf(node);
    const isOrder = from.parent === to.parent && from.layer === to.layer;
    const go = (there: Place) => () => {
      // False tells the history that the item is gone and this step could not be carried out.
      if (!drawing.has(node)) return false;
      const left = node.parent;
      // A peer has put it elsewhere since: its place among its old neighbours is no matter any more.
      if (isOrder && (left !== there.parent || node.layer !== there.layer)) return true;
      drawing.move(node, there);
      tell(node, left);
      return true;
    };
    if (isUndoable(context)) history.record({ items: [node.id], undo: go(from), redo: go(to) });
    drawing.move(node, to);
    removeEmptied(context);
    tell(node, from.parent);
  }

  /** Where the node goes among its siblings, of which those have gone before it; null = it is there already. */
  function target(node: Node, direction: Direction, gone: ReadonlySet<Node>): number | null {
    // The result is a gap in the list as it stands, with the node still in it: 0 lies before the
    // first sibling, `siblings.length` after the last.
    const siblings = siblingsAt(node);
    const index = siblingIndex(node);
    switch (direction) {
      case REORDER.Front:
        // Those moved earlier already hold the top. With 4 siblings and 1 gone, the goal is gap 3,
        // just below that one, and a node at index 2 is there already.
        return index === siblings.length - 1 - gone.size ? null : siblings.length - gone.size;
      case REORDER.Back:
        return index === gone.size ? null : gone.size;
      case REORDER.Forward:
        // In [a, b, c], a has index 0 and goes to gap 2, between b and c; gap 1 would be its own
        // spot. A neighbour that had its turn is not overtaken, or two selected items at the top
        // would swap with each other.
        return index === siblings.length - 1 || gone.has(siblings[index + 1]) ? null : index + 2;
      case REORDER.Backward:
        return index === 0 || gone.has(siblings[index - 1]) ? null : index - 1;
    }
  }

  function step(node: Node, direction: Direction, gone: ReadonlySet<Node> = new Set()) {
    const index = target(node, direction, gone);
    if (index !== null) place(node, drawing.placeAt(node.layer, node.parent, index), reportOrder);
    // A peer's move is counted by its event, also when it changes nothing.
    else if (mode.remote) reportOrder(node);
  }

  function direct(id: Item, direction: Direction) {
    const node = drawing.get(id);
    if (node && mayChange(context, node)) step(node, direction);
  }

  /** `index` counts the children as they stand now, the node itself included. */
  function moveTo(node: Node, layer: Layer, group: GroupNode | null, index: number) {
    // A given group decides the layer, whatever `layer` says. A group can't go into itself or
    // anything inside it, which would cut the branch off from its layer.
    const home = group?.layer ?? drawing.layer(layer);
    if (!home || (group && (isInside(group, node) || isTooDeep([node], group))) || !mayChange(context, node)) return;
    const siblings = siblingsAt({ layer: home, parent: group });
    // NaN becomes 0, fractions are cut off, and anything too large means the top; `moveToLayer`
    // relies on that with its huge index.
    const at = Math.max(0, Math.min(Math.trunc(index) || 0, siblings.length));
    // The gaps right below and right above the node are both where it already lies, so nothing is
    // moved, recorded or told.
    if (siblings[at] === node || siblings[at - 1] === node) return;
    place(node, drawing.placeAt(home, group, at), reportTreeMove);
  }

  return {
    toFront: (id: Item) => direct(id, REORDER.Front),
    forward: (id: Item) => direct(id, REORDER.Forward),
    backward: (id: Item) => direct(id, REORDER.Backward),
    toBack: (id: Item) => direct(id, REORDER.Back),

    /** The selected items keep their order among each other. */
    orderSelection(direction: Direction) {
      const nodes = topmost(context.selection.nodes()).filter((node) => mayChange(context, node));
      nodes.sort(comparePainting);
      // Upward moves begin with the topmost item, downward ones with the lowest, so that each
      // finds its selected neighbours already settled. Bringing a and b of [a, b, c, d] to the
      // front moves b to gap 4, then a to gap 3: [c, d, a, b].
      if (direction === REORDER.Front || direction === REORDER.Forward) nodes.reverse();
      const goneAmong = new Map<readonly Node[], Set<Node>>();
      for (const node of nodes) {
        const siblings = siblingsAt(node);
        // Counted for each list of siblings apart, since items moved inside a group take no room
        // at the top or bottom of the layer.
        const gone = goneAmong.get(siblings) ?? new Set();
        goneAmong.set(siblings, gone);
        step(node, direction, gone);
        gone.add(node);
      }
    },

    moveToParent(id: Item, layer: Layer, group: Item, index: number) {
      const node = drawing.get(id);
      // A falsy `group` gives null, which means directly on the layer. An id that is not found
      // gives undefined, and then neither line below does anything.
      const parent = group ? drawing.get(group) : null;
      if (node && parent !== undefined && parent?.kind !== undefined && parent.kind !== 'group') return;
      if (node && parent !== undefined) moveTo(node, layer, parent as GroupNode | null, index);
    },

    moveToLayer(id: Item, layer: Layer) {
      const node = drawing.get(id);
      // An item that lies directly on that layer keeps its place; one inside a group of the same
      // layer is taken out and put on top.
      if (!node || (node.parent === null && node.layer.id === layer)) return;
      moveTo(node, layer, null, Number.MAX_SAFE_INTEGER);
    },

    moveInLayer(id: Item, index: number) {
      const node = drawing.get(id);
      if (node) moveTo(node, node.layer.id, null, index);
    },
  };
}
