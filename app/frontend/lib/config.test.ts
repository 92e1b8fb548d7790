/*
 * Runs the configuration store against a stubbed `fetch`, from the request through the merge with
 * the defaults to the announcement and the saved state. All tests share one store, so what one of
 * them fetches or shows is still there in the next; only the stubbed globals are put back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { attachVynStoreKv } from '#/native-package';
import {
  DEFAULT_CLASS_VIDEO,
  DEFAULT_REMOTE_CONFIG,
  extensionAvailable,
  refreshRemoteConfig,
  remoteConfigStore,
  takeAnnouncement,
} from './config';

vi.mock('#/components/ui/toast/toast', () => ({ toast: vi.fn() }));

const serve = (config: unknown) => {
  const request = vi.fn(async () => new Response(JSON.stringify({ success: true, data: { config } })));
  vi.stubGlobal('fetch', request);
  return request;
};
afterEach(() => vi.unstubAllGlobals());

test.each([
  [{ guestMode: false }, { guestMode: false }],
  [{ classVideo: { fps: 12, codec: null } }, { classVideo: { ...DEFAULT_CLASS_VIDEO, fps: 12 } }],
  [{ maintenance: { enabled: true } }, { maintenance: { enabled: true } }],
  [{ maintenance: null, announcement: null, extensions: null, classVideo: null }, {}],
])('what the server sends lies over the built-in defaults: %j', async (sent, changed) => {
  const request = serve(sent);
  // The second call comes while the first is under way and gets the same promise, hence the single
  // request.
  await Promise.all([refreshRemoteConfig(), refreshRemoteConfig()]);
  expect(request).toHaveBeenCalledOnce();
  expect(remoteConfigStore.get('config')).toEqual({ ...DEFAULT_REMOTE_CONFIG, ...changed });
});

test('a failure changes nothing', async () => {
  serve({ extensions: { cbt: { available: false, note: 'Later' } } });
  await refreshRemoteConfig();
  vi.stubGlobal('fetch', async () => new Response('<html>', { status: 502 }));
  await refreshRemoteConfig();
  // `cbt` keeps the false of the first reply; `science-labs` has no entry, so its fallback counts.
  expect([extensionAvailable('cbt', true), extensionAvailable('science-labs', true)]).toEqual([false, true]);
});

test('an announcement is shown once, and not after its time', async () => {
  const announce = async (announcement: object) => {
    serve({ announcement });
    await refreshRemoteConfig();
    return [takeAnnouncement()?.text, takeAnnouncement()?.text];
  };
  expect(await announce({ text: 'Old', until: '2020-01-01' })).toEqual([undefined, undefined]);
  // 'some day' parses to NaN, which is never less than the present, so an unreadable end hides
  // nothing.
  expect(await announce({ text: 'New', until: 'some day' })).toEqual(['New', undefined]);
  expect(await announce({ text: 'New' })).toEqual([undefined, undefined]);
});

test('a fetched configuration holds against the older saved one that the canvas reads back', async () => {
  serve({ guestMode: false });
  await refreshRemoteConfig();
  // `guestMode` is true in here, so the false below can only be the fetched one.
  const saved = JSON.stringify({ config: DEFAULT_REMOTE_CONFIG, shownAnnouncement: 'Seen' });
  attachVynStoreKv({ kvGet: async () => saved, kvSet: async () => {} } as never);
  await remoteConfigStore.whenHydrated();
  await expect.poll(() => remoteConfigStore.get('config').guestMode).toBe(false);
  expect(remoteConfigStore.get('shownAnnouncement')).toBe('Seen');
});
