/*
 * Checks how ready-made brush previews are loaded from the server: a failed reply leaves no
 * picture behind, and a good one becomes a blob URL.
 */
import { expect, test, vi } from 'vitest';
import manifest from '#/lib/brushManifest.json';
import { brushPicture } from '../madePictures';
import { openCanvas } from '../testCanvas';

const offered = import.meta.glob('../../../server/files/brushpacks/*/previews/*', { query: '?url' });

test('a brush whose family is not here yet shows the picture that the server has', async () => {
  const { engine, close } = openCanvas();
  const family = manifest.families.find(({ bundled }) => !bundled)!;
  const [{ id }, { id: other }] = family.brushes;
  const ask = vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response('', { status: 404 }));
  expect([await engine.loadBakedBrushPreview(id), brushPicture(id)]).toEqual([false, undefined]);
  ask.mockResolvedValueOnce(new Response('picture'));
  expect(await engine.loadBakedBrushPreview(other)).toBe(true);
  expect(brushPicture(other)).toMatch(/^blob:/);
  const [address] = ask.mock.lastCall as [string];
  // The mocked fetch answers whatever the address is, so only this comparison with the files on
  // disk notices a wrong folder or extension.
  expect(Object.keys(offered)).toContain(`../../../server/files${address}`);
  ask.mockRestore();
  close();
});
