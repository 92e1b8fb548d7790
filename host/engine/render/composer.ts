/** Puts background, layers and live ink together, from the pictures of a tile or from the items themselves. */
import { BLEND_MODE } from '#/native-package/engineCodes';
import type { Item } from '#/native-package/engineTypes';
import type { Content, LayerNode, Leaf } from '../model.ts';
import { applyFrame, type Frame, pixelsToBox, type Rect } from './frame.ts';
import type { PaintLeaf } from './paintItem.ts';
import { holds, isJoined, type Part, type Shown } from './sharedPictures.ts';
import { giveBack, lay, type Picture, PLAIN, takePicture, within } from './tilePicture.ts';

/** So many items are painted together with live ink that comes between joined layers. */
const FEW = 100;

/** A tile as it has been painted. */
export interface Painted {
  readonly frame: Frame;
  /** The layers as the tile shows them, and how they share its pictures. */
  stack: readonly Shown[];
  parts: readonly Part[];
  /** By the names of their parts. */
  inks: Map<string, Picture>;
}

/** Ink that is not in the pictures yet and lies within or over one layer. */
export interface Extra {
  layer: LayerNode;
  /** It takes away what the layer has. */
  erases: boolean;
  /** The context draws in pixels of the sheet's frame, moved by (x, y); only `rect` of it is looked at. */
  paint(context: CanvasRenderingContext2D, x: number, y: number, rect: Rect): void;
}

export interface PaintTools {
  content: Content;
  paintLeaf: PaintLeaf;
  paintBackdrop(context: CanvasRenderingContext2D, frame: Frame, rect: Rect): void;
  /** One colour everywhere: filling is as quick as showing a picture of it. */
  isPlain(): boolean;
  /** Just now someone else draws the item: it is under a transform, or under a pen. */
  isElsewhere(id: Item): boolean;
}

export class Composer {
  /** Layers with ink that is not in the pictures yet. One per tile: a canvas that was just drawn elsewhere is copied
   * whole at its next change. */
  private readonly mixed = new Map<Painted, Picture>();

  constructor(
    private readonly scale: number,
    private readonly tools: PaintTools,
  ) {}

  /** Nobody draws any more. */
  rest() {
    giveBack(this.mixed.values());
    this.mixed.clear();
  }

  find(frame: Frame, rect: Rect): Leaf[] {
    const { content, isElsewhere } = this.tools;
    return content.search(pixelsToBox(frame, rect), true).filter((leaf) => !isElsewhere(leaf.id));
  }

  /** A picture that draws in canvas units. */
  newInk(frame: Frame): Picture {
    const ink = takePicture();
    applyFrame(ink, frame);
    return ink;
  }

  paint(ink: Picture, leaf: Leaf) {
    this.tools.paintLeaf(ink, leaf, this.scale);
  }

  /** Puts background and layers together inside `rect` of a tile; the tile's corner lands on (x, y). */
  compose(target: Picture, tile: Painted, rect: Rect, x: number, y: number, extras: readonly Extra[] = []) {
    within(target, { ...rect, x: x + rect.x, y: y + rect.y });
    const frame = { ...tile.frame, x: tile.frame.x + x, y: tile.frame.y + y };
    this.tools.paintBackdrop(target, frame, { ...rect, x: x + rect.x, y: y + rect.y });
    const standsAlone = ({ layer }: Extra) => tile.parts.some((part) => !isJoined(part) && holds(part, layer));
    const leaves = extras.every(standsAlone) ? null : this.find(tile.frame, rect);
    if (leaves && leaves.length <= FEW) this.join(target, tile, rect, tile.stack, leaves, extras, x, y);
    else this.layParts(target, tile, rect, extras, x, y);
    target.restore();
  }

  private layParts(target: Picture, tile: Painted, rect: Rect, extras: readonly Extra[], x: number, y: number) {
    const rank = (layer: LayerNode) => tile.stack.findIndex((shown) => shown.layer === layer);
    const partUnder = ({ layer }: Extra) =>
      tile.parts.findLast(({ layers }) => rank(layers[0].layer) <= rank(layer)) ?? tile.parts[0];
    for (const part of tile.parts) {
      const look = isJoined(part) ? PLAIN : part.layers[0];
      if (look.opacity <= 0) continue;
      const own = extras.filter((extra) => partUnder(extra) === part);
      const ink = tile.inks.get(part.name);
      if (own.length > 0) lay(target, this.mix(tile, rect, own, ink), look, rect, x, y);
      else if (ink) lay(target, ink, look, rect, x, y);
    }
  }

  /** Puts some items together, layer by layer, over what is there. */
  join(
    target: Picture,
    tile: Painted,
    rect: Rect,
    stack: readonly Shown[],
    leaves: readonly Leaf[],
    extras: readonly Extra[] = [],
    x = 0,
    y = 0,
  ) {
    // Each layer has another: what was just drawn elsewhere is copied whole at its next change.
    const used: Picture[] = [];
    for (const shown of stack) {
      const own = leaves.filter(({ layer }) => layer === shown.layer);
      const live = extras.filter(({ layer }) => layer === shown.layer);
      if (shown.opacity <= 0 || own.length + live.length === 0) continue;
      const isPlain = shown.opacity === 1 && shown.blendMode === BLEND_MODE.Normal && live.length === 0;
      if (isPlain && !own.some((leaf) => leaf.kind === 'stroke' && leaf.isEraser)) {
        applyFrame(target, { ...tile.frame, x: tile.frame.x + x, y: tile.frame.y + y });
        for (const leaf of own) this.paint(target, leaf);
        continue;
      }
      const layer = this.newInk(tile.frame);
      within(layer, rect);
      applyFrame(layer, tile.frame);
      for (const leaf of own) this.paint(layer, leaf);
      this.paintExtras(layer, tile, rect, live);
      layer.restore();
      lay(target, layer, shown, rect, x, y);
      used.push(layer);
    }
    giveBack(used);
  }

  /** A layer's picture with ink that is not in it yet. */
  private mix(tile: Painted, rect: Rect, extras: readonly Extra[], ink: Picture | undefined): Picture {
    const layer = this.mixed.get(tile) ?? takePicture();
    this.mixed.set(tile, layer);
    within(layer, rect);
    layer.clearRect(rect.x, rect.y, rect.width, rect.height);
    if (ink) layer.drawImage(ink.canvas, 0, 0);
    this.paintExtras(layer, tile, rect, extras);
    layer.restore();
    return layer;
  }

  private paintExtras(layer: Picture, tile: Painted, rect: Rect, extras: readonly Extra[]) {
    layer.resetTransform();
    for (const extra of extras) {
      layer.save();
      extra.paint(layer, tile.frame.x, tile.frame.y, rect);
      layer.restore();
    }
  }
}
