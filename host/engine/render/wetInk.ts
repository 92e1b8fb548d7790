/** The stroke under the pen, on canvases of its own over the picture. */
import type { BrushState } from '#/native-package/engineTypes';
import { type Box, type Core, type Ink, type Inker, POINT_SIZE } from '../model.ts';
import { FILL, type Frame } from './frame.ts';
import { clear, GrowingInk } from './growingInk.ts';
import type { Screen } from './screen.ts';
import { liesOnTop } from './tileCache.ts';
import { createWetQuality } from './wetQuality.ts';

/**
 * Whether ink may skip the page's compositing. Where no graphics card draws, the browser never frees the pictures that
 * it shows so: some minutes of drawing take all memory, at a few frames a second.
 */
function hasGraphicsCard() {
  const gl = new OffscreenCanvas(1, 1).getContext('webgl');
  const names = gl?.getExtension('WEBGL_debug_renderer_info');
  return !!gl && !!names && !/swiftshader|llvmpipe|basic render/i.test(gl.getParameter(names.UNMASKED_RENDERER_WEBGL));
}
let desynchronized: boolean | undefined;

export function createWetInk(core: Core, inker: Inker, holder: HTMLElement, screen: Screen) {
  desynchronized ??= hasGraphicsCard();
  const [body, tip] = [0, 1].map(() => {
    const canvas = holder.appendChild(document.createElement('canvas'));
    canvas.style.cssText = FILL;
    return canvas.getContext('2d', { desynchronized }) as CanvasRenderingContext2D;
  });
  let live: GrowingInk | null = null;
  let ink: Ink | null = null;
  /** Ink under other layers, or ink that erases, can't simply lie on top of the picture. */
  let woven = false;
  /** Finished ink that the picture below does not show yet. */
  let left = false;
  let frame: Frame = screen.frame;
  const quality = createWetQuality(core.tools);
  /** Of the canvases, as a share of the picture. */
  let scale = 1;

  const wipe = () => [body, tip].forEach(clear);

  function layOver(target: CanvasRenderingContext2D, x: number, y: number) {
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

  /** To the size of the picture and what the brush can bear; gives whether they had another. */
  function fitCanvases(brushId: string): boolean {
    scale = quality.of(brushId);
    const [width, height] = [screen.canvas.width, screen.canvas.height].map((side) => Math.round(side * scale));
    if (body.canvas.width === width && body.canvas.height === height) return false;
    for (const { canvas } of [body, tip]) Object.assign(canvas, { width, height });
    return true;
  }

  function start(brushId: string, state: BrushState) {
    fitCanvases(brushId);
    frame = screen.frame;
    const scaled = { ...frame, x: frame.x * scale, y: frame.y * scale, scale: frame.scale * scale };
    live = new GrowingInk(body, tip, inker, { brushId, state }, scaled);
    woven = live.erases || !liesOnTop(core.content, core.content.activeLayer);
    // The group's opacity, not the canvases': where they overlap the ink is no darker.
    holder.style.opacity = woven ? '0' : String(live.opacity);
  }

  return {
    /** The stroke under the pen, or none. */
    get ink() {
      return ink;
    },
    /** Canvases take their memory when they are first drawn on: beforehand, so that the pen need not wait for it. */
    prepare() {
      if (!ink && !left && fitCanvases(core.tools.brush.id)) wipe();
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
      const since = performance.now();
      const changed = live.extend(points, added, ahead);
      quality.note(performance.now() - since);
      if (woven) weave(changed);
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
      if (ink) quality.learn(ink.brushId);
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
      if (desynchronized && holder.style.opacity === '1') requestAnimationFrame(() => !ink && !left && wipe());
      else wipe();
    },
  };
}

export type WetInk = ReturnType<typeof createWetInk>;
