/** The user's tests, their latest results, and the talks with the tutor about them. */

import { cbtJoin, cbtMine } from '#/lib/cbt/examinations';
import type { CbtExam, CbtResult, TutorMessage } from '#/lib/cbt/records';
import { cbtChatStream, type TutorStream } from '#/lib/cbt/tutorStream';
import { setFetched } from '#/lib/startup/fetchedValues';
import { setVynData, useVynDataState } from '#/native-package';
import { createOwnedStore, rememberOwner } from './session/ownedStore';

export const cbtStore = createOwnedStore(
  'cbts',
  {
    /** The newest join first. */
    list: [] as CbtExam[],
    lastLoadedAt: 0,
    /** The latest result that this device has seen of each exam, by exam id. */
    results: {} as Record<string, CbtResult>,
    /** Questions per page of an answer review; 0 = all. */
    reviewPageSize: 5,
    /** By `chatKey`. */
    chats: {} as Record<string, TutorMessage[]>,
  },
  { waitsForOwner: true, namesGuests: true },
);

export const REVIEW_PAGE_SIZES = [5, 10, 20, 0] as const;

export const useMyCbts = () => cbtStore.use('list');
export const setReviewPageSize = (size: number) => cbtStore.set('reviewPageSize', size);

export async function joinCbt(code: string): Promise<CbtExam> {
  const isForOwner = rememberOwner();
  const joined = await cbtJoin(code);
  // The saved list, still unread perhaps, would take the place of what is added to it now.
  await cbtStore.whenHydrated();
  if (!isForOwner()) throw new Error('Somebody else has signed in.');
  const exam = { ...joined, fetchedAt: Date.now() };
  cbtStore.set('list', [exam, ...cbtStore.get('list').filter(({ id }) => id !== exam.id)]);
  return exam;
}

export async function refreshMyCbts(): Promise<void> {
  const isForOwner = rememberOwner();
  const { exams } = await cbtMine();
  if (!isForOwner()) return;
  const now = Date.now();
  setFetched(cbtStore, { list: exams.map((exam) => ({ ...exam, fetchedAt: now })), lastLoadedAt: now });
}

/** Changes one exam of the list, as far as the app knows by itself what the server will say. */
export function patchCbt(examId: string, change: (exam: CbtExam) => CbtExam) {
  cbtStore.set(
    'list',
    cbtStore.get('list').map((exam) => (exam.id === examId ? change(exam) : exam)),
  );
}

export const keepResult = (examId: string, result: CbtResult) =>
  cbtStore.set('results', { ...cbtStore.get('results'), [examId]: result });

/** Seconds left of the exam's attempt in progress, whose clock goes on while the user is away. */
export function inProgressLeft({ my, fetchedAt }: CbtExam, now: number): number {
  const gone = fetchedAt ? Math.floor((now - fetchedAt) / 1000) : 0;
  return Math.max(0, (my.inProgressTimeRemaining ?? 0) - gone);
}

// ---------------------------------------------------------------- tutor

/** The chat whose answer is on its way, or "". One at a time. */
export const CBT_STREAMING = 'cbt:streaming';
const WRITE_PAUSE_MS = 80;

let stream: TutorStream | null = null;
// Slots can outlive the script: what was streaming then has ended.
setVynData(CBT_STREAMING, '');

export const chatKey = (attemptId: string, questionId: string) => `${attemptId}:${questionId}`;

/** A chat without the question that the app's end left unanswered. */
function withoutOpenEnd(messages: TutorMessage[]): TutorMessage[] {
  const last = messages.at(-1);
  if (last?.role !== 'assistant' || last.content) return messages;
  return messages.slice(0, messages.at(-2)?.role === 'user' ? -2 : -1);
}

const readChat = (key: string) => withoutOpenEnd(cbtStore.get('chats')[key] ?? []);
const writeChat = (key: string, messages: TutorMessage[]) =>
  cbtStore.set('chats', { ...cbtStore.get('chats'), [key]: messages });

const NO_MESSAGES: TutorMessage[] = [];

/** The talk about one question, and whether the tutor is answering: here, or anywhere. */
export function useTutorChat(attemptId: string, questionId: string) {
  const key = chatKey(attemptId, questionId);
  const messages = cbtStore.use('chats')[key] ?? NO_MESSAGES;
  const streaming = useVynDataState(CBT_STREAMING);
  const isAnswering = streaming === key;
  return { messages: isAnswering ? messages : withoutOpenEnd(messages), isAnswering, isBusy: streaming !== '' };
}

export function clearTutorChat(attemptId: string, questionId: string) {
  const { [chatKey(attemptId, questionId)]: _, ...others } = cbtStore.get('chats');
  cbtStore.set('chats', others);
}

/** Settles when the answer is complete. Without a text the tutor goes on from what was said, or solves the question. */
export async function askTutor(examId: string, attemptId: string, questionId: string, text?: string): Promise<void> {
  if (stream) return;
  const key = chatKey(attemptId, questionId);
  const isForOwner = rememberOwner();
  const before = readChat(key);
  const asked: TutorMessage[] = text === undefined ? before : [...before, { role: 'user', content: text.trim() }];
  const write = (content: string) => {
    if (isForOwner()) writeChat(key, [...asked, { role: 'assistant', content }]);
  };
  write('');
  setVynData(CBT_STREAMING, key);
  let writtenAt = 0;
  stream = cbtChatStream(examId, attemptId, questionId, asked, (content) => {
    if (Date.now() - writtenAt <= WRITE_PAUSE_MS) return;
    writtenAt = Date.now();
    write(content);
  });
  try {
    write(await stream.done);
  } catch (error) {
    if (isForOwner()) writeChat(key, before);
    throw error;
  } finally {
    stream = null;
    setVynData(CBT_STREAMING, '');
  }
}

export const stopTutor = () => stream?.abort();
