/** Where the picker's arcs lie. Lengths in dp, angles in degrees clockwise from the top of the unturned picker. */
export interface PickerGeometry {
  thumb: number;
  track: number;
  /** Radii. */
  outerRing: number;
  innerRing: number;
  opacity: number;
  recents: number;
  tabs: number;
  /** Thickness of the strips of tabs and recent colours. */
  strip: number;
  /** Side of the square around all of it. */
  size: number;
  /** The empty band in which a drag turns the rings. */
  band: { radius: number; reach: number };
}

export const STRIP_ANGLES = { startAngle: 184, endAngle: 266 } as const;

const third = (n: number) => {
  const start = 220 + n * (80 / 3 + 5);
  return { ring: 'outerRing', start, end: start + 80 / 3 } as const;
};

export const PLACES = {
  full: { ring: 'outerRing', start: 220, end: 310 },
  third1: third(0),
  third2: third(1),
  third3: third(2),
  half1: { ring: 'innerRing', start: 220, end: 262.5 },
  half2: { ring: 'innerRing', start: 267.5, end: 310 },
} as const;

/** The rings line up with the wheel of marker colours, of which the two radii are given. */
export function pickerGeometry(scale: number, wheelInner: number, wheelOuter: number): PickerGeometry {
  const wheel = wheelOuter - wheelInner;
  const gap = 0.036 * wheel;
  const colorBand = (wheel - 2 * gap) / 12;
  const innerRing = wheelInner + 2 * colorBand + gap;
  const outerRing = innerRing + gap + 2 * colorBand;
  const thumb = 8 * scale;
  const recents = 186 * scale;
  return {
    thumb,
    track: 6 * scale,
    outerRing,
    innerRing,
    opacity: 135 * scale,
    recents,
    tabs: 230 * scale,
    strip: 28 * scale,
    size: 2 * (outerRing + thumb),
    band: { radius: (recents + innerRing) / 2, reach: ((innerRing - recents) / 2) * 0.55 },
  };
}
