import type { VynCallAudio } from '#/native-package/moduleTypes';

/** A voice as the media client hands it over. */
interface Voice {
  attach(): HTMLMediaElement;
}

/** All that is heard in a room. */
interface Voices {
  startAudio(): Promise<void>;
  canPlaybackAudio: boolean;
}

/** The browser sets up calls by itself, but hears nothing before the page plays it. */
export function createCallAudioModule(): VynCallAudio {
  /** By voice: the media client forgets its players before it tells that a voice has ended. */
  const players = new WeakMap<object, HTMLMediaElement>();
  return {
    configure: async () => {},
    start: async () => {},
    stop: async () => {},
    play(track) {
      const player = (track as Voice).attach();
      player.hidden = true;
      document.body.append(player);
      players.set(track, player);
    },
    silence: (track) => players.get(track)?.remove(),
    resumeAtPress(room) {
      const voices = room as Voices;
      const waiting = new AbortController();
      const resume = async () => {
        // Not every press counts with every browser: the next one may.
        await voices.startAudio().catch(() => {});
        if (voices.canPlaybackAudio) waiting.abort();
      };
      // A finger counts when it leaves the glass.
      for (const press of ['pointerup', 'keydown']) {
        window.addEventListener(press, resume, { capture: true, signal: waiting.signal });
      }
    },
  };
}
