/**
 * Which layers share a picture. Where few layers have ink each has its own, so that whatever happens to one shows at once.
 * Where many have, only those in use stand alone; the others between them are joined.
 */
import { BLEND_MODE } from '#/native-package/engineCodes';
import type { LayerNode } from '../model.ts';

/** A layer, and how it lies over what is below it. */
export interface Shown {
  layer: LayerNode;
  /** 0 = hidden. */
  opacity: number;
  blendMode: number;
}

/** Layers that follow one another. */
export interface Part {
  /** One has its ink as it is painted; several are put together already. */
  layers: readonly Shown[];
  /** Equal names, equal pictures. */
  name: string;
  /** Names the paper that is in the picture too, since some of the layers blend with it; else "". */
  paper: string;
}

export const shownLayers = (layers: readonly LayerNode[]): Shown[] =>
  layers.map((layer) => ({ layer, opacity: layer.visible ? layer.opacity : 0, blendMode: layer.blendMode }));

const isSame = (a: Shown, b: Shown) => a.layer === b.layer && a.opacity === b.opacity && a.blendMode === b.blendMode;

/** The layers that are new or look different from before. */
export const changedLayers = (before: readonly Shown[], now: readonly Shown[]): LayerNode[] =>
  now.filter((each) => !before.some((old) => isSame(old, each))).map(({ layer }) => layer);

export const isSameStack = (a: readonly Shown[], b: readonly Shown[]) =>
  a.length === b.length && a.every((each, i) => isSame(each, b[i]));

export const holds = ({ layers }: Part, layer: LayerNode) => layers.some((shown) => shown.layer === layer);
export const isJoined = ({ layers }: Part) => layers.length > 1;

/** `below` names the paper below them all. */
function partOf(layers: readonly Shown[], below: string): Part {
  if (layers.length === 1) return { layers, name: String(layers[0].layer.id), paper: '' };
  const paper = layers.some(({ blendMode }) => blendMode !== BLEND_MODE.Normal) ? below : '';
  const names = layers.map(({ layer, opacity, blendMode }) => `${layer.id}:${opacity}:${blendMode}`);
  return { layers, name: `${names.join()} ${paper}`, paper };
}

export interface Crowd {
  /** The layers with ink here. */
  inked: ReadonlySet<LayerNode>;
  /** Of so many each has its own picture. */
  most: number;
  /** Layers in use, the most important first. */
  used: readonly LayerNode[];
  paper: string;
}

/** Joined layers are divided into so many parts: when one layer changes, the others need no painting. */
const GROUPS = 3;

export function divide(stack: readonly Shown[], { inked, most, used, paper }: Crowd): readonly Part[] {
  if (inked.size <= most) return stack.map((each) => partOf([each], paper));
  const size = Math.ceil(stack.length / GROUPS);
  const groupOf = ({ layer }: Shown) => Math.floor(stack.findIndex((each) => each.layer === layer) / size);
  const divideAround = (alone: readonly LayerNode[]) => {
    const shown = stack.filter(({ layer, opacity }) => alone.includes(layer) || (inked.has(layer) && opacity > 0));
    const first = shown.findIndex(({ layer }) => alone.includes(layer));
    // What blends with the pictures below it can be put together with all of them only, and with the paper.
    const onPaper = shown
      .slice(0, first < 0 ? shown.length : first)
      .findLastIndex(({ blendMode }) => blendMode !== BLEND_MODE.Normal);
    const parts: Shown[][] = [];
    shown.forEach((each, i) => {
      const below = shown[i - 1];
      const isApart =
        i > onPaper &&
        (!below ||
          [each, below].some(({ layer, blendMode }) => alone.includes(layer) || blendMode !== BLEND_MODE.Normal) ||
          groupOf(each) !== groupOf(below));
      if (isApart || i === 0) parts.push([each]);
      else parts.at(-1)!.push(each);
    });
    return parts.map((layers) => partOf(layers, paper));
  };
  // Layers that blend may need many pictures; then only the first of those in use stand alone.
  let alone = used;
  let parts = divideAround(alone);
  while (alone.length > 1 && parts.length > 2 * alone.length + GROUPS) {
    alone = alone.slice(0, -1);
    parts = divideAround(alone);
  }
  return parts;
}

/**
 * The same parts with a layer that had no ink so far: between two of them, or within one, whose picture shows it already
 * but for its new ink.
 */
export function including(parts: readonly Part[], layer: LayerNode, stack: readonly Shown[]): readonly Part[] {
  const rank = (each: LayerNode) => stack.findIndex((shown) => shown.layer === each);
  const place = rank(layer);
  // It has gone with what was just being dragged on it.
  if (place < 0) return parts;
  const above = parts.findIndex(({ layers }) => rank(layers.at(-1)!.layer) > place);
  const part = parts[above];
  const isBelow = part && rank(part.layers[0].layer) > place;
  if (!part || (isBelow && !part.paper))
    return parts.toSpliced(part ? above : parts.length, 0, partOf([stack[place]], ''));
  if (stack[place].blendMode !== BLEND_MODE.Normal && !part.paper) return parts;
  const layers = [...part.layers, stack[place]].sort((a, b) => rank(a.layer) - rank(b.layer));
  return parts.with(above, partOf(layers, part.paper));
}

/**
 * What a joined part can be made from, lowest first: parts that are there, and single layers for the rest. `shown` is the
 * first layer of each.
 */
export function piecesOf({ layers }: Part, there: readonly Part[], paper: string) {
  const pieces: { shown: Shown; made?: Part }[] = [];
  for (let at = 0; at < layers.length; ) {
    const fitting = there.filter((part) => {
      const wanted = partOf(layers.slice(at, at + part.layers.length), paper);
      return wanted.name === part.name && (!part.paper || at === 0);
    });
    const made = fitting.sort((a, b) => b.layers.length - a.layers.length)[0];
    pieces.push({ shown: layers[at], made });
    at += made?.layers.length ?? 1;
  }
  return pieces;
}
