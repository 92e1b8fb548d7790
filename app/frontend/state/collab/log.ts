/**
 * Marks console lines with [collab], so that they can be filtered.
 */
export const log = (...what: unknown[]) => console.info('[collab]', ...what);
export const warn = (...what: unknown[]) => console.warn('[collab]', ...what);
