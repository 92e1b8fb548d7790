/**
 * Stores of what belongs to the signed-in person: their account, letters, results, marks. Drawings and settings belong to
 * the device. On a shared phone nobody finds what the last one left: these stores are emptied at sign-out and when
 * somebody else signs in, and a saved copy counts only for the person it was saved for.
 */
import { dropFetched } from '#/lib/startup/fetchedValues';
import { createVynStore, type VynStore } from '#/native-package';

/** The account in use; "" for guests and nobody, null until this run knows. */
let owner: string | null = null;
/** Between a sign-out and the next sign-in. */
let isNobody = false;
let changes = 0;
const stores = new Set<{ handOver(isSignOut: boolean): void }>();

function handOver(id: string, isSignOut: boolean) {
  owner = id;
  isNobody = isSignOut;
  changes += 1;
  for (const store of stores) store.handOver(isSignOut);
}

/** Somebody is signed in: an account's id, or "" for a guest. */
export function setOwner(id: string) {
  if (id !== owner || isNobody) handOver(id, false);
}

/** False for guests, whom the server does not know. */
export const hasAccount = () => Boolean(owner);

/** The person has signed out, or was signed out by the server. A start without network is neither. */
export const leaveNothing = () => handOver('', true);

/**
 * To be called before a request: when the reply is there, the answer says whether it still concerns the person in front
 * of the device.
 */
export function rememberOwner(): () => boolean {
  const asked = changes;
  return () => changes === asked;
}

interface OwnedStoreOptions<D> {
  /** What stays of the store's values when its owner goes; without it, the defaults take their place. */
  withoutOwner?(values: D): D;
  /** Keys that say what runs right now: a saved one would tell of a run that is over. */
  running?: readonly (keyof D)[];
  /** Waits for its owner to sign in again; only somebody else's sign-in empties it. */
  waitsForOwner?: boolean;
  /** A saved copy that names no owner may be a student's, and is nobody's. Without this, it is a guest's. */
  namesGuests?: boolean;
}

/** A persisted store for one person's data. Replies of the server go into it only after `rememberOwner` agrees. */
export function createOwnedStore<D extends object>(
  name: string,
  defaults: D,
  {
    withoutOwner = () => defaults,
    running = [],
    waitsForOwner = false,
    namesGuests = false,
  }: OwnedStoreOptions<D> = {},
): VynStore<D> {
  const ownerId = () => owner || (namesGuests ? 'guest' : '');
  const pickStored = (stored: Partial<D> & { ownerId?: string }) => {
    const isTheirs = owner === null || (stored.ownerId ?? '') === ownerId();
    const picked = isTheirs ? { ...stored } : { ...withoutOwner({ ...defaults, ...stored }), ownerId: ownerId() };
    for (const key of running) delete picked[key];
    return picked as Partial<D>;
  };
  const store = createVynStore(name, { ...defaults, ownerId: '' } as D, { persist: true, pickStored });
  const ownerStore = store as unknown as VynStore<{ ownerId: string }>;
  // Panels are loaded on demand, and their stores are made long after the sign-in.
  if (owner !== null) ownerStore.set('ownerId', ownerId());
  const keys = Object.keys(defaults) as (keyof D & string)[];
  stores.add({
    handOver(isSignOut) {
      if (isSignOut && waitsForOwner) return;
      dropFetched(store);
      if (isSignOut || ownerStore.get('ownerId') !== ownerId()) {
        const values = withoutOwner(Object.fromEntries(keys.map((key) => [key, store.get(key)])) as D);
        for (const key of keys) store.set(key, values[key]);
      }
      // Always: the saved copy, still unread perhaps, may be somebody else's and is to be written over.
      ownerStore.set('ownerId', ownerId());
    },
  });
  return store;
}
