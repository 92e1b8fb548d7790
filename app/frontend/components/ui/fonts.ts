import { vynFonts } from '#/native-package';

export const UI_FONT_FAMILY = 'IBM Plex Sans';
/** Handwritten scores and grades. */
export const HAND_FONT_FAMILY = 'Caveat';

let done = false;

/** Makes the app's fonts known to every text. Without them the phone's own font stands in. */
export function setupUiFont() {
  if (done) return;
  done = true;
  vynFonts.registerFont(HAND_FONT_FAMILY, 'asset://fonts/Caveat-Bold.ttf');
  vynFonts.registerFont(UI_FONT_FAMILY, 'asset://fonts/IBMPlexSans-Variable.ttf');
}
