/** The drawing of a room stays on its host's canvas. What undo changes there is changed for all when the host returns. */
import { genWireId } from '#/lib/collab/wireId';
import type { EngineEventName, EngineEvents } from '#/native-package';
import type { SharedCanvas } from './sharedCanvas';

/** `keepUndone` is told all that has gone from the canvas by undo since the room was left. */
export function watchUndoAfterLeaving(canvas: SharedCanvas, keepUndone: (names: string[]) => void) {
  /** The names of what was on the canvas then, by local ids. */
  let left: ReadonlyMap<number, string> | null = null;
  let undone = new Set<string>();
  /** In this turn. That it was by undo is told last. */
  let gone: string[] = [];

  const on: { [Name in EngineEventName]?: (event: EngineEvents[Name]) => void } = {
    itemAdded({ itemId }) {
      if (!left || !canvas.nameOf(itemId)) return;
      const name = left.get(itemId);
      if (name) undone.delete(name);
      // The room has removed it, and takes it only as something new.
      else canvas.getEngine()?.setItemCollabId?.(itemId, genWireId());
    },
    itemRemoved({ itemId }) {
      const name = left?.get(itemId);
      if (!name) return;
      if (gone.length === 0) {
        queueMicrotask(() => {
          gone = [];
        });
      }
      gone.push(name);
    },
    undoStateChanged() {
      if (!left) return;
      for (const name of gone) undone.add(name);
      keepUndone([...undone]);
    },
  };

  return {
    /** With another drawing or another engine nothing from the room can be undone any more. */
    end() {
      left = null;
    },
    begin() {
      left = new Map(canvas.items.all().map((name) => [canvas.items.localOf(name)!, name]));
      undone = new Set();
    },
    onEvent(name: EngineEventName, text: string) {
      (on[name] as ((event: unknown) => void) | undefined)?.(JSON.parse(text));
    },
  };
}
