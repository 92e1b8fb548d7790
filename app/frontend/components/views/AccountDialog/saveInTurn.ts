import { rememberOwner } from '#/state/session/ownedStore';

interface Saved<T> {
  get(): T;
  set(value: T): void;
  /** Fails when the server refuses; may answer what the server made of it. */
  send(value: T): Promise<T | undefined>;
}

export const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/**
 * For a value whose changes show at once. They reach the server one after another; a refused one gives way to what the
 * server last accepted, unless a newer change stands in its place.
 */
export function saveInTurn<T>({ get, set, send }: Saved<T>) {
  /** From the first change until all are answered. */
  let row: { accepted: T; last: Promise<unknown>; isForOwner(): boolean } | null = null;

  return async (change: (value: T) => T): Promise<void> => {
    if (!row?.isForOwner()) row = { accepted: get(), last: Promise.resolve(), isForOwner: rememberOwner() };
    const own = row;
    const next = change(get());
    set(next);
    const sent = own.last.then(() => (own.isForOwner() ? send(next) : undefined));
    const settled = sent.catch(() => {});
    own.last = settled;
    try {
      own.accepted = (await sent) ?? next;
    } catch (failure) {
      if (!own.isForOwner()) return;
      if (isSame(get(), next)) set(own.accepted);
      throw failure;
    } finally {
      if (own.last === settled && row === own) row = null;
    }
  };
}
