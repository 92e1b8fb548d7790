import { useRef } from 'react';

/**
 * Takes a wrapper's own fields out of its props, and gives what is left for the view. The fields are the same object for
 * as long as none of them changes.
 */
export function useOwnFields<Props extends object, Name extends keyof Props>(
  props: Props,
  names: readonly Name[],
): [own: Pick<Props, Name>, view: Omit<Props, Name>] {
  const view = { ...props };
  const own = {} as Pick<Props, Name>;
  for (const name of names) {
    own[name] = props[name];
    delete view[name];
  }
  const held = useRef(own);
  if (names.some((name) => !Object.is(held.current[name], own[name]))) held.current = own;
  return [held.current, view];
}
