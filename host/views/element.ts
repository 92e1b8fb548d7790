import { type Ref, useCallback, useRef } from 'react';
import type { View, ViewProps } from 'react-native';

/** What every native view takes beside its own attributes. */
export type NativeProps = ViewProps & { ref?: Ref<View> };

/** The page element of a view, and the ref to give to the view, which serves the caller's too. */
export function useElement(forwarded?: Ref<View>) {
  const element = useRef<HTMLElement>(null!);
  const ref = useCallback(
    (view: View | null) => {
      // Kept after unmounting, for whoever cleans up later.
      if (view) element.current = view as unknown as HTMLElement;
      if (typeof forwarded === 'function') forwarded(view);
      else if (forwarded) forwarded.current = view;
    },
    [forwarded],
  );
  return [element, ref] as const;
}

/** For texts that a native view draws itself. */
export const LABEL_FONT = "'IBM Plex Sans', sans-serif";
