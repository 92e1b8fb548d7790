/** How this user likes their calls; kept on the device. */
import { createVynStore } from '#/native-package';

const DEFAULTS = {
  /** Reactions of others float over the canvas. */
  showReactions: true,
  /** As moving pictures, where there is one. */
  animateReactions: true,
  /** Appended to hands that can take it. */
  skinTone: '',
  /** No video is received. */
  videoSaver: false,
  /** The own camera comes back as the class receives it. */
  studentView: false,
  videoLog: false,
  /** The class video floats over the canvas while the room panel is closed. */
  floatVideo: true,
};

export const collabSettingsStore = createVynStore('collabSettings', DEFAULTS, { persist: true });

export const useCollabSetting = <Key extends keyof typeof DEFAULTS>(key: Key) => collabSettingsStore.use(key);

export const SKIN_TONE_OPTIONS = [
  { label: 'Default', value: '', emoji: '👋' },
  { label: 'Light', value: '🏻', emoji: '👋🏻' },
  { label: 'Medium-light', value: '🏼', emoji: '👋🏼' },
  { label: 'Medium', value: '🏽', emoji: '👋🏽' },
  { label: 'Medium-dark', value: '🏾', emoji: '👋🏾' },
  { label: 'Dark', value: '🏿', emoji: '👋🏿' },
] as const;

const TONED = new Set(['👍', '👏', '✊', '👋', '🙌', '👎']);

export const withSkinTone = (emoji: string, tone: string): string => (tone && TONED.has(emoji) ? emoji + tone : emoji);

export function splitSkinTone(text: string): { base: string; tone: string } {
  const tone = SKIN_TONE_OPTIONS.find(({ value }) => value && text.endsWith(value))?.value ?? '';
  return { base: text.slice(0, text.length - tone.length), tone };
}

/** The place in `SKIN_TONE_OPTIONS`; an unknown tone counts as none. */
export const skinToneIndex = (tone: string): number =>
  Math.max(
    0,
    SKIN_TONE_OPTIONS.findIndex(({ value }) => value === tone),
  );
