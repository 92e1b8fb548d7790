import { AppState } from 'react-native';
import { clearSession, loadSession, type Session, saveTokens, updateSessionToken } from '../secureStore';
import { API_BASE_URL } from '../startup/buildSettings';
import { withTimeLimit } from '../time/timeLimit';
import { getJwtExpMs } from './jwt';

/** A token this close to its end is refreshed before it is sent. */
export const EXPIRY_MARGIN = 30_000;
const PROACTIVE_LEAD = 300_000;
const LEAST_REFRESH_PAUSE = 60_000;
const RETRY_DELAYS = [15_000, 30_000, 60_000, 120_000, 300_000];
const BARE_FAILURES_TO_SIGN_OUT = 5;
/** The start of the app waits for a refresh: a silent server must not keep the screen empty. */
const REFRESH_TIME_LIMIT = 8000;
/** Timers that run longer than this fire at once. */
const LONGEST_TIMER = 2 ** 31 - 1;

export interface RefreshedTokens {
  sessionToken: string;
  refreshToken: string;
  /** As the server sent it. */
  expiration?: unknown;
}

let inFlight: Promise<string | null> | null = null;
let refreshedAt = 0;
let bareFailures = 0;
let retryStep = 0;
let timer: ReturnType<typeof setTimeout> | undefined;
const signedOutListeners = new Set<() => void>();
const refreshedListeners = new Set<(tokens: RefreshedTokens) => void>();

function subscribe<T>(listeners: Set<T>, listener: T) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

function tell<T extends unknown[]>(listeners: Set<(...event: T) => void>, ...event: T) {
  for (const listener of [...listeners]) {
    try {
      listener(...event);
    } catch {
      // One failing listener must not keep the news from the others.
    }
  }
}

/** Called when the server has ended the session for good. */
export const onSignedOutByApi = (listener: () => void) => subscribe(signedOutListeners, listener);
export const onTokensRefreshed = (listener: (tokens: RefreshedTokens) => void) =>
  subscribe(refreshedListeners, listener);

/** Time until another refresh can make sense; a clock that was set back does not stretch it. */
const refreshPause = () => LEAST_REFRESH_PAUSE - Math.abs(Date.now() - refreshedAt);

/** The token to send, or null when nobody is signed in. */
export async function getAccessToken(): Promise<string | null> {
  const session = await loadSession();
  if (!session) return null;
  const expiry = getJwtExpMs(session.sessionToken);
  if (expiry === null || Date.now() < expiry - EXPIRY_MARGIN) return session.sessionToken;
  // A brand-new token that looks expired: this device's clock is wrong, and another refresh would not help.
  if (refreshPause() > 0) return session.sessionToken;
  return (await refreshTokenNow()) ?? (await loadSession())?.sessionToken ?? null;
}

/** A new token, or null when the refresh failed. Whoever asks while one runs gets that one's result. */
export function refreshTokenNow(): Promise<string | null> {
  inFlight ??= refreshOnce().finally(() => {
    inFlight = null;
  });
  return inFlight;
}

async function refreshOnce(): Promise<string | null> {
  try {
    const session = await loadSession();
    if (!session) return null;
    const { ok, body } = await requestTokens(session);
    const hasEnvelope = typeof body?.success === 'boolean';
    if (!ok && !hasEnvelope) {
      bareFailures += 1;
      if (bareFailures >= BARE_FAILURES_TO_SIGN_OUT) await signOutForGood(session);
      else scheduleRetry();
      return null;
    }
    const sessionToken = body?.success === true && body.data?.accessToken;
    if (!ok || !sessionToken) {
      await signOutForGood(session);
      return null;
    }
    return await keepTokens(session, { ...body.data, sessionToken });
  } catch {
    // No network, no answer in time, or storage trouble: the session may still be good.
    scheduleRetry();
    return null;
  }
}

interface RefreshReply {
  success?: boolean;
  data?: { accessToken?: string; refreshToken?: string; expiration?: unknown };
}

const requestTokens = ({ sessionToken, refreshToken }: Session) =>
  withTimeLimit(REFRESH_TIME_LIMIT, async (signal) => {
    const reply = await fetch(`${API_BASE_URL}/auth/refresh`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ accessToken: sessionToken, refreshToken }),
      signal,
    });
    return { ok: reply.ok, body: parseJson(await reply.text()) as RefreshReply | null };
  });

/** The value of a JSON text, null for any other. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

async function keepTokens(
  session: Session,
  {
    sessionToken,
    refreshToken = session.refreshToken,
    expiration,
  }: Partial<RefreshedTokens> & { sessionToken: string },
) {
  bareFailures = 0;
  retryStep = 0;
  const kept =
    refreshToken === session.refreshToken
      ? await updateSessionToken(sessionToken, session)
      : await saveTokens({ sessionToken, refreshToken, user: session.user }, session);
  // Meanwhile somebody signed out or in: these tokens belong to a session that is no more.
  if (!kept) return null;
  refreshedAt = Date.now();
  tell(refreshedListeners, { sessionToken, refreshToken, expiration });
  void scheduleProactiveRefresh(sessionToken);
  return sessionToken;
}

async function signOutForGood(session: Session) {
  if (!(await clearSession(session))) return;
  cancelProactiveRefresh();
  bareFailures = 0;
  retryStep = 0;
  tell(signedOutListeners);
}

function arm(delay: number) {
  cancelProactiveRefresh();
  timer = setTimeout(refreshTokenNow, Math.min(delay, LONGEST_TIMER));
}

function scheduleRetry() {
  arm(RETRY_DELAYS[retryStep]!);
  retryStep = Math.min(retryStep + 1, RETRY_DELAYS.length - 1);
}

/** Refreshes the given or the stored token in good time before it expires. */
export async function scheduleProactiveRefresh(token?: string): Promise<void> {
  cancelProactiveRefresh();
  const expiry = getJwtExpMs(token ?? (await loadSession())?.sessionToken ?? '');
  if (!expiry) return;
  const delay = expiry - Date.now() - PROACTIVE_LEAD;
  if (delay > 0) arm(delay);
  else if (refreshPause() > 0) arm(refreshPause());
  else void refreshTokenNow();
}

/** Also ends a waiting retry: both share one timer. */
export function cancelProactiveRefresh() {
  clearTimeout(timer);
  timer = undefined;
}

/** Looks after the token whenever the app returns to the foreground, where timers may have slept. */
export function installAuthResume(): () => void {
  let previous = AppState.currentState;
  const subscription = AppState.addEventListener('change', (state) => {
    const returned = state === 'active' && previous !== 'active';
    previous = state;
    if (!returned) return;
    retryStep = 0;
    void scheduleProactiveRefresh();
  });
  return () => subscription.remove();
}
