import { NODE_SIZE, R, X, Y } from './trail.ts';

/** The path's direction at a node. */
export interface Heading {
  x: number;
  y: number;
  /** From 1 down to 0 as the path turns back on itself; shortens the curve's arms, so that sharp turns stay sharp. */
  firm: number;
  /** Change of half the width per unit of way. */
  swell: number;
  /** The path breaks here; the direction is that of one side only. */
  corner: boolean;
}

export const heading = (): Heading => ({ x: 1, y: 0, firm: 1, swell: 0, corner: false });

/** Nodes behind i that `head` looks at. */
export const LOOK_AHEAD = 2;

/** The cosine of the path's turn at a node; the ends don't turn. */
function straightness(nodes: Float64Array, count: number, i: number): number {
  if (i <= 0 || i >= count - 1) return 1;
  const at = i * NODE_SIZE;
  const ax = nodes[at + X] - nodes[at - NODE_SIZE + X];
  const ay = nodes[at + Y] - nodes[at - NODE_SIZE + Y];
  const bx = nodes[at + NODE_SIZE + X] - nodes[at + X];
  const by = nodes[at + NODE_SIZE + Y] - nodes[at + Y];
  return (ax * bx + ay * by) / (Math.sqrt((ax * ax + ay * ay) * (bx * bx + by * by)) || 1e-9);
}

/**
 * Finds the direction at node i from its neighbours, so that the curve runs smoothly through all nodes. Only where two
 * straight runs meet there is a corner: then it is the direction in which the path arrives, or leaves with `leaving`.
 */
export function head(nodes: Float64Array, count: number, i: number, out: Heading, leaving = false) {
  const at = i * NODE_SIZE;
  out.corner = false;
  if (i === 0 || i === count - 1) {
    headAtEnd(nodes, count, i, out);
    return;
  }
  const ax = nodes[at + X] - nodes[at - NODE_SIZE + X];
  const ay = nodes[at + Y] - nodes[at - NODE_SIZE + Y];
  const bx = nodes[at + NODE_SIZE + X] - nodes[at + X];
  const by = nodes[at + NODE_SIZE + Y] - nodes[at + Y];
  const a = Math.sqrt(ax * ax + ay * ay) || 1e-9;
  const b = Math.sqrt(bx * bx + by * by) || 1e-9;
  const turn = (ax * bx + ay * by) / (a * b);
  if (turn < 0.6 && straightness(nodes, count, i - 1) > 0.9 && straightness(nodes, count, i + 1) > 0.9) {
    out.x = leaving ? bx / b : ax / a;
    out.y = leaving ? by / b : ay / a;
    out.firm = 0;
    out.swell = 0;
    out.corner = true;
    return;
  }
  // As on the parabola through the three nodes: the direction to the nearer neighbour counts for more.
  const wa = b / (a * (a + b));
  const wb = a / (b * (a + b));
  const x = ax * wa + bx * wb;
  const y = ay * wa + by * wb;
  const length = Math.sqrt(x * x + y * y);
  if (length < 1e-6) {
    out.x = ax / a;
    out.y = ay / a;
    out.firm = 0;
  } else {
    out.x = x / length;
    out.y = y / length;
    // Up to 60° from point to point is a tight curve, beyond 105° a corner.
    out.firm = Math.max(0, Math.min(1, (length - 0.6) * 3.8));
  }
  const swell = (nodes[at + R] - nodes[at - NODE_SIZE + R]) * wa + (nodes[at + NODE_SIZE + R] - nodes[at + R]) * wb;
  out.swell = Math.max(-0.7, Math.min(0.7, swell));
}

/** The first and the last piece bend on as their neighbours do. */
function headAtEnd(nodes: Float64Array, count: number, i: number, out: Heading) {
  const from = (i === 0 ? 0 : i - 1) * NODE_SIZE;
  const dx = count > 1 ? nodes[from + NODE_SIZE + X] - nodes[from + X] : 1;
  const dy = count > 1 ? nodes[from + NODE_SIZE + Y] - nodes[from + Y] : 0;
  const length = Math.sqrt(dx * dx + dy * dy) || 1e-9;
  const x = dx / length;
  const y = dy / length;
  let along = 0;
  if (count > 2) {
    head(nodes, count, i === 0 ? 1 : i - 1, out, i !== 0);
    out.corner = false;
    along = x * out.x + y * out.y;
  }
  out.x = along > 0.8 ? 2 * along * x - out.x : x;
  out.y = along > 0.8 ? 2 * along * y - out.y : y;
  out.firm = 1;
  out.swell = 0;
}

/** A coordinate on the curve between two nodes, whose arms are given as they leave them. */
export function curveAt(from: number, armFrom: number, armTo: number, to: number, t: number): number {
  const s = 1 - t;
  return s * s * s * from + 3 * s * s * t * (from + armFrom) + 3 * s * t * t * (to - armTo) + t * t * t * to;
}
