import { hexToRgb } from '#/lib/colors/engineColor';

const byte = (part: number) => Math.min(255, Math.max(0, Math.round(part * 255)));

/** Parts from 0 to 1 as "#rrggbb". */
export const rgbToHex = (...parts: [r: number, g: number, b: number]) =>
  `#${parts.map((part) => byte(part).toString(16).padStart(2, '0')).join('')}`;

/** 0xRRGGBB, as native views take a colour. */
export const hexToPacked = (hex: string) => hexToRgb(hex).reduce((packed, part) => packed * 256 + byte(part), 0);
