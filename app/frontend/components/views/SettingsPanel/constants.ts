/** What the settings offer, and the engine's codes for it. Backgrounds are in `#/lib/backgrounds`. */

export const PANEL_W = 380;

export const GRID_TYPE = {
  /** Hides the grid. */
  None: -1,
  Dot: 0,
  Square: 1,
  Isometric: 2,
  Lines: 3,
  Triangle: 4,
  Perspective1: 5,
  Perspective2: 6,
  Perspective3: 7,
} as const;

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
export const OWN_SIZE = 99;
export const A4 = 1;
export const FULL_HD = 22;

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
export const LONG_PRESS_CODES = { DoNothing: 0, LastUsed: 1, ItemPicker: 1, ColorPicker: 2 } as const;
export type LongPressBehavior = keyof typeof LONG_PRESS_CODES;

export const FINGER_ACTION_CODES = { DoNothing: 0, ActiveTool: 1, Pan: 2, Nudge: 4 } as const;
export type OneFingerAction = keyof typeof FINGER_ACTION_CODES;

export type SelectType = 'Rect' | 'Lasso';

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
