/**
 * When space is short, browsers clear what pages have stored, unless they were asked to keep it. Some hand the question on
 * to the person: it comes once, when there is something to lose.
 */
import { rows } from './rows.ts';

const ASKED = 'vyn-asked-to-keep';
let isAsking = false;

export function keepForGood() {
  if (isAsking || typeof document === 'undefined' || localStorage.getItem(ASKED)) return;
  isAsking = true;
  const stop = rows.onSaved((kept) => {
    if (!kept) return;
    stop();
    localStorage.setItem(ASKED, '1');
    void navigator.storage?.persist?.();
  });
}
