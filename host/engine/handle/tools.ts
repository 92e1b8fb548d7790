/** Tools, input, brushes, colour and quality. */
import { AUTO_QUALITY } from '#/native-package/engineCodes';
import type { VynEngine } from '#/native-package/engineTypes';
import type { Modules } from '../assemble.ts';
import { bakeAhead, bakeBrushPreview, fetchBrushPreview } from '../export/brushPreview.ts';
import { dropBrushPictures } from '../madePictures.ts';
import { asBytes, isOn } from './convert.ts';

/**
 * NaN and 0 both fall back to `low` before the limits apply, as Math.max would pass NaN on. With
 * limits 5 and 300, NaN gives 5 and 500 gives 300.
 */
const within = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value || low));

export function toolCalls(modules: Modules) {
  const { core, tools, brush, inker, workspace, screen } = modules;
  const { shelf } = core;
  // Like the shelf, the rates are held from the start, so they have to be changed in place and not
  // replaced.
  const { rates } = tools;

  // A brush on the shelf is drawn here from its record; for any other id the preview is fetched.
  // Both ways end in a promise.
  const bake = async (id: string) => {
    const record = shelf.get(id);
    return record ? bakeBrushPreview(inker, record) : fetchBrushPreview(id);
  };

  return {
    setToolMode: core.setToolMode,
    setSingleFingerPan(on) {
      tools.singleFingerPan = isOn(on);
    },
    setLassoMode(mode) {
      tools.lasso = isOn(mode);
    },
    setNudgeRadius(radius) {
      tools.nudgeRadius = within(radius, 5, 300);
    },
    getNudgeRadius: () => tools.nudgeRadius,
    setSliceSettings(erasers, activeLayerOnly, locked) {
      // The settings are replaced as a whole, so whoever uses them has to read tools.slice anew
      // and not hold on to it.
      tools.slice = { erasers: isOn(erasers), activeLayerOnly: isOn(activeLayerOnly), locked: isOn(locked) };
    },
    setFingerAction(code) {
      tools.fingerAction = code;
    },
    setLongPressEnabled(on) {
      tools.longPress.enabled = on;
    },
    setLongPressDelay(seconds) {
      // A delay of 0 or NaN becomes 0.05 seconds, so a long press never falls together with the
      // touch itself.
      tools.longPress.delay = within(seconds, 0.05, 10);
    },
    setLongPressAction(code) {
      tools.longPress.action = code;
    },
    setHighlightSelection(on) {
      tools.longPress.highlight = on;
    },
    setSelectionDragEnabled(on) {
      tools.selectionDrag = on;
    },
    setArtboardDragEnabled(on) {
      tools.artboardDrag = on;
    },
    spendTap() {
      tools.tapSpent = true;
    },
    setDrawAndHoldEnabled(on) {
      tools.drawAndHold.enabled = on;
    },
    setDrawAndHoldDelay(seconds) {
      tools.drawAndHold.delay = within(seconds, 0.05, 10);
    },
    setPressureEnabled(on) {
      tools.pressure.enabled = on;
    },
    setPressureRange(min, max) {
      Object.assign(tools.pressure, { min, max });
    },
    setTiltEnabled(on) {
      tools.tilt = on;
    },
    setStylusLongPressEnabled(on) {
      tools.longPress.stylus = on;
    },
    // Always 0, which means no cap.
    setStrokeInputCapFps() {},

    loadBrushPacks: shelf.load,
    getBrushesJson: () => JSON.stringify(shelf.brushes),
    selectBrush: brush.select,
    getActiveBrushId: () => brush.id,
    getActiveBrushName: () => brush.name,
    // A width of 0, below 0 or NaN is ignored and the old one stays. Opacity and smoothness are
    // brought into their range instead.
    setWidth: (width) => width > 0 && brush.set({ width }),
    getWidth: () => brush.state.width,
    setOpacity: (opacity) => brush.set({ opacity: within(opacity, 0, 1) }),
    getOpacity: () => brush.state.opacity,
    setSmoothness: (smoothness) => brush.set({ smoothness: within(smoothness, 0, 1) }),
    getSmoothness: () => brush.state.smoothness,
    setColor: (r, g, b, a) => brush.setColor(r, g, b, a),
    getColorR: () => brush.state.color[0],
    getColorG: () => brush.state.color[1],
    getColorB: () => brush.state.color[2],
    // Alpha comes from the brush itself and not from the colour list that the other three parts
    // are read from.
    getColorA: () => brush.alpha,
    resetBrush: brush.reset,
    // The answer is a number, -1 for a pack that was not installed, so a plain test for truth
    // would take failure for success.
    installBrushPack: (pack) => (shelf.install(asBytes(pack)) ? 1 : -1),
    // The fonts are shipped.
    installMathFonts: () => 1,
    getUserBrushStates: brush.keptText,
    applyUserBrushStates: brush.applyKept,
    loadBakedBrushPreview: bake,
    // Ahead of time only what can be made here: the others come when somebody looks at them.
    loadBakedBrushPreviews(ids) {
      // There is one id to a line. An id that is not on the shelf gives an empty list, which
      // flatMap drops, while the others keep their order.
      const brushes = ids.split('\n').flatMap((id) => shelf.get(id) ?? []);
      // A function is passed and not a value, so that bakeAhead can ask again while it works.
      // Without a display the answer is false.
      return bakeAhead(inker, brushes, () => screen.display?.gestureActive === true);
    },
    // All that is kept and can be made again. Previews on the screen are not to stay empty until the next start.
    clearStore: async () => void (await Promise.all(dropBrushPictures().map(bake))),

    // The target and the maximum are stored as they come, while the rates for resizing, nudging,
    // slicing and the viewport are held between 5 and 120.
    setTargetFps(fps) {
      rates.target = fps;
    },
    getTargetFps: () => rates.target,
    setMaxFps(fps) {
      rates.max = fps;
    },
    getMaxFps: () => rates.max,
    setResizeFps(fps) {
      rates.resize = within(fps, 5, 120);
    },
    getResizeFps: () => rates.resize,
    setNudgeFps(fps) {
      rates.nudge = within(fps, 5, 120);
    },
    getNudgeFps: () => rates.nudge,
    setSliceFps(fps) {
      rates.slice = within(fps, 5, 120);
    },
    getSliceFps: () => rates.slice,
    setViewportFps(fps) {
      rates.viewport = within(fps, 5, 120);
    },
    getViewportFps: () => rates.viewport,
    setWetScale(scale) {
      // The scale can lower the size to a quarter but never raise it above 1.
      tools.wetScale = within(scale, 0.25, 1);
    },
    setSnapshotMode(on) {
      tools.snapshot = isOn(on);
    },
    // What is selected moves as one picture, at any size of drawing: there is no budget to keep and nothing to coarsen.
    setLiveInstanceCeiling() {},
    setAutoQuality(mask) {
      // Only the one bit for the live stroke is looked at; whatever else the mask holds changes
      // nothing here.
      tools.adaptsWet = (mask & AUTO_QUALITY.LiveStroke) !== 0;
    },
    setLivePrediction(on) {
      tools.prediction = on;
    },
    setDebugRebuildFlash() {},
    setCmCalibration: workspace.setCalibration,
    getCmCalibration: () => workspace.unitsPerCm,
  } satisfies Partial<VynEngine>;
}
