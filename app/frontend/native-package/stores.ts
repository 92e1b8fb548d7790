import { useMemo } from 'react';
import { parseJson } from './json';
import { getVynData, getVynValue, setVynData, setVynValue, useSlotOf, VynDataSlots, VynValueSlots } from './slots';
import { StoredCopy } from './storedCopies';

export interface VynStoreOptions<D extends object = object> {
  /** Keep the store in the engine's key-value store. */
  persist?: boolean;
  /** Pause after the last change before it is written. */
  persistDebounceMs?: number;
  /** What this run takes from the stored copy; without it, everything. */
  pickStored?(stored: Partial<D>): Partial<D>;
}

export interface VynStore<D extends object> {
  /** The key's slot, for native views to follow. */
  slot(key: keyof D & string): string;
  get<K extends keyof D & string>(key: K): D[K];
  set<K extends keyof D & string>(key: K, value: D[K]): void;
  use<K extends keyof D & string>(key: K): D[K];
  /**
   * Resolves once the stored copy was read. It overwrites whatever was set before, so lists are added to only after this.
   * It stays pending until the canvas has started an engine: nothing on the sign-in screen may wait for it.
   */
  whenHydrated(): Promise<void>;
}

/** A named group of keys, each in a slot of its own; what the defaults lack is neither saved nor restored. */
export function createVynStore<D extends object>(
  name: string,
  defaults: D,
  { persist = false, persistDebounceMs = 600, pickStored = (stored) => stored }: VynStoreOptions<D> = {},
): VynStore<D> {
  const fallback = defaults as Record<string, unknown>;
  const keys = Object.keys(defaults);
  const slot = (key: string) => `${name}:${key}`;
  const kindOf = (key: string) => (Object.hasOwn(fallback, key) ? typeof fallback[key] : 'undefined');
  const isNumeric = (key: string) => kindOf(key) === 'number' || kindOf(key) === 'boolean';

  const decode = (key: string, raw: number | string): unknown => {
    if (typeof raw === 'string') return parseJson(raw, kindOf(key) === 'undefined' ? undefined : fallback[key]);
    return kindOf(key) === 'boolean' ? raw !== 0 : raw;
  };
  const write = (key: string, value: unknown) => {
    if (isNumeric(key)) setVynValue(slot(key), Number(value));
    else setVynData(slot(key), JSON.stringify(value) ?? '');
  };

  let seeded = false;
  const seed = () => {
    if (seeded) return;
    seeded = true;
    for (const key of keys) {
      // What native code or an earlier writer left in a slot survives.
      if (isNumeric(key) ? getVynValue(slot(key)) === 0 : getVynData(slot(key)) === '') write(key, fallback[key]);
    }
  };
  const read = (key: string) => {
    seed();
    return decode(key, isNumeric(key) ? getVynValue(slot(key)) : getVynData(slot(key)));
  };

  const copy =
    persist &&
    new StoredCopy(name, persistDebounceMs, {
      seed,
      collect: () => Object.fromEntries(keys.map((key) => [key, read(key)])),
      restore: (stored) => {
        for (const [key, value] of Object.entries(pickStored(stored as Partial<D>))) {
          if (keys.includes(key)) write(key, value);
        }
      },
    });
  const hydrated = copy ? copy.hydrated : Promise.resolve();

  return {
    slot,
    get: (key) => read(key) as never,
    set: (key, value) => {
      seed();
      write(key, value);
      if (copy) copy.changed();
    },
    use: (key) => {
      seed();
      const raw = useSlotOf<number | string>((isNumeric(key) ? VynValueSlots : VynDataSlots) as never, slot(key));
      return useMemo(() => decode(key, raw), [key, raw]) as never;
    },
    whenHydrated: () => hydrated,
  };
}
