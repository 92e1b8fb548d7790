/*
 * Loads a saved record into the puck's store and checks that only its unusable values give way to
 * defaults.
 */
import { expect, test } from 'vitest';
import { attachVynStoreKv } from '#/native-package';
import { emptySlot, puckStore } from './puckStore';

test('saved values of the wrong kind read as the defaults, the others are kept', async () => {
  // Three values are bad: an unknown mode, slots that are no array, and text for a number.
  const saved = { mode: 'fly', slots: { 0: {} }, selectedSlot: 'x', activeToolIdx: 3, guideOn: true };
  attachVynStoreKv({ kvGet: async () => JSON.stringify(saved), kvSet: () => {} });
  await puckStore.whenHydrated();
  expect(puckStore.get('slots')).toEqual(Array.from({ length: 6 }, emptySlot));
  const others = ['mode', 'selectedSlot', 'activeToolIdx', 'guideOn'] as const;
  expect(others.map((key) => puckStore.get(key))).toEqual(['draw', 0, 3, true]);
});
