import { toast } from '#/components/ui/toast/toast';
import { reasonOf } from '#/lib/api';

interface Outcome<T> {
  /** Said after success. */
  done?: string | ((answer: T) => string);
  /** Said before the reason why not. */
  failed?: string;
}

/** Says what became of a request, and answers whether it succeeded. */
export async function tell<T>(request: Promise<T>, { done, failed = 'Not saved: ' }: Outcome<T> = {}) {
  try {
    const answer = await request;
    if (done) toast(typeof done === 'function' ? done(answer) : done);
    return true;
  } catch (failure) {
    toast(`${failed}${reasonOf(failure)}`);
    return false;
  }
}
