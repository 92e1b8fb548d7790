/** What the puck remembers: its brushes, and where it stands. */
import { useCallback } from 'react';
import { createVynStore } from '#/native-package';

export interface BrushMemory {
  brushId: string;
  name: string;
  width: number;
  /** "#rrggbb" */
  color: string;
  /** Somebody has chosen the colour: it stays, however dark or light the canvas becomes. */
  isColorChosen?: boolean;
  opacity: number;
  smoothness: number;
}

export interface PuckSlot {
  /** Null = empty. */
  brushId: string | null;
  /** The settings of every brush that the slot has held, by brush id. */
  memory: Record<string, BrushMemory>;
}

export const emptySlot = (): PuckSlot => ({ brushId: null, memory: {} });

const DEFAULTS = {
  mode: 'draw' as 'draw' | 'tools',
  /** Five for brushes, the last for the eraser. */
  slots: Array.from({ length: 6 }, emptySlot),
  selectedSlot: 0,
  /** −1 = none. */
  activeToolIdx: -1,
  guideOn: false,
  activeFamily: 0,
};

type Puck = typeof DEFAULTS;
type Key = keyof Puck;

const store = createVynStore('puck', DEFAULTS, { persist: true });

const isObject = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value);
const isSlot = (slot: unknown) => isObject(slot) && isObject((slot as PuckSlot).memory);

/** Saved values are of any kind that a slot can hold; the default serves for what the puck can't read. */
function sound<K extends Key>(key: K, value: Puck[K]): Puck[K] {
  if (key === 'mode' && value !== 'draw' && value !== 'tools') return DEFAULTS[key];
  if (key === 'slots' && !(Array.isArray(value) && value.every(isSlot))) return DEFAULTS[key];
  return Number.isNaN(value) ? DEFAULTS[key] : value;
}

export const puckStore: typeof store = {
  ...store,
  get: (key) => sound(key, store.get(key)),
  use: (key) => sound(key, store.use(key)),
};

/** The key's value, and a setter whose updater gets the value of that moment. */
export function usePuckState<K extends Key>(key: K) {
  const value = puckStore.use(key);
  const setValue = useCallback(
    (next: Puck[K] | ((current: Puck[K]) => Puck[K])) =>
      puckStore.set(key, typeof next === 'function' ? next(puckStore.get(key)) : next),
    [key],
  );
  return [value, setValue] as const;
}
