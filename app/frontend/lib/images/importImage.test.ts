/*
 * Imports images through small fake engines and checks the path handed over, the turn against the
 * view and the id returned.
 */
import { expect, test, vi } from 'vitest';
import { importImageToCanvas } from './importImage';

// A turn of 0.00005 lies below the limit of 0.0001 and causes no call; 0.5 is answered with −0.5.
test.each([
  ['file:///media/a.webp', 0, []],
  ['/media/a.webp', 0.00005, []],
  ['/media/a.webp', 0.5, [[7, -0.5]]],
])('%s on a view turned by %s stands upright', async (uri, rotation, turns) => {
  const addImageFromFile = vi.fn(() => 7);
  const setItemRotation = vi.fn();
  const engine = { addImageFromFile, getViewRotation: () => rotation, setItemRotation };
  expect(await importImageToCanvas(engine, uri, 20, 30)).toBe(7);
  expect(addImageFromFile).toHaveBeenCalledExactlyOnceWith('/media/a.webp', 20, 30, 1);
  expect(setItemRotation.mock.calls).toEqual(turns);
});

test('an image that the engine refuses is not there', async () => {
  expect(await importImageToCanvas({ addImageFromFile: () => -1 }, '/a', 0, 0)).toBe(0);
  expect(await importImageToCanvas({}, '/a', 0, 0)).toBe(0);
});
