/** Runs one step of a longer way. A failing engine call costs that step alone: what else the drawing holds still counts. */
export function attempt<T>(step: () => T): T | undefined {
  try {
    return step();
  } catch {
    return undefined;
  }
}
