/** Items that come and go. An item that comes back is the same one, as it stood when it went. */
import type { Item } from '#/native-package/engineTypes';
import { type Context, isUndoable, mayChange } from '../context.ts';
import { type Place, topmost, withMembers } from '../document/order.ts';
import type { Change } from '../history/history.ts';
import type { GroupNode, Node } from '../model.ts';
import { present, reportAdded, reportRemoved, reportTouched } from './reports.ts';

/** What was taken off the canvas, in that order. */
type Taken = { node: Node; place: Place }[];

/** Takes the nodes away with their members, and groups that are empty then. Gives the way back. */
function take({ drawing }: Context, nodes: readonly Node[]): Taken {
  return drawing.batch(() => {
    const taken: Taken = [];
    // From the front: a long row of siblings closes up fastest so.
    for (const node of topmost(nodes).reverse()) {
      let next: Node | null = drawing.has(node) ? node : null;
      while (next) {
        const parent: GroupNode | null = next.parent;
        taken.push({ node: next, place: drawing.placeOf(next) });
        drawing.remove(next);
        next = parent?.children.length === 0 ? parent : null;
      }
    }
    return taken;
  });
}

function bringBack({ drawing }: Context, taken: Taken): Node[] {
  drawing.batch(() => {
    for (const { node, place } of taken.toReversed()) drawing.insert(node, place);
  });
  return topmost(taken.map(({ node }) => node).reverse());
}

/** A group that was joined reads differently now. */
function reportCome(context: Context, nodes: readonly Node[], byPen = false) {
  for (const node of nodes) reportAdded(context, node, byPen);
  reportTouched(context, [...new Set(nodes.flatMap((node) => node.parent ?? []))]);
}

/** A group before its members. */
function reportTaken(context: Context, taken: Taken) {
  for (const { node } of taken.toReversed()) reportRemoved(context, node);
}

/** One change for all of them. */
function presence(context: Context, all: readonly Node[], taken: Taken): Change {
  const remove = () => {
    const nodes = all.filter(context.drawing.has);
    taken = take(context, nodes);
    reportTaken(context, taken);
    context.selection.dropMissing();
    return nodes.length === all.length;
  };
  const restore = () => {
    const back = bringBack(context, taken);
    reportCome(context, back);
    return true;
  };
  const items = all.flatMap((node) => withMembers(node).map(({ id }) => id));
  return { items, name: 'removal', undo: restore, redo: remove };
}

const addition = (removal: Change): Change => ({
  ...removal,
  name: 'addition',
  undo: removal.redo,
  redo: removal.undo,
});

/** Gives a new node its owner. */
export function own({ mode }: Context, node: Node) {
  if (mode.remote || mode.filling) return;
  for (const each of withMembers(node)) each.owner = mode.user;
}

/** Adds new nodes as one change and tells of them. */
export function addNodes(context: Context, nodes: readonly { node: Node; place: Place }[], byPen = false) {
  const { drawing } = context;
  for (const { node } of nodes) own(context, node);
  const insertAll = () => {
    for (const { node, place } of nodes) drawing.insert(node, place);
  };
  // A single one on top only adds its ink.
  if (nodes.length === 1) insertAll();
  else drawing.batch(insertAll);
  const added = nodes.map(({ node }) => node);
  if (isUndoable(context)) context.history.record(addition(presence(context, added, [])));
  reportCome(context, added, byPen);
}

export function addOnTop(context: Context, node: Node, byPen = false) {
  addNodes(context, [{ node, place: context.drawing.placeOnTop(context.drawing.activeLayer) }], byPen);
}

/** Removes nodes as one change. `silent` when another event tells of it. */
export function removeNodes(context: Context, nodes: readonly Node[], silent = false) {
  if (nodes.length === 0) return;
  const taken = take(context, nodes);
  if (isUndoable(context)) context.history.record(presence(context, nodes, taken));
  if (silent) return;
  reportTaken(context, taken);
  // Whoever counts items would miss those that came before in the same step.
  reportTouched(context, present(context, context.history.addedThisTurn()));
  context.selection.dropMissing();
}

export function removeItems(context: Context, ids: readonly Item[]) {
  removeNodes(
    context,
    present(context, ids).filter((node) => mayChange(context, node)),
  );
}

/** Groups that have just lost their last member go by themselves. */
export const removeEmptied = (context: Context) => removeNodes(context, context.drawing.takeEmptied());

/** The same after a step back or forth, which is no change of its own: peers may have taken what else was in them. */
export function dropEmptied(context: Context) {
  reportTaken(context, take(context, context.drawing.takeEmptied()));
  context.selection.dropMissing();
}
