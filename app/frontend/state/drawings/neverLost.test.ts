/** Draws, opens and closes drawings, and interrupts at random moments: nothing older than six seconds may be missing. */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { VynEngine } from '#/native-package';

/** What outlives the app. */
const disk = vi.hoisted(() => ({ rows: new Map<string, Map<string, unknown>>(), refuses: false, run: 0 }));

vi.mock('../../../../host/durable.ts', () => ({
  /** Answers from memory, and writes all that is new together a little later, when the device takes it. */
  async openDurable(name: string) {
    const { run } = disk;
    const kept = disk.rows.get(name) ?? new Map<string, unknown>();
    disk.rows.set(name, kept);
    const memory = new Map(kept);
    const unsaved = new Set<string>();
    const saved = async () => {
      if (run !== disk.run) return;
      if (disk.refuses) throw new Error('disk full');
      for (const key of unsaved) {
        if (memory.has(key)) kept.set(key, structuredClone(memory.get(key)));
        else kept.delete(key);
      }
      unsaved.clear();
    };
    const touch = (key: string) => {
      unsaved.add(key);
      setTimeout(() => saved().catch(() => {}), 50);
    };
    await new Promise((ready) => setTimeout(ready, 20));
    return {
      get: (key: string) => memory.get(key),
      set: (key: string, value: unknown) => void memory.set(key, value) || touch(key),
      delete: (key: string) => memory.delete(key) && touch(key),
      entries: () => [...memory],
      saved,
    };
  },
}));
vi.mock('#/components/ui/app/Toast', () => ({ toast: () => {} }));
// The whole of it takes too long to load five hundred times.
vi.mock('react-native', () => {
  const listeners = { addListener: () => ({ remove() {} }), addEventListener: () => ({ remove() {} }) };
  const styles = { create: (sheet: object) => sheet, flatten: (style: object) => style };
  return {
    ...{ AppState: { ...listeners }, DeviceEventEmitter: listeners, Dimensions: { get: () => ({}), ...listeners } },
    ...{ Alert: { alert() {} }, Image: { getSize() {} }, NativeModules: {}, TurboModuleRegistry: null },
    ...{ StyleSheet: styles, Platform: { OS: 'android' }, PixelRatio: { get: () => 1 } },
    ...{ View: 'View', Text: 'Text', Pressable: 'Pressable', requireNativeComponent: (name: string) => name },
  };
});

beforeAll(() => void vi.useFakeTimers());
afterAll(() => void vi.useRealTimers());

const SAFE_AFTER_MS = 6000;
const START = Date.UTC(2026, 0, 1);

type App = Awaited<ReturnType<typeof startApp>>;

/** One process of the app on the disk as it is, with the canvas booted. */
async function startApp() {
  disk.run++;
  const now = Date.now();
  vi.clearAllTimers(); // sets the clock back too
  vi.setSystemTime(now);
  vi.resetModules();
  const [{ createEngine }, { openEngineStore }, { comparable }] = await Promise.all([
    import('../../../../host/engine/createEngine'),
    import('../../../../host/engine/storage/rows'),
    import('#/lib/drawingDocument/testDrawing'),
  ]);
  const { AppState } = await import('react-native');
  const onAppState: ((state: string) => void)[] = [];
  Object.assign(AppState, {
    addEventListener: (_: string, listener: (state: string) => void) => {
      onAppState.push(listener);
      return { remove() {} };
    },
  });
  const native = await import('#/native-package');
  const [{ captureDrawingDocument }, recovery, autosave, drawings, active, boot, { duplicateDrawing }, trash] =
    await Promise.all([
      import('#/lib/drawingDocument/capture'),
      import('../useEngineRecovery'),
      import('../autosave'),
      import('../drawingStore'),
      import('./activeDrawing'),
      import('./bootRestore'),
      import('./duplicate'),
      import('./deleteDrawing'),
    ]);
  const opening = openEngineStore();
  await vi.advanceTimersByTimeAsync(20);
  await opening;

  const engineRef: { current: VynEngine | null } = { current: null };
  let mayDraw = false;
  const mountCanvas = () => {
    const engine = createEngine();
    mayDraw = false;
    engineRef.current = engine;
    recovery.restoreRecoverySnapshot(engine);
    native.installEngineEventMux(engine);
    native.attachVynStoreKv(engine);
    const restored = Promise.allSettled([boot.bootRestoreActiveDrawing(engine), boot.reopenAfterFault(engine)]);
    recovery.ensureEngineRecoverySink();
    void restored.then(() => {
      mayDraw ||= engine === engineRef.current;
    });
  };
  autosave.startDrawingAutosave(engineRef);
  mountCanvas();

  return {
    ...drawings,
    ...active,
    ...trash,
    duplicateDrawing,
    engine: () => engineRef.current!,
    mayDraw: () => mayDraw,
    fault() {
      native.detachVynStoreKv(engineRef.current!);
      engineRef.current!.shutdown!();
      mountCanvas();
    },
    leave: () => onAppState.forEach((listener) => void listener('background')),
    activeId: () => drawings.drawingStore.get('activeId'),
    ids: () => drawings.drawingStore.get('list').map(({ id }) => id),
    /** The drawing on the canvas, in a form that is the same for equal ones. A group left with one member may dissolve. */
    shown() {
      const { layers, items } = comparable(captureDrawingDocument(engineRef.current!));
      return JSON.stringify([layers.map(({ name }) => name), items.filter(({ kind }) => kind !== 'group')]);
    },
  };
}

function randomFrom(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}
type Random = ReturnType<typeof randomFrom>;

function addStroke(engine: VynEngine, random: Random) {
  const points = [0, 1].map((step) => ({ x: random(1000) + step, y: random(1000), p: 0.5 }));
  return engine.applyCollabStroke!('pen', '{"width":4}', JSON.stringify(points));
}

/** What was on the canvas, and when. */
type Past = Map<string, { at: number; shown: string }[]>;

const itemIds = (engine: VynEngine) =>
  (JSON.parse(engine.getAllStrokesPayload!()) as { lid: number }[]).map(({ lid }) => lid);

function edit({ engine: current }: App, random: Random) {
  const engine = current();
  const items = itemIds(engine);
  const item = items[random(items.length)] ?? 0;
  const edits = [
    () => engine.removeItem(item),
    () => engine.setItemPosition(item, random(500), random(500)),
    () => engine.sendItemToBack(item),
    () => engine.setItemVisible(item, 0),
    () => engine.undoLayerOp!(),
    () => engine.createLayer(`Layer ${random(100)}`),
    () => engine.removeLayer(engine.activeLayerId()),
    () => random(4) === 0 && engine.clearAll!(),
    () => {
      for (const id of items.slice(0, 3)) engine.selectionAddItem(id);
      engine.groupSelectedItems();
    },
  ];
  if (random(3) > 0) addStroke(engine, random);
  else edits[random(edits.length)]!();
}

/** Opening may fail while the device takes nothing; the canvas then stays as it is. */
async function goElsewhere(app: App, random: Random, gone: Set<string>) {
  const ids = app.ids();
  const id = ids[random(ids.length)]!;
  const engine = app.engine();
  const moves = [
    () => app.newDrawing(engine),
    () => app.loadDrawing(engine, id),
    () => app.loadDrawing(engine, id),
    () => app.duplicateDrawing(engine, id),
    () => {
      gone.add(id);
      app.deleteDrawing(engine, id);
    },
  ];
  try {
    await moves[random(moves.length)]!();
  } catch {}
}

async function live(seed: number) {
  disk.rows.clear();
  disk.refuses = false;
  vi.setSystemTime(START);
  const random = randomFrom(seed);
  vi.spyOn(Math, 'random').mockImplementation(() => random(1e9) / 1e9);
  const past: Past = new Map();
  const gone = new Set<string>();
  let app = await startApp();
  /** Since when everything is kept in time; what was drawn shortly before the device refused may be lost with the app. */
  let refusedSince = Number.POSITIVE_INFINITY;
  let acceptsSince = 0;

  const note = () => {
    const id = app.activeId();
    if (!id || !app.mayDraw() || app.isAwaitingDrawing(app.engine())) return;
    const states = past.get(id) ?? [];
    past.set(id, states);
    const shown = app.shown();
    if (states.at(-1)?.shown !== shown) states.push({ at: Date.now(), shown });
  };
  const pass = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    note();
  };
  /** The canvas must show the drawing as it was at some moment of the last seconds. */
  const check = (id: string, when: string) => {
    const isLate = Date.now() < acceptsSince + SAFE_AFTER_MS;
    const limit = Math.min(isLate ? refusedSince : Date.now(), Date.now()) - SAFE_AFTER_MS;
    const states = past.get(id)!;
    const oldest = states.findLastIndex(({ at }) => at <= limit);
    if (oldest < 0 && !app.ids().includes(id)) return;
    const allowed = states.slice(Math.max(0, oldest)).map(({ shown }) => shown);
    if (oldest < 0) allowed.push(EMPTY);
    expect(allowed, `seed ${seed}: drawing ${id} after ${when}`).toContain(app.shown());
  };

  await pass(500);
  for (let interruption = 0; interruption < 2; interruption++) {
    for (let step = random(30); step > 0; step--) {
      if (app.mayDraw()) edit(app, random);
      note();
      if (random(8) === 0 && app.ids().length > 0) void goElsewhere(app, random, gone);
      note();
      if (random(25) === 0) {
        disk.refuses = !disk.refuses;
        if (disk.refuses) refusedSince = Math.min(refusedSince, Date.now());
        acceptsSince = disk.refuses ? Number.POSITIVE_INFINITY : Date.now();
      }
      await pass(random(3) === 0 ? random(4000) : random(400));
    }
    const kind = ['fault', 'reload', 'background'][random(3)]!;
    const id = app.activeId();
    if (kind === 'fault') {
      app.fault();
      if (random(3) === 0) app.fault();
      await vi.advanceTimersByTimeAsync(200);
      if (id && past.has(id) && app.activeId() === id) check(id, kind);
      continue;
    }
    if (kind === 'background') {
      app.leave();
      await vi.advanceTimersByTimeAsync(50);
    }
    disk.refuses = false;
    app = await startApp();
    await vi.advanceTimersByTimeAsync(200);
    for (const drawn of past.keys()) {
      if (gone.has(drawn)) continue;
      if (app.activeId() !== drawn) await app.loadDrawing(app.engine(), drawn);
      check(drawn, kind);
    }
    note();
  }
}

const EMPTY = JSON.stringify([['Layer 1'], []]);

test('five hundred lives of drawings', async () => {
  const started = performance.now();
  for (let seed = 1; seed <= 500; seed++) await live(seed);
  console.log(performance.now() - started);
}, 120_000);
