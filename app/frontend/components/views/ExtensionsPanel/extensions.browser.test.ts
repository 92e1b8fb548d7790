/*
 * Checks the search and the launch against the real list of extensions, with only the toast
 * mocked. Each test starts with EXTENSIONS_OPEN as the open slot, so a launch that moves on shows
 * as that value falling to 0.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#/components/ui/toast/toast';
import { remoteConfigStore } from '#/lib/config';
import { getVynValue } from '#/native-package';
import { EXTENSIONS_OPEN, LABS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { extensionById, searchExtensions } from './extensions';
import { launchExtension } from './launchExtension';

vi.mock('#/components/ui/toast/toast', () => ({ toast: vi.fn() }));
beforeEach(() => setPanelSlots(EXTENSIONS_OPEN));

// A blank query expects the whole list in its own order; ' LAB ' shows that case and outer spaces
// do not matter.
test.each([
  ['  ', ['cbt', 'science-labs']],
  [' LAB ', ['science-labs']],
  ['JAMB', ['cbt']],
  ['biology', ['science-labs']],
  ['xyz', []],
])('a search for "%s"', (query, ids) => expect(searchExtensions(query).map(({ id }) => id)).toEqual(ids));

test('an extension opens its own panel, unless the server has switched it off', () => {
  const labs = extensionById('science-labs')!;
  const config = remoteConfigStore.get('config');
  // The rest of the configuration stays as it was; only the extensions entry is replaced.
  const flag = (entry: object) =>
    remoteConfigStore.set('config', { ...config, extensions: { 'science-labs': entry as never } });
  flag({ available: false, note: null });
  launchExtension(labs);
  expect(toast).toHaveBeenCalledWith('Science labs is switched off right now');
  expect(getVynValue(LABS_OPEN)).toBe(0);
  // This entry says nothing of `available`, so the extension's own value, true, has to count.
  flag({ note: 'New apparatus' });
  launchExtension(labs);
  expect([getVynValue(LABS_OPEN), getVynValue(EXTENSIONS_OPEN)]).toEqual([1, 0]);
});
