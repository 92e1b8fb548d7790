/*
 * Checks that a listener can keep a full copy of the drawing from events and partial reads alone.
 * The mirror only notes what each event makes stale; `refresh` then reads that much from the
 * engine and clears the notes. Random edits, undos and redos run against it, and after each one
 * the copy is compared with a complete reading.
 */
import { expect, test } from 'vitest';
import type { DocumentItem, VynEngine } from '#/native-package/engineTypes';
import { addStroke, createRandom, edits, endOfTurn, idsOf, listenedEngine, treeOf } from './testKit.ts';

/** Keeps each item's text as the script does: told by events alone, reading only what is new or named. */
function createMirror(engine: VynEngine) {
  const texts = new Map<number, DocumentItem>();
  const pending = new Set<number>();
  // How many items the copy covered at the last reading; items from this position on are the new
  // ones.
  let known = 0;
  let all = true;
  let added = false;

  // Takes a list without its brackets, as the partial reads give it; the full payload is stripped
  // of its own first. An empty text gives no items.
  const store = (list: string) => {
    for (const item of JSON.parse(`[${list}]`)) texts.set(item.lid, item);
  };
  return {
    texts,
    hear(name: string, payload: string) {
      const itemId = Number(/"itemId":(\d+)/.exec(payload)?.[1]);
      // A removal lowers `known` only if the copy held the item. One that came and went between
      // two refreshes was never counted.
      if (name === 'canvasCleared' || name === 'itemsRestored') all = true;
      else if (name === 'itemAdded') added = true;
      else if (name === 'itemPropertyChanged') pending.add(itemId);
      else if (name === 'itemRemoved' && texts.delete(itemId)) known = engine.itemCount!();
      else if (name === 'itemsTransformed')
        for (const [, id] of payload.matchAll(/"id":(\d+)/g)) pending.add(Number(id));
      else if (name === 'selectionTransformCommit') for (const id of JSON.parse(payload).itemIds) pending.add(id);
    },
    refresh() {
      const count = engine.itemCount!();
      // Fewer items than were known means that positions can't tell the new ones, so everything is
      // read again.
      if (all || (added && count < known)) {
        texts.clear();
        store(engine.getAllStrokesPayload!().slice(1, -1));
        known = count;
      } else if (added) {
        store(engine.getItemsPayloadFrom!(known));
        known = count;
      }
      if (!all && pending.size) {
        // Deleted before reading, so that an id the engine no longer answers for leaves no old
        // text behind.
        for (const id of pending) texts.delete(id);
        store(engine.getItemsPayloadByIds!(JSON.stringify([...pending])));
      }
      pending.clear();
      all = false;
      added = false;
    },
  };
}

// The seed fixes the sequence of edits, so a failing run can be repeated by its number.
test.each([1, 2, 3, 4, 5, 6, 27, 123])('whoever listens has the whole drawing at any time (%i)', async (seed) => {
  const { engine } = listenedEngine();
  const mirror = createMirror(engine);
  engine.setOnEvent(mirror.hear);
  const random = createRandom(seed);
  for (let i = 0; i < 8; i++) addStroke(engine, i * 20, i * 10, 3);
  mirror.refresh();
  for (let i = 0; i < 60; i++) {
    const ids = idsOf(engine);
    const name = random.pick([...Object.keys(edits), 'undo', 'undo', 'redo']);
    const byPeer = random.below(3) === 0;
    // Some steps are applied as if a peer had made them; the mirror must keep up with those too.
    // The flag is lowered again before the turn ends.
    engine.setRemoteApply!(byPeer);
    if (name === 'undo') engine.undoLayerOp!();
    else if (name === 'redo') engine.redoLayerOp!();
    else edits[name](engine, random, ids.length ? random.pick(ids) : 0);
    engine.setRemoteApply!(false);
    // The mirror reads only after the turn has ended, so events that wait for its end are heard
    // first.
    await endOfTurn();
    mirror.refresh();
    treeOf(engine);
    const items: DocumentItem[] = JSON.parse(engine.getAllStrokesPayload!());
    const wires = new Set(items.map(({ id }) => id));
    // A group may still name a member that has gone, and the members' own order counts.
    const readable = (item: DocumentItem) =>
      item.kind === 'group' ? { ...item, children: item.children.filter((wire) => wires.has(wire)).sort() } : item;
    // Both sides are put in order of `lid`, since the map keeps the order of arrival; the order of
    // the list itself is therefore not compared.
    const sorted = (list: Iterable<DocumentItem>) => [...list].map(readable).sort((a, b) => a.lid - b.lid);
    expect(sorted(mirror.texts.values()), `after "${name}"${byPeer ? ' by a peer' : ''}`).toEqual(sorted(items));
  }
});
