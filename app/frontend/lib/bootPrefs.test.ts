/*
 * Runs the boot preferences against a fake file module that keeps its files in a plain object, so
 * a test can set a file's text beforehand and inspect it after a write. Each test imports the code
 * under test after the reset, and so begins with no cached record.
 */
import { NativeModules } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';

const FILE = 'file:///d/vyn_boot_prefs.json';
let files: Record<string, string>;
const read = vi.fn(async (uri: string) => {
  if (!(uri in files)) throw Object.assign(new Error('no such file'), { code: 'vynfs_read' });
  return files[uri]!;
});

beforeEach(() => {
  vi.resetModules();
  read.mockClear();
  files = {};
  NativeModules.VynFs = {
    dirs: async () => ({ document: 'file:///d/', cache: 'file:///c/' }),
    read,
    write: async (uri: string, text: string) => {
      files[uri] = text;
    },
  };
});

test('two writes in quick succession both survive, and readers see them before the file does', async () => {
  files[FILE] = '{"later":1,"veilThumbUri":"old"}';
  const { readBootPrefs, writeBootPrefs } = await import('./bootPrefs');
  // The second write starts before the first has reached the file, so it has to merge into the
  // cached record.
  const writes = [writeBootPrefs({ veilThumbUri: 'new' }), writeBootPrefs({ lowLatency: false })];
  const expected = { later: 1, veilThumbUri: 'new', lowLatency: false };
  expect(await readBootPrefs()).toEqual(expected);
  await Promise.all(writes);
  expect(JSON.parse(files[FILE]!)).toEqual(expected);
});

test('a missing file is asked for once, a missing module again', async () => {
  const { NativeModules: modules } = await import('react-native');
  const { readBootPrefs } = await import('./bootPrefs');
  const native = modules.VynFs;
  // Without the module the failure carries no vynfs_read, so the empty record isn't kept and the
  // next call tries again.
  modules.VynFs = undefined;
  expect(await readBootPrefs()).toEqual({});
  modules.VynFs = native;
  expect([await readBootPrefs(), await readBootPrefs()]).toEqual([{}, {}]);
  expect(read).toHaveBeenCalledTimes(1);
});

// [1] and null do parse, yet neither is a record.
test.each(['', '{"cut', '[1]', 'null'])('a file that holds %j reads as nothing', async (text) => {
  files[FILE] = text;
  const { readBootPrefs } = await import('./bootPrefs');
  expect(await readBootPrefs()).toEqual({});
});
