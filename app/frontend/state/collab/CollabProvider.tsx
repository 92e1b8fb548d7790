import { createContext, type ReactNode, useContext } from 'react';
import type { CollabClient } from './collabClient';

export type CollabContextValue = Pick<CollabClient, 'hub'>;

export const CollabContext = createContext<CollabContextValue>({ hub: null });
export const useCollab = () => useContext(CollabContext);

/** Will own the room connection; until rooms exist nobody is connected. */
export function CollabProvider({ children }: { children: ReactNode }) {
  return children;
}
