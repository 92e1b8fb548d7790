/** Pictures of formulas, drawn by the engine and kept for the whole run. */

import { bytesToBase64 } from '#/lib/base64';
import { getVynValue, setVynValue, type VynEngine } from '#/native-package';

export interface FormulaImage {
  uri: string;
  /** Device pixels; `baseline` from the top, 0 when it isn't known. */
  w: number;
  h: number;
  baseline: number;
}

/** What a formula has to fit into, in device pixels; 0 = no limit. */
export interface FormulaFit {
  size: number;
  /** Red, green, blue and alpha from the top byte down. */
  color: number;
  wrap: number;
  maxWidth: number;
  maxHeight: number;
  smallestScale: number;
}

/** Counts the retries: every text with formulas follows it. */
export const MATH_TICK = 'ui:mathText:tick';

const SMALLEST_SIZE = 8;
const STEP_MARGIN = 0.97;
const MOST_STEPS = 3;
const RETRY_MS = 600;
const MOST_RETRIES = 40;

const images = new Map<string, FormulaImage>();
let retryTimer: ReturnType<typeof setTimeout> | undefined;
let retries = 0;

/** The engine may still be starting, or fetching what it needs for formulas. */
function scheduleRetry() {
  if (retryTimer || retries >= MOST_RETRIES) return;
  retryTimer = setTimeout(() => {
    retryTimer = undefined;
    retries += 1;
    setVynValue(MATH_TICK, getVynValue(MATH_TICK) + 1);
  }, RETRY_MS);
}

function render(engine: VynEngine, tex: string, size: number, { wrap, color }: FormulaFit): FormulaImage | null {
  let png: Uint8Array | undefined;
  try {
    // On a phone the engine gives an ArrayBuffer.
    png = new Uint8Array(engine.renderLatexPng!(tex, size, wrap, color));
  } catch {
    // As good as no picture.
  }
  if (!png || png.length < 24) return null;
  const view = new DataView(png.buffer, png.byteOffset, png.byteLength);
  const [w, h] = [view.getUint32(16), view.getUint32(20)];
  if (!w || !h) return null;
  return { uri: `data:image/png;base64,${bytesToBase64(png)}`, w, h, baseline: readBaseline(view) };
}

/** From the PNG's text chunk of that name. */
function readBaseline(png: DataView): number {
  const read = (from: number, length: number) => {
    let text = '';
    for (let at = from; at < from + length; at++) text += String.fromCharCode(png.getUint8(at));
    return text;
  };
  for (let at = 8; at + 12 <= png.byteLength; ) {
    const length = png.getUint32(at);
    const type = read(at + 4, 4);
    if (type === 'IEND' || at + 12 + length > png.byteLength) break;
    if (type === 'tEXt') {
      const [keyword, value] = read(at + 8, length).split('\0');
      if (keyword === 'baseline') return Number.parseFloat(value!) || 0;
    }
    at += 12 + length;
  }
  return 0;
}

/** The formula at the asked size, or smaller where it would be too large. */
export function formulaImage(engine: VynEngine | null, tex: string, fit: FormulaFit): FormulaImage | null {
  const { size, color, wrap, maxWidth, maxHeight, smallestScale } = fit;
  const key = [size, color, wrap, maxWidth, maxHeight, smallestScale, tex].join('|');
  const known = images.get(key);
  if (known) return known;
  let image = engine?.renderLatexPng ? render(engine, tex, size, fit) : null;
  if (!image) {
    scheduleRetry();
    return null;
  }
  const excess = ({ w, h }: FormulaImage) => Math.max(maxWidth && w / maxWidth, maxHeight && h / maxHeight);
  const floor = Math.max(SMALLEST_SIZE, Math.floor(size * smallestScale));
  for (let step = 0, now = size; step < MOST_STEPS && now > floor && excess(image) > 1; step++) {
    now = Math.max(floor, Math.floor((now / excess(image)) * STEP_MARGIN));
    const smaller = render(engine!, tex, now, fit);
    if (!smaller) break;
    image = smaller;
  }
  images.set(key, image);
  retries = 0;
  return image;
}

/** Lets the engine fetch what it needs, before anybody waits for a formula. */
export function warmFormulas(engine: VynEngine | null) {
  engine?.renderLatexPng?.('x', SMALLEST_SIZE, 0, 0);
}
