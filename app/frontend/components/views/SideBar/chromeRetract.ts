import { useEffect, useId } from 'react';
import { setVynValue } from '#/native-package';
import { CHROME_RETRACT } from '#/state/canvas/uiSlots';

const covering = new Set<string>();

/** Sends top bar and pills out of the way for as long as any panel stands over them. */
export function useCoversChrome(covers: boolean) {
  const id = useId();
  useEffect(() => {
    if (!covers) return;
    const tell = () => setVynValue(CHROME_RETRACT, covering.size > 0 ? 1 : 0);
    covering.add(id);
    tell();
    return () => {
      covering.delete(id);
      tell();
    };
  }, [covers, id]);
}
