/**
 * The finished drawing at one zoom and turn, as square pictures: of its layers, alone or joined, and one of everything
 * flattened on its background. Panning only moves the flat ones.
 */
import type { Item } from '#/native-package/engineTypes';
import { leavesOf } from '../document/order.ts';
import type { Box, Content, LayerNode, Leaf, Node } from '../model.ts';
import {
  applyFrame,
  boxToPixels,
  clipRect,
  type Frame,
  finishDrawing,
  joinRects,
  pixelsToBox,
  type Rect,
} from './frame.ts';
import type { PaintLeaf } from './leaves.ts';
import {
  changedLayers,
  divide,
  including,
  isSameStack,
  type Part,
  piecesOf,
  type Shown,
  shownLayers,
} from './parts.ts';
import {
  giveBack,
  type Look,
  lay,
  type Picture,
  PLAIN,
  TILE,
  takePicture,
  WHOLE,
  wipe,
  within,
} from './tilePicture.ts';

/** More items than this are painted in slices, behind the picture that is shown meanwhile. */
const AT_ONCE = 300;
const PER_SLICE = 24;
/** So many items are painted together with live ink that comes between joined layers. */
const FEW = 100;
/** One megabyte each. Many layers leave less for what lies beside the view. */
const MOST_PICTURES = 128;
/** Layers under other people's pens that have pictures of their own in a tile. */
const MOST_LIVE = 2;

/** By the names of their parts. */
type Inks = Map<string, Picture>;

/** What a part still lacks: a picture that is there, or the items of one layer. */
interface Piece {
  part: Part;
  layer: LayerNode;
  look: Look;
  made?: Picture;
  /** Found when the job goes on to paint. */
  leaves?: Leaf[];
}

/** New pictures for a tile. The old ones are shown, and kept up to date, until all are there. */
interface Job {
  stack: readonly Shown[];
  parts: readonly Part[];
  inks: Inks;
  /** The parts that are made anew. */
  fresh: Set<string>;
  pieces: Piece[];
  /** For a layer on its way into a joined part. */
  raw: Picture | null;
  /** What the new pictures don't show yet. */
  missed: Map<LayerNode, Rect>;
  /** The part of the tile that will look different. */
  stale: Rect | null;
  /** The sheet's count of changes when it began. */
  changes: number;
}

interface Tile {
  readonly column: number;
  readonly row: number;
  readonly frame: Frame;
  /** The layers as the tile shows them, and how they share its pictures. */
  stack: readonly Shown[];
  parts: readonly Part[];
  inks: Inks;
  /** Layers that have ink here, or had. */
  inked: Set<LayerNode>;
  /** Layers under other people's pens. */
  readonly live: Set<LayerNode>;
  /** Layers may have to share the pictures otherwise. */
  undivided: boolean;
  flat: Picture | null;
  /** Shows the content as it is, but for `added` and `damaged`. */
  sharp: boolean;
  added: Leaf[];
  damaged: Map<LayerNode, Rect>;
  /** Layers of which too much is damaged to mend it. */
  readonly worn: Set<LayerNode>;
  /** The part of `flat` that is out of date. */
  stale: Rect | null;
  job: Job | null;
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

const holds = ({ layers }: Part, layer: LayerNode) => layers.some((shown) => shown.layer === layer);
const isJoined = ({ layers }: Part) => layers.length > 1;
const lookOf = (part: Part) => (isJoined(part) ? PLAIN : part.layers[0]);

/** Gives each piece the items of its layer. */
function handOut(found: readonly Leaf[], pieces: readonly Piece[]) {
  const takers = new Map(pieces.map((piece) => [piece.layer, piece]));
  for (const piece of pieces) piece.leaves = [];
  for (const leaf of found) {
    const piece = takers.get(leaf.layer);
    if (!piece?.made) piece?.leaves?.push(leaf);
  }
}

function addRect<K>(rects: Map<K, Rect>, key: K, rect: Rect) {
  rects.set(key, joinRects(rects.get(key) ?? null, rect)!);
}

export class Sheet {
  private readonly tiles = new Map<string, Tile>();
  /** Layers with ink that is not in the pictures yet. One per tile: a canvas that was just drawn elsewhere is copied
   * whole at its next change. */
  private readonly mixed = new Map<Tile, Picture>();
  private stack: readonly Shown[];
  private active: LayerNode;
  /** The layer that was active before, or changed last: soon it may be wanted again. */
  private recent: LayerNode;
  private papers = 0;
  private changes = 0;

  /** `most` = how many layers have pictures of their own in each tile. */
  constructor(
    readonly scale: number,
    readonly rotation: number,
    private readonly tools: SheetTools,
    private readonly most: () => number,
  ) {
    this.stack = shownLayers(tools.content.layers);
    this.active = this.recent = tools.content.activeLayer;
  }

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
        stack: [],
        parts: [],
        inks: new Map(),
        inked: new Set(),
        live: new Set(),
        undivided: true,
        flat: null,
        sharp: false,
        added: [],
        damaged: new Map(),
        worn: new Set(),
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
    return this.pictures + Math.min(this.stack.length, this.most()) < MOST_PICTURES;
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

  /** Nobody draws any more; layers that stood alone for it may share pictures again. */
  endMixing() {
    giveBack(this.mixed.values());
    this.mixed.clear();
    if (this.pictures <= MOST_PICTURES) return;
    for (const tile of this.tiles.values()) {
      if (tile.live.size > 0) tile.undivided = true;
      tile.live.clear();
    }
  }

  private discard(tile: Tile) {
    giveBack(tile.inks.values());
    if (tile.flat) giveBack([tile.flat]);
    this.giveUp(tile);
  }

  private giveUp(tile: Tile) {
    if (!tile.job) return;
    giveBack(tile.job.inks.values());
    if (tile.job.raw) giveBack([tile.job.raw]);
    tile.job = null;
  }

  dispose() {
    giveBack(this.mixed.values());
    for (const tile of this.tiles.values()) this.discard(tile);
    this.tiles.clear();
  }

  // ------------------------------------------------------------- what has changed

  append(node: Node) {
    for (const leaf of leavesOf(node))
      for (const tile of this.tiles.values()) {
        const rect = this.rectOf(tile, leaf.bounds);
        if (!rect) continue;
        this.inkComes(tile, leaf.layer);
        if (tile.sharp) tile.added.push(leaf);
        const part = this.partInTheMaking(tile, leaf.layer);
        if (!part) continue;
        tile.job!.fresh.add(part.name);
        if (isJoined(part)) addRect(tile.job!.missed, leaf.layer, rect);
        else {
          const { pieces } = tile.job!;
          const last = pieces.at(-1);
          // Without leaves: they will be looked for, and this one found.
          if (last?.part === part || (last && !last.leaves)) last.leaves?.push(leaf);
          else pieces.push({ part, layer: leaf.layer, look: PLAIN, leaves: [leaf] });
        }
      }
  }

  damage(layer: LayerNode, box: Box) {
    for (const tile of this.tiles.values()) {
      const rect = this.rectOf(tile, box);
      if (!rect) continue;
      this.inkComes(tile, layer);
      if (tile.sharp) addRect(tile.damaged, layer, rect);
      const part = this.partInTheMaking(tile, layer);
      if (!part) continue;
      tile.job!.fresh.add(part.name);
      addRect(tile.job!.missed, layer, rect);
    }
  }

  private inkComes(tile: Tile, layer: LayerNode) {
    if (tile.inked.has(layer)) return;
    tile.inked.add(layer);
    tile.undivided = true;
    if (!tile.sharp) return;
    const hasPlace = (parts?: readonly Part[]) => parts?.some((part) => holds(part, layer));
    // It has its place at once; a job that knows nothing of it begins again.
    if (!hasPlace(tile.parts) || !hasPlace(tile.job?.parts)) this.giveUp(tile);
    if (hasPlace(tile.parts)) return;
    const parts = including(tile.parts, layer, this.stack);
    for (const [i, { name }] of tile.parts.entries()) {
      const ink = tile.inks.get(name);
      if (!ink || parts.some((part) => part.name === name)) continue;
      tile.inks.delete(name);
      tile.inks.set(parts[i].name, ink);
    }
    tile.parts = parts;
  }

  /** The part that will show the layer once the tile's job is done, unless its picture is there already. */
  private partInTheMaking({ job, sharp }: Tile, layer: LayerNode): Part | undefined {
    return job?.parts.find((part) => holds(part, layer) && (!sharp || job.fresh.has(part.name)));
  }

  /** Layers have changed: the ink stands, what was made of it does not. */
  recompose() {
    const { layers, activeLayer } = this.tools.content;
    const stack = shownLayers(layers);
    const [changed, ...others] = changedLayers(this.stack, stack);
    if (changed && others.length === 0) this.recent = changed;
    if (activeLayer !== this.active) this.recent = this.active;
    this.active = activeLayer;
    if (!isSameStack(this.stack, stack)) this.stack = stack;
    this.divideAnew();
  }

  changePaper() {
    this.papers++;
    this.stack = [...this.stack];
    this.divideAnew();
  }

  private divideAnew() {
    this.changes++;
    for (const tile of this.tiles.values()) tile.undivided = true;
  }

  /** Somebody draws on the layer there: it gets pictures of its own. */
  isDrawnOn(layer: LayerNode, box: Box) {
    if (layer === this.active) return;
    for (const tile of this.tiles.values()) {
      if (tile.live.has(layer) || tile.live.size >= MOST_LIVE || !this.rectOf(tile, box)) continue;
      tile.live.add(layer);
      tile.undivided = true;
    }
  }

  private rectOf(tile: Tile, box: Box): Rect | null {
    return clipRect(boxToPixels(tile.frame, box), TILE, TILE);
  }

  // ------------------------------------------------------------- painting

  /** Brings little changes into the pictures of a sharp tile; much is left to a job. */
  refresh(tile: Tile) {
    this.addNew(tile);
    this.mend(tile);
    // A job goes on, else lasting changes would keep it from ever ending; what it missed is made up for afterwards.
    if (tile.job?.changes !== this.changes && (tile.undivided || tile.worn.size > 0)) this.startJob(tile);
  }

  /** Paints towards the present content until the time is up; true = nothing is left to do on this tile. */
  work(tile: Tile, until: number): boolean {
    if (tile.sharp) this.refresh(tile);
    else if (!tile.job) this.startJob(tile);
    if (!tile.job) return true;
    if (!this.run(tile, tile.job, until)) return false;
    // What looks different waits for the others in view.
    if (tile.sharp && tile.job.stack !== tile.stack) return true;
    this.takeOver(tile, tile.job);
    return tile.damaged.size === 0 && !tile.undivided;
  }

  /** Whether its pictures show all that is there. */
  isComplete({ sharp, worn, stack, inked, parts }: Tile): boolean {
    const isShown = ({ layer, opacity }: Shown) =>
      opacity <= 0 || !inked.has(layer) || parts.some((part) => holds(part, layer));
    return sharp && worn.size === 0 && stack.every(isShown);
  }

  /** What layers look like changes everywhere at once, as soon as all of these tiles are ready for it. */
  settle(tiles: readonly Tile[]) {
    const jobs = tiles.flatMap(({ sharp, job }) => (sharp && job ? [job] : []));
    if (jobs.some(({ pieces }) => pieces.length > 0)) return;
    for (const tile of tiles) if (tile.sharp && tile.job) this.takeOver(tile, tile.job);
  }

  private startJob(tile: Tile) {
    const { stack } = this;
    const paper = String(this.papers);
    const found = tile.sharp ? null : this.find(tile, WHOLE);
    if (found) tile.inked = new Set(found.map(({ layer }) => layer));
    tile.undivided = false;
    const used = [this.active, this.recent, ...tile.live];
    const parts = divide(stack, { inked: tile.inked, most: this.most(), used, paper });
    const there = tile.parts.filter(
      (part) => tile.inks.has(part.name) && !part.layers.some(({ layer }) => tile.worn.has(layer)),
    );
    const names = new Set(there.map(({ name }) => name));
    const missing = parts.filter(
      (part) => !names.has(part.name) && part.layers.some(({ layer }) => tile.inked.has(layer)),
    );
    const { job } = tile;
    const stale = tile.stack === stack && this.isComplete(tile) ? null : WHOLE;
    if (job?.fresh.size === missing.length && missing.every(({ name }) => job.fresh.has(name))) {
      // They are on the way: a slider that moves on does not make the job begin again.
      Object.assign(job, { stack, parts, stale, changes: this.changes });
      return;
    }
    this.giveUp(tile);
    const pieces = missing.flatMap((part): Piece[] => {
      if (!isJoined(part)) return [{ part, layer: part.layers[0].layer, look: PLAIN }];
      return piecesOf(part, there, paper).map(({ shown, made }) => {
        const { layer } = shown;
        if (!made) return { part, layer, look: shown };
        return { part, layer, look: isJoined(made) ? PLAIN : shown, made: tile.inks.get(made.name) };
      });
    });
    const fresh = new Set(missing.map(({ name }) => name));
    if (found) handOut(found, pieces);
    const begun = { inks: new Map(), raw: null, missed: new Map(), changes: this.changes };
    tile.job = { ...begun, stack, parts, fresh, pieces, stale };
    if (pieces.length === 0 && tile.sharp && tile.stack === stack) this.takeOver(tile, tile.job);
  }

  /** True = all pictures are made. */
  private run(tile: Tile, job: Job, until: number): boolean {
    for (let piece = job.pieces[0]; piece; piece = job.pieces[0]) {
      if (!piece.leaves) handOut(this.find(tile, WHOLE), job.pieces);
      const { part, look, made, leaves = [] } = piece;
      const joins = isJoined(part);
      if (joins && !made) job.raw ??= this.newInk(tile);
      const ink = made ?? (joins ? job.raw! : this.inkOf(job.inks, tile, part.name));
      while (leaves.length > 0) {
        for (const leaf of leaves.splice(0, PER_SLICE)) if (this.isHere(leaf)) this.paint(ink, leaf);
        finishDrawing(ink);
        if (performance.now() > until) return false;
      }
      if (joins) {
        const known = job.inks.has(part.name);
        const joined = this.inkOf(job.inks, tile, part.name);
        if (part.paper && !known) this.tools.paintBackdrop(joined, tile.frame, WHOLE);
        lay(joined, ink, look, WHOLE);
        finishDrawing(joined);
        if (ink === job.raw) wipe(ink);
      }
      job.pieces.shift();
      if (performance.now() > until) break;
    }
    return job.pieces.length === 0;
  }

  /** The new pictures take the place of the old ones. */
  private takeOver(tile: Tile, job: Job) {
    const inks: Inks = new Map();
    for (const { name } of job.parts) {
      const ink = job.inks.get(name) ?? tile.inks.get(name);
      if (ink) inks.set(name, ink);
    }
    const kept = new Set(inks.values());
    giveBack([...tile.inks.values(), ...job.inks.values()].filter((ink) => !kept.has(ink)));
    if (job.raw) giveBack([job.raw]);
    for (const { layer } of job.parts.filter(({ name }) => job.fresh.has(name)).flatMap(({ layers }) => layers)) {
      tile.damaged.delete(layer);
      tile.worn.delete(layer);
    }
    for (const [layer, rect] of job.missed) addRect(tile.damaged, layer, rect);
    const stale = joinRects(tile.stale, job.stale);
    Object.assign(tile, { stack: job.stack, parts: job.parts, inks, stale, sharp: true, job: null });
  }

  private isHere = (leaf: Leaf) => this.tools.content.get(leaf.id) === leaf && !this.tools.isElsewhere(leaf.id);

  private addNew(tile: Tile) {
    const added = tile.added;
    tile.added = [];
    for (const leaf of added) {
      const part = tile.parts.find((each) => holds(each, leaf.layer));
      const rect = this.rectOf(tile, leaf.bounds);
      if (!part || !rect || !this.isHere(leaf)) continue;
      this.paint(this.inkOf(tile.inks, tile, part.name), leaf);
      tile.stale = joinRects(tile.stale, rect);
      // Among joined layers it shows at once, and lies in its place as soon as that is mended.
      if (isJoined(part)) addRect(tile.damaged, leaf.layer, rect);
    }
  }

  private mend(tile: Tile) {
    const rects = new Map<Part, Rect>();
    for (const [layer, rect] of tile.damaged) {
      const part = tile.parts.find((each) => holds(each, layer));
      if (part) addRect(rects, part, rect);
      // No picture shows it; the one that will is made of what is there by then.
      else tile.damaged.delete(layer);
    }
    for (const [part, rect] of rects) {
      if (part.layers.some(({ layer }) => tile.worn.has(layer))) continue;
      const leaves = this.find(tile, rect).filter((leaf) => holds(part, leaf.layer));
      if (leaves.length > AT_ONCE) {
        for (const { layer } of part.layers) tile.worn.add(layer);
        continue;
      }
      const ink = this.inkOf(tile.inks, tile, part.name);
      within(ink, rect);
      if (part.paper) this.tools.paintBackdrop(ink, tile.frame, rect);
      else ink.clearRect(rect.x, rect.y, rect.width, rect.height);
      if (isJoined(part)) this.join(ink, tile, rect, part.layers, leaves);
      else {
        applyFrame(ink, tile.frame);
        for (const leaf of leaves) this.paint(ink, leaf);
      }
      ink.restore();
      finishDrawing(ink);
      for (const { layer } of part.layers) tile.damaged.delete(layer);
      tile.stale = joinRects(tile.stale, rect);
    }
  }

  private find(tile: Tile, rect: Rect): Leaf[] {
    const { content, isElsewhere } = this.tools;
    return content.search(pixelsToBox(tile.frame, rect), true).filter((leaf) => !isElsewhere(leaf.id));
  }

  /** A picture that draws in canvas units. */
  private newInk(tile: Tile): Picture {
    const ink = takePicture();
    applyFrame(ink, tile.frame);
    return ink;
  }

  private inkOf(inks: Inks, tile: Tile, name: string): Picture {
    let ink = inks.get(name);
    if (!ink) {
      ink = this.newInk(tile);
      inks.set(name, ink);
    }
    return ink;
  }

  private paint(ink: Picture, leaf: Leaf) {
    this.tools.paintLeaf(ink, leaf, this.scale);
  }

  // ------------------------------------------------------------- showing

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
  compose(target: Picture, tile: Tile, rect: Rect, x: number, y: number, extras: readonly Extra[] = []) {
    within(target, { ...rect, x: x + rect.x, y: y + rect.y });
    const frame = { ...tile.frame, x: tile.frame.x + x, y: tile.frame.y + y };
    this.tools.paintBackdrop(target, frame, { ...rect, x: x + rect.x, y: y + rect.y });
    const standsAlone = ({ layer }: Extra) => tile.parts.some((part) => !isJoined(part) && holds(part, layer));
    const leaves = extras.every(standsAlone) ? null : this.find(tile, rect);
    if (leaves && leaves.length <= FEW) this.join(target, tile, rect, tile.stack, leaves, extras, x, y);
    else this.layParts(target, tile, rect, extras, x, y);
    target.restore();
  }

  private layParts(target: Picture, tile: Tile, rect: Rect, extras: readonly Extra[], x: number, y: number) {
    const rank = (layer: LayerNode) => tile.stack.findIndex((shown) => shown.layer === layer);
    const partUnder = ({ layer }: Extra) =>
      tile.parts.findLast(({ layers }) => rank(layers[0].layer) <= rank(layer)) ?? tile.parts[0];
    for (const part of tile.parts) {
      const look = lookOf(part);
      if (look.opacity <= 0) continue;
      const own = extras.filter((extra) => partUnder(extra) === part);
      const ink = tile.inks.get(part.name);
      if (own.length > 0) lay(target, this.mix(tile, rect, own, ink), look, rect, x, y);
      else if (ink) lay(target, ink, look, rect, x, y);
    }
  }

  /** Puts some items together, layer by layer, over what is there. */
  private join(
    target: Picture,
    tile: Tile,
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
      const isPlain = shown.opacity === 1 && shown.blendMode === 0 && live.length === 0;
      if (isPlain && !own.some((leaf) => leaf.kind === 'stroke' && leaf.isEraser)) {
        applyFrame(target, { ...tile.frame, x: tile.frame.x + x, y: tile.frame.y + y });
        for (const leaf of own) this.paint(target, leaf);
        continue;
      }
      const layer = this.newInk(tile);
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
  private mix(tile: Tile, rect: Rect, extras: readonly Extra[], ink: Picture | undefined): Picture {
    const layer = this.mixed.get(tile) ?? takePicture();
    this.mixed.set(tile, layer);
    within(layer, rect);
    layer.clearRect(rect.x, rect.y, rect.width, rect.height);
    if (ink) layer.drawImage(ink.canvas, 0, 0);
    this.paintExtras(layer, tile, rect, extras);
    layer.restore();
    return layer;
  }

  private paintExtras(layer: Picture, tile: Tile, rect: Rect, extras: readonly Extra[]) {
    layer.resetTransform();
    for (const extra of extras) {
      layer.save();
      extra.paint(layer, tile.frame.x, tile.frame.y, rect);
      layer.restore();
    }
  }
}
