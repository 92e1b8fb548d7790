/** A screen of somebody in a room, for tests. */
import type { ReactNode } from 'react';
import { render } from 'vitest-browser-react';
import { PortalHost } from '#/components/ui/Portal';
import { EngineProvider, useEngine, type VynEngine } from '#/native-package';
import { CollabContext } from '#/state/collab/CollabProvider';
import type { CollabClient } from '#/state/collab/collabClient';
import { collabStore, type RoomParticipant } from '#/state/collab/collabStore';
import { AuthProvider } from '#/state/session/AuthContext';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { person } from './testPerson';

/** This device's user is "me", in a room of `hostId` with everybody named. */
export function enterRoom(hostId: string, ...others: RoomParticipant[]) {
  // The store is shared by the tests of a file, so the room of an earlier test is left before the
  // new one is set.
  collabStore.getState().leaveRoom();
  collabStore.setState({ status: 'connected', lastError: null, localUserId: 'me' });
  // The host follows from `hostId` alone and overrides what a person was made with. With "ann" as
  // host, "me" is a guest; with "me" as host, nobody else is one, whatever the caller passed.
  const participants = [person('me'), ...others].map((one) => ({ ...one, isHost: one.userId === hostId }));
  collabStore.getState().setRoom({ roomId: 'r', inviteCode: 'CODE', hostId, drawingName: '', participants });
}

/**
 * Hands the engine over while rendering and stands before the screen in the tree, so the screen
 * already finds it on its first render. It has to be inside EngineProvider. The cast hides that
 * the engine may be partial: a test must supply each method its screen calls.
 */
function Engine({ engine }: { engine: Partial<VynEngine> | null }) {
  useEngine().setEngine(engine as VynEngine | null);
  return null;
}

/** `client`: what they can do there. */
export const showInRoom = (
  screen: ReactNode,
  client: Partial<CollabClient> = {},
  engine: Partial<VynEngine> | null = null,
) =>
  render(
    <StyleProvider config={appStyleConfig}>
      <AuthProvider>
        <EngineProvider>
          <Engine engine={engine} />
          <CollabContext value={client as CollabClient}>
            <PortalHost>{screen}</PortalHost>
          </CollabContext>
        </EngineProvider>
      </AuthProvider>
    </StyleProvider>,
  );
