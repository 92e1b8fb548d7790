/** Many pens would be a flood of messages: what follows closely on another goes out together with what comes next. */
import type { Clock } from '#/lib/time/clock';

/** A frame of the screen. */
const GATHER_MS = 16;
/** Whoever reads slowly must hear something again and again, and take in little at a time. */
const LONGEST = 65_536;

export function createGatherer(send: (text: string) => void, clock: Clock) {
  let gathered = '';
  let isGathering = false;
  const flush = () => {
    if (gathered) send(gathered);
    gathered = '';
  };
  return {
    flush,
    /** The first goes at once. */
    add(frame: string) {
      gathered += frame;
      if (!isGathering || gathered.length > LONGEST) flush();
      if (isGathering) return;
      isGathering = true;
      clock.after(GATHER_MS, () => {
        isGathering = false;
        flush();
      });
    },
  };
}
