/**
 * Keeps persisted stores in step with the engine's key-value store: one text per store, read once, written after a
 * pause. Engines come and go with the canvas; what could not be written waits here for the next one.
 */
import { AppState } from 'react-native';
import { parseJson } from './json';

export interface KeyValueStore {
  kvGet?(key: string): Promise<string | null | undefined>;
  kvSet?(key: string, text: string): unknown;
}

export interface StoredState {
  seed(): void;
  /** Everything to keep. */
  collect(): object;
  /** `isLate`: the defaults have served already, and what was set since is to be kept. */
  restore(stored: Record<string, unknown>, isLate: boolean): void;
}

let engine: KeyValueStore | null = null;
const copies = new Set<StoredCopy>();

export class StoredCopy {
  readonly hydrated: Promise<void>;
  private readonly key: string;
  private finishHydration!: () => void;
  /** Nothing is written before the stored copy is known: the defaults would take its place. */
  private known = false;
  private settled = false;
  private readingFrom: KeyValueStore | null = null;
  private unsaved = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    name: string,
    private readonly pauseMs: number,
    private readonly state: StoredState,
  ) {
    this.key = `store:${name}`;
    this.hydrated = new Promise((resolve) => {
      this.finishHydration = resolve;
    });
    copies.add(this);
    this.resume();
  }

  changed() {
    this.unsaved = true;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.save(), this.pauseMs);
  }

  /** An engine is there: read what was never read, write what could not be written. */
  resume() {
    if (!this.settled) this.read();
    else if (this.unsaved) this.save();
  }

  /** Writes what is unsaved, at once when the stored copy is known. A failure leaves it unsaved. */
  save() {
    clearTimeout(this.timer);
    this.timer = undefined;
    if (!this.unsaved || !engine?.kvSet) return;
    if (!this.known) {
      this.read();
      return;
    }
    this.unsaved = false;
    const keep = () => {
      this.unsaved = true;
    };
    try {
      Promise.resolve(engine.kvSet(this.key, JSON.stringify(this.state.collect()))).catch(keep);
    } catch {
      keep();
    }
  }

  private async read() {
    const source = engine;
    if (!source || source === this.readingFrom) return;
    this.readingFrom = source;
    this.state.seed();
    let text: string | null | undefined;
    let refused = false;
    try {
      text = await source.kvGet!(this.key);
    } catch {
      refused = true; // The defaults serve for now; the copy is read again before the first write.
    }
    // Of a replaced engine neither answer nor failure counts: the next one is asked, or was.
    if (source !== engine) {
      if (this.readingFrom === source) this.readingFrom = null;
      return;
    }
    if (!refused) this.known = this.restore(text) || (await this.putAside(text!, source));
    this.readingFrom = null;
    this.settled = true;
    this.finishHydration();
    if (this.timer !== undefined) return;
    if (this.known) this.save();
    else if (this.unsaved) this.changed();
  }

  /** False when the stored text is damaged. */
  private restore(text: string | null | undefined): boolean {
    if (!text) return true;
    const stored = parseJson<unknown>(text, null);
    if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return false;
    this.state.restore(stored as Record<string, unknown>, this.settled);
    return true;
  }

  /** Keeps a damaged text under a key of its own; false when that failed, and it must not be written over yet. */
  private async putAside(text: string, source: KeyValueStore): Promise<boolean> {
    if (!source.kvSet) return false;
    try {
      await source.kvSet(`${this.key}:damaged`, text);
      return true;
    } catch {
      return false;
    }
  }
}

/** Hands a new engine to every persisted store. An object that cannot read changes nothing. */
export function attachVynStoreKv(next: KeyValueStore) {
  if (typeof next.kvGet !== 'function') return;
  engine = next;
  for (const copy of copies) copy.resume();
}

/** Writes every store with unsaved changes at once. */
export function flushVynStores() {
  for (const copy of copies) copy.save();
}

/** Call before an engine is shut down: its last chance to store, after which changes wait for the next engine. */
export function detachVynStoreKv(old: KeyValueStore) {
  if (old !== engine) return;
  flushVynStores();
  engine = null;
}

// A phone may stop timers, or the app, as soon as it is out of sight.
AppState.addEventListener('change', (state) => {
  if (state !== 'active') flushVynStores();
});
