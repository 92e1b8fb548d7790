/*
 * Checks the slot cells against a mocked native module: which writes and subscriptions reach it,
 * which value wins when script and native side disagree, and what happens without it. Each test
 * loads the modules anew through start(), then plays the native side by emitting device events by
 * hand.
 */
import { beforeEach, expect, test, vi } from 'vitest';

beforeEach(() => {
  // Cached values, followers and the module once found live at module level, so without this they
  // would leak into the next test.
  vi.resetModules();
});

/** A fresh process on a phone whose slot module answers and echoes only when told to. */
async function start(native?: object) {
  // Imported after the reset, so that the test emits on the same emitter that the new slots module
  // listens to.
  const { DeviceEventEmitter, NativeModules } = await import('react-native');
  NativeModules.VynSlots = native;
  const slots = await import('./slots');
  return { ...slots, NativeModules, emit: (event: string, payload: object) => DeviceEventEmitter.emit(event, payload) };
}

/**
 * Numbers and texts are answered from one record, and set() does not alter it: a write leaves the
 * native answer as it was, like a device that has not caught up.
 */
function slotModule(native: Record<string, number | string> = {}) {
  return {
    get: vi.fn((name: string) => native[name]),
    set: vi.fn(),
    subscribe: vi.fn(),
    unsubscribe: vi.fn(),
    getData: vi.fn((name: string) => native[name]),
    setData: vi.fn(),
    subscribeData: vi.fn(),
    unsubscribeData: vi.fn(),
  };
}

test('every write reaches the native side, but followers hear only changes', async () => {
  const native = slotModule();
  const { setVynValue, subscribeVynValue, getVynValue } = await start(native);
  const heard = vi.fn();
  const remove = subscribeVynValue('zoom', heard);
  setVynValue('zoom', 2);
  setVynValue('zoom', 2);
  expect(native.set.mock.calls).toEqual([
    ['zoom', 2],
    ['zoom', 2],
  ]);
  expect(heard).toHaveBeenCalledTimes(1);

  // The second call finds no followers left and returns early, hence the single unsubscribe below.
  remove();
  remove();
  setVynValue('zoom', 3);
  expect(heard).toHaveBeenCalledTimes(1);
  expect(native.unsubscribe).toHaveBeenCalledTimes(1);
  expect(getVynValue('zoom')).toBe(3);
});

test('a first follower does not bring back the native value that a write is about to replace', async () => {
  const native = slotModule({ zoom: 1 });
  const { setVynValue, subscribeVynValue, getVynValue, emit } = await start(native);
  subscribeVynValue('other', () => {});
  setVynValue('zoom', 5);
  const remove = subscribeVynValue('zoom', () => {});
  // The native side still answers 1, but 5 is pending, so following the slot does not read it.
  expect(getVynValue('zoom')).toBe(5);

  remove();
  // The echo equals the pending 5 and clears it; the next first follower reads the native side
  // again and gets 8.
  emit('VynValueChanged', { name: 'zoom', value: 5 });
  native.get.mockReturnValue(8);
  subscribeVynValue('zoom', () => {});
  expect(getVynValue('zoom')).toBe(8);
});

test('a native change wins over a write that is not echoed yet', async () => {
  const { setVynValue, subscribeVynValue, getVynValue, emit } = await start(slotModule());
  const heard = vi.fn();
  subscribeVynValue('pan', heard);
  setVynValue('pan', 5);
  emit('VynValueChanged', { name: 'pan', value: 7 });
  expect(getVynValue('pan')).toBe(7);
  // Once for the write of 5, once for the native 7.
  expect(heard).toHaveBeenCalledTimes(2);
});

test('texts follow native changes, and a known text is not read again', async () => {
  const native = slotModule({ title: 'old' });
  const { VynDataSlots, getVynData, setVynData, emit } = await start(native);
  expect(getVynData('title')).toBe('old');
  setVynData('title', 'new');
  const heard = vi.fn();
  VynDataSlots.subscribe('title', heard);
  expect(getVynData('title')).toBe('new');
  emit('VynDataChanged', { name: 'title', json: 'native' });
  expect(getVynData('title')).toBe('native');
  // The write of 'new' came before the subscription, so the native change alone is heard.
  expect(heard).toHaveBeenCalledTimes(1);
});

test('without the module slots live in the process; one that registers late, or lacks texts, is used for what it can', async () => {
  const { NativeModules, getVynValue, setVynValue, getVynData, setVynData } = await start();
  expect([getVynValue('a'), getVynData('a')]).toEqual([0, '']);
  setVynValue('a', 1);
  setVynData('a', 'text');
  expect([getVynValue('a'), getVynData('a')]).toEqual([1, 'text']);

  // Without setData the whole text side of the module is passed over, even though getData is
  // there: 'b' reads 4 as a number but stays empty as a text.
  const { setData: _, ...late } = slotModule({ b: 4 });
  NativeModules.VynSlots = late;
  expect([getVynValue('b'), getVynData('b')]).toEqual([4, '']);
  setVynValue('a', 2);
  setVynData('a', 'more');
  expect(late.set).toHaveBeenCalledWith('a', 2);
  expect(getVynData('a')).toBe('more');
});
