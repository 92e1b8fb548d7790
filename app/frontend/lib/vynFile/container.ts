/** A document file: 16 bytes of header, and the drawing as one JSON text, packed by the engine where it can. */
import type { VynEngine } from '#/native-package';
import { utf8ToText } from '../text/utf8';

const encoder = new TextEncoder();
const MAGIC = encoder.encode('VYNDRAW1');
const HEADER = 16;
const VERSION = 1;
const PLAIN = 1;
const PACK_LEVEL = 19;

/** Characters. */
const PIECE = 200_000;
/** A full drawing is tens of megabytes long: so long may its file hold up the page at a stretch, ms. */
const STRETCH = 30;
const NO_ITEMS = '"itemsPayloadJson":""';

/** The answer is called between two steps of long work. */
function givingTurns() {
  let end = performance.now() + STRETCH;
  return async () => {
    if (performance.now() < end) return;
    await new Promise((resolve) => setTimeout(resolve));
    end = performance.now() + STRETCH;
  };
}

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

export async function packVynFile(
  engine: Pick<VynEngine, 'vynPack'>,
  body: { document: { itemsPayloadJson: string } },
): Promise<Uint8Array> {
  const giveTurn = givingTurns();
  const items = body.document.itemsPayloadJson;
  const others = JSON.stringify({ ...body, document: { ...body.document, itemsPayloadJson: '' } });
  const place = others.indexOf(NO_ITEMS) + NO_ITEMS.length - 1;
  const pieces = [others.slice(0, place)];
  for (let at = 0; at < items.length; at += PIECE) {
    pieces.push(JSON.stringify(items.slice(at, at + PIECE)).slice(1, -1));
    await giveTurn();
  }
  pieces.push(others.slice(place));

  // Unlike `join` this copies nothing before the engine reads it.
  const text = pieces.reduce((text, piece) => text + piece);
  const packed = engine.vynPack(text, PACK_LEVEL);
  const isPacked = packed?.byteLength > 0;
  const parts = [writeHeader(isPacked ? 0 : PLAIN)];
  // On a phone the engine gives an ArrayBuffer.
  if (isPacked) parts.push(new Uint8Array(packed));
  else {
    for (const piece of pieces) {
      parts.push(encoder.encode(piece));
      await giveTurn();
    }
  }
  const file = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    file.set(part, at);
    at += part.length;
    await giveTurn();
  }
  return file;
}

/** The JSON text of a file; "" when it cannot be unpacked. */
export function unpackVynFile(engine: Pick<VynEngine, 'vynUnpack'>, file: Uint8Array): string {
  const flags = new DataView(file.buffer, file.byteOffset).getUint32(12, true);
  const body = file.slice(HEADER);
  return flags & PLAIN ? utf8ToText(body) : engine.vynUnpack(body) || '';
}
