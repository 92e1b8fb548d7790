/** A document file: 16 bytes of header, and the drawing as one JSON text, packed by the engine where it can. */
import type { VynEngine } from '#/native-package';
import { utf8ToText } from '../text/utf8';

const MAGIC = new TextEncoder().encode('VYNDRAW1');
const HEADER = 16;
const VERSION = 1;
const PLAIN = 1;
const PACK_LEVEL = 19;

export const isVynFile = (bytes: Uint8Array) =>
  bytes.length >= HEADER && MAGIC.every((byte, place) => bytes[place] === byte);

function writeHeader(flags: number): Uint8Array {
  const header = new Uint8Array(HEADER);
  header.set(MAGIC);
  const view = new DataView(header.buffer);
  view.setUint32(8, VERSION, true);
  view.setUint32(12, flags, true);
  return header;
}

export function packVynFile(engine: Pick<VynEngine, 'vynPack'>, text: string): Uint8Array {
  const packed = engine.vynPack(text, PACK_LEVEL);
  const isPacked = packed?.byteLength > 0;
  // On a phone the engine gives an ArrayBuffer.
  const body = isPacked ? new Uint8Array(packed) : new TextEncoder().encode(text);
  const file = new Uint8Array(HEADER + body.length);
  file.set(writeHeader(isPacked ? 0 : PLAIN));
  file.set(body, HEADER);
  return file;
}

/** The JSON text of a file; "" when it cannot be unpacked. */
export function unpackVynFile(engine: Pick<VynEngine, 'vynUnpack'>, file: Uint8Array): string {
  const flags = new DataView(file.buffer, file.byteOffset).getUint32(12, true);
  const body = file.slice(HEADER);
  return flags & PLAIN ? utf8ToText(body) : engine.vynUnpack(body) || '';
}
