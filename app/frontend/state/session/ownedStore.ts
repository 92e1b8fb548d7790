/**
 * Stores of what belongs to the signed-in person: their account, letters, results, marks. Drawings and settings belong to
 * the device. On a shared phone nobody finds what the last one left: these stores are emptied at sign-out and when
 * somebody else signs in, and a saved copy counts only for the person it was saved for. A guest may be that very person,
 * whose sign-in can't be renewed without network: the copy is put aside until the account is back.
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

interface Ownership<D> {
  ownerId: string;
  /** What an account left to a guest. */
  aside: { ownerId: string; values: D } | null;
}

/** A persisted store for one person's data. Replies of the server go into it only after `rememberOwner` agrees. */
export function createOwnedStore<D extends object>(
  name: string,
  defaults: D,
  { withoutOwner, running = [], waitsForOwner = false, namesGuests = false }: OwnedStoreOptions<D> = {},
): VynStore<D> {
  type Owned = D & Ownership<D>;
  const nobodys: Owned = { ...defaults, ownerId: '', aside: null };
  const ownerId = () => owner || (namesGuests ? 'guest' : '');
  const withoutRunning = <T extends object>(values: T) => {
    const others: Partial<D> = { ...values };
    for (const key of running) delete others[key];
    return others as T;
  };

  /** What `held` becomes when somebody else takes its owner's place. */
  const handedOver = (held: Owned): Owned => {
    const { ownerId: former, aside, ...rest } = held;
    const values = rest as unknown as D;
    const left = { ...(withoutOwner ? withoutOwner(values) : defaults), ownerId: ownerId() };
    if (owner) return { ...left, ...(aside?.ownerId === owner && aside.values), aside: null };
    // What partly stays with the device goes on changing.
    if (withoutOwner || (isNobody && !waitsForOwner)) return { ...left, aside: null };
    const isAccounts = former !== '' && former !== 'guest';
    return { ...left, aside: isAccounts ? { ownerId: former, values: withoutRunning(values) } : aside };
  };

  const pickStored = (stored: Partial<Owned>) => {
    const isTheirs = owner === null || (stored.ownerId ?? '') === ownerId();
    return withoutRunning(isTheirs ? stored : handedOver({ ...nobodys, ...stored }));
  };
  const store = createVynStore(name, nobodys, { persist: true, pickStored });
  const ownerStore = store as unknown as VynStore<Ownership<D>>;
  // Panels are loaded on demand, and their stores are made long after the sign-in.
  if (owner !== null) ownerStore.set('ownerId', ownerId());
  const keys = Object.keys(nobodys) as (keyof Owned & string)[];
  stores.add({
    handOver(isSignOut) {
      if (isSignOut && waitsForOwner) return;
      dropFetched(store);
      if (isSignOut || ownerStore.get('ownerId') !== ownerId()) {
        const next = handedOver(Object.fromEntries(keys.map((key) => [key, store.get(key)])) as Owned);
        for (const key of keys) store.set(key, next[key]);
      }
      // Always: the saved copy, still unread perhaps, may be somebody else's and is to be written over.
      ownerStore.set('ownerId', ownerId());
    },
  });
  return store as unknown as VynStore<D>;
}
