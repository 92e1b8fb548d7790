/** Key-value stores that answer at once from memory and are made durable in IndexedDB behind. */
import { createStore, entries, promisifyRequest } from 'idb-keyval';

export interface Durable<T> {
  get(key: string): T | undefined;
  set(key: string, value: T): void;
  /** Gone together with what else is written. */
  delete(key: string): void;
  /** Gone also when the device takes nothing more, which makes room for the rest. */
  free(key: string): void;
  entries(): [string, T][];
  /** Settles once all that was written before is durable; rejects when the browser refused it. */
  saved(): Promise<void>;
}

let memoryOnly = typeof indexedDB === 'undefined';

/** Stores opened from now on forget everything with the page. */
export function keepInMemoryOnly(on = true) {
  memoryOnly = on;
}

export async function openDurable<T>(name: string): Promise<Durable<T>> {
  const store = memoryOnly ? null : createStore(`vyn-${name}`, name);
  const values = new Map<string, T>(store ? await entries<string, T>(store) : []);
  const unsaved = new Set<string>();
  /** Gone for good, whatever becomes of the rest. */
  const freed = new Set<string>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let saving: Promise<void> = Promise.resolve();

  /** What these keys hold now becomes durable together or not at all. */
  const write = (keys: string[]) =>
    store!('readwrite', (rows) => {
      for (const key of keys) {
        if (values.has(key)) rows.put(values.get(key), key);
        else rows.delete(key);
      }
      // Else it waits for replies, which a page that is going away never hears.
      rows.transaction.commit();
      return promisifyRequest(rows.transaction);
    });

  const save = () => {
    clearTimeout(timer);
    timer = undefined;
    let keys = [...unsaved];
    unsaved.clear();
    if (!store || keys.length === 0) return saving;
    const written = write(keys).catch(async (error) => {
      const gone = keys.filter((key) => freed.has(key));
      if (gone.length === 0) throw error;
      await write(gone);
      keys = keys.filter((key) => !freed.has(key));
      await write(keys);
    });
    // Kept for the next attempt: what is in memory may still reach the disk.
    written.catch(() => {
      for (const key of keys) unsaved.add(key);
    });
    saving = Promise.allSettled([saving, written]).then(() => written);
    saving.catch((error) => console.error(`Not saved in "${name}"`, error));
    return saving;
  };
  const touch = (key: string) => {
    if (!store) return;
    // A page that is hidden may be gone before any timer runs.
    if (document.hidden) queueMicrotask(save);
    unsaved.add(key);
    timer ??= setTimeout(save);
  };
  if (store) {
    document.addEventListener('visibilitychange', () => document.hidden && save());
    window.addEventListener('pagehide', () => save());
  }

  return {
    get: (key) => values.get(key),
    set(key, value) {
      values.set(key, value);
      freed.delete(key);
      touch(key);
    },
    delete(key) {
      if (values.delete(key)) touch(key);
    },
    free(key) {
      if (!values.delete(key)) return;
      freed.add(key);
      touch(key);
    },
    entries: () => [...values],
    saved: () => save(),
  };
}
