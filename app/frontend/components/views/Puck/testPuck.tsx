/** A puck on a screen with a running engine, for tests. */
import { Profiler } from 'react';
import { View } from 'react-native';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { initBrushPacks, readBrushCatalog } from '#/lib/brushCatalog';
import {
  addEngineEventListener,
  attachVynStoreKv,
  createVynEngine,
  type EngineHolder,
  EngineProvider,
  installEngineEventMux,
  useEngine,
  type VynEngine,
} from '#/native-package';
import { emitEngineReady, emitEngineToolMode } from '#/state/canvas/canvasSignals';
import { reportMeasuredWindowSize, StyleProvider, StyleSheet } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import CanvasController from './CanvasController';
import { BOX, HANDLER } from './geometry';

// Registered once, on import, and not in `startEngine`: a restarted engine adds no second
// listener.
addEngineEventListener((name, payload) => {
  if (name === 'toolModeChanged') emitEngineToolMode(JSON.parse(payload).mode);
});

/**
 * The packs must be loaded before the catalogue is read: without a brush named exactly "Pen" this
 * throws.
 */
export function startEngine(): VynEngine {
  const engine = createVynEngine();
  engine.loadBrushPacks(engine.getBundledBrushPacksPath());
  installEngineEventMux(engine);
  attachVynStoreKv(engine);
  initBrushPacks();
  engine.selectBrush(readBrushCatalog(engine).find(({ name }) => name === 'Pen')!.id);
  engine.setWidth(8);
  return engine;
}

/**
 * Hands the engine holder to code outside React, again on each render. It has to stand inside
 * `EngineProvider`.
 */
function Holder({ onHolder }: { onHolder(holder: EngineHolder): void }) {
  onHolder(useEngine());
  return null;
}

type Props = Parameters<typeof CanvasController>[0];

/**
 * `width` and `height` are only reported to the styling; the browser's viewport stays 900 by 700
 * whatever they are.
 */
export async function renderPuck({ width = 900, height = 700, ...props }: Props & { width?: number; height?: number }) {
  await page.viewport(900, 700);
  reportMeasuredWindowSize(width, height);
  let engine = startEngine();
  const brushes = readBrushCatalog(engine);
  // An object, so that a test which has taken it from the result still sees the count grow.
  const renders = { count: 0 };
  let holder!: EngineHolder;
  const onHolder = (found: EngineHolder) => {
    holder = found;
    // Fills only an empty holder. `Holder` stands before the puck in the tree, so the engine is
    // there when the puck first renders.
    holder.ref.current ??= engine;
  };
  const screen = await render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <Holder onHolder={onHolder} />
        <View testID="canvas" style={StyleSheet.absoluteFill} />
        <Profiler id="puck" onRender={() => renders.count++}>
          <CanvasController brushes={brushes} size={BOX} {...props} />
        </Profiler>
      </EngineProvider>
    </StyleProvider>,
  );
  const puck = () => document.querySelector('[data-testid=puck]')!.getBoundingClientRect();
  /** The place at a distance in units from the centre, and an angle on the screen. */
  const at = (radius: number, angle: number): [x: number, y: number] => {
    // Measured at each call, as the puck moves. Its side stands for 266 units: at 532 pixels, a
    // radius of 22 is 44 pixels. Screen y grows downwards, so 270 degrees points up.
    const { left, top, width: side } = puck();
    const way = (radius * side) / HANDLER;
    const turn = (angle * Math.PI) / 180;
    return [left + side / 2 + way * Math.cos(turn), top + side / 2 + way * Math.sin(turn)];
  };
  return {
    screen,
    renders,
    at,
    brushes,
    // A function, since `restartEngine` replaces the engine.
    engine: () => engine,
    /** What a canvas fault ends in. */
    restartEngine() {
      // The variable changes first and the ready signal goes out last, once the holder has been
      // given the new engine.
      engine = startEngine();
      holder.setEngine(engine);
      emitEngineReady();
    },
    // False also where something else covers the puck, or where the point is outside the viewport.
    isPuckAt: (x: number, y: number) => !!document.elementFromPoint(x, y)?.closest('[data-testid=puck]'),
  };
}
