import type { ReactNode } from 'react';

/** Will publish the media gallery of the active drawing. */
export function MediaProvider({ children }: { children: ReactNode }) {
  return children;
}
