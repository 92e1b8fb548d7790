/** The one connection to rooms that the app has, and all that hangs on it. */
import { ChainTracker } from '#/lib/collab/chain';
import { createHubConnection } from '#/lib/collab/connection';
import type { CollabEvent, CollabEvents } from '#/lib/collab/protocol';
import type { CollabRoom } from '#/lib/collab/wire';
import { leaveCollabDrawing } from '#/state/drawingStore';
import { createOwnMedia } from '#/state/live/ownMedia';
import { addFloatingReaction } from '#/state/live/reactions';
import { getVoiceController } from '#/state/live/useVoiceRoom';
import { createCollabClient } from './collabClient';
import { collabStore } from './collabStore';
import { createJoinRequests } from './joinRequests';
import { createRoomNotices, tell } from './roomNotices';

/**
 * One tracker for the whole app; the client works on this same object.
 */
export const collabChain = new ChainTracker();

export const roomClient = createCollabClient({
  store: collabStore,
  chain: collabChain,
  createConnection: createHubConnection,
  notify: tell,
  onLeave: leaveCollabDrawing,
  onReaction(emoji) {
    const { localUserId, localDisplayName } = collabStore.getState();
    addFloatingReaction({
      emoji,
      senderId: localUserId ?? 'me',
      senderName: localDisplayName ?? 'You',
      self: true,
    });
  },
  // `notices` and `tellOwnMedia` are made further down, because they need the client. That works
  // as long as no event comes in before this module has run to its end.
  onEvent<Event extends CollabEvent>(event: Event, payload: CollabEvents[Event]) {
    notices[event]?.(payload);
    // Only Kicked leaves the drawing here; Superseded does not, though both share one canvas
    // callback.
    if (event === 'Kicked') leaveCollabDrawing(collabStore.getState().inviteCode ?? '');
    // Runs after a return as well as after a first joining.
    if (event === 'RoomJoined' || event === 'RoomRejoined') tellOwnMedia(payload as CollabRoom);
  },
});

export const joinRequests = createJoinRequests(roomClient, collabStore);
const notices = createRoomNotices(roomClient, collabStore, joinRequests);
/**
 * The voice controller is fetched at each call, not while this module loads.
 */
const tellOwnMedia = createOwnMedia(roomClient, collabStore, () => getVoiceController().repeatActivity());
