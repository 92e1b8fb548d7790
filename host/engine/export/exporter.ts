/** Pictures of the drawing for files, thumbnails and layer rows. Exports run one after another. */
import { writeFile } from '../../files.ts';
import { join, NO_BOX } from '../document/geometry.ts';
import type { Core, Display, ExportOptions, Leaf, Node } from '../model.ts';
import { setLayerPicture } from '../pictures.ts';
import type { Backdrop } from '../render/backdrop.ts';
import { createPicture, type Frame, pixelsToBox, viewFrame } from '../render/frame.ts';
import type { PaintLeaf } from '../render/leaves.ts';
import { paintArtboard } from '../render/overlay.ts';
import type { Pictures } from '../render/pictures.ts';
import type { Screen } from '../render/screen.ts';
import { paintDrawing } from './paint.ts';

interface Tools {
  paintLeaf: PaintLeaf;
  backdrop: Backdrop;
  pictures: Pictures;
  screen: Screen;
}

const TYPES = ['image/png', 'image/jpeg', 'image/webp'];
const JPG = 1;
const SVG = 3;
/** What browsers can hold in one canvas. */
const LONGEST_SIDE = 16_384;
const MOST_PIXELS = 268_000_000;
/** How long a capture waits for sharp pictures, in milliseconds. */
const PATIENCE = 120;

class Cancelled extends Error {}

function isWithin(node: Node, ids: ReadonlySet<number>): boolean {
  for (let at: Node | null = node; at; at = at.parent) if (ids.has(at.id)) return true;
  return false;
}

async function encode(canvas: HTMLCanvasElement, type: string, quality: number): Promise<Uint8Array> {
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality));
  if (blob?.type !== type) throw new Error(`This browser can't write ${type}`);
  return new Uint8Array(await blob.arrayBuffer());
}

function bytesOfDataUrl(url: string): Uint8Array {
  return Uint8Array.from(atob(url.slice(url.indexOf(',') + 1)), (character) => character.charCodeAt(0));
}

const svgAround = ({ width, height }: ExportOptions, png: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">` +
  `<image width="${width}" height="${height}" href="${png}"/></svg>`;

export function createExporter(core: Core, { paintLeaf, backdrop, pictures, screen }: Tools) {
  let last: Promise<unknown> = Promise.resolve();
  let running: { isThumbnail: boolean; cancelled: boolean } | null = null;

  function frameFor({ region, width, height }: ExportOptions): Frame {
    if (region === 'viewport') {
      const scale = Math.min(width / core.view.width, height / core.view.height) || 1;
      return viewFrame(core.view, scale);
    }
    const scale = width / (region.maxX - region.minX || 1);
    return { x: -region.minX * scale, y: -region.minY * scale, scale, rotation: 0 };
  }

  /** Pictures are decoded when they are first asked for. */
  async function loadPictures(frame: Frame, { width, height }: ExportOptions) {
    for (const leaf of core.content.search(pixelsToBox(frame, { x: 0, y: 0, width, height }))) {
      if (leaf.kind === 'image') pictures.of(leaf);
    }
    await Promise.all([pictures.settled(), backdrop.settled()]);
  }

  async function run(options: ExportOptions, job: { cancelled: boolean }): Promise<Uint8Array> {
    const { format, width, height, only, region } = options;
    if (!(width >= 1 && height >= 1)) throw new Error('Nothing to export');
    if (Math.max(width, height) > LONGEST_SIDE || width * height > MOST_PIXELS) throw new Error('The picture is too large');
    const check = () => {
      if (job.cancelled) throw new Cancelled();
    };
    options.onProgress?.('region', 1);
    const frame = frameFor(options);
    await loadPictures(frame, options);
    check();
    const target = createPicture(width, height);
    const pixel = region === 'viewport' ? frame.scale / core.view.zoom : frame.scale;
    const paper = options.background && !options.transparent;
    if (format === JPG) {
      target.fillStyle = '#fff';
      target.fillRect(0, 0, width, height);
    }
    await paintDrawing(target, {
      content: core.content,
      frame,
      paintLeaf,
      paintBackdrop: (context, at, rect) =>
        backdrop.paint(context, at, rect, { background: paper, grid: options.grid ?? true, pixel }),
      accepts: only && ((leaf: Leaf) => isWithin(leaf, only)),
      onPause(done) {
        check();
        options.onProgress?.('walk', done);
      },
    });
    if (options.artboard ?? true) paintArtboard(target, core, frame, pixel);
    check();
    options.onProgress?.('encode', 0);
    const quality = options.quality > 1 ? options.quality / 100 : options.quality;
    const bytes =
      format === SVG
        ? new TextEncoder().encode(svgAround(options, target.canvas.toDataURL('image/png')))
        : await encode(target.canvas, TYPES[format], quality);
    check();
    options.onProgress?.('done', 1);
    return bytes;
  }

  return {
    /** No bytes = cancelled; a failure rejects with its reason. */
    export(options: ExportOptions): Promise<Uint8Array> {
      const job = { isThumbnail: options.grid === null, cancelled: false };
      const next = last.then(async () => {
        running = job;
        try {
          return await run(options, job);
        } catch (error) {
          if (error instanceof Cancelled) return new Uint8Array(0);
          throw error;
        } finally {
          running = null;
        }
      });
      // Whoever asked hears of a failure; the queue goes on.
      last = next.catch(() => {});
      return next;
    },
    cancel() {
      if (running && !running.isThumbnail) running.cancelled = true;
    },
    capture(path: string, scale: number): boolean {
      const width = Math.round(core.view.width * scale);
      const height = Math.round(core.view.height * scale);
      if (!(width >= 1 && height >= 1)) return false;
      screen.finish(PATIENCE);
      const picture = createPicture(width, height, { alpha: false });
      picture.imageSmoothingQuality = 'high';
      picture.drawImage(screen.canvas, 0, 0, width, height);
      paintArtboard(picture, core, viewFrame(core.view, scale), core.view.dpr * scale);
      const url = picture.canvas.toDataURL('image/png');
      if (!url.startsWith('data:image/png')) return false;
      writeFile(path, bytesOfDataUrl(url));
      return true;
    },
    /** The layer's own content, as large as fits. */
    async thumbnail(id: number, width: number, height: number) {
      const layer = core.content.layers.find((each) => each.id === id);
      if (!layer || !(width >= 1 && height >= 1)) return;
      const picture = createPicture(Math.round(width), Math.round(height));
      if (layer.children.length > 0) {
        const box = layer.children.map((node) => node.bounds).reduce(join, NO_BOX);
        const scale = Math.min(width / (box.maxX - box.minX), height / (box.maxY - box.minY), core.view.dpr) * 0.92;
        const frame = {
          x: width / 2 - ((box.minX + box.maxX) / 2) * scale,
          y: height / 2 - ((box.minY + box.maxY) / 2) * scale,
          scale,
          rotation: 0,
        };
        await paintDrawing(picture, { content: core.content, frame, paintLeaf, layer });
      }
      setLayerPicture(String(id), picture.canvas.toDataURL('image/png'));
    },
  } satisfies Pick<Display, 'capture' | 'thumbnail' | 'export'> & { cancel(): void };
}
