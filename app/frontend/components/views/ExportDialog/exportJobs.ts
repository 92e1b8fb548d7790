/** Renders previews and saves pictures of the drawing, one of each at a time. */
import { bytesToBase64 } from '#/lib/base64';
import { shareFileNow } from '#/lib/systemActions';
import { type VynEngine, VynFs } from '#/native-package';
import {
  cleanExtension,
  type ExportChoices,
  type ExportRequest,
  exportKey,
  exportSize,
  FORMAT_IDS,
  isRaster,
  previewOf,
  requestFor,
  startExport,
  tooLargeText,
} from './exportChoices';

export interface ExportState {
  /** The picture to show, of which the other fields tell. */
  previewUri: string | null;
  /** Pixels of the export itself. */
  previewW: number;
  previewH: number;
  previewBytes: number;
  previewMime: string;
  /** The preview is as large as the export. */
  previewFull: boolean;
  previewError: string | null;
  generating: boolean;
  saving: boolean;
  exportError: string | null;
}

export const NO_PREVIEW = { previewUri: null, previewW: 0, previewH: 0 } as const;

interface Picture {
  bytes: Uint8Array;
  mime: string;
  extension: string;
}

interface Job {
  cancelled: boolean;
}

interface Surroundings {
  getEngine(): VynEngine | null;
  report(change: Partial<ExportState>): void;
  /** A new export begins. */
  restartProgress(): void;
}

const textOf = (error: unknown) => (error instanceof Error ? error.message : String(error));
const fileAddress = (path: string) => (path.startsWith('file://') ? path : `file://${path}`);

const writePicture = (path: string, { bytes }: Picture) =>
  VynFs.writeAsStringAsync(path, bytesToBase64(bytes), { encoding: 'base64' });

/** Null = cancelled. */
async function render(engine: VynEngine, request: ExportRequest): Promise<Picture | null> {
  const bytes = await startExport(engine, request);
  // The engine tells of its last export only: ask before another one ends.
  if (!bytes?.byteLength) {
    const reason = engine.exportError?.() || 'Export returned empty bytes.';
    if (reason === 'cancelled') return null;
    throw new Error(reason);
  }
  const mime = engine.exportMime?.() || 'image/png';
  const extension = cleanExtension(engine.exportExt?.() || FORMAT_IDS[request.format], mime);
  // On a phone the engine gives an ArrayBuffer.
  return { bytes: new Uint8Array(bytes), mime, extension };
}

export function createExportJobs({ getEngine, report, restartProgress }: Surroundings) {
  let preview: Job | null = null;
  let save: Job | null = null;
  /** The last preview, for as long as the canvas is known to look the same. */
  let cache: (Picture & { engine: VynEngine; key: string; uri: string | null }) | null = null;
  let previewFile: string | null = null;
  let contentVersion = 0;

  async function writePreview(picture: Picture): Promise<string | null> {
    try {
      const path = `${await VynFs.cacheDirectoryAsync()}vyn-export-preview-${Date.now()}.${picture.extension}`;
      await writePicture(path, picture);
      return fileAddress(path);
    } catch (error) {
      console.warn('[export] the preview could not be written', error);
      return null;
    }
  }

  function deletePreview(uri: string | null) {
    // It lies in the cache folder, which the system clears too.
    if (uri) VynFs.deleteAsync(uri).catch(() => {});
  }

  const jobs = {
    /** The canvas may look different now. */
    contentChanged() {
      contentVersion += 1;
      cache = null;
    },

    cancelPreview() {
      if (!preview) return;
      preview.cancelled = true;
      preview = null;
      // While a picture is being saved the engine is at that, and the preview still waits.
      if (!save) getEngine()?.cancelExport?.();
      report({ generating: false });
    },

    async preview(choices: ExportChoices) {
      const engine = getEngine();
      if (!engine) return;
      jobs.cancelPreview();
      const job: Job = { cancelled: false };
      preview = job;
      report({ generating: true, previewError: null });
      restartProgress();
      const version = contentVersion;
      try {
        const wanted = requestFor(choices);
        const size = exportSize(engine, wanted);
        const request = previewOf(wanted, size);
        const picture = await render(engine, request);
        if (job.cancelled) return;
        if (!picture) return report(NO_PREVIEW);
        const uri = await writePreview(picture);
        if (job.cancelled) return deletePreview(uri);

        if (previewFile !== uri) deletePreview(previewFile);
        previewFile = uri;
        if (version === contentVersion) cache = { ...picture, engine, key: exportKey(request), uri };
        const isKnown = size.width > 0 && size.height > 0;
        report({
          previewUri: uri,
          previewW: isKnown ? size.width : Math.round(engine.getRenderWidth() * choices.scale),
          previewH: isKnown ? size.height : Math.round(engine.getRenderHeight() * choices.scale),
          previewBytes: picture.bytes.byteLength,
          previewMime: picture.mime,
          previewFull: request.scale === choices.scale,
        });
      } catch (error) {
        if (!job.cancelled) report({ ...NO_PREVIEW, previewError: textOf(error) });
      } finally {
        if (preview === job) {
          preview = null;
          report({ generating: false });
        }
      }
    },

    /** Into the documents folder, and from there to where the user wants it. */
    async save(choices: ExportChoices) {
      const engine = getEngine();
      if (!engine || save) return;
      const request = requestFor(choices);
      const ready = cache?.engine === engine && cache.key === exportKey(request) ? cache : null;
      jobs.cancelPreview();
      const job: Job = { cancelled: false };
      save = job;
      report({ saving: true, exportError: null });
      try {
        if (!ready) {
          restartProgress();
          const { width, height } = exportSize(engine, request);
          const complaint = isRaster(choices.format) && tooLargeText(width, height);
          if (complaint) throw new Error(complaint);
        }
        const picture = ready ?? (await render(engine, request));
        if (!picture || job.cancelled) return;
        const name = `vyn-export-${Date.now()}.${picture.extension}`;
        const path = `${await VynFs.documentDirectoryAsync()}${name}`;
        if (ready?.uri) await VynFs.copyAsync(ready.uri, path);
        else await writePicture(path, picture);
        if (!job.cancelled) await shareFileNow(path, picture.mime, name);
      } catch (error) {
        if (!job.cancelled) report({ exportError: textOf(error) });
      } finally {
        save = null;
        report({ saving: false });
      }
    },

    cancelSave() {
      if (!save) return;
      save.cancelled = true;
      getEngine()?.cancelExport?.();
    },
  };
  return jobs;
}
