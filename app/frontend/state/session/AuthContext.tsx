/*
 * Holds the current user for the React tree and moves it between nobody, guest and account. At
 * mount it restores the stored session, renewing a token that is close to its end, and listens for
 * token refreshes and for sign-outs decided by the server. A change of account then flows through
 * two effects: the first tells the owned stores whose data they hold, the second starts or ends
 * push. Sign-outs empty those stores themselves, because the effects pass nobody over.
 */
import { createContext, type ReactNode, useCallback, useContext, useEffect, useLayoutEffect, useMemo } from 'react';
import { apiFetch } from '#/lib/api';
import { refreshRemoteConfig } from '#/lib/config';
import { type AuthUser, clearSession, loadSession, type Session, saveTokens } from '#/lib/secureStore';
import {
  cancelProactiveRefresh,
  EXPIRY_MARGIN,
  installAuthResume,
  onSignedOutByApi,
  onTokensRefreshed,
  parseJson,
  refreshTokenNow,
  scheduleProactiveRefresh,
} from '#/lib/session/accessToken';
import { configureGoogleSignin, signInWithGoogleAppAuth } from '#/lib/session/googleSignIn';
import { getJwtExpMs } from '#/lib/session/jwt';
import { withTimeLimit } from '#/lib/time/timeLimit';
import { useVynBoolState, useVynJsonState } from '#/native-package';
import { endLetters, startPush, stopPush } from '#/state/inbox/push';
import { leaveNothing, setOwner } from './ownedStore';

export interface AuthContextValue {
  user: AuthUser | null;
  /** True until the stored sign-in has been looked at. */
  isHydrating: boolean;
  isBusy: boolean;
  /** Why the last sign-in failed. */
  error: string | null;
  signIn(): Promise<void>;
  signInAnonymously(): void;
  signOut(): Promise<void>;
}

const AuthContext = createContext<AuthContextValue | null>(null);

const SIGN_IN_TIME_LIMIT = 30_000;
const SIGN_OUT_TIME_LIMIT = 8000;

/** Who uses the app: restores the sign-in at start, and keeps it in step with what the server says. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const [user, setUser] = useVynJsonState<AuthUser | null>('state:Auth:user', null);
  const [isHydrating, setIsHydrating] = useVynBoolState('state:Auth:isHydrating', true);
  const [isBusy, setIsBusy] = useVynBoolState('state:Auth:isBusy', false);
  const [error, setError] = useVynJsonState<string | null>('state:Auth:error', null);

  useEffect(() => {
    let isMounted = true;
    // Registered before restoreUser runs, because its refresh may already renew the tokens or end
    // the session.
    const removers = [
      onSignedOutByApi(() => {
        cancelProactiveRefresh();
        leaveNothing();
        // A guest has no session that could end.
        setUser((current) => (current?.isAnonymous ? current : null));
      }),
      // After a start without network this brings the user back.
      onTokensRefreshed(async () => {
        const session = await loadSession();
        if (session && isMounted) setUser(session.user);
      }),
      installAuthResume(),
    ];
    configureGoogleSignin();
    void refreshRemoteConfig();
    restoreUser()
      // Unreadable storage is a start without a session.
      .catch(() => null)
      .then((restored) => {
        if (!isMounted) return;
        // The user goes in first, so that nobody can see hydration finished while a restored user
        // is still missing.
        setUser(restored);
        setIsHydrating(false);
      });
    return () => {
      isMounted = false;
      for (const remove of removers) remove();
    };
  }, [setUser, setIsHydrating]);

  const accountId = user && !user.isAnonymous ? user.id : '';
  const isSomebody = user !== null;
  // Before the screens of this person start to load.
  useLayoutEffect(() => {
    // With no user this does nothing: at start the owner stays unknown until the restore ends, and
    // after a sign-out setOwner('') would turn the state left by leaveNothing into that of a
    // guest.
    if (isSomebody) setOwner(accountId);
  }, [isSomebody, accountId]);
  useEffect(() => {
    // Before the restore ends an empty id may only mean not known yet, and endLetters would run
    // for an account about to return.
    if (isHydrating) return;
    if (accountId) void startPush(accountId);
    else endLetters();
  }, [isHydrating, accountId]);

  const signIn = useCallback(async () => {
    setIsBusy(true);
    setError(null);
    try {
      const session = await exchangeIdToken(await signInWithGoogleAppAuth());
      // Saved before the user is set: if saving fails, the error is shown and the user stays as
      // before.
      await saveTokens(session);
      setUser(session.user);
      void scheduleProactiveRefresh(session.sessionToken);
    } catch (failure) {
      if (!isCancel(failure)) setError((failure as Error)?.message || String(failure));
    } finally {
      setIsBusy(false);
    }
  }, [setIsBusy, setError, setUser]);

  const signInAnonymously = useCallback(() => {
    setError(null);
    setUser(newGuest());
  }, [setError, setUser]);

  const signOut = useCallback(async () => {
    setIsBusy(true);
    try {
      // Comes first, so that no planned refresh falls due during the goodbye, which may take up to
      // 8 seconds.
      cancelProactiveRefresh();
      await sayGoodbye();
      await clearSession();
    } finally {
      // Runs even if clearSession fails: the caller still gets that failure, but the stores and
      // the user are emptied.
      leaveNothing();
      setUser(null);
      setIsBusy(false);
    }
  }, [setIsBusy, setUser]);

  const value = useMemo(
    () => ({ user, isHydrating, isBusy, error, signIn, signInAnonymously, signOut }),
    [user, isHydrating, isBusy, error, signIn, signInAnonymously, signOut],
  );
  return <AuthContext.Provider value={value}>{children}</AuthContext.Provider>;
}

export function useAuth(): AuthContextValue {
  const value = useContext(AuthContext);
  if (!value) throw new Error('useAuth must be used inside <AuthProvider>');
  return value;
}

async function restoreUser(): Promise<AuthUser | null> {
  const session = await loadSession();
  if (!session) return null;
  const expiry = getJwtExpMs(session.sessionToken);
  // An expiry that can't be read leads to a refresh. If the margin were 60 seconds, a token ending
  // at 12:00 would be used as it is only before 11:59.
  if (expiry !== null && Date.now() < expiry - EXPIRY_MARGIN) {
    void scheduleProactiveRefresh(session.sessionToken);
    return session.user;
  }
  // Without a refresh the start has no user, but the session is not cleared here, so a later
  // refresh can still bring them back.
  if (!(await refreshTokenNow())) return null;
  return (await loadSession())?.user ?? session.user;
}

interface SignInReply {
  success?: boolean;
  message?: string;
  data?: Partial<Session>;
}

async function exchangeIdToken(idToken: string): Promise<Session> {
  const { reply, body } = await withTimeLimit(SIGN_IN_TIME_LIMIT, async (signal) => {
    const reply = await apiFetch('/auth/signin/google', {
      method: 'POST',
      body: JSON.stringify({ idToken }),
      unauthenticated: true,
      signal,
    });
    return { reply, body: parseJson(await reply.text()) as SignInReply | null };
  }).catch((failure) => {
    // fetch reports a broken connection as a TypeError; other failures, such as running out of
    // time, keep their own message.
    if (!(failure instanceof TypeError)) throw failure;
    // The connection broke, and the phone's own words for it help nobody.
    throw new Error("Can't reach the server. Check your connection and try again.");
  });
  if (!body) throw new Error(`The server has a problem (HTTP ${reply.status}). Try again in a few minutes.`);
  const session = body.data;
  // These checks are what makes the cast to Session below hold. A reply of 200 with success true
  // but no refreshToken is rejected too.
  if (!reply.ok || body.success !== true || !session?.sessionToken || !session.refreshToken || !session.user?.id) {
    throw new Error(`Sign-in rejected by server: ${body.message || `HTTP ${reply.status}`}`);
  }
  return session as Session;
}

function isCancel(failure: unknown): boolean {
  const { code, message } = (failure ?? {}) as { code?: string; message?: string };
  return code === 'sign_in_cancelled' || code === 'authorization_cancelled' || /cancell?ed/i.test(message ?? '');
}

/** Tells the server, if it listens. The user is signed out of this device either way. */
async function sayGoodbye() {
  try {
    await withTimeLimit(SIGN_OUT_TIME_LIMIT, async (signal) => {
      await stopPush(signal);
      await apiFetch('/auth/signout', { method: 'POST', signal });
    });
  } catch {
    // No network, or a server that hangs.
  }
}

function newGuest(): AuthUser {
  // Padding covers short fractions: 0.5 is "0.i" in base 36, which gives "i" and then "i0000000".
  const digits = Math.random().toString(36).slice(2, 10).padEnd(8, '0');
  return { id: `guest-${digits}`, name: 'Guest', email: '', image: null, provider: null, isAnonymous: true };
}
