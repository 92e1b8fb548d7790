/*
 * Checks that the store carries records and file bytes from one server run to the next, and what
 * it does when the disk is taken, damaged or frozen. The first tests go through openStore on real
 * temporary folders, opening and closing the same one in turn to stand for restarts. The last
 * builds a store on a database that it keeps hold of, so it can freeze that database under a
 * running app and thaw it again. There, requests go through visit, and a second store on the same
 * database shows what was really written.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import type { CbtSitting } from '#/lib/cbt/records';
import { openDatabase } from './database';
import { FolderTaken } from './dataFolder';
import { createStore, openStore, type Store } from './store';
import { visit } from './testVisit';

// Some tests silence the console with spies; without this, the tests after them would run with a
// silent console too.
afterEach(() => void vi.restoreAllMocks());

const newFolder = () => mkdtempSync(join(tmpdir(), 'vyn-server-'));
const profile = (firstName: string) => ({ profiles: { 'u-musa': { firstName } } });
/**
 * Gives undefined when the profile is missing, so the same helper also shows that a reset took it
 * out.
 */
const nameIn = ({ data }: Store) => data.profiles['u-musa']?.firstName;

test('a folder belongs to one server at a time, and its data to the next', () => {
  const folder = newFolder();
  const store = openStore(folder);
  // A null record takes out one that the seeds brought. Reopening must not bring it back, since
  // seeds are added only for kinds that have no records.
  store.keep({ ...profile('Musa'), reviews: { 'extension-cbt-0': null }, bytes: { f: new Uint8Array([1, 2]) } });
  expect(() => openStore(folder)).toThrow(FolderTaken);
  store.close();
  const next = openStore(folder);
  expect([nameIn(next), next.data.reviews['extension-cbt-0'], next.bytesOf('f')]).toEqual([
    'Musa',
    undefined,
    new Uint8Array([1, 2]),
  ]);
  // Were the secret made anew at each opening, access tokens given out before a restart would no
  // longer fit it.
  expect(next.data.secrets).toEqual(store.data.secrets);
  // Reset writes nulls over the present records and the seeds over those, so Musa's name goes and
  // the seeded review, taken out above, is back with its 5 stars.
  next.reset();
  next.close();
  const last = openStore(folder);
  expect([nameIn(last), last.data.reviews['extension-cbt-0']?.stars]).toEqual([undefined, 5]);
});

test('every damaged file is kept under a name of its own, and one damaged record ends nothing', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = newFolder();
  const file = join(folder, 'server.db');
  // Makes a whole database first, for the loop to damage.
  openStore(folder).close();
  for (const [text, from] of [
    ['all', 0],
    ['some', 5000],
  ] as const) {
    // The first pass leaves nothing of the file but 29,997 bytes of text; the second keeps its
    // first 5,000 bytes, so its beginning is still that of a database. The last three letters,
    // "all" or "ome", tell the two kept files apart below.
    writeFileSync(file, Buffer.concat([readFileSync(file).subarray(0, from), Buffer.from(text.repeat(9999))]));
    const store = openStore(folder);
    expect(store.data.accounts).toHaveProperty('u-bisi');
    store.close();
  }
  const kept = readdirSync(folder).filter((name) => name.startsWith('damaged-'));
  expect(kept.map((name) => readFileSync(join(folder, name), 'utf8').slice(-3)).sort()).toEqual(['all', 'ome']);

  const database = openDatabase();
  // Cut-off JSON: parsing throws before the record is put in place, so the kind counts as missing
  // and its seeds, u-bisi among them, fill it.
  database.write([['profiles', 'u-musa', '{"firstN']]);
  expect(createStore(database).data.profiles).toHaveProperty('u-bisi');
});

test('what a former server kept in files is taken over', () => {
  const folder = newFolder();
  mkdirSync(join(folder, 'files'));
  for (const name of ['f', "somebody else's"]) writeFileSync(join(folder, 'files', name), 'bytes');
  const former = { secret: 's', accounts: { new: {} }, ...profile('Musa'), files: { f: {} } };
  writeFileSync(join(folder, 'server.json'), JSON.stringify(former));
  const store = openStore(folder);
  // The single secret becomes secrets.tokens. Accounts hold "new" alone, as a kind that was taken
  // over gets no seeds.
  expect([nameIn(store), store.data.secrets, Object.keys(store.data.accounts)]).toEqual([
    'Musa',
    { tokens: 's' },
    ['new'],
  ]);
  expect(Buffer.from(store.bytesOf('f')!).toString()).toBe('bytes');
  store.close();
  // The old JSON file and the bytes of "f" are gone from their places once taken over; a file that
  // the old records don't list stays where it was.
  expect([readdirSync(folder), readdirSync(join(folder, 'files'))]).toEqual([
    ['files', 'server.db'],
    ["somebody else's"],
  ]);
  // It holds private papers, and what signs people in.
  expect(statSync(join(folder, 'server.db')).mode & 0o77).toBe(0);
});

test('a disk that refuses is told of in words; reading, signing in and staying signed in go on', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const database = openDatabase();
  const store = createStore(database);
  const { call } = await visit('u-bisi', store);
  const before = await call('GET', '/users/profile');
  // Started while the disk still works, so that there is an attempt to come back to once it is
  // frozen.
  const running = await call<CbtSitting>('POST', '/examinations/exam-essay1/start', {});
  database.freeze();
  await expect(call('PUT', '/users/profile', { firstName: 'B' })).rejects.toThrow(/^503 The server can't save/);
  // The refused name must not show: keep writes first and changes memory only after that has
  // worked.
  expect(await call('GET', '/users/profile')).toEqual(before);
  await expect(call('POST', '/examinations/exam-motion/start', {})).rejects.toThrow('503');
  // Whoever reloads the page in the middle of a test comes back to it.
  expect(await call('POST', '/examinations/exam-essay1/start', {})).toMatchObject({
    attempt: { id: running.attempt.id },
  });
  expect(await call('GET', '/examinations/mine')).toMatchObject({ exams: { length: 7 } });

  // Somebody new, whose profile comes about by looking at it.
  const idToken = `${btoa('{}')}.${btoa(JSON.stringify({ email: 'new@x.test', name: 'New' }))}.`;
  // Signs in while the database is frozen, so the new account can be in memory only. The token has
  // an empty signature part, which the app made by visit accepts.
  const { user, sessionToken, refreshToken } = await call<Record<string, never>>('POST', '/auth/signin/google', {
    idToken,
  });
  // While nothing can be saved, refreshing gives the same refresh token back; after the thaw, the
  // last check expects another one.
  const renewed = await call('POST', '/auth/refresh', { accessToken: sessionToken, refreshToken });
  expect(renewed).toMatchObject({ refreshToken });

  database.freeze(false);
  // One successful change is enough: after its own rows, keep also writes those that were held
  // back.
  await call('PUT', '/users/profile', { firstName: 'B' });
  // A new store reads from the database alone, so the account is found only if it was written. The
  // id stands in an array to be taken as one key, even with a dot in it.
  expect(createStore(database).data.accounts).toHaveProperty([(user as { id: string }).id]);
  expect(await call('POST', '/auth/refresh', { accessToken: sessionToken, refreshToken })).not.toMatchObject({
    refreshToken,
  });
});
