/** The native side's numbers for what there is to choose. */

/** Any number of such a table. */
export type CodeOf<Table> = Table[keyof Table];

/** What the pen does on the canvas, and a finger that acts like it. */
export const TOOL_MODE = { Draw: 0, Text: 1, Select: 2, Nudge: 3, Measure: 4 } as const;

/** What one finger does. */
export const FINGER_ACTION = { DoNothing: 0, ActiveTool: 1, Pan: 2, Nudge: 4 } as const;

export const LONG_PRESS_ACTION = { DoNothing: 0, SelectItem: 1, PickColor: 2 } as const;

/** The buttons on a stylus. Those that are held are added up. */
export const STYLUS_BUTTON = { Primary: 32, Secondary: 64 } as const;

export const BACKGROUND_TYPE = {
  White: 0,
  CustomColor: 1,
  Transparent: 2,
  Crumpled: 3,
  Lightweight: 4,
  Heavyweight: 5,
  Rippled: 6,
  Blueprint: 7,
  BrownPaper: 8,
  DarkPrint: 9,
  CustomImage: 10,
} as const;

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

export const ARTBOARD_PRESET = {
  Endless: 0,
  A4: 1,
  /** 1920 × 1080. */
  FullHd: 22,
  OwnSize: 99,
} as const;

export const BLEND_MODE = {
  Normal: 0,
  Multiply: 1,
  Screen: 2,
  Overlay: 3,
  Darken: 4,
  Lighten: 5,
  ColorDodge: 6,
  ColorBurn: 7,
  HardLight: 8,
  SoftLight: 9,
  Difference: 10,
  Exclusion: 11,
} as const;

export const IMAGE_FILTER = { None: 0, Greyscale: 1, Inverted: 2 } as const;

/** What may lose sharpness for speed. They are added up. */
export const AUTO_QUALITY = { View: 1, LiveStroke: 2, NudgeAndSlice: 4, Selection: 8 } as const;

/** Where a selection goes among the other items. */
export const REORDER = { Front: 0, Forward: 1, Backward: 2, Back: 3 } as const;

/** How the handles may change an item's size. */
export const RESIZE_MODE = {
  /** Stretched like a picture. */
  Free: 0,
  BothAlike: 1,
  Each: 2,
  WidthOnly: 3,
  HeightOnly: 4,
} as const;

export const EXPORT_FORMAT = { Png: 0, Jpg: 1, WebP: 2, Svg: 3 } as const;
export const EXPORT_REGION = { View: 0, Everything: 1, Rectangle: 2, Selection: 3, Artboard: 4 } as const;
