/*
 * Plays through starts, saves and failures of the app on a simulated disk and clock, and counts
 * the strokes and drawings that are left. Each call of `startApp` on the same `disk` acts as a
 * restart, so it finds just what was stored by then. Time moves only through
 * `advanceTimersByTimeAsync`, which is why the waits are part of what is tested. Nearly all the
 * scenarios build on the three strokes of `startWithDrawing`.
 */
import { expect, test, vi } from 'vitest';
import { type App, addStroke, disk, randomFrom, startApp } from './testLives';

/** An app with one drawing of three strokes, and its id. */
async function startWithDrawing() {
  // The tests share one disk, so its rows and its faults are reset before the first app starts.
  disk.rows.clear();
  Object.assign(disk, { refuses: false, slowness: 0, textsOnly: false });
  const random = randomFrom(1);
  const app = await startApp();
  await app.ready();
  for (let stroke = 0; stroke < 3; stroke++) addStroke(app.engine(), random);
  // Long enough for the pause after the last stroke to bring a save.
  await vi.advanceTimersByTimeAsync(2000);
  expect(app.ids()).toEqual([app.activeId()]);
  return { app, id: app.activeId(), random };
}

test('what is drawn before the stored drawing is there joins it', async () => {
  const { random } = await startWithDrawing();
  // Each start adds one stroke to what the last one stored: 3 + 1, then 4 + 1.
  for (const strokes of [4, 5]) {
    disk.slowness = 3000;
    const app = await startApp();
    addStroke(app.engine(), random);
    while (!app.mayDraw()) {
      // Leaving again and again while the stored drawing is still on its way must not store the
      // lone new stroke in its place.
      app.leave();
      await vi.advanceTimersByTimeAsync(100);
    }
    await vi.advanceTimersByTimeAsync(100); // until it is on the disk
    expect(app.engine().itemCount!()).toBe(strokes);
  }
  const app = await startApp();
  await app.ready();
  expect([app.engine().itemCount!(), app.ids().length]).toEqual([5, 1]);
});

test('somebody who draws on without a pause is saved every five seconds', async () => {
  const { app, random } = await startWithDrawing();
  for (let second = 0; second < 7; second++) {
    addStroke(app.engine(), random);
    await vi.advanceTimersByTimeAsync(1000);
  }
  // The first app is not left beforehand, so only what it saved while drawing went on can be
  // found.
  const next = await startApp();
  await next.ready();
  // The strokes come too close together for a pause. A save after five seconds still holds at
  // least five of the seven, on top of the first three.
  expect(next.engine().itemCount!()).toBeGreaterThanOrEqual(3 + 5);
});

test('a paste of very many strokes is saved at once', async () => {
  const { app, random } = await startWithDrawing();
  const engine = app.engine();
  for (let stroke = 0; stroke < 300; stroke++) addStroke(engine, random);
  // Much shorter than the two seconds that other tests wait for a save.
  await vi.advanceTimersByTimeAsync(300);
  const next = await startApp();
  await next.ready();
  expect(next.engine().itemCount!()).toBe(303);
});

test('a drawing that goes to the trash takes its last strokes along, and leaves no new one behind', async () => {
  const { app, id, random } = await startWithDrawing();
  addStroke(app.engine(), random);
  // The last stroke has had no time to be saved, so deleting has to store it first.
  app.softDeleteDrawing(app.engine(), id);
  // Time for a save that was still planned. With the canvas already empty, it must not make a
  // second drawing.
  await vi.advanceTimersByTimeAsync(10_000);
  app.leave();
  expect([app.engine().itemCount!(), app.activeId(), app.ids()]).toEqual([0, '', [id]]);

  app.restoreDrawing(id);
  // The canvas is empty and belongs to no drawing, so there is nothing to save before loading.
  await app.loadDrawing(app.engine(), id, { saveCurrent: false });
  expect(app.engine().itemCount!()).toBe(4);
});

test('what is stored but cannot be shown is kept: untouched, then as a copy', async () => {
  const { app, id, random } = await startWithDrawing();
  const engine = app.engine();
  const other = app.createDrawingMeta('Odd');
  // The outer JSON can be parsed, but the text of the items breaks off after `"kind":`.
  const odd = '{"itemsPayloadJson":"[{\\"kind\\":"}';
  engine.kvSet!(app.contentKey(other.id), odd);
  await app.loadDrawing(engine, other.id);
  // Nothing was drawn, so leaving must not write the empty canvas over the text.
  app.leave();
  expect(await engine.kvGet!(app.contentKey(other.id))).toBe(odd);

  addStroke(engine, random);
  await vi.advanceTimersByTimeAsync(2000);
  expect(await engine.kvGet!(app.contentKey(other.id))).not.toBe(odd);
  // The new stroke takes over the drawing's own key, so the unreadable text moves to a copy, which
  // comes first in the list.
  expect(await engine.kvGet!(app.contentKey(app.ids()[0]!))).toBe(odd);
  await app.loadDrawing(engine, id);
  expect(engine.itemCount!()).toBe(3);
});

test('a room sends nothing, somebody draws: after ten seconds that is saved, and the earlier drawing becomes a copy', async () => {
  const { app, id, random } = await startWithDrawing();
  const { enterCollabDrawing } = await import('./roomDrawing');
  enterCollabDrawing(app.engine(), { roomId: 'room', drawingId: id });
  let hasDrawn = false;
  // The function is asked again later, so it sees `hasDrawn` change after the stroke.
  app.holdSaving(app.engine(), () => hasDrawn);
  await vi.advanceTimersByTimeAsync(1000);
  addStroke(app.engine(), random);
  hasDrawn = true;
  const strokesStored = async () => {
    // Leaving asks for a save at once, so what is missing afterwards was held back and not just
    // late.
    app.leave();
    await vi.advanceTimersByTimeAsync(100);
    const texts = app.ids().map((drawing) => app.engine().kvGet!(app.contentKey(drawing)));
    // Each stroke has one `points`, so the matches count the strokes of each drawing, in the order
    // of the list.
    return (await Promise.all(texts)).map((text) => text?.match(/points/g)?.length);
  };
  // About nine seconds after entering the room: still held, and only the three earlier strokes are
  // stored.
  await vi.advanceTimersByTimeAsync(8000);
  expect(await strokesStored()).toEqual([3]);
  await vi.advanceTimersByTimeAsync(5000);
  // The copy with the three earlier strokes comes first; the drawing itself now holds the one from
  // the room.
  expect(await strokesStored()).toEqual([3, 1]);
  expect(app.ids()[1]).toBe(id);
});

test('a save that cannot read the canvas changes nothing and fails', async () => {
  const { app, id } = await startWithDrawing();
  const engine = app.engine();
  const stored = await engine.kvGet!(app.contentKey(id));
  const fail = () => {
    throw new Error('out of memory');
  };
  // Both ways of reading the canvas fail. The save must throw, since an empty result would
  // overwrite three strokes.
  Object.assign(engine, { saveDocumentToKv: fail, getAllStrokesPayload: fail });
  expect(() => app.saveActiveDrawing(engine)).toThrow();
  expect(await engine.kvGet!(app.contentKey(id))).toBe(stored);
});

test('a drawing that cannot be read at the start stays in the library, and new strokes become another', async () => {
  const { id, random } = await startWithDrawing();
  const app = await startApp();
  const engine = app.engine();
  const { kvGet } = engine;
  Object.assign(engine, {
    // Without this answer the drawing has to be read through `kvGet`, which fails for its key
    // alone; the list can still be read.
    loadDocumentMeta: () => '',
    kvGet: async (key: string) => {
      if (key === app.contentKey(id)) throw new Error('not now');
      return kvGet!(key);
    },
  });
  await app.ready();
  // If the unread drawing were active, the next save would write the new stroke over it.
  expect(app.activeId()).toBe('');
  addStroke(engine, random);
  await vi.advanceTimersByTimeAsync(2000);
  expect(app.ids()).toHaveLength(2);
  expect(app.activeId()).not.toBe(id);
});

test('a list that is refused at the start comes later, and the new drawing takes no place in it', async () => {
  const { id, random } = await startWithDrawing();
  // The change is made while the app starts, since the list is read too early to do it afterwards.
  const app = await startApp((engine) => {
    const { kvGet } = engine;
    let refusals = 2;
    engine.kvGet = async (key) => {
      // The count goes down only for the list's key: two reads fail and the third succeeds.
      if (key === 'store:drawings' && refusals-- > 0) throw new Error('not now');
      return kvGet!(key);
    };
  });
  await app.ready();
  app.createDrawingMeta('Early');
  await vi.advanceTimersByTimeAsync(2000);
  addStroke(app.engine(), random);
  await vi.advanceTimersByTimeAsync(2000);
  // The stored drawing, "Early", and the one that the stroke began.
  expect(app.ids()).toHaveLength(3);
  await app.loadDrawing(app.engine(), id);
  expect(app.engine().itemCount!()).toBe(3);
});

/** A drawing that is stored as a text, as copies and imports are: opening it takes as long as the storage does. */
function addSlowDrawing(app: App, strokes: number) {
  const { id } = app.createDrawingMeta('Slow');
  const items = Array.from({ length: strokes }, (_, at) => ({
    kind: 'stroke',
    id: `slow${at}`,
    points: [{ x: at, y: 1 }],
  }));
  app.engine().kvSet!(app.contentKey(id), JSON.stringify(items));
  // Set last and left on, so the loading that follows is slow. A test that needs a fast disk again
  // has to set it back.
  disk.slowness = 3000;
  return id;
}

test('a canvas that fails while another drawing is on its way costs neither of them', async () => {
  const { app, id, random } = await startWithDrawing();
  const slow = addSlowDrawing(app, 2);
  // Not awaited, so that the canvas fails in the middle of the loading.
  void app.loadDrawing(app.engine(), slow);
  app.fault();
  await vi.advanceTimersByTimeAsync(5000);
  // The slow drawing had not arrived, so the new canvas gets the earlier one back, with its
  // strokes.
  expect([app.activeId(), app.engine().itemCount!()]).toEqual([id, 3]);
  addStroke(app.engine(), random);
  await vi.advanceTimersByTimeAsync(5000);
  disk.slowness = 0;
  await app.loadDrawing(app.engine(), slow);
  expect(app.engine().itemCount!()).toBe(2);
  await app.loadDrawing(app.engine(), id);
  expect(app.engine().itemCount!()).toBe(4);
});

// With 3000 ms for an answer, the canvas fails before the first wait, halfway through it, and
// after it.
test.each([0, 1500, 4000])('a canvas that fails %i ms into the start gets the drawing after all', async (ms) => {
  const { id } = await startWithDrawing();
  Object.assign(disk, { slowness: 3000, textsOnly: true });
  const app = await startApp();
  await vi.advanceTimersByTimeAsync(ms);
  app.crash();
  await app.ready();
  expect([app.activeId(), app.engine().itemCount!()]).toEqual([id, 3]);
});

test('a new canvas that can take only a part of the drawing gets the stored one', async () => {
  const { app } = await startWithDrawing();
  let strokes = 0;
  app.fault((engine) => {
    const { applyCollabStroke } = engine;
    engine.applyDocumentItems = () => {
      throw new Error('no memory');
    };
    // Only the first stroke is taken; each later one gives 0. As the whole list is refused above,
    // the strokes come one by one.
    engine.applyCollabStroke = (...stroke) => (strokes++ ? 0 : applyCollabStroke!(...stroke));
  });
  await app.ready();
  // All three were tried and one arrived. The count of three shows that the stored drawing was
  // loaded instead of keeping that part.
  expect([strokes, app.engine().itemCount!()]).toEqual([3, 3]);
});

test('a drawing that is deleted while it opens stays closed', async () => {
  const { app, id } = await startWithDrawing();
  const slow = addSlowDrawing(app, 2);
  void app.loadDrawing(app.engine(), slow);
  // The loading is still waiting for the disk, and its late answer must not open a drawing that is
  // gone.
  app.deleteDrawing(app.engine(), slow);
  await vi.advanceTimersByTimeAsync(5000);
  expect([app.activeId(), app.engine().itemCount!()]).toEqual([id, 3]);
});

test('a drawing begun before the list was read takes no other place', async () => {
  const { id, random } = await startWithDrawing();
  disk.slowness = 3000;
  const app = await startApp();
  app.newDrawing(app.engine(), 'Hasty');
  addStroke(app.engine(), random);
  // Long enough for the slow list to come in while the new drawing is open.
  await vi.advanceTimersByTimeAsync(20_000);
  addStroke(app.engine(), random);
  await vi.advanceTimersByTimeAsync(5000);
  // Both strokes are in the same new drawing, next to the stored one: the late list neither
  // replaced it nor made a second.
  expect([app.ids().length, app.engine().itemCount!()]).toEqual([2, 2]);
  disk.slowness = 0;
  await app.loadDrawing(app.engine(), id);
  expect(app.engine().itemCount!()).toBe(3);
});

test('what is drawn while a storage that fails in the end keeps the canvas waiting becomes a drawing', async () => {
  const { id, random } = await startWithDrawing();
  const app = await startApp();
  const engine = app.engine();
  const { kvGet } = engine;
  Object.assign(engine, {
    loadDocumentMeta: () => '',
    async kvGet(key: string) {
      if (key !== app.contentKey(id)) return kvGet!(key);
      // The read fails only after 30 seconds. The stroke comes at 25, while the canvas still
      // waits, and the test goes on to 40.
      await new Promise((later) => setTimeout(later, 30_000));
      throw new Error('not now');
    },
  });
  await vi.advanceTimersByTimeAsync(25_000);
  addStroke(engine, random);
  await vi.advanceTimersByTimeAsync(15_000);
  const next = await startApp();
  await next.ready();
  // The restart opens the drawing made from that one stroke; the unread one is still in the list.
  expect([next.ids().length, next.engine().itemCount!()]).toEqual([2, 1]);
});

test('a copy that could not be stored is not there', async () => {
  const { app, id } = await startWithDrawing();
  disk.refuses = true;
  // A write seems to succeed at first, so this one lets the app learn of the refusal before the
  // copy is asked for.
  app.engine().kvSet!('a', 'finds out');
  await vi.advanceTimersByTimeAsync(1000);
  await expect(app.duplicateDrawing(app.engine(), id)).rejects.toThrow();
  expect(app.ids()).toEqual([id]);
});

test('a drawing that a full device refused counts as saved from when it took it', async () => {
  const { app, id, random } = await startWithDrawing();
  // Puts some time between the first saves and the one that is refused.
  await vi.advanceTimersByTimeAsync(10_000);
  addStroke(app.engine(), random);
  // It answers the save at once, and refuses it a moment later.
  await vi.advanceTimersByTimeAsync(1490);
  // The refusal starts just before the save that follows the stroke would be settled.
  disk.refuses = true;
  await vi.advanceTimersByTimeAsync(60_000);
  disk.refuses = false;
  // Taken once the disk accepts again. A drawing still stamped with the time of a refused attempt
  // would be older than this.
  const since = Date.now();
  await vi.advanceTimersByTimeAsync(5000);
  expect(app.findDrawing(id)!.updatedAt).toBeGreaterThanOrEqual(since);
});
