/** Documents, the key-value store, exports and captures. */
import type { VynEngine } from '#/native-package/engineTypes';
import type { Modules } from '../assemble.ts';
import { keyValue } from '../storage/keyValue.ts';
import { savedDrawing } from '../storage/savedDrawings.ts';
import { isOn } from './convert.ts';

/**
 * Functions of keyValue and documents are handed over bare. They are then called without their own
 * object as `this`, so they must not depend on it.
 */
export function documentCalls(modules: Modules) {
  const { documents, exports, screen } = modules;
  return {
    kvGet: keyValue.get,
    kvSet: keyValue.set,
    kvDelete: keyValue.delete,
    fetchDocument: keyValue.fetch,
    kvGetBlobBase64: keyValue.getBlob,
    kvPutBlobBase64: keyValue.putBlob,
    saveDocumentToKv: documents.save,
    // A key without a saved drawing gives an empty text, not an error.
    loadDocumentMeta: (key) => savedDrawing(key)?.head ?? '',
    applyDocumentItems: documents.applyText,
    applyDocumentItemsFromKv: documents.applySaved,
    // No bytes: files then hold plain text, which every device opens.
    vynPack: () => new Uint8Array(0),
    vynUnpack: () => '',

    // The display is looked up when the export starts and may be missing, which exports.run has to
    // cope with.
    exportDrawingAsync: (format, region, x, y, w, h, background, grid, artboard, scale, quality, transparent) =>
      exports.run(screen.display, {
        format,
        region,
        rectangle: [x, y, w, h],
        background: isOn(background),
        grid,
        artboard,
        scale,
        quality,
        transparent: isOn(transparent),
      }),
    exportPixelSize: (region, x, y, w, h, scale) => exports.size(region, [x, y, w, h], scale),
    // The error, the type and the extension are read from exports.last at the time of the call.
    // They belong together only if no other export has run in between.
    exportError: () => exports.last.error,
    exportMime: () => exports.last.mime,
    exportExt: () => exports.last.ext,
    cancelExport: () => screen.display?.cancelExport(),
    // Without a display there is nothing to capture, and the answer is false.
    captureCanvasPng: (path, scale) => screen.display?.capture(path, scale) ?? false,
    // Read at the next start.
    captureVeilPng: (path, scale) => screen.display?.captureSoon(path, scale) ?? false,
  } satisfies Partial<VynEngine>;
}
