import { useEffect, useId } from 'react';
import { setVynValue } from '#/native-package';
import { CHROME_RETRACT } from '#/state/canvas/uiSlots';

const covering = new Set<string>();
const BY_HAND = 'by hand';
const tell = () => setVynValue(CHROME_RETRACT, covering.size > 0 ? 1 : 0);

/** Sends top bar and pills out of the way for as long as any panel stands over them. */
export function useCoversChrome(covers: boolean) {
  const id = useId();
  useEffect(() => {
    if (!covers) return;
    covering.add(id);
    tell();
    return () => {
      covering.delete(id);
      tell();
    };
  }, [covers, id]);
}

let isNeeded = false;

/** Who draws may want nothing but the canvas and the puck. */
export function toggleChrome() {
  if (!covering.delete(BY_HAND) && !isNeeded) covering.add(BY_HAND);
  tell();
}

export function showChrome() {
  if (covering.delete(BY_HAND)) tell();
}

/** Nobody hides it for as long as `needs` holds. */
export function useNeedsChrome(needs: boolean) {
  useEffect(() => {
    isNeeded = needs;
    if (needs) showChrome();
  }, [needs]);
}
