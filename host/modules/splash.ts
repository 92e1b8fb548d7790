import type { VynSplashScreen } from '#/native-package/moduleTypes';

const FADE_MS = 200;
/** Read by the page before it shows anything. */
const NIGHT = 'vyn-night';

export function createSplashModule(): VynSplashScreen {
  return {
    async hide() {
      const picture = document.getElementById('splash');
      if (!picture) return;
      picture.style.opacity = '0';
      picture.style.pointerEvents = 'none';
      // By the clock: a hidden page draws no frames, and the app waits for this.
      await new Promise((faded) => setTimeout(faded, FADE_MS));
      picture.remove();
    },
    setNightOverride: async (night) => localStorage.setItem(NIGHT, String(night)),
    clearNightOverride: async () => localStorage.removeItem(NIGHT),
  };
}
