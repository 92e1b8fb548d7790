/*
 * Checks the enrollment store and the document reader against a test server whose answers are set
 * by request line, such as 'GET /enrollment'. Before each test the server is started anew, the
 * shared store is emptied and ada signs in, so a test sets only the answers it is about. Where
 * order matters, an answer made by later is held back while something else changes the store and
 * is then given, which shows whether a late reply overwrites newer data.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { EnrollmentRecord } from '#/lib/account/enrollment';
import { VynFs } from '#/native-package';
import { leaveNothing, setOwner } from '#/state/session/ownedStore';
import { later, refuse, startTestServer } from '../testServer';
import {
  clearChoice,
  deleteResult,
  enrollmentStore,
  institutionProgrammes,
  loadEnrollments,
  removeEnrollment,
  saveEnrollment,
  setChoice,
  upsertResult,
} from './enrollmentStore';
import { analyzeDocument } from './readDocument';

const utme: EnrollmentRecord = { id: 'e1', type: 'utme', examYear: '2026', examType: 'UTME' };
const physics = { name: 'Physics', code: 'PHY' };
const row = (id: string, score = 50) => ({ id, subjectName: 'Physics', subjectCode: 'PHY', grade: null, score });

let server: ReturnType<typeof startTestServer>;
beforeEach(() => {
  server = startTestServer({
    'GET /enrollment': [utme],
    'GET /results/enrollment/e1': [row('r1')],
    'GET /institutions/choices': { choices: [{ choiceOrder: 1, institution: { id: 'a' } }] },
  });
  // The store is one module-wide object, so without this a test would begin with the records of
  // the one before.
  leaveNothing();
  setOwner('ada');
});

const ids = () => (enrollmentStore.get('results').e1 ?? []).map(({ id }) => id);

test('a load reads records, their results and the choices; one missing result list is no error', async () => {
  await loadEnrollments();
  expect([ids(), enrollmentStore.get('choices').length, enrollmentStore.get('error')]).toEqual([['r1'], 1, '']);
  // Only the result list fails here. The load leaves that list out, keeps the rows it knew, and
  // takes its error from the two main requests alone.
  server.answers['GET /results/enrollment/e1'] = refuse(500);
  await loadEnrollments();
  expect([ids(), enrollmentStore.get('error')]).toEqual([['r1'], '']);
  // Now a main request fails: the error is set, yet the record from the first load stays.
  server.answers['GET /enrollment'] = refuse(401);
  await loadEnrollments();
  expect([enrollmentStore.get('enrollments').length, enrollmentStore.get('error')]).toEqual([
    1,
    'Please sign in again.',
  ]);
});

// The first case holds back the record list, the second a result list, so both places where a load
// checks that it still counts are passed late. In the second case the fresh load is still told of
// the record, hence the different last column.
test.each([
  ['GET /enrollment', [utme], []],
  ['GET /results/enrollment/e1', [row('r1')], [utme]],
])('an older load whose %s is answered late brings nothing back', async (request, late, enrollments) => {
  const old = later<unknown>();
  server.answers[request] = old.answer;
  const first = loadEnrollments();
  // The old request must be out before its answer is swapped, or the first load would get the
  // empty list too. Result lists are asked for only after the record list has arrived.
  await expect.poll(() => server.requests).toContain(request);
  server.answers[request] = [];
  // Ends with a fresh load, which takes the place of the one still waiting.
  await removeEnrollment('utme');
  old.give(late);
  await first;
  expect(ids()).toEqual([]);
  expect([enrollmentStore.get('enrollments'), enrollmentStore.get('loading')]).toEqual([enrollments, false]);
});

test('what is added, corrected and chosen while a load runs survives it', async () => {
  const [results, choices] = [later<unknown>(), later<unknown>()];
  server.answers['GET /results/enrollment/e1'] = results.answer;
  server.answers['POST /results'] = row('r2');
  server.answers['DELETE /results/r1'] = null;
  const load = loadEnrollments();
  // Notes a change to e1 after the load took its starting count. The late list with r1 is
  // therefore dropped whole, and r2 stands alone.
  await upsertResult(utme, physics, { score: 50 });
  results.give([row('r1')]);
  await load;
  expect(ids()).toEqual(['r2']);

  server.answers['GET /institutions/choices'] = choices.answer;
  const again = loadEnrollments();
  // setChoice reads the choices again after its post and stores this empty list; the older load's
  // choice of 'a' must not replace it.
  server.answers['GET /institutions/choices'] = { choices: [] };
  await setChoice(1, 'b', null);
  choices.give({ choices: [{ choiceOrder: 1, institution: { id: 'a' } }] });
  await again;
  expect(enrollmentStore.get('choices')).toEqual([]);
});

test('results are sent whole, and the list follows the server', async () => {
  await loadEnrollments();
  // Takes the load's own requests out of what is compared below.
  server.asked();
  server.answers['PUT /results/r1'] = row('r1', 70);
  server.answers['POST /results'] = row('r2');
  await upsertResult(utme, physics, { score: 70 }, 'r1');
  // A blank exam type falls back to the label UTME and a missing year to the current one. The
  // score 0 has to go out as 0, not as null.
  await upsertResult({ ...utme, examType: ' ', examYear: undefined }, physics, { score: 0 });
  // A course has no results, so this sends nothing and the list below holds two requests.
  await upsertResult({ id: 'c', type: 'course' }, physics, { score: 0 });
  const value = '"subjectName":"Physics","subjectCode":"PHY","grade":null';
  const exam = `"examType":"UTME","examYear":"${new Date().getFullYear()}","enrollmentId":"e1","enrollmentType":"UTME"`;
  expect(server.asked()).toEqual([
    `PUT /results/r1 {${value},"score":70}`,
    `POST /results {${value},"score":0,${exam}}`,
  ]);
  // 70 replaced the old row in its place; 50 is what the server answered for r2, although 0 was
  // sent.
  expect(enrollmentStore.get('results').e1!.map(({ score }) => score)).toEqual([70, 50]);
  // On a failure other than 404 the row stays, since the store changes only after the server has
  // agreed.
  server.answers['DELETE /results/r1'] = refuse(500);
  await expect(deleteResult('e1', 'r1')).rejects.toThrow();
  expect(ids()).toEqual(['r1', 'r2']);
  // An earlier try has removed it, and its answer got lost.
  server.answers['DELETE /results/r1'] = refuse(404);
  await deleteResult('e1', 'r1');
  expect(ids()).toEqual(['r2']);
  server.answers['DELETE /institutions/choices/1'] = refuse(500);
  await expect(clearChoice(1)).rejects.toThrow();
  expect(enrollmentStore.get('choices')).toHaveLength(1);
});

// Unescaped, the first id would climb to another path, and the & in the query would begin a
// parameter of its own.
test('ids stay in their place of the path', async () => {
  await deleteResult('e1', '../users/profile?');
  await institutionProgrammes('a/b', 'x&y');
  expect(server.asked()).toEqual([
    'DELETE /results/..%2Fusers%2Fprofile%3F',
    'GET /institutions/ibass/a%2Fb/programmes?query=x%26y&page=1&pageSize=12',
  ]);
});

test('the records of one person do not reach the next', async () => {
  const saved = later<unknown>();
  server.answers['POST /results'] = saved.answer;
  await loadEnrollments();
  // Not awaited: the call runs up to its request and remembers ada as the owner before ben signs
  // in.
  const adding = upsertResult(utme, physics, { score: 50 });
  leaveNothing();
  setOwner('ben');
  saved.give(row('r2'));
  await adding;
  expect([enrollmentStore.get('enrollments'), enrollmentStore.get('results')]).toEqual([[], {}]);
});

/**
 * Has to equal LARGEST_FILE in readDocument.ts, which is not exported.
 */
const LARGEST = 7 * 1024 * 1024;

// The middle cases report a size of 3, so only the text length can refuse them. The limit is
// 7340032 bytes: 9786710 characters count as exactly that and pass, while 9786711 count as 7340033
// and fail.
test.each([
  ['Slip.HEIC', { size: 3, text: 'AAAA' }, 'image/heic'],
  ['slip', { size: 3, text: 'AAAA' }, 'image/jpeg'],
  ['a large one', { size: 3, text: 'A'.repeat(Math.ceil((LARGEST * 4) / 3)) }, 'image/jpeg'],
  ['one byte more', { size: 3, text: 'A'.repeat(Math.ceil(((LARGEST + 1) * 4) / 3)) }, 'larger than 7 MB'],
  ['a film', { size: LARGEST + 1, text: null }, 'larger than 7 MB'],
  ['nothing', { size: 0, text: '' }, "Couldn't read the file"],
])('%s is sent with its type, or refused before it is', async (name, { size, text }, expected) => {
  vi.spyOn(VynFs, 'getInfoAsync').mockResolvedValue({ exists: true, isDirectory: false, size });
  vi.spyOn(VynFs, 'readAsStringAsync').mockImplementation(async () => {
    // The film must be refused by its reported size; if it were read, this message would come out
    // instead of the expected one.
    if (text === null) throw new Error('read whole');
    return text;
  });
  let type = '';
  server.answers['POST /files/upload'] = ({ contentType }: { contentType: string }) => {
    type = contentType;
    return { fileId: 'f' };
  };
  server.answers['POST /assistants/jobs'] = { status: 'completed' };
  const said = await analyzeDocument('utme', { uri: 'file:///slip', name }).catch((error) => error.message);
  // The type is set only if an upload took place, so a file that should be refused but was sent
  // fails here.
  expect(type || said).toContain(expected);
  expect(enrollmentStore.get('analyzing')).toBe('');
});

test('a document that the assistant can not read is refused with its reason', async () => {
  // An unknown size does not stop the reading, so the errors below come from the upload and the
  // job.
  vi.spyOn(VynFs, 'getInfoAsync').mockRejectedValue(new Error('no file module'));
  vi.spyOn(VynFs, 'readAsStringAsync').mockResolvedValue('AAAA');
  const read = () => analyzeDocument('academic', { uri: 'file:///card', name: 'card.png' });
  await expect(read()).rejects.toMatchObject({ message: 'Upload failed', status: 0 });
  server.answers['POST /files/upload'] = { fileId: 'f' };
  server.answers['POST /assistants/jobs'] = { status: 'failed' };
  await expect(read()).rejects.toThrow("The assistant couldn't read this document");
  server.answers['POST /assistants/jobs'] = { status: 'failed', error: 'Blank.' };
  await expect(read()).rejects.toMatchObject({ body: { message: 'Blank.' } });
});

test('a slip that was read shows, also when the answer to that got lost', async () => {
  vi.spyOn(VynFs, 'readAsStringAsync').mockResolvedValue('AAAA');
  // Nothing is known at first, so the record can only come from the reload that follows an error
  // other than an ApiError.
  server.answers['GET /enrollment'] = [];
  server.answers['POST /files/upload'] = { fileId: 'f' };
  server.answers['POST /assistants/jobs'] = () => {
    server.answers['GET /enrollment'] = [utme];
    throw new TypeError('Failed to fetch');
  };
  await expect(analyzeDocument('utme', { uri: 'file:///slip', name: 'slip.png' })).rejects.toThrow('Failed to fetch');
  expect(enrollmentStore.get('enrollments')).toEqual([utme]);
});

test('a slip that was being read when the app ended is not being read after the next start', async () => {
  // A fresh copy of the modules stands for the next start. The storage must be attached to the
  // same fresh copy that the store uses, so both are imported after this.
  vi.resetModules();
  const { attachVynStoreKv } = await import('#/native-package');
  const { enrollmentStore: store } = await import('./enrollmentStore');
  const saved = JSON.stringify({ analyzing: 'utme', fetchedAt: 5 });
  attachVynStoreKv({ kvGet: async (key) => (key === 'store:enrollment' ? saved : null), kvSet: async () => {} });
  await store.whenHydrated();
  // The 5 proves that the saved state was read; only the running mark is dropped.
  expect([store.get('fetchedAt'), store.get('analyzing')]).toEqual([5, '']);
});

test('a saved record is there once the promise settles', async () => {
  server.answers['GET /enrollment'] = [];
  await loadEnrollments();
  // Changed after the first load, so the record shows only if saving waits for a load of its own.
  server.answers['GET /enrollment'] = [utme];
  await saveEnrollment('utme', { registrationNumber: '1' });
  expect(enrollmentStore.get('enrollments')).toEqual([utme]);
});
