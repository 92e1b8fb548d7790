/*
 * Turns calls such as `toast.success('Saved')` into entries in `ToastState`, which holds the
 * toasts and also answers for dismissal and lists. Nothing is drawn or timed here.
 */
import type { ReactNode } from 'react';
import { followPromise } from './followPromise';
import { type ToastId, type ToastOptions, ToastState, type ToastType } from './registry';

/**
 * `type` and `message` come after the spread, so `options` can't override them.
 */
const raise = (type?: ToastType) => (message: ReactNode | (() => ReactNode), options?: ToastOptions) =>
  ToastState.create({ ...options, type, message });

/** Raises a short notice over every screen, and answers its id. */
export const toast = Object.assign(raise(), {
  message: raise(),
  success: raise('success'),
  info: raise('info'),
  warning: raise('warning'),
  error: raise('error'),
  loading: raise('loading'),
  /** A toast without the usual box. */
  custom: (render: (id: ToastId) => ReactNode, options?: ToastOptions) => {
    // The id is settled first because `render` needs it before the toast exists.
    const id = ToastState.newId(options?.id);
    return ToastState.create({ ...options, type: undefined, id, custom: render(id) });
  },
  promise: followPromise,
  dismiss: ToastState.dismiss,
  getHistory: ToastState.getHistory,
  getToasts: ToastState.getActiveToasts,
});
