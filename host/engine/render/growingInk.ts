/**
 * A stroke that grows: only its new part is drawn. The last bit up to the pen may still change with the next point; it lies
 * on a second canvas and is drawn anew each time.
 */
import { join } from '../document/geometry.ts';
import { type Box, type Ink, type Inker, type LiveInk, POINT_SIZE } from '../model.ts';
import { applyFrame, type Frame } from './frame.ts';

type TippedInk = LiveInk & { tip?(context: CanvasRenderingContext2D, ahead?: Float64Array): Box | null };

export function clear(context: CanvasRenderingContext2D) {
  context.save();
  context.resetTransform();
  context.clearRect(0, 0, context.canvas.width, context.canvas.height);
  context.restore();
}

export class GrowingInk {
  private readonly live: TippedInk;
  private tipBox: Box | null = null;

  /** `frame` = where the drawing lies in both canvases, which may still hold other ink. */
  constructor(
    private readonly body: CanvasRenderingContext2D,
    private readonly tip: CanvasRenderingContext2D,
    inker: Inker,
    { brushId, state }: Pick<Ink, 'brushId' | 'state'>,
    private readonly frame: Frame,
  ) {
    this.live = inker.begin(brushId, state, frame.scale);
    for (const context of [body, tip]) {
      clear(context);
      applyFrame(context, frame);
    }
  }

  get opacity() {
    return this.live.opacity;
  }
  get erases() {
    return this.live.erases;
  }
  /** Each new point changes all of it. */
  get redraws() {
    return this.live.redraws;
  }

  /** `points` are all points so far, the last `added` of them new; `ahead` shows until the next call. Gives what changed. */
  extend(points: Float64Array, added: number, ahead?: Float64Array): Box | null {
    if (this.redraws) clear(this.body);
    const before = this.tipBox;
    this.clearTip();
    const grown = this.live.extend(this.body, points.subarray(points.length - added * POINT_SIZE), added);
    this.tipBox = this.live.tip?.(this.tip, ahead) ?? null;
    const boxes = [before, grown, this.tipBox].filter((box) => box !== null);
    return boxes.length > 0 ? boxes.reduce(join) : null;
  }

  private clearTip() {
    if (!this.tipBox) return;
    const { minX, minY, maxX, maxY } = this.tipBox;
    const room = 2 / this.frame.scale;
    this.tip.clearRect(minX - room, minY - room, maxX - minX + 2 * room, maxY - minY + 2 * room);
  }
}
