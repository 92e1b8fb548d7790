/** What lies under the drawing: paper, and the grid on it. */
import { BACKGROUND_TYPE } from '#/native-package/engineCodes';
import { readFile } from '../../files.ts';
import { bytesOf } from '../brushes/color.ts';
import { grow, isEmpty } from '../document/geometry.ts';
import type { Box, Core } from '../model.ts';
import { applyFrame, type Frame, pixelsToBox, type Rect } from './frame.ts';
import { paintGrid } from './grid.ts';

/** Colours of paper, and what stands in while a texture loads. */
const PAPERS: Record<number, readonly [number, number, number]> = {
  [BACKGROUND_TYPE.White]: [1, 1, 1],
  [BACKGROUND_TYPE.Transparent]: [0.15, 0.15, 0.15],
  [BACKGROUND_TYPE.Crumpled]: [0.93, 0.93, 0.92],
  [BACKGROUND_TYPE.Lightweight]: [0.96, 0.96, 0.95],
  [BACKGROUND_TYPE.Heavyweight]: [0.93, 0.92, 0.9],
  [BACKGROUND_TYPE.Rippled]: [0.94, 0.94, 0.94],
  [BACKGROUND_TYPE.Blueprint]: [0.094, 0.188, 0.353],
  [BACKGROUND_TYPE.BrownPaper]: [0.737, 0.631, 0.498],
  [BACKGROUND_TYPE.DarkPrint]: [0.15, 0.15, 0.16],
};

export interface BackdropOptions {
  grid: boolean;
  background: boolean;
  /** Pixels per CSS pixel of the screen: lines of the grid keep their width whatever the zoom. */
  pixel: number;
  /** Only for a moment: details may be missing. */
  rough?: boolean;
}

/**
 * Paints paper and grid for whoever calls paint, and calls `onChange` when a texture has been
 * decoded or when check finds other settings than last time. Textures are kept by file, so types
 * that share a file share one bitmap.
 */
export function createBackdrop(core: Core, onChange: () => void) {
  const textures = new Map<string, ImageBitmap | null>();
  let pending: Promise<unknown> = Promise.resolve();
  // Empty at first, which no JSON text equals, so the first check always reports a change.
  let known = '';

  function textureOf(type: number): ImageBitmap | null {
    const file = core.textures.get(type);
    if (!file || type < BACKGROUND_TYPE.Transparent) return null;
    const loaded = textures.get(file);
    if (loaded !== undefined) return loaded;
    // The null goes in before reading: repaints during the decode find it and don't start a second
    // one. It also stays for a file that is missing or unreadable, so that one isn't tried again.
    textures.set(file, null);
    const bytes = readFile(file);
    if (bytes) {
      pending = createImageBitmap(new Blob([bytes as Uint8Array<ArrayBuffer>])).then(
        (texture) => {
          textures.set(file, texture);
          onChange();
        },
        // Unreadable: the plain colour stays.
        () => {},
      );
    }
    return null;
  }

  function colorOf({ type, r, g, b }: Core['workspace']['background']) {
    const isColor = type === BACKGROUND_TYPE.CustomColor || type === BACKGROUND_TYPE.CustomImage;
    return isColor ? [r, g, b] : (PAPERS[type] ?? PAPERS[0]);
  }

  const cssOf = (background: Core['workspace']['background']) => `rgb(${bytesOf(colorOf(background))})`;

  function paintPaper(context: CanvasRenderingContext2D, frame: Frame, { x, y, width, height }: Rect) {
    const { background } = core.workspace;
    context.resetTransform();
    // The colour goes down first: it is all there is until the texture has been decoded.
    context.fillStyle = cssOf(background);
    context.fillRect(x, y, width, height);
    const texture = textureOf(background.type);
    if (!texture) return;
    const pattern = context.createPattern(texture, 'repeat')!;
    const cos = Math.cos(frame.rotation) * frame.scale;
    const sin = Math.sin(frame.rotation) * frame.scale;
    // The pattern follows the drawing while the filled rectangle stays in pixels. With no
    // rotation, scale 2 and the frame at (10, 20), texture pixel (5, 5) lands on (20, 30).
    pattern.setTransform(new DOMMatrix([cos, sin, -sin, cos, frame.x, frame.y]));
    context.fillStyle = pattern;
    context.fillRect(x, y, width, height);
  }

  function paintGridIn(
    context: CanvasRenderingContext2D,
    frame: Frame,
    rect: Rect,
    { pixel, rough = false }: BackdropOptions,
  ) {
    const { background, grid, artboard } = core.workspace;
    if (grid.type < 0) return;
    // Two pixels more, in canvas units (0.5 at scale 4), so that lines centred just outside still
    // show their inner edge.
    let box: Box = grow(pixelsToBox(frame, rect), 2 / frame.scale);
    applyFrame(context, frame);
    const board = core.artboard();
    if (board && artboard.confineGrid) {
      // The board is in canvas units, so the frame must be applied before this. The clip lasts
      // until paint restores the context.
      context.beginPath();
      context.rect(board.minX, board.minY, board.maxX - board.minX, board.maxY - board.minY);
      context.clip();
      box = {
        minX: Math.max(box.minX, board.minX),
        minY: Math.max(box.minY, board.minY),
        maxX: Math.min(box.maxX, board.maxX),
        maxY: Math.min(box.maxY, board.maxY),
      };
      if (isEmpty(box)) return;
    }
    const { width, height, dpr } = core.view;
    const center = board
      ? { x: (board.minX + board.maxX) / 2, y: (board.minY + board.maxY) / 2 }
      : { x: width / dpr / 2, y: height / dpr / 2 };
    const [r, g, b] = colorOf(background);
    // Weighted brightness, with components from 0 to 1. Blueprint gives about 0.18 and is dark;
    // BrownPaper gives about 0.64 and is not.
    const dark = 0.2126 * r + 0.7152 * g + 0.0722 * b < 0.5;
    paintGrid({ context, box, scale: frame.scale, pixel, rough }, grid, core.unitsPerCm, center, dark);
  }

  const onScreen = (): BackdropOptions => ({
    grid: true,
    background: true,
    pixel: core.view.dpr * core.tools.renderScale,
  });

  /** Everything but the drawing: when this text changes, the pictures with it do. */
  const describe = () => {
    const { background, grid, artboard } = core.workspace;
    // Null while the grid is off or not confined, so a changed artboard counts only when it cuts
    // the grid.
    const board = grid.type >= 0 && artboard.confineGrid ? core.artboard() : null;
    return JSON.stringify([background, grid, board, core.unitsPerCm, core.textures.get(background.type)]);
  };

  return {
    // Saves and restores around both steps, because each leaves its own transform, fill or clip.
    // It doesn't use `this`, so it can be handed on as a bare function.
    paint(context: CanvasRenderingContext2D, frame: Frame, rect: Rect, options = onScreen()) {
      context.save();
      if (options.background) paintPaper(context, frame, rect);
      if (options.grid) paintGridIn(context, frame, rect, options);
      context.restore();
    },
    check() {
      const now = describe();
      if (now !== known) onChange();
      known = now;
    },
    /** For CSS, or null for paper with a texture. */
    plainColor: () => (textureOf(core.workspace.background.type) ? null : cssOf(core.workspace.background)),
    // Asking may start the loading of a texture. Until that is decoded the paper counts as plain,
    // and `onChange` tells when this ends.
    isPlain: () => core.workspace.grid.type < 0 && !textureOf(core.workspace.background.type),
    /** For frames that are gone in a moment. */
    sketch(context: CanvasRenderingContext2D, frame: Frame, rect: Rect) {
      this.paint(context, frame, rect, { ...onScreen(), rough: true });
    },
    settled: () => pending,
  };
}

export type Backdrop = ReturnType<typeof createBackdrop>;
