/** What an export shows, how large it is and how it went. The drawing side makes the picture. */
import { EXPORT_REGION } from '#/native-package/engineCodes';
import type { Context } from './context.ts';
import { isEmpty, join, NO_BOX } from './document/geometry.ts';
import { leavesOf } from './document/order.ts';
import type { Box, Display, ExportOptions, Leaf } from './model.ts';
import { strength } from './render/paintItem.ts';

/** By `EXPORT_FORMAT`. */
const FORMATS = [
  { mime: 'image/png', ext: 'png' },
  { mime: 'image/jpeg', ext: 'jpg' },
  { mime: 'image/webp', ext: 'webp' },
  { mime: 'image/svg+xml', ext: 'svg' },
];
/** As the canvas shows it: only thumbnails ask for that, and they leave no trace. */
const AS_SHOWN = -1;

/** What takes ink away shows nothing of its own. */
const shows = (leaf: Leaf) => strength(leaf) > 0 && !(leaf.kind === 'stroke' && leaf.isEraser);

interface Request {
  format: number;
  region: number;
  /** World pixels, for a rectangle. */
  rectangle: [x: number, y: number, width: number, height: number];
  background: boolean;
  /**
   * AS_SHOWN is possible here and for the artboard; on the grid it also marks the whole request as
   * a thumbnail's.
   */
  grid: number | boolean;
  artboard: number | boolean;
  scale: number;
  quality: number;
  transparent: boolean;
}

/**
 * The artboard is a function, so each measurement asks for the current one.
 */
export function createExports({ drawing, selection, view, events }: Context, artboard: () => Box | null) {
  let last = { error: '', ...FORMATS[0] };

  // Null means that the region has no box of its own: the view, an unknown code, or an artboard
  // that isn't there.
  function boxFor(region: number, [x, y, width, height]: Request['rectangle']): Box | null {
    const bounds = (boxes: Iterable<{ bounds: Box }>) =>
      [...boxes].reduce((all, { bounds }) => join(all, bounds), NO_BOX as Box);
    switch (region) {
      case EXPORT_REGION.Everything:
        // Hidden layers and erasers are left out, as they would widen the export with empty space.
        return bounds(
          drawing.layers.flatMap((layer) => (layer.visible ? layer.children.flatMap(leavesOf) : [])).filter(shows),
        );
      case EXPORT_REGION.Rectangle: {
        // With dpr 2, x 100 and width 300 become 50 to 200.
        const { dpr } = view;
        return { minX: x / dpr, minY: y / dpr, maxX: (x + width) / dpr, maxY: (y + height) / dpr };
      }
      case EXPORT_REGION.Selection:
        return bounds(selection.nodes());
      case EXPORT_REGION.Artboard:
        return artboard();
      default:
        return null;
    }
  }

  function sizeOf(region: number, box: Box | null, scale: number) {
    // Negative lengths become 0. NaN passes through both Math calls, and the last step turns it
    // into 0 too.
    const pixels = (length: number) => Math.max(0, Math.round(length * scale)) || 0;
    if (region === EXPORT_REGION.View) return { width: pixels(view.width), height: pixels(view.height) };
    if (!box || isEmpty(box)) return { width: 0, height: 0 };
    // Multiplying by dpr undoes the division in boxFor: the 150 units of a 300 pixel rectangle are
    // 300 pixels again at scale 1.
    return { width: pixels((box.maxX - box.minX) * view.dpr), height: pixels((box.maxY - box.minY) * view.dpr) };
  }

  return {
    get last() {
      return last;
    },

    // Gives "0,0" when there is nothing to export.
    size(region: number, rectangle: Request['rectangle'], scale: number): string {
      const { width, height } = sizeOf(region, boxFor(region, rectangle), scale);
      return `${width},${height}`;
    },

    async run(display: Display | null, request: Request): Promise<Uint8Array> {
      const { format, region, scale, quality, background, transparent } = request;
      // Null leaves the choice to what the canvas shows; true and false overrule it.
      const asShown = (flag: number | boolean) => (flag === AS_SHOWN ? null : Boolean(flag));
      const isThumbnail = request.grid === AS_SHOWN;
      // Box and size come from one reading, so they agree. The options hold the result of a first
      // call and the function itself, with which the display can measure again.
      const measure = () => {
        const box = boxFor(region, request.rectangle);
        return { region: box ?? ('viewport' as const), ...sizeOf(region, box, scale) };
      };
      const options: ExportOptions = {
        format: format as ExportOptions['format'],
        only: region === EXPORT_REGION.Selection ? new Set(selection.ids) : undefined,
        ...measure(),
        measure,
        background,
        grid: asShown(request.grid),
        artboard: asShown(request.artboard),
        quality,
        transparent,
        onProgress: isThumbnail ? undefined : (phase, fraction) => events.emit('exportProgress', { phase, fraction }),
      };
      let error = '';
      let bytes = new Uint8Array(0);
      // Failures don't reject: the caller gets empty bytes and finds the reason in last. Empty
      // bytes from the display count as cancelled.
      try {
        if (!display || !FORMATS[format]) throw new Error('There is no canvas to export from');
        // A missing box was replaced by the viewport in measure. Without this check, an export of
        // a missing artboard would show the whole view instead.
        if (region !== EXPORT_REGION.View && options.region === 'viewport') throw new Error('Nothing to export');
        bytes = new Uint8Array(await display.export(options));
        if (bytes.length === 0) error = 'cancelled';
      } catch (failure) {
        error = failure instanceof Error ? failure.message : String(failure);
      }
      // An unknown format is reported under the first entry's type, next to its error.
      if (!isThumbnail) last = { error, ...(FORMATS[format] ?? FORMATS[0]) };
      return bytes;
    },
  };
}
