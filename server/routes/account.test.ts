/*
 * Runs the account routes end to end: profile, preferences, exam records, results, institution
 * choices and the slip assistant. Each test gets a signed-in caller from visit; where two users
 * must meet, the second visit is given the first one's store. The tests change data through the
 * routes and read it back through them too, so they check what was kept as well as what was
 * answered. Refusals are recognised by a piece of the error's message, mostly its status number.
 */
import { expect, test, vi } from 'vitest';
import type {
  EnrollmentRecord,
  EnrollmentResult,
  InstitutionChoice,
  InstitutionRecord,
  ProgrammeRecord,
} from '#/lib/account/enrollment';
import type { AccountProfile } from '#/lib/account/profile';
import { visit } from '../testVisit';

// Vitest lifts this mock above the imports, so the assistant's wait of two seconds in the
// enrollment routes ends at once.
vi.mock('node:timers/promises', () => ({ setTimeout: async () => {} }));

test('a profile takes the changed fields only, and says what is wrong', async () => {
  const { call } = await visit('u-bisi');
  const before = await call<AccountProfile>('GET', '/users/profile');
  expect(before).toMatchObject({
    email: 'bisi@example.test',
    profileCompleteness: 80,
    profileImage: 'http://localhost:5208/static/portraits/bisi.png',
  });
  // A nested group is merged field by field: city changes while the rest of the address stays.
  // Null clears a value, and points, which a user may not set, is passed over without an error.
  const patch = {
    address: { city: 'Lagos' },
    dateOfBirth: null,
    academicProfile: { admissionYear: null },
    points: 9e9,
  };
  expect(await call('PUT', '/users/profile', patch)).toEqual({
    ...before,
    address: { ...before.address, city: 'Lagos' },
    dateOfBirth: null,
    academicProfile: { ...before.academicProfile, admissionYear: null },
    profileCompleteness: 72,
  });
  // In turn: a day that February lacks, a day in the future, a real date with text behind it, and
  // no date at all. The first matters because a lenient parser would roll it over into March.
  for (const dateOfBirth of ['2024-02-31T00:00:00Z', '2999-01-01T00:00:00Z', '2001-03-05 (or so)', 'soon']) {
    await expect(call('PUT', '/users/profile', { dateOfBirth })).rejects.toThrow('This date of birth is not possible.');
  }
  const longName = call('PUT', '/users/profile', { firstName: 'B'.repeat(201) });
  await expect(longName).rejects.toThrow('400 "First name" is too long.');
});

test('a group of preferences is replaced whole, the others stay', async () => {
  const { call } = await visit('u-musa');
  await call('PUT', '/users/preferences', { display: { theme: 'dark', compactView: true } });
  await call('PUT', '/users/preferences', { study: { focusMode: true } });
  // This leaves out compactView, so the expected display group has lost it: groups are replaced,
  // not merged. The study group was not sent and must survive.
  await call('PUT', '/users/preferences', { display: { theme: 'light' } });
  expect(await call('GET', '/users/preferences')).toEqual({ display: { theme: 'light' }, study: { focusMode: true } });
});

test.each([
  ['no group', { study: null }],
  ['an unknown group', { others: {} }],
  ['another type', { notifications: { cbt: { examReminders: 'yes' } } }],
  ['a list', { display: [] }],
  ['more than anybody prefers', { display: { more: 'x'.repeat(20_000) } }],
  ['deep nesting', { display: JSON.parse(`${'{"a":'.repeat(100)}1${'}'.repeat(100)}`) }],
])('preferences with %s are refused', async (_, body) => {
  const { call } = await visit('u-musa');
  // The number is looked for within the error's message, so the cases may differ in wording.
  await expect(call('PUT', '/users/preferences', body)).rejects.toThrow('400');
  // A refused body must leave nothing behind, not even a part of it.
  expect(await call('GET', '/users/preferences')).toEqual({});
});

test('an exam record is one for each type; removing it removes its subjects', async () => {
  const { call } = await visit('u-musa');
  const records = () => call<EnrollmentRecord[]>('GET', '/enrollment');
  await call('POST', '/enrollment/waec', { examinationNumber: '', examYear: '2026', examType: 'Nov/Dec' });
  // The second request leaves out examType, and the record below still has 'Nov/Dec' from the
  // first, while the empty examinationNumber has become 'W1'.
  await call('POST', '/enrollment/waec', { examinationNumber: 'W1', examYear: '2026' });
  const [{ id, ...waec }] = (await records()) as [EnrollmentRecord];
  expect(waec).toEqual({ type: 'waec', examinationNumber: 'W1', examYear: '2026', examType: 'Nov/Dec' });
  const physics = { subjectName: 'Physics', subjectCode: 'PHY', grade: 'C6', score: null };
  const more = { examType: 'WAEC', examYear: '2026', enrollmentId: id, enrollmentType: 'WAEC' };
  const result = await call<EnrollmentResult>('POST', '/results', { ...physics, ...more });
  // The correction to A1 comes before the repeated request, which still carries C6. If the repeat
  // overwrote or added, the list below would show C6 or two subjects.
  await call('PUT', `/results/${result.id}`, { ...physics, grade: 'A1' });
  // The first request's answer got lost, or it arrives once more.
  await call('POST', '/results', { ...physics, ...more });
  expect(await call('GET', `/results/enrollment/${id}`)).toEqual([{ ...result, grade: 'A1' }]);
  await call('DELETE', '/enrollment/waec');
  // Results are asked for by the id of the removed record, so leftovers would show up here.
  expect([await records(), await call('GET', `/results/enrollment/${id}`)]).toEqual([[], []]);
});

test("nobody changes somebody else's results, or adds to them", async () => {
  const bisi = await visit('u-bisi');
  // Sharing the store is what makes this test mean something: in a store of his own the second
  // user would get a 404 simply because the result is not there.
  const musa = await visit('u-musa', bisi.store);
  const [record] = await bisi.call<[EnrollmentRecord]>('GET', '/enrollment');
  const results = () => bisi.call<EnrollmentResult[]>('GET', `/results/enrollment/${record.id}`);
  const before = await results();
  // Built from an existing result, so the body is valid. The 404s below then come from ownership
  // and not from a bad field.
  const better = { ...before[0]!, score: 100, enrollmentId: record.id, enrollmentType: 'UTME' };
  for (const attempt of ['PUT', 'DELETE']) {
    await expect(musa.call(attempt, `/results/${better.id}`, better)).rejects.toThrow('404');
  }
  await expect(musa.call('POST', '/results', better)).rejects.toThrow('404');
  // Reading by a foreign record's id is no error; it finds nothing among the caller's own results.
  expect(await musa.call('GET', `/results/enrollment/${record.id}`)).toEqual([]);
  expect(await results()).toEqual(before);
});

test('institutions are found by name, place and short name; a choice holds a course of its own institution', async () => {
  const { call } = await visit('u-musa');
  const find = async (query: string) => {
    const path = `/institutions/ibass?query=${query}&page=1&pageSize=8`;
    return (await call<{ institutions: InstitutionRecord[] }>('GET', path)).institutions.map(({ id }) => id);
  };
  // The short name 'shp' and the place 'ibadan' lead to the same institution. An empty query
  // matches without a filter and fills the page of 8.
  expect([await find('lagos'), await find('shp'), await find('ibadan'), (await find('')).length]).toEqual([
    ['lcu', 'hbu'],
    ['shp'],
    ['shp'],
    8,
  ]);
  const { programmes } = await call<{ programmes: ProgrammeRecord[] }>('GET', '/institutions/ibass/lcu/programmes');
  // The course stays one of 'lcu' whatever institution is passed, so 'shp' gives a mismatch and
  // 'lcu' a valid pair.
  const choose = (institutionId: string) =>
    call('POST', '/institutions/choices/2', { institutionId, programmeId: programmes[0]!.id });
  await expect(choose('shp')).rejects.toThrow('409 This course belongs to another institution.');
  await choose('lcu');
  const { choices } = await call<{ choices: InstitutionChoice[] }>('GET', '/institutions/choices');
  expect(choices).toMatchObject([{ choiceOrder: 2, institution: { id: 'lcu' }, programme: { title: 'Accounting' } }]);
});

test('the assistant reads a slip of its owner into a record with scores, but no blank one', async () => {
  const bisi = await visit('u-bisi');
  // The upload is always made by the first user with access level 0; reader changes only who asks
  // for the job.
  const read = async (fileName: string, reader = bisi) => {
    const file = { fileName, contentType: 'image/png', base64Content: btoa('x'), storageType: 1, accessLevel: 0 };
    const { fileId } = await bisi.call<{ fileId: string }>('POST', '/files/upload', file);
    return reader.call('POST', '/assistants/jobs', { jobType: 'utme_slip_analysis', payload: { fileId } });
  };
  // The route looks for "blank" in the file's name in any case, so the capital letter here matters
  // to the test.
  expect(await read('Blank.png')).toEqual({ status: 'failed', error: 'No registration number found on this slip.' });
  await expect(read('slip.png', await visit('u-musa', bisi.store))).rejects.toThrow('404');
  expect(await read('slip.png')).toEqual({ status: 'completed' });
  const records = await bisi.call<EnrollmentRecord[]>('GET', '/enrollment');
  expect(records.map(({ type }) => type)).toEqual(['utme', 'waec', 'academic']);
  // The slip's record is the first of the three, as the line above has just checked.
  const scores = await bisi.call<EnrollmentResult[]>('GET', `/results/enrollment/${records[0]!.id}`);
  expect(scores.map(({ score }) => score)).toEqual([64, 71, 66, 67]);
});
