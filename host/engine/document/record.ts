/** The texts of items, made when somebody asks. */
import type { Node, StrokeNode } from '../model.ts';
import { tidy } from './geometry.ts';
import { localWire } from './ids.ts';
import { pointsText } from './points.ts';

/** Many strokes share no look, but each is asked for its own again and again. */
const looks = new WeakMap<object, string>();

function stateText({ state }: StrokeNode): string {
  let text = looks.get(state);
  if (text === undefined) {
    text = JSON.stringify(state);
    looks.set(state, text);
  }
  return text;
}

export const wireOf = (node: Node) => node.wire || localWire(node.id);

/** A picture that a peer announced by a path of its own device: the path means nothing here and must never be read. */
const foreignPath = (node: Node) => node.kind === 'image' && node.placeholder && !/^(collab|https?):/.test(node.src);

const inner = (members: object) => JSON.stringify(members).slice(1, -1);

function body(node: Node): string {
  if (node.kind === 'image' && node.sealed) {
    return [node.sealed.members, node.sealed.points && '"points":'].filter(Boolean).join();
  }
  switch (node.kind) {
    case 'stroke':
      return `"brushId":${JSON.stringify(node.brushId)},"brushState":${stateText(node)},"points":`;
    case 'group':
      return `"children":${JSON.stringify(node.children.map(wireOf))}`;
    case 'text': {
      const { html, fontSize, fontFamily, rotation } = node;
      const [r, g, b, a] = node.color;
      return inner({
        html,
        x: tidy(node.x),
        y: tidy(node.y),
        fontSize: tidy(fontSize),
        r,
        g,
        b,
        a,
        fontFamily,
        rotation,
      });
    }
    case 'richtext': {
      const { paragraph, html, rotation } = node;
      return inner({ paragraph, html, x: tidy(node.x), y: tidy(node.y), rotation });
    }
    case 'image':
      return inner({
        src: foreignPath(node) ? '' : node.src,
        x: tidy(node.x),
        y: tidy(node.y),
        width: tidy(node.width),
        height: tidy(node.height),
        rotation: node.rotation,
        opacity: node.opacity,
        filter: node.filter || undefined,
      });
  }
}

/** The members from "kind" on, up to the points. */
function members(node: Node, layer: number): string {
  const sealed = node.kind === 'image' ? node.sealed : undefined;
  let text = `"kind":${JSON.stringify(sealed?.kind ?? node.kind)},"layerId":${layer}`;
  if (node.owner) text += `,"owner":${JSON.stringify(node.owner)}`;
  text += `,"order":${node.order}`;
  if (!node.visible) text += ',"visible":false';
  if (node.locked) text += ',"locked":true';
  if (node.opacity !== 1 && node.kind !== 'image') text += `,"opacity":${node.opacity}`;
  if (node.mirrorY) text += ',"mirrorY":1';
  return `${text},${body(node)}`;
}

/** An item's text up to its points. */
export const itemStart = (node: Node, lid = node.id, layer = node.layer.id) =>
  // "lid" comes first, because it is looked for as text.
  `{"lid":${lid},"id":${JSON.stringify(wireOf(node))},${members(node, layer)}`;

/** What stands behind an item's text: the points of a stroke, or null. */
export function pointsBehind(node: Node): Float64Array | null {
  if (node.kind === 'stroke') return node.passingPoints;
  return (node.kind === 'image' && node.sealed?.points?.passingPoints) || null;
}

/** The item as documents hold it. */
export function itemText(node: Node): string {
  const points = pointsBehind(node);
  return `${itemStart(node)}${points ? pointsText(points) : ''}}`;
}

/** The item as rooms send it. */
export function wireText(node: Node): string {
  const text = `{${members(node, node.layer.id)}`;
  const points = pointsBehind(node);
  if (points) return `${text}${pointsText(points)}}`;
  if (node.kind === 'group') return `${text},"childIds":${JSON.stringify(node.children.map(({ id }) => id))}}`;
  return `${text}}`;
}
