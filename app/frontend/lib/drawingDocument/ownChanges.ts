/**
 * The app itself empties and fills the canvas when drawings are opened and closed. The engine reports that like any edit,
 * within the calls, so whoever reacts to what the user does asks here first.
 */
let running = 0;

export const isOwnCanvasChange = () => running > 0;

export function asOwnCanvasChange<T>(change: () => T): T {
  running++;
  try {
    return change();
  } finally {
    running--;
  }
}
