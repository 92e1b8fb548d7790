/** Pictures of the drawing for files and thumbnails. Exports run one after another. */
import { EXPORT_FORMAT } from '#/native-package/engineCodes';
import { fromBase64 } from '../../base64.ts';
import { isOwnFile, writeFile } from '../../files.ts';
import { areFormulasHere, loadFormulas } from '../formulas/formulas.ts';
import type { Core, Display, ExportOptions, Inker, Leaf, Node } from '../model.ts';
import type { Backdrop } from '../render/backdrop.ts';
import type { Pictures } from '../render/decodedPictures.ts';
import { createPicture, type Frame, pixelsToBox, type Rect, viewFrame } from '../render/frame.ts';
import { paintArtboard } from '../render/overlay.ts';
import type { PaintLeaf } from '../render/paintItem.ts';
import type { Screen } from '../render/screen.ts';
import { holdsFormula } from '../text/layout.ts';
import { paintDrawing } from './paint.ts';
import { coverWith, writeSvg } from './svg.ts';

interface Tools {
  inker: Inker;
  paintLeaf: PaintLeaf;
  backdrop: Backdrop;
  pictures: Pictures;
  screen: Screen;
}

/** By `EXPORT_FORMAT`. */
const TYPES = ['image/png', 'image/jpeg', 'image/webp'];
const NAMES: Record<string, string> = { 'image/png': 'PNG', 'image/jpeg': 'JPG', 'image/webp': 'WebP' };
/** What browsers can hold in one canvas. */
const LONGEST_SIDE = 16_384;
/**
 * A square of the longest side, 16,384 by 16,384, has 268,435,456 pixels and is therefore still
 * refused.
 */
const MOST_PIXELS = 268_000_000;
/** Of paper and grid in an SVG document. */
const LONGEST_EMBEDDED = 4096;
/** How long a capture waits for sharp pictures, in milliseconds. */
const PATIENCE = 120;

/**
 * Thrown inside a running export to leave it from any depth; `export` turns it into an empty
 * result, so that callers can tell it from a failure.
 */
class Cancelled extends Error {}

/**
 * Climbs from the node through its parents, so the id of a container lets through everything
 * inside it.
 */
function isWithin(node: Node, ids: ReadonlySet<number>): boolean {
  for (let at: Node | null = node; at; at = at.parent) if (ids.has(at.id)) return true;
  return false;
}

/**
 * A canvas that can't be encoded yields null instead of a blob; its type is then undefined, which
 * ends in the same error as a wrong format.
 */
async function encode(canvas: HTMLCanvasElement, type: string, quality: number): Promise<Uint8Array> {
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality));
  // A browser that lacks the format gives a PNG instead.
  if (blob?.type !== type) throw new Error(`This browser can't write ${NAMES[type]} pictures`);
  return new Uint8Array(await blob.arrayBuffer());
}

/**
 * Exports share one queue: a job starts when `last` has settled, and `jobs` holds the unfinished
 * ones so that `cancel` can find them. The two captures bypass the queue and copy the screen at
 * once.
 */
export function createExporter(core: Core, { inker, paintLeaf, backdrop, pictures, screen }: Tools) {
  let last: Promise<unknown> = Promise.resolve();
  /** Begun or waiting, oldest first. */
  const jobs = new Set<{ isThumbnail: boolean; cancelled: boolean }>();

  /** What the view shows, without the overlays of tools; nothing when that has no size. */
  function canvasPicture(scale: number): HTMLCanvasElement | null {
    const width = Math.round(core.view.width * scale);
    const height = Math.round(core.view.height * scale);
    // Written as a negated test so that NaN is turned away too, not only sizes below one pixel.
    if (!(width >= 1 && height >= 1)) return null;
    screen.finish(PATIENCE);
    const picture = createPicture(width, height, { alpha: false });
    picture.imageSmoothingQuality = 'high';
    picture.drawImage(screen.canvas, 0, 0, width, height);
    paintArtboard(picture, core, viewFrame(core.view, scale), core.view.dpr * scale);
    return picture.canvas;
  }

  // Maps the drawing onto the picture's pixels. A region from x 100 to 300 at width 400 gets scale
  // 2 and x -200, so its left edge lands on pixel 0. A region without width is divided by 1
  // instead of 0.
  function frameFor({ region, width, height }: ExportOptions): Frame {
    if (region === 'viewport') {
      const scale = Math.min(width / core.view.width, height / core.view.height) || 1;
      return viewFrame(core.view, scale);
    }
    const scale = width / (region.maxX - region.minX || 1);
    return { x: -region.minX * scale, y: -region.minY * scale, scale, rotation: 0 };
  }

  /** The library behind formulas is fetched when the first one is asked for; then texts take other room. */
  async function withFormulas(options: ExportOptions, isThumbnail: boolean): Promise<ExportOptions> {
    if (isThumbnail || areFormulasHere()) return options;
    const { width, height } = options;
    // Only texts inside the exported area count, so a formula elsewhere doesn't cause the library
    // to be fetched.
    const leaves = core.content.search(pixelsToBox(frameFor(options), { x: 0, y: 0, width, height }));
    if (!leaves.some((leaf) => (leaf.kind === 'text' || leaf.kind === 'richtext') && holdsFormula(leaf)))
      return options;
    if (!(await loadFormulas())) throw new Error("The formulas couldn't be loaded");
    // The measures taken before loading no longer fit, so the new ones replace them; the frame
    // must be computed from these options, not from the given ones.
    return { ...options, ...options.measure() };
  }

  /** Pictures are decoded when they are first asked for. */
  async function loadPictures(frame: Frame, { width, height }: ExportOptions) {
    for (const leaf of core.content.search(pixelsToBox(frame, { x: 0, y: 0, width, height }))) {
      // Called for its effect: it requests the picture at this scale, and the wait below lasts
      // until the requests have settled.
      if (leaf.kind === 'image') pictures.of(leaf, frame.scale);
    }
    await Promise.all([pictures.settled(), backdrop.settled()]);
  }

  // Sizes are checked only after the formulas are loaded, since those can change them. `check`
  // follows the long waits, because a cancel merely sets a flag that somebody has to look at.
  async function run(given: ExportOptions, job: { isThumbnail: boolean; cancelled: boolean }): Promise<Uint8Array> {
    const options = await withFormulas(given, job.isThumbnail);
    const { format, width, height, only, region } = options;
    if (!(width >= 1 && height >= 1)) throw new Error('Nothing to export');
    const tooLarge = Math.max(width, height) > LONGEST_SIDE || width * height > MOST_PIXELS;
    // An SVG needs no canvas of the full size, so the limits don't apply to it; its embedded
    // pictures are shrunk separately.
    if (tooLarge && format !== EXPORT_FORMAT.Svg) throw new Error('The picture is too large');
    const check = () => {
      if (job.cancelled) throw new Cancelled();
    };
    check();
    options.onProgress?.('region', 1);
    const frame = frameFor(options);
    await loadPictures(frame, options);
    check();
    const pixel = region === 'viewport' ? frame.scale / core.view.zoom : frame.scale;
    // `transparent` removes the paper but not the grid, and a grid of null or undefined counts as
    // wanted.
    const paper = { background: options.background && !options.transparent, grid: options.grid ?? true, pixel };
    const accepts = only && ((leaf: Leaf) => isWithin(leaf, only));
    // Throwing from here ends the painting at its next pause, so a cancelled export doesn't have
    // to be painted to its end.
    const onPause = (done: number) => {
      check();
      options.onProgress?.('walk', done);
    };
    const paintBackdrop = (context: CanvasRenderingContext2D, at: Frame, rect: Rect) =>
      backdrop.paint(context, at, rect, paper);
    const showsBoard = (options.artboard ?? true) && core.artboard() !== null;

    let bytes: Uint8Array;
    if (format === EXPORT_FORMAT.Svg) {
      // A width of 8192 gives 0.5, and offset and scale of the frame shrink alike so that paper
      // and artboard keep their place. Smaller drawings stay at 1 and are never enlarged.
      const shrink = Math.min(1, LONGEST_EMBEDDED / Math.max(width, height));
      const small = { ...frame, x: frame.x * shrink, y: frame.y * shrink, scale: frame.scale * shrink };
      const picture = (isNeeded: boolean, paint: (context: CanvasRenderingContext2D) => void) => {
        if (!isNeeded) return '';
        const context = createPicture(Math.ceil(width * shrink), Math.ceil(height * shrink));
        paint(context);
        return coverWith(width, height, context.canvas.toDataURL('image/png'));
      };
      const hasGrid = paper.grid && core.workspace.grid.type >= 0;
      // One colour can be written as a rectangle; a grid, or paper for which no plain colour is
      // given, needs an embedded picture.
      const plain = paper.background && !hasGrid ? backdrop.plainColor() : null;
      const svg = await writeSvg({
        ...{ content: core.content, frame, width, height, inker, paintLeaf, accepts, onPause },
        under: plain
          ? `<rect width="${width}" height="${height}" fill="${plain}"/>`
          : picture(paper.background || hasGrid, (context) =>
              paintBackdrop(context, small, { x: 0, y: 0, width: context.canvas.width, height: context.canvas.height }),
            ),
        over: picture(showsBoard, (context) => paintArtboard(context, core, small, pixel * shrink)),
      });
      options.onProgress?.('encode', 0);
      bytes = new TextEncoder().encode(svg);
    } else {
      const target = createPicture(width, height);
      // JPEG has no transparency, and the browser would turn clear pixels black without this white
      // ground.
      if (format === EXPORT_FORMAT.Jpg) {
        target.fillStyle = '#fff';
        target.fillRect(0, 0, width, height);
      }
      await paintDrawing(target, { content: core.content, frame, paintLeaf, paintBackdrop, accepts, onPause });
      // Comes after the drawing because it has to lie on top of it.
      if (showsBoard) paintArtboard(target, core, frame, pixel);
      check();
      options.onProgress?.('encode', 0);
      // Accepts both ways of writing it: 80 becomes 0.8 and 0.8 stays. Exactly 1 means full
      // quality, not one percent.
      const quality = options.quality > 1 ? options.quality / 100 : options.quality;
      bytes = await encode(target.canvas, TYPES[format], quality);
    }
    check();
    options.onProgress?.('done', 1);
    return bytes;
  }

  return {
    /** No bytes = cancelled; a failure rejects with its reason. */
    export(options: ExportOptions): Promise<Uint8Array> {
      // A grid of null, unlike true or false, marks a thumbnail: it doesn't wait for formulas, and
      // `cancel` passes it over.
      const job = { isThumbnail: options.grid === null, cancelled: false };
      jobs.add(job);
      const next = last.then(async () => {
        const release = pictures.hold();
        try {
          return await run(options, job);
        } catch (error) {
          if (error instanceof Cancelled) return new Uint8Array(0);
          throw error;
        } finally {
          // Runs after success, failure and cancelling alike; otherwise the hold on the pictures
          // would remain and `cancel` could pick a job that is over.
          release();
          jobs.delete(job);
        }
      });
      // Whoever asked hears of a failure; the queue goes on.
      last = next.catch(() => {});
      return next;
    },
    cancel() {
      // It may still wait for a thumbnail that somebody wanted before.
      const job = [...jobs].find(({ isThumbnail }) => !isThumbnail);
      // Only marks the job. One that still waits keeps its place in the queue and stops at its
      // first check when its turn comes.
      if (job) job.cancelled = true;
    },
    capture(path: string, scale: number): boolean {
      const canvas = isOwnFile(path) && canvasPicture(scale);
      if (!canvas) return false;
      const url = canvas.toDataURL('image/png');
      // A canvas that can't be encoded gives the bare text `data:,`, which must not end up in the
      // file.
      if (!url.startsWith('data:image/png')) return false;
      writeFile(path, fromBase64(url.slice(url.indexOf(',') + 1)));
      return true;
    },
    /** The canvas as it is now; the file follows within moments, so that nobody who draws waits for its making. */
    captureSoon(path: string, scale: number): boolean {
      const canvas = isOwnFile(path) && canvasPicture(scale);
      if (!canvas) return false;
      // True is returned before the file exists; if encoding yields no blob, nothing is written
      // and an older file stays as it was.
      canvas.toBlob(async (blob) => blob && writeFile(path, new Uint8Array(await blob.arrayBuffer())), 'image/png');
      return true;
    },
  } satisfies Pick<Display, 'capture' | 'captureSoon' | 'export'> & { cancel(): void };
}
