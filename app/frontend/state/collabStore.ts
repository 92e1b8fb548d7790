import { create, setVynValue } from '#/native-package';

export interface CollabState {
  isInRoom: boolean;
}

/** The room this device is in, and all that belongs to it. */
export const useCollabStore = create<CollabState>(() => ({ isInRoom: false }));
export const collabStore = useCollabStore;

/** Joining a room by code waits for it. */
export const markCollabEngineReady = () => setVynValue('collab:engineReady', 1);
