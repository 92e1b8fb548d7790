import type { VynStore } from '#/native-package';

const waiting = new WeakMap<object, object>();

/**
 * Sets values that this run has learned. Before the canvas starts, the store's saved copy is still unread and will
 * overwrite them; they are then set once more.
 */
export function setFetched<D extends object>(store: VynStore<D>, values: Partial<D>) {
  const write = (all: Partial<D>) => {
    for (const key of Object.keys(all) as (keyof D & string)[]) store.set(key, all[key] as D[typeof key]);
  };
  write(values);
  const earlier = waiting.get(store);
  waiting.set(store, { ...earlier, ...values });
  if (earlier) return;
  void store.whenHydrated().then(() => {
    write(waiting.get(store) as Partial<D>);
    waiting.delete(store);
  });
}

/** The values set so far are no longer true: the saved copy, once read, keeps its own. */
export function dropFetched(store: object) {
  if (waiting.has(store)) waiting.set(store, {});
}
