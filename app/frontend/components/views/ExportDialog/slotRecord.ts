type SlotStates<T> = { [K in keyof T]: readonly [value: T[K], set: (next: T[K]) => void, slot: string] };

/** Several slot states as one record, and what changes some of its fields. */
export function slotRecord<T extends object>(states: SlotStates<T>): [T, (change: Partial<T>) => void] {
  const keys = Object.keys(states) as (keyof T)[];
  const record = Object.fromEntries(keys.map((key) => [key, states[key][0]])) as T;
  const change = (fields: Partial<T>) => {
    for (const key of keys) {
      const next = fields[key];
      if (next !== undefined) states[key][1](next);
    }
  };
  return [record, change];
}
