import { useEffect, useRef } from 'react';
import { PixelRatio, type StyleProp, type ViewStyle } from 'react-native';
import { readBootPrefs } from '#/lib/bootPrefs';
import {
  applyRenderQuality,
  computeRasterCap,
  type EngineNotes,
  readRenderQuality,
  setRasterCap,
} from '#/lib/rasterCap';
import { createVynEngine, detachVynStoreKv, type VynEngine, VynSurface, type VynSurfaceReady } from '#/native-package';
import { StyleSheet } from '#/styling';

interface CanvasProps {
  /** Once per mount, when the engine can draw. */
  onReady: (engine: VynEngine) => void;
  /** At most once per mount: the engine could not start. Mount the canvas anew to try again. */
  onFault: (message: string) => void;
  style?: StyleProp<ViewStyle>;
}

/** The drawing surface and the one engine that lives as long as it is mounted. */
export default function VynCanvasWebGPU({ style, ...callbacks }: CanvasProps) {
  const latest = useRef(callbacks);
  latest.current = callbacks;
  const mount = useRef<CanvasMount>(null);
  useEffect(
    () => () => {
      mount.current?.shutDown();
      mount.current = null;
    },
    [],
  );

  return (
    <VynSurface
      style={[StyleSheet.absoluteFill, style]}
      onSurfaceReady={(surface) => {
        if (mount.current) return mount.current.resize(surface);
        mount.current = new CanvasMount(surface, {
          onReady: (engine) => latest.current.onReady(engine),
          onFault: (message) => latest.current.onFault(message),
        });
        void mount.current.start();
      }}
    />
  );
}

class CanvasMount {
  private engine: (VynEngine & EngineNotes) | null = null;
  private initialised = false;
  private ended = false;

  constructor(
    private surface: VynSurfaceReady,
    private readonly callbacks: Pick<CanvasProps, 'onReady' | 'onFault'>,
  ) {}

  async start() {
    const first = this.surface;
    try {
      this.engine = createVynEngine();
      // Rendering starts only once the boot prefs are read: the start-up picture comes first.
      await readBootPrefs();
      if (this.ended) return;
      if (!this.engine.initGLES(first.width, first.height)) return this.fault('engine.initGLES() returned false');
    } catch (error) {
      return this.fault(error instanceof Error ? error.message : String(error));
    }
    const { engine } = this;
    this.initialised = true;
    const { width, height, scale } = this.surface;
    if (width !== first.width || height !== first.height) engine.resize(width, height);
    this.fitRasterCap();
    engine.setMaxFps(120);
    engine.setTargetFps(120);
    loadShipped('brush packs', () => {
      const path = engine.getBundledBrushPacksPath();
      if (path) engine.loadBrushPacks(path);
    });
    loadShipped('formula resources', () => {
      const path = engine.getBundledMicroTexResPath();
      if (path) engine.initTex(path);
    });
    engine.__appliedDpr = scale ?? PixelRatio.get();
    engine.setDevicePixelRatio(engine.__appliedDpr);
    this.callbacks.onReady(engine);
  }

  resize(surface: VynSurfaceReady) {
    const { width, height } = this.surface;
    if (surface.width === width && surface.height === height) return;
    this.surface = surface;
    if (!this.engine || !this.initialised) return;
    this.engine.resize(surface.width, surface.height);
    this.fitRasterCap();
  }

  shutDown() {
    this.ended = true;
    this.initialised = false;
    const { engine } = this;
    this.engine = null;
    if (!engine) return;
    // What the stores still hold back belongs into storage before the engine goes.
    detachVynStoreKv(engine);
    try {
      engine.shutdown?.();
    } catch {
      // It is gone either way.
    }
  }

  /** A new cap keeps the user's quality. */
  private fitRasterCap() {
    const engine = this.engine!;
    const { width, height, scale } = this.surface;
    const quality = readRenderQuality(engine);
    setRasterCap(engine, computeRasterCap(width, height, scale !== undefined));
    applyRenderQuality(engine, quality);
  }

  private fault(message: string) {
    if (this.ended) return;
    this.shutDown();
    this.callbacks.onFault(message);
  }
}

/** People can draw without it: a failure is logged and skipped. */
function loadShipped(what: string, load: () => void) {
  try {
    load();
  } catch (error) {
    console.error(`[canvas] loading the shipped ${what} failed`, error);
  }
}
