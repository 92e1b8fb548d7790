/*
 * Puts spies in place of React Native's `Linking` calls to see what becomes of a rejected call, an
 * empty link and a removed listener.
 */
import { Linking } from 'react-native';
import { expect, test, vi } from 'vitest';
import { addDeepLinkListener, getInitialDeepLink } from './deepLinks';

test('a platform that cannot tell the launch link counts as started without one', async () => {
  vi.spyOn(Linking, 'getInitialURL').mockRejectedValueOnce(new Error('no activity')).mockResolvedValueOnce('vyn://a');
  expect(await getInitialDeepLink()).toBeNull();
  expect(await getInitialDeepLink()).toBe('vyn://a');
});

test('links are heard until the listener is removed; events without one are none', () => {
  const remove = vi.fn();
  const subscribe = vi.spyOn(Linking, 'addEventListener').mockReturnValue({ remove } as never);
  const heard = vi.fn();
  const listener = addDeepLinkListener(heard);
  // The handler that was given to `Linking` is taken from the spy, so that the test can raise
  // events itself.
  const raise = subscribe.mock.calls[0]![1];
  raise({ url: 'vyn://b' });
  raise({ url: '' });
  expect(heard.mock.calls).toEqual([['vyn://b']]);
  listener.remove();
  expect(remove).toHaveBeenCalled();
});
