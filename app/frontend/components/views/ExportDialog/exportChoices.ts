/** What an image export can be, in the engine's terms and in the user's. */
import type { VynEngine } from '#/native-package';
import { type CodeOf, EXPORT_FORMAT, EXPORT_REGION } from '#/native-package/engineCodes';

export type FormatId = 'png' | 'jpg' | 'webp' | 'svg';
/**
 * The last two depend on the canvas, and effectiveChoices replaces them with 'entire' when their
 * part is missing.
 */
export type RegionId = 'entire' | 'screenshot' | 'artboard' | 'selection';

/** `index` is the engine's code. */
export const FORMATS = {
  png: { label: 'PNG', index: EXPORT_FORMAT.Png },
  jpg: { label: 'JPG', index: EXPORT_FORMAT.Jpg },
  webp: { label: 'WebP', index: EXPORT_FORMAT.WebP },
  svg: { label: 'SVG', index: EXPORT_FORMAT.Svg },
} as const satisfies Record<FormatId, unknown>;

/**
 * exportJobs looks up FORMAT_IDS[request.format] when the engine names no extension, so the key
 * order of FORMATS must match the engine's codes.
 */
export const FORMAT_IDS = Object.keys(FORMATS) as FormatId[];

/**
 * ExportOptions writes its own region labels, so a new label here doesn't reach its picker.
 */
export const REGIONS = {
  entire: { label: 'Entire drawing', index: EXPORT_REGION.Everything },
  screenshot: { label: 'Viewport', index: EXPORT_REGION.View },
  artboard: { label: 'Artboard', index: EXPORT_REGION.Artboard },
  selection: { label: 'Selection', index: EXPORT_REGION.Selection },
} as const satisfies Record<RegionId, unknown>;

export const SCALES = [0.5, 1, 2, 3] as const;

export interface ExportChoices {
  format: FormatId;
  region: RegionId;
  scale: number;
  includeBg: boolean;
  includeGrid: boolean;
  includeArtboard: boolean;
  /**
   * Takes effect for PNG only; effectiveChoices turns it off for the other formats.
   */
  transparent: boolean;
  /** Percent. */
  quality: number;
}

/** What the canvas has to offer beside its drawing. */
export interface CanvasParts {
  artboard: boolean;
  grid: boolean;
  selection: boolean;
}

export const NO_PARTS: CanvasParts = { artboard: false, grid: false, selection: false };

/**
 * A null engine, or one without these methods, gives the same result as NO_PARTS. Grid types count
 * from 0, so a missing one has to read as -1, whereas 0 already means none for the artboard and
 * the selection.
 */
export const readCanvasParts = (engine: VynEngine | null): CanvasParts => ({
  artboard: Number(engine?.getArtboardEnabled?.() ?? 0) >= 1,
  grid: (engine?.getGridType?.() ?? -1) >= 0,
  selection: (engine?.selectionCount?.() ?? 0) > 0,
});

/**
 * Also decides whether a save is checked against the pixel limit.
 */
export const isRaster = (format: FormatId) => format !== 'svg';
export const isLossy = (format: FormatId) => format === 'jpg' || format === 'webp';

/** The choices as far as the canvas can fulfil them; they come back into force with what they need. */
export const effectiveChoices = (choices: ExportChoices, has: CanvasParts): ExportChoices => ({
  ...choices,
  region:
    (choices.region === 'artboard' || choices.region === 'selection') && !has[choices.region]
      ? 'entire'
      : choices.region,
  includeGrid: choices.includeGrid && has.grid,
  includeArtboard: choices.includeArtboard && has.artboard,
  transparent: choices.transparent && choices.format === 'png',
});

export interface ExportRequest {
  format: CodeOf<typeof EXPORT_FORMAT>;
  region: CodeOf<typeof EXPORT_REGION>;
  scale: number;
  background: 0 | 1;
  grid: 0 | 1;
  artboard: 0 | 1;
  transparent: 0 | 1;
  quality: number;
}

const flag = (on: boolean) => (on ? 1 : 0);

/**
 * Only translates. It doesn't check what the canvas has, so choices should pass through
 * effectiveChoices first, or a missing artboard would still be requested.
 */
export const requestFor = (choices: ExportChoices): ExportRequest => ({
  format: FORMATS[choices.format].index,
  region: REGIONS[choices.region].index,
  scale: choices.scale,
  background: flag(choices.includeBg),
  grid: flag(choices.includeGrid),
  artboard: flag(choices.includeArtboard),
  transparent: flag(choices.transparent),
  quality: choices.quality,
});

/** Equal for requests that give the same picture. */
export const exportKey = (request: ExportRequest) =>
  [
    request.format,
    request.region,
    request.scale,
    request.background,
    request.grid,
    request.artboard,
    request.transparent,
    request.quality,
  ].join('|');

/**
 * The arguments go by position, and their order differs from that in exportKey: scale and quality
 * follow the flags, and transparent comes last. As they are numbers, a swapped pair could go
 * unnoticed by the compiler.
 */
export const startExport = (engine: VynEngine, request: ExportRequest) =>
  engine.exportDrawingAsync(
    request.format,
    request.region,
    0,
    0,
    0,
    0,
    request.background,
    request.grid,
    request.artboard,
    request.scale,
    request.quality,
    request.transparent,
  );

/** In pixels; 0 where the engine can't tell. */
export function exportSize(engine: VynEngine, { region, scale }: Pick<ExportRequest, 'region' | 'scale'>) {
  // The engine answers with text such as "1920,1080". A part that isn't a number parses to NaN and
  // becomes 0, and a missing second part takes the default 0.
  const [width = 0, height = 0] = (engine.exportPixelSize?.(region, 0, 0, 0, 0, scale) ?? '')
    .split(',')
    .map((part) => Number.parseInt(part, 10) || 0);
  return { width, height };
}

const LONGEST_PREVIEW = 2048;

/** A preview is the picture itself unless that is very large; of a vector document it is a see-through raster picture. */
export function previewOf(request: ExportRequest, { width, height }: { width: number; height: number }): ExportRequest {
  // An unknown size of 0 × 0 stays below the limit, so the scale is kept.
  const longest = Math.max(width, height);
  // Later fields override the copied ones. A 6000 × 3000 export at scale 3 is previewed at 3 ×
  // 2048 / 6000 = 1.024. A raster request that isn't reduced comes out equal and so has the same
  // exportKey, which lets a save reuse the preview; an SVG request turns into PNG and has to be
  // rendered anew.
  return {
    ...request,
    ...(request.format === FORMATS.svg.index && { format: FORMATS.png.index, transparent: 1 }),
    scale: longest > LONGEST_PREVIEW ? (request.scale * LONGEST_PREVIEW) / longest : request.scale,
  };
}

const MOST_PIXELS = 100_000_000;

/**
 * Null means the size is acceptable, which includes an unknown size of 0 × 0.
 */
export const tooLargeText = (width: number, height: number): string | null =>
  width * height > MOST_PIXELS
    ? `Export too large: ${width} × ${height} px. Lower the scale or export a smaller region.`
    : null;

/**
 * PNG has no entry because cleanExtension falls back to it for every type not listed.
 */
const EXTENSIONS: Readonly<Record<string, string>> = {
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/svg+xml': 'svg',
};

/**
 * Uses || for the extension because one made only of dots and blanks is stripped to nothing, which
 * ?? would let through.
 */
export const cleanExtension = (extension: string, mime: string) =>
  extension.trim().replace(/^[.\s]+/, '') || (EXTENSIONS[mime] ?? 'png');

/**
 * Steps are powers of 1024, so 1536 gives "1.5 KB". MB is the largest unit: 2 × 1024 ** 3 bytes
 * read "2048.00 MB".
 */
export function formatSize(bytes: number): string {
  if (bytes <= 0) return '0 B';
  if (bytes < 1024) return `${bytes} B`;
  if (bytes < 1024 ** 2) return `${(bytes / 1024).toFixed(1)} KB`;
  return `${(bytes / 1024 ** 2).toFixed(2)} MB`;
}
