/** Key-value stores in IndexedDB. What is written is in force at once and made durable behind. */
import { createStore, promisifyRequest, type UseStore } from 'idb-keyval';
import { dropNote, findNote, leaveNote } from './lastWrites';

/** Read when something is asked for: large stores stay on the disk. */
export interface DiskStore<T> {
  /** What these keys hold, and all keys that begin with one of `starts`. */
  read(keys: readonly string[], starts?: readonly string[]): Promise<Map<string, T>>;
  names(): Promise<string[]>;
  set(key: string, value: T): void;
  /** Gone together with what else is written. */
  delete(key: string): void;
  deleteAll(start: string): void;
  /** What `work` deletes goes also when the device takes nothing more, which makes room for the rest. */
  makeRoom(work: () => void): void;
  /** Settles once all that was written before is durable; rejects when the browser refused it. */
  saved(): Promise<void>;
}

/** Read in whole: answers without waiting. */
export interface Durable<T> {
  get(key: string): T | undefined;
  set(key: string, value: T): void;
  delete(key: string): void;
  /** Gone also when the device takes nothing more. */
  free(key: string): void;
  entries(): [string, T][];
  saved(): Promise<void>;
}

interface Change<T> {
  /** Undefined = gone. */
  value?: T;
  /** For all keys that begin so. */
  isForAll?: boolean;
  makesRoom: boolean;
}

/** Of each key the last change, in an order in which they can be made. */
class Changes<T> {
  readonly list = new Map<string, Change<T>>();

  add(key: string, change: Change<T>) {
    if (change.isForAll) {
      for (const other of [...this.list.keys()]) if (other.startsWith(key)) this.list.delete(other);
    }
    this.list.delete(key);
    this.list.set(key, change);
  }

  addAll(changes: Iterable<[string, Change<T>]>) {
    for (const [key, change] of changes) this.add(key, change);
  }

  /** Brings what was read up to date. */
  applyTo(found: Map<string, T>, isAskedFor: (key: string) => boolean) {
    for (const [key, { value, isForAll }] of this.list) {
      if (isForAll) {
        for (const other of [...found.keys()]) if (other.startsWith(key)) found.delete(other);
      } else if (value === undefined) found.delete(key);
      else if (isAskedFor(key)) found.set(key, value);
    }
  }
}

let memoryOnly = typeof indexedDB === 'undefined';

/** Stores opened from now on forget everything with the page. */
export function keepInMemoryOnly(on = true) {
  memoryOnly = on;
}

let isOver = false;

/** Another window may go on from here, and nothing that this one still wants to store may replace what it does. */
export function endWriting() {
  isOver = true;
}

/** Holds the number of the last write. */
const COUNT = '';

const allFrom = (start: string) =>
  start ? IDBKeyRange.bound(start, `${start}\uffff`) : IDBKeyRange.lowerBound(COUNT, true);

async function readFrom<T>(store: UseStore, keys: readonly string[], starts: readonly string[]) {
  const found = new Map<string, T>();
  await store('readonly', (rows) => {
    const single = keys.map(async (key) => {
      const value = await promisifyRequest<T | undefined>(rows.get(key));
      if (value !== undefined) found.set(key, value);
    });
    const ranges = starts.map(async (start) => {
      const [names, values] = await Promise.all([
        promisifyRequest(rows.getAllKeys(allFrom(start))),
        promisifyRequest<T[]>(rows.getAll(allFrom(start))),
      ]);
      for (const [at, name] of names.entries()) found.set(name as string, values[at]!);
    });
    return Promise.all([...single, ...ranges]);
  });
  return found;
}

/** All of it becomes durable together or not at all. Tells whether an earlier write stands there. */
function writeTo<T>(store: UseStore, changes: Changes<T>, number: number | null) {
  return store('readwrite', async (rows) => {
    const earlier = rows.get(COUNT);
    try {
      for (const [key, { value, isForAll }] of changes.list) {
        if (isForAll) rows.delete(allFrom(key));
        else if (value === undefined) rows.delete(key);
        else rows.put(value, key);
      }
      if (number !== null) rows.put(number, COUNT);
    } catch (error) {
      rows.transaction.abort();
      throw error;
    }
    // Else it waits for replies, which a page that is going away never hears.
    rows.transaction.commit();
    await promisifyRequest(rows.transaction);
    return earlier.result !== undefined;
  });
}

interface DiskOptions {
  /** What a page that leaves has not seen stored may stand in `localStorage` meanwhile: never for secrets. */
  notes?: boolean;
  /** The browser's data were cleared, and only what was written since is kept. Needs `notes`. */
  onCleared?(): void;
}

export function openDisk<T>(name: string, { notes = false, onCleared }: DiskOptions = {}): DiskStore<T> {
  const store = memoryOnly ? null : createStore(`vyn-${name}`, name);
  let unsaved = new Changes<T>();
  /** On their way to the disk, oldest first. */
  const writing: Changes<T>[] = [];
  let makesRoom = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let saving: Promise<void> = Promise.resolve();
  /** The numbers of the last write begun, and of the last one confirmed. */
  let begun = 0;
  let confirmed = 0;
  let isNoted = false;
  /** Reads and writes wait for what the page before has left. */
  let resuming = store && notes ? resume(store) : null;

  async function resume(from: UseStore) {
    const stored = await from('readonly', (rows) => promisifyRequest<number | undefined>(rows.get(COUNT)));
    begun = confirmed = stored ?? 0;
    resuming = null;
    const note = findNote<Change<T>>(name, confirmed);
    if (!note) return;
    isNoted = true;
    begun = note.latest - 1;
    const left = new Changes<T>();
    left.addAll(note.changes);
    // Beneath all that this page has changed already.
    writing.unshift(left);
    commit(left).catch((error) => console.error(`The last changes wait in "${name}"`, error));
  }

  /** A full device takes no number either. */
  async function commit(changes: Changes<T>, isCounted = true) {
    const number = notes && isCounted ? ++begun : null;
    try {
      const isContinued = await writeTo(store!, changes, number);
      if (number !== null && confirmed > 0 && !isContinued) onCleared?.();
      confirmed = number ?? confirmed;
    } catch (error) {
      // Kept for the next attempt, beneath all that has been written since: some of that is written twice then.
      const again = new Changes<T>();
      for (const each of [...writing.slice(writing.indexOf(changes)), unsaved]) again.addAll(each.list);
      unsaved = again;
      throw error;
    } finally {
      writing.splice(writing.indexOf(changes), 1);
    }
    if (isNoted && (!isCounted || writing.length + unsaved.list.size === 0)) note();
  }

  async function write(changes: Changes<T>, isCounted?: boolean) {
    writing.push(changes);
    if (resuming) await resuming;
    await commit(changes, isCounted);
  }

  /** Pictures are too large, and have mostly been stored long before. */
  function note() {
    if (!notes || isOver || resuming) return;
    const all = new Changes<T>();
    for (const each of [...writing, unsaved]) all.addAll(each.list);
    const changes = [...all.list].filter(([, { value }]) => !(value instanceof Uint8Array));
    isNoted = changes.length > 0;
    if (isNoted) leaveNote(name, { confirmed, latest: begun + Math.sign(unsaved.list.size), changes });
    else dropNote(name);
  }

  function take(isMeant: (change: Change<T>) => boolean = () => true) {
    const taken = new Changes<T>();
    taken.addAll([...unsaved.list].filter(([, change]) => isMeant(change)));
    for (const key of taken.list.keys()) unsaved.list.delete(key);
    return taken;
  }

  const save = () => {
    clearTimeout(timer);
    timer = undefined;
    if (!store || isOver || unsaved.list.size === 0) return saving;
    const written = write(take()).catch(async (error) => {
      const room = take((change) => change.makesRoom);
      if (room.list.size === 0) throw error;
      await write(room, false);
      await write(take());
    });
    saving = Promise.allSettled([saving, written]).then(() => written);
    saving.catch((error) => console.error(`Not saved in "${name}"`, error));
    return saving;
  };
  const change = (key: string, next: Omit<Change<T>, 'makesRoom'>) => {
    unsaved.add(key, { ...next, makesRoom });
    if (!store) return;
    // A page that is hidden may be gone before any timer runs.
    if (document.hidden) queueMicrotask(() => unsaved.list.size > 0 && leave());
    timer ??= setTimeout(save);
  };
  function leave() {
    if (unsaved.list.size + writing.length === 0) return;
    save();
    note();
  }
  if (store) {
    document.addEventListener('visibilitychange', () => document.hidden && leave());
    window.addEventListener('pagehide', leave);
  }

  return {
    async read(keys, starts = []) {
      if (resuming) await resuming;
      const found = store ? await readFrom<T>(store, keys, starts) : new Map<string, T>();
      const isAskedFor = (key: string) => keys.includes(key) || starts.some((start) => key.startsWith(start));
      for (const changes of [...writing, unsaved]) changes.applyTo(found, isAskedFor);
      return found;
    },
    async names() {
      if (resuming) await resuming;
      const kept = store ? await store('readonly', (rows) => promisifyRequest(rows.getAllKeys(allFrom('')))) : [];
      const found = new Map(kept.map((key) => [key as string, null as unknown as T]));
      for (const changes of [...writing, unsaved]) changes.applyTo(found, () => true);
      return [...found.keys()];
    },
    set: (key, value) => change(key, { value }),
    delete: (key) => change(key, {}),
    deleteAll: (start) => change(start, { isForAll: true }),
    makeRoom(work) {
      makesRoom = true;
      work();
      makesRoom = false;
    },
    saved: () => save(),
  };
}

export async function openDurable<T>(name: string): Promise<Durable<T>> {
  const disk = openDisk<T>(name);
  const values = await disk.read([], ['']);
  return {
    get: (key) => values.get(key),
    set(key, value) {
      values.set(key, value);
      disk.set(key, value);
    },
    delete(key) {
      if (values.delete(key)) disk.delete(key);
    },
    free(key) {
      if (values.delete(key)) disk.makeRoom(() => disk.delete(key));
    },
    entries: () => [...values],
    saved: disk.saved,
  };
}
