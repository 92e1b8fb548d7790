/**
 * The stroke under the pen: only its new part is drawn, on a canvas of its own. The last bit up to the pen may still
 * change with the next point; it lies on a second canvas and is drawn anew each time.
 */
import type { BrushState } from '#/native-package/engineTypes';
import { join } from '../document/geometry.ts';
import { type Box, type Core, type Ink, type Inker, type LiveInk, POINT_SIZE } from '../model.ts';
import { applyFrame, FILL, type Frame } from './frame.ts';
import type { Screen } from './screen.ts';
import { liesOnTop } from './sheet.ts';

type TippedInk = LiveInk & { tip?(context: CanvasRenderingContext2D, ahead?: Float64Array): Box | null };

/** The hint lets the ink skip the page's compositing where the system can. */
const LOW_LATENCY = { desynchronized: true };

export function createWetInk(core: Core, inker: Inker, holder: HTMLElement, screen: Screen) {
  const [body, tip] = [0, 1].map(() => {
    const canvas = holder.appendChild(document.createElement('canvas'));
    canvas.style.cssText = FILL;
    return canvas.getContext('2d', LOW_LATENCY) as CanvasRenderingContext2D;
  });
  let live: TippedInk | null = null;
  let ink: Ink | null = null;
  /** Ink under other layers, or ink that erases, can't simply lie on top of the picture. */
  let woven = false;
  /** Finished ink that the picture below does not show yet. */
  let left = false;
  let frame: Frame = screen.frame;
  let tipBox: Box | null = null;

  function clear(context: CanvasRenderingContext2D) {
    context.resetTransform();
    context.clearRect(0, 0, context.canvas.width, context.canvas.height);
  }

  function wipe() {
    for (const context of [body, tip]) clear(context);
  }

  function clearTip() {
    if (!tipBox) return;
    const { minX, minY, maxX, maxY } = tipBox;
    const room = 2 / frame.scale;
    tip.clearRect(minX - room, minY - room, maxX - minX + 2 * room, maxY - minY + 2 * room);
    tipBox = null;
  }

  function layOver(target: CanvasRenderingContext2D, x: number, y: number) {
    const scale = core.tools.wetScale;
    target.translate(x, y);
    target.scale(1 / scale, 1 / scale);
    target.drawImage(body.canvas, 0, 0);
    target.drawImage(tip.canvas, 0, 0);
  }

  function weave(box: Box | null) {
    const shown = live;
    if (!shown || !box) return;
    const extra = {
      layer: core.content.activeLayer,
      erases: shown.erases,
      paint(target: CanvasRenderingContext2D, x: number, y: number) {
        target.globalAlpha = shown.opacity;
        target.globalCompositeOperation = shown.erases ? 'destination-out' : 'source-over';
        layOver(target, x - frame.x, y - frame.y);
      },
    };
    screen.setExtras('pen', [extra], shown.redraws ? null : box);
  }

  function start(brushId: string, state: BrushState) {
    const scale = core.tools.wetScale;
    const width = Math.round(screen.canvas.width * scale);
    const height = Math.round(screen.canvas.height * scale);
    frame = screen.frame;
    live = inker.begin(brushId, state, frame.scale * scale);
    woven = live.erases || !liesOnTop(core.content, core.content.activeLayer);
    tipBox = null;
    for (const context of [body, tip]) {
      if (context.canvas.width !== width || context.canvas.height !== height) {
        context.canvas.width = width;
        context.canvas.height = height;
      } else clear(context);
      applyFrame(context, { ...frame, x: frame.x * scale, y: frame.y * scale, scale: frame.scale * scale });
    }
    // The group's opacity, not the canvases': where they overlap the ink is no darker.
    holder.style.opacity = woven ? '0' : String(live.opacity);
  }

  return {
    /** The stroke under the pen, or none. */
    get ink() {
      return ink;
    },
    begin(brushId: string, state: BrushState) {
      if (left && !woven) screen.keepStill((target) => layOver(target, 0, 0), Number(holder.style.opacity));
      left = false;
      ink = { brushId, state, points: new Float64Array(0) };
      start(brushId, state);
    },
    /** `points` are all points so far, the last `added` of them new; `ahead` shows until the next call. */
    extend(points: Float64Array, added: number, ahead?: Float64Array) {
      if (!live || !ink) return;
      ink.points = points;
      if (live.redraws) {
        body.save();
        clear(body);
        body.restore();
      }
      const before = tipBox;
      clearTip();
      const grown = live.extend(body, points.subarray(points.length - added * POINT_SIZE), added);
      tipBox = live.tip?.(tip, ahead) ?? null;
      if (woven) {
        const boxes = [before, grown, tipBox].filter((box) => box !== null);
        weave(boxes.length > 0 ? boxes.reduce(join) : null);
      }
    },
    /** Other points than before: a shape took the place of what was drawn, or the view moved. */
    replace(points: Float64Array) {
      if (!ink) return;
      start(ink.brushId, ink.state);
      this.extend(points, points.length / POINT_SIZE);
      // What the old ink covered is drawn anew as well.
      if (woven) screen.outdate();
    },
    viewMoved() {
      if (ink) this.replace(ink.points);
    },
    /** The ink is in the content now, or given up. It stays visible until the picture has taken it over. */
    end(kept: boolean) {
      ink = null;
      live = null;
      left = kept;
      if (!kept) wipe();
      if (woven) screen.releaseExtras('pen');
    },
    presented(sharp: boolean) {
      if (!left || !sharp) return;
      left = false;
      // These canvases may be ahead of the picture by a frame: opaque ink stays one longer, so that it never blinks.
      if (holder.style.opacity === '1') requestAnimationFrame(() => !ink && !left && wipe());
      else wipe();
    },
  };
}

export type WetInk = ReturnType<typeof createWetInk>;
