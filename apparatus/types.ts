/** What the library and its callers agree on. One unit is one millimetre of the drawn world, y grows downwards. */

export type Unit = number;
/** 0 to 1. */
export type Frac = number;
/** Clockwise on the screen, 0 = up. */
export type Deg = number;
/** "#rrggbb", or "#rrggbbaa" when a person typed it. */
export type Hex = string;
export type Pt = { x: Unit; y: Unit };
export type Appearance = Record<string, number | string | boolean>;
export type VectorKey = { key: string; min: number; max: number; step: number };

export type RenderOptions = {
  appearance: Appearance;
  liquid: LabLiquid | null;
  rotation: Deg;
  flipped: boolean;
  engineLiquid: true;
  mesh3d: true;
  vectorKeys?: VectorKey[];
};

export type ApparatusRender = {
  svg: string;
  /** The box around all that is drawn; `w` and `h` are above 0. */
  x0: Unit;
  y0: Unit;
  w: Unit;
  h: Unit;
  /** The point that stays in place when the appearance changes: always 0, 0. */
  pivot: Pt;
  /** The same point in fractions of the box. */
  pivotFrac: { x: Frac; y: Frac };
  /** Must be drawn anew when turned or flipped. */
  rotationSensitive: boolean;
  anchors: { name: string; at: Pt }[];
  drivers: LabDriver[];
  /** Helper lines shown with the handles. */
  xray: Pt[][];
  snapping: Snap[];
  /** Convex outline. */
  hull: Pt[];
  svgUnder: string;
  liquidSpec: object | null;
  vector?: VectorTemplate;
};

/** A drag handle. */
export type LabDriver = {
  /** The same in every render of a type. */
  index: number;
  at?: Pt;
  visible: boolean;
  geometry: boolean;
  /** Share of the finger's movement; 0 locks an axis. */
  scale: { x: number; y: number };
  snapType?: SnapKind;
  /** The handle of a reading: resizing the piece must not move it. */
  keep?: true;
};

export type SnapKind = 'placeable' | 'placeable_surface' | 'connectable' | 'neck' | 'attachable_on';
/** `d` is a bore, `length` the extent of a surface or rod around `at`, `plug` the end that goes in or on. */
export type Snap = { kind: SnapKind; at: Pt; angle: Deg; d?: Unit; length?: Unit; plug?: true };

export type ApparatusProperties = {
  label: string;
  /** A family of types worth editing together. */
  kind?: string;
  appearanceSpecs: AppearanceSpec[];
  defaultAppearance: Appearance;
  /** The panel has a switch of its own for this key; it is not among the controls. */
  chemMarkAppearanceKey?: string;
  actions: ApparatusAction[];
  canContainLiquids: boolean;
  defaultLiquidData?: LabLiquid;
  pourable: boolean;
  drainable: boolean;
  meniscus: boolean;
};

export type Choice = { value: string | number; label: string };
export type Check = { key: string; label: string; useSwitch?: boolean; visible?: (a: Appearance) => boolean };
export type AppearanceSpec = { visible?: (a: Appearance) => boolean } & (
  | { spec: 'slider'; key: string; label: string; min: number; max: number; step: number; unit?: string }
  | (Check & { spec: 'checkbox'; subLabel?: string })
  | { spec: 'checkbox-group'; label?: string; checkboxes: Check[] }
  | { spec: 'radio' | 'toggle-buttons' | 'select'; key: string; label: string; options: Choice[] }
  | { spec: 'text' | 'textarea'; key: string; label: string }
  | {
      spec: 'color';
      key: string;
      label: string;
      swatches?: Record<string, Hex>;
      opacity?: { key: string; range: [Frac, Frac] };
    }
  | { spec: 'color-wells'; key: string; label: string; colors: { value: string; label: string; hex?: Hex }[] }
  | { spec: 'header'; header: string; toggleKey?: string }
  | { spec: 'button'; label: string; onClick: (a: Appearance) => Appearance | undefined }
);

export type ApparatusAction = { label: string | (() => string) } & (
  | { type: 'appearance'; action: (a: Appearance) => Appearance }
  | {
      type: 'add' | 'replace';
      action: (
        a: Appearance,
        origin: Pt,
        rotation: Deg,
        more: { anchors: { name: string; at: Pt }[] },
      ) => Placement | undefined;
    }
);
/** From the acting piece's pivot to the centre of the new piece's box, along the canvas axes. */
export type Placement = { type: string; x: Unit; y: Unit; appearance?: Appearance; rotation?: Deg };

export type LabLiquid = {
  amountRatio: Frac;
  viscosity?: Frac;
  color: Hex;
  alpha: Frac;
  /** Bottom layer first. */
  layers: LiquidLayer[];
  pouring: { enabled: boolean; flowLength: Unit; flowStrength: Frac; fade: boolean };
  draining: { enabled: boolean; flowLength: Unit; fade: boolean; thinning: boolean };
  meniscus: { enabled: boolean; convex: boolean; radius: Unit };
};
export type LiquidLayer = { position: Frac; color: Hex; alpha: Frac; blending: Frac };
export type LiquidColors = {
  body: Hex;
  stroke: Hex;
  stops: LiquidLayer[];
  layer0Fill?: Hex;
  layer0Stroke?: Hex;
};

/** The layer operations give a new list and leave the old one alone. */
export type LiquidTools = {
  addLayer(layers: LiquidLayer[]): LiquidLayer[];
  removeBottomLayer(layers: LiquidLayer[]): LiquidLayer[];
  createSimpleGradient(color: Hex, alpha: Frac): LiquidLayer[];
  adjustNumeric(
    layers: LiquidLayer[],
    index: number,
    field: 'position' | 'alpha' | 'blending',
    to: number,
  ): LiquidLayer[];
  adjustString(layers: LiquidLayer[], index: number, field: 'color', to: Hex): LiquidLayer[];
  isWithinPouringAngles(tilt: Deg): boolean;
  isWithinDrainingAngles(tilt: Deg): boolean;
  isLiquidLevelSufficientForDraining(liquid: LabLiquid): boolean;
  LIQUID_POURING_MIN_ROTATION_ANGLE: Deg;
  LIQUID_POURING_MAX_ROTATION_ANGLE: Deg;
  LIQUID_DRAINING_MAX_ROTATION_ANGLE: Deg;
  LIQUID_DRAINING_MIN_LIQUID_LEVEL: Frac;
};

/** A numeric description of a render, with which the engine could follow a slider by itself. No render has one yet. */
export type VectorTemplate = {
  ctx: unknown;
  pending: string[];
  nonlinear: string[];
  unsupported: string[];
  solve?: string[];
  nums: number[];
  box: [number, number, number, number];
  slopes: Record<string, [place: number, slope: number][]>;
  knots?: Record<string, { at: number[]; idx: number[]; vals: number[][] }>;
};
