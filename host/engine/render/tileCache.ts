/**
 * The finished drawing at one zoom and turn, as square pictures: of its layers, alone or joined, and one of everything
 * flattened on its background. Panning only moves the flat ones.
 */
import { BLEND_MODE } from '#/native-package/engineCodes';
import { leavesOf } from '../document/order.ts';
import type { Box, Content, LayerNode, Leaf, Node } from '../model.ts';
import { Composer, type Painted, type PaintTools } from './composer.ts';
import { applyFrame, boxToPixels, clipRect, finishDrawing, joinRects, type Rect } from './frame.ts';
import {
  changedLayers,
  divide,
  holds,
  including,
  isJoined,
  isSameStack,
  type Part,
  piecesOf,
  type Shown,
  shownLayers,
} from './sharedPictures.ts';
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
/** One megabyte each. Many layers leave less for what lies beside the view. */
const MOST_PICTURES = 128;
/** Layers under other people's pens that have pictures of their own in a tile. */
const MOST_LIVE = 2;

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
  inks: Painted['inks'];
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

interface Tile extends Painted {
  readonly column: number;
  readonly row: number;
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

/** Whether new ink on the layer simply covers the whole picture. */
export function liesOnTop({ layers }: Content, layer: LayerNode): boolean {
  const above = layers.slice(layers.indexOf(layer) + 1);
  return (
    layer.opacity === 1 &&
    layer.blendMode === BLEND_MODE.Normal &&
    above.every((other) => !other.visible || other.children.length === 0)
  );
}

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
  readonly composer: Composer;
  private readonly tiles = new Map<string, Tile>();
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
    private readonly tools: PaintTools,
    private readonly most: () => number,
  ) {
    this.composer = new Composer(scale, tools);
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
    this.composer.rest();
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
    this.composer.rest();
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
    const found = tile.sharp ? null : this.composer.find(tile.frame, WHOLE);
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
      if (!piece.leaves) handOut(this.composer.find(tile.frame, WHOLE), job.pieces);
      const { part, look, made, leaves = [] } = piece;
      const joins = isJoined(part);
      if (joins && !made) job.raw ??= this.composer.newInk(tile.frame);
      const ink = made ?? (joins ? job.raw! : this.inkOf(job.inks, tile, part.name));
      while (leaves.length > 0) {
        for (const leaf of leaves.splice(0, PER_SLICE)) if (this.isHere(leaf)) this.composer.paint(ink, leaf);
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
    const inks: Painted['inks'] = new Map();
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
      this.composer.paint(this.inkOf(tile.inks, tile, part.name), leaf);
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
      const leaves = this.composer.find(tile.frame, rect).filter((leaf) => holds(part, leaf.layer));
      if (leaves.length > AT_ONCE) {
        for (const { layer } of part.layers) tile.worn.add(layer);
        continue;
      }
      const ink = this.inkOf(tile.inks, tile, part.name);
      within(ink, rect);
      if (part.paper) this.tools.paintBackdrop(ink, tile.frame, rect);
      else ink.clearRect(rect.x, rect.y, rect.width, rect.height);
      if (isJoined(part)) this.composer.join(ink, tile, rect, part.layers, leaves);
      else {
        applyFrame(ink, tile.frame);
        for (const leaf of leaves) this.composer.paint(ink, leaf);
      }
      ink.restore();
      finishDrawing(ink);
      for (const { layer } of part.layers) tile.damaged.delete(layer);
      tile.stale = joinRects(tile.stale, rect);
    }
  }

  private inkOf(inks: Painted['inks'], tile: Tile, name: string): Picture {
    let ink = inks.get(name);
    if (!ink) {
      ink = this.composer.newInk(tile.frame);
      inks.set(name, ink);
    }
    return ink;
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
      this.composer.compose(tile.flat, tile, outdated, 0, 0);
      finishDrawing(tile.flat);
    }
    tile.stale = null;
    return tile.flat.canvas;
  }
}
