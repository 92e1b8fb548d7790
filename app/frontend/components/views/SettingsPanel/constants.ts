/** What the settings offer, and the engine's codes for it. Backgrounds are in `#/lib/canvas/backgrounds`. */
import { ARTBOARD_PRESET, FINGER_ACTION, GRID_TYPE, LONG_PRESS_ACTION } from '#/native-package/engineCodes';

export const PANEL_W = 380;

/**
 * Passed on so that `controls/gridDrawing.ts` keys its drawings by the same codes as the options
 * below.
 */
export { GRID_TYPE };

/**
 * `type` is the code and `label` the words for it. A type added here without a drawing in
 * `gridDrawing.ts` shows one diagonal line on its tile.
 */
export const GRID_OPTIONS = [
  { type: GRID_TYPE.Dot, label: 'Dot' },
  { type: GRID_TYPE.Square, label: 'Graph' },
  { type: GRID_TYPE.Isometric, label: 'Isometric' },
  { type: GRID_TYPE.Lines, label: 'Lined' },
  { type: GRID_TYPE.Triangle, label: 'Triangle' },
  { type: GRID_TYPE.Perspective1, label: '1-Point' },
  { type: GRID_TYPE.Perspective2, label: '2-Point' },
  { type: GRID_TYPE.Perspective3, label: '3-Point' },
] as const;

/** The engine's code for an artboard of any other size than its presets'. */
export const OWN_SIZE = ARTBOARD_PRESET.OwnSize;

/**
 * `sublabel` repeats `scale` as text for the first three steps only, so a changed scale there
 * needs its text changed too.
 */
export const RENDER_QUALITY_STEPS = [
  { id: 'sd', label: 'SD', sublabel: '0.25×', scale: 0.25 },
  { id: 'hd', label: 'HD', sublabel: '0.5×', scale: 0.5 },
  { id: 'fhd', label: 'FHD', sublabel: '0.75×', scale: 0.75 },
  { id: '1x', label: '1×', sublabel: 'Native', scale: 1 },
  { id: '1_5x', label: '1.5×', sublabel: 'Crisp', scale: 1.5 },
  { id: '2x', label: '2×', sublabel: 'Max', scale: 2 },
] as const;

export const FPS_OPTIONS = [60, 120, 180, 240] as const;

/** What a long press does, by the engine's code for it. */
export const LONG_PRESS_CODES = {
  DoNothing: LONG_PRESS_ACTION.DoNothing,
  LastUsed: LONG_PRESS_ACTION.SelectItem,
  ItemPicker: LONG_PRESS_ACTION.SelectItem,
  ColorPicker: LONG_PRESS_ACTION.PickColor,
} as const;
/**
 * The name says more than the code: LastUsed and ItemPicker share one code, so a code alone cannot
 * tell which of them was chosen.
 */
export type LongPressBehavior = keyof typeof LONG_PRESS_CODES;

/**
 * The engine's own table under another name; an action added there widens `OneFingerAction` too.
 */
export const FINGER_ACTION_CODES = FINGER_ACTION;
export type OneFingerAction = keyof typeof FINGER_ACTION_CODES;

export type SelectType = 'Rect' | 'Lasso';

/**
 * Not interchangeable with `AUXILIARY_BUTTON_ACTIONS`: ToggleInterface and ToggleColorWheel occur
 * only here, ToggleUI and ToggleColors only there.
 */
export const MULTI_TAP_OPTIONS = [
  'DoNothing',
  'Undo',
  'Redo',
  'SelectAll',
  'ToggleLayers',
  'ToggleInspector',
  'ToggleColorWheel',
  'ToggleInterface',
  'ToggleCanvasRotation',
  'ToggleCanvasZoom',
  'TogglePrecisionGuide',
  'ConfigureActiveTool',
] as const;
/**
 * Derived from the list, so a name removed there fails type checking wherever it is still used.
 */
export type MultiTapOption = (typeof MULTI_TAP_OPTIONS)[number];

export const AUXILIARY_BUTTON_ACTIONS = [
  'DoNothing',
  'Undo',
  'Redo',
  'ToggleLayers',
  'ToggleInspector',
  'ToggleSettings',
  'ToggleColors',
  'ToggleUI',
  'Picker',
  'Pan',
  'SoftMask',
  'HardMask',
  'Slice',
  'Nudge',
  'Rotate',
  'Zoom',
] as const;
export type AuxiliaryButtonActionKind = (typeof AUXILIARY_BUTTON_ACTIONS)[number];
