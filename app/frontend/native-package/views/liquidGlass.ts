/** The optics of a pane of glass as plain numbers: what the native layer receives. */
import { clamp } from '../clamp';

/**
 * Partial input becomes a whole configuration in resolveGlassConfig, which also brings the numbers
 * listed in LIMITS into range.
 */
export interface GlassConfig {
  material?: string;
  /** Blur radius and saturation of what lies behind. */
  blur: number;
  saturation: number;
  /** "red, green, blue". */
  tint: string;
  tintOpacity: number;
  refractionStrength: number;
  /** Width of the curved rim and height of the lens, dp. */
  bezelWidth: number;
  thickness: number;
  ior: number;
  chromaticAberration: number;
  lightAngle: number;
  edgeHighlight: number;
  specularStrength: number;
  fresnelPower: number;
  /** Shadow strength. */
  elevation: number;
  /**
   * "auto" follows the system's setting; the other two override it.
   */
  appearance: 'light' | 'dark' | 'auto';
  /** Brightness of what lies behind, when known. */
  backdropLuminance?: number;
  quality: 'high' | 'low';
}

export interface GlassShadow {
  offsetX: number;
  offsetY: number;
  blurRadius: number;
  color: string;
}

/**
 * Number of steps across the rim; a profile has one entry more, as it holds both edges.
 */
export const PROFILE_SAMPLES = 256;
/**
 * Must divide 360 evenly, or the last stop would not land on the full turn.
 */
export const CONIC_STEP_DEG = 4;
export const LUMA_LIGHT = 0.85;
export const LUMA_DARK = 0.12;

/**
 * Also the fallback for numbers that are not finite, so each field in LIMITS except
 * backdropLuminance needs a value here.
 */
export const DEFAULT_GLASS: GlassConfig = {
  blur: 3,
  saturation: 1.5,
  tint: '255, 255, 255',
  tintOpacity: 0.04,
  refractionStrength: 22,
  bezelWidth: 34,
  thickness: 24,
  ior: 1.5,
  chromaticAberration: 0.18,
  lightAngle: -35,
  edgeHighlight: 0.9,
  specularStrength: 0.26,
  fresnelPower: 2.2,
  elevation: 1,
  appearance: 'auto',
  quality: 'high',
};

/**
 * Fields that a preset leaves out, such as ior or elevation, keep their defaults.
 */
export const MATERIAL_PRESETS: Readonly<Record<string, Partial<GlassConfig>>> = {
  clear: { blur: 2, saturation: 1.55, tintOpacity: 0.03, refractionStrength: 26, bezelWidth: 36, thickness: 26 },
  thin: { blur: 6, saturation: 1.5, tintOpacity: 0.05, refractionStrength: 18, bezelWidth: 26, thickness: 18 },
  regular: { blur: 14, saturation: 1.7, tintOpacity: 0.09, refractionStrength: 16, bezelWidth: 30, thickness: 20 },
  thick: { blur: 22, saturation: 1.8, tintOpacity: 0.13, refractionStrength: 12, bezelWidth: 28, thickness: 18 },
  ultra: { blur: 30, saturation: 1.85, tintOpacity: 0.17, refractionStrength: 10, bezelWidth: 26, thickness: 16 },
  adaptive: { blur: 12, saturation: 1.6, tintOpacity: 0.06, refractionStrength: 18, bezelWidth: 30, thickness: 20 },
};

/**
 * Lowest and highest value of each field, both allowed. lightAngle has no range and is checked
 * separately in resolveGlassConfig.
 */
const LIMITS = {
  blur: [0, 80],
  saturation: [0, 4],
  tintOpacity: [0, 1],
  refractionStrength: [0, 150],
  bezelWidth: [0, 256],
  thickness: [0.1, 256],
  ior: [1, 3],
  chromaticAberration: [0, 1],
  edgeHighlight: [0, 1],
  specularStrength: [0, 1],
  fresnelPower: [1, 6],
  elevation: [0, 5],
  backdropLuminance: [0, 1],
} as const satisfies Partial<Record<keyof GlassConfig, readonly [number, number]>>;

export function resolveGlassConfig(given: Partial<GlassConfig>): GlassConfig {
  // An explicit undefined would overwrite the preset in the spread below, so such fields are
  // dropped first.
  const fields = Object.fromEntries(Object.entries(given).filter(([, value]) => value !== undefined));
  // An unknown or absent material adds nothing, and the defaults show through.
  const preset = Object.hasOwn(MATERIAL_PRESETS, given.material ?? '') ? MATERIAL_PRESETS[given.material!] : {};
  // Later spreads win: with "thin" and a bezelWidth of 8, the blur is 6 from the preset, the width
  // 8 and the ior 1.5 from the defaults.
  const config: GlassConfig = { ...DEFAULT_GLASS, ...preset, ...fields };
  for (const name of Object.keys(LIMITS) as (keyof typeof LIMITS)[]) {
    const value = config[name];
    if (typeof value !== 'number') continue;
    const [low, high] = LIMITS[name];
    // NaN and the infinities are replaced, not clamped. A brightness has no default, so it is
    // removed and backdropLuma falls back on the appearance.
    if (Number.isFinite(value)) config[name] = clamp(value, low, high);
    else if (name === 'backdropLuminance') delete config.backdropLuminance;
    else config[name] = DEFAULT_GLASS[name];
  }
  if (!Number.isFinite(config.lightAngle)) config.lightAngle = DEFAULT_GLASS.lightAngle;
  return config;
}

export function isGlassDark({ appearance }: GlassConfig, systemDark: boolean): boolean {
  return appearance === 'dark' || (appearance === 'auto' && systemDark);
}

/** The brightness assumed behind the glass, 0 to 1. */
export function backdropLuma(config: GlassConfig, systemDark: boolean): number {
  // A known brightness takes precedence over the appearance, even a dark one.
  const known = config.backdropLuminance;
  if (known !== undefined && Number.isFinite(known)) return clamp(known, 0, 1);
  return isGlassDark(config, systemDark) ? LUMA_DARK : LUMA_LIGHT;
}

/**
 * How far a vertical ray travels sideways in a rim shaped like a quarter circle, from the outer edge inwards; the
 * farthest is 1.
 */
export function refractionProfile(thickness: number, bezelWidth: number, ior: number): number[] {
  const profile = new Array<number>(PROFILE_SAMPLES + 1).fill(0);
  // With an index of 1 or less, or no thickness, nothing bends: the profile is all zeros.
  if (ior <= 1 || thickness <= 0) return profile;
  const steepness = thickness / Math.max(bezelWidth, 0.001);
  const eta = 1 / ior;
  // Both ends keep their zero. At the outer edge the height is 0, and the slope would divide by
  // it.
  for (let i = 1; i < PROFILE_SAMPLES; i++) {
    const x = i / PROFILE_SAMPLES;
    // Height of a unit quarter circle at x: 0 at the outer edge, 1 where the rim meets the flat
    // middle.
    const height = Math.sqrt(x * (2 - x));
    const slope = (steepness * (1 - x)) / height;
    // Cosine and sine of the surface's tilt, taken from its slope without any angle.
    const cos = 1 / Math.sqrt(1 + slope * slope);
    const sin = slope * cos;
    // Snell's law in vector form, for a ray that comes straight down.
    const bend = eta * cos - Math.sqrt(Math.max(0, 1 - eta * eta * sin * sin));
    const down = bend * cos - eta;
    // Sideways over downward part of the bent ray, times the height it falls through. A ray with
    // almost no downward part counts as 0, which avoids a huge quotient.
    profile[i] = Math.abs(down) <= 1e-9 ? 0 : height * Math.abs((bend * sin) / down);
  }
  const farthest = Math.max(...profile);
  // Scaled to a peak of 1, so the profile holds only the shape of the bending; an all-zero profile
  // is returned as it is, since it cannot be divided.
  return farthest > 0 ? profile.map((way) => way / farthest) : profile;
}

/** One stop every `CONIC_STEP_DEG`, both 0 and 360 included; strongest along the light and its opposite. */
export function conicStops(power: number, amplitude: number, base: number, sideDip: number): number[] {
  return Array.from({ length: 360 / CONIC_STEP_DEG + 1 }, (_, i) => {
    const angle = (i * CONIC_STEP_DEG * Math.PI) / 180;
    // The absolute value makes both directions of the light equal, and keeps a fractional power of
    // a negative cosine from giving NaN.
    return base + amplitude * Math.abs(Math.cos(angle)) ** power - sideDip * Math.sin(angle) ** 2;
  });
}

export function lightStops(edgeHighlight: number, specularStrength: number, fresnelPower: number, luma: number) {
  // A brighter backdrop strengthens the light: at 0.85 the rim's factor is 0.65 + 0.374 = 1.024,
  // at 0.12 about 0.703.
  const rim = edgeHighlight * (0.65 + 0.44 * luma);
  const sheen = specularStrength * (0.4 + 0.65 * luma);
  return {
    rim: conicStops(fresnelPower, 0.86 * rim, 0.075 * rim, 0.035 * rim),
    sheen: conicStops(fresnelPower, 0.23 * sheen, 0, 0.16 * sheen),
  };
}

export function glassShadows({ elevation: e, thickness }: GlassConfig, dark: boolean): GlassShadow[] {
  if (e <= 0) return [];
  // Thicker glass casts a wider shadow: 18 gives 2.25, and anything up to 8 counts as 1.
  const depth = Math.max(1, thickness / 8);
  const shadow = (offsetY: number, blurRadius: number, rgb: string, alpha: number): GlassShadow => ({
    offsetX: 0,
    offsetY,
    blurRadius: Math.round(blurRadius),
    color: `rgba(${rgb},${(alpha * e).toFixed(3)})`,
  });
  const far = Math.round(6 * depth * e);
  // Dark surroundings get a third shadow, pale and without offset, which surrounds the pane
  // evenly.
  return dark
    ? [
        shadow(0, 26 * depth * e, '148,176,224', 0.1),
        shadow(far, 24 * depth * e, '0,0,0', 0.36),
        shadow(1.5 * e, 5 * e, '0,0,0', 0.24),
      ]
    : [shadow(far, 22 * depth * e, '16,22,34', 0.13), shadow(1.5 * e, 5 * e, '16,22,34', 0.08)];
}
