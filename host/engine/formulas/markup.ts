/*
 * Writes a laid-out formula as one string of SVG. Each mark becomes an element with its own
 * matrix, inside an outer group that scales from em to the caller's size and moves the origin to
 * the baseline. That group also carries the fill, so only lines name the colour themselves.
 */
import { xmlText } from '../document/xmlText.ts';
import { capOf, type Formula, type Mark, type Matrix } from './formula.ts';

/**
 * Six decimals, because the layout's matrices hold scales as small as 0.0011, which coarser
 * rounding would distort.
 */
const round = (value: number) => Math.round(value * 1e6) / 1e6;
const place = (matrix: Matrix) => `transform="matrix(${matrix.map(round).join(' ')})"`;

function drawn(mark: Mark, color: string): string {
  switch (mark.kind) {
    case 'path':
      return `<path ${place(mark.matrix)} d="${mark.outline}"/>`;
    case 'line': {
      const dashes =
        mark.dashes.length > 0 ? ` stroke-dasharray="${mark.dashes}" stroke-linecap="${capOf(mark.dashes)}"` : '';
      const line = `fill="none" stroke="${xmlText(color)}" stroke-width="${mark.thickness}"${dashes}`;
      return `<path ${place(mark.matrix)} ${line} d="${mark.outline}"/>`;
    }
    case 'rect':
      return `<rect ${place(mark.matrix)} x="${mark.x}" y="${mark.y}" width="${mark.width}" height="${mark.height}"/>`;
    case 'text':
      return `<text ${place(mark.matrix)} font-family="serif" font-size="${mark.size}">${xmlText(mark.text)}</text>`;
  }
}

/** The formula as SVG, with the left end of its baseline at (x, y). */
export function formulaMarkup({ marks }: Formula, x: number, y: number, size: number, color: string): string {
  const inner = marks.map((mark) => {
    if (!mark.window) return drawn(mark, color);
    // A viewport of its own cuts the mark off where its window ends.
    const { matrix, x: left, y: top, width, height } = mark.window;
    const box = `x="${left}" y="${top}" width="${width}" height="${height}" viewBox="${left} ${top} ${width} ${height}"`;
    const [a, b, c, d, e, f] = matrix;
    // The mark's matrix already counts from the formula's origin, so the window's matrix must be
    // undone inside the viewport: [2, 0, 0, 2, 10, 0] has the inverse [0.5, 0, 0, 0.5, -5, 0].
    const scale = a * d - b * c;
    const back: Matrix = [
      d / scale,
      -b / scale,
      -c / scale,
      a / scale,
      (c * f - d * e) / scale,
      (b * e - a * f) / scale,
    ];
    return `<g ${place(matrix)}><svg ${box}><g ${place(back)}>${drawn(mark, color)}</g></svg></g>`;
  });
  return `<g ${place([size, 0, 0, size, x, y])} fill="${xmlText(color)}">${inner.join('')}</g>`;
}
