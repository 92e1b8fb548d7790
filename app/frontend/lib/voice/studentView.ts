/** The own camera as the class receives it, over a second connection that nobody sees. */
import type { RemoteTrackPublication, Room } from 'livekit-client';
import { loadMediaClient, TWO_CONNECTIONS, type VideoTrackRef } from './mediaClient';
import { createVideoMeter, type VideoFrameInfo } from './videoStats';

export interface StudentViewState extends VideoFrameInfo {
  live: boolean;
  kbps: number;
  /** Since the app started. */
  bytes: number;
}

/**
 * Connect joins without subscribing to anything, then asks for one person's camera; the meter runs
 * from the moment that track is subscribed until it is lost or the room is left.
 */
export function createStudentView(onChange: (state: StudentViewState) => void) {
  let room: Room | null = null;
  let publication: RemoteTrackPublication | null = null;
  let identity = '';
  // Raised by every connect and disconnect. Work that resumes after an await compares its own
  // number with this and gives up when a newer call has come.
  let generation = 0;
  let spent = 0;

  const tell = (live: boolean) => onChange({ live, kbps: 0, bytes: spent, width: 0, height: 0, fps: 0 });
  let before = 0;
  const meter = createVideoMeter(
    () => (publication?.track ? { track: publication.track, direction: 'in' } : null),
    ({ kbps, bytes, info }) => {
      // The meter's bytes are taken as a running total per track, so only the difference is added:
      // readings of 1000 and then 2500 add 1000 and 1500.
      spent += bytes - before;
      before = bytes;
      onChange({ live: true, kbps, bytes: spent, ...info });
    },
    () => {},
  );

  async function disconnect() {
    generation += 1;
    meter.stop();
    // The state is emptied before the await, so the Disconnected event of this room no longer
    // matches and does not start a second round.
    const former = room;
    const wasOn = room !== null || publication !== null;
    room = null;
    publication = null;
    // It is over, whatever the other side says.
    await former?.disconnect().catch(() => {});
    if (wasOn) tell(false);
  }

  return {
    get room() {
      return room;
    },
    async connect(url: string, token: string, userId: string) {
      await disconnect();
      const mine = ++generation;
      const { Room, RoomEvent, Track } = await loadMediaClient();
      if (mine !== generation) return;
      identity = userId;
      const connection = new Room({ ...TWO_CONNECTIONS, adaptiveStream: false, dynacast: false });
      room = connection;
      // Needed because autoSubscribe is off: only the camera of the wanted user is fetched.
      const want = (sent: RemoteTrackPublication, owner: string) => {
        if (owner === identity && sent.source === Track.Source.Camera) sent.setSubscribed(true);
      };
      const lose = (sent: RemoteTrackPublication) => {
        // Unsubscribed and unpublished may both come for one track; the second finds publication
        // empty and tells nothing.
        if (sent !== publication) return;
        publication = null;
        meter.stop();
        tell(false);
      };
      connection
        .on(RoomEvent.TrackPublished, (sent, owner) => want(sent, owner.identity))
        .on(RoomEvent.TrackSubscribed, (_, sent, owner) => {
          if (mine !== generation || owner.identity !== identity || sent.source !== Track.Source.Camera) return;
          publication = sent;
          before = 0;
          tell(true);
          meter.start();
        })
        .on(RoomEvent.TrackUnsubscribed, (_, sent) => lose(sent))
        .on(RoomEvent.TrackUnpublished, (sent) => lose(sent))
        .on(RoomEvent.Disconnected, () => {
          if (room === connection) void disconnect();
        });
      try {
        await connection.connect(url, token, { autoSubscribe: false });
        // A newer call came while this one was connecting, so this connection is dropped.
        if (mine !== generation) return void connection.disconnect().catch(() => {});
        // TrackPublished tells only of tracks published after joining; those already there are
        // asked for here.
        for (const person of connection.remoteParticipants.values()) {
          for (const sent of person.trackPublications.values()) want(sent, person.identity);
        }
      } catch (error) {
        console.warn('[video] student view connect failed', error);
        // A failed connection is logged and not thrown, and a newer room is left in place.
        if (room === connection) room = null;
      }
    },
    disconnect,
    trackRef(): VideoTrackRef | null {
      const participant = room?.remoteParticipants.get(identity);
      return participant && publication ? { participant, publication, source: 'camera' } : null;
    },
  };
}
