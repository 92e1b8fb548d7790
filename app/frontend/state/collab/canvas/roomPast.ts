/** What a room has had of its drawing, as it tells everybody who joins: nobody needs a copy of that. */
import { type RoomChange, writtenItems } from '#/lib/collab/changes';
import type { DocumentItem } from '#/native-package';

const wordsOf = (item: object) => (item as { html?: string }).html;

/** `userId`: who joins. */
export function createRoomPast(userId: string | null) {
  let had: ReadonlySet<string> = new Set();
  /** Of each text, all that it ever said. */
  const words = new Map<string, Set<string | undefined>>();
  return {
    hear(change: RoomChange) {
      for (const item of writtenItems(change)) {
        if (wordsOf(item) !== undefined) words.set(item.id, (words.get(item.id) ?? new Set()).add(wordsOf(item)));
      }
      if (change.event === 'CanvasStateBatch' && change.payload.had) had = new Set(change.payload.had);
    },
    /** False for a text that its author has corrected elsewhere, undefined for what the room does not know. */
    has(item: DocumentItem): boolean | undefined {
      if (!had.has(item.id)) return undefined;
      return item.owner !== userId || (words.get(item.id)?.has(wordsOf(item)) ?? true);
    },
  };
}
