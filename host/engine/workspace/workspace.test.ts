/*
 * Drives the grid, the artboard and the guide through the engine's public calls and reads the
 * results back through its getters and its JSON state. Each test builds its own engine, so no
 * setting carries over from one to the next. Sizes in canvas units are rounded before they are
 * compared, since they come from centimetres times a fraction.
 */
import { expect, test } from 'vitest';
import { createEngine } from '../createEngine.ts';

test('each grid type keeps its own look', () => {
  const engine = createEngine();
  engine.setGridType(0);
  engine.setGridSpacingCm!(2.5);
  engine.setGridOpacity(0.9);
  // A type not touched before starts with the default look, not with that of type 0.
  engine.setGridType(3);
  expect([engine.getGridSpacingCm!(), engine.getGridOpacity!(), engine.getGridSubdivisions!()]).toEqual([1, 0.4, 4]);
  engine.setGridType(0);
  expect([engine.getGridSpacingCm!(), engine.getGridOpacity!()]).toEqual([2.5, 0.9]);
});

test('artboard: presets, own sizes in both units, and a middle that stays whatever the sheet', () => {
  const engine = createEngine();
  const size = () => [engine.getArtboardWidth!(), engine.getArtboardHeight!()].map(Math.round);
  expect(size()).toEqual([0, 0]);
  engine.setArtboardPreset(1);
  expect([engine.getArtboardWidthCm!(), engine.getArtboardHeightCm!()]).toEqual([21, 29.7]);
  const middle = () => {
    const { x, y } = JSON.parse(engine.getWorkspaceStateJson!()).artboard;
    return [x + engine.getArtboardWidth!() / 2, y + engine.getArtboardHeight!() / 2].map(Math.round);
  };
  // The middle is the corner plus half the size; this adds up only while `dpr` is 1, as the corner
  // is in world pixels.
  const before = middle();
  engine.setArtboardCustomSize(1080, 540);
  expect(engine.getArtboardPreset!()).toBe(99);
  expect(size()).toEqual([1080, 540]);
  engine.flipArtboardOrientation();
  expect(size()).toEqual([540, 1080]);
  engine.setArtboardPreset(1);
  expect(middle()).toEqual(before);
  engine.setArtboardCustomSizeCm!(0.001, 10);
  // A width of 0 is refused as a whole, so the tiny size set just before must still stand.
  engine.setArtboardCustomSizeCm!(0, 10);
  expect([engine.getArtboardWidthCm!(), engine.getArtboardHeightCm!()]).toEqual([0.001, 10]);
});

test('a sheet that was turned lies so again when its drawing is opened', () => {
  const engine = createEngine();
  engine.setArtboardPreset(1);
  engine.flipArtboardOrientation();
  const { preset, widthCm, heightCm } = JSON.parse(engine.getWorkspaceStateJson!()).artboard;
  const next = createEngine();
  next.setArtboardPreset(preset);
  // The size read above is already the turned one, 29.7 by 21, and must not be turned a second
  // time.
  next.setArtboardCustomSizeCm!(widthCm, heightCm);
  expect([next.getArtboardWidthCm!(), next.getArtboardHeightCm!()]).toEqual([29.7, 21]);
});

test('numbers that no canvas could show leave guide, grid and artboard as they are', () => {
  const engine = createEngine();
  engine.setArtboardPreset(1);
  const state = () => [engine.getOverlaysStateJson!(), engine.getWorkspaceStateJson!()];
  const before = state();
  // The valid 10 must not get through either when the other radius is refused.
  engine.guideSetRadii!(-5, 10);
  engine.guideSetOrigin!(1e300, 0);
  engine.setGridSpacingCm!(1e300);
  engine.setArtboardPosition!(1e300, 0);
  engine.setArtboardCustomSize(1e300, 10);
  expect(state()).toEqual(before);
});
