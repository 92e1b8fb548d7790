/*
 * Paints the area a path encloses, closed by a straight line from its last node to its first,
 * together with a round-edged outline. Drawing a growing stroke and drawing a finished one share
 * one routine, which reads the nodes of the trail handed over at the start. So a stroke has to be
 * started before anything is drawn.
 */
import type { BrushState, Frac } from '#/native-package/engineTypes';
import type { Box } from '../model.ts';
import { plainBrush } from './brush.ts';
import { bytesOf } from './color.ts';
import { head, heading } from './curve.ts';
import { asGroup } from './group.ts';
import type { Layer } from './renderer.ts';
import { Ribbon } from './ribbon.ts';
import { rowsInSight } from './sight.ts';
import { boxOf, NODE_SIZE, R, type Trail, X, Y } from './trail.ts';

const ROOM = 1.5;

/** The area that the path encloses, with a round edge as wide as the pen, so that a mere line shows too. */
export class Fill implements Layer {
  readonly redraws = true;
  private trail!: Trail;
  private style = '';
  private readonly edge = new Ribbon(plainBrush);
  private readonly leaving = heading();
  private readonly arriving = heading();

  start(trail: Trail, state: BrushState) {
    this.trail = trail;
    // The array joins with commas: a colour of 1, 0.5, 0 gives rgb(255,128,0).
    this.style = `rgb(${bytesOf(state.color)})`;
  }

  grow(context: CanvasRenderingContext2D, count: number): Box | null {
    if (count === 0) return null;
    this.draw(context, count);
    // The box spans the path from node 0, because each new point moves the closing line and may
    // change the area far from the pen.
    return boxOf(this.trail.nodes, 0, count - 1, ROOM);
  }

  tip(): Box | null {
    return null;
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    const draw = (target: CanvasRenderingContext2D) => this.draw(target, count);
    // Area, outline and closing line overlap, so with partial opacity they are drawn as one group,
    // or the overlaps would show.
    if (opacity === 1 && !erases) draw(context);
    else asGroup(context, boxOf(this.trail.nodes, 0, count - 1, ROOM), opacity, erases, draw);
  }

  private draw(context: CanvasRenderingContext2D, count: number) {
    const { nodes } = this.trail;
    const rows = rowsInSight(context, nodes, count, ROOM);
    context.beginPath();
    context.moveTo(nodes[X], nodes[Y]);
    let last = 0;
    // Bends that nobody sees are straight lines: what lies between them is filled all the same.
    const goStraight = (to: number) => {
      for (let i = last + 1; i <= to; i++) context.lineTo(nodes[i * NODE_SIZE + X], nodes[i * NODE_SIZE + Y]);
    };
    // Rows must ascend: with 8 nodes and the row 3 to 5, lines run to node 3, bends to 5, lines to
    // 7.
    for (const [from, to] of rows) {
      goStraight(from);
      for (let i = from; i < to; i++) this.bend(context, count, i);
      last = to;
    }
    goStraight(count - 1);
    context.closePath();
    context.fillStyle = context.strokeStyle = this.style;
    context.fill();

    this.edge.fillRows(context, nodes, count, rows, 1);
    context.beginPath();
    context.moveTo(nodes[X], nodes[Y]);
    context.lineTo(nodes[(count - 1) * NODE_SIZE + X], nodes[(count - 1) * NODE_SIZE + Y]);
    context.lineWidth = 2 * nodes[R];
    context.lineCap = 'round';
    context.stroke();
  }

  private bend(context: CanvasRenderingContext2D, count: number, i: number) {
    const { leaving: start, arriving: end } = this;
    const { nodes } = this.trail;
    const at = i * NODE_SIZE;
    const next = at + NODE_SIZE;
    head(nodes, count, i, start, true);
    head(nodes, count, i + 1, end);
    // Arms are a third of the distance: nodes 9 apart give arms of 3, and a firmness of 0 puts
    // them on the node, which keeps corners sharp.
    const third = Math.hypot(nodes[next + X] - nodes[at + X], nodes[next + Y] - nodes[at + Y]) / 3;
    context.bezierCurveTo(
      nodes[at + X] + start.x * start.firm * third,
      nodes[at + Y] + start.y * start.firm * third,
      nodes[next + X] - end.x * end.firm * third,
      nodes[next + Y] - end.y * end.firm * third,
      nodes[next + X],
      nodes[next + Y],
    );
  }
}
