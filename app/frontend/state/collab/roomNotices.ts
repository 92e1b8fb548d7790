/** What the user is told of a room's events, and what the device remembers of them. */
import { toast } from '#/components/ui/toast/toast';
import type { ChatText, CollabEvent, CollabEvents } from '#/lib/collab/protocol';
import type { RingState } from '#/lib/collab/wire';
import { firstLetters } from '#/lib/text/firstLetters';
import { getVynData, getVynValue } from '#/native-package';
import { activeDrawing } from '#/state/drawingStore';
import { pushNotification } from '#/state/inbox/notifications';
import { pushStore } from '#/state/inbox/push';
import { collabSettingsStore } from '#/state/live/collabSettings';
import { addFloatingReaction } from '#/state/live/reactions';
import { CHAT_CONVERSATION, CHAT_OPEN } from '#/state/sidebarDock';
import type { CollabClient } from './collabClient';
import { type CollabState, type CollabStore, dmConversationId } from './collabStore';
import type { JoinRequests } from './joinRequests';
import { recordSharedRoom } from './sharedRooms';

const PREVIEW_LENGTH = 50;
const CAMERA_TOAST_MS = 30_000;
/**
 * The fixed id ties the toast that CameraRequested shows to the subscription that dismisses it.
 */
const CAMERA_QUESTION = 'camera-question';
const RING_TOAST_MS = 30_000;
const SHORTEST_RING_TOAST_MS = 5000;

export const tell = (title: string, body?: string) => pushNotification({ kind: 'collab', title, body });

/**
 * A text of 50 characters passes unchanged; one of 51 becomes its first 50 and an ellipsis.
 */
const cut = (text = '') => (text.length > PREVIEW_LENGTH ? `${firstLetters(text, PREVIEW_LENGTH)}…` : text);

/** How a call to the class has begun. */
export function describeRing(ring: RingState): { title: string; description: string } {
  const { targets, devices, skippedRinging, skippedJoined, present } = ring;
  // Targets decide which form is used. With targets 2 and devices 0 people are being rung, yet the
  // description says that no phone is registered; the skipped counts matter only when there is
  // nobody new.
  if (targets > 0) {
    return {
      title: `Ringing ${targets} ${targets === 1 ? 'person' : 'people'}`,
      description: devices
        ? `${devices} phone${devices === 1 ? '' : 's'} ringing now`
        : 'No phones registered — connected apps were told',
    };
  }
  // A count of 0 yields 0 instead of a text, and the filter removes it. With skippedJoined 2 and
  // present 3 the result is '2 already joined · 3 in the room'; with zeros alone the list is empty
  // and the fallback below speaks.
  const skipped = [
    skippedRinging && `${skippedRinging} still ringing`,
    skippedJoined && `${skippedJoined} already joined`,
    present && `${present} in the room`,
  ].filter(Boolean);
  return { title: 'Ringing 0 new people', description: skipped.join(' · ') || 'Nobody eligible right now' };
}

/** Milliseconds until a call ends, as long as that can be told. */
export function ringToastMs(endsAt: string | undefined, now: number): number {
  // A missing or unreadable end makes Date.parse give NaN, which stays NaN after the subtraction
  // and is caught by the check for a finite number.
  const left = Date.parse(endsAt ?? '') - now;
  return Number.isFinite(left) ? Math.max(left, SHORTEST_RING_TOAST_MS) : RING_TOAST_MS;
}

type Notices = { [Event in CollabEvent]?: (payload: CollabEvents[Event]) => void };

export function createRoomNotices(client: CollabClient, store: CollabStore, joins: JoinRequests): Notices {
  /** A message that stands before the user's eyes needs no notice. */
  const tellMessage = ({ senderId, senderName, text }: ChatText, isShown: boolean, note = '') => {
    // The user's own messages come back as events too and are passed over. The note follows the
    // name directly, so it has to bring its own separator.
    if (senderId !== store.getState().localUserId && !isShown) tell(senderName + note, cut(text));
  };
  const isChatOpen = () => getVynValue(CHAT_OPEN) >= 1;

  // The room panel answers it too, the host may take it back, and it ends with the room.
  const isAsked = ({ cameraPendingIds, localUserId }: CollabState) =>
    localUserId !== null && cameraPendingIds.includes(localUserId);
  // Comparing the state before and after finds the moment at which the question stops being open.
  // Merely checking the present state would dismiss again on each later change of the store.
  store.subscribe((room, before) => {
    if (isAsked(before) && !isAsked(room)) toast.dismiss(CAMERA_QUESTION);
  });

  return {
    RoomCreated(room) {
      // The name falls back in order: a real name from the room, the name of the drawing that is
      // open, then 'Untitled'. A room called 'Untitled' while 'Cells' is open is announced as
      // "Cells".
      const { drawingName, inviteCode } = room;
      recordSharedRoom(room);
      // A new room does not know the drawing's name yet.
      const name = drawingName && drawingName !== 'Untitled' ? drawingName : activeDrawing()?.name || 'Untitled';
      tell('Room created', `Sharing "${name}" — invite code ${inviteCode}`);
    },
    RoomJoined(room) {
      recordSharedRoom(room);
      tell('Joined room', `You joined "${room.drawingName}"`);
      // The room is handed to the join requests so that a ring answered by this joining can be
      // settled there.
      joins.settleRing(room);
    },
    RoomRejoinFailed: () => tell('Room ended', 'The room is no longer available.'),
    Superseded: () => tell('Session moved', 'You joined this room from another device.'),
    Kicked: () => tell('Removed from the room', 'The host removed you from the session.'),
    DrawingNameChanged({ drawingName, drawingId }) {
      // The event carries no room, so its id and code come from the store. Outside a room there is
      // nothing to record.
      const { roomId, inviteCode } = store.getState();
      if (!roomId) return;
      // An empty code or an undefined drawing id does not erase what the list knows:
      // recordSharedRoom then keeps the values of the former entry.
      recordSharedRoom({ roomId, inviteCode: inviteCode ?? '', drawingName, drawingId: drawingId || undefined });
    },

    ParticipantJoined: ({ displayName }) => tell(`${displayName} joined`, 'Now in the session.'),
    ParticipantLeft(userId) {
      // The event brings only an id, so the name must come from the store. This has to run before
      // the participant is removed there, or nobody is found and the leaving goes untold.
      const person = store.getState().participants.find((participant) => participant.userId === userId);
      if (person) tell(`${person.displayName} left`, 'Left the session.');
    },
    HandRaised({ userId, isRaised, displayName }) {
      // Lowering a hand and raising one's own are silent.
      if (userId && isRaised && userId !== store.getState().localUserId) {
        tell(`${displayName || 'Someone'} raised a hand`);
      }
    },
    FollowerChanged({ followerName, following }) {
      const name = followerName || 'Someone';
      if (following) tell(`${name} is following you`, 'They see exactly your view of the canvas.');
      else tell(`${name} stopped following`);
    },

    MessageReceived: (message) => tellMessage(message, isChatOpen()),
    PrivateMessageReceived(message) {
      const { senderId, recipientId } = message;
      if (!senderId || !recipientId) return;
      // The open conversation must be the very one between these two people. An open chat that
      // shows 'general' or somebody else's conversation does not count as having been seen.
      const isShown = isChatOpen() && getVynData(CHAT_CONVERSATION) === dmConversationId(senderId, recipientId);
      tellMessage(message, isShown, ' · private');
    },
    ReactionReceived({ emoji, senderId, senderName }) {
      // One's own reaction is left out here, and the setting can turn off those of others.
      if (!emoji || senderId === store.getState().localUserId || !collabSettingsStore.get('showReactions')) return;
      addFloatingReaction({ emoji, senderId, senderName: senderName || 'Someone' });
    },

    Muted: () => tell('Muted by the host'),
    CameraToggled(isOn) {
      // This tells only of the camera being turned off; the room store takes over both values.
      if (!isOn) tell('Camera turned off by the host');
    },
    CameraRequested({ hostName }) {
      toast(`${hostName || 'The host'} asks you to turn on your camera`, {
        id: CAMERA_QUESTION,
        description: 'A small 240p video of you, shared with the class until you or the host turns it off.',
        duration: CAMERA_TOAST_MS,
        action: { label: 'Allow', onClick: () => void client.acceptCamera() },
        cancel: { label: 'Not now', onClick: () => void client.declineCamera() },
      });
    },
    CameraDeclined: ({ displayName }) => tell(`${displayName || 'They'} declined the camera`),

    RingIncoming(ring) {
      const { ringId, roomCode, callTitle, title, hostName, callBody, endsAt } = ring;
      // A phone that gets push messages rings by itself.
      if (!roomCode || pushStore.get('token')) return;
      // Codes are compared without regard to case, so a ring for 'abc' is ignored inside room
      // 'ABC'. Outside a room the code is missing, equals nothing, and the ring is shown.
      if (store.getState().inviteCode?.toUpperCase() === roomCode.toUpperCase()) return;
      // The toast lasts as long as the call, within the bounds of ringToastMs. Joining goes
      // through the join requests, while declining reports back to the server as 'cancelled'.
      toast(callTitle || title || `${hostName || 'Your teacher'} is calling`, {
        description: callBody || 'Your class is starting now. Tap to join the live classroom.',
        duration: ringToastMs(endsAt, Date.now()),
        action: { label: 'Join class', onClick: () => joins.answerRing({ ringId, roomCode }) },
        cancel: { label: 'Not now', onClick: () => void client.ringFeedback(ringId, 'cancelled') },
      });
    },
    RingStarted(ring) {
      // The event may come without a ring, and then there is nothing to describe.
      if (!ring) return;
      const { title, description } = describeRing(ring);
      toast(title, { description });
    },

    Error: (text) => tell('Collaboration error', text),
  };
}
