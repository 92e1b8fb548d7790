/** Brush families on the puck's outer ring. */
import type { BrushRow } from '#/lib/brushCatalog';
import { type Span, turn } from './geometry';

/** In the catalogue's order; tools and demo packs are no families to draw with. */
export function familyNames(brushes: readonly BrushRow[]): string[] {
  const names = new Set(brushes.map(({ packName }) => packName));
  return [...names].filter((name) => {
    const plain = name.toLowerCase();
    return plain !== 'tools' && !plain.includes('demo');
  });
}

export interface FamilySector extends Span {
  name: string;
}

/** Shares the ring by the lengths of the names, the first one straight up. */
export function familySectors(names: readonly string[]): FamilySector[] {
  const trimmed = names.map((name) => name.trim());
  const least = trimmed.find((name) => name.toLowerCase().includes('airbrush'))?.length ?? 0;
  const weights = trimmed.map((name) => Math.max(name.length, least) + 5);
  const total = weights.reduce((sum, weight) => sum + weight, 0);
  let start = 270 - (weights[0] / total) * 180;
  return trimmed.map((name, at) => {
    const sector = { name, start, end: start + (weights[at] / total) * 360 };
    start = sector.end;
    return sector;
  });
}

export const familyAt = (sectors: readonly FamilySector[], angle: number) =>
  sectors.findIndex(({ start, end }) => turn(angle - start) <= end - start);
