/*
 * Tests the brush list and the picking of brushes with a fake engine, recorded toasts and
 * downloads that wait until the test answers them. The tests share state and need their order: the
 * second relies on the packs set up by the first, and its lists of downloads and selections grow
 * from step to step.
 */
import { expect, test, vi } from 'vitest';
import { brushPackFamilyOf, type VynEngine } from '#/native-package';
import { initBrushPacks, readBrushCatalog, selectBrushEnsured } from './brushCatalog';

/**
 * Mock factories run before the file's ordinary constants exist, so what they use is hoisted too.
 */
const toasts = vi.hoisted(() => [] as string[]);
vi.mock('#/components/ui/toast/toast', () => ({
  toast: {
    promise: (work: Promise<unknown>, texts: { loading: string; success: string; error: string }) => {
      toasts.push(texts.loading);
      work.then(
        () => toasts.push(texts.success),
        () => toasts.push(texts.error),
      );
    },
  },
}));

const answers = vi.hoisted(() => [] as ((reply: Response) => void)[]);
vi.mock('./download', () => ({ download: () => new Promise((answer) => answers.push(answer)) }));

const own = { id: 'own', name: 'Mine', packName: 'My pack', packId: 'x' };
const engine = {
  getBrushesJson: () => JSON.stringify([own]),
  installBrushPack: vi.fn(() => 1),
  selectBrush: vi.fn(),
};
const selected = () => engine.selectBrush.mock.calls.map(([id]) => id);

test('every brush of every family is listed, and brushes of unknown families come last', () => {
  initBrushPacks();
  const rows = readBrushCatalog(engine as never);
  // 168 from the manifest and the engine's own one.
  expect(rows).toHaveLength(169);
  expect(rows.at(-1)).toEqual({ ...own, loaded: true });
  expect(readBrushCatalog({ getBrushesJson: () => '{' } as never)).toHaveLength(168);
});

test('a finished download does not take the place of a brush that was picked and selected later', async () => {
  const rows = readBrushCatalog(engine as never);
  const [first, second] = rows.filter(({ packName }) => packName === 'Waterful').map(({ id }) => id);
  const pencil = rows.find(({ packName }) => packName === 'Pencils')!.id;
  const done = vi.fn();
  const pick = (id: string) => selectBrushEnsured(engine as unknown as VynEngine, id, () => done(id));

  pick(first!);
  pick(second!);
  // Both brushes belong to one family, so the second pick joins the download under way.
  await expect.poll(() => answers).toHaveLength(1);
  answers[0]!(new Response('pack'));
  await expect.poll(() => selected()).toEqual([first, second]);

  pick(pencil);
  // This is pick 4 and is selected at once; when the download for pick 3 ends, 3 < 4 and the
  // pencil is dropped.
  pick('own');
  await expect.poll(() => answers).toHaveLength(2);
  answers[1]!(new Response('pack'));
  // The success toast follows the selection step, so the check below can't pass too early.
  await expect.poll(() => toasts).toContain('Pencils ready');
  expect(selected()).toEqual([first, second, 'own']);
  expect(done.mock.calls.flat()).toEqual(selected());
  expect(brushPackFamilyOf(first!)?.name).toBe('Waterful');
  expect(toasts[0]).toBe('Downloading Waterful · 3.3 MB');

  const wall = rows.find(({ packName }) => packName === 'Exterior Walls')!.id;
  pick(wall);
  await expect.poll(() => answers).toHaveLength(3);
  answers[2]!(new Response('', { status: 500 }));
  await expect
    .poll(() => toasts)
    .toContain("Couldn't download Exterior Walls. Check your connection and pick it again.");
  expect(selected()).not.toContain(wall);
});
