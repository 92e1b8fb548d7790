import type { ReactNode } from 'react';

/** Will own the room connection; until rooms exist it only passes its children through. */
export function CollabProvider({ children }: { children: ReactNode }) {
  return children;
}
