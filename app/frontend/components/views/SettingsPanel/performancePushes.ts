/*
 * Maps performance settings to the engine calls that carry them over. An entry names the setting
 * keys it depends on, and its `push` reads those from the settings and hands them to the engine.
 * The persistence code runs the whole table through `pushAll` to give an engine the user's
 * choices. Setters called with `?.` are skipped on an engine that lacks them.
 */
import { applyRenderQuality } from '#/lib/rasterCap';
import { AUTO_QUALITY } from '#/native-package/engineCodes';
import { calibrationFromDiagonal } from './calibration';
import type { EnginePush } from './enginePush';
import type { SettingsState } from './settingsStore';

/**
 * Adding works as a bit mask only while the `AUTO_QUALITY` values are distinct single bits. With
 * all four switches off the mask is 0.
 */
const autoQualityMask = (settings: SettingsState) =>
  (settings.autoQualityViewport ? AUTO_QUALITY.View : 0) +
  (settings.autoQualityWet ? AUTO_QUALITY.LiveStroke : 0) +
  (settings.autoQualityPreview ? AUTO_QUALITY.NudgeAndSlice : 0) +
  (settings.autoQualitySelection ? AUTO_QUALITY.Selection : 0);

export const PERFORMANCE_PUSHES: readonly EnginePush[] = [
  { keys: ['renderScale'], push: (engine, { renderScale }) => applyRenderQuality(engine, renderScale) },
  { keys: ['wetScale'], push: (engine, { wetScale }) => engine.setWetScale?.(wetScale) },
  { keys: ['targetFps'], push: (engine, { targetFps }) => engine.setTargetFps(targetFps) },
  { keys: ['maxFps'], push: (engine, { maxFps }) => engine.setMaxFps(maxFps) },
  { keys: ['resizeFps'], push: (engine, { resizeFps }) => engine.setResizeFps?.(resizeFps) },
  { keys: ['nudgeFps'], push: (engine, { nudgeFps }) => engine.setNudgeFps?.(nudgeFps) },
  { keys: ['sliceFps'], push: (engine, { sliceFps }) => engine.setSliceFps?.(sliceFps) },
  { keys: ['viewportFps'], push: (engine, { viewportFps }) => engine.setViewportFps?.(viewportFps) },
  { keys: ['snapshotMode'], push: (engine, { snapshotMode }) => engine.setSnapshotMode(snapshotMode ? 1 : 0) },
  {
    keys: ['liveInstanceCeilingM'],
    push: (engine, { liveInstanceCeilingM }) => engine.setLiveInstanceCeiling?.(liveInstanceCeilingM),
  },
  {
    keys: ['autoQualityViewport', 'autoQualityWet', 'autoQualityPreview', 'autoQualitySelection'],
    // The engine takes the four switches as one number, so a change of one sends the others along.
    push: (engine, settings) => engine.setAutoQuality?.(autoQualityMask(settings)),
  },
  { keys: ['strokePrediction'], push: (engine, { strokePrediction }) => engine.setLivePrediction?.(strokePrediction) },
  {
    keys: ['debugRebuildFlash'],
    push: (engine, { debugRebuildFlash }) => engine.setDebugRebuildFlash?.(debugRebuildFlash),
  },
  {
    keys: ['screenDiagonalInches'],
    push(engine, { screenDiagonalInches }) {
      const cssPxPerCm = calibrationFromDiagonal(screenDiagonalInches);
      // A result of 0.1 or less, or NaN, is not sent, and the engine keeps the calibration it has.
      if (cssPxPerCm > 0.1) engine.setCmCalibration?.(cssPxPerCm);
    },
  },
];
