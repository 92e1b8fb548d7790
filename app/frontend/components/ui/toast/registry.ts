import { isValidElement, type ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export type ToastId = number | string;
export type ToastType = 'success' | 'info' | 'warning' | 'error' | 'loading' | 'default';
export type ToastPosition = `${'top' | 'bottom'}-${'left' | 'center' | 'right'}`;
type Content = ReactNode | (() => ReactNode);

export interface ToastActionEvent {
  /** Keeps the toast open. */
  preventDefault(): void;
}

export interface ToastAction {
  label: ReactNode;
  onClick?: (event: ToastActionEvent) => void;
}

export interface ToastData {
  id: ToastId;
  title?: Content;
  description?: Content;
  type?: ToastType;
  /** In place of the type's icon; null shows none. */
  icon?: ReactNode;
  /** ms; Infinity stays until dismissed. */
  duration?: number;
  dismissible?: boolean;
  closeButton?: boolean;
  action?: ToastAction | ReactNode;
  cancel?: ToastAction | ReactNode;
  /** Takes the title's place, without the usual box. */
  custom?: ReactNode;
  position?: ToastPosition;
  toasterId?: string;
  richColors?: boolean;
  invert?: boolean;
  unstyled?: boolean;
  style?: StyleProp<ViewStyle>;
  cancelButtonStyle?: StyleProp<ViewStyle>;
  actionButtonStyle?: StyleProp<ViewStyle>;
  testID?: string;
  onDismiss?: (toast: ToastData) => void;
  onAutoClose?: (toast: ToastData) => void;
  /** Set on toasts that follow a promise. */
  promise?: unknown;
}

export type ToastOptions = Partial<Omit<ToastData, 'title' | 'custom' | 'promise'>>;
export type ToastDismissal = { id: ToastId; dismiss: true };
type Subscriber = (item: ToastData | ToastDismissal) => void;

export const isAction = (value: unknown): value is ToastAction =>
  typeof value === 'object' && value !== null && 'label' in value && !isValidElement(value);

const HISTORY_LENGTH = 100;

/** Keeps what was raised and dismissed, and tells the toasters. */
export function createToastRegistry() {
  const subscribers = new Set<Subscriber>();
  const dismissed = new Set<ToastId>();
  const pendingDismissals = new Map<ToastId, ReturnType<typeof setTimeout>>();
  let toasts: ToastData[] = [];
  let count = 0;

  /** The id given, or one of the registry's own. */
  const newId = (id?: ToastId): ToastId => (typeof id === 'number' || id ? id : ++count);

  const publish: Subscriber = (item) => {
    for (const subscriber of [...subscribers]) subscriber(item);
  };
  const getActiveToasts = () => toasts.filter(({ id }) => !dismissed.has(id));

  /** New subscribers first hear of the toasts that are still active. */
  const subscribe = (subscriber: Subscriber) => {
    subscribers.add(subscriber);
    for (const toast of getActiveToasts()) subscriber(toast);
    return () => {
      subscribers.delete(subscriber);
    };
  };

  /** Only dismissed toasts are forgotten, the oldest first. */
  const trimHistory = () => {
    let excess = toasts.length - HISTORY_LENGTH;
    toasts = toasts.filter(({ id }) => {
      if (excess <= 0 || !dismissed.delete(id)) return true;
      excess--;
      return false;
    });
  };

  /** Raises a toast, or changes the one with this id. */
  const create = ({ message, ...data }: Partial<ToastData> & { message?: Content }): ToastId => {
    const id = newId(data.id);
    if (pendingDismissals.has(id)) {
      clearTimeout(pendingDismissals.get(id));
      pendingDismissals.delete(id);
      dismissed.delete(id);
    }
    if (dismissed.delete(id)) toasts = toasts.filter((old) => old.id !== id);

    const known = toasts.find((old) => old.id === id);
    const toast: ToastData = { dismissible: true, ...known, ...data, id, title: message };
    toasts = known ? toasts.map((old) => (old === known ? toast : old)) : [...toasts, toast];
    trimHistory();
    publish(toast);
    return id;
  };

  /** Without an id dismisses all. One toast goes a moment later, so that raising it again at once keeps it. */
  const dismiss = (id?: ToastId) => {
    if (id === undefined) {
      for (const active of getActiveToasts()) {
        dismissed.add(active.id);
        publish({ id: active.id, dismiss: true });
      }
      return id;
    }
    dismissed.add(id);
    clearTimeout(pendingDismissals.get(id));
    const announce = () => {
      pendingDismissals.delete(id);
      publish({ id, dismiss: true });
    };
    pendingDismissals.set(id, setTimeout(announce));
    return id;
  };

  return { newId, subscribe, create, dismiss, getActiveToasts, getHistory: () => toasts };
}

export const ToastState = createToastRegistry();
