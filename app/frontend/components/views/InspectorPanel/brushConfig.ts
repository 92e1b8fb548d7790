import { rgbToHex } from '#/lib/colors/colorModels';
import type { BrushRecord } from '#/native-package';

/** A brush as the engine lists it. Brushes of other makes may lack fields, or hold a colour in another form. */
export type BrushConfig = Partial<Omit<BrushRecord, 'defaultColor'>> & { defaultColor?: unknown };

/** Changes that are shown over the engine's record, and known to the panel alone. */
export type UpdateEdit = (patch: BrushConfig) => void;

const toByte = (channel: number) => (channel <= 1 ? channel * 255 : channel);

/** Channels from 0 to 1, or up to 255. */
export const channelsToHex = (r: number, g: number, b: number): string => rgbToHex(toByte(r), toByte(g), toByte(b));

export function defaultColorOf({ defaultColor }: BrushConfig): string | null {
  const named = (defaultColor ?? {}) as { r?: unknown; g?: unknown; b?: unknown };
  const channels: unknown[] = Array.isArray(defaultColor) ? defaultColor : [named.r, named.g, named.b];
  const [r, g, b] = channels;
  return typeof r === 'number' && typeof g === 'number' && typeof b === 'number' ? channelsToHex(r, g, b) : null;
}

/** The address of a texture, whose path is absolute or starts at the folder of the shipped brushes. */
export function resolveTexUri(path: string, basePath: string): string {
  if (!path || path.includes('://')) return path;
  return `file://${path.startsWith('/') || !basePath ? path : `${basePath}/${path}`}`;
}
