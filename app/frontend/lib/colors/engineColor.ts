import type { VynEngine } from '#/native-package';

/** "#rgb" or "#rrggbb" as reals from 0 to 1; anything else is black. */
export function hexToRgb(hex: string): [r: number, g: number, b: number] {
  const digits = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(hex.trim())?.[1] ?? '000000';
  const full = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  const packed = Number.parseInt(full, 16);
  return [(packed >> 16) / 255, ((packed >> 8) & 255) / 255, (packed & 255) / 255];
}

/** The one place where a colour text reaches the engine. */
export function applyEngineColor(engine: Pick<VynEngine, 'setColor'>, hex: string) {
  const [r, g, b] = hexToRgb(hex);
  engine.setColor(r, g, b, 1);
}
