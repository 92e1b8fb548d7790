/** The whole app without a screen: processes on a device whose storage outlives them. */
import { vi } from 'vitest';
import type { VynEngine } from '#/native-package';
import type { Modules } from '../../../../host/engine/assemble';

/** What outlives the app. */
export interface Device {
  rows: Map<string, Map<string, unknown>>;
  refuses: boolean;
  slowness: number;
  textsOnly: boolean;
  /** Which process may still write. */
  run: number;
  nativeModules: Record<string, object>;
}

export const newDevice = (): Device => ({
  rows: new Map(),
  refuses: false,
  slowness: 0,
  textsOnly: false,
  run: 0,
  nativeModules: {},
});

/** What is written is in force at once, and reaches the disk together a little later, when the device takes it. */
const durable = (device: Device) => ({
  openDisk(name: string) {
    const { run } = device;
    const kept = device.rows.get(name) ?? new Map<string, unknown>();
    device.rows.set(name, kept);
    /** Undefined = gone. */
    const unsaved = new Map<string, unknown>();
    const saved = async () => {
      if (run !== device.run) return;
      if (device.refuses) throw new Error('disk full');
      for (const [key, value] of unsaved) {
        if (value === undefined) kept.delete(key);
        else kept.set(key, structuredClone(value));
      }
      unsaved.clear();
    };
    const set = (key: string, value: unknown) => {
      unsaved.set(key, value);
      setTimeout(() => saved().catch(() => {}), 50);
    };
    return {
      async read(keys: string[], starts: string[] = []) {
        const all = [...new Map([...kept, ...unsaved])];
        const isAskedFor = (key: string) => keys.includes(key) || starts.some((start) => key.startsWith(start));
        return new Map(all.filter(([key, value]) => value !== undefined && isAskedFor(key)));
      },
      set,
      delete: (key: string) => set(key, undefined),
      deleteAll(start: string) {
        for (const key of [...kept.keys(), ...unsaved.keys()]) if (key.startsWith(start)) set(key, undefined);
      },
      makeRoom: (work: () => void) => work(),
      saved,
    };
  },
});

/** Views only name what they are made of. */
function reactNative({ nativeModules }: Device, onAppState: ((state: string) => void)[]) {
  const remover = () => ({ remove() {} });
  const used: Record<string, unknown> = {
    AppState: {
      addEventListener(_: string, listener: (state: string) => void) {
        onAppState.push(listener);
        return { remove() {} };
      },
    },
    DeviceEventEmitter: { addListener: remover },
    Dimensions: { get: () => ({}), addEventListener: remover },
    Image: { getSize() {} },
    NativeModules: nativeModules,
    Platform: { OS: 'android' },
    StyleSheet: { create: (sheet: object) => sheet },
    TurboModuleRegistry: null,
  };
  const view = (name: string) => (name === 'then' ? undefined : () => name);
  return new Proxy(used, { has: () => true, get: (_, name: string) => (name in used ? used[name] : view(name)) });
}

type EngineRef = { current: VynEngine | null };

type Prepare = (engine: VynEngine) => void;

export interface Start {
  /** With the first engine, before anything asks it. */
  prepare?: Prepare;
  /** What else of the app runs before there is a canvas. Its modules are those that are imported here. */
  beforeCanvas?(engineRef: EngineRef): unknown;
}

export type App = Awaited<ReturnType<typeof startApp>>;

/** One process of the app on the device as it is, with the canvas booted. */
export async function startApp(device: Device, { prepare, beforeCanvas }: Start = {}) {
  device.run++;
  const onAppState: ((state: string) => void)[] = [];
  vi.resetModules();
  vi.doMock('../../../../host/durable.ts', () => durable(device));
  vi.doMock('react-native', () => reactNative(device, onAppState));
  // It takes too long to load a thousand times.
  vi.doMock('#/lib/brushCatalog', () => ({ ensureMathFontsFor: () => null }));
  const [{ createModules }, { createHandle }, { comparable }] = await Promise.all([
    import('../../../../host/engine/assemble'),
    import('../../../../host/engine/createEngine'),
    import('#/lib/drawingDocument/testDrawing'),
  ]);
  const native = await import('#/native-package');
  const [{ captureDrawingDocument }, recovery, autosave, drawings, active, content, boot, { duplicateDrawing }, trash] =
    await Promise.all([
      import('#/lib/drawingDocument/capture'),
      import('../useEngineRecovery'),
      import('./autosave'),
      import('../drawingStore'),
      import('./activeDrawing'),
      import('./storedContent'),
      import('./bootRestore'),
      import('./duplicate'),
      import('./deleteDrawing'),
    ]);
  const [{ emitEngineReady }, { markCollabEngineReady }] = await Promise.all([
    import('../canvas/canvasSignals'),
    import('../collab/collabStore'),
  ]);

  const engineRef: EngineRef = { current: null };
  let modules: Modules;
  let mayDraw = false;
  let isFirst = true;
  const mountCanvas = (prepare?: Prepare) => {
    modules = createModules();
    const engine = createHandle(modules);
    prepare?.(engine);
    const { kvGet, fetchDocument } = engine;
    const slowly = async () => {
      if (device.slowness) await new Promise((answered) => setTimeout(answered, Math.random() * device.slowness));
    };
    engine.kvGet = (key) => slowly().then(() => kvGet!(key));
    engine.fetchDocument = (key) => slowly().then(() => fetchDocument!(key));
    if (device.textsOnly) engine.saveDocumentToKv = undefined;
    mayDraw = false;
    engineRef.current = engine;
    recovery.restoreRecoverySnapshot(engine);
    native.installEngineEventMux(engine);
    native.attachVynStoreKv(engine);
    const restored = Promise.allSettled([
      isFirst ? boot.bootRestoreActiveDrawing(engine) : boot.reopenAfterFault(engine),
    ]);
    isFirst = false;
    recovery.ensureEngineRecoverySink();
    void restored.then(() => {
      if (engine !== engineRef.current) return;
      mayDraw = true;
      markCollabEngineReady();
    });
    emitEngineReady();
  };
  await beforeCanvas?.(engineRef);
  autosave.startDrawingAutosave(engineRef);
  mountCanvas(prepare);

  return {
    ...drawings,
    ...active,
    ...content,
    ...trash,
    duplicateDrawing,
    engine: () => engineRef.current!,
    /** What the engine is made of. */
    modules: () => modules,
    mayDraw: () => mayDraw,
    fault(prepare?: Prepare) {
      native.detachVynStoreKv(engineRef.current!);
      engineRef.current!.shutdown!();
      mountCanvas(prepare);
    },
    /** The engine takes its memory along. */
    crash() {
      const engine = engineRef.current!;
      const fail = () => {
        throw new Error('gone');
      };
      for (const name of Object.keys(engine)) Object.assign(engine, { [name]: fail });
      mountCanvas();
    },
    async ready() {
      for (let wait = 0; !mayDraw && wait < 60; wait++) await vi.advanceTimersByTimeAsync(500);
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
