/*
 * Keeps strings by key in the native system module's secure store, with a map in memory for what
 * it does not take.
 */
import { answerOr, NativeVynSystemModule } from './nativeModules';

/** What the device would not store; gone with the process. */
const memory = new Map<string, string>();

export const vynSecureStore = {
  async getItem(key: string): Promise<string | null> {
    const stored = await answerOr<string | null>(null, () => NativeVynSystemModule()?.secureGet(key));
    // The device's answer comes first; an empty string counts as stored, since ?? passes over null
    // and undefined alone.
    return stored ?? memory.get(key) ?? null;
  },
  async setItem(key: string, value: string): Promise<void> {
    const stored = await answerOr(false, () => NativeVynSystemModule()?.secureSet(key, value));
    if (stored !== true) memory.set(key, value);
  },
  async removeItem(key: string): Promise<void> {
    memory.delete(key);
    await answerOr<void>(undefined, () => NativeVynSystemModule()?.secureDelete(key));
  },
};
