/*
 * Ties the signed-in user, incoming links and calls, and the canvas engine to the one shared room
 * client. Links and answered rings go to the join requests as they come and wait there until there
 * is a user and the engine is ready; only then is a room entered. Screens get the client through
 * the context, whose value is renewed when the hub changes.
 */
import { createContext, type ReactNode, useContext, useEffect, useMemo, useSyncExternalStore } from 'react';
import { addDeepLinkListener, getInitialDeepLink } from '#/lib/device/deepLinks';
import { useVynValueState, vynNotification } from '#/native-package';
import { useVoiceRoom } from '#/state/live/useVoiceRoom';
import { useAuth } from '#/state/session/AuthContext';
import { connectForDrawing } from './canvas/returning';
import type { CollabClient } from './collabClient';
import { COLLAB_ENGINE_READY_SLOT, collabStore } from './collabStore';
import { JOIN_REQUESTS_SLOT } from './joinRequests';
import { joinRequests, roomClient } from './roomClient';

export const CollabContext = createContext<CollabClient | null>(null);

/**
 * Throws outside the provider, where the context still holds its null.
 */
export function useCollab(): CollabClient {
  const client = useContext(CollabContext);
  if (!client) throw new Error('useCollab must be used inside <CollabProvider>');
  return client;
}

/** Gives screens their way into rooms, and goes into one where a link, a call or the last drawing leads there. */
export function CollabProvider({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  const userId = user?.id ?? '';
  // While nobody is signed in, the user counts as a guest.
  const isGuest = user?.isAnonymous ?? true;

  useEffect(() => {
    if (!user) return;
    collabStore.getState().setLocalUser(user.id, user.name, user.image);
  }, [user]);
  // Hangs on the id alone, so that a new name or picture does not sign the room client out. The
  // cleanup runs when the id changes or the provider goes.
  useEffect(() => {
    if (!userId) return;
    return () => {
      roomClient.signOut();
      collabStore.getState().clearLocalUser();
    };
  }, [userId]);

  useEffect(() => (userId && !isGuest ? connectForDrawing(roomClient) : undefined), [userId, isGuest]);
  useEffect(hearRequests, []);
  useVoiceRoom(roomClient);

  const isEngineReady = useVynValueState(COLLAB_ENGINE_READY_SLOT) === 1;
  const requests = useVynValueState(JOIN_REQUESTS_SLOT);
  // Runs again when any of these changes, so a request that came too early is taken up by the last
  // condition to be met.
  useEffect(() => {
    if (requests > 0 && userId && isEngineReady) void joinRequests.joinPending({ isGuest });
  }, [requests, userId, isGuest, isEngineReady]);

  const hub = useSyncExternalStore(roomClient.onHubChanged, () => roomClient.hub);
  // A new value for each hub, so that whoever sends through it notices.
  const value = useMemo(() => ({ ...roomClient, hub }), [hub]);
  return <CollabContext value={value}>{children}</CollabContext>;
}

/** Links and answered calls that came before or come while the app runs. */
function hearRequests() {
  void getInitialDeepLink().then(joinRequests.openLink);
  void vynNotification.consumePendingRing().then((ring) => ring && joinRequests.answerRing(ring));
  const links = addDeepLinkListener(joinRequests.openLink);
  const stopActions = vynNotification.onAction(({ action, data }) => {
    if (action === 'answer') joinRequests.answerRing(data);
  });
  return () => {
    links.remove();
    stopActions();
  };
}
