/** The value slots through which the canvas chrome is coordinated: 1 = open or shown, 0 = closed, unless stated. */
export const DIALOG_ASSETS = 'ui:dialogAssets';
export const DIALOG_EXPORT = 'ui:dialogExport';
export const DIALOG_INBOX = 'ui:dialogInbox';
/** A side panel covers the chrome (on short windows): top bar and pills slide out of its way. */
export const CHROME_RETRACT = 'ui:chromeRetract';
export const TCX_PILL_DRAW = 'ui:tcx:draw';
export const TCX_PILL_TEXT = 'ui:tcx:text';
export const TCX_PILL_SELMODE = 'ui:tcx:selMode';
export const TCX_PILL_SELACT = 'ui:tcx:selAct';
/** The number of selected items. */
export const TCX_SEL_COUNT = 'ui:tcx:selCount';
/** 0 at each new engine, 1 once it has drawn what it was given: the start-up veil drops. */
export const BOOT_VEIL_RELEASE = 'ui:bootVeilRelease';
/** Where the puck stands: top or bottom, left or right. */
export const PUCK_CORNER = 'ui:puckCorner';
export const PUCK_CORNER_CODE = { tl: 0, tr: 1, bl: 2, br: 3 } as const;
export const LIVE_MIC_LEVEL = 'live:micLevel';
export const LIVE_MIC_BANDS = 16;
export const LIVE_MIC_BAND = (i: number) => `live:micBand${i}`;
/** The colour that the pen draws with, 0xRRGGBB; the puck's centre shows it. */
export const PEN_COLOR = '__ccVynColor';
