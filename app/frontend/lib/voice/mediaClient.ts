import type { Participant, Room, TrackPublication } from 'livekit-client';
import { ensureVoiceGlobals } from './voiceGlobals';

/** The client of the media server: large, and wanted in rooms only. */
export async function loadMediaClient() {
  ensureVoiceGlobals();
  return import('livekit-client');
}

/** One for sending and one for receiving, as every media server knows them. */
export const TWO_CONNECTIONS = { singlePeerConnection: false };

/** One camera's picture, as the video view takes it. */
export interface VideoTrackRef {
  participant: Participant;
  publication: TrackPublication;
  source: 'camera';
}

interface Transport {
  getStats(): Promise<RTCStatsReport> | undefined;
}

/** The room's two connections, for their statistics. */
export const connectionsOf = (room: Room | null): { publisher?: Transport; subscriber?: Transport } =>
  room?.engine?.pcManager ?? {};
