/*
 * Checks the numbers placeToasts returns for a stack of four with three visible: folded, spread
 * out, and with toasts on their way out.
 */
import { expect, test } from 'vitest';
import { placeToasts } from './placeToasts';

/**
 * Newest first, as placeToasts expects, so id 4 is the front toast.
 */
const toasts = [4, 3, 2, 1].map((id) => ({ id }));
const stack = {
  heights: { 4: 50, 3: 70, 2: 60, 1: 50 },
  removing: {},
  expanded: false,
  lift: 1 as const,
  gap: 14,
  visibleToasts: 3,
};
const rows = (options: Partial<Parameters<typeof placeToasts>[1]>) =>
  placeToasts(toasts, { ...stack, ...options }).map(({ y, scale, opacity, height }) => [y, scale, opacity, height]);

test('a stack shows the edges of what lies behind, as high as the front toast', () => {
  expect(rows({})).toEqual([
    [0, 1, 1, 50],
    [14, 0.95, 1, 50],
    [28, 0.9, 1, 50],
    [42, 1 - 0.05 * 3, 0, 50],
  ]);
});

test('spread out, each toast stands beyond those before it', () => {
  // Heights and gaps of the toasts before add up: 50 + 14, then 120 + 28, then 180 + 42. The first
  // is -0 because -1 times 0 is, and toEqual tells it from 0.
  expect(rows({ expanded: true, lift: -1 }).map(([y]) => y)).toEqual([-0, -64, -148, -222]);
});

test('a toast on its way out fades and slides back to its edge; a swiped one stays where it went', () => {
  // With 4 and 3 leaving, toast 2 sets the front height of 60. Toast 4 slides by 96, as its own 50
  // is less.
  expect(rows({ removing: { 4: { swipe: false }, 3: { swipe: true } } })).toEqual([
    [-96, 1, 0, 50],
    [14, 0.95, 0, 60],
    [28, 0.9, 1, 60],
    [42, 1 - 0.05 * 3, 0, 60],
  ]);
});
