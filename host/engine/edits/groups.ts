/** Putting items into groups and taking groups apart. */
import type { Item } from '#/native-package/engineTypes';
import { type Context, isUndoable, mayChange } from '../context.ts';
import { newGroup } from '../document/nodes.ts';
import { comparePainting, isTooDeep, type Place, siblingIndex } from '../document/order.ts';
import type { GroupNode, Node } from '../model.ts';
import { own, removeEmptied } from './presence.ts';
import { reportTouched } from './reports.ts';

export function createGrouping(context: Context) {
  const { drawing, history, events, selection } = context;

  /** Groups outside, whose members have come or gone. */
  const stillGroups = (groups: (GroupNode | null)[]) =>
    [...new Set(groups)].filter((group): group is GroupNode => group !== null && group.children.length > 0);

  /** Both directions, on the members that are still there. One without a place outside goes where the group stands. */
  function grouping(group: GroupNode, members: { node: Node; outside?: Place; inside?: Place }[]) {
    // Taken once, while the group has its place, so that join can put it back there after part has
    // removed it.
    const place = drawing.placeOf(group);

    // Gives false where no member is left, with nothing changed, and also where only some could be
    // joined.
    function join() {
      const left = members.filter(({ node }) => drawing.has(node));
      if (left.length === 0) return false;
      drawing.insert(group, place);
      // Read before the moves, after which each parent would be the group itself.
      const others = left.map(({ node }) => node.parent);
      for (const each of left) {
        // Noted again at each join, so part brings members back to where they last stood.
        each.outside = drawing.placeOf(each.node);
        drawing.move(each.node, each.inside ?? drawing.placeAt(group.layer, group, group.children.length));
      }
      events.emit('itemAdded', { itemId: group.id, type: 'group' });
      reportTouched(context, [group, ...stillGroups([group.parent, ...others])]);
      selection.select([group.id]);
      return left.length === members.length;
    }

    function part() {
      if (!drawing.has(group)) return false;
      // Moving children out changes the group's own list, so a copy is walked.
      const children = [...group.children];
      const wasSelected = selection.ids.includes(group.id);
      const known = new Map(members.map((each) => [each.node, each]));
      for (const child of children) {
        const member = known.get(child);
        if (member) member.inside = drawing.placeOf(child);
        // A child without a noted place goes right below the group. The index is read again for
        // each: with the group at 2, the first takes 2, the group shifts to 3, and the next takes
        // 3, which keeps their order.
        drawing.move(child, member?.outside ?? drawing.placeAt(group.layer, group.parent, siblingIndex(group)));
      }
      // Removed last, because the places above are worked out from its layer, parent and index.
      drawing.remove(group);
      events.emit('itemRemoved', { itemId: group.id });
      reportTouched(context, [...children, ...stillGroups(children.map((child) => child.parent))]);
      if (wasSelected) selection.select(children.map(({ id }) => id));
      return true;
    }

    const items = [group.id, ...members.map(({ node }) => node.id)];
    return { join, part, items };
  }

  // Members start without outside places, so they come out where the group stands. Part notes
  // their inside places, which undo needs to restore the order.
  function ungroup(group: GroupNode) {
    const { join, part, items } = grouping(
      group,
      group.children.map((node) => ({ node })),
    );
    part();
    if (isUndoable(context)) history.record({ items, undo: join, redo: part });
  }

  return {
    /** The new group stands where its topmost member stood. */
    groupSelection(): Item {
      const ranks = new Map(drawing.layers.map((layer, rank) => [layer, rank]));
      const nodes = selection.nodes().filter((node) => mayChange(context, node));
      if (nodes.length < 2) return 0;
      // Sorted so that the last is the topmost, and so that join, which appends members without an
      // inside place, keeps the painting order.
      nodes.sort((a, b) => ranks.get(a.layer)! - ranks.get(b.layer)! || comparePainting(a, b));
      const top = nodes.at(-1)!;
      const group = newGroup([]);
      // The parent is set early only for the depth test; a refusal here leaves the drawing
      // untouched.
      if (isTooDeep(nodes, Object.assign(group, { parent: top.parent }))) return 0;
      own(context, group);
      Object.assign(group, drawing.placeAt(top.layer, top.parent, siblingIndex(top) + 1));
      // Each member remembers its own layer and parent, so a selection from several layers can be
      // taken apart again.
      const members = nodes.map((node) => ({ node, outside: drawing.placeOf(node) }));
      const { join, part, items } = grouping(group, members);
      join();
      if (isUndoable(context)) history.record({ items, undo: part, redo: join });
      removeEmptied(context);
      return group.id;
    },

    ungroupSelection() {
      for (const node of selection.nodes()) if (node.kind === 'group' && mayChange(context, node)) ungroup(node);
    },

    ungroup(id: Item) {
      const node = drawing.get(id);
      if (node?.kind === 'group' && mayChange(context, node)) ungroup(node);
    },
  };
}
