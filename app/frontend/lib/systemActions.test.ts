/*
 * Checks how the system actions answer when the native module is missing, refuses, or gives an
 * unusual result. Each test puts a small fake in place of the module, and the actions look it up
 * at the time of the call, so it can be swapped halfway through. The actions themselves are loaded
 * once, so state they keep passes from one test to the next.
 */
import { Alert, NativeModules } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#/components/ui/toast/toast';
import * as actions from './systemActions';

const refuse = () => Promise.reject(new Error('native failure'));

beforeEach(() => {
  vi.clearAllMocks();
  delete NativeModules.VynSystemModule;
});

test('the bars return to the last mode asked for, also when it could not be set then', () => {
  const setSystemBars = vi.fn(refuse);
  NativeModules.VynSystemModule = { setSystemBars };
  // No mode has been asked for yet, so this sends "immersive". That holds only while no earlier
  // test sets a mode.
  actions.reassertSystemBars();
  delete NativeModules.VynSystemModule;
  // There is no module to take this call, yet the mode is remembered and sent by the next
  // reassert.
  actions.setSystemBars('normal');
  NativeModules.VynSystemModule = { setSystemBars };
  actions.reassertSystemBars();
  expect(setSystemBars.mock.calls).toEqual([['immersive'], ['normal']]);
});

// Null means that the user cancelled and an empty text that saving failed, so a caller must not
// treat the two alike.
test.each([
  ['saved', async () => 'content://downloads/a.vyn', 'content://downloads/a.vyn'],
  ['cancelled', async () => null, null],
  ['failed', refuse, ''],
])('saving a copy tells "%s" from the others', async (_, saveFileDialog, answer) => {
  NativeModules.VynSystemModule = { saveFileDialog };
  expect(await actions.saveFileAs('file:///c/a.vyn', 'a.vyn')).toBe(answer);
});

test('secure storage lets failures through, and a refused value is one', async () => {
  await expect(actions.secureGetItem('k')).rejects.toThrow('secure store unavailable on this platform');
  // The native side can refuse by resolving to false; the action has to turn that into a
  // rejection, or a lost write would pass for a stored one.
  NativeModules.VynSystemModule = { secureSet: async () => false, secureDelete: refuse };
  await expect(actions.secureSetItem('k', 'v')).rejects.toThrow();
  await expect(actions.secureDeleteItem('k')).rejects.toThrow('native failure');
  NativeModules.VynSystemModule = { secureSet: async () => true };
  await actions.secureSetItem('k', 'v');
});

test('a share sheet that fails after it was asked for is reported', async () => {
  const error = vi.spyOn(toast, 'error');
  expect(actions.shareFile('file:///c/log.html', 'text/html')).toBe(false);
  const shareFile = vi.fn(async () => {});
  NativeModules.VynSystemModule = { shareFile };
  // True only says that the sheet was asked for. A later failure can no longer change the answer,
  // so it shows up as an error toast, which the end of this test polls for.
  expect(actions.shareFile('file:///c/log.html', 'text/html', 'Log')).toBe(true);
  await Promise.resolve();
  expect(error).not.toHaveBeenCalled();
  shareFile.mockImplementation(refuse);
  expect(actions.shareFile('file:///c/log.html', 'text/html')).toBe(true);
  expect(shareFile).toHaveBeenLastCalledWith('file:///c/log.html', 'text/html', null);
  await expect.poll(() => error).toHaveBeenCalledTimes(1);
});

test('pickers ask for anything unless told, and an empty pick is a cancelled one', async () => {
  expect(await actions.pickImages()).toEqual({ canceled: true, assets: [] });
  const document = { uri: 'file:///p/a.pdf', name: 'a.pdf', size: 5 };
  const pickDocuments = vi.fn(async () => [document]);
  NativeModules.VynSystemModule = {
    pickDocuments,
    pickImages: async () => [{ uri: 'file:///p/a.png', name: 'a.png', width: 3, height: null }],
  };
  expect(await actions.pickDocuments({ types: [] })).toEqual({ canceled: false, assets: [document] });
  // An empty list of types becomes the wildcard, and multiple choice is off by default.
  expect(pickDocuments).toHaveBeenCalledWith(['*/*'], false);
  expect(await actions.pickImages({ multiple: true })).toEqual({
    canceled: false,
    assets: [{ uri: 'file:///p/a.png', width: 3, height: 0, fileName: 'a.png' }],
  });
  // A picker that fails looks the same to the caller as one that was cancelled.
  pickDocuments.mockImplementation(refuse);
  expect((await actions.pickDocuments()).canceled).toBe(true);
});

test('pinning a shortcut twice says so', async () => {
  const alert = vi.spyOn(Alert, 'alert').mockImplementation(() => {});
  const createShortcut = vi.fn(async () => 'created');
  NativeModules.VynSystemModule = { createShortcut };
  actions.createDrawingShortcut('7', 'Cells', 'file:///d/7.png');
  // The action returns nothing to wait for, so the test polls for its effect.
  await expect.poll(() => createShortcut).toHaveBeenCalled();
  expect(createShortcut).toHaveBeenCalledWith('drawing-7', 'Cells', 'vyn://brellowmarsh/drawing/7', 'file:///d/7.png');
  expect(alert).not.toHaveBeenCalled();
  createShortcut.mockResolvedValue('exists');
  actions.createFolderShortcut('9', 'Biology');
  await expect.poll(() => alert).toHaveBeenCalled();
  // The kind of item prefixes the id, which keeps a drawing and a folder of the same number apart;
  // a missing picture is passed as null.
  expect(createShortcut).toHaveBeenLastCalledWith('folder-9', 'Biology', 'vyn://brellowmarsh/folder/9', null);
  expect(alert).toHaveBeenCalledWith('Shortcut', 'This folder is already on your home screen.');
});
