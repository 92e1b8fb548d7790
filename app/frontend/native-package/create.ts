import { useMemo, useSyncExternalStore } from 'react';

type Change<S> = Partial<S> | ((current: S) => Partial<S>);

export interface PlainStore<S> {
  /** The selected part of the state, or all of it; re-renders only when that part changes. */
  (): S;
  <T>(selector: (state: S) => T): T;
  getState(): S;
  setState(change: Change<S>): void;
  subscribe(listener: (state: S, previous: S) => void): () => void;
}

/** A store in memory, for state that no native view follows. */
export function create<S extends object>(init: (set: (change: Change<S>) => void, get: () => S) => S): PlainStore<S> {
  let state: S;
  const listeners = new Set<(state: S, previous: S) => void>();
  const getState = () => state;
  const setState = (change: Change<S>) => {
    const next = typeof change === 'function' ? change(state) : change;
    if (next === state) return;
    const previous = state;
    state = { ...state, ...next };
    for (const listener of [...listeners]) listener(state, previous);
  };
  const subscribe = (listener: (state: S, previous: S) => void) => {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  };

  const whole = (current: S): unknown => current;
  // biome-ignore lint/correctness/noComponentHookFactories: stores are made once, when a module loads
  const useStore = (selector: (state: S) => unknown = whole) => {
    // One result per state, so that a selector may build a new object each time.
    const read = useMemo(() => {
      let seen: S | undefined;
      let selected: unknown;
      return () => {
        if (seen !== state) {
          seen = state;
          selected = selector(state);
        }
        return selected;
      };
    }, [selector]);
    return useSyncExternalStore(subscribe, read, read);
  };

  state = init(setState, getState);
  return Object.assign(useStore, { getState, setState, subscribe }) as PlainStore<S>;
}
