/** Decoded pictures of image and SVG items. Decoding takes a moment: the item is drawn again when it is done. */
import { toBase64 } from '../../base64.ts';
import { pictureSize } from '../document/pictureSize.ts';
import type { ImageNode, PictureShelf } from '../model.ts';
import { createPicture, finishDrawing } from './frame.ts';

/** Larger pictures are kept at this many pixels a side, so that a huge photo can't exhaust the tab. */
const LONGEST_SIDE = 4096;
/** Under a filter an SVG becomes pixels, so many on its longer side. */
const FILTERED_SVG = 1536;

interface Entry {
  picture: CanvasImageSource | null;
  /** Drawn as empty boxes so far. */
  waiting: Set<ImageNode>;
}

/** Pictures that were not asked for lately are decoded again when they are. */
const KEPT = 200;

const FILTERS = ['none', 'grayscale(1)', 'invert(1)'];

const isWebAddress = (src: string) => /^https?:\/\//i.test(src);

const isSvg = (bytes: Uint8Array) => new TextDecoder().decode(bytes.subarray(0, 256)).trimStart().startsWith('<');

/**
 * Drawn as an image, an SVG is sharp at every size, and nothing in it runs. One that holds HTML would mark every canvas
 * it is drawn on as foreign, and these could never be read again: only from a "data:" address it doesn't.
 */
async function decodeSvg(svg: Uint8Array): Promise<CanvasImageSource> {
  const image = new Image();
  image.src = `data:image/svg+xml;base64,${toBase64(svg)}`;
  await image.decode();
  if (new TextDecoder().decode(svg).includes('<foreignObject')) {
    const trial = createPicture(1, 1);
    trial.drawImage(image, 0, 0, 1, 1);
    // Fails where the browser marks it all the same.
    finishDrawing(trial);
  }
  return image;
}

function decode(bytes: Uint8Array<ArrayBuffer>): Promise<CanvasImageSource> {
  if (isSvg(bytes)) return decodeSvg(bytes);
  const size = pictureSize(bytes);
  const shrink = size ? LONGEST_SIDE / Math.max(size.width, size.height) : 1;
  const options: ImageBitmapOptions =
    shrink < 1 ? { resizeWidth: Math.max(1, Math.round(size!.width * shrink)), resizeQuality: 'high' } : {};
  return createImageBitmap(new Blob([bytes]), options);
}

function filtered(picture: CanvasImageSource, filter: number): CanvasImageSource {
  const { width, height } = picture as { width: number; height: number };
  const grown = picture instanceof HTMLImageElement ? FILTERED_SVG / Math.max(width, height, 1) : 1;
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width * grown));
  canvas.height = Math.max(1, Math.round(height * grown));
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
      if (node.svg) entry.picture = await decodeSvg(new TextEncoder().encode(node.svg));
      else if (bytes) entry.picture = await decode(bytes as Uint8Array<ArrayBuffer>);
    } catch {
      // Not a picture, or out of reach: the item stays an empty box.
    }
    if (entry.picture && node.filter) entry.picture = filtered(entry.picture, node.filter);
    if (!entry.picture) return;
    onDecoded(entry.waiting);
    entry.waiting.clear();
  }

  const stop = shelf.onChange((src) => {
    for (const [key, entry] of [...entries]) {
      if (key.slice(2) !== src) continue;
      entries.delete(key);
      // Items that waited in vain ask again when they are drawn.
      onDecoded(entry.waiting);
    }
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
