/** What the labs tell native views and panels. */

/** A JSON list of the selected items that are apparatus, in the order of selection. */
export const LABS_SELECTED = 'labs:selectedIds';
/** Raised by every change of the apparatus known. */
export const LABS_REV = 'labs:rev';
/** Drag handles and helper lines of the one selected piece, in dp on the screen. */
export const LABS_HANDLES = 'labs:handles';
/** Degrees, 0 to 360, of the first selected piece. */
export const LABS_ROTATION = 'labs:rotationDeg';
/** Counts the drawings shown while a piece is being turned. */
export const LABS_LIVE_RENDERS = 'labs:liveRenders';
/** 1 while a slider of the properties panel is dragged. */
export const LABS_OVERLAY_HIDDEN = 'labs:overlayHidden';
