/** Ways to look at few things where there are thousands. */

/** The function's answers, each worked out once for as long as its object lives. */
export function remember<K extends object, V>(make: (key: K) => V): (key: K) => V {
  const made = new WeakMap<K, V>();
  return (key) => {
    if (!made.has(key)) made.set(key, make(key));
    return made.get(key)!;
  };
}

/** How many entries of a sorted list stand before the first that `isBeyond`. */
export function countUntil<T>(list: readonly T[], isBeyond: (entry: T) => boolean): number {
  let [low, high] = [0, list.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (isBeyond(list[middle])) high = middle;
    else low = middle + 1;
  }
  return low;
}
