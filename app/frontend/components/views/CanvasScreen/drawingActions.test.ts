/*
 * Checks when saving a copy and placing a picture raise an error toast, and what each hands on.
 * The drawing state, the file builder and the save dialog are mocks, while the export step between
 * them is the real one and works on the host's file system module. `isSaved` is shared by the
 * mocked store and the mocked save, so a test that needs an unsaved drawing has to set it first.
 */
import { NativeModules } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#/components/ui/toast/toast';
import { saveFileAs } from '#/lib/systemActions';
import type { VynEngine } from '#/native-package';
import { buildVynFile } from '#/state/drawings/files/build';
import { CACHE } from '../../../../../host/files';
import { createFsModule } from '../../../../../host/modules/fs';
import { placeImage, saveDrawingAs } from './drawingActions';

/**
 * While this is false `activeDrawing()` gives false, its `id` is undefined, and `saveDrawingAs`
 * falls through to `saveActiveDrawing`.
 */
let isSaved = true;
const drawing = { id: 'd1', name: 'My drawing' };
vi.mock('#/state/drawings/files/build', () => ({ buildVynFile: vi.fn() }));
vi.mock('#/state/drawings/files/sizes', () => ({ stampVynSize: vi.fn() }));
vi.mock('#/lib/systemActions', () => ({ saveFileAs: vi.fn() }));
vi.mock('#/state/drawingStore', () => ({ activeDrawing: () => isSaved && drawing, findDrawing: () => drawing }));
vi.mock('#/state/drawings/activeDrawing', () => ({
  saveActiveDrawing() {
    isSaved = true;
    return drawing.id;
  },
}));
NativeModules.VynFs = createFsModule(async () => {});

const failed = vi.spyOn(toast, 'error').mockReturnValue('');
beforeEach(() => {
  failed.mockClear();
  vi.spyOn(console, 'error').mockReturnValue();
});

test('saving a copy: only a failure is told, not the user changing their mind', async () => {
  const engine = {} as VynEngine;
  const file = new Uint8Array(9);
  // A null place after a built file is the user backing out and stays silent. With no file, or a
  // builder that throws, the place is null as well, yet a toast is due.
  const cases: [file: Uint8Array | null | Error, place: string | null, isToldOf: boolean][] = [
    [file, 'file:///there.vyn', false],
    [file, null, false],
    [file, '', true],
    [null, null, true],
    [new Error('disk full'), null, true],
  ];
  for (const [built, place, isToldOf] of cases) {
    // `beforeEach` runs once per test, not per case, so the count has to start again here.
    failed.mockClear();
    vi.mocked(buildVynFile).mockImplementationOnce(async () => {
      if (built instanceof Error) throw built;
      return built;
    });
    vi.mocked(saveFileAs).mockResolvedValue(place);
    await saveDrawingAs(engine);
    expect(failed).toHaveBeenCalledTimes(isToldOf ? 1 : 0);
  }
  expect(saveFileAs).toHaveBeenLastCalledWith(`${CACHE}My_drawing.vyn`, 'My_drawing.vyn');
});

test('a drawing that was never saved is saved before its copy, and two presses give one', async () => {
  isSaved = false;
  vi.mocked(buildVynFile).mockResolvedValue(new Uint8Array(9));
  vi.mocked(saveFileAs).mockClear().mockResolvedValue('file:///there.vyn');
  // A slow phone takes its time, and one presses again.
  await Promise.all([saveDrawingAs({} as VynEngine), saveDrawingAs({} as VynEngine)]);
  // The first call sets `isSaving` before it awaits anything, so the second returns at once and
  // one dialog opens.
  expect([isSaved, vi.mocked(saveFileAs).mock.calls.length]).toEqual([true, 1]);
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
  // The middle is half the width divided by the scale: 400 * 0.5 / 0.5 = 400, and 300 * 0.5 / 0.5
  // = 300.
  expect(add).toHaveBeenCalledWith('/cat.png', 400, 300, 1);
  expect(failed).not.toHaveBeenCalled();
  // An item id of 0 means that nothing was added.
  add.mockReturnValue(0);
  await placeImage(engine, 'file:///gone.png');
  expect(failed).toHaveBeenCalledOnce();
});
