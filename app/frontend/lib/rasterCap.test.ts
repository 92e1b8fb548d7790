/*
 * Checks the cap on the canvas size, and that the user's quality comes back unchanged through it.
 */
import { expect, test } from 'vitest';
import { applyRenderQuality, computeRasterCap, getRasterCap, readRenderQuality, setRasterCap } from './rasterCap';

// 1920 × 1080 stays below 4,000,000 pixels, so 1 / 1.2 decides; 3000 × 2000 gives √(4/6) ≈ 0.8165.
// An empty surface counts as one pixel, which avoids a division by zero.
test.each([
  [1920, 1080, false, 0.8333],
  [3000, 2000, false, 0.8165],
  [4000, 3000, false, 0.5774],
  [4000, 3000, true, 1],
  [0, 0, false, 0.8333],
])('a surface of %s × %s (scale known: %s) is capped at %s', (width, height, hasScale, cap) => {
  expect(computeRasterCap(width, height, hasScale)).toBeCloseTo(cap, 4);
});

test.each([0, 1.5, '0.5', undefined])('a stored cap of %s counts as none', (cap) => {
  expect(getRasterCap({ __rasterCap: cap })).toBe(1);
});

test('quality and render scale differ by the cap', () => {
  let scale = 1;
  const engine = {
    getRenderScale: () => scale,
    setRenderScale(next: number) {
      scale = next;
    },
  };
  setRasterCap(engine, 0.5);
  applyRenderQuality(engine, 1.5);
  // 1.5 × 0.5 is what the engine gets; reading divides by the cap again.
  expect(scale).toBe(0.75);
  expect(readRenderQuality(engine)).toBe(1.5);
});
