/*
 * Reduces a box-shadow style to its first shadow and hands it to a native view.
 * vynShadowFromBoxShadow sends text to readText and records to readRecord; both give offsets, a
 * blur and a colour written alpha first, which argb converts from CSS notation. Either gives null
 * when there is nothing to draw, and that null reaches the caller in place of a view.
 */
import type { BoxShadowValue } from 'react-native';
import { nativeView } from './nativeView';

interface VynShadowProps {
  cornerRadius?: number;
  blurRadius?: number;
  offsetX?: number;
  offsetY?: number;
  /** "#" and two hex digits each of alpha, red, green and blue, or an ordinary hex colour. */
  shadowColor?: string;
  shadowOpacity?: number;
}

export const VynShadowNativeComponent = nativeView<VynShadowProps>('VynShadow');

/** A shadow that fills its parent. */
export function VynShadow({
  cornerRadius = 0,
  blurRadius = 12,
  offsetX = 0,
  offsetY = 6,
  shadowColor = '#000000',
  shadowOpacity = 0.28,
}: VynShadowProps) {
  return (
    <VynShadowNativeComponent
      style={{ position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 }}
      pointerEvents="none"
      {...{ cornerRadius, blurRadius, offsetX, offsetY, shadowColor, shadowOpacity }}
    />
  );
}

const OPAQUE_BLACK = '#ff000000';
const NAMED: Readonly<Record<string, string>> = { black: OPAQUE_BLACK, white: '#ffffffff', transparent: '#00000000' };

const byte = (value: number) =>
  Math.min(255, Math.max(0, Math.round(value)))
    .toString(16)
    .padStart(2, '0');

/** To "#" alpha, red, green, blue; null for what is no colour. */
function argb(text: string): string | null {
  const color = text.trim().toLowerCase();
  // Own keys only: a text such as "constructor" must not yield an inherited member.
  if (Object.hasOwn(NAMED, color)) return NAMED[color];
  const hex = /^#([0-9a-f]+)$/.exec(color)?.[1];
  if (hex) {
    if (hex.length === 3) return `#ff${[...hex].map((digit) => digit + digit).join('')}`;
    if (hex.length === 6) return `#ff${hex}`;
    // CSS writes alpha last, so it moves to the front: #abcd1280 becomes #80abcd12. Other lengths,
    // four digits included, give null.
    return hex.length === 8 ? `#${hex.slice(6)}${hex.slice(0, 6)}` : null;
  }
  const channels = /^rgba?\((.*)\)$/
    .exec(color)?.[1]
    .split(/[\s,/]+/)
    .filter(Boolean)
    .map(Number.parseFloat);
  if (!channels || channels.length < 3 || channels.some(Number.isNaN)) return null;
  const [red, green, blue, alpha = 1] = channels;
  // An alpha of 0.5 makes 127.5, which byte rounds to 128, hence "80" in front.
  return `#${[alpha * 255, red, green, blue].map(byte).join('')}`;
}

const number = (value: unknown) => Number.parseFloat(String(value)) || 0;

function readText(value: string) {
  // Splits only at commas outside parentheses, so those within rgba(0, 0, 0, 0.5) do not end the
  // first shadow.
  const first = value.split(/,(?![^(]*\))/)[0].trim();
  if (!first || first.includes('inset')) return null;
  const color = /rgba?\([^)]*\)|#[0-9a-f]{3,8}|\b(?:black|white|transparent)\b/i.exec(first)?.[0];
  // The colour goes first, or the numbers inside rgba() would count as lengths.
  const lengths = (color ? first.replace(color, ' ') : first)
    .split(/\s+/)
    .map(Number.parseFloat)
    .filter((length) => !Number.isNaN(length));
  if (lengths.length < 2) return null;
  const [offsetX, offsetY, blurRadius = 0] = lengths;
  return { offsetX, offsetY, blurRadius, shadowColor: (color && argb(color)) ?? OPAQUE_BLACK };
}

function readRecord(shadow: BoxShadowValue | undefined) {
  if (!shadow || shadow.inset) return null;
  const color: unknown = shadow.color;
  let shadowColor = OPAQUE_BLACK;
  if (typeof color === 'string') shadowColor = argb(color) ?? OPAQUE_BLACK;
  else if (typeof color === 'number') shadowColor = `#${(color >>> 0).toString(16).padStart(8, '0')}`;
  return {
    offsetX: number(shadow.offsetX),
    offsetY: number(shadow.offsetY),
    blurRadius: number(shadow.blurRadius),
    shadowColor,
  };
}

/** The first shadow of a box-shadow style as a view, for platforms that draw none themselves. */
export function vynShadowFromBoxShadow(
  boxShadow: string | readonly BoxShadowValue[] | undefined,
  cornerRadius: number,
) {
  if ((globalThis as { __vynShadowDisabled?: unknown }).__vynShadowDisabled) return null;
  const shadow = typeof boxShadow === 'string' ? readText(boxShadow) : readRecord(boxShadow?.[0]);
  // Full opacity, because the colour already carries its own alpha.
  return shadow && <VynShadow key="__vynShadow" {...shadow} cornerRadius={cornerRadius} shadowOpacity={1} />;
}
