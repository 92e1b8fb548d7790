import { captureDrawingDocument, lacksItems } from '#/lib/drawingDocument/capture';
import { type DrawingDocument, parseDrawingPayload } from '#/lib/drawingDocument/document';
import type { VynBody } from '#/lib/vynFile/body';
import { packVynFile } from '#/lib/vynFile/container';
import { collectImageAssets } from '#/lib/vynFile/images';
import { readThumbnail } from '#/lib/vynFile/thumbnail';
import type { VynEngine } from '#/native-package';
import { contentKey, type DrawingMeta, tagsOf } from '#/state/drawingStore';
import { isShown } from '#/state/drawings/storedContent';

/** The open drawing as the canvas shows it, any other as it was stored. */
async function documentFor(engine: VynEngine, id: string): Promise<DrawingDocument | null> {
  if (isShown(engine, id)) {
    const document = captureDrawingDocument(engine);
    return lacksItems(engine, document) ? null : document;
  }
  const text = await engine.kvGet?.(contentKey(id));
  const document = text ? parseDrawingPayload(text) : null;
  // Nobody could open a file without items text, not even an empty one.
  return document?.itemsPayloadJson ? document : null;
}

/** The bytes of a drawing's document file; null when it has no readable content. */
export async function buildVynFile(engine: VynEngine, record: DrawingMeta): Promise<Uint8Array | null> {
  const document = await documentFor(engine, record.id);
  if (!document) return null;
  const { name, createdAt, updatedAt, itemCount } = record;
  const body: VynBody = {
    format: 'vyn',
    version: 1,
    meta: { name, tags: tagsOf(record), createdAt, updatedAt, itemCount },
    document,
    assets: await collectImageAssets(engine, document),
    thumbnail: await readThumbnail(engine, record.thumbnailUri),
  };
  return packVynFile(engine, body);
}
