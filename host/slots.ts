/**
 * The native side of the value and data slots: views and the engine read, write and follow them here, at once and
 * without the script. `host/modules/slots.ts` reports native changes to the script.
 */
type Listener<T> = (value: T, byScript: boolean) => void;

function createFamily<T>(empty: T) {
  const values = new Map<string, T>();
  const followers = new Map<string, Set<Listener<T>>>();
  const everyChange = new Set<(name: string, value: T, byScript: boolean) => void>();
  return {
    has: (name: string) => values.has(name),
    get: (name: string): T => values.get(name) ?? empty,
    /** In force at once: every follower has had the new value when this returns. */
    set(name: string, value: T, byScript = false) {
      const changed = values.get(name) !== value;
      values.set(name, value);
      if (changed) for (const follow of [...(followers.get(name) ?? [])]) follow(value, byScript);
      for (const listener of [...everyChange]) listener(name, value, byScript);
    },
    follow(name: string, listener: Listener<T>): () => void {
      const set = followers.get(name) ?? new Set<Listener<T>>();
      followers.set(name, set);
      set.add(listener);
      return () => {
        set.delete(listener);
        if (set.size === 0 && followers.get(name) === set) followers.delete(name);
      };
    },
    /** Hears every write of every slot, changed or not. */
    onWrite(listener: (name: string, value: T, byScript: boolean) => void): () => void {
      everyChange.add(listener);
      return () => everyChange.delete(listener);
    },
  };
}

export const valueSlots = createFamily(0);
export const dataSlots = createFamily('');
