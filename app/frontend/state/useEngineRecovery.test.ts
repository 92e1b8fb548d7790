/*
 * Checks that a drawing outlives its engine. Edits go to one engine while a mirror follows them
 * through events and delayed reads; then the engine is replaced, and what the new one shows is
 * compared with what the old one showed. Fake timers decide how far the mirror has got when the
 * engine goes. A fault leaves the old engine able to answer once more, a crash leaves only what
 * the mirror has read.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createEngine } from '../../../host/engine/createEngine';
import { captureDrawingDocument } from '../lib/drawingDocument/capture';
import { resetDocumentSurface } from '../lib/drawingDocument/reset';
import { addImage, addStroke, comparable, drawSomeOfEverything } from '../lib/drawingDocument/testDrawing';
import type { DocumentItem, VynEngine } from '../native-package';

beforeEach(() => {
  // The mirror and its listeners live in the module, so without a reset a test would recover the
  // drawing of the one before.
  vi.resetModules();
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** The canvas of one run of the app: `fault` throws its engine away and gives the next one what was shown. */
async function start() {
  const recovery = await import('./useEngineRecovery');
  const { captureDrawingDocument: capture } = await import('../lib/drawingDocument/capture');
  const { installEngineEventMux } = await import('../native-package');
  let engine = createEngine();
  // Restoring comes before the event mux is installed. The restore ends by reading the new engine
  // itself, so the mirror does not depend on events from it.
  const boot = (next: VynEngine) => {
    engine = next;
    const restored = recovery.restoreRecoverySnapshot(next);
    installEngineEventMux(next);
    recovery.ensureEngineRecoverySink();
    return restored;
  };
  boot(engine);
  return {
    ...recovery,
    engine: () => engine,
    selected: () => capture(engine).selectedWireIds,
    fault() {
      engine.shutdown!();
      return boot(createEngine());
    },
    /** As above, when the old engine takes its memory along. */
    crash() {
      // The engine's methods throw from now on, so the restore has only the mirror's earlier
      // reads.
      for (const name of Object.keys(engine)) {
        Object.assign(engine, {
          [name]: () => {
            throw new Error('gone');
          },
        });
      }
      return boot(createEngine());
    },
  };
}

/** Selection and the brush at hand are no part of what must survive. */
function shown(engine: VynEngine) {
  const { brush: _, selectedWireIds: __, ...drawing } = comparable(captureDrawingDocument(engine));
  return drawing;
}

/**
 * A fixed seed gives the same numbers on every run, so a failure can be repeated. From seed 1 the
 * first state is 1103527590, about 0.514 of 2 ** 31, and random(100) gives 51.
 */
function randomFrom(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (state * 1103515245 + 12345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * below);
  };
}

const itemsOf = (engine: VynEngine): DocumentItem[] => JSON.parse(engine.getAllStrokesPayload!());
/** Items that are in no group. */
function freeIds(engine: VynEngine) {
  // Groups list their members by wire id, but engine calls take the number `lid`: the match is on
  // one, the result is the other.
  const members = itemsOf(engine).flatMap((item) => (item.kind === 'group' ? item.children : []));
  return itemsOf(engine).flatMap(({ id, lid }) => (members.includes(id) ? [] : [lid]));
}
const layerIds = (engine: VynEngine) => (JSON.parse(engine.getLayersJson()) as { id: number }[]).map(({ id }) => id);

type Random = ReturnType<typeof randomFrom>;
/**
 * The item is 0 when nothing is free to pick, so an edit may also be aimed at nothing. Entries
 * listed twice are drawn twice as often.
 */
const EDITS: ((engine: VynEngine, item: number, random: Random) => unknown)[] = [
  (engine, _, random) => addStroke(engine, random(100)),
  (engine, _, random) => addStroke(engine, random(100)),
  (engine) => addImage(engine),
  (engine) => engine.addRichText('<p>x</p>', 1, 2, 48, 0, 0, 0, 1, ''),
  (engine, item) => engine.removeItem(item),
  (engine, item, random) => engine.setItemPosition(item, random(100), random(100)),
  (engine, item) => engine.setItemVisible(item, 0),
  (engine, item) => engine.sendItemToBack(item),
  (engine, item) => engine.flipItem(item, 0, 5, 5),
  (engine, _, random) => {
    engine.selectionClear();
    for (const id of freeIds(engine).slice(random(4), 6)) engine.selectionAddItem(id);
    engine.groupSelectedItems();
  },
  (engine, item) => {
    engine.selectionSelectItem(item);
    engine.selectionDuplicate(3, 4);
  },
  (engine, item) => engine.ungroupItem!(item),
  (engine) => engine.createLayer('More'),
  (engine, item, random) => engine.moveItemToLayer!(item, layerIds(engine).at(random(3)) ?? 0),
  (engine, _, random) => engine.removeLayer(layerIds(engine).at(random(3)) ?? 0),
  (engine) => engine.undoLayerOp!(),
  (engine) => engine.undoLayerOp!(),
  (engine) => engine.redoLayerOp!(),
  (engine) => engine.clearAll!(),
  (engine) => engine.setGridType(3),
  (engine, _, random) => engine.setViewTransform(random(50), random(50), 1 + random(3), 0),
];

test.each(['fault', 'crash'] as const)(
  'whatever was edited is there again after each %s',
  async (end) => {
    const canvas = await start();
    const random = randomFrom(1);
    for (let fault = 0; fault < 60; fault++) {
      // Ten faults in a row work on one drawing, so a loss that shows only after several
      // recoveries is caught as well.
      if (fault % 10 === 0) {
        resetDocumentSurface(canvas.engine());
        drawSomeOfEverything(canvas.engine());
      }
      for (let edit = 0; edit < 12; edit++) {
        const items = freeIds(canvas.engine());
        EDITS[random(EDITS.length)]!(canvas.engine(), items[random(items.length)] ?? 0, random);
        // Up to 399 ms pass, so the engine may go while the mirror still has reads to do.
        await vi.advanceTimersByTimeAsync(random(400));
      }
      // Only what an engine still answers can save the last moment.
      if (end === 'crash') await vi.advanceTimersByTimeAsync(1000);
      const before = shown(canvas.engine());
      canvas[end]();
      expect(shown(canvas.engine()), `fault ${fault}`).toEqual(before);
      // A new stroke must not get a wire id that a restored item already carries.
      addStroke(canvas.engine());
      const wires = itemsOf(canvas.engine()).map(({ id }) => id);
      expect(new Set(wires).size, `wire ids after fault ${fault}`).toBe(wires.length);
    }
  },
  30_000,
);

test('a fault in the middle of a transform loses nothing, and the next one neither', async () => {
  const canvas = await start();
  canvas.engine().selectionSelectItem(addStroke(canvas.engine()));
  expect(canvas.engine().selectionRotateBegin!()).toBe(1);
  addStroke(canvas.engine(), 50);
  canvas.fault();
  expect(canvas.engine().itemCount!()).toBe(2);
  addStroke(canvas.engine(), 70);
  // Gives the mirror time to read the third stroke, since a crashed engine can't be asked for it.
  await vi.advanceTimersByTimeAsync(250);
  canvas.crash();
  expect(canvas.engine().itemCount!()).toBe(3);
});

test('the selection survives under its new ids, and listeners learn them', async () => {
  const canvas = await start();
  const listener = vi.fn();
  const remove = canvas.onRecoveryRestored(listener);
  // Takes the first listener away during the first round, so it hears of one fault out of two.
  canvas.onRecoveryRestored(() => remove());
  const ids = [0, 10, 20].map((x) => addStroke(canvas.engine(), x));
  canvas.engine().selectionSelectItem(ids[1]!);
  for (let fault = 0; fault < 2; fault++) {
    expect(canvas.fault()).toBe(true);
    expect(canvas.selected()).toEqual([`host-init-${ids[1]}`]);
    expect(canvas.engine().selectionCount!()).toBe(1);
  }
  expect(listener).toHaveBeenCalledOnce();
  const { engine, wireIdToNewItemId, layerIdMap } = listener.mock.calls[0]![0];
  expect([engine.itemCount(), wireIdToNewItemId.size, layerIdMap.size]).toEqual([3, 3, 1]);
});

test('the first engine of a run is only followed', async () => {
  const { restoreRecoverySnapshot, hasRecoverableSnapshot } = await import('./useEngineRecovery');
  expect(hasRecoverableSnapshot()).toBe(false);
  const engine = createEngine();
  const refresh = vi.spyOn(engine, 'requestBootRefresh');
  // Nothing has been mirrored yet, so the engine is bound and otherwise left alone.
  expect(restoreRecoverySnapshot(engine)).toBe(false);
  expect(refresh).not.toHaveBeenCalled();
});

test('an edit reads what it changed, and never the whole drawing', async () => {
  const canvas = await start();
  const engine = canvas.engine();
  const ids = [0, 10, 20].map((x) => addStroke(engine, x));
  // Lets the mirror finish with the first three strokes, so the spies see only reads caused by the
  // edits below.
  await vi.advanceTimersByTimeAsync(900);
  const whole = vi.spyOn(engine, 'getAllStrokesPayload');
  const newOnes = vi.spyOn(engine, 'getItemsPayloadFrom');
  const some = vi.spyOn(engine, 'getItemsPayloadByIds');
  for (const x of [30, 40]) addStroke(engine, x);
  engine.removeItem(ids[0]!);
  addStroke(engine, 50);
  engine.setItemOpacity(ids[1]!, 0.5);
  engine.setItemPosition(ids[1]!, 5, 5);
  await vi.advanceTimersByTimeAsync(250);
  // Of the three known strokes two are left after the removal, so the new ones start at index 2
  // and one read fetches them.
  expect(newOnes.mock.calls).toEqual([[2]]);
  expect(some).toHaveBeenCalledTimes(1);
  expect(JSON.parse(some.mock.calls[0]![0])).toContain(ids[1]);
  expect(whole).not.toHaveBeenCalled();
});
