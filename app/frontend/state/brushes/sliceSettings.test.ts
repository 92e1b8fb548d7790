/*
 * Checks what reaches the engine when the settings are seeded, changed without an engine, or
 * refused by one that throws.
 */
import { expect, test, vi } from 'vitest';
import { attachVynStoreKv } from '#/native-package';
import { seedSliceSettingsToEngine, setSliceSetting, sliceSettingsStore } from './sliceSettings';

test('a new engine gets the stored flags, and each change sends all three', async () => {
  const setSliceSettings = vi.fn();
  const engine = { setSliceSettings };
  const seeded = seedSliceSettingsToEngine(engine);
  // Seeding waits for the stored settings, which cannot be read before a store is attached.
  expect(setSliceSettings).not.toHaveBeenCalled();
  const saved = { includeEraserStrokes: true, limitToActiveLayer: false, old: 1 };
  attachVynStoreKv({ kvGet: async () => JSON.stringify(saved), kvSet: () => {} });
  await seeded;
  setSliceSetting(engine, 'includeLockedItems', true);
  // Between two engines the flag is only kept.
  setSliceSetting(null, 'includeEraserStrokes', false);
  setSliceSetting(
    {
      setSliceSettings: () => {
        throw new Error('gone');
      },
    },
    'limitToActiveLayer',
    true,
  );
  await seedSliceSettingsToEngine(engine);
  // Order is erasers, active layer, locked items. The last row holds both changes that never
  // reached this engine.
  expect(setSliceSettings.mock.calls).toEqual([
    [1, 0, 0],
    [1, 0, 1],
    [0, 1, 1],
  ]);
  expect(sliceSettingsStore.get('limitToActiveLayer')).toBe(true);
});
