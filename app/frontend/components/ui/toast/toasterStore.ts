import { create, type PlainStore } from '#/native-package';
import { type ToastData, type ToastDismissal, type ToastId, ToastState } from './registry';

export const REMOVAL_MS = 200;
/** A plain toast further back is over before those in front of it, and never comes into view. */
const MOST_TOASTS = 6;
const isPlain = ({ type, duration }: ToastData) => !type && !duration;

export interface ToasterState {
  /** Newest first. */
  toasts: readonly ToastData[];
  /** Measured heights in dp. */
  heights: Readonly<Record<ToastId, number>>;
  /** Toasts on their way out. */
  removing: Readonly<Record<ToastId, { swipe: boolean }>>;
  expanded: boolean;
  /** A toast is held. */
  interacting: boolean;
}

function without<T>(record: Readonly<Record<ToastId, T>>, id: ToastId): Readonly<Record<ToastId, T>> {
  if (!(id in record)) return record;
  const { [id]: _, ...rest } = record;
  return rest;
}

export interface ToasterStore {
  useToaster: PlainStore<ToasterState>;
  /** Takes what the registry announces. */
  receive(item: ToastData | ToastDismissal): void;
  /** Starts a toast's way out. */
  remove(toast: ToastData, how?: { swipe?: boolean; announced?: boolean }): void;
  setHeight(id: ToastId, height: number): void;
  setExpanded(expanded: boolean): void;
  setInteracting(interacting: boolean): void;
}

function createToasterStore(toasterId: string | undefined): ToasterStore {
  const useToaster = create<ToasterState>(() => ({
    toasts: [],
    heights: {},
    removing: {},
    expanded: false,
    interacting: false,
  }));
  const { getState, setState } = useToaster;
  /** The next step of each toast on its way out. */
  const removals = new Map<ToastId, ReturnType<typeof setTimeout>>();

  const remove: ToasterStore['remove'] = (toast, { swipe = false, announced = false } = {}) => {
    const { id } = toast;
    if (id in getState().removing) return;
    setState(({ removing }) => ({
      removing: { ...removing, [id]: { swipe } },
      expanded: false,
      interacting: false,
    }));
    const finish = () => {
      removals.delete(id);
      if (!announced) ToastState.dismiss(id);
      setState(({ toasts, heights, removing, expanded }) => {
        const left = toasts.filter((other) => other.id !== id);
        return {
          toasts: left,
          heights: without(heights, id),
          removing: without(removing, id),
          expanded: expanded && left.length > 1,
        };
      });
    };
    removals.set(id, setTimeout(finish, REMOVAL_MS));
  };

  /** Raised, and not shown yet. */
  const raised: ToastData[] = [];
  /** All at once: many may come together. */
  const showRaised = () => {
    let { toasts, removing, heights } = getState();
    for (const toast of raised.splice(0)) {
      const isShown = toasts.some(({ id }) => id === toast.id);
      toasts = isShown ? toasts.map((old) => (old.id === toast.id ? toast : old)) : [toast, ...toasts];
      removing = without(removing, toast.id);
    }
    const unseen = toasts.filter((toast, index) => index >= MOST_TOASTS && isPlain(toast));
    for (const { id } of unseen) heights = without(heights, id);
    setState({ toasts: toasts.filter((toast) => !unseen.includes(toast)), removing, heights });
    for (const { id } of unseen) ToastState.dismiss(id);
  };

  const dismiss = (id: ToastId) => {
    const toast = getState().toasts.find((shown) => shown.id === id);
    if (!toast || id in getState().removing) return;
    remove(toast, { announced: true });
    toast.onDismiss?.(toast);
  };

  return {
    useToaster,
    remove,
    receive: (item) => {
      const { id } = item;
      if ('dismiss' in item) {
        if (!(id in getState().removing))
          removals.set(
            id,
            setTimeout(() => dismiss(id)),
          );
        return;
      }
      if (item.toasterId !== toasterId) return;
      // A toast raised again stays, even when it is leaving or about to.
      clearTimeout(removals.get(id));
      removals.delete(id);
      if (raised.length === 0) setTimeout(showRaised);
      raised.push(item);
    },
    setHeight: (id, height) => {
      if (getState().heights[id] !== height) setState(({ heights }) => ({ heights: { ...heights, [id]: height } }));
    },
    setExpanded: (expanded) => {
      const next = expanded && getState().toasts.length > 1;
      if (getState().expanded !== next) setState({ expanded: next });
    },
    setInteracting: (interacting) => setState({ interacting }),
  };
}

const stores = new Map<string | undefined, ToasterStore>();

/** A toaster's store outlives it. Without an `id` it holds the toasts that name no toaster. */
export function getToasterStore(id?: string): ToasterStore {
  const store = stores.get(id) ?? createToasterStore(id);
  stores.set(id, store);
  return store;
}
