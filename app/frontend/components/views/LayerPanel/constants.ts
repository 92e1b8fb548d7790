/** Lengths in dp, colours that are the same in both schemes. */
import { appCSSVariables } from '#/styling/theme';

export const PANEL_W = 380;
export const ROW_H = 54;
export const ITEM_ROW_H = 36;

/** Long side of a layer's picture. */
export const THUMB_MAX = 50;
export const THUMBS_PER_FRAME = 2;

export const SWIPE_BTN_W = 56;
/** Both buttons on the left. */
export const LEFT_REST_OPEN = 112;
/** Buttons on the right. */
export const ACTION_W = 44;
/** Beyond the open width; farther, the release runs the side's first action. */
export const ARM_OVERSHOOT = 50;
export const DELETE_SWEEP_MS = 180;

export const PANEL_REST_BG = '#f3f4f6';
export const HIDE_ARMED_BG = '#1e1b4b';
export const DELETE_ARMED_BG = '#c0392b';

/** Icons on `PANEL_REST_BG`, which is as light in the dark scheme: there the scheme's own would not be seen. */
export const ACTION_ACCENT = appCSSVariables.light['active-foreground'];
export const ACTION_PLAIN = appCSSVariables.light['text-secondary'];
