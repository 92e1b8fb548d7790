/** The user's settings: one record in memory for the whole run. Nothing native can bind to it. */
import { BG_PRESETS } from '#/lib/canvas/backgrounds';
import { create } from '#/native-package';
import { ARTBOARD_PRESET } from '#/native-package/engineCodes';
import {
  type AuxiliaryButtonActionKind,
  FPS_OPTIONS,
  GRID_TYPE,
  type LongPressBehavior,
  type MultiTapOption,
  type OneFingerAction,
  RENDER_QUALITY_STEPS,
  type SelectType,
} from './constants';

export interface SettingsState {
  isOpen: boolean;
  activeTab: 'workspace' | 'interaction' | 'performance' | 'account';
  /** The folder of the engine's background textures. */
  texturesBase: string;

  /** A preset's id, or "custom". */
  backgroundId: string;
  /** Red, green and blue, 0 to 1. */
  backgroundCustomRgb: readonly [number, number, number];

  gridEnabled: boolean;
  /** The type while it shows, also remembered while it is hidden: never `GRID_TYPE.None`. */
  gridType: number;
  /** Centimetres between the major lines; 0 = not read from the engine yet. */
  gridSpacing: number;
  gridSubdivisions: number;
  gridLineWeight: number;
  gridOpacity: number;
  gridAutoColor: boolean;
  gridLineColorMode: 'auto' | 'dark' | 'light';
  gridConfineToArtboard: boolean;

  artboardEnabled: boolean;
  /** One of `ARTBOARD_PRESET`. */
  artboardPreset: number;
  artboardOrientation: 'landscape' | 'portrait';
  artboardCustomWidth: number;
  artboardCustomHeight: number;
  artboardShowBorder: boolean;
  artboardDimOutside: boolean;
  artboardDimOpacity: number;

  /** What the user chose; the engine renders at this times its raster cap. */
  renderScale: number;
  wetScale: number;
  targetFps: number;
  maxFps: number;
  resizeFps: number;
  nudgeFps: number;
  sliceFps: number;
  viewportFps: number;
  snapshotMode: boolean;
  /** Millions. */
  liveInstanceCeilingM: number;
  autoQualityViewport: boolean;
  autoQualityWet: boolean;
  autoQualityPreview: boolean;
  autoQualitySelection: boolean;
  strokePrediction: boolean;
  renderBackend: string;
  debugRebuildFlash: boolean;
  /** 0 = not given: the engine knows its screen itself. */
  screenDiagonalInches: number;

  twoFingerZoom: boolean;
  twoFingerZoomSnap: boolean;
  twoFingerRotation: boolean;
  twoFingerRotationSnap: boolean;
  viewPanLock: boolean;
  tapHoldBehavior: LongPressBehavior;
  /** Milliseconds, as the other activation time. */
  tapHoldActivationTime: number;
  tapHoldHighlightSelection: boolean;
  tapHoldDragAndDrop: boolean;
  drawHoldShapeRecognition: boolean;
  drawHoldActivationTime: number;

  doubleTapAction: MultiTapOption;
  tripleTapAction: MultiTapOption;
  quadrupleTapAction: MultiTapOption;
  stylusPressureEnabled: boolean;
  stylusTiltEnabled: boolean;
  stylusTapAndHoldEnabled: boolean;
  stylusArtboardDragEnabled: boolean;
  stylusPressureMin: number;
  stylusPressureMax: number;
  /** By button: "d" + device + "-b" + bit. */
  stylusButtonActions: Readonly<Record<string, AuxiliaryButtonActionKind>>;
  /** The system has taken the side button's long press. */
  stylusButtonSystemOverride: boolean;

  oneFingerAction: OneFingerAction;
  defaultSelectType: SelectType;
  uiTheme: 'light' | 'dark' | 'system';
}

/** The order is that of the stored record. */
export const DEFAULT_SETTINGS: Readonly<SettingsState> = {
  isOpen: false,
  activeTab: 'workspace',
  texturesBase: '',

  backgroundId: BG_PRESETS[0].id,
  backgroundCustomRgb: [0.96, 0.87, 0.7],

  gridEnabled: false,
  gridType: GRID_TYPE.Square,
  gridSpacing: 0,
  gridSubdivisions: 4,
  gridLineWeight: 1.5,
  gridOpacity: 0.4,
  gridAutoColor: true,
  gridLineColorMode: 'auto',
  gridConfineToArtboard: false,

  artboardEnabled: false,
  artboardPreset: ARTBOARD_PRESET.Endless,
  artboardOrientation: 'landscape',
  artboardCustomWidth: 1920,
  artboardCustomHeight: 1080,
  artboardShowBorder: true,
  artboardDimOutside: true,
  artboardDimOpacity: 0.5,

  renderScale: RENDER_QUALITY_STEPS[2].scale,
  wetScale: 1,
  targetFps: FPS_OPTIONS[1],
  maxFps: FPS_OPTIONS[1],
  resizeFps: 30,
  nudgeFps: 30,
  sliceFps: 30,
  viewportFps: 30,
  snapshotMode: false,
  liveInstanceCeilingM: 6,
  autoQualityViewport: true,
  autoQualityWet: true,
  autoQualityPreview: true,
  autoQualitySelection: true,
  strokePrediction: false,
  renderBackend: 'webgpu',
  debugRebuildFlash: false,
  screenDiagonalInches: 0,

  twoFingerZoom: true,
  twoFingerZoomSnap: true,
  twoFingerRotation: true,
  twoFingerRotationSnap: true,
  viewPanLock: false,
  tapHoldBehavior: 'LastUsed',
  tapHoldActivationTime: 500,
  tapHoldHighlightSelection: true,
  tapHoldDragAndDrop: true,
  drawHoldShapeRecognition: true,
  drawHoldActivationTime: 400,

  doubleTapAction: 'Undo',
  tripleTapAction: 'Redo',
  quadrupleTapAction: 'ToggleLayers',
  stylusPressureEnabled: true,
  stylusTiltEnabled: true,
  stylusTapAndHoldEnabled: true,
  stylusArtboardDragEnabled: false,
  stylusPressureMin: 0,
  stylusPressureMax: 1,
  stylusButtonActions: {},
  stylusButtonSystemOverride: true,

  oneFingerAction: 'ActiveTool',
  defaultSelectType: 'Rect',
  uiTheme: 'light',
};

const store = create<SettingsState>(() => DEFAULT_SETTINGS);

/** Merges what differs, by identity; without a difference nobody hears of it. Unknown keys are kept. */
function hydrate(patch: Partial<SettingsState>) {
  const current = store.getState();
  const keys = Object.keys(patch) as (keyof SettingsState)[];
  if (keys.some((key) => patch[key] !== current[key])) store.setState(patch);
}

/** Not set alone, or not by the user. */
type SetOtherwise =
  | 'isOpen'
  | 'texturesBase'
  | 'backgroundCustomRgb'
  | 'artboardCustomWidth'
  | 'artboardCustomHeight'
  | 'stylusPressureMin'
  | 'stylusPressureMax'
  | 'stylusButtonActions';
/** Set alone, by one control. */
export type Settable = Exclude<keyof SettingsState, SetOtherwise>;
type SetterOf<Key extends string> = `set${Capitalize<Key>}`;
type Setters = { [Key in Settable as SetterOf<Key>]: (value: SettingsState[Key]) => void };

const setterOf = <Key extends string>(key: Key) => `set${key[0].toUpperCase()}${key.slice(1)}` as SetterOf<Key>;

/** `setGridEnabled(true)` and its like, one for each key. */
const setters = Object.fromEntries(
  Object.keys(DEFAULT_SETTINGS).map((key) => [setterOf(key), (value: unknown) => hydrate({ [key]: value })]),
) as Setters;

export const settingsStore = {
  getState: store.getState,
  subscribe: (listener: () => void) => store.subscribe(listener),
  hydrate,
  ...setters,
  setOpen: (isOpen: boolean) => hydrate({ isOpen }),
  toggleOpen: () => hydrate({ isOpen: !store.getState().isOpen }),
  setBackgroundCustomRgb: (backgroundCustomRgb: SettingsState['backgroundCustomRgb']) =>
    hydrate({ backgroundCustomRgb, backgroundId: 'custom' }),
  setArtboardCustomSize: (artboardCustomWidth: number, artboardCustomHeight: number) =>
    hydrate({ artboardCustomWidth, artboardCustomHeight }),
  setStylusPressureRange: (stylusPressureMin: number, stylusPressureMax: number) =>
    hydrate({ stylusPressureMin, stylusPressureMax }),
  setStylusButtonAction: (button: string, action: AuxiliaryButtonActionKind) =>
    hydrate({ stylusButtonActions: { ...store.getState().stylusButtonActions, [button]: action } }),
  removeStylusButton(button: string) {
    const { [button]: _removed, ...stylusButtonActions } = store.getState().stylusButtonActions;
    hydrate({ stylusButtonActions });
  },
};

/** Renders again when the selected part changes, by identity. */
export function useSettings<T>(selector: (state: SettingsState) => T): T {
  return store(selector);
}

/** What the control of one setting shows and does. */
export function useSetting<Key extends Settable>(key: Key) {
  return {
    value: useSettings((settings) => settings[key]),
    onChange: setters[setterOf(key)] as (value: SettingsState[Key]) => void,
  };
}
