/*
 * Tries `phone` on a small module of its own, `VynTest`, whose `double` returns twice its
 * argument, so that a prepared answer differs from the real one. The tests steer through `phone`
 * and look through `NativeModules` and `Linking`, as a script would.
 */
import { Linking, NativeModules } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { offerModule, phone, resetModules } from './driver';
import { readFile } from './files';
import { appIsRunning } from './links';

offerModule('VynTest', { packageName: 'test', double: async (value: number) => 2 * value });
/**
 * Looks into the registry anew each time, because `remove` takes the entry out and `answer` puts
 * it back.
 */
const found = () => NativeModules.VynTest;
afterEach(resetModules);

test('answers in place of a module, as often as asked, and tells what it was asked', async () => {
  // Good for one call: `double(1)` uses it up, and `double(2)` is 2 * 2 = 4 again.
  phone.answer('VynTest', 'double', 7, 1);
  expect(await found().double(1)).toBe(7);
  expect(await found().double(2)).toBe(4);
  phone.answer('VynTest', 'double', new Error('no'));
  await expect(found().double(3)).rejects.toThrow('no');
  phone.answer('VynTest', 'double', undefined);
  expect(await found().double(4)).toBe(8);
  // Calls are noted before an answer is looked up, so the rejected one counts too.
  expect(phone.calls('VynTest', 'double')).toEqual([[1], [2], [3], [4]]);
});

test('a removed method or module is missing until it answers again', async () => {
  phone.remove('VynTest', 'double');
  expect(found()).toEqual({ packageName: 'test' });
  phone.remove('VynTest');
  expect(found()).toBeUndefined();
  // Sets no answer, but brings back both the module and its method.
  phone.answer('VynTest', 'double', undefined);
  expect(await found().double(1)).toBe(2);
});

test('what a page has put around a method stays there while the method is answered for', async () => {
  const module = phone.module('VynTest') as ReturnType<typeof found>;
  const { double } = module;
  // Calls the inner method, which still looks for an answer: -(7), then -(2 * 2).
  module.double = async (n: number) => -(await double(n));
  phone.answer('VynTest', 'double', 7, 1);
  expect([await found().double(1), await found().double(2)]).toEqual([-7, -4]);
  module.double = double;
});

test('the first link launches the app, later ones are events', async () => {
  phone.openLink('vyn://launch');
  appIsRunning();
  const heard: string[] = [];
  const listen = () => Linking.addEventListener('url', ({ url }) => heard.push(url));
  const first = listen();
  const second = listen();
  phone.openLink('content://mail/a.vyn', new Uint8Array([1, 2]));
  expect(heard).toEqual(['content://mail/a.vyn', 'content://mail/a.vyn']);
  expect(readFile('content://mail/a.vyn')).toEqual(new Uint8Array([1, 2]));
  first.remove();
  phone.openLink('vyn://later');
  expect(heard.slice(2)).toEqual(['vyn://later']);
  second.remove();
  expect(await Linking.getInitialURL()).toBe('vyn://launch');
});
