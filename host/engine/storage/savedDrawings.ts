/**
 * Drawings as the engine saves them: a head, and each item's text as a row of its own, so that saving after one stroke
 * writes one stroke.
 */
import { isStoreOpen, rows } from './rows.ts';

export interface Piece {
  /** The item's id in the saved drawing. */
  lid: number;
  /** The saved drawing's own layer ids. */
  layer: number;
  /** The `lid` of its group, or 0. */
  parent: number;
  order: number;
  /** The item's text up to its points, and these; together they are the whole, but for the last bracket. */
  start: string;
  points: string;
}

export interface SavedDrawing {
  readonly head: string;
  readonly pieces: ReadonlyMap<number, Piece>;
}

interface Entry {
  head: string;
  pieces: Map<number, Piece>;
}

const headRow = (key: string) => `head:${key}`;
const pieceRow = (key: string, lid: number) => `item:${key}:${lid}`;

/** Made once from all rows, then kept up to date. */
let index: Map<string, Entry> | null = null;

function entries(): Map<string, Entry> {
  if (index) return index;
  const found = new Map<string, Entry>();
  const entry = (key: string) => {
    const known = found.get(key) ?? { head: '', pieces: new Map() };
    found.set(key, known);
    return known;
  };
  for (const [name, row] of rows.entries()) {
    if (name.startsWith('head:')) entry(name.slice(5)).head = row as string;
    else if (name.startsWith('item:')) {
      const piece = row as Piece;
      entry(name.slice(5, name.lastIndexOf(':'))).pieces.set(piece.lid, piece);
    }
  }
  if (isStoreOpen()) index = found;
  return found;
}

export const savedDrawing = (key: string): SavedDrawing | null => entries().get(key) ?? null;

/** All of it becomes durable together. */
export function saveDrawing(key: string, head: string, changed: Iterable<Piece>, gone: Iterable<number>): SavedDrawing {
  const entry = entries().get(key) ?? { head, pieces: new Map() };
  entries().set(key, entry);
  entry.head = head;
  rows.set(headRow(key), head);
  for (const lid of gone) if (entry.pieces.delete(lid)) rows.delete(pieceRow(key, lid));
  for (const piece of changed) {
    entry.pieces.set(piece.lid, piece);
    rows.set(pieceRow(key, piece.lid), piece);
  }
  return entry;
}

export function forgetDrawing(key: string) {
  const entry = entries().get(key);
  if (!entry) return;
  entries().delete(key);
  rows.delete(headRow(key));
  for (const lid of entry.pieces.keys()) rows.delete(pieceRow(key, lid));
}

/** The items' texts, layer by layer, back to front, groups after their members. */
export function pieceTexts({ pieces }: SavedDrawing, layers: readonly number[]): string[] {
  const children = new Map<string, Piece[]>();
  for (const piece of pieces.values()) {
    const home = piece.parent ? `in ${piece.parent}` : `on ${piece.layer}`;
    const list = children.get(home);
    if (list) list.push(piece);
    else children.set(home, [piece]);
  }
  const texts: string[] = [];
  const write = (home: string) => {
    for (const piece of (children.get(home) ?? []).sort((a, b) => a.order - b.order)) {
      write(`in ${piece.lid}`);
      texts.push(`${piece.start}${piece.points}}`);
    }
  };
  for (const layer of layers) write(`on ${layer}`);
  return texts;
}
