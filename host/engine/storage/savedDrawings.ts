/**
 * Drawings as the engine saves them: a head, and the items' texts. What is new is written item by item, so that saving
 * after one stroke writes one stroke; now and then such rows are gathered into pages, because a browser reads few long
 * rows much faster than many short ones.
 */
import { PackedPoints } from '../document/packed.ts';
import { pointsText } from '../document/points.ts';
import { isStoreOpen, type Row, rows } from './rows.ts';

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
  head = '';
  readonly pages = new Map<number, string>();
  /** Newer than all pages; null = gone. */
  readonly recent = new Map<number, Piece | null>();
  /** Most of what the pages hold is out of date. */
  #worn = false;
  readonly #key: string;

  constructor(key: string) {
    this.#key = key;
  }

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

  change(pieces: readonly Piece[], gone: readonly number[]) {
    for (const lid of gone) {
      if (this.pages.size) this.#put(lid, null);
      else this.#drop(lid);
    }
    for (const piece of pieces) this.#put(piece.lid, piece);
    if (this.recent.size < PAGE_SIZE) return;
    if (this.#worn) this.replace([...this.read().values()]);
    else this.#gather();
  }

  replace(pieces: readonly Piece[]) {
    this.clear();
    for (let at = 0; at < pieces.length; at += PAGE_SIZE) {
      this.#addPage(pieces.slice(at, at + PAGE_SIZE).map((piece) => [piece.lid, piece]));
    }
  }

  clear() {
    for (const number of this.pages.keys()) rows.delete(`page:${this.#key}:${number}`);
    this.pages.clear();
    for (const lid of [...this.recent.keys()]) this.#drop(lid);
    this.#worn = false;
  }

  #gather() {
    this.#addPage(this.recent);
    for (const lid of [...this.recent.keys()]) this.#drop(lid);
  }

  #addPage(changes: Changes) {
    const number = Math.max(0, ...this.pages.keys()) + 1;
    const page = writePage(changes);
    this.pages.set(number, page);
    rows.set(`page:${this.#key}:${number}`, page);
  }

  #put(lid: number, piece: Piece | null) {
    this.recent.set(lid, piece);
    rows.set(`item:${this.#key}:${lid}`, piece);
  }

  #drop(lid: number) {
    if (this.recent.delete(lid)) rows.delete(`item:${this.#key}:${lid}`);
  }
}

/** All drawings that these rows hold. */
export function drawingsIn(all: readonly [string, Row][]): Map<string, Entry> {
  const found = new Map<string, Entry>();
  const entryOf = (key: string) => {
    const entry = found.get(key) ?? new Entry(key);
    found.set(key, entry);
    return entry;
  };
  for (const [name, row] of all) {
    const rest = name.slice(5);
    const colon = rest.lastIndexOf(':');
    const number = Number(rest.slice(colon + 1));
    if (name.startsWith('head:')) entryOf(rest).head = row as string;
    else if (name.startsWith('page:')) entryOf(rest.slice(0, colon)).pages.set(number, row as string);
    else if (name.startsWith('item:')) entryOf(rest.slice(0, colon)).recent.set(number, row as Piece | null);
  }
  return found;
}

/** Made once from all rows, then kept up to date. */
let index: Map<string, Entry> | null = null;

function entries(): Map<string, Entry> {
  if (index) return index;
  const found = drawingsIn(rows.entries());
  if (isStoreOpen()) index = found;
  return found;
}

export const savedDrawing = (key: string): SavedDrawing | null => entries().get(key) ?? null;

/** All of it becomes durable together. Without `gone` the pieces are the whole drawing. */
export function saveDrawing(
  key: string,
  head: string,
  pieces: readonly Piece[],
  gone?: readonly number[],
): SavedDrawing {
  const entry = entries().get(key) ?? new Entry(key);
  entries().set(key, entry);
  entry.head = head;
  rows.set(`head:${key}`, head);
  if (gone) entry.change(pieces, gone);
  else entry.replace(pieces);
  return entry;
}

export function forgetDrawing(key: string) {
  const entry = entries().get(key);
  if (!entry) return;
  entries().delete(key);
  rows.delete(`head:${key}`);
  entry.clear();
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
