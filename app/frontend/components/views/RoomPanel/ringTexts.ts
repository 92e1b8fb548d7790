/*
 * Turns the counts of a call to the class into one line of text; without a call it tells how many
 * students the next one reaches, or how they can subscribe.
 */
import type { RingState } from '#/lib/collab/wire';

type Counts = Pick<RingState, 'ringing' | 'joined' | 'cancelled' | 'expired' | 'targets' | 'devices'>;

/** How the last call to the class goes, or whom the next one reaches. */
export function describeRings(ring: Counts | null, subscribers: number): string {
  // A call, once there is one, wins over the number of subscribers, even when all its counts are
  // 0.
  if (ring) {
    // A missing count reads as 0 instead of "undefined". The other two have no default: without
    // them the note on phones is left out.
    const { ringing = 0, joined = 0, cancelled = 0, expired = 0, targets, devices } = ring;
    const told = [`${ringing} ringing`, `${joined} joined`, `${cancelled} cancelled`];
    if (expired > 0) told.push(`${expired} no answer`);
    if (devices === 0 && targets > 0) told.push('no phones registered');
    return told.join(' · ');
  }
  if (subscribers > 0) {
    return `${subscribers} student${subscribers === 1 ? '' : 's'} will get a loud, full-screen ring on their phone.`;
  }
  return 'Students subscribe here; next time the class holds, ring them and their phones open the class.';
}
