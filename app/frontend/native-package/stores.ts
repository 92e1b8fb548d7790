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
   * Also when the device refused to read it: what is set then joins the copy as soon as that can be read.
   * It stays pending until the canvas has started an engine: nothing on the sign-in screen may wait for it.
   */
  whenHydrated(): Promise<void>;
}

const isNumber = (value: unknown) => typeof value === 'number' || typeof value === 'boolean';

/** Whether a stored value can stand where this default does. */
function isOfKind(fallback: unknown, value: unknown): boolean {
  if (fallback === null) return true;
  if (value === null || Array.isArray(value) !== Array.isArray(fallback)) return false;
  return typeof value === typeof fallback || (isNumber(value) && isNumber(fallback));
}

const nameOf = (entry: { id?: unknown; name?: unknown } | null) => entry?.id ?? entry?.name ?? JSON.stringify(entry);

/** What was set in this run, with all that only the stored list holds. */
function joined(own: unknown, stored: unknown): unknown {
  if (!Array.isArray(own) || !Array.isArray(stored)) return own;
  const names = new Set(own.map(nameOf));
  return [...own, ...stored.filter((entry) => !names.has(nameOf(entry)))];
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
  const isNumeric = (key: string) => isNumber(fallback[key]);

  /** Lists can be long, and many ask for them: each text is read once, and its value is everybody's. */
  const parsed = new Map<string, { text: string; value: unknown }>();
  const decode = (key: string, raw: number | string): unknown => {
    if (typeof raw !== 'string') return kindOf(key) === 'boolean' ? raw !== 0 : raw;
    const known = parsed.get(key);
    if (known?.text === raw) return known.value;
    const value = parseJson(raw, kindOf(key) === 'undefined' ? undefined : fallback[key]);
    parsed.set(key, { text: raw, value });
    return value;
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

  const changed = new Set<string>();
  const copy =
    persist &&
    new StoredCopy(name, persistDebounceMs, {
      seed,
      collect: () => Object.fromEntries(keys.map((key) => [key, read(key)])),
      restore: (stored, isLate) => {
        for (const [key, value] of Object.entries(pickStored(stored as Partial<D>))) {
          if (!keys.includes(key) || !isOfKind(fallback[key], value)) continue;
          write(key, isLate && changed.has(key) ? joined(read(key), value) : value);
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
      changed.add(key);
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
