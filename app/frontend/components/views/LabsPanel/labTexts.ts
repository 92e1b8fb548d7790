/** How the properties of apparatus are written and read. */
import { readNumber } from '#/lib/text/readNumber';

/** The last part of a dotted name, in words; a label with spaces keeps its dots. */
export function prettyLabel(text: string): string {
  const last = text.includes('.') && !text.includes(' ') ? text.slice(text.lastIndexOf('.') + 1) : text;
  const words = last.replaceAll('_', ' ');
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** "#rrggbb" or "#rrggbbaa" of what somebody typed, or null. */
export function normHex(text: string): string | null {
  const digits = text.trim().replace(/^#/, '').toLowerCase();
  if (!/^[0-9a-f]+$/.test(digits)) return null;
  if (digits.length === 3) return `#${[...digits].map((digit) => digit + digit).join('')}`;
  return digits.length === 6 || digits.length === 8 ? `#${digits}` : null;
}

/** For test ids. */
export const dashed = (label: string) => label.toLowerCase().replace(/\s+/g, '-');

interface Scale {
  step: number;
  unit?: string;
}

/** "%" counts fractions. */
export const isPercent = ({ unit }: Pick<Scale, 'unit'>) => unit === '%';

export function numberText(value: number, scale: Scale): string {
  if (isPercent(scale)) return String(Math.round(value * 100));
  return scale.step < 1 ? String(Number(value.toFixed(2))) : String(Math.round(value));
}

/** What was typed into such a field, or null for no number. */
export function typedNumber(text: string, scale: Pick<Scale, 'unit'> & { min: number; max: number }): number | null {
  const number = readNumber(text);
  if (!Number.isFinite(number)) return null;
  return Math.min(scale.max, Math.max(scale.min, isPercent(scale) ? number / 100 : number));
}

export const LAB_SWATCHES: Readonly<Record<string, string>> = {
  Blue: '#80cce6',
  Red: '#e33d4d',
  Green: '#3ac433',
  Yellow: '#d7d725',
  Grey: '#a0a0a0',
  Purple: '#ca57a4',
  Orange: '#f09a3e',
  Pink: '#f5a3c7',
  Brown: '#8a5a2b',
  Black: '#222222',
  White: '#ffffff',
  Clear: '#d1e4eb',
};

/** Of wells that name a state and no colour. */
export const WELL_COLORS: Readonly<Record<string, string>> = {
  yellow: '#fce94f',
  red: '#fd3939',
  green: '#97d435',
  blue: '#3ea8e6',
  off: '#111111',
  white: '#ffffff',
};
