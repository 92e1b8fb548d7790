import { type Clock, systemClock } from '#/lib/time/clock';
import { Refusal } from './replies';

const MOST = 10;
const MINUTE = 60_000;

/** Keeps people from finding codes by trying: ten wrong ones within a minute lock the door for a minute. */
export function createTries(clock: Clock = systemClock) {
  const wrong = new Map<string, number[]>();
  const lockedUntil = new Map<string, number>();
  return {
    check(who: string) {
      if ((lockedUntil.get(who) ?? 0) > clock.now()) throw new Refusal(429, 'Too many tries. Wait a minute.');
    },
    count(who: string) {
      const now = clock.now();
      const recent = [...(wrong.get(who) ?? []).filter((at) => at > now - MINUTE), now];
      wrong.set(who, recent);
      if (recent.length < MOST) return;
      lockedUntil.set(who, now + MINUTE);
      wrong.delete(who);
    },
  };
}
