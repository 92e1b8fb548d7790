/*
 * Checks the arithmetic that keeps a dialog box above the keyboard, without rendering anything.
 * boxAt plays the part of the native side: it interpolates the bindings from followKeyboard at one
 * keyboard height, so the expectations read as offsets and heights on screen.
 */
import { expect, test } from 'vitest';
import { type BoxGeometry, followKeyboard, liftFor } from './dialogKeyboard';

/**
 * Leaves 300 below the box, so movement begins at a keyboard height of 292, 8 short of touching.
 */
const box: BoxGeometry = { hostHeight: 800, boxTop: 300, boxHeight: 200 };

/** What the bindings make of the box at a keyboard height. */
function boxAt(keyboard: number, geometry: BoxGeometry, lift = 0) {
  const shown = { translateY: 0, height: geometry.boxHeight } as Record<string, number>;
  for (const { prop, inMin = 0, inMax = 1, from = 0, to = 1 } of followKeyboard('slot', geometry, lift, 40)) {
    // Clamped, so that a binding holds its end values outside its range.
    const t = Math.min(1, Math.max(0, (keyboard - inMin) / (inMax - inMin)));
    shown[prop] = from + (to - from) * t;
  }
  return [shown.translateY, shown.height];
}

// With 40 reserved the box can travel 300 - 40 = 260, which is used up at 292 + 260 = 552. The
// remaining 40 of height goes between 552 and 592, so 572 shows 180.
test('the box rises with the keyboard, then loses height, never below 160', () => {
  expect([292, 392, 552, 572, 600].map((keyboard) => boxAt(keyboard, box))).toEqual([
    [0, 200],
    [-100, 200],
    [-260, 200],
    [-260, 180],
    [-260, 160],
  ]);
  // No travel and no height to lose, hence no bindings.
  expect(followKeyboard('slot', { ...box, boxTop: 40, boxHeight: 160 }, 0, 40)).toEqual([]);
});

test('once the layout has raised the box, the bindings stand still where it rests', () => {
  expect([200, 392, 600].map((keyboard) => liftFor(keyboard, box))).toEqual([0, 100, 308]);
  expect(liftFor(392, { ...box, boxHeight: 0 })).toBe(0);
  // The layout's lift of 100 and the binding cancel out at 392; with the keyboard away, an offset
  // of 100 puts the box back at its centred place.
  expect(boxAt(392, box, 100)).toEqual([0, 200]);
  expect(boxAt(0, box, 100)).toEqual([100, 200]);
});
