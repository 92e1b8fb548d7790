/** Tables and shapes of the frosted glass. */

/** Stops of a gradient: offset, colour, opacity. */
type Stops = readonly (readonly [offset: number, color: string, opacity: number])[];

export const RIM_STOPS: Stops = [
  [0, '#fff', 0.616],
  [0.16, '#fff', 0.475],
  [0.3, '#fff', 0.192],
  [0.5, '#fff', 0.027],
  [0.7, '#fff', 0.192],
  [0.84, '#fff', 0.475],
  [1, '#fff', 0.616],
];

export const SHEEN_STOPS: Stops = [
  [0, '#fff', 0.01],
  [0.18, '#fff', 0.004],
  [0.27, '#fff', 0],
  [0.38, '#0a0e16', 0.004],
  [0.5, '#0a0e16', 0.008],
  [0.62, '#0a0e16', 0.004],
  [0.73, '#fff', 0],
  [0.82, '#fff', 0.004],
  [1, '#fff', 0.01],
];

export const TINT_STOPS: Stops = [
  [0, '#141822', 0.063],
  [1, '#141822', 0.043],
];

const SHADOWS = [
  { down: 0, blur: 85, color: '#94b0e0', alpha: 0.1 },
  { down: 20, blur: 78, color: '#000000', alpha: 0.36 },
  { down: 1.5, blur: 5, color: '#000000', alpha: 0.24 },
];

/** From the narrow bright line to the widest haze. */
export const GLOW_STROKES = [
  { width: 2, peak: 0.95 },
  { width: 4, peak: 0.35 },
  { width: 7, peak: 0.16 },
  { width: 11, peak: 0.07 },
  { width: 16, peak: 0.03 },
];

/** How far the shadow's drawing reaches beyond the card. */
export const SHADOW_MARGIN = 60;
const SHADOW_STEPS = 5;
/** The part of a loop in which the glow is seen and runs. */
const GLOW_PART = 0.7;
const GLOW_FRAMES = 24;

const write = (value: number) => String(Number(value.toFixed(1)));

/** A rounded rectangle with its corner at the shadow's margin. */
export function rrPath(width: number, height: number, radius: number): string {
  const r = Math.max(0, Math.min(radius, width / 2, height / 2));
  const [left, top] = [SHADOW_MARGIN, SHADOW_MARGIN];
  const [right, bottom] = [left + width, top + height];
  const arc = (x: number, y: number) => `A${write(r)} ${write(r)} 0 0 1 ${write(x)} ${write(y)}`;
  return [
    `M${write(left + r)} ${write(top)}H${write(right - r)}`,
    arc(right, top + r),
    `V${write(bottom - r)}`,
    arc(right - r, bottom),
    `H${write(left + r)}`,
    arc(left, bottom - r),
    `V${write(top + r)}`,
    arc(left + r, top),
    'Z',
  ].join('');
}

/** Rectangles that lie over each other and make a soft shadow. */
export function shadowRects(width: number, height: number, radius: number, strength: number) {
  return SHADOWS.flatMap(({ down, blur, color, alpha }) =>
    Array.from({ length: SHADOW_STEPS }, (_, i) => {
      const spread = ((blur / 2) * (i + 1)) / SHADOW_STEPS;
      return {
        x: SHADOW_MARGIN - spread,
        y: SHADOW_MARGIN + down - spread,
        width: width + 2 * spread,
        height: height + 2 * spread,
        rx: radius + spread,
        fill: color,
        fillOpacity: (alpha * strength) / SHADOW_STEPS,
      };
    }),
  );
}

/** Brightness of the glow over one loop: in, full, out, dark. */
export function glowEnvelope(t: number): number {
  if (t >= GLOW_PART) return 0;
  const u = t / GLOW_PART;
  if (u < 0.25) return (u / 0.25) ** 2;
  return u < 0.75 ? 1 : 1 - ((u - 0.75) / 0.25) ** 2;
}

/** The way around the card, half a unit within its edge. */
export const outlineLength = (width: number, height: number, radius: number) =>
  Math.max(1, 2 * (width - 1 + height - 1) - 8 * radius + 2 * Math.PI * radius);

/** What the glow's lines do over one loop. */
export function glowFrames(length: number, peak: number) {
  const times = Array.from({ length: GLOW_FRAMES }, (_, k) => k / (GLOW_FRAMES - 1));
  return {
    offset: times.map((t) => -0.8 * length * Math.min(1, t / GLOW_PART)),
    opacity: times.map((t) => Number((glowEnvelope(t) * peak).toFixed(3))),
  };
}
