/*
 * Runs the view commits against a real engine and reads the result back from it. The cases cover
 * an engine with a surface and one without, the zoom limits and input that is not a number.
 */
import { expect, test } from 'vitest';
import { createEngine } from '../../../../../host/engine/createEngine';
import { commitPosition, commitRotationDeg, commitZoomPct, readView } from './viewCommits';

/**
 * The surface is 800 by 600, so its middle is 400, 300. Pixel ratio and render scale both differ
 * from 1, so a commit that mixes up the units moves the middle.
 */
function drawingEngine() {
  const engine = createEngine();
  engine.setDevicePixelRatio(2);
  engine.initGLES(800, 600);
  engine.setRenderScale!(0.5);
  engine.setViewTransform(10, 20, 2, 0.3);
  return engine;
}
/**
 * Two decimals hide the rounding errors of the turned and scaled coordinates.
 */
const middle = (engine: ReturnType<typeof createEngine>) =>
  engine
    .screenToWorld(400, 300)
    .split(',')
    .map((value) => Number(value).toFixed(2));

test('turning and zooming keep the middle of the screen, whatever the render quality', () => {
  const engine = drawingEngine();
  const before = middle(engine);
  commitRotationDeg(engine, 400, 300, 450);
  expect(readView(engine).rotation).toBeCloseTo((450 * Math.PI) / 180);
  expect(middle(engine)).toEqual(before);
  commitZoomPct(engine, 400, 300, 250);
  expect(readView(engine).zoom).toBe(2.5);
  expect(middle(engine)).toEqual(before);
});

// The window's middle in pixels is 400 / 2 * 3 = 600 and 300 / 2 * 3 = 450. Doubling the zoom from
// an unmoved view gives x = 600 - 600 * 2 = -600 and y = 450 - 450 * 2 = -450.
test('without a surface they turn about the middle of the window', () => {
  const engine = createEngine();
  engine.setDevicePixelRatio(3);
  commitZoomPct(engine, 400, 300, 200);
  expect(readView(engine)).toMatchObject({ x: -600, y: -450, zoom: 2 });
});

test('zoom has limits, and what is no number changes nothing', () => {
  const engine = drawingEngine();
  commitZoomPct(engine, 400, 300, 0);
  expect(readView(engine).zoom).toBe(0.01);
  commitZoomPct(engine, 400, 300, 10_000);
  expect(readView(engine).zoom).toBe(64);
  const before = readView(engine);
  commitZoomPct(engine, 400, 300, Number.NaN);
  commitRotationDeg(engine, 400, 300, Number.NaN);
  commitPosition(engine, Number.NaN, 0);
  expect(readView(engine)).toEqual(before);
  commitPosition(engine, 300, -5);
  expect(readView(engine)).toEqual({ ...before, x: 300, y: -5 });
});
