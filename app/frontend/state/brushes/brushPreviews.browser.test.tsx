/*
 * Follows the previews from a start without an engine to single requests that fail and are
 * repeated. The steps build on each other, because `brushPreviews` keeps its engine getter, its
 * requested ids and its primed flag for the whole module.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { openGate } from '#/lib/startup/bootGates';
import { EngineProvider, useEngine, type VynEngine } from '#/native-package';
import { requestBrushPreview, useBrushPreviewPrime } from './brushPreviews';

afterEach(cleanup);

test('all previews are made ahead once, and a failed one is asked for again', async () => {
  const one = vi.fn<(id: string) => Promise<boolean>>();
  const all = vi.fn(async () => {
    throw new Error('busy');
  });
  const engine = { loadBakedBrushPreview: one, loadBakedBrushPreviews: all } as Partial<VynEngine> as VynEngine;
  const holder: { set?: (engine: VynEngine) => void } = {};
  function Canvas({ ids }: { ids: string }) {
    holder.set = useEngine().setEngine;
    useBrushPreviewPrime(ids.split('').map((id) => ({ id })));
    return null;
  }
  const screen = (ids: string) => (
    <EngineProvider>
      <Canvas ids={ids} />
    </EngineProvider>
  );
  const { rerender } = await render(screen(''));
  // There is no engine yet, so this must not mark 'a' as requested; otherwise the later requests
  // would be skipped.
  await requestBrushPreview('a');
  await rerender(screen('ab'));
  openGate('extras');
  // Time for the priming to start and find no engine; it then tries again each frame.
  await new Promise((resolve) => setTimeout(resolve, 100));
  holder.set!(engine);
  await expect.poll(() => all.mock.calls).toEqual([['a\nb']]);
  await rerender(screen('abc'));

  one.mockRejectedValueOnce(new Error('busy')).mockResolvedValueOnce(false).mockResolvedValue(true);
  for (const _ of [1, 2, 3, 4]) await requestBrushPreview('a');
  // The rejection and the false each free the brush for another try, the third succeeds, and the
  // fourth request makes no call.
  expect(one.mock.calls).toEqual([['a'], ['a'], ['a']]);
  expect(all).toHaveBeenCalledTimes(1);
});
