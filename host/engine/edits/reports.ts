/** How the engine tells of items. Every edit raises its events through these. */
import type { Item } from '#/native-package/engineTypes';
import type { Context } from '../context.ts';
import { isEmpty, tidy } from '../document/geometry.ts';
import { ownBox, rotationOf } from '../document/nodes.ts';
import { membersFirst, withMembers } from '../document/order.ts';
import type { Node } from '../model.ts';

const ADDED = { stroke: 'strokeCopy', text: 'text', richtext: 'text', image: 'image', group: 'group' } as const;

/** `byPen`: only a stroke that the local pen has just drawn counts as one. */
export function reportAdded({ events }: Context, node: Node, byPen = false) {
  for (const { id, kind } of membersFirst(node)) {
    events.emit('itemAdded', { itemId: id, type: byPen ? 'stroke' : ADDED[kind] });
  }
}

export function reportRemoved({ events }: Context, node: Node) {
  for (const { id } of withMembers(node)) events.emit('itemRemoved', { itemId: id });
}

function reportPlaces({ events, view }: Context, nodes: readonly Node[], sized: boolean) {
  if (nodes.length === 0 || !events.isHeard('itemsTransformed')) return;
  const items = nodes.map((node) => {
    const box = ownBox(node);
    const { minX, minY, maxX, maxY } = isEmpty(box) ? { minX: 0, minY: 0, maxX: 0, maxY: 0 } : box;
    return {
      id: node.id,
      live: false as const,
      x: tidy(minX * view.dpr),
      y: tidy(minY * view.dpr),
      cssX: tidy(minX),
      cssY: tidy(minY),
      width: sized ? tidy((maxX - minX) * view.dpr) : 0,
      height: sized ? tidy((maxY - minY) * view.dpr) : 0,
      rotation: rotationOf(node),
    };
  });
  events.emit('itemsTransformed', { items });
}

export const reportMoved = (context: Context, nodes: readonly Node[]) => reportPlaces(context, nodes, true);

/** A place without a size: whoever keeps copies reads the items again, and no room hears of it. */
export const reportTouched = (context: Context, nodes: readonly Node[]) => reportPlaces(context, nodes, false);

export function present({ drawing }: Context, ids: readonly Item[]): Node[] {
  return ids.flatMap((id) => drawing.get(id) ?? []);
}
