/*
 * Runs the session store against an in-memory device whose secure storage can refuse writes alone
 * or every change, while its files go on working. The store and the modules below it keep state of
 * their own, so each test loads them through a restart, and only the device carries over. A
 * further restart shows what the next start of the app would find.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Session } from './secureStore';

/** The device: what its secure storage and its files hold, and whether secure storage takes changes. */
const device = { items: new Map<string, string>(), files: new Set<string>(), refusesWrites: false, refusesAll: false };

vi.mock('#/lib/systemActions', () => ({
  secureGetItem: async (key: string) => device.items.get(key) ?? null,
  secureSetItem: async (key: string, value: string) => {
    if (device.refusesWrites || device.refusesAll) throw new Error('refused');
    device.items.set(key, value);
  },
  secureDeleteItem: async (key: string) => {
    // The fallback of deleteSecure, writing an empty text, is refused by the same flag, so the
    // deletion answers false and the note gets written.
    if (device.refusesAll) throw new Error('refused');
    device.items.delete(key);
  },
}));
vi.mock('#/native-package', () => ({
  VynFs: {
    documentDirectoryAsync: async () => '/',
    getInfoAsync: async (path: string) => ({ exists: device.files.has(path) }),
    writeAsStringAsync: async (path: string) => device.files.add(path),
    deleteAsync: async (path: string) => device.files.delete(path),
  },
}));

const restart = async () => {
  vi.resetModules();
  return import('./secureStore');
};

const sessionOf = (id: string): Session => ({
  sessionToken: `token-${id}`,
  refreshToken: `refresh-${id}`,
  user: { id, name: id, email: `${id}@x.test`, image: null, provider: 'google', isAnonymous: false },
});

beforeEach(() => {
  device.items.clear();
  device.files.clear();
  device.refusesWrites = false;
  device.refusesAll = false;
});

test('a session outlives a restart, and its token can be renewed alone', async () => {
  const store = await restart();
  await store.saveTokens(sessionOf('ada'));
  await store.updateSessionToken('newer');
  expect(await (await restart()).loadSession()).toEqual({ ...sessionOf('ada'), sessionToken: 'newer' });
});

test('a part of a session is none and stays; a damaged one is deleted', async () => {
  const store = await restart();
  // With two keys of three, read answers null before it parses and deletes nothing. The broken
  // user text below completes the set, so JSON.parse throws and removeAll runs.
  device.items.set('auth.sessionToken', 'a').set('auth.refreshToken', 'b');
  expect(await store.loadSession()).toBeNull();
  expect(device.items.size).toBe(2);
  device.items.set('auth.user', '{"id":');
  expect(await store.loadSession()).toBeNull();
  expect(device.items.size).toBe(0);
});

test('refused writes: the new session holds for this run, and the next starts without the old one', async () => {
  const store = await restart();
  await store.saveTokens(sessionOf('ada'));
  device.refusesWrites = true;
  await store.saveTokens(sessionOf('ben'));
  expect(await store.loadSession()).toEqual(sessionOf('ben'));
  // Secure storage still holds the session of "ada" here; the note file makes the first operation
  // delete it before reading.
  expect(await (await restart()).loadSession()).toBeNull();
});

test('refused deletions: signed out at once, and deleted at the next start that can', async () => {
  const store = await restart();
  await store.saveTokens(sessionOf('ada'));
  device.refusesAll = true;
  await store.clearSession();
  expect(await store.loadSession()).toBeNull();
  // This start finds the note and is refused again, so only the nulls remembered in memory hide
  // the stored session.
  expect(await (await restart()).loadSession()).toBeNull();
  device.refusesAll = false;
  expect(await (await restart()).loadSession()).toBeNull();
  expect(device.items.size).toBe(0);
});

test('signing in again after a refused deletion lasts', async () => {
  const store = await restart();
  await store.saveTokens(sessionOf('ada'));
  device.refusesAll = true;
  await store.clearSession();
  device.refusesAll = false;
  // A full write also removes the note; if it stayed, the next start would delete this new
  // session.
  await store.saveTokens(sessionOf('ben'));
  expect(await (await restart()).loadSession()).toEqual(sessionOf('ben'));
});
