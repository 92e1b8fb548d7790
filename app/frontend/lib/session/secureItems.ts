import { secureDeleteItem, secureGetItem, secureSetItem } from '#/lib/systemActions';

/**
 * What this run knows better than the secure storage, because a write or a deletion failed there: the value, or null for
 * a deleted one. It holds until the next write succeeds.
 */
const known = new Map<string, string | null>();

export async function readSecure(key: string): Promise<string | null> {
  const value = known.get(key);
  if (value !== undefined) return value;
  try {
    return await secureGetItem(key);
  } catch {
    // Without secure storage only this run's values exist.
    return null;
  }
}

/** Answers whether the value outlives this run. */
export async function writeSecure(key: string, value: string): Promise<boolean> {
  try {
    await secureSetItem(key, value);
    known.delete(key);
    return true;
  } catch {
    known.set(key, value);
    return false;
  }
}

/** Answers whether the value is gone for good. */
export async function deleteSecure(key: string): Promise<boolean> {
  known.set(key, null);
  try {
    await secureDeleteItem(key);
  } catch {
    try {
      await secureSetItem(key, '');
    } catch {
      return false;
    }
  }
  known.delete(key);
  return true;
}
