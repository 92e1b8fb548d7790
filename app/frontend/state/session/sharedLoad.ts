import { rememberOwner } from './ownedStore';

/**
 * A load of one person's data that runs once for all who ask. `load` is told whether its reply still counts: a newer load
 * or another person takes its place. `remember` says when it begins how to tell that the person is still the same.
 */
export function createSharedLoad(load: (counts: () => boolean) => Promise<void>, remember = rememberOwner) {
  let newest: { done: Promise<void>; isForSame(): boolean } | null = null;

  /** For whoever has just changed something: a load that already runs may have read what was there before. */
  function begin(): Promise<void> {
    const run = { isForSame: remember(), done: Promise.resolve() };
    newest = run;
    run.done = load(() => newest === run && run.isForSame()).finally(() => {
      if (newest === run) newest = null;
    });
    return run.done;
  }

  return { begin, join: () => (newest?.isForSame() ? newest.done : begin()) };
}
