/**
 * Brushes and ink, for the engine's other modules.
 *
 * - `extend(context, points, count)`: `points` holds only the points added since the last call, `count` says how many;
 *   the buffer may be longer and may be used again.
 * - `TippedInk.tip(context)` draws the last bit up to the pen onto a canvas that is cleared before each call.
 * - A point's speed is in canvas units per millisecond (NaN: taken from the distances).
 * - `BrushState.seed`, a whole number chosen at pen down, makes each dab of a scattering brush fall differently.
 */
export type { Brush } from './brush.ts';
export { createInker, type TippedInk, type TippedInker } from './inker.ts';
export { createBrushShelf, type Shelf } from './shelf.ts';
