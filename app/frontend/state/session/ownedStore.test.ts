/*
 * Checks what the next person finds in the owned stores after the device has changed hands. A new
 * run of the app is played by resetting the modules and importing them again, while a plain object
 * stands for the disk and lives on. Tests name the owner, attach the disk and compare the values,
 * mostly starting from what Ada's run has saved.
 */
import { beforeEach, expect, test, vi } from 'vitest';

beforeEach(() => vi.resetModules());

/** One run of the app over `disk`, which outlives it. */
async function start(disk: Record<string, string>) {
  // Imported here and not at the top, so that after vi.resetModules the stores, the owner and the
  // change count are new ones.
  const { attachVynStoreKv, flushVynStores } = await import('#/native-package');
  const { setFetched } = await import('#/lib/startup/fetchedValues');
  const { createOwnedStore, leaveNothing, rememberOwner, setOwner } = await import('./ownedStore');
  const exams = createOwnedStore('exams', { number: '', loading: false }, { running: ['loading'] });
  const push = createOwnedStore(
    'push',
    { token: '', cbt: true },
    { withoutOwner: (values) => ({ ...values, cbt: true }) },
  );
  // Separate from the rest of start, so that a test can name the owner or sign out before the
  // saved copies are read.
  const openCanvas = async () => {
    attachVynStoreKv({
      kvGet: async (key) => disk[key] ?? null,
      kvSet: async (key, text) => {
        disk[key] = text;
      },
    });
    await Promise.all([exams.whenHydrated(), push.whenHydrated()]);
  };
  return { exams, push, openCanvas, setFetched, flushVynStores, leaveNothing, rememberOwner, setOwner };
}

/** What Ada's run leaves on the device. */
async function adasDisk() {
  const disk: Record<string, string> = {};
  const run = await start(disk);
  run.setOwner('ada');
  await run.openCanvas();
  run.exams.set('number', 'A1');
  run.exams.set('loading', true);
  run.push.set('token', 'device');
  run.push.set('cbt', false);
  run.flushVynStores();
  vi.resetModules();
  return disk;
}

test.each([
  ['the same person', 'ada', { number: 'A1', token: 'device', cbt: false }],
  ['somebody else', 'ben', { number: '', token: 'device', cbt: true }],
  ['a guest', '', { number: '', token: 'device', cbt: true }],
])('the next run belongs to %s', async (_, id, expected) => {
  const disk = await adasDisk();
  const { exams, push, openCanvas, setOwner, flushVynStores } = await start(disk);
  setOwner(id);
  await openCanvas();
  expect({ number: exams.get('number'), token: push.get('token'), cbt: push.get('cbt') }).toEqual(expected);
  expect(exams.get('loading')).toBe(false);
  // Writes the stores back. For a guest, A1 is then in `aside` on the disk; for Ben it is dropped.
  flushVynStores();
  // A guest may be Ada without network.
  expect(disk['store:exams']!.includes('A1')).toBe(id !== 'ben');
});

test.each([
  ['is there again for its owner', ['', 'ada'], 'A1'],
  ['is gone once another account has signed in', ['', 'ben', 'ada'], ''],
  ['is gone after a sign-out', ['', 'nobody', 'ada'], ''],
])('what an account left to a guest %s, in the same run and after each start', async (_, ids, expected) => {
  for (const startsAnew of [false, true]) {
    const disk = await adasDisk();
    let run = await start(disk);
    for (const id of ids) {
      // A sign-out happens within the run that is going on, so it gets no new start.
      if (startsAnew && id !== 'nobody') {
        vi.resetModules();
        run = await start(disk);
      }
      if (id === 'nobody') run.leaveNothing();
      else run.setOwner(id);
      await run.openCanvas();
      run.flushVynStores();
      expect(run.exams.get('number')).toBe(id === 'ada' ? expected : '');
    }
    vi.resetModules();
  }
});

test('what one person loaded is gone after sign-out, also when its saved copy is read only then', async () => {
  const { exams, openCanvas, setFetched, leaveNothing, rememberOwner, setOwner } = await start(await adasDisk());
  setOwner('ada');
  // Ada's sign-in made the change count 1; leaveNothing makes it 2, so the answer turns false.
  const isForOwner = rememberOwner();
  setFetched(exams, { number: 'A2' });
  leaveNothing();
  expect([exams.get('number'), isForOwner()]).toEqual(['', false]);
  setOwner('ben');
  // The disk still holds Ada's A1 here, and it is read with Ben as the owner.
  await openCanvas();
  await Promise.resolve();
  expect(exams.get('number')).toBe('');
});

test.each([
  ['the same person', 'ada', 'A1'],
  ['a guest', '', ''],
])('a store that waits for its owner is there for %s', async (_, id, expected) => {
  await start({});
  const { createOwnedStore, leaveNothing, setOwner } = await import('./ownedStore');
  const tests = createOwnedStore('tests', { number: '' }, { waitsForOwner: true });
  setOwner('ada');
  tests.set('number', 'A1');
  // A store that waits is passed over here and keeps A1 under Ada's name; the next setOwner
  // decides.
  leaveNothing();
  setOwner(id);
  expect(tests.get('number')).toBe(expected);
});

test.each([
  ['belongs to whoever signed in', {}, ['ada', 'ada', ''], ['', 'of ada', '']],
  ['shows no guest what names nobody', { 'store:marks': '{"number":"A1","ownerId":""}' }, ['', ''], ['', 'of ']],
])('a store made after the sign-in %s', async (_, disk: Record<string, string>, ids, expected) => {
  const found: string[] = [];
  for (const id of ids) {
    vi.resetModules();
    const { openCanvas, flushVynStores, setOwner } = await start(disk);
    const { createOwnedStore } = await import('./ownedStore');
    setOwner(id);
    await openCanvas();
    // Made after setOwner, so no handover reaches it and it takes the owner at creation. In the
    // second case the saved ownerId "" differs from "guest" and A1 is not shown; "of " is then
    // saved under "guest" and found by the next run.
    const marks = createOwnedStore('marks', { number: '' }, { namesGuests: true });
    await marks.whenHydrated();
    found.push(marks.get('number'));
    marks.set('number', `of ${id}`);
    flushVynStores();
  }
  expect(found).toEqual(expected);
});
