/**
 * The engine's own store: texts, saved drawings in pieces, blobs and copies of pictures. It answers from memory and is
 * made durable behind. What one call writes becomes durable together or not at all.
 */
import { type Durable, openDurable } from '../../durable.ts';
import type { Piece } from './savedDrawings.ts';

export type Row = string | Uint8Array | Piece | null;

/** Another attempt after the browser refused a write, for instance because its disk is full. */
const RETRY_MS = 1000;

let store: Durable<Row> | null = null;
/** What was written before the store was read in; it holds over what was kept. */
const early = new Map<string, Row | undefined>();
let opening: Promise<void> | undefined;

let refused = false;
let watching = false;

/** Reads the store in. Whoever starts the phone waits for it, so that drawings can be opened at once. */
export function openEngineStore(): Promise<void> {
  opening ??= openDurable<Row>('engine').then((opened) => {
    for (const [key, row] of early) {
      if (row === undefined) opened.delete(key);
      else opened.set(key, row);
    }
    early.clear();
    store = opened;
  });
  return opening;
}

export const isStoreOpen = () => store !== null;

function watch() {
  if (!store || watching) return;
  watching = true;
  setTimeout(async () => {
    watching = false;
    try {
      await store!.saved();
      refused = false;
    } catch {
      // Told by every write until one gets through.
      refused = true;
      setTimeout(watch, RETRY_MS);
    }
  });
}

export const rows = {
  get: (key: string): Row | undefined => (early.has(key) ? early.get(key) : store?.get(key)),
  set(key: string, row: Row) {
    if (store) store.set(key, row);
    else early.set(key, row);
    watch();
  },
  delete(key: string) {
    if (store) store.delete(key);
    else early.set(key, undefined);
    watch();
  },
  entries: (): [string, Row][] =>
    store
      ? store.entries()
      : [...early].flatMap(([key, row]) => (row === undefined ? [] : [[key, row] as [string, Row]])),
  /** Throws while the browser refuses to keep what was written before. */
  mustAccept() {
    if (refused) throw new Error('The storage of this device takes nothing more');
  },
};
