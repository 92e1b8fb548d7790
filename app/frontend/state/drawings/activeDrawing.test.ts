/*
 * Runs the store functions against a real engine from `createEngine` and compares three places:
 * the list in `drawingStore`, the canvas, and the contents kept under `contentKey`. Strokes and
 * pictures go straight onto the canvas; opening, creating or entering another drawing then stores
 * what was there, which the tests read back through the list or `kvGet`. The stores are shared by
 * the whole module, whereas the engines are made anew in each test, so the order of calls within a
 * test matters.
 */
import { Alert } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VynEngine } from '#/native-package';
import { createEngine } from '../../../../host/engine/createEngine';
import { contentKey, createDrawingMeta, drawingStore, findDrawing, patchDrawings } from '../drawingStore';
import { isPictureInUse, mediaStore } from '../media/mediaStore';
import { loadDrawing, newDrawing, saveActiveDrawing } from './activeDrawing';
import { restoreBrushStates, saveBrushStates } from './brushStates';
import { enterCollabDrawing } from './roomDrawing';
import { isSavingHeld, markCanvasActivity } from './storedContent';

// Without an empty `activeId`, the first save of a test would go to the drawing that the test
// before had left open.
beforeEach(() => {
  drawingStore.set('list', []);
  drawingStore.set('activeId', '');
});
// Stands here rather than at the end of the brush test, so that the real clock returns even when
// an expectation there fails.
afterEach(() => void vi.useRealTimers());

const addStroke = (engine: VynEngine) => engine.applyCollabStroke!('pen', '{"width":4}', '[{"x":1,"y":2,"p":0.5}]');
const room = { roomId: 'room', drawingId: 'theirs', inviteCode: 'CODE', drawingName: 'Lesson' };

test('a room opens an empty canvas on a drawing of its own, and on the same one the next time', () => {
  const engine = createEngine();
  expect(enterCollabDrawing(engine, { roomId: 'other' }).previousId).toBe('');
  expect(drawingStore.get('list').map(({ name }) => name)).toEqual(['Shared drawing']);

  newDrawing(engine, 'Mine');
  const mine = drawingStore.get('activeId');
  addStroke(engine);
  const { id, previousId } = enterCollabDrawing(engine, room);
  // The 1 shows that `mine` was stored with its stroke before the canvas was emptied to 0 items.
  expect([previousId, engine.itemCount!(), findDrawing(mine)?.itemCount]).toEqual([mine, 0, 1]);
  const joined = { name: 'Lesson', collabRoomId: 'room', collabDrawingId: 'theirs', collabPreJoinId: mine };
  expect(findDrawing(id)).toMatchObject({ ...joined, collabCode: 'CODE' });

  // The room is another one, but `drawingId` is still "theirs", and that finds the record again.
  // "Untitled" does not replace "Lesson", and the drawing to go back to stays `mine`.
  expect(enterCollabDrawing(engine, { ...room, roomId: 'next', drawingName: 'Untitled' }).id).toBe(id);
  expect(findDrawing(id)).toMatchObject({ ...joined, collabRoomId: 'next' });
  // Here the room's drawing is one of this device's own: it opens as itself and gets no room
  // fields.
  expect(enterCollabDrawing(engine, { ...room, drawingId: mine }).id).toBe(mine);
  expect(findDrawing(mine)).not.toHaveProperty('collabRoomId');
});

test('a stroke in a room that sends nothing does not cost the copy that was here', async () => {
  const engine = createEngine();
  // The name already ends in a day and time. The copy must carry one such ending, not two, which
  // the pattern below checks from start to end.
  const { id } = enterCollabDrawing(engine, { ...room, drawingName: 'Lesson, 3 Sept, 09:15' });
  for (let stroke = 0; stroke < 3; stroke++) addStroke(engine);
  newDrawing(engine);
  enterCollabDrawing(engine, room);
  // While saving is held, `saveActiveDrawing` returns without writing, so the stroke has to wait
  // for this.
  await expect.poll(() => isSavingHeld(engine)).toBe(false);
  addStroke(engine);
  // No autosave listens in this test, so the edit is reported by hand.
  markCanvasActivity();
  saveActiveDrawing(engine);
  const strokes = async (key: string) => (await engine.kvGet!(key))?.match(/points/g)?.length;
  const copy = drawingStore.get('list').find((drawing) => drawing.id !== id && drawing.name.startsWith('Lesson'))!;
  expect(copy.name).toMatch(/^Lesson, \d+ \w+, \d\d:\d\d$/);
  expect([await strokes(contentKey(id)), await strokes(contentKey(copy.id))]).toEqual([1, 3]);
});

test('the drawing picked last is the one that opens', async () => {
  const engine = createEngine();
  const [slow, fast] = ['slow', 'fast'].map((name) => createDrawingMeta(name).id);
  let answer!: (text: string) => void;
  const kvGet = (key: string) =>
    key.endsWith(slow!) ? new Promise<string>((done) => (answer = done)) : Promise.resolve('[]');
  // Not awaited: its `kvGet` stays open until `answer` is called, after the fast drawing has
  // opened.
  const opened = loadDrawing({ ...engine, kvGet }, slow!);
  await loadDrawing({ ...engine, kvGet }, fast!);
  answer('[]');
  await opened;
  expect(drawingStore.get('activeId')).toBe(fast);
});

test('brush settings return to brushes that come late, and leave alone what was changed meanwhile', async () => {
  vi.useFakeTimers();
  const kept = '[{"id":"pen","width":3},{"id":"gone","width":9},{"id":"late","width":5}]';
  let brushes = [{ id: 'pen' }];
  const engine = {
    getBrushesJson: () => JSON.stringify(brushes),
    getUserBrushStates: () => '[{"id":"pen","width":4}]',
    applyUserBrushStates: vi.fn(),
    kvGet: async () => kept,
    kvSet: vi.fn(),
  };
  await restoreBrushStates(engine as never);
  brushes = [{ id: 'pen' }, { id: 'late' }];
  await vi.advanceTimersByTimeAsync(60_000);
  const applied = engine.applyUserBrushStates.mock.calls.map(([text]) =>
    JSON.parse(text).map(({ id }: { id: string }) => id),
  );
  // "pen" is missing from the second call because it was there the first time: applying its 3
  // again would undo the user's 4.
  expect(applied).toEqual([
    ['pen', 'gone', 'late'],
    ['gone', 'late'],
  ]);
  // The engine reports "pen" alone, yet "gone" and "late" stay in what is stored; just the width
  // of "pen" goes from 3 to 4.
  saveBrushStates(engine as never);
  expect(engine.kvSet.mock.calls).toEqual([['store:brushStates', kept.replace('3', '4')]]);
});

test('a device that keeps nothing says so once', async () => {
  const alert = vi.spyOn(Alert, 'alert').mockImplementation(() => {});
  const engine = { ...createEngine(), kvSet: undefined };
  // Even with nowhere to store the content, a record is made and its id returned. Saving and
  // loading both warn, but one alert appears.
  const id = saveActiveDrawing(engine);
  await loadDrawing(engine, id);
  expect(alert.mock.calls.map(([title]) => title)).toEqual(['Rebuild required']);
});

test('a picture is in use as long as a gallery or any drawing shows it', async () => {
  const engine = createEngine();
  const uri = 'file:///vyn/documents/media/a.webp';
  const entry = { id: 'a', uri, createdAt: 0, drawingId: '' };
  mediaStore.set('media', [entry]);
  expect(await isPictureInUse(engine, uri)).toBe(true);
  mediaStore.set('media', []);
  expect(await isPictureInUse(engine, uri)).toBe(false);
  // Nothing is stored yet, so this use is found on the canvas itself.
  engine.peerImageApply!(uri.replace('file://', ''), 0, 0, 10, 10, 0, 1);
  expect(await isPictureInUse(engine, uri)).toBe(true);
  // Stores the picture's drawing and empties the canvas; from here the use is found in stored
  // content.
  newDrawing(engine);
  expect(await isPictureInUse(engine, uri)).toBe(true);
  patchDrawings([drawingStore.get('activeId')], { name: 'last' });
  // Drops the record of the drawing with the picture and keeps the empty open one. Content without
  // a record in the list no longer counts as use.
  drawingStore.set('list', [findDrawing(drawingStore.get('activeId'))!]);
  expect(await isPictureInUse(engine, uri)).toBe(false);
});
