export interface Spring {
  damping: number;
  stiffness: number;
  mass: number;
}

/** Distance and speed (per second) below which a spring rests. */
const REST = 0.001;
const LONGEST_MS = 10_000;

/** The way of a damped spring from its distance and speed to rest, by the time in ms; and how long it takes. */
export function springWay(distance: number, speed: number, { damping, stiffness, mass }: Spring) {
  const decay = damping / (2 * mass);
  const pull = stiffness / mass;
  const swing = Math.sqrt(Math.abs(pull - decay * decay));
  const push = speed + decay * distance;
  const distanceAt = (ms: number) => {
    const s = ms / 1000;
    const fall = Math.exp(-decay * s);
    if (swing < 1e-6) return fall * (distance + push * s);
    if (decay * decay < pull) return fall * (distance * Math.cos(swing * s) + (push / swing) * Math.sin(swing * s));
    // Overdamped: written with the slower fall outside, which stays finite.
    const slow = Math.exp((swing - decay) * s);
    const fast = Math.exp(-(swing + decay) * s);
    return (distance * (slow + fast) + (push / swing) * (slow - fast)) / 2;
  };
  const rests = (ms: number) => {
    const here = distanceAt(ms);
    return Math.abs(here) < REST && Math.abs(distanceAt(ms + 1) - here) * 1000 < REST;
  };
  let lasts = 0;
  while (lasts < LONGEST_MS && !rests(lasts)) lasts += 4;
  return { distanceAt, lasts };
}
