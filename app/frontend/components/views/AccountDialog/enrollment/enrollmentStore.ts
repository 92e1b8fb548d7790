/** The signed-in person's exam registrations, results and institution choices, as the server holds them. */
import type {
  EnrollmentRecord,
  EnrollmentResult,
  EnrollmentType,
  InstitutionChoice,
  InstitutionRecord,
  ProgrammeRecord,
} from '#/lib/account/enrollment';
import { ApiError, apiJson, pathPart } from '#/lib/api';
import { setFetched } from '#/lib/startup/fetchedValues';
import { createOwnedStore, rememberOwner } from '#/state/session/ownedStore';
import { createSharedLoad } from '#/state/session/sharedLoad';
import { loadErrorOf } from '../loadError';
import { EXAM_YEARS, type ExamSubject, TYPE_LABELS } from './exams';

export type DocumentKind = 'utme' | 'academic';

const defaults = {
  enrollments: [] as EnrollmentRecord[],
  /** By the enrollment's id. */
  results: {} as Record<string, EnrollmentResult[]>,
  choices: [] as InstitutionChoice[],
  /** When everything was last loaded, in milliseconds since the epoch. */
  fetchedAt: 0,
  loading: false,
  /** Why the last load failed. */
  error: '',
  /** The kind of document that the assistant is reading, if any. */
  analyzing: '' as DocumentKind | '',
};

export const enrollmentStore = createOwnedStore('enrollment', defaults, {
  running: ['loading', 'analyzing'],
  namesGuests: true,
});

const NO_RESULTS: EnrollmentResult[] = [];
export const useEnrollments = () => enrollmentStore.use('enrollments');
export const useEnrollmentResults = (id?: string) => enrollmentStore.use('results')[id ?? ''] ?? NO_RESULTS;
export const useInstitutionChoices = () => enrollmentStore.use('choices');
export const useEnrollmentLoading = () => enrollmentStore.use('loading');
export const useEnrollmentError = () => enrollmentStore.use('error');
export const useAnalyzing = () => enrollmentStore.use('analyzing');

export const enrollmentOf = (records: EnrollmentRecord[], type: EnrollmentType) =>
  records.find((record) => record.type === type);

/** Counts what changed here, by result list and for the choices: a load that began before knows less. */
const changes = new Map<string, number>();
let changeCount = 0;
const CHOICES = 'choices';
const noteChange = (what: string) => {
  changeCount += 1;
  changes.set(what, changeCount);
};

const { join, begin: loadAfresh } = createSharedLoad(loadAll);

/** Never fails: what was known stays, and the store says what went wrong. */
export const loadEnrollments = join;

async function loadAll(counts: () => boolean) {
  const start = changeCount;
  const isUnchanged = (what: string) => (changes.get(what) ?? 0) <= start;
  setFetched(enrollmentStore, { loading: true, error: '' });
  const replies = await Promise.allSettled([
    apiJson<unknown>('/enrollment'),
    apiJson<{ choices?: InstitutionChoice[] } | undefined>('/institutions/choices'),
  ]);
  if (!counts()) return;
  const [list, choices] = replies;
  if (choices.status === 'fulfilled' && choices.value && isUnchanged(CHOICES)) {
    setFetched(enrollmentStore, { choices: choices.value.choices ?? [] });
  }
  if (list.status === 'fulfilled' && Array.isArray(list.value)) {
    const enrollments = list.value as EnrollmentRecord[];
    setFetched(enrollmentStore, { enrollments });
    const loaded = await loadResults(enrollments);
    if (!counts()) return;
    const results = { ...enrollmentStore.get('results') };
    for (const [id, rows] of loaded) if (isUnchanged(id)) results[id] = rows;
    setFetched(enrollmentStore, { results });
  }
  const error = loadErrorOf(replies);
  setFetched(enrollmentStore, { ...(error ? { error } : { fetchedAt: Date.now() }), loading: false });
}

/** The lists that could be read. */
async function loadResults(enrollments: EnrollmentRecord[]) {
  const loads = enrollments
    .filter(({ type }) => type !== 'course')
    .map(async ({ id }) => [id, await apiJson<EnrollmentResult[]>(`/results/enrollment/${pathPart(id)}`)] as const);
  const replies = await Promise.allSettled(loads);
  return replies.flatMap((reply) =>
    reply.status === 'fulfilled' && Array.isArray(reply.value[1]) ? [reply.value] : [],
  );
}

const send = <T>(method: string, path: string, body?: object) =>
  apiJson<T>(path, { method, body: body && JSON.stringify(body) });

export async function saveEnrollment(type: EnrollmentType, body: Partial<EnrollmentRecord>): Promise<void> {
  await send('POST', `/enrollment/${pathPart(type)}`, body);
  await loadAfresh();
}

export async function removeEnrollment(type: EnrollmentType): Promise<void> {
  await send('DELETE', `/enrollment/${pathPart(type)}`);
  await loadAfresh();
}

/** Changes an enrollment's list as it stands now, unless somebody else signed in. */
function changeResults(
  id: string,
  isForOwner: () => boolean,
  change: (rows: EnrollmentResult[]) => EnrollmentResult[],
) {
  if (!isForOwner()) return;
  noteChange(id);
  const results = enrollmentStore.get('results');
  setFetched(enrollmentStore, { results: { ...results, [id]: change(results[id] ?? []) } });
}

/** Corrects a subject's result, or without `resultId` adds one. */
export async function upsertResult(
  enrollment: EnrollmentRecord,
  { name, code }: ExamSubject,
  { grade = null, score = null }: { grade?: string | null; score?: number | null },
  resultId?: string,
): Promise<void> {
  if (enrollment.type === 'course') return;
  const isForOwner = rememberOwner();
  const value = { subjectName: name, subjectCode: code, grade, score };
  if (resultId) {
    const row = await send<EnrollmentResult>('PUT', `/results/${pathPart(resultId)}`, value);
    changeResults(enrollment.id, isForOwner, (rows) => rows.map((each) => (each.id === resultId ? row : each)));
    return;
  }
  const label = TYPE_LABELS[enrollment.type];
  const row = await send<EnrollmentResult>('POST', '/results', {
    ...value,
    examType: enrollment.examType?.trim() || label,
    examYear: String(enrollment.examYear || EXAM_YEARS[0]),
    enrollmentId: enrollment.id,
    enrollmentType: label,
  });
  // A load may have brought it already.
  changeResults(enrollment.id, isForOwner, (rows) => [...rows.filter(({ id }) => id !== row.id), row]);
}

/** Results on their way out. */
const leaving = new Set<string>();

/** Of one that has gone, or is about to, nothing is to be corrected. */
export const hasResult = (enrollmentId: string, resultId: string) =>
  !leaving.has(resultId) &&
  enrollmentStore.get('enrollments').some(({ id }) => id === enrollmentId) &&
  Boolean(enrollmentStore.get('results')[enrollmentId]?.some(({ id }) => id === resultId));

export async function deleteResult(enrollmentId: string, resultId: string): Promise<void> {
  const isForOwner = rememberOwner();
  leaving.add(resultId);
  try {
    await send('DELETE', `/results/${pathPart(resultId)}`).catch((failure) => {
      // It has gone already: the answer to an earlier try got lost, or another device was first.
      if (!(failure instanceof ApiError && failure.status === 404)) throw failure;
    });
    changeResults(enrollmentId, isForOwner, (rows) => rows.filter(({ id }) => id !== resultId));
  } finally {
    leaving.delete(resultId);
  }
}

function changeChoices(isForOwner: () => boolean, choices: InstitutionChoice[]) {
  if (!isForOwner()) return;
  noteChange(CHOICES);
  setFetched(enrollmentStore, { choices });
}

const choicePath = (order: number) => `/institutions/choices/${pathPart(String(order))}`;

/** Without a course the institution alone is chosen. */
export async function setChoice(order: number, institutionId: string, programmeId: string | null): Promise<void> {
  const isForOwner = rememberOwner();
  await send('POST', choicePath(order), { institutionId, programmeId });
  const reply = await apiJson<{ choices?: InstitutionChoice[] } | undefined>('/institutions/choices');
  changeChoices(isForOwner, reply?.choices ?? []);
}

export async function clearChoice(order: number): Promise<void> {
  const isForOwner = rememberOwner();
  await send('DELETE', choicePath(order));
  changeChoices(
    isForOwner,
    enrollmentStore.get('choices').filter(({ choiceOrder }) => choiceOrder !== order),
  );
}

const search = (query: string, pageSize: number) => `query=${encodeURIComponent(query)}&page=1&pageSize=${pageSize}`;

export async function searchInstitutions(query: string, pageSize = 8): Promise<InstitutionRecord[]> {
  const reply = await apiJson<{ institutions?: InstitutionRecord[] } | undefined>(
    `/institutions/ibass?${search(query, pageSize)}`,
  );
  return reply?.institutions ?? [];
}

type Programmes = ProgrammeRecord[] | { data?: ProgrammeRecord[]; programmes?: ProgrammeRecord[] } | undefined;

/** Without a query the first ones. */
export async function institutionProgrammes(id: string, query = '', pageSize = 12): Promise<ProgrammeRecord[]> {
  const reply = await apiJson<Programmes>(`/institutions/ibass/${pathPart(id)}/programmes?${search(query, pageSize)}`);
  return Array.isArray(reply) ? reply : (reply?.data ?? reply?.programmes ?? []);
}

/** What the document reader needs of the store. */
export async function whileReading<T>(kind: DocumentKind, read: () => Promise<T>): Promise<T> {
  const isForOwner = rememberOwner();
  enrollmentStore.set('analyzing', kind);
  try {
    const answer = await read();
    if (isForOwner()) await loadAfresh();
    return answer;
  } catch (failure) {
    // Without an answer the document may have been read all the same: nobody tries again before it would show.
    if (isForOwner() && !(failure instanceof ApiError)) await loadAfresh();
    throw failure;
  } finally {
    if (isForOwner()) enrollmentStore.set('analyzing', '');
  }
}
