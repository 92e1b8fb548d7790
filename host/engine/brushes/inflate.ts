import { unzlibSync } from 'fflate';

/** Unpacks deflated data of a known size within a call; the browser's own way would answer later. Null = broken. */
export function inflate(data: Uint8Array, size: number): Uint8Array | null {
  try {
    // One more byte tells of data that is too long.
    const unpacked = unzlibSync(data, { out: new Uint8Array(size + 1) });
    return unpacked.length === size ? unpacked : null;
  } catch {
    return null;
  }
}
