import { getAccessToken, parseJson, refreshTokenNow } from './session/accessToken';
import { API_BASE_URL } from './startup/buildSettings';
import { withTimeLimit } from './time/timeLimit';

export { getAccessToken, refreshTokenNow } from './session/accessToken';
export { API_BASE_URL } from './startup/buildSettings';

export interface ApiOptions extends RequestInit {
  /** Without the session's token. */
  unauthenticated?: boolean;
  /** A refused token is final. */
  __retried?: boolean;
}

export interface ApiEnvelope {
  success: boolean;
  /** Fit to show. */
  message?: string;
  data?: unknown;
}

export class ApiError extends Error {
  override name = 'ApiError';
  constructor(
    message: string,
    readonly status: number,
    /** The reply, or null when it was no JSON. */
    readonly body: ApiEnvelope | null,
  ) {
    super(message);
  }
}

/** Why a request failed, in words to show: the server's own, if it gave any. */
export function reasonOf(failure: unknown): string {
  // The connection broke, and the phone's own words for it help nobody.
  if (failure instanceof TypeError) return "can't reach the server";
  const { body, message } = (failure ?? {}) as Partial<ApiError>;
  return body?.message || message || 'request failed';
}

const originOf = (address: string) => address.match(/^https?:\/\/[^/\\?#]+/i)?.[0].toLowerCase();

const LEAST_OFFSET_MS = 5000;
let serverAhead = 0;

/** A time of this phone's clock, which may be set wrong, as the server's has it. */
export const byServerClock = (time: number) => time + serverAhead;

function compareClocks(reply: Response) {
  const ahead = Date.parse(reply.headers.get('Date') ?? '') - Date.now();
  if (Number.isFinite(ahead)) serverAhead = Math.abs(ahead) < LEAST_OFFSET_MS ? 0 : ahead;
}

/** Sends a request to the app server and gives its reply, whatever the status; only a missing reply fails. */
export async function apiFetch(path: string, options: ApiOptions = {}): Promise<Response> {
  const { unauthenticated, __retried, ...init } = options;
  const address = /^https?:/i.test(path) ? path : API_BASE_URL + path;
  // A full address may come from a peer or a letter: only our own server may see the token.
  const signed = !unauthenticated && originOf(address) !== undefined && originOf(address) === originOf(API_BASE_URL);

  const send = (token: string | null) => {
    const headers = new Headers(init.headers);
    if (typeof init.body === 'string' && !headers.has('Content-Type')) headers.set('Content-Type', 'application/json');
    if (token) headers.set('Authorization', `Bearer ${token}`);
    return fetch(address, { ...init, headers });
  };

  const reply = await send(signed ? await getAccessToken() : null);
  if (signed) compareClocks(reply);
  if (reply.status !== 401 || !signed || __retried) return reply;
  const token = await refreshTokenNow();
  return token ? send(token) : reply;
}

const ANSWER_LIMIT_MS = 20_000;
const WORK_LIMIT_MS = 120_000;
/** What a slow line sends in a millisecond, in characters. */
const SLOW_LINE = 8;

interface TimedOptions extends ApiOptions {
  /** The server does long work before it answers. */
  isLongWork?: boolean;
}

/** A reply and its JSON, null for anything else. Without an answer it fails, in a time that is enough for a slow line. */
export function apiReply<T>(path: string, { isLongWork, signal, ...options }: TimedOptions = {}) {
  const toSend = typeof options.body === 'string' ? options.body.length : 0;
  return withTimeLimit(
    (isLongWork ? WORK_LIMIT_MS : ANSWER_LIMIT_MS) + toSend / SLOW_LINE,
    async (signal) => {
      const reply = await apiFetch(path, { ...options, signal });
      return { reply, body: parseJson(await reply.text()) as T | null };
    },
    signal,
  );
}

/** The `data` of the server's reply; a refusal becomes an `ApiError`. */
export async function apiJson<T = unknown>(path: string, options?: TimedOptions): Promise<T> {
  const { reply, body } = await apiReply<ApiEnvelope>(path, options);
  if (!reply.ok) {
    throw new ApiError(`API ${reply.status} ${body?.message ?? reply.statusText}`, reply.status, body);
  }
  if (body?.success === false) throw new ApiError(body.message || 'Request failed', reply.status, body);
  return body?.data as T;
}

/** An id as one part of a path. It may come from a push message or a peer, and must not lead to another endpoint. */
export function pathPart(id: string): string {
  if (/^\.*$/.test(id)) throw new Error('Not an id');
  return encodeURIComponent(id);
}
