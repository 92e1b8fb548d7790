/** The tutor's answer comes as plain text that grows while it is written. */
import { API_BASE_URL, getAccessToken, pathPart, refreshTokenNow } from '#/lib/api';
import { parseJson } from '#/lib/session/accessToken';
import type { TutorMessage } from './records';

/**
 * Longest wait without new text, not for the whole answer: the timer starts again whenever the
 * text grows.
 */
const SILENCE_MS = 60_000;

export interface TutorStream {
  /** The whole answer. */
  done: Promise<string>;
  abort(): void;
}

interface Facts {
  status: number;
  body?: { message: string };
  /** The user wanted no answer any more. */
  aborted?: true;
  timeout?: true;
}

/**
 * The facts lie on the error itself, so a caller can tell a cancellation, a timeout and a refusal
 * apart without reading the message.
 */
const failure = (message: string, facts: Facts) => Object.assign(new Error(message), facts);
const cancelled = () => failure('Cancelled', { status: 0, aborted: true });
const refusal = (status: number, message: string) => failure(`API ${status} ${message}`, { status, body: { message } });

/** `onText` gets all of the text so far, each time that there is more. */
export function cbtChatStream(
  examId: string,
  attemptId: string,
  questionId: string,
  messages: readonly TutorMessage[],
  onText: (text: string) => void,
): TutorStream {
  // Shared by both attempts, since `abort` may come while a token is being fetched and no request
  // exists yet.
  let isAborted = false;
  let request: XMLHttpRequest | undefined;

  // Resolves for every HTTP status, and rejects on a network error, silence or cancellation; `run`
  // judges the status.
  const send = (address: string, token: string | null) =>
    new Promise<{ status: number; text: string }>((resolve, reject) => {
      if (isAborted) return reject(cancelled());
      const xhr = new XMLHttpRequest();
      request = xhr;
      let seen = 0;
      let timer: ReturnType<typeof setTimeout>;
      const armTimer = () => {
        clearTimeout(timer);
        timer = setTimeout(() => {
          const message = 'The tutor stopped answering — check your connection and try again.';
          // Must come before `xhr.abort()`, whose abort event rejects as cancelled: the first
          // rejection counts, and the caller would otherwise not learn of the timeout.
          reject(failure(message, { status: 0, timeout: true }));
          xhr.abort();
        }, SILENCE_MS);
      };
      // Two events lead here for the same data, and `seen` keeps the text from being reported
      // twice.
      const look = () => {
        const text = xhr.responseText ?? '';
        if (text.length <= seen) return;
        seen = text.length;
        armTimer();
        // The body of a refusal is no answer and must not appear as one.
        if (xhr.status === 200) onText(text);
      };
      const end = (settle: () => void) => () => {
        clearTimeout(timer);
        settle();
      };
      xhr.onprogress = look;
      xhr.onreadystatechange = () => {
        if (xhr.readyState === XMLHttpRequest.LOADING) look();
      };
      xhr.onload = end(() => resolve({ status: xhr.status, text: xhr.responseText ?? '' }));
      xhr.onerror = end(() => reject(failure('Network error', { status: 0 })));
      xhr.onabort = end(() => reject(cancelled()));
      xhr.open('POST', address);
      xhr.setRequestHeader('Content-Type', 'application/json');
      xhr.setRequestHeader('Accept', 'text/plain');
      if (token) xhr.setRequestHeader('Authorization', `Bearer ${token}`);
      // Armed before sending, so that a server which never starts to answer is noticed too.
      armTimer();
      xhr.send(JSON.stringify({ questionId, messages }));
    });

  async function run(): Promise<string> {
    const address = `${API_BASE_URL}/examinations/${pathPart(examId)}/attempts/${pathPart(attemptId)}/chat`;
    let reply = await send(address, await getAccessToken());
    // One retry with a fresh token; a second 401 ends as an ordinary refusal below.
    if (reply.status === 401) {
      const token = await refreshTokenNow();
      // Checked before the token, or a cancellation during the refresh could be reported as a
      // missing sign-in.
      if (isAborted) throw cancelled();
      if (!token) throw refusal(401, 'Please sign in again.');
      reply = await send(address, token);
    }
    const { status, text } = reply;
    if (status !== 200) throw refusal(status, (parseJson(text) as { message?: string } | null)?.message || text);
    // Hands over the complete text even if no progress event brought the last part, so `onText`
    // may get the same text twice at the end.
    onText(text);
    return text;
  }

  return {
    done: run(),
    // The flag stops a request that hasn't begun, and the call ends one that is under way; `done`
    // then rejects as cancelled.
    abort() {
      isAborted = true;
      request?.abort();
    },
  };
}
