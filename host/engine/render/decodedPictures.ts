/** Decoded pictures of image and SVG items. Decoding takes a moment: the item is drawn again when it is done. */
import { toBase64 } from '../../base64.ts';
import { isPictureBearable, isSvg, shapesIn } from '../document/bearablePicture.ts';
import { sizeOfPicture } from '../document/pictureSize.ts';
import type { ImageNode, PictureShelf } from '../model.ts';
import { createPicture, finishDrawing } from './frame.ts';
import { lineArtOf } from './lineArt.ts';
import { recolour } from './recolour.ts';

/** No picture is decoded larger, so that a huge photo can't exhaust the tab. */
const LONGEST_SIDE = 4096;
/** Nor smaller, so that a little zooming needs no other one. */
const SHORTEST_SIDE = 64;
/** Under a filter an SVG becomes pixels, so many on its longer side. */
const FILTERED_SVG = 1536;
/** What an SVG takes of the memory, in pixels. */
const SVG_COST = 65_536;
/** An SVG with more shapes, or with any blur, is drawn once and shown as pixels: a page may hold hundreds of such. */
const MOST_SHAPES = 2000;
const BLUR = /<(?:\w+:)?filter\b|blur\(|drop-shadow\(/;
/** That takes no longer, ms. */
const LONGEST_DRAWING = 1000;
/** Pixels of decoded pictures beyond which those that nobody sees are forgotten. */
const MOST_PIXELS = 16_000_000;
const AT_ONCE = 4;
/** Decoding takes the memory of the whole picture for a moment: those with more pixels come one after another. */
const LARGE = 16_000_000;

interface Entry {
  picture: CanvasImageSource | null;
  /** Pixels of the longer side for which the picture is good enough. */
  detail: number;
  /** The detail that is being decoded, or 0. */
  coming: number;
  cost: number;
  /** Shown as empty boxes, or blurred, so far. */
  waiting: Set<ImageNode>;
  /** Who has asked for it. */
  askers: Set<ImageNode>;
}

const isWebAddress = (src: string) => /^https?:\/\//i.test(src);

/**
 * Drawn as an image, an SVG is sharp at every size, and nothing in it runs. One that holds HTML would mark every canvas
 * it is drawn on as foreign, and these could never be read again: only from a "data:" address it doesn't.
 */
async function decodeSvg(svg: Uint8Array): Promise<HTMLImageElement> {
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

/** Finer and finer, up to that detail or as far as the page can bear: what blurs cost grows with the pixels. */
async function drawnOnce(svg: Uint8Array, detail: number): Promise<[CanvasImageSource, number]> {
  const image = await decodeSvg(svg);
  const { width, height } = sizeOfPicture(svg) ?? image;
  for (let longest = SHORTEST_SIDE; ; longest *= 2) {
    const start = performance.now();
    const scale = longest / Math.max(width, height);
    const picture = createPicture(Math.ceil(width * scale), Math.ceil(height * scale));
    picture.drawImage(image, 0, 0, picture.canvas.width, picture.canvas.height);
    finishDrawing(picture);
    const isLast = longest === LONGEST_SIDE || 4 * (performance.now() - start) > LONGEST_DRAWING;
    // The page has its turn.
    await new Promise((resolve) => setTimeout(resolve));
    if (isLast || longest >= detail) return [picture.canvas, isLast ? Infinity : longest];
  }
}

/** The picture with at least that detail, and the detail it has. */
async function decode(bytes: Uint8Array<ArrayBuffer>, detail: number): Promise<[CanvasImageSource, number]> {
  if (isSvg(bytes)) {
    const isHeavy = BLUR.test(new TextDecoder().decode(bytes)) || shapesIn(bytes) > MOST_SHAPES;
    return isHeavy ? alone(() => drawnOnce(bytes, detail)) : [await decodeSvg(bytes), Infinity];
  }
  const size = sizeOfPicture(bytes);
  const shrink = size ? detail / Math.max(size.width, size.height) : 1;
  const options: ImageBitmapOptions =
    shrink < 1 ? { resizeWidth: Math.max(1, Math.round(size!.width * shrink)), resizeQuality: 'high' } : {};
  const isWhole = shrink >= 1 || detail === LONGEST_SIDE;
  const make = () => createImageBitmap(new Blob([bytes]), options);
  const isLarge = size !== null && size.width * size.height > LARGE;
  return [await (isLarge ? alone(make) : make()), isWhole ? Infinity : detail];
}

let last: Promise<unknown> = Promise.resolve();

function alone<T>(work: () => Promise<T>): Promise<T> {
  const next = last.then(work);
  // Whoever asked hears of a failure; the others go on.
  last = next.catch(() => {});
  return next;
}

function filtered(picture: CanvasImageSource, filter: number): CanvasImageSource {
  const { width, height } = picture as { width: number; height: number };
  const grown = picture instanceof HTMLImageElement ? FILTERED_SVG / Math.max(width, height, 1) : 1;
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width * grown));
  canvas.height = Math.max(1, Math.round(height * grown));
  const context = canvas.getContext('2d')!;
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  recolour(context, filter);
  return canvas;
}

/** The next power of two: so a picture is decoded anew only when it is seen twice as large. */
const detailFor = (pixels: number) =>
  Math.min(LONGEST_SIDE, Math.max(SHORTEST_SIDE, 2 ** Math.ceil(Math.log2(pixels || 1))));

const keyOf = (node: ImageNode) => `${node.filter} ${node.svg ?? node.src}`;

function costOf(picture: CanvasImageSource): number {
  if (picture instanceof HTMLImageElement) return SVG_COST;
  const { width, height } = picture as ImageBitmap;
  return width * height;
}

/** `isInView`: what is seen is never forgotten, however much it is. */
export function createPictures(
  shelf: PictureShelf,
  onDecoded: (nodes: Iterable<ImageNode>) => void,
  isInView: (node: ImageNode) => boolean,
  mostPixels = MOST_PIXELS,
) {
  const entries = new Map<string, Entry>();
  const pending = new Set<Promise<void>>();
  const queue: (() => Promise<void>)[] = [];
  let decoding = 0;
  let holders = 0;
  /** What an item showed last stays until its next picture is ready: a moving apparatus gets a new one each frame. */
  const shown = new WeakMap<ImageNode, CanvasImageSource>();

  async function bytesOf(src: string): Promise<Uint8Array | null> {
    const here = await shelf.read(src);
    if (here || !isWebAddress(src)) return here;
    const answer = await fetch(src, { credentials: 'omit', referrerPolicy: 'no-referrer' });
    if (!answer.ok) return null;
    const bytes = new Uint8Array(await answer.arrayBuffer());
    shelf.keep(src, bytes);
    return bytes;
  }

  async function read({ svg, src, filter }: ImageNode, detail: number): Promise<[CanvasImageSource, number] | null> {
    const bytes = svg ? new TextEncoder().encode(svg) : await bytesOf(src);
    // What the app draws itself needs no look.
    if (!bytes || (!svg && !isPictureBearable(bytes))) return null;
    const [picture, has] = await decode(bytes as Uint8Array<ArrayBuffer>, detail);
    return filter ? [filtered(picture, filter), has] : [picture, has];
  }

  async function load(entry: Entry, node: ImageNode, detail: number) {
    // Not a picture, or out of reach: the item stays an empty box.
    const made = await read(node, detail).catch(() => null);
    if (entry.coming === detail) entry.coming = 0;
    if (made && made[1] < entry.detail) return;
    entry.detail = made ? made[1] : Infinity;
    if (!made) return;
    entry.picture = made[0];
    entry.cost = costOf(made[0]);
    const { waiting } = entry;
    entry.waiting = new Set();
    onDecoded(waiting);
    trim();
  }

  /** A few at a time, in the order in which they were asked for. */
  function enqueue(job: () => Promise<void>) {
    const done = new Promise<void>((resolve) => {
      queue.push(() => job().finally(resolve));
    });
    pending.add(done);
    void done.then(() => pending.delete(done));
    if (decoding < AT_ONCE) void work();
  }

  async function work() {
    decoding++;
    for (let job = queue.shift(); job; job = queue.shift()) await job();
    decoding--;
  }

  /** Forgets what nobody sees and was not asked for lately. */
  function trim() {
    if (holders > 0) return;
    let pixels = 0;
    for (const { cost } of entries.values()) pixels += cost;
    for (const [key, entry] of entries) {
      if (pixels <= mostPixels) return;
      if (entry.coming || [...entry.askers].some((node) => keyOf(node) === key && isInView(node))) continue;
      for (const node of entry.askers) if (shown.get(node) === entry.picture) shown.delete(node);
      entries.delete(key);
      pixels -= entry.cost;
    }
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
    /** As well as it is known, and none for line art; `scale` = pixels per canvas unit in which it will be seen. */
    of(node: ImageNode, scale: number): CanvasImageSource | null {
      if (node.placeholder || !(node.svg || node.src) || lineArtOf(node)) return null;
      const key = keyOf(node);
      const entry = entries.get(key) ?? {
        picture: null,
        detail: 0,
        coming: 0,
        cost: 0,
        waiting: new Set(),
        askers: new Set(),
      };
      // The oldest stand first.
      entries.delete(key);
      entries.set(key, entry);
      entry.askers.add(node);
      const detail = detailFor(Math.max(node.width, node.height) * scale);
      if (entry.detail < detail) entry.waiting.add(node);
      if (Math.max(entry.detail, entry.coming) < detail) {
        entry.coming = detail;
        enqueue(() => load(entry, node, detail));
      }
      if (entry.picture) shown.set(node, entry.picture);
      return entry.picture ?? shown.get(node) ?? null;
    },
    /** Until everything asked for so far is decoded or known to be out of reach. */
    async settled() {
      while (pending.size > 0) await Promise.all(pending);
    },
    /** Nothing is forgotten until the answer is called. */
    hold(): () => void {
      holders++;
      return () => {
        holders--;
        trim();
      };
    },
    dispose() {
      stop();
      entries.clear();
    },
  };
}

export type Pictures = ReturnType<typeof createPictures>;
