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
let freeing = false;
const listeners = new Set<(kept: boolean) => void>();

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
    // While it is refused every write throws.
    refused = await store!.saved().then(
      () => false,
      () => true,
    );
    if (refused) setTimeout(watch, RETRY_MS);
    for (const listener of listeners) listener(!refused);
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
    if (!store) early.set(key, undefined);
    else if (freeing) store.free(key);
    else store.delete(key);
    watch();
  },
  /** What `work` deletes goes also when the device takes nothing more. */
  makeRoom(work: () => void) {
    freeing = true;
    work();
    freeing = false;
  },
  entries: (): [string, Row][] =>
    store
      ? store.entries()
      : [...early].flatMap(([key, row]) => (row === undefined ? [] : [[key, row] as [string, Row]])),
  /** Throws while the browser refuses to keep what was written before. */
  mustAccept() {
    if (refused) throw new Error('The storage of this device takes nothing more');
  },
  /** Hears after each background write whether all is kept. */
  onSaved(listener: (kept: boolean) => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
