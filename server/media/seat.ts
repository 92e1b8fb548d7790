/** One window in a room's voice and video: what it sends, and what it is sent. */
import { randomBytes } from 'node:crypto';
import {
  ClientConfigSetting,
  type DisconnectReason,
  JoinResponse,
  LeaveRequest_Action,
  ParticipantInfo,
  ParticipantInfo_State,
  type SignalRequest,
  type SignalResponse,
  SignalTarget,
  TrackInfo,
  TrackType,
} from '@livekit/protocol';
import {
  useSdesMid as lineName,
  useAudioLevelIndication as loudness,
  MediaStreamTrack,
  useOPUS as opus,
  RTCPeerConnection,
  type RTCRtpTransceiver,
  RTP_EXTENSION_URI,
  useVP8 as vp8,
} from 'werift';
import type { Claims } from './tokens';

type Signal = NonNullable<ConstructorParameters<typeof SignalResponse>[0]>['message'];

interface Sent {
  cid: string;
  info: TrackInfo;
  /** Known once its connection was agreed on. */
  line: RTCRtpTransceiver | null;
}

const KIND: { [type in TrackType]?: RTCRtpTransceiver['kind'] } = {
  [TrackType.AUDIO]: 'audio',
  [TrackType.VIDEO]: 'video',
};

/** Below full swing, in decibels: louder counts as speaking. */
const LOUD = 50;
const SPEECH_PAUSE_MS = 600;

const PEER = {
  codecs: { audio: [opus()], video: [vp8()] },
  headerExtensions: { audio: [lineName(), loudness()], video: [lineName()] },
  // The windows are on this machine, which may have no other network.
  iceAdditionalHostAddresses: ['127.0.0.1'],
};

/** The library would ask a server on the internet for the way to a window, and wait for its answer. */
function askNobodyOutside({ iceTransports }: RTCPeerConnection) {
  for (const { connection } of iceTransports) connection.stunServer = undefined;
}

const randomId = (kind: 'PA_' | 'TR_') => kind + randomBytes(8).toString('hex');

/** Seats taken so far: a count, since the date may be set. */
let taken = 0;

interface SeatParts {
  claims: Claims;
  /** Takes every voice without asking for it. */
  isEager: boolean;
  /** Everybody in the room's media, this seat included. */
  seats(): readonly MediaSeat[];
  /** What this seat sends has changed. */
  changed(): void;
  send(signal: Signal): void;
  hangUp(): void;
}

export class MediaSeat {
  readonly sid = randomId('PA_');
  /** Who comes back may do so before the former seat has ended: the client believes the one that joined later. */
  private readonly joinedAt = BigInt(++taken);
  readonly tracks = new Map<string, Sent>();
  readonly send: SeatParts['send'];
  private version = 0;
  private readonly publisher = new RTCPeerConnection(PEER);
  private readonly subscriber = new RTCPeerConnection(PEER);
  /** By track id: the line on which it reaches this seat, and what ends that. */
  private readonly received = new Map<string, { line: RTCRtpTransceiver; askForPicture(): void; stop(): void }>();
  /** By track id: whose tracks this seat gets as soon as its connection bears them. */
  private readonly awaited = new Map<string, MediaSeat>();
  private readonly outlets: { line: RTCRtpTransceiver; copy: MediaStreamTrack; isFree: boolean }[] = [];
  private loudAt = 0;
  private offers = 0;
  private isOffering = false;
  private needsOffer = false;
  private work = Promise.resolve();

  constructor(private readonly parts: SeatParts) {
    this.send = parts.send;
    const trickle = (peer: RTCPeerConnection, target: SignalTarget) =>
      peer.onIceCandidate.subscribe((candidate) => {
        if (!candidate) return;
        this.send({ case: 'trickle', value: { candidateInit: JSON.stringify(candidate.toJSON()), target } });
      });
    trickle(this.publisher, SignalTarget.PUBLISHER);
    trickle(this.subscriber, SignalTarget.SUBSCRIBER);
    this.subscriber.connectionStateChange.subscribe((state) => {
      if (state !== 'connected') return;
      this.askForPictures();
      const awaited = [...this.awaited];
      this.awaited.clear();
      for (const [sid, owner] of awaited) this.subscribe(owner, sid);
      if (this.needsOffer) this.offer();
    });
  }

  get isHidden() {
    return this.parts.claims.isHidden;
  }

  /**
   * The connection on which this seat receives is still being made: it would survive neither a further line nor another
   * offer.
   */
  private get isConnecting() {
    return this.offers > 0 && this.subscriber.connectionState !== 'connected';
  }

  get isSpeaking() {
    return Date.now() - this.loudAt < SPEECH_PAUSE_MS;
  }

  describe(state = ParticipantInfo_State.ACTIVE): ParticipantInfo {
    const { identity, name, canPublish, isHidden } = this.parts.claims;
    this.version += 1;
    return new ParticipantInfo({
      sid: this.sid,
      identity,
      name,
      state,
      joinedAt: this.joinedAt,
      version: this.version,
      permission: { canSubscribe: true, canPublish, canPublishData: false, hidden: isHidden },
      isPublisher: this.tracks.size > 0,
      tracks: [...this.tracks.values()].filter(({ line }) => line).map(({ info }) => info),
    });
  }

  welcome(roomSid: string, others: readonly MediaSeat[]) {
    return new JoinResponse({
      room: { sid: roomSid, name: this.parts.claims.roomId },
      participant: this.describe(),
      otherParticipants: others.map((other) => other.describe()),
      serverInfo: { version: '1.8.0', protocol: 15 },
      subscriberPrimary: false,
      pingInterval: 10,
      pingTimeout: 30,
      enabledPublishCodecs: [{ mime: 'audio/opus' }, { mime: 'video/VP8' }],
      // Whoever loses the socket joins anew.
      clientConfiguration: { resumeConnection: ClientConfigSetting.DISABLED },
    });
  }

  /**
   * Takes the other's voice, unless this seat chooses for itself, as it does with every camera. What nobody sends any
   * more is let go.
   */
  hearOf(other: MediaSeat) {
    const sent = new Set(this.parts.seats().flatMap(({ tracks }) => [...tracks.keys()]));
    for (const sid of [...this.received.keys()]) if (!sent.has(sid)) this.unsubscribe(sid);
    if (!this.parts.isEager) return;
    for (const [sid, { info }] of other.tracks) if (info.type === TrackType.AUDIO) this.subscribe(other, sid);
  }

  /** One message after another. */
  take(request: SignalRequest) {
    this.work = this.work.then(() => this.answer(request)).catch((error) => console.error('[media]', error));
  }

  private async answer({ message }: SignalRequest) {
    switch (message.case) {
      case 'ping':
        return this.send({ case: 'pong', value: BigInt(Date.now()) });
      case 'pingReq': {
        const value = { lastPingTimestamp: message.value.timestamp, timestamp: BigInt(Date.now()) };
        return this.send({ case: 'pongResp', value });
      }
      case 'addTrack': {
        if (!this.parts.claims.canPublish) return;
        const { cid, name, type, width, height, muted, source, disableDtx, stream } = message.value;
        const info = new TrackInfo({
          sid: randomId('TR_'),
          name,
          type,
          width,
          height,
          muted,
          source,
          disableDtx,
          stream,
        });
        info.mimeType = type === TrackType.AUDIO ? 'audio/opus' : 'video/VP8';
        this.tracks.set(info.sid, { cid, info, line: null });
        return this.send({ case: 'trackPublished', value: { cid, track: info } });
      }
      case 'offer': {
        const { sdp, id } = message.value;
        await this.publisher.setRemoteDescription({ type: 'offer', sdp });
        this.hushSilence();
        askNobodyOutside(this.publisher);
        await this.publisher.setLocalDescription(await this.publisher.createAnswer());
        this.send({ case: 'answer', value: { type: 'answer', sdp: this.publisher.localDescription!.sdp, id } });
        return this.sendsNow(sdp);
      }
      case 'answer':
        await this.subscriber.setRemoteDescription({ type: 'answer', sdp: message.value.sdp });
        this.isOffering = false;
        this.askForPictures();
        if (this.needsOffer) this.offer();
        return;
      case 'trickle': {
        const { target, candidateInit } = message.value;
        const peer = target === SignalTarget.PUBLISHER ? this.publisher : this.subscriber;
        return peer.addIceCandidate(JSON.parse(candidateInit));
      }
      case 'subscription': {
        const { trackSids, participantTracks, subscribe } = message.value;
        for (const sid of [...trackSids, ...participantTracks.flatMap((one) => one.trackSids)]) {
          const owner = this.parts.seats().find(({ tracks }) => tracks.has(sid));
          if (subscribe && owner) this.subscribe(owner, sid);
          else this.unsubscribe(sid);
        }
        return;
      }
      case 'mute': {
        const sent = this.tracks.get(message.value.sid);
        if (!sent) return;
        sent.info.muted = message.value.muted;
        return this.parts.changed();
      }
    }
  }

  /** A muted microphone sends next to nothing, unless its owner wants it otherwise. */
  private hushSilence() {
    if ([...this.tracks.values()].some(({ info }) => info.disableDtx)) return;
    for (const { kind, codecs } of this.publisher.getTransceivers()) {
      if (kind !== 'audio') continue;
      for (const codec of codecs) codec.parameters = [codec.parameters, 'usedtx=1'].filter(Boolean).join(';');
    }
  }

  /**
   * Pairs the lines of an accepted offer with the tracks that were announced. Not every browser gives a track the same
   * name in both: a new line that nobody has announced belongs to the track of its kind that has none.
   */
  private sendsNow(sdp: string) {
    const named = new Set([...sdp.matchAll(/^a=msid:\S+ (\S+)/gm)].map(([, name]) => name));
    for (const [sid, { line, cid }] of this.tracks) if (line && !named.has(cid)) this.tracks.delete(sid);
    const known = new Set([...this.tracks.values()].map(({ cid }) => cid));
    for (const line of this.publisher.getTransceivers()) {
      const name = line.receiver.remoteTrackId;
      if (!name || !named.has(name)) continue;
      const sent = [...this.tracks.values()].find(
        (track) => !track.line && (track.cid === name || (!known.has(name) && KIND[track.info.type] === line.kind)),
      );
      if (!sent) continue;
      Object.assign(sent, { line, cid: name });
      if (line.kind === 'audio') line.receiver.track.onReceiveRtp.subscribe(this.listen);
    }
    this.parts.changed();
  }

  private listen = (_packet: unknown, extensions?: Record<string, unknown>) => {
    const volume = extensions?.[RTP_EXTENSION_URI.audioLevelIndication] as { level?: number } | undefined;
    if (volume?.level !== undefined && volume.level < LOUD) this.loudAt = Date.now();
  };

  private subscribe(owner: MediaSeat, sid: string) {
    const sent = owner.tracks.get(sid);
    if (owner === this || !sent?.line || this.received.has(sid)) return;
    if (this.isConnecting) return void this.awaited.set(sid, owner);
    const { receiver, kind } = sent.line;
    const outlet = this.takeOutlet(kind);
    const { line, copy } = outlet;
    // The other side finds the track by these names.
    Object.assign(line.sender, { streamId: `${owner.sid}|${sid}`, trackId: sid });
    let isFirst = true;
    const relay = receiver.track.onReceiveRtp.subscribe((packet) => {
      const forwarded = packet.clone();
      // They name the sender's own lines.
      forwarded.header.extensions = [];
      // Another track's packets went this way before: the numbers go on from theirs.
      if (isFirst) {
        isFirst = false;
        copy.onSourceChanged.execute(forwarded.header);
        askForPicture();
      }
      copy.writeRtp(forwarded);
    });
    const askForPicture = () => {
      const { ssrc } = receiver.track;
      if (kind === 'video' && ssrc) void receiver.sendRtcpPLI(ssrc);
    };
    const pictures = line.sender.onPictureLossIndication.subscribe(askForPicture);
    this.received.set(sid, {
      line,
      askForPicture,
      stop() {
        relay.unSubscribe();
        pictures.unSubscribe();
        line.direction = 'inactive';
        outlet.isFree = true;
      },
    });
    this.offer();
  }

  /** What came before the way was open is lost, and a picture begins with a whole one. */
  private askForPictures() {
    for (const { askForPicture } of this.received.values()) askForPicture();
  }

  /** A way to the other side. One that was used before is used again: each stays in every later offer. */
  private takeOutlet(kind: RTCRtpTransceiver['kind']) {
    const free = this.outlets.find(({ isFree, line }) => isFree && line.kind === kind);
    if (free) {
      free.isFree = false;
      free.line.direction = 'sendonly';
      return free;
    }
    const copy = new MediaStreamTrack({ kind });
    const line = this.subscriber.addTransceiver(copy, { direction: 'sendonly' });
    // Else the library may give its place to a line of another kind, which no browser accepts.
    line.usedForSender = true;
    const outlet = { line, copy, isFree: false };
    this.outlets.push(outlet);
    return outlet;
  }

  private unsubscribe(sid: string) {
    this.awaited.delete(sid);
    this.received.get(sid)?.stop();
    if (this.received.delete(sid)) this.offer();
  }

  /** One at a time, each after the answer to the last. */
  private offer() {
    this.needsOffer = true;
    this.work = this.work
      .then(async () => {
        if (this.isOffering || this.isConnecting || !this.needsOffer) return;
        this.isOffering = true;
        this.needsOffer = false;
        this.offers += 1;
        askNobodyOutside(this.subscriber);
        await this.subscriber.setLocalDescription(await this.subscriber.createOffer());
        const midToTrackId = Object.fromEntries([...this.received].map(([sid, { line }]) => [line.mid ?? '', sid]));
        // A line that rests is no refused one: that would close the connection with the last.
        const sdp = this.subscriber.localDescription!.sdp.replace(/^(m=\w+) 0 /gm, '$1 9 ');
        this.send({ case: 'offer', value: { type: 'offer', sdp, id: this.offers, midToTrackId } });
      })
      .catch((error) => console.error('[media]', error));
  }

  /** Sends the other side away; it is not to come back by itself. */
  dismiss(reason: DisconnectReason) {
    this.send({ case: 'leave', value: { reason, action: LeaveRequest_Action.DISCONNECT } });
    this.parts.hangUp();
  }

  close() {
    for (const { stop } of this.received.values()) stop();
    this.received.clear();
    this.tracks.clear();
    void this.publisher.close();
    void this.subscriber.close();
  }
}
