/*
 * Brings a drawing from a document file into the library. The file is read, unpacked and checked
 * in full before anything is stored, so a file refused by these checks leaves nothing behind. Then
 * its pictures are stored, the items are pointed at them, and the content is written under a new
 * record's id. Expected failures travel as a Refusal, whose message is shown to the user; other
 * errors go on to the caller.
 */
import { toast } from '#/components/ui/toast/toast';
import { base64ToBytes } from '#/lib/base64';
import { attempt } from '#/lib/drawingDocument/attempt';
import type { DrawingDocument } from '#/lib/drawingDocument/document';
import { Arrival } from '#/lib/vynFile/arrival';
import { type ReceivedDrawing, readReceivedDrawing } from '#/lib/vynFile/body';
import { isVynFile, unpackVynFile } from '#/lib/vynFile/container';
import { areBearable, flushVynStores, type VynEngine, VynFs } from '#/native-package';
import { contentKey, createDrawingMeta, drawingStore, patchDrawings, removeDrawingMetas } from '#/state/drawingStore';
import { mediaStore, registerImportedMedia } from '#/state/media/mediaStore';

const BASE64 = { encoding: 'base64' } as const;

/** What the user reads when a file is refused. */
class Refusal extends Error {}

async function readFile(address: string): Promise<Uint8Array> {
  try {
    return base64ToBytes(await VynFs.readAsStringAsync(address, BASE64));
  } catch {
    throw new Refusal("Couldn't read the file.");
  }
}

function readDrawing(engine: VynEngine, file: Uint8Array): ReceivedDrawing {
  if (!isVynFile(file)) throw new Refusal('This file is no Vyn drawing.');
  // Unpacking that throws yields an empty text here, so a broken file ends in the refusal below
  // and not in an unexpected error.
  const drawing = readReceivedDrawing(attempt(() => unpackVynFile(engine, file)) ?? '');
  // Read, but nested too deep to be written: told before anything is kept.
  if (!drawing || !attempt(() => JSON.stringify([drawing.document, drawing.items]))) {
    throw new Refusal('This drawing is damaged and cannot be opened.');
  }
  if (!areBearable(drawing.items)) throw new Refusal('This drawing holds more than the canvas can bear.');
  return drawing;
}

async function addDrawing(engine: VynEngine, received: ReceivedDrawing, vynSize: number): Promise<string> {
  // Lists read later would take the place of what is added now.
  await Promise.all([drawingStore.whenHydrated(), mediaStore.whenHydrated()]);
  const arrival = new Arrival(engine);
  // The pictures go in first: the items below ask for the src that each has now.
  await arrival.addImages(received.images);
  arrival.addBlobs(received.blobs);
  const items = received.items.map((item) =>
    item.kind === 'image' ? { ...item, src: arrival.sourceFor(item.src) } : item,
  );
  const document: DrawingDocument = { ...received.document, itemsPayloadJson: JSON.stringify(items) };

  const { id } = createDrawingMeta(received.name, drawingStore.get('currentFolderId'));
  try {
    // The record had to come first, as its id makes the key. An engine without kvSet throws here
    // too and counts as having no room.
    engine.kvSet!(contentKey(id), JSON.stringify(document));
  } catch {
    // Without its content the record would stand in the list as an empty drawing, so it goes, and
    // so does what the arrival stored.
    removeDrawingMetas([id]);
    await arrival.takeBack();
    throw new Refusal('There is no room left to keep this drawing.');
  }
  const { tags, itemCount } = received;
  patchDrawings([id], { tags, itemCount, vynSize });
  if (arrival.pictures.length > 0) registerImportedMedia(arrival.pictures, id);
  const thumbnailUri = await arrival.addThumbnail(id, received.thumbnail);
  if (thumbnailUri) patchDrawings([id], { thumbnailUri });
  flushVynStores();
  return id;
}

/** Adds the drawing of a document file to the current folder. Its id; null, and a word to the user, when refused. */
export async function importVynFile(engine: VynEngine, address: string): Promise<string | null> {
  try {
    const file = await readFile(address);
    // Awaited here and not just returned: otherwise a Refusal from addDrawing would bypass the
    // catch below.
    return await addDrawing(engine, readDrawing(engine, file), file.length);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    toast.error(error.message);
    return null;
  }
}
