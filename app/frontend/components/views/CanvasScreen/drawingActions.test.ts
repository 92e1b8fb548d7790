import { beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#/components/ui/toast/toast';
import { saveFileAs } from '#/lib/systemActions';
import { exportVynFile } from '#/lib/vynFile/export';
import type { VynEngine } from '#/native-package';
import { placeImage, saveDrawingAs } from './drawingActions';

vi.mock('#/lib/vynFile/export', () => ({ exportVynFile: vi.fn() }));
vi.mock('#/lib/systemActions', () => ({ saveFileAs: vi.fn() }));
vi.mock('#/state/drawingStore', () => ({ activeDrawing: () => ({ id: 'd1' }) }));

const failed = vi.spyOn(toast, 'error').mockReturnValue('');
beforeEach(() => {
  failed.mockClear();
  vi.spyOn(console, 'error').mockReturnValue();
});

test('saving a copy: only a failure is told, not the user changing their mind', async () => {
  const engine = {} as VynEngine;
  const file = { uri: 'file:///docs/My_drawing.vyn', size: 9 };
  const cases: [file: typeof file | null | Error, place: string | null, isToldOf: boolean][] = [
    [file, 'file:///there.vyn', false],
    [file, null, false],
    [file, '', true],
    [null, null, true],
    [new Error('disk full'), null, true],
  ];
  for (const [built, place, isToldOf] of cases) {
    failed.mockClear();
    vi.mocked(exportVynFile).mockImplementationOnce(async () => {
      if (built instanceof Error) throw built;
      return built;
    });
    vi.mocked(saveFileAs).mockResolvedValue(place);
    await saveDrawingAs(engine);
    expect(failed).toHaveBeenCalledTimes(isToldOf ? 1 : 0);
  }
  expect(saveFileAs).toHaveBeenLastCalledWith(file.uri, 'My_drawing.vyn');
});

test('a picture lands in the middle of the view, or the user learns that it did not', async () => {
  const add = vi.fn(() => 5);
  const engine = {
    getRenderScale: () => 0.5,
    getRenderWidth: () => 400,
    getRenderHeight: () => 300,
    addImageFromFile: add,
  } as unknown as VynEngine;
  await placeImage(engine, 'file:///cat.png');
  expect(add).toHaveBeenCalledWith('/cat.png', 400, 300, 1);
  expect(failed).not.toHaveBeenCalled();
  add.mockReturnValue(0);
  await placeImage(engine, 'file:///gone.png');
  expect(failed).toHaveBeenCalledOnce();
});
