/** Many items go in several messages: whoever gets none whole for 30 s takes the connection for lost. */
import type { WireItem } from './wire';

const MOST_ITEMS = 60;
/** This takes 5 s at 400 kbit/s. */
export const MOST_CHARACTERS = 262_144;

/** None is longer than `MOST_CHARACTERS`, unless a single item is. */
export function inBatches(items: readonly WireItem[]): WireItem[][] {
  const batches: WireItem[][] = [];
  let size = 0;
  for (const item of items) {
    const length = JSON.stringify(item).length;
    const last = batches.at(-1);
    if (last && last.length < MOST_ITEMS && size + length <= MOST_CHARACTERS) {
      last.push(item);
      size += length;
    } else {
      batches.push([item]);
      size = length;
    }
  }
  return batches;
}
