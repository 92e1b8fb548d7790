/** The voice and video of the room that this device is in: hands the room's state to the media, and the media's to the room. */
import { useEffect, useRef } from 'react';
import { toast } from '#/components/ui/toast/toast';
import { useClassVideoPolicy } from '#/lib/config';
import { hapticAllowed, hapticTick } from '#/lib/device/haptics';
import { voiceSupported } from '#/lib/voice/callAudio';
import { describeDeviceFailure } from '#/lib/voice/deviceFailure';
import { keepVoice } from '#/lib/voice/keepVoice';
import { fetchVoiceToken } from '#/lib/voice/token';
import { VoiceRoomController } from '#/lib/voice/VoiceRoomController';
import { setVynValue } from '#/native-package';
import { LIVE_MIC_BAND, LIVE_MIC_BANDS, LIVE_MIC_LEVEL } from '#/state/canvas/uiSlots';
import type { CollabClient } from '#/state/collab/collabClient';
import { collabStore, mayShowCamera, useCollabStore } from '#/state/collab/collabStore';
import { pushNotification } from '#/state/inbox/notifications';
import { useCollabSetting } from './collabSettings';
import { holdsFloor, isHeard, speaksFreely } from './ownMedia';
import { startVideoLog, stopVideoLog } from './videoLog';

const HEARTBEAT_MS = 3000;
const LONGEST_REASON = 120;
const SOUND_TOAST = 'room-sound';

const controller = new VoiceRoomController();
// Set here once, and kept when `report` assigns the other handlers, since that object has no
// `onLocalLevel`. A band that the level report lacks is written as 0, so no old value stays in its
// slot.
controller.reports.onLocalLevel = (level, bands) => {
  setVynValue(LIVE_MIC_LEVEL, level);
  for (let band = 0; band < LIVE_MIC_BANDS; band++) setVynValue(LIVE_MIC_BAND(band), bands[band] ?? 0);
};

/** The app's one. */
export const getVoiceController = () => controller;

/** Runs once, as long as the app does. */
export function useVoiceRoom(client: Pick<CollabClient, 'hub' | 'setCamera' | 'releaseFloor'>) {
  const roomId = useCollabStore((room) => room.roomId);
  const userId = useCollabStore((room) => room.localUserId);
  const displayName = useCollabStore((room) => room.localDisplayName);
  const voiceStatus = useCollabStore((room) => room.voiceStatus);
  const isConnected = voiceStatus === 'connected';

  // Stands before the effect that joins: React runs the effects of one component in their order,
  // so the handlers are in place before `keepVoice` can cause a first report.
  useEffect(() => report(client), [client]);
  useEffect(() => {
    // Nothing is joined until both ids are known. What `keepVoice` returns becomes the effect's
    // cleanup, so a change of room, user or display name ends the old connection's upkeep before
    // the new one starts.
    if (!voiceSupported || !roomId || !userId) return;
    return keepVoice({
      controller,
      fetchToken: () => fetchVoiceToken(roomId, userId, displayName),
      // The speaker effect below runs when the choice changes, not when a room is joined, so the
      // choice is handed over again here. It is read from the store at that moment, which keeps it
      // out of this effect's dependencies.
      onJoined: () => controller.setSpeakerOn(collabStore.getState().isSpeakerOn),
      onFailed(error) {
        // What a script engine says of a server out of reach helps nobody.
        const isTold = error instanceof Error && !(error instanceof TypeError);
        // Gives false for an error that isn't told and an empty string for one without a message;
        // both fall through to the general sentence below.
        const reason = isTold && error.message.slice(0, LONGEST_REASON);
        const body = reason || 'Could not connect to the voice room.';
        pushNotification({ kind: 'collab', title: 'Voice unavailable', body });
      },
    });
  }, [roomId, userId, displayName]);

  useMicrophone(isConnected);
  useHeartbeat(client);
  const isSpeakerOn = useCollabStore((room) => room.isSpeakerOn);
  useEffect(() => controller.setSpeakerOn(isSpeakerOn), [isSpeakerOn]);

  // A connection that came back has forgotten what was wanted of it.
  const policy = useClassVideoPolicy();
  // The user's wish counts only while `mayShowCamera` agrees. When that ends, the device is
  // switched off by the effect below, and the wish in the store is not touched here.
  const isCameraOn = useCollabStore((room) => room.isCameraOn && mayShowCamera(room));
  const spotlightId = useCollabStore((room) => room.spotlightId);
  const savesData = useCollabSetting('videoSaver');
  useEffect(() => controller.setVideoPolicy(policy), [policy]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: as said above
  useEffect(() => void controller.setCameraEnabled(isCameraOn), [isCameraOn, isConnected]);
  // With `isConnected` among the dependencies, the spotlight is sent again after each reconnect,
  // even if it is the same one as before.
  useEffect(() => {
    if (isConnected) controller.setVideoSpotlight(spotlightId);
  }, [spotlightId, isConnected]);
  useEffect(() => {
    if (isConnected) controller.setVideoSubscribed(!savesData);
  }, [savesData, isConnected]);

  const isLogged = useCollabSetting('videoLog') && isConnected;
  // The cleanup runs when the setting is turned off and also when the connection drops. The
  // recorded samples survive that, so a reconnect carries on with the same log.
  useEffect(() => {
    if (!isLogged) return;
    startVideoLog(controller.statsRooms);
    return stopVideoLog;
  }, [isLogged]);

  const isViewWanted = useCollabSetting('studentView') && isCameraOn && isConnected;
  useEffect(() => {
    // Runs as well when no view was ever open, so `disconnectStudentView` has to bear being called
    // with nothing to end. The `void` makes the effect return no cleanup.
    if (!isViewWanted || !roomId || !userId) return void controller.disconnectStudentView();
    // A token may arrive after the view was given up or the room changed. The cleanup clears this
    // flag, and the late token is then not used to connect.
    let isCurrent = true;
    fetchVoiceToken(roomId, userId, displayName, true)
      .then(({ url, token }) => (isCurrent ? controller.connectStudentView(url, token) : undefined))
      // The tile goes on saying that it connects.
      .catch(() => {});
    return () => {
      isCurrent = false;
    };
  }, [isViewWanted, roomId, userId, displayName]);
}

/** What the media tells goes into the room's state. */
function report(client: Pick<CollabClient, 'hub' | 'setCamera' | 'releaseFloor'>) {
  // This snapshot serves for its setters. Values that change, such as who holds the floor, are
  // read from the store again at the time of the report.
  const room = collabStore.getState();
  Object.assign(controller.reports, {
    onStatus: room.setVoiceStatus,
    onRouting: room.setFilteredIds,
    onVideoIds: room.setVideoIds,
    onVideoMode: (mode, pct) => room.setVideoMotion({ mode, pct }),
    onVideoStats: (kbps, bytes, direction, { limit = '', ...frame }) =>
      room.setVideoStats({ kbps, bytes, direction, limit, ...frame }),
    onStudentView: room.setStudentView,
    onActiveSpeakers(identities) {
      for (const identity of identities) room.touchActivity(identity);
    },
    onActivity: ({ camera, speaking, moving }) =>
      // The next change tells it again.
      void client.hub?.reportVideoActivity(camera, speaking, moving).catch(() => {}),
    onSoundBlocked(isBlocked) {
      // The fixed id is what lets this line find the lasting toast once the sound is no longer
      // blocked.
      if (!isBlocked) return void toast.dismiss(SOUND_TOAST);
      toast('Sound is paused', {
        id: SOUND_TOAST,
        duration: Number.POSITIVE_INFINITY,
        description: 'The browser waits for a press before it plays the room.',
        // The press itself is what counts.
        action: { label: 'Turn on sound' },
      });
    },
    onDeviceFailure(device, error) {
      const { title, description } = describeDeviceFailure(device, error);
      toast.error(title, { description });
      // A camera failure ends here. What follows concerns the microphone, and must not cost a user
      // with a broken camera the floor.
      if (device === 'camera') return void client.setCamera(false);
      // Nobody waits for a voice that doesn't come.
      const { isMicOn, floorHolderId, localUserId } = collabStore.getState();
      // Comes before the check of `isMicOn`, because whoever holds the floor is heard without that
      // switch: a holder with the switch off still has to give the floor up.
      if (floorHolderId === localUserId) void client.releaseFloor();
      if (!isMicOn) return;
      room.setMicOn(false);
      void client.hub?.updateMediaState(true, null).catch(() => {});
    },
  } satisfies typeof controller.reports);
}

/**
 * Switches the microphone by `isHeard`, and lets the user feel two changes: that they may talk
 * now, and that the floor has come free.
 */
function useMicrophone(isConnected: boolean) {
  const isFree = useCollabStore(speaksFreely);
  const mayTalk = useCollabStore(holdsFloor) || isFree;
  const isOnAir = useCollabStore(isHeard);
  const isFloorFree = useCollabStore((room) => !room.floorHolderId);
  const before = useRef({ mayTalk: false, isFloorFree: true });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a connection that came back has forgotten it
  useEffect(() => void controller.setMicEnabled(isOnAir), [isOnAir, isConnected]);
  useEffect(() => {
    const last = before.current;
    // Written before the check for a connection, so changes made while disconnected count as
    // already known. A host whose right to talk was there before the voice connected feels nothing
    // on connecting.
    before.current = { mayTalk, isFloorFree };
    if (!isConnected) return;
    if (mayTalk && !last.mayTalk) void hapticAllowed();
    // Compares with the last run, so the tick comes once, when the holder's id goes away. Those
    // who speak freely don't wait for the floor and feel nothing.
    if (!isFree && isFloorFree && !last.isFloorFree) void hapticTick();
  }, [mayTalk, isFree, isFloorFree, isConnected]);
}

/** A speaker who fell silent for good gives the floor to others. */
function useHeartbeat(client: Pick<CollabClient, 'hub'>) {
  const isHolding = useCollabStore(holdsFloor);
  useEffect(() => {
    if (!isHolding) return;
    // The first beat leaves three seconds after the floor was taken. A failed one is dropped,
    // since the next follows anyway. The beats go through the hub and don't depend on the voice
    // connection.
    const timer = setInterval(() => void client.hub?.floorHeartbeat().catch(() => {}), HEARTBEAT_MS);
    return () => clearInterval(timer);
  }, [isHolding, client]);
}
