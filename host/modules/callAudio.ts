import type { VynCallAudio } from '#/native-package/moduleTypes';

/** A voice as the media client hands it over. */
interface Voice {
  attach(): HTMLMediaElement;
  detach(): HTMLMediaElement[];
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
      const resume = () => void (room as { startAudio(): Promise<void> }).startAudio().catch(() => {});
      window.addEventListener('pointerdown', resume, { once: true, capture: true });
    },
  };
}
