/** Whole drawings: applied from texts, saved in pieces, and opened from them again. */
import type { ApplyReply, Item, Layer } from '#/native-package/engineTypes';
import type { Context } from '../context.ts';
import { isRecord } from '../document/members.ts';
import { membersFirst } from '../document/order.ts';
import { PackedPoints, packPoints } from '../document/packed.ts';
import { itemStart, itemText, pointsBehind } from '../document/record.ts';
import type { LayerNode, Node } from '../model.ts';
import { keepForGood } from '../storage/keepForGood.ts';
import { rows } from '../storage/rows.ts';
import { holdDrawing, type Piece, type SavedDrawing, saveDrawing, savedDrawing } from '../storage/savedDrawings.ts';
import { buildNodes, type Element } from './build.ts';

/** The saved drawing that the canvas shows: what has not changed since need not be written again. */
interface Link {
  key: string;
  saved: SavedDrawing | null;
  /** The ids under which items and layers stand there. */
  items: Map<Item, number>;
  layers: Map<Layer, number>;
  /** Saved items that gave no item of the canvas; they go with the next save. */
  stale: number[];
}

/** `head` gives all that a drawing has besides its items; it is asked with the ids that layers have there. */
export function createDocuments(
  context: Context,
  head: (layerId: (layer: LayerNode) => number) => object,
  applied: (nodes: readonly Node[]) => void,
) {
  const { drawing, maker, shelf, events } = context;
  let link: Link | null = null;

  /** Everything is read before anything changes. */
  function apply(elements: readonly unknown[], layers: Record<string, Layer>) {
    const { tops, made } = buildNodes(elements, maker, (id) => drawing.layer(layers[id]) ?? drawing.activeLayer);
    drawing.load(tops);
    const reply: Required<ApplyReply> = { ids: {}, groups: [], missingBrushes: [] };
    const missing = new Set<string>();
    for (const { node } of made) {
      if (node.wire) reply.ids[node.wire] = node.id;
      if (node.kind === 'stroke' && node.brushId && !shelf.get(node.brushId)) missing.add(node.brushId);
    }
    reply.missingBrushes.push(...missing);
    events.emit('itemsRestored');
    applied(made.map(({ node }) => node));
    return { made, reply: JSON.stringify(reply) };
  }

  function readPiece({ start, points }: Piece): Element {
    const element = JSON.parse(`${start}${points && '[]'}}`);
    if (points) element.points = new PackedPoints(points);
    return element;
  }

  function pieceOf(node: Node, { items, layers }: Link): Piece {
    const lid = items.get(node.id)!;
    const layer = layers.get(node.layer.id)!;
    const parent = node.parent ? items.get(node.parent.id)! : 0;
    const points = pointsBehind(node);
    const start = itemStart(node, lid, layer);
    return { lid, layer, parent, order: node.order, start, points: points ? packPoints(points) : '' };
  }

  /** New items and layers take their own ids along: these are never given twice, and lie above all that were read. */
  function nameAll({ items, layers }: Link, nodes: Iterable<Node>) {
    for (const node of nodes) if (!items.has(node.id)) items.set(node.id, node.id);
    for (const { id } of drawing.layers) {
      if (!layers.has(id)) layers.set(id, Math.max(0, ...layers.values()) + 1);
    }
  }

  /** The saved items that are on the canvas no more. */
  function takeGone({ items, stale }: Link): number[] {
    const gone = stale.splice(0);
    for (const id of drawing.edited) {
      const lid = items.get(id);
      if (lid === undefined || drawing.get(id)) continue;
      gone.push(lid);
      items.delete(id);
    }
    return gone;
  }

  return {
    /** Throws on an unreadable text, and has changed nothing then. */
    applyText(items: string, layers: string): string {
      const elements = JSON.parse(items);
      if (!Array.isArray(elements)) throw new Error('A document holds a list of items');
      return apply(elements, readLayers(layers)).reply;
    },

    /** "" when nothing readable is saved there. */
    applySaved(key: string, layers: string): string {
      const saved = savedDrawing(key);
      const pieces = saved?.read();
      if (!pieces) return '';
      let elements: Element[];
      let layerIds: Record<string, Layer>;
      try {
        elements = [...pieces.values()].map(readPiece);
        layerIds = readLayers(layers);
      } catch (error) {
        console.error('A saved drawing is unreadable', error);
        return '';
      }
      const wasEmpty = drawing.size === 0;
      const { made, reply } = apply(elements, layerIds);
      holdDrawing(key);
      link = null;
      if (!wasEmpty) return reply;

      const stale = new Set(pieces.keys());
      const next: Link = { key, saved, items: new Map(), layers: new Map(), stale: [] };
      for (const [id, layer] of Object.entries(layerIds)) next.layers.set(layer, Number(id));
      drawing.edited.clear();
      for (const { node, element } of made) {
        const piece = pieces.get(element.lid as number)!;
        stale.delete(piece.lid);
        next.items.set(node.id, piece.lid);
        const stands = piece.order === node.order && next.layers.get(node.layer.id) === piece.layer;
        if (!stands) drawing.edited.add(node.id);
      }
      next.stale.push(...stale);
      link = next;
      return reply;
    },

    /** Writes what is new since the last time, all of it together. */
    save(key: string) {
      rows.mustAccept();
      const saved = savedDrawing(key);
      const known = link && link.key === key && link.saved === saved ? link : null;
      const next: Link = known ?? { key, saved, items: new Map(), layers: new Map(), stale: [] };
      const changed = known ? [...drawing.edited].flatMap((id) => drawing.get(id) ?? []) : [...drawing.nodes()];
      nameAll(next, changed);
      const text = JSON.stringify(head((layer) => next.layers.get(layer.id)!));
      const pieces = changed.map((node) => pieceOf(node, next));
      next.saved = saveDrawing(key, text, pieces, known ? takeGone(known) : undefined);
      rows.delete(`text:${key}`);
      drawing.edited.clear();
      link = next;
      keepForGood();
    },

    itemTexts: () => drawing.layers.flatMap((layer) => layer.children.flatMap(membersFirst).map(itemText)),
  };
}

function readLayers(text: string): Record<string, Layer> {
  const layers: unknown = JSON.parse(text || '{}');
  return isRecord(layers) ? (layers as Record<string, Layer>) : {};
}
