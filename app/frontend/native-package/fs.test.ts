/*
 * Exercises the file functions with `NativeModules.VynFs` first absent, then mocked, and checks
 * which arguments arrive there. The steps of the first test depend on their order, since the
 * folders found once are remembered by the module under test.
 */
import { NativeModules } from 'react-native';
import { expect, test, vi } from 'vitest';
import * as VynFs from './fs';

test('the folders are asked for until they are known, and options reach the native side in its own form', async () => {
  await expect(VynFs.documentDirectoryAsync()).rejects.toThrow('[VynFs] native module is not linked');
  expect(await VynFs.transcodeImageAsync('a', 'b')).toBeNull();

  const native = {
    dirs: vi.fn(async () => ({ document: 'file:///d/', cache: 'file:///c/' })),
    read: vi.fn(async () => ''),
    remove: vi.fn(),
    transcodeImage: vi.fn(async () => true),
  };
  // Only the first `dirs` call fails. A failure leaves nothing remembered, so the next question
  // asks again; the third is answered from memory, hence two calls for three questions.
  native.dirs.mockRejectedValueOnce(new Error('not ready'));
  NativeModules.VynFs = native;
  await expect(VynFs.cacheDirectoryAsync()).rejects.toThrow('not ready');
  expect(await VynFs.cacheDirectoryAsync()).toBe('file:///c/');
  expect(await VynFs.documentDirectoryAsync()).toBe('file:///d/');
  expect(native.dirs).toHaveBeenCalledTimes(2);

  await VynFs.readAsStringAsync('a');
  await VynFs.readAsStringAsync('a', { encoding: VynFs.EncodingType.Base64 });
  await VynFs.deleteAsync('a', { idempotent: true });
  await VynFs.transcodeImageAsync('a', 'b', { quality: 55.4 });
  expect(native.read.mock.calls).toEqual([
    ['a', false],
    ['a', true],
  ]);
  expect(native.remove).toHaveBeenCalledWith('a');
  expect(native.transcodeImage).toHaveBeenCalledWith('a', 'b', 'webp', 55, 0);
});

test.each(['page.png', '../../vyn_boot_prefs.json', '..\\up', '%2e%2e%2fup', '..', '.', '', ' ', '#1?', 'a\u0000\n/b'])(
  'the name %j stays one file inside its folder',
  (name) => {
    const safe = VynFs.safeFileName(name);
    const address = new URL(safe, 'file:///vyn/documents/media/');
    expect(decodeURIComponent(address.pathname)).toBe(`/vyn/documents/media/${safe}`);
    expect(safe).not.toMatch(/\.\.|[\\/\p{Cc}]/u);
    expect(safe.trim()).not.toBe('');
    if (name === 'page.png') expect(safe).toBe(name);
  },
);
