/**
 * Which of a speaker's two voices is heard: their own, or the copy that the room's filter has cleaned of noise. A copy
 * is hushed until it is known to carry the voice, and the own one is silent from then on.
 */
import type { RemoteParticipant, RemoteTrack, RemoteTrackPublication } from 'livekit-client';

const AGENT = 'voice-filter-agent-';
const CLEAN = 'clean-';
const CLEAN_RMS = 0.004;
const CLEAN_SILENCE_MS = 3000;
const LISTEN_MS = 500;
/** Beside the own voice nobody hears it. At 0 nothing could be measured: levels are those that are played. */
const HUSHED = 0.01;

export const isFilterAgent = (identity: string) => identity.startsWith(AGENT);

/** Whose cleaned voice this is; null for every other track. */
export const cleanTargetOf = (identity: string, trackName: string): string | null =>
  isFilterAgent(identity) && trackName.startsWith(CLEAN) ? trackName.slice(CLEAN.length) : null;

/** Reports how loud a track is, from 0 to 1; the result ends that. */
function watchTrackEnergy(track: RemoteTrack, report: (level: number) => void): () => void {
  let isWatched = true;
  const timer = setInterval(async () => {
    const stats = await track.getRTCStatsReport().catch(() => undefined);
    // What was measured last must not speak for a track that is gone.
    if (!isWatched) return;
    for (const entry of stats?.values() ?? []) if (entry.type === 'inbound-rtp') report(entry.audioLevel ?? 0);
  }, LISTEN_MS);
  return () => {
    isWatched = false;
    clearInterval(timer);
  };
}

interface RoutingParts {
  isSpeaking(identity: string): boolean;
  /** Whose cleaned voice is heard. */
  onRouting(identities: string[]): void;
}

export function createVoiceRouting({ isSpeaking, onRouting }: RoutingParts) {
  const raw = new Map<string, RemoteTrackPublication>();
  const clean = new Map<string, { publication: RemoteTrackPublication; stop(): void }>();
  /** When their cleaned voice was last heard. */
  const proven = new Map<string, number>();
  let isOn = true;

  const play = ({ track }: RemoteTrackPublication, volume: number) => {
    try {
      if (track && 'setVolume' in track) (track as { setVolume(volume: number): void }).setVolume(isOn ? volume : 0);
    } catch {
      // That voice goes on as loud as it was.
    }
  };
  const cleanVolume = (identity: string) => (proven.has(identity) ? 1 : HUSHED);
  const refresh = () => {
    for (const [identity, publication] of raw) play(publication, proven.has(identity) ? 0 : 1);
    for (const [identity, { publication }] of clean) play(publication, cleanVolume(identity));
    onRouting([...proven.keys()]);
  };
  const hear = (identity: string) => (level: number) => {
    const heardAt = proven.get(identity);
    if (level / cleanVolume(identity) > CLEAN_RMS) proven.set(identity, Date.now());
    else if (heardAt !== undefined && Date.now() - heardAt >= CLEAN_SILENCE_MS && isSpeaking(identity)) {
      // The copy is silent while its speaker talks.
      proven.delete(identity);
    }
    if (proven.has(identity) !== (heardAt !== undefined)) refresh();
  };
  const forget = (identity: string) => {
    clean.get(identity)?.stop();
    clean.delete(identity);
    proven.delete(identity);
  };

  return {
    add(track: RemoteTrack, publication: RemoteTrackPublication, { identity }: RemoteParticipant) {
      const target = cleanTargetOf(identity, publication.trackName);
      if (target) {
        forget(target);
        clean.set(target, { publication, stop: watchTrackEnergy(track, hear(target)) });
      } else if (!isFilterAgent(identity)) raw.set(identity, publication);
      refresh();
    },
    remove(publication: RemoteTrackPublication, { identity }: RemoteParticipant) {
      const target = cleanTargetOf(identity, publication.trackName);
      if (target) {
        if (clean.get(target)?.publication === publication) forget(target);
      } else if (raw.get(identity) === publication) raw.delete(identity);
      refresh();
    },
    setSpeakerOn(on: boolean) {
      isOn = on;
      refresh();
    },
    clear() {
      for (const identity of [...clean.keys()]) forget(identity);
      raw.clear();
    },
  };
}
