import type { BrushState, Frac } from '#/native-package/engineTypes';
import type { Box } from '../model.ts';
import { bytesOf } from './color.ts';
import { head, heading } from './curve.ts';
import { asGroup } from './group.ts';
import type { Layer } from './renderer.ts';
import { boxOf, NODE_SIZE, R, type Trail, X, Y } from './trail.ts';

/** The area that the path encloses, with a round edge as wide as the pen, so that a mere line shows too. */
export class Fill implements Layer {
  readonly redraws = true;
  private trail!: Trail;
  private style = '';

  start(trail: Trail, state: BrushState) {
    this.trail = trail;
    this.style = `rgb(${bytesOf(state.color)})`;
  }

  grow(context: CanvasRenderingContext2D, count: number): Box | null {
    if (count === 0) return null;
    this.draw(context, count);
    return boxOf(this.trail.nodes, 0, count - 1, 1.5);
  }

  tip(): Box | null {
    return null;
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    const draw = (target: CanvasRenderingContext2D) => this.draw(target, count);
    if (opacity === 1 && !erases) draw(context);
    else asGroup(context, boxOf(this.trail.nodes, 0, count - 1, 1.5), opacity, erases, draw);
  }

  private draw(context: CanvasRenderingContext2D, count: number) {
    const { nodes } = this.trail;
    let start = heading();
    let end = heading();
    context.beginPath();
    context.moveTo(nodes[X], nodes[Y]);
    head(nodes, count, 0, start, true);
    for (let i = 1; i < count; i++) {
      const at = i * NODE_SIZE;
      const before = at - NODE_SIZE;
      head(nodes, count, i, end);
      const third = Math.hypot(nodes[at + X] - nodes[before + X], nodes[at + Y] - nodes[before + Y]) / 3;
      context.bezierCurveTo(
        nodes[before + X] + start.x * start.firm * third,
        nodes[before + Y] + start.y * start.firm * third,
        nodes[at + X] - end.x * end.firm * third,
        nodes[at + Y] - end.y * end.firm * third,
        nodes[at + X],
        nodes[at + Y],
      );
      [start, end] = [end, start];
      if (start.corner) head(nodes, count, i, start, true);
    }
    context.closePath();
    context.fillStyle = context.strokeStyle = this.style;
    context.lineWidth = 2 * nodes[R];
    context.lineJoin = context.lineCap = 'round';
    context.fill();
    context.stroke();
  }
}
