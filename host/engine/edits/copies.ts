/** Copying, pasting and duplicating. The clipboard outlives a drawing, as long as the app runs. */
import type { Cu } from '#/native-package/engineTypes';
import { type Context, mayChange } from '../context.ts';
import { center, IDENTITY } from '../document/geometry.ts';
import { itemIds } from '../document/ids.ts';
import { boxOf, newGroup, newLeaf, newStroke } from '../document/nodes.ts';
import { comparePainting, type Place, siblingIndex } from '../document/order.ts';
import type { Node, StrokeNode } from '../model.ts';
import { shapeBeforehand } from './bodies.ts';
import { addNodes } from './presence.ts';

/** Copies, never shown themselves; each paste copies them again. */
let clipboard: Node[] = [];

/** A group takes its id before its members take theirs. */
function copyOf(node: Node): Node {
  const id = itemIds.take();
  if (node.kind === 'group') {
    // Members are numbered from 1 in their new group, whatever gaps their old orders had.
    const children = node.children.map((child, index) => Object.assign(copyOf(child), { order: index + 1 }));
    const { visible, locked, opacity } = node;
    const group = Object.assign(newGroup(children, id), { visible, locked, opacity });
    for (const child of children) child.parent = group;
    return group;
  }
  // Identity, place and bounds belong to the source and are left behind. With an empty wire the
  // copy goes by a name made from its own new id.
  const { id: _, layer: __, parent: ___, order: ____, bounds: _____, ...fields } = node;
  if (node.kind === 'stroke') return newStroke({ ...(fields as StrokeNode), points: node.points, wire: '' }, id);
  return newLeaf({ ...fields, wire: '' } as never, id);
}

export function createCopies(context: Context) {
  const { drawing, selection, events, view } = context;

  // Layers decide first, then the painting order within a layer. Sorts the given array itself.
  const inPaintingOrder = (nodes: Node[]) => {
    const ranks = new Map(drawing.layers.map((layer, rank) => [layer, rank]));
    return nodes.sort((a, b) => ranks.get(a.layer)! - ranks.get(b.layer)! || comparePainting(a, b));
  };

  /** Adds copies, moved by a distance, and selects them. */
  function add(copies: { node: Node; place: Place }[], tx: Cu, ty: Cu) {
    // Moved before they are added, because shapeBeforehand bypasses the drawing.
    for (const { node } of copies) shapeBeforehand(context, node, { ...IDENTITY, tx, ty });
    addNodes(context, copies);
    events.emit('itemsPasted');
    selection.select(copies.map(({ node }) => node.id));
  }

  // The middle of the whole clipboard lands on the given point, so the items keep their distances.
  // All go to the active layer, wherever they were copied from.
  function paste(x: Cu, y: Cu) {
    if (clipboard.length === 0) return;
    const middle = center(boxOf(clipboard));
    const layer = drawing.activeLayer;
    const top = drawing.placeOnTop(layer);
    // Orders that follow each other keep the clipboard's painting order: from 7 on, three items
    // get 7, 8 and 9.
    const copies = clipboard.map((node, index) => ({
      node: copyOf(node),
      place: { ...top, order: top.order + index },
    }));
    add(copies, x - middle.x, y - middle.y);
  }

  return {
    copy() {
      // With nothing selected the former clipboard stays.
      const nodes = inPaintingOrder(selection.nodes());
      if (nodes.length) clipboard = nodes.map(copyOf);
    },
    hasCopies: () => clipboard.length > 0,
    pasteAt(surfX: number, surfY: number) {
      const { x, y } = view.toCanvas(surfX, surfY);
      // One NaN or infinity in either coordinate makes the sum not finite, so this tests both.
      if (Number.isFinite(x + y)) paste(x, y);
    },
    pasteInMiddle() {
      const { x, y } = view.centre();
      paste(x, y);
    },
    /** Each copy lies right above its source. */
    duplicate(tx: Cu, ty: Cu) {
      const sources = selection.nodes().filter((node) => mayChange(context, node));
      if (sources.length === 0 || !Number.isFinite(tx + ty)) return;
      // Copies and places are worked out for all sources before the first copy is added.
      const copies = sources.map((node) => ({
        node: copyOf(node),
        place: drawing.placeAt(node.layer, node.parent, siblingIndex(node) + 1),
      }));
      add(copies, tx, ty);
    },
  };
}
