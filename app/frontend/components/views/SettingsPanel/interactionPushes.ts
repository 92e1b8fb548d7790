/*
 * Maps the interaction settings to the engine calls that put them into effect. Each entry pairs
 * the names of the settings it reads with a function that takes the engine and the settings and
 * converts units, codes or polarity on the way. seedInteractionToEngine hands the whole list to
 * pushAll, to bring an engine in line with the settings. Calls written with `?.` are skipped when
 * the engine lacks the method.
 */
import { FINGER_ACTION_CODES, LONG_PRESS_CODES } from './constants';
import type { EnginePush } from './enginePush';
import { setSettingsViewLocks } from './settingsPersistence';

/** The settings count milliseconds, the engine seconds. */
const seconds = (ms: number) => ms / 1000;

/**
 * `keys` must name each setting that its `push` reads, so extend both together.
 */
export const INTERACTION_PUSHES: readonly EnginePush[] = [
  {
    keys: ['twoFingerZoom', 'twoFingerRotation', 'viewPanLock'],
    // The settings say what is allowed, the locks what is forbidden, hence the negations;
    // viewPanLock is a lock already. All three travel in one call, so a change to one sends the
    // other two again.
    push: (engine, { twoFingerZoom, twoFingerRotation, viewPanLock }) =>
      setSettingsViewLocks(engine, !twoFingerZoom, !twoFingerRotation, viewPanLock),
  },
  { keys: ['twoFingerZoomSnap'], push: (engine, settings) => engine.setZoomSnap?.(settings.twoFingerZoomSnap) },
  {
    keys: ['twoFingerRotationSnap'],
    push: (engine, settings) => engine.setRotationSnap?.(settings.twoFingerRotationSnap),
  },
  {
    keys: ['tapHoldBehavior'],
    // tapHoldBehavior feeds two entries: this one decides whether a long press counts at all, the
    // one with setLongPressAction what it does.
    push: (engine, settings) => engine.setLongPressEnabled?.(settings.tapHoldBehavior !== 'DoNothing'),
  },
  {
    keys: ['tapHoldActivationTime'],
    push: (engine, settings) => engine.setLongPressDelay?.(seconds(settings.tapHoldActivationTime)),
  },
  {
    keys: ['tapHoldBehavior'],
    // DoNothing is dealt with by setLongPressEnabled. A behavior without a code falls back to
    // LastUsed, so the engine is not handed undefined.
    push: (engine, settings) =>
      engine.setLongPressAction?.(LONG_PRESS_CODES[settings.tapHoldBehavior] ?? LONG_PRESS_CODES.LastUsed),
  },
  {
    keys: ['tapHoldHighlightSelection'],
    push: (engine, settings) => engine.setHighlightSelection?.(settings.tapHoldHighlightSelection),
  },
  {
    keys: ['tapHoldDragAndDrop'],
    push: (engine, settings) => engine.setSelectionDragEnabled?.(settings.tapHoldDragAndDrop),
  },
  {
    keys: ['drawHoldShapeRecognition'],
    push: (engine, settings) => engine.setDrawAndHoldEnabled?.(settings.drawHoldShapeRecognition),
  },
  {
    keys: ['drawHoldActivationTime'],
    push: (engine, settings) => engine.setDrawAndHoldDelay?.(seconds(settings.drawHoldActivationTime)),
  },
  {
    keys: ['stylusPressureEnabled'],
    push: (engine, settings) => engine.setPressureEnabled?.(settings.stylusPressureEnabled),
  },
  {
    keys: ['stylusPressureMin', 'stylusPressureMax'],
    // Both ends go together, so moving one slider sends the whole range, as fractions from 0 to 1.
    push: (engine, settings) => engine.setPressureRange?.(settings.stylusPressureMin, settings.stylusPressureMax),
  },
  { keys: ['stylusTiltEnabled'], push: (engine, settings) => engine.setTiltEnabled?.(settings.stylusTiltEnabled) },
  {
    keys: ['stylusTapAndHoldEnabled'],
    push: (engine, settings) => engine.setStylusLongPressEnabled?.(settings.stylusTapAndHoldEnabled),
  },
  // No setting: input is never thinned out.
  { keys: [], push: (engine) => engine.setStrokeInputCapFps?.(0) },
  {
    keys: ['stylusArtboardDragEnabled'],
    push: (engine, settings) => engine.setArtboardDragEnabled?.(settings.stylusArtboardDragEnabled),
  },
  {
    keys: ['defaultSelectType'],
    push: (engine, settings) => engine.setLassoMode(settings.defaultSelectType === 'Lasso' ? 1 : 0),
  },
  {
    keys: ['oneFingerAction'],
    // An action without a code falls back to ActiveTool.
    push: (engine, settings) =>
      engine.setFingerAction?.(FINGER_ACTION_CODES[settings.oneFingerAction] ?? FINGER_ACTION_CODES.ActiveTool),
  },
];
