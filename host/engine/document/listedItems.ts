/** The items as the layer list tells them, in texts of a few siblings each: an edit writes only those beside it anew. */
import { DEEPEST_GROUP } from '#/native-package/bearable';
import type { LayerItem } from '#/native-package/engineTypes';
import type { Node } from '../model.ts';
import { indexOfOrder, siblingsAt } from './order.ts';

const SIBLINGS = 100;

/** The siblings from that order up to the next block's; the first one has whoever lies below it, too. */
interface Block {
  order: number;
  /** None once one of them reads differently, has come or has gone. */
  text: string | null;
}

/** `depth`: so many groups lie around the siblings. */
const listings = new WeakMap<readonly Node[], { depth: number; blocks: Block[] }>();

function itemText(node: Node, depth: number): string {
  const { id, kind, visible, locked, opacity, owner } = node;
  const item: LayerItem = { id, type: kind === 'richtext' ? 'text' : kind, visible, locked, opacity };
  if (owner) item.owner = owner;
  const text = JSON.stringify(item);
  if (kind !== 'group') return text;
  // Members of groups that lie deeper than anybody makes them are not listed: no panel could show them.
  const members = depth < DEEPEST_GROUP ? listedItems(node.children, depth + 1) : '';
  return `${text.slice(0, -1)},"children":[${members}]}`;
}

/** Blocks of equal size for the siblings between two places. */
function written(siblings: readonly Node[], start: number, end: number, depth: number): Block[] {
  const count = Math.ceil((end - start) / SIBLINGS);
  const edge = (index: number) => start + Math.round(((end - start) * index) / count);
  return Array.from({ length: count }, (_, index) => {
    const nodes = siblings.slice(edge(index), edge(index + 1));
    return { order: nodes[0].order, text: nodes.map((node) => itemText(node, depth)).join() };
  });
}

/** Unlike `join`, it copies none of the texts. */
export const listed = (texts: readonly string[]) => texts.reduce((all, text) => (all ? `${all},${text}` : text), '');

/** Joined by commas. */
export function listedItems(siblings: readonly Node[], depth = 0): string {
  if (siblings.length === 0) return '';
  const known = listings.get(siblings);
  const before = known?.depth === depth ? known.blocks : [{ order: 0, text: null }];
  const blocks = before.flatMap((block, place) => {
    if (block.text !== null) return block;
    const next = before[place + 1];
    const start = place > 0 ? indexOfOrder(siblings, block.order) : 0;
    return written(siblings, start, next ? indexOfOrder(siblings, next.order) : siblings.length, depth);
  });
  listings.set(siblings, { depth, blocks });
  return listed(blocks.map(({ text }) => text!));
}

/** To be called when an item reads differently in the list, has come, or is about to go. */
export function listAnew(node: Node) {
  for (let at: Node | null = node; at; at = at.parent) {
    const blocks = listings.get(siblingsAt(at))?.blocks;
    if (!blocks) continue;
    const place = indexOfOrder(blocks, at.order);
    const holder = blocks[place]?.order === at.order ? place : Math.max(0, place - 1);
    blocks[holder].text = null;
  }
}

/** Their orders are new. */
export const listAllAnew = (siblings: readonly Node[]) => listings.delete(siblings);
