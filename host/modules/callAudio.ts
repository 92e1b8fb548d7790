import type { VynCallAudio } from '#/native-package/moduleTypes';

/** A voice as the media client hands it over. */
interface Voice {
  attach(): HTMLMediaElement;
  detach(): HTMLMediaElement[];
}

/** All that is heard in a room. */
interface Voices {
  startAudio(): Promise<void>;
  canPlaybackAudio: boolean;
}

/** The browser sets up calls by itself, but hears nothing before the page plays it. */
export function createCallAudioModule(): VynCallAudio {
  return {
    configure: async () => {},
    start: async () => {},
    stop: async () => {},
    play(track) {
      const player = (track as Voice).attach();
      player.hidden = true;
      document.body.append(player);
    },
    silence(track) {
      for (const player of (track as Voice).detach()) player.remove();
    },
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
