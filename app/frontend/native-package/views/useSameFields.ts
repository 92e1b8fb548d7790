import { useRef } from 'react';

/** Gives the same object for as long as no field changes. */
export function useSameFields<Fields extends object>(fields: Fields): Fields {
  const held = useRef(fields);
  const names = Object.keys(fields) as (keyof Fields)[];
  if (names.some((name) => !Object.is(held.current[name], fields[name]))) held.current = fields;
  return held.current;
}
