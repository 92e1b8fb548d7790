/** Numbers that look drawn by lot but come alike each time for the same seed (Mulberry32). */
export type Random = () => number;

export function seededRandom(seed: number): Random {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

export const between = (random: Random, low: number, high: number) => low + Math.floor(random() * (high - low + 1));

export function shuffled<T>(values: readonly T[], random: Random = Math.random): T[] {
  const rest = [...values];
  for (let last = rest.length - 1; last > 0; last--) {
    const at = between(random, 0, last);
    [rest[last], rest[at]] = [rest[at]!, rest[last]!];
  }
  return rest;
}
