/** How hands, pens and quality behave until the script says otherwise. */
import { FINGER_ACTION, LONG_PRESS_ACTION, TOOL_MODE } from '#/native-package/engineCodes';
import type { ToolSettings } from '../model.ts';
import { START_RATE } from '../render/pace.ts';

/**
 * The target also serves as the first upper limit; resizing, nudging, slicing and moving the view
 * all start at the preview rate.
 */
const { target, preview } = START_RATE;

/**
 * Builds new nested objects at each call. The brush in hand is written straight into the brush
 * object of these settings, so a shared constant would carry one canvas's width and colour over to
 * the next.
 */
export const newToolSettings = (): ToolSettings => ({
  mode: TOOL_MODE.Draw,
  singleFingerPan: false,
  lasso: false,
  nudgeRadius: 120,
  slice: { erasers: false, activeLayerOnly: false, locked: false },
  fingerAction: FINGER_ACTION.ActiveTool,
  lockZoom: false,
  lockRotation: false,
  lockPan: false,
  zoomSnap: true,
  rotationSnap: true,
  longPress: { enabled: true, delay: 0.5, action: LONG_PRESS_ACTION.SelectItem, stylus: true, highlight: true },
  selectionDrag: true,
  artboardDrag: false,
  tapSpent: false,
  drawAndHold: { enabled: true, delay: 0.4 },
  pressure: { enabled: true, min: 0, max: 1 },
  tilt: true,
  renderScale: 1,
  wetScale: 1,
  adaptsWet: true,
  rates: { target, max: target, resize: preview, nudge: preview, slice: preview, viewport: preview },
  snapshot: false,
  prediction: false,
  selectionOverlayHidden: false,
  followFrame: false,
  brush: { id: '', state: { brushId: '', width: 8, opacity: 1, smoothness: 0, color: [0, 0, 0] } },
});
