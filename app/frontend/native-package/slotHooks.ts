/** State of one mounted component in a slot of its own, so that native views can follow it. */
import { useCallback, useMemo, useRef, useState } from 'react';
import { parseJson } from './json';
import { getVynData, getVynValue, setVynData, setVynValue, useVynDataState, useVynValueState } from './slots';

type Next<T> = T | ((current: T) => T);
type Setter<T> = (next: Next<T>) => void;

const settle = <T>(next: Next<T>, current: () => T): T =>
  typeof next === 'function' ? (next as (current: T) => T)(current()) : next;
const first = <T>(initial: T | (() => T)): T => (typeof initial === 'function' ? (initial as () => T)() : initial);

let slotCount = 0;
let valueCount = 0;

/** The instance's own slot name; `fill` writes its first value before anyone follows it. */
function useOwnSlot(base: string, fill?: (slot: string) => void): string {
  const [slot] = useState(() => {
    slotCount += 1;
    const name = `${base}#${slotCount}`;
    fill?.(name);
    return name;
  });
  return slot;
}

export const useVynSlot = (base: string): string => useOwnSlot(base);

/** A slot id for a native view to bind to, when the name says nothing. */
export function useVynValue(): string {
  const [id] = useState(() => {
    valueCount += 1;
    return `vyn-val-${valueCount}`;
  });
  return id;
}

export function useVynState(base: string, initial: number | (() => number)): [number, Setter<number>, string] {
  const slot = useOwnSlot(base, (name) => setVynValue(name, first(initial)));
  const set = useCallback<Setter<number>>(
    (next) =>
      setVynValue(
        slot,
        settle(next, () => getVynValue(slot)),
      ),
    [slot],
  );
  return [useVynValueState(slot), set, slot];
}

export function useVynBoolState(base: string, initial: boolean | (() => boolean)): [boolean, Setter<boolean>, string] {
  const slot = useOwnSlot(base, (name) => setVynValue(name, first(initial) ? 1 : 0));
  const set = useCallback<Setter<boolean>>(
    (next) => setVynValue(slot, settle(next, () => getVynValue(slot) !== 0) ? 1 : 0),
    [slot],
  );
  return [useVynValueState(slot) !== 0, set, slot];
}

export function useVynStringState(base: string, initial: string | (() => string)): [string, Setter<string>, string] {
  const slot = useOwnSlot(base, (name) => setVynData(name, first(initial)));
  const set = useCallback<Setter<string>>(
    (next) =>
      setVynData(
        slot,
        settle(next, () => getVynData(slot)),
      ),
    [slot],
  );
  return [useVynDataState(slot), set, slot];
}

const toJson = (value: unknown) => JSON.stringify(value) ?? 'null';

export function useVynJsonState<T>(base: string, initial: T): [T, Setter<T>, string] {
  const slot = useOwnSlot(base, (name) => setVynData(name, toJson(initial)));
  const [fallback] = useState({ value: initial });
  const text = useVynDataState(slot);
  // Unchanged text keeps the identical object.
  const value = useMemo(() => parseJson(text, fallback.value), [text, fallback]);
  const set = useCallback<Setter<T>>(
    (next) => setVynData(slot, toJson(settle(next, () => parseJson(getVynData(slot), fallback.value)))),
    [slot, fallback],
  );
  return [value, set, slot];
}

/** Holds what no slot can (functions, engine objects); the slot only counts the changes. */
export function useVynRefState<T>(base: string, initial: T): [T, Setter<T>, string] {
  const slot = useOwnSlot(base, (name) => setVynValue(name, 0));
  const held = useRef(initial);
  useVynValueState(slot);
  const set = useCallback<Setter<T>>(
    (next) => {
      held.current = settle(next, () => held.current);
      setVynValue(slot, getVynValue(slot) + 1);
    },
    [slot],
  );
  return [held.current, set, slot];
}
