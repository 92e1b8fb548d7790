import { useState } from 'react';

/**
 * State that an owner may hold in place of the component. Once the owner has given a value, a missing one means none,
 * never what the component's own state still holds.
 */
export function useControllable<T>(
  given: T | undefined,
  [own, setOwn]: readonly [own: T, setOwn: (value: T) => void, ...unknown[]],
  onChange?: (value: T) => void,
): [value: T | undefined, setValue: (value: T) => void] {
  const [controlled, setControlled] = useState(given !== undefined);
  if (given !== undefined && !controlled) setControlled(true);
  const isOwners = controlled || given !== undefined;
  const setValue = (value: T) => {
    if (!isOwners) setOwn(value);
    onChange?.(value);
  };
  return [isOwners ? given : own, setValue];
}
