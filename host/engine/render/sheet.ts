/**
 * The finished drawing at one zoom and turn, as square pictures: one per layer that has ink there, and one of everything
 * flattened on its background. Panning only moves the flat ones.
 */
import type { Item } from '#/native-package/engineTypes';
import { leavesOf } from '../document/order.ts';
import type { Box, Content, LayerNode, Leaf, Node } from '../model.ts';
import {
  applyFrame,
  boxToPixels,
  clipRect,
  createPicture,
  type Frame,
  finishDrawing,
  joinRects,
  pixelsToBox,
  type Rect,
} from './frame.ts';
import type { PaintLeaf } from './leaves.ts';

export const TILE = 512;
const WHOLE: Rect = { x: 0, y: 0, width: TILE, height: TILE };
/** More items than this are painted in slices, behind the picture that is shown meanwhile. */
const AT_ONCE = 300;
const PER_SLICE = 24;

/** One megabyte each. Many layers leave less for what lies beside the view. */
const MOST_PICTURES = 128;

export const BLEND_MODES: readonly GlobalCompositeOperation[] = [
  'source-over',
  'multiply',
  'screen',
  'overlay',
  'darken',
  'lighten',
  'color-dodge',
  'color-burn',
  'hard-light',
  'soft-light',
  'difference',
  'exclusion',
];

/** Pictures of tiles that are gone, for tiles to come: new memory is dear. */
const spare: CanvasRenderingContext2D[] = [];
const MOST_SPARE = 12;

function takePicture(): CanvasRenderingContext2D {
  const picture = spare.pop();
  picture?.reset();
  return picture ?? createPicture(TILE, TILE);
}

function giveBack(pictures: Iterable<CanvasRenderingContext2D>) {
  for (const picture of pictures) if (spare.length < MOST_SPARE) spare.push(picture);
}

type Inks = Map<LayerNode['id'], CanvasRenderingContext2D>;

interface Tile {
  readonly column: number;
  readonly row: number;
  readonly frame: Frame;
  inks: Inks;
  flat: CanvasRenderingContext2D | null;
  /** Shows the content as it is, but for `added` and `damaged`. */
  sharp: boolean;
  added: Leaf[];
  damaged: Map<LayerNode, Rect>;
  /** The part of `flat` that is out of date. */
  stale: Rect | null;
  job: { leaves: Leaf[]; next: number; inks: Inks } | null;
}

/** Ink that is not in the pictures yet and lies within or over one layer. */
export interface Extra {
  layer: LayerNode;
  /** It takes away what the layer has. */
  erases: boolean;
  /** The context draws in pixels of the sheet's frame, moved by (x, y); only `rect` of it is looked at. */
  paint(context: CanvasRenderingContext2D, x: number, y: number, rect: Rect): void;
}

export interface SheetTools {
  content: Content;
  paintLeaf: PaintLeaf;
  paintBackdrop(context: CanvasRenderingContext2D, frame: Frame, rect: Rect): void;
  /** One colour everywhere: filling is as quick as showing a picture of it. */
  isPlain(): boolean;
  /** Just now someone else draws the item: it is under a transform, or under a pen. */
  isElsewhere(id: Item): boolean;
}

/** Whether new ink on the layer simply covers the whole picture. */
export function liesOnTop({ layers }: Content, layer: LayerNode): boolean {
  const above = layers.slice(layers.indexOf(layer) + 1);
  return (
    layer.opacity === 1 &&
    layer.blendMode === 0 &&
    above.every((other) => !other.visible || other.children.length === 0)
  );
}

export class Sheet {
  private readonly tiles = new Map<string, Tile>();
  /** Layers with ink that is not in the pictures yet. One per tile: a canvas that was just drawn elsewhere is copied
   * whole at its next change. */
  private readonly mixed = new Map<Tile, CanvasRenderingContext2D>();

  constructor(
    readonly scale: number,
    readonly rotation: number,
    private readonly tools: SheetTools,
  ) {}

  /** The tiles that a region of the sheet needs, the middle first. */
  cover(rect: Rect): Tile[] {
    const found: Tile[] = [];
    for (let row = Math.floor(rect.y / TILE); row * TILE < rect.y + rect.height; row++)
      for (let column = Math.floor(rect.x / TILE); column * TILE < rect.x + rect.width; column++)
        found.push(this.tile(column, row));
    const distance = (tile: Tile) =>
      Math.hypot(
        (tile.column + 0.5) * TILE - rect.x - rect.width / 2,
        (tile.row + 0.5) * TILE - rect.y - rect.height / 2,
      );
    return found.sort((a, b) => distance(a) - distance(b));
  }

  private tile(column: number, row: number): Tile {
    const key = `${column},${row}`;
    let tile = this.tiles.get(key);
    if (!tile) {
      const frame = { x: -column * TILE, y: -row * TILE, scale: this.scale, rotation: this.rotation };
      tile = {
        column,
        row,
        frame,
        inks: new Map(),
        flat: null,
        sharp: false,
        added: [],
        damaged: new Map(),
        stale: null,
        job: null,
      };
    }
    // The oldest stand first, for `trim`.
    this.tiles.delete(key);
    this.tiles.set(key, tile);
    return tile;
  }

  private get pictures() {
    let count = 0;
    for (const { inks, flat } of this.tiles.values()) count += inks.size + (flat ? 1 : 0);
    return count;
  }

  /** Whether there is memory for a tile that nobody sees yet. */
  get hasRoom() {
    return this.pictures + this.tools.content.layers.length < MOST_PICTURES;
  }

  /** Lets the oldest tiles go, but for those in view. */
  trim(most: number, inView: readonly Tile[]) {
    for (const [key, tile] of this.tiles) {
      if (this.tiles.size <= most && this.pictures <= MOST_PICTURES) return;
      if (inView.includes(tile)) continue;
      this.discard(tile);
      this.tiles.delete(key);
    }
  }

  endMixing() {
    giveBack(this.mixed.values());
    this.mixed.clear();
  }

  private discard(tile: Tile) {
    giveBack(tile.inks.values());
    if (tile.job) giveBack(tile.job.inks.values());
    if (tile.flat) giveBack([tile.flat]);
  }

  dispose() {
    this.endMixing();
    for (const tile of this.tiles.values()) this.discard(tile);
    this.tiles.clear();
  }

  append(node: Node) {
    for (const leaf of leavesOf(node))
      for (const tile of this.tiles.values()) {
        if (!this.rectOf(tile, leaf.bounds)) continue;
        tile.job?.leaves.push(leaf);
        if (tile.sharp) tile.added.push(leaf);
      }
  }

  damage(layer: LayerNode, box: Box) {
    for (const tile of this.tiles.values()) {
      const rect = this.rectOf(tile, box);
      if (!rect) continue;
      // A job goes on, else a lasting change would keep it from ever ending; what it missed is mended afterwards.
      if (tile.sharp || tile.job) tile.damaged.set(layer, joinRects(tile.damaged.get(layer) ?? null, rect)!);
    }
  }

  /** Layers or background changed: the ink stands, what was made of it does not. */
  recompose() {
    for (const tile of this.tiles.values()) tile.stale = WHOLE;
  }

  private rectOf(tile: Tile, box: Box): Rect | null {
    return clipRect(boxToPixels(tile.frame, box), TILE, TILE);
  }

  /** Paints towards the present content until the time is up; true = nothing is left to do on this tile. */
  work(tile: Tile, until: number): boolean {
    if (tile.sharp) this.addNew(tile);
    if (tile.sharp && !tile.job) this.mend(tile);
    if (tile.sharp && !tile.job) return true;
    const job = tile.job ?? this.startJob(tile);
    while (job.next < job.leaves.length) {
      const end = Math.min(job.next + PER_SLICE, job.leaves.length);
      for (; job.next < end; job.next++) {
        const leaf = job.leaves[job.next];
        if (this.isHere(leaf)) this.paint(job.inks, tile, leaf);
      }
      for (const ink of job.inks.values()) finishDrawing(ink);
      if (performance.now() > until) return false;
    }
    giveBack(tile.inks.values());
    tile.inks = job.inks;
    tile.job = null;
    tile.added = [];
    tile.sharp = true;
    tile.stale = WHOLE;
    return tile.damaged.size === 0;
  }

  private startJob(tile: Tile) {
    tile.damaged.clear();
    tile.job = { leaves: this.find(tile, WHOLE), next: 0, inks: new Map() };
    return tile.job;
  }

  private isHere = (leaf: Leaf) => this.tools.content.get(leaf.id) === leaf && !this.tools.isElsewhere(leaf.id);

  private addNew(tile: Tile) {
    const added = tile.added;
    tile.added = [];
    for (const leaf of added) {
      if (!this.isHere(leaf)) continue;
      this.paint(tile.inks, tile, leaf);
      tile.stale = joinRects(tile.stale, this.rectOf(tile, leaf.bounds));
    }
  }

  /** Brings a picture up to date where little has changed; much is left to a job. */
  private mend(tile: Tile) {
    for (const [layer, rect] of tile.damaged) {
      const leaves = this.find(tile, rect).filter((leaf) => leaf.layer === layer);
      if (leaves.length > AT_ONCE) {
        this.startJob(tile);
        return;
      }
      const ink = this.inkOf(tile.inks, tile, layer.id);
      ink.save();
      ink.resetTransform();
      ink.beginPath();
      ink.rect(rect.x, rect.y, rect.width, rect.height);
      ink.clip();
      ink.clearRect(rect.x, rect.y, rect.width, rect.height);
      applyFrame(ink, tile.frame);
      for (const leaf of leaves) this.paint(tile.inks, tile, leaf);
      ink.restore();
      tile.stale = joinRects(tile.stale, rect);
    }
    tile.damaged.clear();
  }

  private find(tile: Tile, rect: Rect): Leaf[] {
    const { content, isElsewhere } = this.tools;
    return content.search(pixelsToBox(tile.frame, rect), true).filter((leaf) => !isElsewhere(leaf.id));
  }

  /** The picture of a layer in a tile; it draws in canvas units. */
  private inkOf(inks: Inks, tile: Tile, layer: LayerNode['id']): CanvasRenderingContext2D {
    let ink = inks.get(layer);
    if (!ink) {
      ink = takePicture();
      applyFrame(ink, tile.frame);
      inks.set(layer, ink);
    }
    return ink;
  }

  private paint(inks: Inks, tile: Tile, leaf: Leaf) {
    this.tools.paintLeaf(this.inkOf(inks, tile, leaf.layer.id), leaf, this.scale);
  }

  /** Shows a part of a finished tile; its corner lands on (x, y). */
  draw(target: CanvasRenderingContext2D, tile: Tile, rect: Rect, x: number, y: number) {
    const { width, height } = rect;
    const [left, top] = [x + rect.x, y + rect.y];
    if (tile.inks.size === 0 && this.tools.isPlain()) {
      const frame = { ...tile.frame, x: tile.frame.x + x, y: tile.frame.y + y };
      this.tools.paintBackdrop(target, frame, { x: left, y: top, width, height });
      if (tile.flat) giveBack([tile.flat]);
      tile.flat = null;
      tile.stale = null;
    } else target.drawImage(this.flatOf(tile), rect.x, rect.y, width, height, left, top, width, height);
  }

  private flatOf(tile: Tile): CanvasImageSource {
    const outdated = tile.flat ? tile.stale : WHOLE;
    tile.flat ??= takePicture();
    if (outdated) {
      this.compose(tile.flat, tile, outdated, 0, 0);
      finishDrawing(tile.flat);
    }
    tile.stale = null;
    return tile.flat.canvas;
  }

  /** Puts background and layers together inside `rect` of a tile; the tile's corner lands on (x, y). */
  compose(
    target: CanvasRenderingContext2D,
    tile: Tile,
    rect: Rect,
    x: number,
    y: number,
    extras: readonly Extra[] = [],
  ) {
    target.save();
    target.resetTransform();
    target.beginPath();
    target.rect(x + rect.x, y + rect.y, rect.width, rect.height);
    target.clip();
    const frame = { ...tile.frame, x: tile.frame.x + x, y: tile.frame.y + y };
    this.tools.paintBackdrop(target, frame, { ...rect, x: x + rect.x, y: y + rect.y });
    target.resetTransform();
    for (const layer of this.tools.content.layers) {
      if (!layer.visible || layer.opacity <= 0) continue;
      const own = extras.filter((extra) => extra.layer === layer);
      const ink = tile.inks.get(layer.id);
      if (!ink && own.length === 0) continue;
      target.globalAlpha = layer.opacity;
      target.globalCompositeOperation = BLEND_MODES[layer.blendMode] ?? 'source-over';
      const source = own.length > 0 ? this.withExtras(tile, rect, ink, own) : ink!;
      target.drawImage(
        source.canvas,
        rect.x,
        rect.y,
        rect.width,
        rect.height,
        x + rect.x,
        y + rect.y,
        rect.width,
        rect.height,
      );
    }
    target.restore();
  }

  private withExtras(tile: Tile, rect: Rect, ink: CanvasRenderingContext2D | undefined, extras: readonly Extra[]) {
    const layer = this.mixed.get(tile) ?? takePicture();
    this.mixed.set(tile, layer);
    layer.save();
    layer.resetTransform();
    layer.beginPath();
    layer.rect(rect.x, rect.y, rect.width, rect.height);
    layer.clip();
    layer.clearRect(rect.x, rect.y, rect.width, rect.height);
    if (ink) layer.drawImage(ink.canvas, 0, 0);
    for (const extra of extras) {
      layer.save();
      extra.paint(layer, tile.frame.x, tile.frame.y, rect);
      layer.restore();
    }
    layer.restore();
    return layer;
  }
}
