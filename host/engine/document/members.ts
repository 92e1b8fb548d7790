/** Reads what documents, peers and calls give: an unreadable member falls back to a default. */
import type { Frac } from '#/native-package/engineTypes';

export type Members = Record<string, unknown>;

export const isRecord = (value: unknown): value is Members =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
export const text = (value: unknown): string => (typeof value === 'string' ? value : '');
export const number = (value: unknown, otherwise: number): number =>
  typeof value === 'number' && Number.isFinite(value) ? value : otherwise;
export const fraction = (value: unknown, otherwise: number): Frac => Math.max(0, Math.min(1, number(value, otherwise)));
