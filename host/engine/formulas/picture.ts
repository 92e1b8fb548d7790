import { fromBase64 } from '../../base64.ts';
import { drawFormula } from './draw.ts';
import { formulaOf } from './formulas.ts';

/** Free pixels around the outlines, whose edges are soft. */
const MARGIN = 1;
const LARGEST = 4096;
/** Where a PNG's header ends. */
const HEADER_END = 33;

let sheet: CanvasRenderingContext2D | null = null;

/**
 * A PNG of the formula, or nothing. `size` and `wrap` are pixels, `wrap` 0 for a formula within a line; the colour is
 * red, green, blue and alpha from the top byte down.
 */
export function formulaPicture(tex: string, size: number, wrap: number, rgba: number): Uint8Array {
  const nothing = new Uint8Array();
  const formula = size > 0 ? formulaOf(tex, wrap > 0, wrap > 0 ? wrap / size : 0) : null;
  if (!formula) return nothing;
  const width = Math.ceil(formula.width * size) + 2 * MARGIN;
  // The baseline lies between two pixels, so that bars and feet are sharp.
  const baseline = Math.ceil(formula.height * size) + MARGIN;
  const height = baseline + Math.ceil(formula.depth * size) + MARGIN;
  if (width > LARGEST || height > LARGEST) return nothing;

  sheet ??= document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
  sheet.canvas.width = width;
  sheet.canvas.height = height;
  const color = rgba >>> 0;
  sheet.fillStyle = `rgb(${color >>> 24} ${(color >>> 16) & 255} ${(color >>> 8) & 255} / ${(color & 255) / 255})`;
  drawFormula(sheet, formula, MARGIN, baseline, size);
  const png = fromBase64(sheet.canvas.toDataURL('image/png').slice('data:image/png;base64,'.length));
  return withNote(png, 'baseline', String(baseline));
}

/** The PNG with a text chunk behind its header. */
function withNote(png: Uint8Array, keyword: string, text: string): Uint8Array {
  const content = `tEXt${keyword}\0${text}`;
  const chunk = new Uint8Array(content.length + 8);
  const view = new DataView(chunk.buffer);
  view.setUint32(0, content.length - 4);
  for (let at = 0; at < content.length; at++) chunk[4 + at] = content.charCodeAt(at);
  view.setUint32(4 + content.length, checksum(chunk.subarray(4, 4 + content.length)));
  const noted = new Uint8Array(png.length + chunk.length);
  noted.set(png.subarray(0, HEADER_END));
  noted.set(chunk, HEADER_END);
  noted.set(png.subarray(HEADER_END), HEADER_END + chunk.length);
  return noted;
}

/** CRC-32 */
function checksum(bytes: Uint8Array): number {
  let rest = -1;
  for (const byte of bytes) {
    rest ^= byte;
    for (let bit = 0; bit < 8; bit++) rest = (rest >>> 1) ^ (rest & 1 ? 0xedb88320 : 0);
  }
  return ~rest >>> 0;
}
