/*
 * Keeps the drawing store's list of coloured tags. Drawings and folders refer to a tag by its
 * name, not by an id, so taking one off the list also means going through both of those lists.
 * Each change puts a new array in the store and leaves the old one as it was.
 */
import { drawingStore } from '../drawingStore';

/** New tags take these in turn. */
export const CATEGORY_PALETTE = [
  '#7c6cff',
  '#12b981',
  '#3b82f6',
  '#f59e0b',
  '#ef4444',
  '#ec4899',
  '#06b6d4',
  '#8b5cf6',
] as const;

/** Does nothing when there is one of that name in any case. */
export function createCategory(name: string, color?: string) {
  const trimmed = name.trim();
  const categories = drawingStore.get('categories');
  const isTaken = categories.some((category) => category.name.toLowerCase() === trimmed.toLowerCase());
  if (!trimmed || isTaken) return;
  // The number of categories picks the colour: with eight present the index is 8 % 8 = 0, the
  // first colour again. After a deletion, a colour still in use can come up a second time.
  const next = color ?? CATEGORY_PALETTE[categories.length % CATEGORY_PALETTE.length]!;
  drawingStore.set('categories', [...categories, { name: trimmed, color: next }]);
}

export function deleteCategory(name: string) {
  // Compares names exactly, case included. A record without tags keeps them undefined.
  const untagged = <T extends { tags?: string[]; category?: string }>(record: T): T => ({
    ...record,
    tags: record.tags?.filter((tag) => tag !== name),
    category: record.category === name ? undefined : record.category,
  });
  const categories = drawingStore.get('categories');
  drawingStore.set(
    'categories',
    categories.filter((category) => category.name !== name),
  );
  drawingStore.set('list', drawingStore.get('list').map(untagged));
  drawingStore.set('folders', drawingStore.get('folders').map(untagged));
}
