/** All work on one item runs one after the other; different items don't wait for each other. */

const chains = new Map<number, Promise<void>>();

/** Settles as the task does. A task that fails holds up nobody. */
export function withItem<T>(id: number, task: () => Promise<T> | T): Promise<T> {
  const result = (chains.get(id) ?? Promise.resolve()).then(task);
  const settled = result.then(
    () => {},
    () => {},
  );
  chains.set(id, settled);
  void settled.then(() => {
    if (chains.get(id) === settled) chains.delete(id);
  });
  return result;
}

const ECHO_MS = 400;
const selfEdits = new Map<number, number>();

/** The engine's events about the item in the next moments tell of our own change. */
export const noteSelfEdit = (id: number) => void selfEdits.set(id, Date.now());

export function isSelfEditEcho(id: number): boolean {
  const isYoung = Date.now() - (selfEdits.get(id) ?? -ECHO_MS) < ECHO_MS;
  if (!isYoung) selfEdits.delete(id);
  return isYoung;
}
