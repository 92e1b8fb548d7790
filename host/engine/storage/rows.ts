/**
 * The engine's own store: texts, saved drawings in pieces, blobs and copies of pictures. Only what is asked for is read
 * in. What one call writes becomes durable together or not at all.
 */
import { type DiskStore, openDisk } from '../../durable.ts';
import type { Piece } from './savedDrawings.ts';

export type Row = string | Uint8Array | Piece | null;

/** Another attempt after the browser refused a write, for instance because its disk is full. */
const RETRY_MS = 1000;

let store: DiskStore<Row> | undefined;
let refused = false;
let watching = false;
const listeners = new Set<(kept: boolean) => void>();
const rescuers = new Set<() => void>();

function disk(): DiskStore<Row> {
  store ??= openDisk<Row>('engine', {
    notes: true,
    onCleared() {
      for (const rescue of rescuers) rescue();
    },
  });
  return store;
}

function watch() {
  if (watching) return;
  watching = true;
  setTimeout(async () => {
    watching = false;
    // While it is refused every write throws.
    refused = await disk()
      .saved()
      .then(
        () => false,
        () => true,
      );
    if (refused) setTimeout(watch, RETRY_MS);
    for (const listener of listeners) listener(!refused);
  });
}

export const rows = {
  /** What these keys hold, and all keys that begin with one of `starts`. */
  read: (keys: readonly string[], starts?: readonly string[]) => disk().read(keys, starts),
  names: () => disk().names(),
  set(key: string, row: Row) {
    disk().set(key, row);
    watch();
  },
  delete(key: string) {
    disk().delete(key);
    watch();
  },
  deleteAll(start: string) {
    disk().deleteAll(start);
    watch();
  },
  /** What `work` deletes goes also when the device takes nothing more. */
  makeRoom: (work: () => void) => disk().makeRoom(work),
  /** Throws while the browser refuses to keep what was written before. What comes as the page leaves is noted elsewhere. */
  mustAccept() {
    const isLeaving = typeof document !== 'undefined' && document.hidden;
    if (refused && !isLeaving) throw new Error('The storage of this device takes nothing more');
  },
  /** Writes again what is in memory, after somebody has cleared the browser's data. */
  onCleared(rescue: () => void) {
    rescuers.add(rescue);
  },
  /** Hears after each background write whether all is kept. */
  onSaved(listener: (kept: boolean) => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
