/** How hands, pens and quality behave until the script says otherwise. */
import type { ToolSettings } from '../model.ts';
import { START_RATE } from '../render/pace.ts';

const { target, preview } = START_RATE;

export const newToolSettings = (): ToolSettings => ({
  mode: 0,
  singleFingerPan: false,
  lasso: false,
  nudgeRadius: 120,
  slice: { erasers: false, activeLayerOnly: false, locked: false },
  fingerAction: 1,
  lockZoom: false,
  lockRotation: false,
  lockPan: false,
  zoomSnap: true,
  rotationSnap: true,
  longPress: { enabled: true, delay: 0.5, action: 1, stylus: true, highlight: true },
  selectionDrag: true,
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
