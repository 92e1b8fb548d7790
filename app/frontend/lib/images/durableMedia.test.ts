/*
 * Runs the keeping and deleting of pictures against a fake native file module, whose recorded
 * calls and returned addresses show what was copied, transcoded or removed.
 */
import { NativeModules } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { deleteDurableMediaUri, toDurableMediaUri } from './durableMedia';

const native = {
  dirs: async () => ({ document: 'file:///d/', cache: 'file:///c/' }),
  // Every path exists, so the media folder never has to be made.
  info: async () => ({ exists: true }),
  copy: vi.fn(async () => {}),
  remove: vi.fn(async () => {}),
  transcodeImage: vi.fn(async (): Promise<true | null> => null),
};

beforeEach(() => {
  // Clears the recorded calls but not the answers: one set with `mockResolvedValue` lasts into the
  // tests that follow.
  vi.clearAllMocks();
  NativeModules.VynFs = native;
});

// An ending of more than five characters or with a slash falls back to `jpg`. The last file
// already lies in the folder and keeps its address.
test.each([
  ['content://p', 'Photo.JPEG', 'file:///d/media/id.jpeg'],
  ['content://p', 'photo.picture', 'file:///d/media/id.jpg'],
  ['content://p', undefined, 'file:///d/media/id.jpg'],
  ['content://p', 'a.p/g', 'file:///d/media/id.jpg'],
  ['file:///d/media/old.png', 'old.png', 'file:///d/media/old.png'],
])('%s named %s is copied to %s', async (uri, name, kept) => {
  expect(await toDurableMediaUri(uri, 'id', name)).toBe(kept);
});

test('pictures are made smaller where the device can, moving ones never; a failed copy keeps the picked file', async () => {
  native.transcodeImage.mockResolvedValue(true);
  expect(await toDurableMediaUri('content://p', 'id', 'a.png')).toBe('file:///d/media/id.webp');
  // A GIF skips transcoding even though the device offers it, and is copied with its ending in
  // lower case.
  expect(await toDurableMediaUri('content://p', 'id', 'a.GIF')).toBe('file:///d/media/id.gif');
  native.copy.mockRejectedValueOnce(new Error('full'));
  expect(await toDurableMediaUri('content://p', 'id', 'a.gif')).toBe('content://p');
});

test('only files of the media folder are deleted', async () => {
  // The second address starts with the folder but leads out of it, and the third names no file.
  const others = [
    'file:///d/vyn_boot_prefs.json',
    'file:///d/media/../vyn_boot_prefs.json',
    'file:///d/media/',
    'https://x/y',
  ];
  for (const uri of [...others, 'file:///d/media/a.webp']) await deleteDurableMediaUri(uri);
  expect(native.remove.mock.calls).toEqual([['file:///d/media/a.webp']]);
});
