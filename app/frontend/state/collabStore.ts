import { create } from '#/native-package';

export interface CollabState {
  isInRoom: boolean;
}

/** The room this device is in, and all that belongs to it. */
export const useCollabStore = create<CollabState>(() => ({ isInRoom: false }));
export const collabStore = useCollabStore;
