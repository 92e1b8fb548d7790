/** Between what crosses the seam and what the rooms use. */
import type { Bytes, Flag } from '#/native-package/engineTypes';

export const asFlag = (on: boolean): 0 | 1 => (on ? 1 : 0);
export const isOn = (flag: Flag | number) => flag === true || Number(flag) > 0;

/** Unreadable texts change nothing. */
export function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The script may hand over a plain buffer. */
export const asBytes = (bytes: Bytes | ArrayBuffer): Uint8Array =>
  bytes instanceof Uint8Array ? bytes : new Uint8Array(bytes);
