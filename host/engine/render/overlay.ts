/** What lies over the drawing and is no part of it: artboard, guide, selection, and what gestures show of themselves. */
import { BACKGROUND_TYPE, TOOL_MODE } from '#/native-package/engineCodes';
import type { Core, Node } from '../model.ts';
import { paintGuide } from './drawGuide.ts';
import { FILL, type Frame, toPixel } from './frame.ts';
import {
  frameOf,
  frameToSurface,
  handlesOf,
  type SelectionFrame,
  TURN_HANDLE,
  transformFrame,
} from './selectionFrame.ts';

const ACCENT = '#3b82f6';
const DARK_PAPERS: ReadonlySet<number> = new Set([
  BACKGROUND_TYPE.Transparent,
  BACKGROUND_TYPE.Blueprint,
  BACKGROUND_TYPE.DarkPrint,
]);
const FLASH_TIME = 400;
/**
 * From -1 to 1 across and down the frame. They go round in order; otherwise the outline would
 * cross itself.
 */
const CORNERS = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
] as const;

/** Outside and border of the artboard; lines are `pixel` wide. */
export function paintArtboard(context: CanvasRenderingContext2D, core: Core, frame: Frame, pixel: number) {
  const board = core.artboard();
  if (!board) return;
  const { showBorder, dimOutside, dimOpacity } = core.workspace.artboard;
  const { minX, minY, maxX, maxY } = board;
  // Each corner is converted by itself: in a rotated view the artboard is no upright rectangle, so
  // two corners wouldn't do.
  const corners = [
    toPixel(frame, minX, minY),
    toPixel(frame, maxX, minY),
    toPixel(frame, maxX, maxY),
    toPixel(frame, minX, maxY),
  ];
  const outline = () => {
    context.moveTo(corners[0].x, corners[0].y);
    for (const { x, y } of corners.slice(1)) context.lineTo(x, y);
    context.closePath();
  };
  if (dimOutside) {
    context.beginPath();
    context.rect(0, 0, context.canvas.width, context.canvas.height);
    outline();
    context.fillStyle = `rgb(0 0 0 / ${dimOpacity})`;
    // The whole canvas and the artboard are one path. With the even-odd rule, what lies in both
    // counts as outside, so the artboard stays undimmed.
    context.fill('evenodd');
  }
  if (showBorder) {
    context.beginPath();
    outline();
    context.strokeStyle = 'rgb(120 120 120 / 0.9)';
    context.lineWidth = pixel;
    context.stroke();
  }
}

/**
 * `draw` may be called in each frame, as it returns at once unless something set `due`. `outdated`
 * only sets that mark, while `setSketch` and the end of a flash also ask for a new frame through
 * `invalidate`.
 */
export function createOverlay(core: Core, stage: HTMLElement, screenFrame: () => Frame, invalidate: () => void) {
  const canvas = stage.appendChild(document.createElement('canvas'));
  canvas.style.cssText = `${FILL};display:none`;
  const context = canvas.getContext('2d')!;
  let due = true;
  let sketch: ((context: CanvasRenderingContext2D) => void) | null = null;
  let flashed: SelectionFrame | null = null;

  function outline(frame: SelectionFrame) {
    context.beginPath();
    for (const [across, down] of CORNERS) {
      const { x, y } = frameToSurface(core, frame, across, down);
      // On an empty path the first `lineTo` only sets the starting point, so no `moveTo` is
      // needed.
      context.lineTo(x, y);
    }
    context.closePath();
  }

  function knob(x: number, y: number, radius: number) {
    context.beginPath();
    context.arc(x, y, radius * core.view.dpr, 0, 2 * Math.PI);
    context.fillStyle = '#fff';
    context.fill();
    // Takes the line colour and width that `paintSelection` has set before.
    context.stroke();
  }

  /** The frame as it moves with a running transform. */
  function selectionNow(): SelectionFrame | null {
    const frame = frameOf(core, core.selection);
    // The preview of the first selected item moves the whole frame, whatever number of items is
    // selected.
    const preview = core.previews.get(core.selection[0]);
    return frame && preview ? transformFrame(frame, preview) : frame;
  }

  function paintSelection() {
    const frame = selectionNow();
    if (!frame) return;
    const { dpr } = core.view;
    context.strokeStyle = ACCENT;
    context.lineWidth = 1.5 * dpr;
    outline(frame);
    context.stroke();
    // With other tools the outline alone shows, without handles or turning knob.
    if (core.tools.mode !== TOOL_MODE.Select) return;
    const top = frameToSurface(core, frame, 0, -1);
    const turn = frameToSurface(core, frame, 0, -1, TURN_HANDLE);
    context.beginPath();
    context.moveTo(top.x, top.y);
    context.lineTo(turn.x, turn.y);
    context.stroke();
    for (const [across, down] of handlesOf(core, frame)) {
      const { x, y } = frameToSurface(core, frame, across, down);
      // A corner has both numbers other than 0 and gets the larger knob; in the middle of an edge
      // one of them is 0.
      knob(x, y, across && down ? 5.5 : 4);
    }
    knob(turn.x, turn.y, 6);
  }

  function paintFlash(frame: SelectionFrame) {
    outline(frame);
    context.fillStyle = 'rgb(59 130 246 / 0.25)';
    context.fill();
  }

  // A custom colour is judged by its brightness as the eye sees it: full green has 0.7152 and is
  // light, full blue has 0.0722 and is dark.
  function isDark() {
    const { type, r, g, b } = core.workspace.background;
    return (
      DARK_PAPERS.has(type) || (type === BACKGROUND_TYPE.CustomColor && 0.2126 * r + 0.7152 * g + 0.0722 * b < 0.5)
    );
  }

  return {
    outdated() {
      due = true;
    },
    /** What a gesture shows while it runs, in surface pixels. */
    setSketch(next: typeof sketch) {
      sketch = next;
      due = true;
      invalidate();
    },
    /** Shows for a moment which item was meant. */
    flash(node: Node) {
      // Measured once, so the flash stays in this place even if the item moves meanwhile.
      flashed = frameOf(core, [node.id]);
      due = true;
      setTimeout(() => {
        flashed = null;
        due = true;
        invalidate();
      }, FLASH_TIME);
    },
    draw() {
      if (!due) return;
      due = false;
      const showsSelection = core.selection.length > 0 && !core.tools.selectionOverlayHidden;
      const showsGuide = core.overlays.guide.visible;
      const { followFrame } = core.tools;
      const shows = showsSelection || showsGuide || followFrame || sketch || flashed || core.artboard();
      // With nothing to show the canvas is taken out of the page, and its old content may stay,
      // since it is cleared before it shows again.
      canvas.style.display = shows ? '' : 'none';
      if (!shows) return;
      const { width, height, dpr } = core.view;
      // Setting a size, even the same one, empties a canvas and gives it new memory, so it happens
      // only after a change.
      if (canvas.width !== Math.round(width) || canvas.height !== Math.round(height)) {
        canvas.width = Math.round(width);
        canvas.height = Math.round(height);
      }
      context.clearRect(0, 0, canvas.width, canvas.height);
      const { x, y, scale, rotation } = screenFrame();
      // The screen frame counts in pixels of the reduced drawing, the overlay in full ones. At a
      // resolution of 0.5 a scale of 1 becomes 2 here; the rotation is an angle and stays.
      const resolution = core.tools.renderScale;
      const frame = { x: x / resolution, y: y / resolution, scale: scale / resolution, rotation };
      // Later calls paint over earlier ones: the artboard's dimming lies lowest, the selection
      // above the flash, and a gesture's sketch above both.
      paintArtboard(context, core, frame, dpr);
      if (showsGuide) paintGuide(context, core, isDark());
      if (flashed) paintFlash(flashed);
      if (showsSelection) paintSelection();
      // What a sketch sets on the context, such as a transform or dashes, must not reach the
      // border below or the next drawing.
      context.save();
      sketch?.(context);
      context.restore();
      if (followFrame) {
        context.strokeStyle = ACCENT;
        context.lineWidth = 4 * dpr;
        // Half of the line lies on each side of the rectangle. Moved in by 2, a line of 4 ends
        // exactly at the canvas edge and isn't cut off.
        context.strokeRect(2 * dpr, 2 * dpr, width - 4 * dpr, height - 4 * dpr);
      }
    },
  };
}

export type Overlay = ReturnType<typeof createOverlay>;
