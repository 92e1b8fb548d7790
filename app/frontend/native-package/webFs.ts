/** A browser's private file system. Phones have none, and callers then download instead. */

export const vynWebFsAvailable = (): boolean => false;
export const vynWebFsRead = async (_path: string): Promise<Uint8Array | null> => null;
export const vynWebFsWrite = async (_path: string, _bytes: Uint8Array): Promise<boolean> => false;
export const vynWebFsDelete = async (_path: string): Promise<void> => {};
export const vynWebFsList = async (_folder: string): Promise<string[]> => [];
