/** Pictures of the canvas: one per drawing for the library, and one of the last canvas for the next start of the app. */
import { Image } from 'react-native';
import { bytesToBase64 } from '#/lib/base64';
import { writeBootPrefs } from '#/lib/bootPrefs';
import { type VynEngine, VynFs } from '#/native-package';
import { EXPORT_FORMAT, EXPORT_REGION } from '#/native-package/engineCodes';
import { type DrawingMeta, drawingStore, findDrawing, patchDrawingSoon, patchDrawings } from '#/state/drawingStore';

const THUMBNAIL_PAUSE_MS = 10_000;
const VEIL_PAUSE_MS = 2000;
const THUMBNAIL_SCALE = 0.25;
const VEIL_SCALE = 0.5;
const WHOLE_DRAWING = [EXPORT_FORMAT.Png, EXPORT_REGION.Everything, 0, 0, 0, 0] as const;

export { bytesToBase64 as toBase64 } from '#/lib/base64';

/** Engines come and go with the canvas; a picture that was put off is taken of the present one. */
let engine: VynEngine;

/** Known before the first picture is taken: captures are made at once, while the canvas still shows the drawing. */
let documents = '';
VynFs.documentDirectoryAsync()
  .then((folder) => {
    documents = folder;
  })
  .catch(() => {
    // Without it there are only exported pictures, or none.
  });

/** Takes one picture at a time, and at most one more after it. */
class Captures {
  private running = false;
  private queued = false;
  private queuedImmediate = false;
  private lastDone = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly pauseMs: number,
    private readonly capture: () => Promise<unknown>,
  ) {}

  request(immediate: boolean) {
    if (this.running) {
      this.queued = true;
      this.queuedImmediate ||= immediate;
      return;
    }
    const wait = immediate ? 0 : this.lastDone + this.pauseMs - Date.now();
    if (wait > 0) {
      this.timer ??= setTimeout(() => {
        this.timer = undefined;
        this.request(true);
      }, wait);
      return;
    }
    clearTimeout(this.timer);
    this.timer = undefined;
    this.running = true;
    // An old picture is better than a complaint.
    void this.capture()
      .catch(() => {})
      .then(() => this.done());
  }

  private done() {
    const { queued, queuedImmediate } = this;
    this.running = false;
    this.queued = false;
    this.queuedImmediate = false;
    this.lastDone = Date.now();
    if (queued) this.request(queuedImmediate);
  }
}

const thumbnails = new Map<string, Captures>();

/** Of the open drawing; for any other the canvas shows the wrong picture by now. */
export function requestThumbnail(current: VynEngine, id: string, immediate = false) {
  engine = current;
  let captures = thumbnails.get(id);
  if (!captures) {
    captures = new Captures(THUMBNAIL_PAUSE_MS, () => generateThumbnail(engine, id));
    thumbnails.set(id, captures);
  }
  captures.request(immediate);
}

const isOpen = (id: string) => drawingStore.get('activeId') === id;

export async function generateThumbnail(current: VynEngine, id: string) {
  if (!isOpen(id)) return;
  try {
    const uri = captureThumbnail(current, id) ?? (await exportThumbnail(current, id));
    if (!uri) return;
    patchDrawings([id], { thumbnailUri: uri });
    measureThumbAspect(id, uri);
  } catch {
    // The drawing keeps the picture it had.
  }
}

const captureUri = (id: string, letter: 'a' | 'b') => `${documents}thumb_${id}_${letter}.png`;

/** Every picture gets another name than the one before, so that no list shows an old one from its cache. */
function captureThumbnail(current: VynEngine, id: string): string | null {
  if (!documents || !current.captureCanvasPng) return null;
  const uri = captureUri(id, findDrawing(id)?.thumbnailUri?.endsWith('_a.png') ? 'b' : 'a');
  try {
    return current.captureCanvasPng(uri, THUMBNAIL_SCALE) ? uri : null;
  } catch {
    return null;
  }
}

async function exportThumbnail(current: VynEngine, id: string): Promise<string | null> {
  const bytes = await current.exportDrawingAsync(...WHOLE_DRAWING, 1, -1, -1, 0.18, 0.8, 0);
  // Another drawing may have been opened meanwhile.
  if (!bytes?.byteLength || !isOpen(id)) return null;
  const uri = `${await VynFs.cacheDirectoryAsync()}drawing_thumb_${id}.png`;
  await VynFs.writeAsStringAsync(uri, bytesToBase64(new Uint8Array(bytes)), { encoding: 'base64' });
  return uri;
}

/** For a copy. Without a picture the library shows it as it shows new drawings. */
export function copyThumbnail(id: string, from: string | undefined) {
  const copy = async () => {
    if (!from) return;
    let thumbnailUri = from;
    if (!from.startsWith('data:')) {
      const extension = from.slice(from.lastIndexOf('.') + 1);
      thumbnailUri = `${await VynFs.cacheDirectoryAsync()}drawing_thumb_${id}.${extension}`;
      await VynFs.copyAsync(from, thumbnailUri);
    }
    patchDrawingSoon(id, { thumbnailUri });
  };
  copy().catch(() => {});
}

/** For a drawing that is gone for good. */
export function removeThumbnails({ id, thumbnailUri }: DrawingMeta) {
  const files = new Set([captureUri(id, 'a'), captureUri(id, 'b')]);
  if (thumbnailUri && !thumbnailUri.startsWith('data:')) files.add(thumbnailUri);
  // A file that stays takes room, no more.
  for (const uri of files) VynFs.deleteAsync(uri, { idempotent: true }).catch(() => {});
}

export function measureThumbAspect(id: string, uri: string) {
  Image.getSize(
    uri,
    (width, height) => {
      if (width && height) patchDrawingSoon(id, { thumbAspect: width / height });
    },
    () => {}, // Tried again when the library opens.
  );
}

export function backfillThumbAspects() {
  for (const { id, thumbnailUri, thumbAspect } of drawingStore.get('list')) {
    if (thumbnailUri && !(thumbAspect! > 0)) measureThumbAspect(id, thumbnailUri);
  }
}

const veil = new Captures(VEIL_PAUSE_MS, async () => {
  documents ||= await VynFs.documentDirectoryAsync();
  const veilThumbUri = `${documents}veil_boot.png`;
  if (engine.captureVeilPng?.(veilThumbUri, VEIL_SCALE)) await writeBootPrefs({ veilThumbUri });
});

export function requestVeilCapture(current: VynEngine) {
  engine = current;
  veil.request(false);
}
