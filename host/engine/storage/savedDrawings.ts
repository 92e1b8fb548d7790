/**
 * Drawings as the engine saves them: a head, and the items' texts. What is new is written item by item, so that saving
 * after one stroke writes one stroke; now and then such rows are gathered into pages, because a browser reads few long
 * rows much faster than many short ones.
 */
import { PackedPoints } from '../document/packed.ts';
import { pointsText } from '../document/points.ts';
import { type Row, rows } from './rows.ts';

export interface Piece {
  /** The item's id in the saved drawing. */
  lid: number;
  /** The saved drawing's own layer ids. */
  layer: number;
  /** The `lid` of its group, or 0. */
  parent: number;
  order: number;
  /** The item's text up to its points, and these, packed; "" for what has none. */
  start: string;
  points: string;
}

export interface SavedDrawing {
  readonly head: string;
  read(): ReadonlyMap<number, Piece>;
  /** All that stands in it, some of it out of date. */
  texts(): Iterable<string>;
}

const PAGE_SIZE = 200;

/** By `lid`; null = gone. */
type Changes = Iterable<readonly [number, Piece | null]>;

/** Neither texts nor packed points have line breaks and tabs of their own. */
const writePage = (changes: Changes) =>
  [...changes]
    .map(([lid, piece]) =>
      piece ? [lid, piece.layer, piece.parent, piece.order, piece.start, piece.points].join('\t') : lid,
    )
    .join('\n');

function* readPage(page: string): Changes {
  for (const line of page.split('\n')) {
    const [lid, layer, parent, order, start, points] = line.split('\t');
    const place = { lid: Number(lid), layer: Number(layer), parent: Number(parent), order: Number(order) };
    yield [place.lid, start === undefined ? null : { ...place, start, points }];
  }
}

class Entry implements SavedDrawing {
  readonly pages = new Map<number, string>();
  /** Newer than all pages; null = gone. */
  readonly recent = new Map<number, Piece | null>();
  /** Most of what the pages hold is out of date. */
  #worn = false;

  constructor(
    readonly key: string,
    public head = '',
  ) {}

  read(): Map<number, Piece> {
    const pieces = new Map<number, Piece>();
    let lines = 0;
    const take = (changes: Changes) => {
      for (const [lid, piece] of changes) {
        if (piece) pieces.set(lid, piece);
        else pieces.delete(lid);
        lines++;
      }
    };
    for (const [, page] of [...this.pages].sort(([a], [b]) => a - b)) take(readPage(page));
    take(this.recent);
    this.#worn = lines > 2 * pieces.size + PAGE_SIZE;
    return pieces;
  }

  *texts() {
    yield* this.pages.values();
    for (const piece of this.recent.values()) if (piece) yield piece.start;
  }

  change(pieces: readonly Piece[], gone: readonly number[]) {
    for (const lid of gone) {
      if (this.pages.size) this.#put(lid, null);
      else this.#drop(lid);
    }
    for (const piece of pieces) this.#put(piece.lid, piece);
    // What a page writes as it leaves has to be little.
    if (this.recent.size < PAGE_SIZE || (typeof document !== 'undefined' && document.hidden)) return;
    if (this.#worn) this.replace([...this.read().values()]);
    else this.#gather();
  }

  replace(pieces: readonly Piece[]) {
    this.clear();
    for (let at = 0; at < pieces.length; at += PAGE_SIZE) {
      this.#addPage(pieces.slice(at, at + PAGE_SIZE).map((piece) => [piece.lid, piece]));
    }
  }

  writeAgain() {
    rows.set(namesOf(this.key).head, this.head);
    for (const [number, page] of this.pages) rows.set(`page:${this.key}:${number}`, page);
    for (const [lid, piece] of this.recent) rows.set(`item:${this.key}:${lid}`, piece);
  }

  clear() {
    deletePieces(this.key);
    this.pages.clear();
    this.recent.clear();
    this.#worn = false;
  }

  #gather() {
    this.#addPage(this.recent);
    // Thousands may just have come: to delete them one by one takes longer than to write the page.
    rows.deleteAll(namesOf(this.key).items);
    this.recent.clear();
  }

  #addPage(changes: Changes) {
    const number = Math.max(0, ...this.pages.keys()) + 1;
    const page = writePage(changes);
    this.pages.set(number, page);
    rows.set(`page:${this.key}:${number}`, page);
  }

  #put(lid: number, piece: Piece | null) {
    this.recent.set(lid, piece);
    rows.set(`item:${this.key}:${lid}`, piece);
  }

  #drop(lid: number) {
    if (this.recent.delete(lid)) rows.delete(`item:${this.key}:${lid}`);
  }
}

const namesOf = (key: string) => ({ head: `head:${key}`, pages: `page:${key}:`, items: `item:${key}:` });

/** Null when these rows hold no such drawing. */
export function drawingIn(found: ReadonlyMap<string, Row>, key: string): Entry | null {
  const { head, pages, items } = namesOf(key);
  if (!found.has(head)) return null;
  const entry = new Entry(key, found.get(head) as string);
  for (const [name, row] of found) {
    if (name.startsWith(pages)) entry.pages.set(Number(name.slice(pages.length)), row as string);
    else if (name.startsWith(items)) entry.recent.set(Number(name.slice(items.length)), row as Piece | null);
  }
  return entry;
}

async function readDrawing(key: string): Promise<Entry | null> {
  const { head, pages, items } = namesOf(key);
  return drawingIn(await rows.read([head], [pages, items]), key);
}

/** In memory: the drawing on the canvas, and the one that is to follow it. */
let shown: Entry | null = null;
let fetched: Entry | null = null;

rows.onCleared(() => {
  for (const entry of new Set([shown, fetched])) entry?.writeAgain();
});

const loaded = (key: string) => [shown, fetched].find((entry) => entry?.key === key) ?? null;

/** Only of drawings in memory. */
export const savedDrawing = (key: string): SavedDrawing | null => loaded(key);

/** Reads a drawing into memory, where it stays until another one is fetched. */
export async function fetchDrawing(key: string): Promise<SavedDrawing | null> {
  const entry = loaded(key) ?? (await readDrawing(key));
  // It may have been saved meanwhile.
  fetched = loaded(key) ?? entry;
  return fetched;
}

/** Without keeping it in memory. */
export const peekDrawing = async (key: string): Promise<SavedDrawing | null> => loaded(key) ?? readDrawing(key);

/** The canvas shows it now; the one before may leave the memory. */
export function holdDrawing(key: string) {
  shown = loaded(key);
}

/** All of it becomes durable together. Without `gone` the pieces are the whole drawing. */
export function saveDrawing(
  key: string,
  head: string,
  pieces: readonly Piece[],
  gone?: readonly number[],
): SavedDrawing {
  const known = loaded(key);
  const entry = known ?? new Entry(key);
  if (!known) deletePieces(key);
  entry.head = head;
  rows.set(namesOf(key).head, head);
  if (known && gone) entry.change(pieces, gone);
  else entry.replace(pieces);
  shown = entry;
  return entry;
}

function deletePieces(key: string) {
  const { pages, items } = namesOf(key);
  rows.deleteAll(pages);
  rows.deleteAll(items);
}

export function forgetDrawing(key: string) {
  if (shown?.key === key) shown = null;
  if (fetched?.key === key) fetched = null;
  rows.delete(namesOf(key).head);
  deletePieces(key);
}

/** The items' texts, layer by layer, back to front, groups after their members. */
export function pieceTexts(saved: SavedDrawing, layers: readonly number[]): string[] {
  const children = new Map<string, Piece[]>();
  for (const piece of saved.read().values()) {
    const home = piece.parent ? `in ${piece.parent}` : `on ${piece.layer}`;
    const list = children.get(home);
    if (list) list.push(piece);
    else children.set(home, [piece]);
  }
  const texts: string[] = [];
  const write = (home: string) => {
    for (const piece of (children.get(home) ?? []).sort((a, b) => a.order - b.order)) {
      write(`in ${piece.lid}`);
      texts.push(`${piece.start}${piece.points && pointsText(new PackedPoints(piece.points).passing)}}`);
    }
  };
  for (const layer of layers) write(`on ${layer}`);
  return texts;
}
