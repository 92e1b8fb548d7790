import type { ApiError } from '#/lib/api';

/** What to say of several requests that belong together: the first failure counts, without one there is nothing to say. */
export function loadErrorOf(replies: PromiseSettledResult<unknown>[]): string {
  const failed = replies.find((reply) => reply.status === 'rejected');
  if (!failed) return '';
  const status = (failed.reason as Partial<ApiError> | undefined)?.status;
  if (status === undefined) return 'Network error — showing the last known details.';
  return status === 401 ? 'Please sign in again.' : `Request failed (${status}).`;
}
