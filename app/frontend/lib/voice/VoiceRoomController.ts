/*
 * Keeps one connection to a media room and brings the microphone, the own camera and the received
 * cameras in line with what was last wanted. A setter stores the wish and starts an apply step,
 * which does nothing without a connection; `connect`, a reconnect and changed permissions run the
 * device steps again. Microphone and camera have a queue each, so that two runs for one device
 * don't overlap. Room events come in through `listen` and go out through `reports`. Work that was
 * overtaken during a wait is told by `generation` or by a changed `room`.
 */
import type { LocalTrackPublication, Participant, RemoteTrackPublication, Room } from 'livekit-client';
import { type ClassVideoPolicy, DEFAULT_CLASS_VIDEO } from '#/lib/config';
import { type Activity, createActivity } from './activity';
import { armAudioUnblock, attachRemoteAudio, detachRemoteAudio, startVoiceAudio, stopVoiceAudio } from './callAudio';
import { createCameraMotion, type MotionMode } from './cameraMotion';
import { loadMediaClient, TWO_CONNECTIONS, type VideoTrackRef } from './mediaClient';
import { canCheckMic, createMicCheck, startLevelMeter } from './micLevel';
import { requestMicPermission } from './micPermission';
import { setOpusPtime } from './opusPtime';
import { createStudentView, type StudentViewState } from './studentView';
import { captureBox, videoPublishDefaults } from './videoCodec';
import { createVideoMeter, type VideoFrameInfo } from './videoStats';
import { cleanTargetOf, createVoiceRouting, isFilterAgent } from './voiceRouting';

export type VoiceStatus = 'off' | 'connecting' | 'connected' | 'error';
/**
 * The media library is loaded on demand, so the import above takes types alone, and this is what
 * the loading yields.
 */
type MediaClient = Awaited<ReturnType<typeof loadMediaClient>>;

/** What the room's media says to whoever asked for it. */
export interface VoiceReports {
  /**
   * 'connecting' comes also while a connection that broke is on its way back.
   */
  onStatus?(status: VoiceStatus): void;
  /** The connection ended, and nobody here has asked for that. `isFinal`: this seat was taken away. */
  onLost?(isFinal: boolean): void;
  onActiveSpeakers?(identities: string[]): void;
  /** Whose cleaned voice is heard in place of their own. */
  onRouting?(identities: string[]): void;
  /**
   * Comes from the level check or from the microphone on air, whichever of the two runs.
   */
  onLocalLevel?(level: number, bands: Float32Array): void;
  onActivity?(activity: Activity): void;
  /**
   * The whole list at each change, the own camera included; empty once the connection is given up.
   */
  onVideoIds?(identities: string[]): void;
  /**
   * With 'none' the rate is 0 and the frame is `NO_FRAME`; `bytes` is all that still tells
   * something.
   */
  onVideoStats?(kbps: number, bytes: number, direction: 'in' | 'out' | 'none', info: VideoFrameInfo): void;
  onVideoMode?(mode: MotionMode | 'off', percent: number): void;
  onStudentView?(state: StudentViewState): void;
  /** A device that was wanted can't be had. */
  onDeviceFailure?(device: 'microphone' | 'camera', error: unknown): void;
  /** Whether nothing is heard before the user presses something. */
  onSoundBlocked?(isBlocked: boolean): void;
}

const NO_FRAME: VideoFrameInfo = { width: 0, height: 0, fps: 0 };
/** As the media server numbers it. */
const CAMERA_SOURCE = 1;

/** One after another; a failure stops none of the next. */
function createQueue() {
  let tail: Promise<unknown> = Promise.resolve();
  return (task: () => Promise<void>): Promise<void> => {
    // The caller gets `run` and sees its failure, while `tail` swallows it: a rejected `tail`
    // would skip each later task.
    const run = tail.then(task);
    tail = run.catch(() => {});
    return run;
  };
}

/** The one connection to the voice and video of a room. What is wanted of it may be said at any time. */
export class VoiceRoomController {
  reports: VoiceReports = {};

  private client: MediaClient | null = null;
  /**
   * Set before the connection stands, so a room alone doesn't mean `connected`. Code that has
   * waited compares its own room with this one to see whether it was replaced.
   */
  private room: Room | null = null;
  /**
   * Outlives `disconnect`, so that `reconnectWithStoredToken` has something to return with.
   */
  private address: { url: string; token: string } | null = null;
  /** Grows with each connect and disconnect: one that was overtaken gives up. */
  private generation = 0;

  /**
   * The user's wish. `isOnAir` is what the last run of `applyMicNow` made of it, and the two
   * differ while a permission or the connection is lacking.
   */
  private wantMic = false;
  private isOnAir = false;
  private isCheckWanted = false;
  private stopMeter: (() => void) | null = null;
  private readonly queueMic = createQueue();
  private readonly micCheck = createMicCheck((level, bands) => this.reports.onLocalLevel?.(level, bands));

  private policy: ClassVideoPolicy = DEFAULT_CLASS_VIDEO;
  private wantCamera = false;
  private isShown = false;
  private isVideoWanted = true;
  private spotlightId: string | null = null;
  /** Received cameras by identity. */
  private readonly videos = new Map<string, RemoteTrackPublication>();
  private readonly queueCamera = createQueue();

  private readonly routing = createVoiceRouting({
    isSpeaking: (identity) => this.room?.remoteParticipants.get(identity)?.isSpeaking ?? false,
    onRouting: (identities) => this.reports.onRouting?.(identities),
  });
  private readonly activity = createActivity((activity) => this.reports.onActivity?.(activity));
  private readonly motion = createCameraMotion({
    policy: () => this.policy,
    applyEncoding: (fps, kbps) => void this.applyEncoding(fps, kbps),
    onMode: (mode, percent) => this.reports.onVideoMode?.(mode, percent),
    onMoving: (moving) => this.activity.report({ moving }),
  });
  private readonly videoMeter = createVideoMeter(
    () => {
      // The own camera goes first: while it is published, its outgoing stream is measured,
      // otherwise the first of the received ones, and without either nothing.
      const own = this.cameraPublishing && this.ownCamera?.track;
      if (own) return { track: own, direction: 'out' };
      const track = [...this.videos.values()][0]?.track;
      return track ? { track, direction: 'in' } : null;
    },
    ({ kbps, bytes, direction, info }) => this.reports.onVideoStats?.(kbps, bytes, direction, info),
    (bytes) => this.reports.onVideoStats?.(0, bytes, 'none', NO_FRAME),
  );
  private readonly studentView = createStudentView((state) => this.reports.onStudentView?.(state));

  get connected(): boolean {
    return this.room?.state === 'connected';
  }
  /** On air. */
  get publishing(): boolean {
    return this.connected && this.room!.localParticipant.isMicrophoneEnabled;
  }
  get monitorSupported(): boolean {
    return canCheckMic();
  }

  // Coming and going

  /** Fails with the connection's error, unless it was overtaken by another wish. */
  async connect(url: string, token: string): Promise<void> {
    // Leaving the old room also clears the wishes: a microphone that was on there stays off in the
    // new room until it is asked for again.
    if (this.room) await this.disconnect();
    const mine = ++this.generation;
    this.address = { url, token };
    this.reports.onStatus?.('connecting');
    let room: Room | null = null;
    try {
      this.client = await loadMediaClient();
      // No room has been made yet, so there is nothing to close. The check after `room.connect`
      // has to close its own.
      if (mine !== this.generation) return;
      setOpusPtime(this.policy.audioPtimeMs);
      room = new this.client.Room({
        ...TWO_CONNECTIONS,
        adaptiveStream: true,
        dynacast: true,
        publishDefaults: this.publishDefaults(),
      });
      // Stored before connecting, since `whenCurrent` passes on events of this room alone, and
      // since `disconnect` must be able to reach a connection that is still being made.
      this.room = room;
      this.listen(room, this.client);
      await startVoiceAudio();
      await room.connect(url, token, { autoSubscribe: true });
      // Whoever overtook this has already reset the shared state and reports its own status, so
      // just this one room is closed.
      if (mine !== this.generation) return void room.disconnect().catch(() => {});
      await room.localParticipant.setMicrophoneEnabled(false);
      this.reports.onStatus?.('connected');
      this.unblockSound(room);
      // A wish that was spoken while the connection was being made found none and returned early;
      // it takes effect here.
      await this.applyMic();
      await this.applyCamera();
    } catch (error) {
      if (mine !== this.generation) return;
      console.warn('[voice] connect failed', error);
      if (this.room === room) this.room = null;
      // The wishes stay, unlike in `disconnect`: the next `connect` finds no room to leave and
      // applies them.
      this.forget();
      await stopVoiceAudio();
      this.reports.onStatus?.('error');
      throw error;
    }
  }

  /** What was wanted of microphone, camera and spotlight is forgotten with the room. */
  async disconnect() {
    this.generation += 1;
    const { room } = this;
    // Cleared before the first wait, so that events which this room still sends fail the test in
    // `whenCurrent`.
    this.room = null;
    this.wantMic = false;
    this.wantCamera = false;
    this.spotlightId = null;
    this.forget();
    await this.studentView.disconnect();
    // It is over, whatever the other side says.
    await room?.disconnect(true).catch(() => {});
    await stopVoiceAudio();
    this.reports.onStatus?.('off');
    void this.syncMonitor();
  }

  /** What belonged to the connection. */
  private forget() {
    this.isOnAir = false;
    this.isShown = false;
    this.stopLevelMeter();
    this.routing.clear();
    this.videos.clear();
    this.videoMeter.stop();
    this.motion.stop();
    this.activity.clear();
    this.reports.onVideoIds?.([]);
    this.reports.onSoundBlocked?.(false);
  }

  /** False when the running connection can't take it: then it takes effect with a new one. */
  updateToken(token: string): boolean {
    if (this.address) this.address.token = token;
    // Nothing is running that would have to learn of it; the next return through the stored
    // address uses the new token.
    if (!this.room) return true;
    // The connection keeps it for its own returns.
    const engine = this.room.engine as unknown as { token?: unknown } | undefined;
    // The field is not in the engine's public type, hence the cast and the check. Where it holds
    // no string, the caller learns that it takes a new connection.
    if (typeof engine?.token !== 'string') return false;
    engine.token = token;
    return true;
  }

  async reconnectWithStoredToken() {
    if (!this.address) return;
    // Read first, because `connect` leaves a room that is still held and sets `wantMic` to false
    // on the way.
    const { wantMic, address } = this;
    await this.connect(address.url, address.token);
    await this.setMicEnabled(wantMic);
  }

  private listen(room: Room, { RoomEvent, DisconnectReason, Track }: MediaClient) {
    // A cleaned copy of the user's own voice, told by who publishes it and by the name of the
    // track.
    const isOwnCopy = (publication: RemoteTrackPublication, { identity }: Participant) =>
      cleanTargetOf(identity, publication.trackName) === room.localParticipant.identity;
    const isMe = ({ identity }: Participant) => identity === room.localParticipant.identity;
    // A connection that is back, or a permission that has changed, can make possible what an
    // earlier run had to leave undone.
    const reapply = () => {
      void this.applyMic();
      void this.applyCamera();
    };
    /** Events of a connection that was given up come late. */
    const whenCurrent =
      <Args extends unknown[]>(handle: (...args: Args) => void) =>
      (...args: Args) => {
        if (this.room === room) handle(...args);
      };
    room
      .on(
        RoomEvent.TrackPublished,
        whenCurrent((publication, owner) => {
          // `autoSubscribe` would bring in each camera of the room, so the unwanted ones have to
          // be refused one by one.
          if (publication.kind === Track.Kind.Video) publication.setSubscribed(this.wantsVideoOf(owner.identity));
          else if (isOwnCopy(publication, owner)) publication.setSubscribed(false);
        }),
      )
      .on(
        RoomEvent.TrackSubscribed,
        whenCurrent((track, publication, owner) => {
          if (track.kind === Track.Kind.Audio) {
            // Nobody wants to hear themselves.
            if (isOwnCopy(publication, owner)) return publication.setSubscribed(false);
            attachRemoteAudio(track);
            this.routing.add(track, publication, owner);
          } else if (track.kind === Track.Kind.Video) {
            // The spotlight may have moved between the request and the arrival of the track, so
            // the wish is tested once more.
            if (!this.wantsVideoOf(owner.identity)) return publication.setSubscribed(false);
            this.videos.set(owner.identity, publication);
            this.videosChanged();
          }
        }),
      )
      .on(
        RoomEvent.TrackUnsubscribed,
        whenCurrent((track, publication, owner) => {
          if (track.kind === Track.Kind.Audio) this.routing.remove(publication, owner);
          else if (track.kind === Track.Kind.Video) {
            // The owner may have published a new camera before the end of the old one is told;
            // then the entry belongs to the new one and stays.
            if (this.videos.get(owner.identity) === publication) this.videos.delete(owner.identity);
            this.videosChanged();
          }
        }),
      )
      // Also of a room that was left.
      .on(RoomEvent.TrackUnsubscribed, (track) => track.kind === Track.Kind.Audio && detachRemoteAudio(track))
      .on(
        RoomEvent.AudioPlaybackStatusChanged,
        whenCurrent(() => this.unblockSound(room)),
      )
      .on(
        RoomEvent.ActiveSpeakersChanged,
        whenCurrent((speakers) => {
          const identities = speakers.map(({ identity }) => identity).filter((identity) => !isFilterAgent(identity));
          this.reports.onActiveSpeakers?.(identities);
          this.activity.noteSpeaking(speakers.some(isMe));
        }),
      )
      .on(
        RoomEvent.TrackMuted,
        whenCurrent(({ source }, owner) => {
          if (!isMe(owner)) return;
          // Nobody here has switched it off: it was unplugged, and there is no other.
          const missing = { name: 'NotFoundError' };
          if (source === Track.Source.Microphone && this.isOnAir) this.reports.onDeviceFailure?.('microphone', missing);
          if (source === Track.Source.Camera && this.isShown) {
            this.cameraChanged();
            this.reports.onDeviceFailure?.('camera', missing);
          }
        }),
      )
      .on(
        RoomEvent.ParticipantPermissionsChanged,
        whenCurrent((_, person) => isMe(person) && reapply()),
      )
      .on(
        RoomEvent.Reconnecting,
        whenCurrent(() => this.reports.onStatus?.('connecting')),
      )
      .on(
        RoomEvent.Reconnected,
        whenCurrent(() => {
          this.reports.onStatus?.('connected');
          reapply();
        }),
      )
      .on(
        RoomEvent.Disconnected,
        whenCurrent((reason) => {
          // One that never was connected fails in `connect`.
          if (reason === DisconnectReason.JOIN_FAILURE) return;
          // In both cases the server has given the seat up: the same identity joined elsewhere, or
          // this participant was removed.
          const isFinal =
            reason === DisconnectReason.DUPLICATE_IDENTITY || reason === DisconnectReason.PARTICIPANT_REMOVED;
          // `onLost` waits for `disconnect`, so 'off' is reported before it. The owner can then
          // return with the stored address, but the wishes are gone and must be spoken again.
          void this.disconnect().then(() => this.reports.onLost?.(isFinal));
        }),
      );
  }

  private unblockSound(room: Room) {
    this.reports.onSoundBlocked?.(armAudioUnblock(room));
  }

  // The microphone

  setMicEnabled(on: boolean): Promise<void> {
    this.wantMic = on;
    if (!on) this.closeNow('Microphone');
    return this.applyMic();
  }

  /**
   * A run reads `wantMic` when its turn comes, not when it was queued: after on, off and on in
   * quick succession the last run still finds the last wish.
   */
  private applyMic = () => this.queueMic(() => this.applyMicNow());

  private async applyMicNow() {
    const { room } = this;
    if (!room || !this.connected) return;
    const person = room.localParticipant;
    try {
      // Unknown permissions count as a no, without a report. Once the server grants them,
      // `ParticipantPermissionsChanged` starts another run.
      let isOnAir = this.wantMic && (person.permissions?.canPublish ?? false);
      if (isOnAir) {
        const permission = await requestMicPermission();
        // Where permission can't be asked for beforehand, the attempt goes on, and opening the
        // device shows whether it may be had.
        isOnAir = permission === 'granted' || permission === 'unsupported';
        if (!isOnAir) this.reports.onDeviceFailure?.('microphone', { name: 'NotAllowedError' });
      }
      // Set before the switch below, because the `TrackMuted` handler reads it: were it still true
      // during a wanted switch-off, the user would be told that the microphone is missing.
      this.isOnAir = isOnAir;
      // Waited for, so that the level check has let go of the microphone before the call opens it.
      if (isOnAir) await this.micCheck.stop();
      await person.setMicrophoneEnabled(isOnAir, undefined, this.audioOptions());
      // The room was left meanwhile, and `forget` has stopped the meter. A new one would belong to
      // a connection that is over.
      if (this.room !== room) return;
      // Two runs in a row may both end on air, and without this the first meter would run on with
      // nobody able to stop it.
      this.stopLevelMeter();
      if (isOnAir) {
        this.stopMeter = startLevelMeter(person, (level, bands) => this.reports.onLocalLevel?.(level, bands));
      }
    } catch (error) {
      console.warn('[voice] setMicrophoneEnabled failed', error);
      this.isOnAir = false;
      this.reports.onDeviceFailure?.('microphone', error);
    }
    void this.syncMonitor();
  }

  private audioOptions() {
    const { audioKbps, dtx, red } = this.policy;
    // In bits per second, with a floor: 24 kbps gives 24,000, while 4 kbps gives 6000.
    return { audioPreset: { maxBitrate: Math.max(6000, audioKbps * 1000) }, dtx, red };
  }

  private stopLevelMeter() {
    this.stopMeter?.();
    this.stopMeter = null;
  }

  /** Shows the user their own level while they are not on air. Gives why the microphone can't be had, if so. */
  setMonitor(on: boolean) {
    this.isCheckWanted = on;
    return this.syncMonitor();
  }

  private async syncMonitor() {
    // On air the call's own meter shows the level, so a wanted check rests. `applyMicNow` and
    // `disconnect` come back here once the microphone is free.
    if (this.isCheckWanted && !this.isOnAir) return this.micCheck.start();
    await this.micCheck.stop();
    return null;
  }

  setSpeakerOn(on: boolean) {
    this.routing.setSpeakerOn(on);
  }

  // The own camera

  setVideoPolicy(policy: ClassVideoPolicy) {
    // Compared by value, since a caller may hand in a new object with the same content, and that
    // must not restart a running camera.
    const hasChanged = JSON.stringify(policy) !== JSON.stringify(this.policy);
    this.policy = policy;
    if (this.room) {
      const { options } = this.room;
      // Reaches what is published from now on. A camera that already has a track needs the restart
      // below.
      options.publishDefaults = { ...options.publishDefaults, ...this.publishDefaults() };
    }
    if (hasChanged && this.ownCamera?.track) void this.applyCamera(true);
  }

  private publishDefaults() {
    return { ...this.audioOptions(), ...this.videoOptions() };
  }

  private videoOptions() {
    // Before the client is loaded, or where its check throws, a codec counts as not supported.
    const { supportsAV1, supportsVP9 } = this.client ?? {};
    return videoPublishDefaults(this.policy, (codec) => {
      try {
        return (codec === 'av1' ? supportsAV1?.() : supportsVP9?.()) ?? false;
      } catch {
        return false;
      }
    });
  }

  private ownTrack(source: 'Microphone' | 'Camera'): LocalTrackPublication | undefined {
    if (!this.client) return undefined;
    return this.room?.localParticipant.getTrackPublication(this.client.Track.Source[source]);
  }
  private get ownCamera() {
    return this.ownTrack('Camera');
  }
  /** Off is off, also while the connection is on its way back: it would take an open device along. */
  private closeNow(source: 'Microphone' | 'Camera') {
    // With a connection the queued run switches the device off. Without one that run returns
    // early, so the track is muted here, past the queue.
    if (!this.connected) void this.ownTrack(source)?.mute();
  }
  /**
   * A camera that was switched off keeps its publication, muted, so having one doesn't yet mean
   * that it sends.
   */
  get cameraPublishing(): boolean {
    const camera = this.ownCamera;
    return Boolean(camera?.track) && !camera!.isMuted;
  }

  repeatActivity() {
    this.activity.repeat();
  }

  setCameraEnabled(on: boolean): Promise<void> {
    this.wantCamera = on;
    if (!on) this.closeNow('Camera');
    return this.applyCamera();
  }

  private applyCamera = (restart = false) => this.queueCamera(() => this.applyCameraNow(restart));

  private async applyCameraNow(restart: boolean) {
    const { room } = this;
    if (!room || !this.connected) return;
    const person = room.localParticipant;
    const { canPublish = false, canPublishSources = [] } = person.permissions ?? {};
    // An empty list of sources allows them all; a filled one has to name the camera.
    const isAllowed = canPublish && (canPublishSources.length === 0 || canPublishSources.includes(CAMERA_SOURCE));
    const isOn = this.wantCamera && isAllowed && this.policy.enabled;
    // Off already and meant to stay off. A restart goes on even so, to drop a muted track that was
    // made with the old settings.
    if (!isOn && !this.cameraPublishing && !restart) return;
    // Set before the switch for the same reason as `isOnAir`: the mute that a wanted switch-off
    // causes must not pass for an unplugged camera.
    this.isShown = isOn;
    try {
      // One that is only switched off and on keeps its size and its rate.
      if (restart && this.ownCamera?.track) await person.unpublishTrack(this.ownCamera.track);
      const capture = {
        facingMode: 'user',
        resolution: { ...captureBox(this.policy), frameRate: this.policy.fps },
      } as const;
      await person.setCameraEnabled(isOn, capture, this.videoOptions());
    } catch (error) {
      console.warn('[video] setCameraEnabled failed', error);
      this.reports.onDeviceFailure?.('camera', error);
    }
    // Runs after a failure, too, so that the reported list follows what is published and not what
    // was wanted.
    if (this.room === room) this.cameraChanged();
  }

  private cameraChanged() {
    this.videosChanged();
    // The motion check is tied to one track, so a restart, which makes a new one, hands over a new
    // id. Muted or without a track, it stops.
    const trackId = this.cameraPublishing && this.ownCamera?.track?.mediaStreamTrack?.id;
    if (trackId) void this.motion.start(trackId);
    else this.motion.stop();
    this.activity.report({ camera: this.cameraPublishing });
  }

  /** Changes the running encoder in place. */
  private async applyEncoding(fps: number, kbps: number) {
    const sender = (this.ownCamera?.track as { sender?: RTCRtpSender } | undefined)?.sender;
    const parameters = sender?.getParameters();
    // Without a sender or encodings there is nothing to change yet.
    if (!parameters?.encodings?.length) return;
    for (const encoding of parameters.encodings) {
      encoding.maxFramerate = Math.max(1, fps);
      // The floor is 8 kbps: 0 becomes 8000 bits per second, and 300 becomes 300,000.
      encoding.maxBitrate = Math.max(8, kbps) * 1000;
    }
    // An encoder that doesn't take them goes on as before.
    await sender!.setParameters(parameters).catch(() => {});
  }

  // The others' cameras

  /** Only the spotlight is received, and nothing by who saves data. */
  private wantsVideoOf = (identity: string) => this.isVideoWanted && this.spotlightId === identity;

  setVideoSubscribed(on: boolean) {
    this.isVideoWanted = on;
    this.applyVideoSubscriptions();
  }

  setVideoSpotlight(identity: string | null) {
    if (identity === this.spotlightId) return;
    this.spotlightId = identity;
    this.applyVideoSubscriptions();
  }

  private applyVideoSubscriptions() {
    for (const person of this.room?.remoteParticipants.values() ?? []) {
      const isWanted = this.wantsVideoOf(person.identity);
      for (const publication of person.videoTrackPublications.values() as Iterable<RemoteTrackPublication>) {
        // One that was there first counts as desired, though nobody has asked for it.
        const hasIt = isWanted ? publication.isSubscribed : publication.isDesired;
        // When the spotlight goes from ada to ben, ada's camera is desired but unwanted and gets
        // false, ben's is wanted but not subscribed and gets true. Cameras that are already as
        // they should be get no call.
        if (hasIt !== isWanted) publication.setSubscribed(isWanted);
      }
    }
  }

  private videosChanged() {
    const own = this.cameraPublishing ? [this.room!.localParticipant.identity] : [];
    this.reports.onVideoIds?.([...this.videos.keys(), ...own]);
    this.videoMeter.start();
  }

  videoTrackRef(identity: string): VideoTrackRef | null {
    const { room } = this;
    const isMe = identity === room?.localParticipant.identity;
    const participant = isMe ? room?.localParticipant : room?.remoteParticipants.get(identity);
    // `videos` holds subscribed cameras alone, so somebody whose camera isn't received gives null,
    // as does any identity without a room.
    const publication = isMe ? this.ownCamera : this.videos.get(identity);
    return participant && publication?.track ? { participant, publication, source: 'camera' } : null;
  }

  videoDimensions(identity: string): { width: number; height: number } | null {
    const isMe = identity === this.room?.localParticipant.identity;
    const publication = isMe ? this.ownCamera : this.videos.get(identity);
    const captured = isMe ? publication?.track?.mediaStreamTrack?.getSettings() : undefined;
    // The own camera goes by its capture settings if they have both sides, else by the
    // publication's size, as for the others. A missing side becomes 0, which gives null below.
    const { width = 0, height = 0 } = captured?.width && captured.height ? captured : (publication?.dimensions ?? {});
    return width > 0 && height > 0 ? { width, height } : null;
  }

  // The own camera, as others get it

  async connectStudentView(url: string, token: string) {
    // The second connection is told whose camera it is about. Without a room there is no identity,
    // and the call does nothing.
    const identity = this.room?.localParticipant.identity;
    if (identity) await this.studentView.connect(url, token, identity);
  }
  disconnectStudentView = () => this.studentView.disconnect();
  studentViewTrackRef = () => this.studentView.trackRef();

  /** For the log of what it all costs. */
  statsRooms = () => ({ main: this.room, student: this.studentView.room });
}
