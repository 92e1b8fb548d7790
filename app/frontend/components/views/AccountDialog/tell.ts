import { reasonOf } from '#/lib/api';
import { say } from './AccountToaster';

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
    if (done) say(typeof done === 'function' ? done(answer) : done);
    return true;
  } catch (failure) {
    say(`${failed}${reasonOf(failure)}`);
    return false;
  }
}
