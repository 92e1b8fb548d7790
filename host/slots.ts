/**
 * The native side of the value and data slots: views and the engine read, write and follow them here, at once and
 * without the script. `host/modules/slots.ts` reports native changes to the script.
 */
type Listener<T> = (value: T, byScript: boolean) => void;
type WriteListener<T> = (name: string, value: T, byScript: boolean, changed: boolean) => void;

function createFamily<T>(empty: T) {
  const values = new Map<string, T>();
  const followers = new Map<string, Set<Listener<T>>>();
  const everyWrite = new Set<WriteListener<T>>();
  return {
    has: (name: string) => values.has(name),
    get: (name: string): T => values.get(name) ?? empty,
    /** In force at once: every follower has had the new value when this returns. */
    set(name: string, value: T, byScript = false) {
      const changed = (values.get(name) ?? empty) !== value;
      values.set(name, value);
      for (const listener of [...everyWrite]) listener(name, value, byScript, changed);
      if (!changed) return;
      for (const follow of [...(followers.get(name) ?? [])]) {
        // A follower wrote the slot again: everybody has had the newer value already.
        if (values.get(name) !== value) return;
        follow(value, byScript);
      }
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
    /** Hears every write of every slot, changed or not, before its followers do. */
    onWrite(listener: WriteListener<T>): () => void {
      everyWrite.add(listener);
      return () => everyWrite.delete(listener);
    },
  };
}

export const valueSlots = createFamily(0);
export const dataSlots = createFamily('');
