/**
 * Names the four choice orders; the type follows from the keys.
 */
export const ORDINALS = { 1: '1st', 2: '2nd', 3: '3rd', 4: '4th' } as const;
export type ChoiceOrder = keyof typeof ORDINALS;
