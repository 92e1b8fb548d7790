/*
 * Checks which target a link reaches, and when. The first test hands `followLink` one address at a
 * time; the second replaces the deep link functions, lets links arrive early and only then marks
 * the canvas as ready. That second test relies on the ready value not being set before, and on the
 * launch link not yet being used up in this module.
 */
import { expect, test, vi } from 'vitest';
import * as deepLinks from '#/lib/device/deepLinks';
import { setVynValue } from '#/native-package';
import { followLink, startLibraryLinks } from './links';

const targets = { openDrawing: vi.fn(), openFolder: vi.fn(), importFile: vi.fn() };

// The id is all that follows the kind, slashes and question marks included; null stands for links
// that must reach no target.
test.each<[string, keyof typeof targets | null, string?]>([
  ['vyn://brellowmarsh/drawing/d1', 'openDrawing', 'd1'],
  ['brellowmarsh://folder/a/b?c', 'openFolder', 'a/b?c'],
  ['file:///x/Notes.VYN', 'importFile', 'file:///x/Notes.VYN'],
  ['content://mail/7', 'importFile', 'content://mail/7'],
  ['vyn://brellowmarsh/drawing/', null],
  ['vyn://brellowmarsh/join/ABCD', null],
  ['https://example.org/drawing/d1', null],
])('the link %s leads to %s', (url, target, argument) => {
  vi.clearAllMocks();
  followLink(url, targets);
  // All targets are looked at, so a link that also reached a second one would fail.
  for (const [name, called] of Object.entries(targets)) {
    expect(called.mock.calls).toEqual(name === target ? [[argument]] : []);
  }
});

test('links wait until the last drawing is back; that of the launch is followed once, whoever signs in again', async () => {
  vi.clearAllMocks();
  vi.spyOn(deepLinks, 'getInitialDeepLink').mockResolvedValue('vyn://brellowmarsh/folder/launch');
  let arrive = (_: string) => {};
  vi.spyOn(deepLinks, 'addDeepLinkListener').mockImplementation((listener) => {
    arrive = listener;
    return { remove: () => {} };
  });
  // A timer runs after the promises that are already settled, so everything that could have been
  // followed has been.
  const turn = () => new Promise((resolve) => setTimeout(resolve));

  // Started and stopped at once: this must not use up the launch link, which the second start
  // still has to follow.
  startLibraryLinks(targets)();
  const stop = startLibraryLinks(targets);
  arrive('vyn://brellowmarsh/drawing/early');
  await turn();
  expect([targets.openFolder.mock.calls, targets.openDrawing.mock.calls]).toEqual([[], []]);

  setVynValue('collab:engineReady', 1);
  await turn();
  expect([targets.openFolder.mock.calls, targets.openDrawing.mock.calls]).toEqual([[['launch']], [['early']]]);

  stop();
  // The canvas is ready by now, so only the used launch link keeps this start from following it
  // again.
  startLibraryLinks(targets);
  await turn();
  expect(targets.openFolder).toHaveBeenCalledOnce();
});
