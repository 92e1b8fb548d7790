/**
 * What a drawing may hold. The limits lie far above what the app's own pen, groups and imports make; whatever comes from a
 * file or a peer has to keep them, else one item could end the app at each opening of its drawing.
 */

/** Places, sizes, seeds and colours as whole numbers. */
const LARGEST = 1e10;
/** Points of a stroke, members of a group. */
export const LONGEST_LIST = 1_000_000;
const LONGEST_TEXT = 1_000_000;
/** A picture may stand in its own address. */
const LONGEST_SOURCE = 200_000_000;
/** Names of drawings, layers and tags are in every list that is written. */
const LONGEST_NAME = 1000;
const DEEPEST_ITEM = 20;
/** Groups within one another. */
export const DEEPEST_GROUP = 500;

/** Whether an item, or a part of one, keeps the limits. */
export function isBearable(value: unknown, name = '', depth = 0): boolean {
  if (typeof value === 'number') return Math.abs(value) <= LARGEST;
  if (typeof value === 'string') return value.length <= (name === 'src' ? LONGEST_SOURCE : LONGEST_TEXT);
  if (typeof value !== 'object' || value === null) return true;
  if (depth === DEEPEST_ITEM || (Array.isArray(value) && value.length > LONGEST_LIST)) return false;
  for (const member in value)
    if (!isBearable((value as Record<string, unknown>)[member], member, depth + 1)) return false;
  return true;
}

/** Whether a drawing's items do so, each of them and their groups together. */
export function areBearable(items: readonly { id?: unknown; children?: unknown }[]): boolean {
  if (!items.every((item) => isBearable(item))) return false;
  const groups = new Map(items.flatMap(({ id, children }) => (Array.isArray(children) ? [[id, children]] : [])));
  let level = new Set(groups.keys());
  // Level by level: what is no member of the groups above is gone from the next.
  for (let depth = 0; level.size > 0; depth++) {
    if (depth === DEEPEST_GROUP) return false;
    level = new Set([...level].flatMap((id) => groups.get(id)!.filter((member) => groups.has(member))));
  }
  return true;
}

export const bearableName = (name: string) => name.slice(0, LONGEST_NAME).trim();
