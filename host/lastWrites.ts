/**
 * A browser whose storage is busy drops the last write of a page that leaves. What is not confirmed by then is noted here
 * too, where it stands at once, and the next page that has Vyn to itself takes it up.
 */
export interface Note<Change> {
  /** The number of the last write that the store had confirmed. */
  confirmed: number;
  /** The number of the write that holds the last of these changes. */
  latest: number;
  changes: [key: string, change: Change][];
}

const nameOf = (store: string) => `vyn-unconfirmed:${store}`;

/** Only where one window at a time runs Vyn is it clear who takes a note up. */
const canNote = () => typeof navigator !== 'undefined' && navigator.locks !== undefined;

export function leaveNote<Change>(store: string, note: Note<Change>) {
  if (!canNote()) return;
  try {
    localStorage.setItem(nameOf(store), JSON.stringify(note));
  } catch {
    // Too large. The store's own write may still get through.
  }
}

export function dropNote(store: string) {
  if (canNote()) localStorage.removeItem(nameOf(store));
}

/** Null as well when the store holds all of it, or something newer, or has been emptied since. */
export function findNote<Change>(store: string, stored: number): Note<Change> | null {
  const text = canNote() && localStorage.getItem(nameOf(store));
  if (!text) return null;
  try {
    const note: Note<Change> = JSON.parse(text);
    if (note.confirmed <= stored && stored < note.latest) return note;
  } catch {
    // Damaged: nothing to be had from it.
  }
  dropNote(store);
  return null;
}
