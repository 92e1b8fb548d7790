/** Writes paths as SVG: the only place that makes markup. */
import type { SetText } from '../letters/letters';
import type { Hex, Unit } from '../types';
import type { XY } from './geometry';

type Tint = { color: Hex; alpha?: number };
type Blend = { from: XY; to: XY; stops: { at: number; color: Hex; alpha: number }[] };
export type Paint = {
  rings: readonly XY[][];
  open?: boolean;
  fill?: Tint | Blend;
  stroke?: Hex;
  /** Of the line. */
  alpha?: number;
  width?: 'main' | 'thin' | Unit;
  dashed?: boolean;
};

export type Theme = 's' | 'm' | 'l';
const widths = { s: 1, m: 1.6, l: 2.6 };

/** At most two decimals, never "-0" or an exponent. */
export const number = (value: number) => String(Math.round(value * 100) / 100 + 0);

const short: string[] = [];
/** A whole number of hundredths; most steps of a curve are small and come again. */
function hundredths(value: number): string {
  const known = Math.abs(value) < 2000 ? short[value + 2000] : undefined;
  if (known) return known;
  const text = String(value / 100).replace(/^(-?)0\./, '$1.');
  if (Math.abs(value) < 2000) short[value + 2000] = text;
  return text;
}

/** Path data of outlines with curves; for a halo, their corners alone are enough, and a coarser grid. */
function outlineOf(path: SetText['path'], coarse: boolean): string {
  const grid = coarse ? 10 : 1;
  let [x, y] = [0, 0];
  return path
    .map(([command, points]) => {
      const last = points[points.length - 1];
      const [fromX, fromY] = [x, y];
      const steps = (coarse ? [last] : points).map(([px, py]) => {
        [x, y] = [Math.round((px * 100) / grid) * grid, Math.round((py * 100) / grid) * grid];
        const [dx, dy] = [hundredths(x - fromX), hundredths(y - fromY)];
        return dy[0] === '-' ? dx + dy : `${dx} ${dy}`;
      });
      return (coarse && command === 'Q' ? 'l' : command.toLowerCase()) + steps.join(' ');
    })
    .join('');
}

/** Path data in steps from point to point. */
function pathOf(rings: readonly XY[][], open = false): string {
  let d = '';
  let [x, y] = [0, 0];
  for (const ring of rings) {
    if (ring.length < 2) continue;
    let first = true;
    const start = [0, 0];
    for (const [px, py] of ring) {
      const [nx, ny] = [Math.round(px * 100), Math.round(py * 100)];
      if (!first && nx === x && ny === y) continue;
      const [dx, dy] = [hundredths(nx - x), hundredths(ny - y)];
      d += `${first ? (d ? 'm' : 'M') : d.endsWith('l') || dx[0] === '-' ? '' : ' '}${dx}${dy[0] === '-' ? '' : ' '}${dy}`;
      if (first) {
        start[0] = nx;
        start[1] = ny;
        d += 'l';
      }
      [x, y] = [nx, ny];
      first = false;
    }
    // A ring whose points fall together is a dot.
    if (d.endsWith('l')) d += '0 0';
    if (!open) {
      d += 'z';
      [x, y] = start;
    }
  }
  return d;
}

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&apos;' };
const escaped = (text: string) => text.replace(/[&<>"']/g, (character) => entities[character]);

/** 32 bits of a text, for names that depend on nothing else. */
function hash(text: string): string {
  let value = 2166136261;
  for (let i = 0; i < text.length; i++) value = Math.imul(value ^ text.charCodeAt(i), 16777619);
  return (value >>> 0).toString(36);
}

/** A colour as an attribute; eight digits are colour and opacity. */
function tint(name: 'fill' | 'stroke', color: Hex, alpha = 1): string {
  const opacity = color.length > 7 ? alpha * (Number.parseInt(color.slice(7), 16) / 255) : alpha;
  return ` ${name}="${color.slice(0, 7)}"${opacity < 1 ? ` ${name}-opacity="${number(opacity)}"` : ''}`;
}

/** How far the white behind a line shows on each side. */
const HALO = 1.2;

/** `thickness` of all lines, over the theme's. */
export function writer(theme: Theme, thickness = 1) {
  const line = widths[theme] * thickness;
  const rim = HALO * thickness;
  const widthOf = (width: Paint['width'] = 'main') => (width === 'main' ? line : width === 'thin' ? line * 0.6 : width);
  let body = '';

  function fillOf(fill: Tint | Blend): string {
    if ('color' in fill) return tint('fill', fill.color, fill.alpha);
    const [[x1, y1], [x2, y2]] = [fill.from, fill.to];
    const stops = fill.stops
      .map(({ at, color, alpha }) => {
        const stop = `<stop offset="${number(at)}" stop-color="${color.slice(0, 7)}" stop-opacity="${number(alpha)}"/>`;
        return stop;
      })
      .join('');
    const ends = `x1="${number(x1)}" y1="${number(y1)}" x2="${number(x2)}" y2="${number(y2)}"`;
    const id = `g${hash(ends + stops)}`;
    const gradient = `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" ${ends}>${stops}</linearGradient>`;
    if (!body.includes(gradient)) body += gradient;
    return ` fill="url(#${id})"`;
  }

  return {
    paint({ rings, open, fill, stroke, alpha, width, dashed }: Paint) {
      const d = pathOf(rings, open);
      if (!d) return;
      const filled = fill ? fillOf(fill) : '';
      const drawn = stroke ? `${tint('stroke', stroke, alpha)} stroke-width="${number(widthOf(width))}"` : '';
      body += `<path${filled}${drawn}${dashed ? ' stroke-dasharray="5 4"' : ''} d="${d}"/>`;
    },
    /** White behind the lines, so that they show on any ground. */
    halo(shapes: { rings: readonly XY[][]; open?: boolean; width: Unit }[]) {
      const groups = new Map<Unit, string>();
      for (const { rings, open, width } of shapes) groups.set(width, (groups.get(width) ?? '') + pathOf(rings, open));
      for (const [width, d] of groups) {
        body += `<path stroke="#ffffff" stroke-opacity="0.7" stroke-width="${number(width + 2 * rim)}" d="${d}"/>`;
      }
    },
    text({ path, plain }: SetText, ink: Hex, halo: boolean) {
      const drawn = halo ? ' stroke="#ffffff" stroke-opacity="0.8" stroke-width="3.4"' : tint('fill', ink);
      if (path.length) body += `<path${drawn} d="${outlineOf(path, halo)}"/>`;
      for (const { text, at, size, angle, mirrored } of plain) {
        const [sin, cos] = [Math.sin((angle * Math.PI) / 180), Math.cos((angle * Math.PI) / 180)];
        const side = mirrored ? -1 : 1;
        const matrix = [side * cos, side * sin, -sin, cos, ...at].map(number).join(' ');
        body += `<text${drawn} font-family="sans-serif" text-anchor="middle" font-size="${number(size)}" transform="matrix(${matrix})">${escaped(text)}</text>`;
      }
    },
    finish(x: Unit, y: Unit, w: Unit, h: Unit): string {
      const size = `width="${number(w)}" height="${number(h)}" viewBox="${[x, y, w, h].map(number).join(' ')}"`;
      return `<svg xmlns="http://www.w3.org/2000/svg" ${size} preserveAspectRatio="none"><g fill="none" stroke-linecap="round" stroke-linejoin="round">${body}</g></svg>`;
    },
    width: widthOf,
    /** How far the halo shows on each side of a line. */
    rim,
  };
}
