import { useMemo } from 'react';
import { useVynValue, type VynBinding } from '#/native-package';

const VISIBILITY = {
  0: { inMin: 0, inMax: 0.01 },
  1: { inMin: 0.99, inMax: 1, from: 1, to: 0 },
} as const;

/**
 * For what slides out of the window and back: once it is out, nothing in it can be focused or read out. The motion takes
 * `valueOut`, a `VynBind` around the content `bind`; `end` is where the motion's progress stands when all is out.
 */
export function useHiddenWhenOut(end: keyof typeof VISIBILITY) {
  const valueOut = useVynValue();
  const bind = useMemo<VynBinding[]>(
    () => [{ value: valueOut, target: 'self', prop: 'visible', ...VISIBILITY[end] }],
    [valueOut, end],
  );
  return { valueOut, bind };
}
