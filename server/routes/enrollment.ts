/*
 * Serves a signed-in user's exam records, the subject results under them, up to four institution
 * choices, and jobs that turn an uploaded slip into a record with results. Data lies in the store
 * by user id, and handlers look only under the caller's id, so another user's record or result is
 * simply not found. Changes are made by building the user's whole new list and handing it to keep.
 * A result points to its record by enrollmentId, which is why a record must exist before its
 * results and takes them along when it is removed.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { Hono } from 'hono';
import type { EnrollmentRecord, EnrollmentResult } from '#/lib/account/enrollment';
import { choiceOf } from '../account/choices';
import { findInstitutions, findProgrammes } from '../account/institutions';
import { keepEnrollment, newId, readReportCard, readSlip } from '../account/slips';
import { needText, Refusal, readBody, reply } from '../replies';
import { requireAccount, type Sessions, type SignedIn } from '../sessions';
import type { Store } from '../store';
import { findFile } from '../uploads';

/**
 * The match is exact, so 'WAEC' in an address is refused while 'waec' is found.
 */
const TYPES = ['utme', 'waec', 'neco', 'academic'] as const;
const READING_MS = 2000;

/** Exam registrations and their results, the choice of institutions, and the assistant that reads slips. */
export function enrollmentRoutes(store: Store, sessions: Sessions) {
  const { data, keep } = store;
  const routes = new Hono<SignedIn>();
  for (const path of ['/enrollment/*', '/results/*', '/institutions/*', '/assistants/*']) {
    routes.use(path, requireAccount(sessions));
  }

  const typeOf = (type: string) => {
    const known = TYPES.find((name) => name === type);
    if (!known) throw new Refusal(404, 'This exam is not known.');
    return known;
  };
  // Undefined when the user has no such record. One match is enough, as the POST route reuses an
  // existing record of the same type.
  const recordOf = (userId: string, type: string) => data.enrollments[userId]?.find((record) => record.type === type);

  const resultsOf = (userId: string) => data.results[userId] ?? [];

  routes.get('/enrollment', (c) => reply(c, data.enrollments[c.var.account.id] ?? []));

  routes.post('/enrollment/:type', async (c) => {
    const userId = c.var.account.id;
    const type = typeOf(c.req.param('type'));
    const body = await readBody(c);
    // The spread makes a copy, so a field refused halfway through the loop leaves the stored
    // record as it was. A known record keeps its id, and with it the results that point to it.
    const record: EnrollmentRecord = { ...(recordOf(userId, type) ?? { id: newId(), type }) };
    for (const key of ['registrationNumber', 'examinationNumber', 'examYear', 'examType', 'status'] as const) {
      const value = body[key];
      // A field that is not sent keeps its former value, whereas an empty string is stored and
      // clears it.
      if (value === undefined) continue;
      // Sixty characters pass and 61 do not. Null and numbers are refused here as well, since they
      // are no strings.
      if (typeof value !== 'string' || value.length > 60)
        throw new Refusal(400, 'This is too long for an exam record.');
      record[key] = value;
    }
    keepEnrollment(store, userId, record);
    return reply(c);
  });

  routes.delete('/enrollment/:type', (c) => {
    const userId = c.var.account.id;
    // Without such a record this is undefined; both filters then drop nothing, and the request
    // still succeeds. Removing twice is therefore harmless.
    const removed = recordOf(userId, typeOf(c.req.param('type')));
    const records = (data.enrollments[userId] ?? []).filter((record) => record !== removed);
    const results = resultsOf(userId).filter(({ enrollmentId }) => enrollmentId !== removed?.id);
    // Both lists go into one call, so the record and its results leave together.
    keep({ enrollments: { [userId]: records }, results: { [userId]: results } });
    return reply(c);
  });

  routes.get('/results/enrollment/:id', (c) =>
    reply(
      c,
      resultsOf(c.var.account.id).filter(({ enrollmentId }) => enrollmentId === c.req.param('id')),
    ),
  );

  routes.post('/results', async (c) => {
    const userId = c.var.account.id;
    const body = await readBody(c);
    const enrollmentId = needText(body, 'enrollmentId', 60);
    // Only the caller's own records are searched, so nobody can attach a result to somebody
    // else's.
    if (!data.enrollments[userId]?.some(({ id }) => id === enrollmentId)) {
      throw new Refusal(404, 'This exam record is gone.');
    }
    const given = readResult(body);
    // Whoever got no answer asks once more.
    const known = resultsOf(userId).find(
      (one) => one.enrollmentId === enrollmentId && one.subjectCode === given.subjectCode,
    );
    // The stored result is returned as it is, even if the repeated body has another grade, so a
    // later correction is not undone. No await lies between the search and keep, so two equal
    // requests at once cannot both add.
    if (known) return reply(c, known);
    const result = {
      id: newId(),
      ...given,
      examType: needText(body, 'examType', 60),
      examYear: needText(body, 'examYear', 10),
      enrollmentId,
      enrollmentType: needText(body, 'enrollmentType', 60),
    };
    keep({ results: { [userId]: [...resultsOf(userId), result] } });
    return reply(c, result);
  });

  const ownResult = (userId: string, id: string) => {
    const result = resultsOf(userId).find((one) => one.id === id);
    if (!result) throw new Refusal(404, 'This subject is gone.');
    return result;
  };

  routes.put('/results/:id', async (c) => {
    const userId = c.var.account.id;
    // The body is awaited before the stored result is looked up. The other way round, a change
    // made during the wait could replace the object, and the comparison by identity below would
    // match nothing.
    const changes = readResult(await readBody(c));
    const former = ownResult(userId, c.req.param('id'));
    // Changes hold just the subject's name and code, grade and score; the id, the exam record and
    // the exam's type and year stay.
    const result = { ...former, ...changes };
    keep({ results: { [userId]: resultsOf(userId).map((one) => (one === former ? result : one)) } });
    return reply(c, result);
  });

  routes.delete('/results/:id', (c) => {
    const userId = c.var.account.id;
    const removed = ownResult(userId, c.req.param('id'));
    keep({ results: { [userId]: resultsOf(userId).filter((result) => result !== removed) } });
    return reply(c);
  });

  const choicesOf = (userId: string) => data.choices[userId] ?? [];
  const orderOf = (text: string) => {
    // The whole text must be one digit: '0', '5' and '02' are refused.
    if (!/^[1-4]$/.test(text)) throw new Refusal(404, 'There are four choices.');
    return Number(text);
  };
  routes.get('/institutions/choices', (c) => reply(c, { choices: choicesOf(c.var.account.id) }));
  routes.post('/institutions/choices/:order', async (c) => {
    const userId = c.var.account.id;
    const { institutionId, programmeId } = await readBody(c);
    const choice = choiceOf(orderOf(c.req.param('order')), institutionId, programmeId);
    // Taking out the choice of the same order first makes this a replacement: posting 2 onto 1, 2,
    // 3 leaves 1 and 3, and sorting puts the new one between them.
    const others = choicesOf(userId).filter(({ choiceOrder }) => choiceOrder !== choice.choiceOrder);
    keep({ choices: { [userId]: [...others, choice].sort((a, b) => a.choiceOrder - b.choiceOrder) } });
    return reply(c);
  });
  routes.delete('/institutions/choices/:order', (c) => {
    const userId = c.var.account.id;
    const order = orderOf(c.req.param('order'));
    keep({ choices: { [userId]: choicesOf(userId).filter(({ choiceOrder }) => choiceOrder !== order) } });
    return reply(c);
  });

  routes.get('/institutions/ibass', (c) =>
    reply(c, { institutions: pageOf(findInstitutions(c.req.query('query') ?? ''), c.req.query()) }),
  );
  routes.get('/institutions/ibass/:id/programmes', (c) =>
    reply(c, { programmes: pageOf(findProgrammes(c.req.param('id'), c.req.query('query') ?? ''), c.req.query()) }),
  );

  routes.post('/assistants/jobs', async (c) => {
    const { account } = c.var;
    const { jobType, payload } = await readBody(c);
    const file = findFile(store, String((payload as { fileId?: unknown } | null)?.fileId));
    // A missing file and a file of someone else get the same answer, so the caller does not learn
    // which ids exist.
    if (file?.ownerId !== account.id) throw new Refusal(404, 'This file is gone.');
    await wait(READING_MS);
    if (/blank/i.test(file.name)) {
      return reply(c, { status: 'failed', error: 'No registration number found on this slip.' });
    }
    const now = new Date();
    // Any other job type is handled as an exam slip.
    const { record, results } =
      jobType === 'report_card_analysis'
        ? readReportCard(now, account.name)
        : readSlip(now.getFullYear(), account.name);
    keepEnrollment(store, account.id, record, results);
    return reply(c, { status: 'completed' });
  });

  return routes;
}

/**
 * Checks the part of a result that adding and changing have in common. Grade and score may be null
 * but not absent: undefined fails both tests. 'A1', 'C6' and 'AR' pass, while 'G1' and 'A0' do
 * not.
 */
function readResult(body: Record<string, unknown>): Omit<EnrollmentResult, 'id'> {
  const { grade, score } = body;
  if (grade !== null && !(typeof grade === 'string' && /^([A-F][1-9]|AR)$/.test(grade))) {
    throw new Refusal(400, 'This grade is not known.');
  }
  if (score !== null && !(typeof score === 'number' && score >= 0 && score <= 100)) {
    throw new Refusal(400, 'A score is 0 to 100.');
  }
  return {
    subjectName: needText(body, 'subjectName', 100),
    subjectCode: needText(body, 'subjectCode', 20),
    grade,
    score,
  };
}

/**
 * Bad numbers fall back instead of failing: a size of 'x' or 0 becomes 8, 500 becomes 100, and a
 * negative page becomes 1. Page 2 of size 8 is slice(8, 16), and a page past the end is empty.
 */
function pageOf<T>(all: T[], { page = '1', pageSize = '8' }: Record<string, string>): T[] {
  const size = Math.min(Math.max(Number(pageSize) || 8, 1), 100);
  const first = (Math.max(Number(page) || 1, 1) - 1) * size;
  return all.slice(first, first + size);
}
