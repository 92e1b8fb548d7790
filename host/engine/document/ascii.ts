/** Makes a long text code by code, many times faster than by joining pieces. */
const decoder = new TextDecoder();
/** Reused: new memory for thousands of texts takes longer than writing them. */
let codes = new Uint8Array(0);

/** `write` fills the codes, at most `room` of them, and gives how many there are. */
export function writeAscii(room: number, write: (codes: Uint8Array) => number): string {
  if (codes.length < room) codes = new Uint8Array(2 * room);
  return decoder.decode(codes.subarray(0, write(codes)));
}
