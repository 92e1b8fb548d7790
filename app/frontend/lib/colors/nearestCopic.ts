/*
 * Finds the table colour with the smallest squared RGB distance, in a list that is parsed once on
 * load.
 */
import { hexToRgb } from './colorModels';
import { COPIC_COLORS } from './copicColors';

const markers = Object.values(COPIC_COLORS)
  .flatMap((family) => Object.values(family))
  .map((hex) => ({ hex, ...hexToRgb(hex) }));

/** The marker colour that comes closest, as its table writes it. */
export function nearestCopicHex(hex: string): string {
  const { r, g, b } = hexToRgb(hex);
  const distance = (marker: (typeof markers)[number]) =>
    (marker.r - r) ** 2 + (marker.g - g) ** 2 + (marker.b - b) ** 2;
  // Strictly smaller, so the earlier of two equals stays.
  return markers.reduce((best, marker) => (distance(marker) < distance(best) ? marker : best)).hex;
}
