/** Sets texts as outlines: a picture can't load fonts, and nothing here can measure them. */
import { turn, type XY } from '../drawing/geometry';
import type { Lettering } from '../drawing/parts';
import { type Run, runsOf } from './formulas';
import glyphs from './generated/glyphs.json';

type Glyph = { advance: number; path: [command: string, points: XY[]][]; left: number; right: number; top: number };

/** Heights in thousandths of the letter size: the middle that texts are centred on, and where marks sit. */
const MIDDLE = -357;
const SMALL_TOP = -545;
/** From one row to the next. */
export const LINE = 1250;

const known = new Map(Object.entries(glyphs as unknown as Record<string, [number, string]>));
const read = new Map<string, Glyph>();

function glyphOf(character: string): Glyph | undefined {
  const kept = read.get(character);
  const source = known.get(character);
  if (kept || !source) return kept;
  const path = [...source[1].matchAll(/([MLQ])([^MLQ]*)/g)].map(([, command, numbers]): Glyph['path'][number] => {
    const n = numbers.split(' ').map(Number);
    return [command, Array.from({ length: n.length / 2 }, (_, i): XY => [n[i * 2], n[i * 2 + 1]])];
  });
  const points = path.flatMap(([, all]) => all);
  const xs = points.map(([x]) => x);
  const glyph = {
    advance: source[0],
    path,
    left: Math.min(...xs),
    right: Math.max(...xs),
    top: Math.min(...points.map(([, y]) => y)),
  };
  read.set(character, glyph);
  return glyph;
}

const BELOW = '\u0323\u0327\u0328\u0331';
const isMark = (character: string) => character >= '\u0300' && character <= '\u0331';

type Set = { glyph: Glyph; x: number; y: number; scale: number };

/** One line of glyphs, or undefined when a letter is missing. */
function set(runs: Run[]): { glyphs: Set[]; width: number } | undefined {
  const result: Set[] = [];
  let pen = 0;
  for (const { text, shift } of runs) {
    const scale = shift ? 0.68 : 1;
    const base = shift * 330 + (shift < 0 ? 180 : 0);
    const characters = [...text.normalize('NFD')];
    let under: Set | undefined;
    let height = 0;
    for (let i = 0; i < characters.length; i++) {
      let character = characters[i];
      if (character === 'i' && isMark(characters[i + 1] ?? '') && !BELOW.includes(characters[i + 1])) character = 'ı';
      const glyph = glyphOf(character);
      if (!glyph) return undefined;
      if (isMark(character) && under) {
        const centre = under.x + ((under.glyph.left + under.glyph.right - glyph.left - glyph.right) / 2) * scale;
        const over = !BELOW.includes(character);
        result.push({ glyph, x: centre, y: under.y + (over ? height * scale : 0), scale });
        if (over) height -= 190;
        continue;
      }
      under = { glyph, x: pen, y: -base, scale };
      height = Math.min(0, glyph.top - SMALL_TOP);
      result.push(under);
      pen += glyph.advance * scale;
    }
  }
  return { glyphs: result, width: pen };
}

type States = 'normal' | 'subscript';
const lineOf = (row: string, chem: boolean, states: States) =>
  set(chem ? runsOf(row, states) : [{ text: row, shift: 0 }]);
/** Chinese, Japanese and Korean letters and their signs, which are as wide as high. */
const SQUARE = /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\uff01-\uff60\u{20000}-\u{3ffff}]/gu;
export const squaresIn = (row: string) => row.match(SQUARE)?.length ?? 0;
const plainWidth = (row: string) => [...row].length * 600 + squaresIn(row) * 400;
/** In thousandths of the letter size. */
export const widthOf = (row: string, chem: boolean, states: States): number =>
  lineOf(row, chem, states)?.width ?? plainWidth(row);

export type SetText = {
  /** Outlines as commands with their points. */
  path: [command: string, points: XY[]][];
  /** Lines in scripts that we have no outlines for. */
  plain: { text: string; at: XY; size: number; angle: number; mirrored: boolean; width: number }[];
};

/** Where `mirrored`, the letters are turned round in place, so that they read well in a mirrored picture. */
export function setText(lettering: Lettering, states: States, mirrored: boolean): SetText {
  const { at, size, angle, align } = lettering;
  const result: SetText = { path: [], plain: [] };
  const rows = lettering.text.split('\n');
  const unit = size / 1000;
  rows.forEach((row, i) => {
    const line = lineOf(row, lettering.chem, states);
    const width = line?.width ?? plainWidth(row);
    const start = align === 'start' ? 0 : align === 'end' ? -width : -width / 2;
    const down = (i - (rows.length - 1) / 2) * LINE;
    const centre = start + width / 2;
    const place = (x: number, y: number): XY => {
      const [dx, dy] = turn([(mirrored ? 2 * centre - x : x) * unit, y * unit], angle);
      return [at[0] + dx, at[1] + dy];
    };
    if (!line) {
      const plain = { text: row, at: place(centre, down - MIDDLE), size, angle, mirrored, width: width * unit };
      if (row.trim()) result.plain.push(plain);
      return;
    }
    for (const { glyph, x, y, scale } of line.glyphs) {
      for (const [command, points] of glyph.path) {
        const moved = points.map(([px, py]) => place(start + x + px * scale, down + y + py * scale - MIDDLE));
        result.path.push([command, moved]);
      }
    }
  });
  return result;
}
