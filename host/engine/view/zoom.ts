const SMALLEST = 0.01;
const LARGEST = 64;

/** The zoom nearest to this one that the canvas can show. */
export const limitZoom = (zoom: number) => Math.min(LARGEST, Math.max(SMALLEST, zoom));
