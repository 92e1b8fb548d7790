/** The value slots in which the engine keeps the canvas view. */
export const VIEW_ZOOM = '__viewZoom';
/** Pan in surface pixels: dp times the pixel ratio. */
export const VIEW_PAN_X = '__viewPanX';
export const VIEW_PAN_Y = '__viewPanY';
/** Radians. */
export const VIEW_ROTATION = '__viewRotation';
/** Where the zoom slider stands, 0 to 1. The slider writes it, not the engine. */
export const VIEW_ZOOM_T = '__viewZoomT';

export const RAD_TO_DEG = 180 / Math.PI;
