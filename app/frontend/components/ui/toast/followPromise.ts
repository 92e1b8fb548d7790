import { isValidElement, type ReactNode } from 'react';
import { type ToastData, type ToastId, type ToastOptions, ToastState } from './registry';

type Fields = Partial<ToastData> & { message?: ReactNode };
type Outcome<V> = ReactNode | Fields | ((value: V) => ReactNode | Fields | Promise<ReactNode | Fields>);

export interface ToastPromiseOptions<V> extends Omit<ToastOptions, 'description'> {
  loading?: ReactNode;
  success?: Outcome<V>;
  error?: Outcome<unknown>;
  description?: ReactNode | ((value: unknown) => ReactNode | Promise<ReactNode>);
  finally?: () => void;
}

const isFailedResponse = (value: unknown): value is { status: number } =>
  typeof value === 'object' &&
  value !== null &&
  'ok' in value &&
  value.ok === false &&
  'status' in value &&
  typeof value.status === 'number';

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !isValidElement(value);

/**
 * A toast that turns from loading into success or error as the promise does. `unwrap` settles like the promise, once
 * the toast has followed.
 */
export function followPromise<V>(
  source: Promise<V> | (() => Promise<V>),
  { loading, success, error, description, finally: onFinally, ...options }: ToastPromiseOptions<V>,
): { id?: ToastId; unwrap: () => Promise<V> } {
  let id: ToastId | undefined;
  if (loading !== undefined) {
    id = ToastState.create({
      ...options,
      type: 'loading',
      message: loading,
      promise: source,
      description: typeof description === 'function' ? undefined : description,
    });
  }

  // A change of the loading toast keeps its other fields; without one a new toast takes them.
  const target = id === undefined ? options : { id };

  /** False when there is nothing to say. */
  async function settle<T>(type: 'success' | 'error', value: T, outcome: Outcome<T>): Promise<boolean> {
    if (outcome === undefined) return false;
    const message = typeof outcome === 'function' ? await outcome(value) : outcome;
    const detail = typeof description === 'function' ? await description(value) : description;
    ToastState.create({ ...target, type, description: detail, ...(isFields(message) ? message : { message }) });
    return true;
  }

  async function follow(watched: Promise<V>): Promise<boolean> {
    let value: V;
    try {
      value = await watched;
    } catch (reason) {
      return settle('error', reason, error);
    }
    if (isValidElement(value)) {
      ToastState.create({ ...target, type: 'default', message: value });
      return true;
    }
    if (isFailedResponse(value)) return settle('error', `HTTP error! status: ${value.status}`, error);
    return value instanceof Error ? settle('error', value, error) : settle('success', value, success);
  }

  const watched = (async () => (typeof source === 'function' ? source() : source))();
  const followed = follow(watched)
    // A text function that fails leaves nothing to show.
    .catch(() => false)
    .then((shown) => {
      if (id !== undefined && !shown) ToastState.dismiss(id);
      onFinally?.();
    });
  return { id, unwrap: () => followed.then(() => watched) };
}
