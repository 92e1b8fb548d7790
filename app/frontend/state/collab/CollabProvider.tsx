import { createContext, type ReactNode, useContext } from 'react';
import type { CollabHub } from '#/lib/collab/hub';

/** What a room's connection does for the drawing as a whole. */
export interface RoomHub extends CollabHub {
  updateDrawingName(name: string, drawingId: string | null): Promise<unknown>;
  /** Removes every stroke for everyone; only the host may. */
  clearCanvas(): Promise<unknown>;
}

export interface CollabContextValue {
  /** Null without a connection. */
  hub: RoomHub | null;
}

export const CollabContext = createContext<CollabContextValue>({ hub: null });
export const useCollab = () => useContext(CollabContext);

/** Will own the room connection; until rooms exist nobody is connected. */
export function CollabProvider({ children }: { children: ReactNode }) {
  return children;
}
