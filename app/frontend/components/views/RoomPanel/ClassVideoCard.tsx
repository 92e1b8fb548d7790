/*
 * Shows the class's cameras with their running cost, the user's own camera controls and the video
 * settings. Room state decides which tiles, notes and buttons appear; the toggles write to the
 * settings store and the card reads the new values back from it. Camera actions go through the
 * collab client, while the data log has a store of its own that supplies the sample count and
 * status line.
 */
import { View } from 'react-native';
import { SettingsToggle } from '#/components/ui/Switch';
import { Text } from '#/components/ui/Text';
import { RoomButton } from '#/components/views/RoomControls/RoomButton';
import { useClassVideoPolicy } from '#/lib/config';
import { useCollab } from '#/state/collab/CollabProvider';
import { isRoomHost, mayShowCamera, useCollabStore } from '#/state/collab/collabStore';
import { pushNotification } from '#/state/inbox/notifications';
import { collabSettingsStore, useCollabSetting } from '#/state/live/collabSettings';
import { getVoiceController } from '#/state/live/useVoiceRoom';
import { clearVideoLog, exportVideoLog, videoLogStore } from '#/state/live/videoLog';
import { useStyled } from '#/styling';
import { cardStyles } from './cards';
import { describeMeter, videoTiles } from './classVideo';
import { StudentViewCell, VideoCell } from './VideoCell';

/**
 * The keys are the outcomes that exportVideoLog resolves to, so a new outcome there needs a line
 * here.
 */
const EXPORTED = {
  shared: 'Data log exported',
  empty: 'Nothing to export yet',
  failed: 'The data log could not be exported',
};

/**
 * A failed export arrives as an outcome like the others, and the user is told in each case.
 */
async function exportLog() {
  pushNotification({ kind: 'collab', title: EXPORTED[await exportVideoLog()] });
}

/** The class's cameras, what they cost, and what this user lets happen with theirs. */
export function ClassVideoCard() {
  const styled = useStyled();
  const { setCamera, acceptCamera, declineCamera } = useCollab();
  // The whole room is taken without a selector because the helpers below that pick tiles, check
  // rights and describe the cost read from it.
  const room = useCollabStore();
  const policy = useClassVideoPolicy();
  const savesData = useCollabSetting('videoSaver');
  const wantsStudentView = useCollabSetting('studentView');
  const isLogging = useCollabSetting('videoLog');
  const floats = useCollabSetting('floatVideo');
  const samples = videoLogStore.use('samples');
  const logLine = videoLogStore.use('line');

  const { localUserId, hostId, isCameraOn, videoIds, voiceStatus } = room;
  const isHosting = isRoomHost(room);
  const mayShow = mayShowCamera(room);
  // A request counts only while the user may not yet show a camera. Once that is allowed, the
  // Camera on button takes the place of Allow camera and Not now, even if the id is still on the
  // pending list.
  const isAsked = !mayShow && localUserId !== null && room.cameraPendingIds.includes(localUserId);
  const tiles = videoTiles(room, { isHosting, savesData });
  // Somebody can be on camera while there is no tile yet; this tells the waiting note apart from
  // the one saying that no one is on camera.
  const areSomeOn = room.participants.some(({ isVideoOn }) => isVideoOn);
  // This return has to stay below the hooks, which React needs in the same order on every render.
  // A policy that is off hides the card whatever else holds. Otherwise one reason is enough to
  // show it; saving data is among them because a student who chose audio only needs the Show video
  // button to get back.
  if (!policy.enabled || !(mayShow || isAsked || tiles.length > 0 || savesData || areSomeOn)) return null;

  const aspectOf = (userId: string) => {
    // Until the track's dimensions are known, the policy's own width and height stand in, so a
    // cell has its shape from the start: 320 by 180 would give about 1.78.
    const { width, height } = getVoiceController().videoDimensions(userId) ?? policy;
    return width / height;
  };
  // Turning a camera on or off and accepting a request wait for the voice connection. Not now
  // stays usable without it.
  const isConnected = voiceStatus === 'connected';
  // Each tile other than the spotlight's is marked as standby. The student view needs three things
  // together: the right to show a camera, the setting, and the user's own id among the live
  // videos. With no tiles, a student saving data reads the audio-only note, and a user not saving
  // data reads either the waiting note or that no one is on camera.
  return (
    <View style={styled(cardStyles.card)}>
      <View style={styled(cardStyles.head)}>
        <Text style={styled(cardStyles.label)}>Class video</Text>
        <Text style={styled([cardStyles.small, { flex: 1, textAlign: 'right' }])}>{describeMeter(room, policy)}</Text>
      </View>
      {tiles.length > 0 && (
        <View style={styled([cardStyles.row, { alignItems: 'flex-start' }])}>
          {tiles.map((userId) => (
            <VideoCell
              key={userId}
              userId={userId}
              me={userId === localUserId}
              hostId={hostId}
              aspect={aspectOf(userId)}
              standby={userId !== room.spotlightId}
            />
          ))}
          {mayShow && wantsStudentView && localUserId && videoIds.includes(localUserId) && (
            <StudentViewCell aspect={aspectOf(localUserId)} />
          )}
        </View>
      )}
      {mayShow && (
        <SettingsToggle
          label="Show what students see"
          description={`Your own stream comes back down through a hidden seat (about ${policy.maxKbps} kbps). The raw preview never shows the codec.`}
          checked={wantsStudentView}
          onCheckedChange={(on) => collabSettingsStore.set('studentView', on)}
        />
      )}
      <SettingsToggle
        label="Float the video"
        description="When this panel is closed, the live camera floats over the canvas. Drag it anywhere; tap to enlarge."
        checked={floats}
        onCheckedChange={(on) => collabSettingsStore.set('floatVideo', on)}
      />
      <SettingsToggle
        label="Data log"
        description={
          logLine ||
          'Records what every track and the transport cost, every 2 s, with frames on web. Export = one HTML report.'
        }
        checked={isLogging}
        onCheckedChange={(on) => collabSettingsStore.set('videoLog', on)}
      />
      {samples > 0 && (
        <View style={styled(cardStyles.row)}>
          <RoomButton variant="quiet" size="sm" onPress={() => void exportLog()}>
            {`Export log · ${samples} samples`}
          </RoomButton>
          <RoomButton variant="quiet" size="sm" onPress={clearVideoLog}>
            Clear
          </RoomButton>
        </View>
      )}
      {!isHosting && savesData && tiles.length === 0 && (
        <Text style={styled(cardStyles.note)}>Audio only — class video is not downloaded.</Text>
      )}
      {!savesData && tiles.length === 0 && (
        <Text style={styled(cardStyles.note)}>
          {areSomeOn
            ? 'One camera at a time: whoever speaks, else whoever moves, else the host. Waiting…'
            : 'No one is on camera.'}
        </Text>
      )}
      {isAsked && (
        <Text style={styled(cardStyles.note)}>
          {`The host asks you to turn on your camera — a small ${policy.width}p video of you, shared with the class until you or the host turns it off.`}
        </Text>
      )}
      <View style={styled(cardStyles.row)}>
        {mayShow && (
          <RoomButton
            variant={isCameraOn ? 'quiet' : 'primary'}
            size="sm"
            disabled={!isConnected}
            onPress={() => void setCamera(!isCameraOn)}
          >
            {isCameraOn ? 'Camera off' : 'Camera on'}
          </RoomButton>
        )}
        {isAsked && (
          <>
            <RoomButton variant="primary" size="sm" disabled={!isConnected} onPress={() => void acceptCamera()}>
              Allow camera
            </RoomButton>
            <RoomButton variant="quiet" size="sm" onPress={() => void declineCamera()}>
              Not now
            </RoomButton>
          </>
        )}
        {!isHosting && (
          <RoomButton variant="quiet" size="sm" onPress={() => collabSettingsStore.set('videoSaver', !savesData)}>
            {savesData ? 'Show video' : 'Audio only · save data'}
          </RoomButton>
        )}
      </View>
    </View>
  );
}
