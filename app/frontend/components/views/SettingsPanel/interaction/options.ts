/** What the interaction settings offer, in the order in which they are shown. */
import type { CircularPickerOption } from '#/components/ui/CircularPicker';
import type {
  AuxiliaryButtonActionKind,
  LongPressBehavior,
  MultiTapOption,
  OneFingerAction,
  SelectType,
} from '../constants';
import { actionIcons as icons } from './icons';

/**
 * V is the union of values that a setting can take, so a value outside it fails type checking. The
 * compiler does not notice a union member that a list leaves out.
 */
type Options<V> = readonly CircularPickerOption<V>[];

/**
 * DoNothing is more than one code among others: INTERACTION_PUSHES switches the long press off for
 * it and on for the other three. Those are then told apart by their entry in LONG_PRESS_CODES.
 */
export const LONG_PRESS_OPTIONS: Options<LongPressBehavior> = [
  { value: 'DoNothing', label: 'Do Nothing', icon: icons.nothing },
  { value: 'LastUsed', label: 'Last Used', icon: icons.tap },
  { value: 'ItemPicker', label: 'Item Picker', icon: icons.picker },
  { value: 'ColorPicker', label: 'Color Picker', icon: icons.colors },
];

/**
 * The values are looked up in FINGER_ACTION_CODES before they go to the engine, with ActiveTool
 * standing in for one that has no code there.
 */
export const ONE_FINGER_OPTIONS: Options<OneFingerAction> = [
  { value: 'DoNothing', label: 'Do Nothing', icon: icons.nothing },
  { value: 'ActiveTool', label: 'Active Tool', icon: icons.pen },
  { value: 'Pan', label: 'Pan', icon: icons.hand },
  { value: 'Nudge', label: 'Nudge', icon: icons.nudge },
];

/**
 * The engine gets these as a lasso mode of 1 or 0, decided by comparing with 'Lasso'. A third
 * entry would therefore act like Rect until that push is changed too.
 */
export const SELECT_OPTIONS: Options<SelectType> = [
  { value: 'Rect', label: 'Rect', icon: icons.select },
  { value: 'Lasso', label: 'Lasso', icon: icons.lasso },
];

/**
 * Shared by the pickers for two, three and four fingers. The values are not interchangeable with
 * those of the stylus buttons, even under the same label: Colors is ToggleColorWheel here but
 * ToggleColors in CLICK_OPTIONS, and Toggle UI is ToggleInterface here but ToggleUI there.
 */
export const MULTI_TAP_OPTIONS: Options<MultiTapOption> = [
  { value: 'DoNothing', label: 'Do Nothing', icon: icons.nothing },
  { value: 'Undo', label: 'Undo', icon: icons.undo },
  { value: 'Redo', label: 'Redo', icon: icons.redo },
  { value: 'SelectAll', label: 'Select All', icon: icons.select },
  { value: 'ToggleLayers', label: 'Layers', icon: icons.layers },
  { value: 'ToggleInspector', label: 'Inspector', icon: icons.inspector },
  { value: 'ToggleColorWheel', label: 'Colors', icon: icons.colors },
  { value: 'ToggleInterface', label: 'Toggle UI', icon: icons.toggle },
  { value: 'ToggleCanvasRotation', label: 'Rotation', icon: icons.rotate },
  { value: 'ToggleCanvasZoom', label: 'Zoom', icon: icons.zoom },
  { value: 'TogglePrecisionGuide', label: 'Precision', icon: icons.compass },
  { value: 'ConfigureActiveTool', label: 'Configure', icon: icons.settings },
];

/** What one click of a stylus button does. */
export const CLICK_OPTIONS: Options<AuxiliaryButtonActionKind> = [
  { value: 'DoNothing', label: 'Do Nothing', icon: icons.nothing },
  { value: 'Undo', label: 'Undo', icon: icons.undo },
  { value: 'Redo', label: 'Redo', icon: icons.redo },
  { value: 'ToggleLayers', label: 'Layers', icon: icons.layers },
  { value: 'ToggleInspector', label: 'Inspector', icon: icons.inspector },
  { value: 'ToggleSettings', label: 'Settings', icon: icons.settings },
  { value: 'ToggleColors', label: 'Colors', icon: icons.colors },
  { value: 'ToggleUI', label: 'Toggle UI', icon: icons.toggle },
];

/** What lasts while a stylus button is held. */
export const HOLD_OPTIONS: Options<AuxiliaryButtonActionKind> = [
  { value: 'Picker', label: 'Picker', icon: icons.picker },
  { value: 'Pan', label: 'Pan', icon: icons.hand },
  { value: 'SoftMask', label: 'Soft Mask', icon: icons.softMask },
  { value: 'HardMask', label: 'Hard Mask', icon: icons.hardMask },
  { value: 'Slice', label: 'Slice', icon: icons.slice },
  { value: 'Nudge', label: 'Nudge', icon: icons.nudge },
  { value: 'Rotate', label: 'Rotate', icon: icons.rotate },
  { value: 'Zoom', label: 'Zoom', icon: icons.zoom },
];
