/** Decoded pictures of image and SVG items. Decoding takes a moment: the item is drawn again when it is done. */
import type { ImageNode, PictureShelf } from '../model.ts';

/** Larger pictures are kept at this many pixels a side, so that a huge photo can't exhaust the tab. */
const LONGEST_SIDE = 4096;

interface Entry {
  picture: CanvasImageSource | null;
  waiting: Set<ImageNode>;
}

/** Pictures that were not asked for lately are decoded again when they are. */
const KEPT = 200;

const FILTERS = ['none', 'grayscale(1)', 'invert(1)'];

const isWebAddress = (src: string) => /^https?:\/\//i.test(src);

/** SVG has no signature bytes; without its type the browser refuses to decode it. */
function typeOf(bytes: Uint8Array): string {
  const start = new TextDecoder().decode(bytes.subarray(0, 256)).trimStart();
  return start.startsWith('<') ? 'image/svg+xml' : '';
}

async function decode(blob: Blob): Promise<CanvasImageSource> {
  const address = URL.createObjectURL(blob);
  try {
    const image = new Image();
    image.src = address;
    await image.decode();
    // An SVG stays what it is and is sharp at every size.
    if (blob.type === 'image/svg+xml') return image;
    const longest = Math.max(image.naturalWidth, image.naturalHeight);
    const shrink = Math.min(1, LONGEST_SIDE / longest);
    return await createImageBitmap(image, {
      resizeWidth: Math.max(1, Math.round(image.naturalWidth * shrink)),
      resizeHeight: Math.max(1, Math.round(image.naturalHeight * shrink)),
      resizeQuality: 'high',
    });
  } finally {
    URL.revokeObjectURL(address);
  }
}

function filtered(picture: CanvasImageSource, filter: number): CanvasImageSource {
  const { width, height } = picture as { width: number; height: number };
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, width);
  canvas.height = Math.max(1, height);
  const context = canvas.getContext('2d')!;
  context.filter = FILTERS[filter] ?? 'none';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}

export function createPictures(shelf: PictureShelf, onDecoded: (nodes: Iterable<ImageNode>) => void) {
  const entries = new Map<string, Entry>();
  const pending = new Set<Promise<void>>();
  /** What an item showed last stays until its next picture is ready: a moving apparatus gets a new one each frame. */
  const shown = new WeakMap<ImageNode, CanvasImageSource>();

  async function bytesOf(src: string): Promise<Uint8Array | null> {
    const here = shelf.read(src);
    if (here || !isWebAddress(src)) return here;
    const answer = await fetch(src, { credentials: 'omit', referrerPolicy: 'no-referrer' });
    if (!answer.ok) return null;
    const bytes = new Uint8Array(await answer.arrayBuffer());
    shelf.keep(src, bytes);
    return bytes;
  }

  async function load(entry: Entry, node: ImageNode) {
    try {
      const bytes = node.svg ? null : await bytesOf(node.src);
      const blob = node.svg
        ? new Blob([node.svg], { type: 'image/svg+xml' })
        : bytes && new Blob([bytes as Uint8Array<ArrayBuffer>], { type: typeOf(bytes) });
      if (blob) entry.picture = await decode(blob);
    } catch {
      // Not a picture, or out of reach: the item stays an empty box.
    }
    if (entry.picture && node.filter) entry.picture = filtered(entry.picture, node.filter);
    if (entry.picture) onDecoded(entry.waiting);
    entry.waiting.clear();
  }

  const stop = shelf.onChange((src) => {
    for (const key of [...entries.keys()]) if (key.slice(2) === src) entries.delete(key);
  });

  return {
    of(node: ImageNode): CanvasImageSource | null {
      if (node.placeholder || !(node.svg || node.src)) return null;
      const key = `${node.filter} ${node.svg ?? node.src}`;
      const known = entries.get(key);
      const entry = known ?? { picture: null, waiting: new Set([node]) };
      // The oldest stand first.
      entries.delete(key);
      entries.set(key, entry);
      if (!known) {
        const loading = load(entry, node).finally(() => pending.delete(loading));
        pending.add(loading);
        if (entries.size > KEPT) entries.delete(entries.keys().next().value!);
      }
      if (entry.picture) shown.set(node, entry.picture);
      else entry.waiting.add(node);
      return entry.picture ?? shown.get(node) ?? null;
    },
    /** Until everything asked for so far is decoded or known to be out of reach. */
    async settled() {
      while (pending.size > 0) await Promise.all(pending);
    },
    dispose() {
      stop();
      entries.clear();
    },
  };
}

export type Pictures = ReturnType<typeof createPictures>;
