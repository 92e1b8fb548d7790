/** Selecting with a rectangle or lasso, and moving, resizing and turning what is selected. */
import { RESIZE_MODE } from '#/native-package/engineCodes';
import type { Item } from '#/native-package/engineTypes';
import { IDENTITY, type Vec } from '../document/geometry.ts';
import {
  type Box,
  type Core,
  type Leaf,
  type Node,
  POINT_SIZE,
  type Transform,
  type TransformSession,
} from '../model.ts';
import {
  frameOf,
  frameToCanvas,
  frameToSurface,
  handlesOf,
  type SelectionFrame,
  TURN_HANDLE,
} from '../render/selectionFrame.ts';
import type { Tools } from './gestures.ts';
import { hitItem, outermost } from './hit.ts';
import { snapTurn } from './navigate.ts';
import { distance, type Gesture, type Sample } from './pointer.ts';

/** CSS pixels. */
const HANDLE_REACH = 18;
/** A flat frame can be held so far beside its middle. */
const HOLD = 12;
const FIRST_MOVE = 4;
const SMALLEST_SCALE = 0.02;

function isInside(polygon: readonly Vec[], x: number, y: number): boolean {
  let inside = false;
  for (let i = 0, j = polygon.length - 1; i < polygon.length; j = i++) {
    const a = polygon[i];
    const b = polygon[j];
    if (a.y > y !== b.y > y && x < ((b.x - a.x) * (y - a.y)) / (b.y - a.y) + a.x) inside = !inside;
  }
  return inside;
}

/** An item is meant when more than half of it is enclosed. */
function isEnclosed(leaf: Leaf, polygon: readonly Vec[]): boolean {
  if (leaf.kind !== 'stroke') return isInside(polygon, leaf.x + leaf.width / 2, leaf.y + leaf.height / 2);
  if (leaf.isEraser) return false;
  const { points } = leaf;
  let inside = 0;
  for (let i = 0; i < points.length; i += POINT_SIZE) if (isInside(polygon, points[i], points[i + 1])) inside++;
  return inside * POINT_SIZE * 2 > points.length;
}

function around(polygon: readonly Vec[]): Box {
  const xs = polygon.map((point) => point.x);
  const ys = polygon.map((point) => point.y);
  const most = (list: number[]) => list.reduce((a, b) => Math.max(a, b), Number.NEGATIVE_INFINITY);
  const least = (list: number[]) => list.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
  return { minX: least(xs), minY: least(ys), maxX: most(xs), maxY: most(ys) };
}

const within = (scale: number, side: number, [least, most]: readonly [number, number]) =>
  Math.min(Math.max(scale, least / side), Math.max(most / side, SMALLEST_SCALE));

/** What the item's own rules leave of a new size. */
function capped({ caps, width, height }: SelectionFrame, sx: number, sy: number, across: number, down: number) {
  if (!caps || !(width > 0) || !(height > 0)) return [sx, sy];
  if (caps.mode === RESIZE_MODE.BothAlike) {
    const both = within(within(across ? sx : sy, width, caps.width), height, caps.height);
    return [both, both];
  }
  return [
    caps.mode === RESIZE_MODE.HeightOnly || !across ? 1 : within(sx, width, caps.width),
    caps.mode === RESIZE_MODE.WidthOnly || !down ? 1 : within(sy, height, caps.height),
  ];
}

/** Sides stretch one axis, corners both alike; the opposite side or corner stays in place. */
export function resize(frame: SelectionFrame, across: number, down: number, to: Vec): Transform {
  const { center, width, height, rotation, caps } = frame;
  const cos = Math.cos(rotation);
  const sin = Math.sin(rotation);
  const dx = to.x - center.x;
  const dy = to.y - center.y;
  // From the fixed side to the finger, along the frame's own axes.
  const wide = across * (dx * cos + dy * sin) + width / 2;
  const high = down * (dy * cos - dx * sin) + height / 2;
  let sx = across && width > 0 ? Math.max(SMALLEST_SCALE, wide / width) : 1;
  let sy = down && height > 0 ? Math.max(SMALLEST_SCALE, high / height) : 1;
  if (across && down && (!caps || caps.mode === RESIZE_MODE.BothAlike)) {
    const both = (wide * width + high * height) / (width * width + height * height || 1);
    sx = sy = Math.max(SMALLEST_SCALE, both);
  }
  [sx, sy] = capped(frame, sx, sy, across, down);
  const shiftX = (across * width * (sx - 1)) / 2;
  const shiftY = (down * height * (sy - 1)) / 2;
  return {
    cx: center.x,
    cy: center.y,
    tx: shiftX * cos - shiftY * sin,
    ty: shiftX * sin + shiftY * cos,
    sx,
    sy,
    rotation: 0,
  };
}

type Follow = (to: Vec) => Transform;

/** What is selected may be locked, or somebody else's. */
function movable(core: Core): Item[] {
  return core.selection.filter((id) => {
    const node = core.content.get(id);
    return node !== undefined && core.reachable(node);
  });
}

/** A transform of the selection that begins once the finger really moves. */
function beginTransform(core: Core, first: Sample, follow: Follow, tap?: () => void): Gesture {
  const ids = movable(core);
  let session: TransformSession | null = null;
  return {
    carries: true,
    get firm() {
      return session !== null;
    },
    move(samples) {
      const last = samples[samples.length - 1];
      if (ids.length === 0 || (!session && distance(first, last) < FIRST_MOVE * core.view.dpr)) return;
      session ??= core.beginTransform(ids);
      session.update(follow(core.view.toCanvas(last.x, last.y)));
    },
    end() {
      if (!session) return tap?.();
      session.commit();
      core.dragEnded();
    },
    cancel: () => session?.cancel(),
  };
}

/** The handle at a surface point: the one that turns, or the direction of one that resizes. */
function handleAt(core: Core, at: Vec, frame: SelectionFrame): 'turn' | readonly [number, number] | null {
  const reach = HANDLE_REACH * core.view.dpr;
  if (distance(at, frameToSurface(core, frame, 0, -1, TURN_HANDLE)) < reach) return 'turn';
  const isWithin = isOnSelection(core, at);
  const middle = core.view.toSurface(frame.center.x, frame.center.y);
  let least = reach;
  let nearest: readonly [number, number] | null = null;
  for (const handle of handlesOf(core, frame)) {
    const place = frameToSurface(core, frame, handle[0], handle[1]);
    const away = distance(at, place);
    // Within a small or flat frame the handles leave a place to take hold of the items themselves.
    if (away < least && !(isWithin && away > distance(place, middle) / 2)) [nearest, least] = [handle, away];
  }
  return nearest;
}

function onHandle(core: Core, first: Sample): Gesture | null {
  const frame = core.tools.selectionOverlayHidden ? null : frameOf(core, core.selection);
  const handle = frame && handleAt(core, first, frame);
  if (!handle) return null;
  const start = core.view.toCanvas(first.x, first.y);
  if (handle === 'turn') {
    const { center } = frame;
    const from = Math.atan2(start.y - center.y, start.x - center.x);
    return beginTransform(core, first, (to) => {
      const turn = Math.atan2(to.y - center.y, to.x - center.x) - from;
      const rotation = core.tools.rotationSnap ? snapTurn(frame.rotation + turn) - frame.rotation : turn;
      return { ...IDENTITY, cx: center.x, cy: center.y, rotation };
    });
  }
  const [across, down] = handle;
  // The finger rarely lies right on the corner: it keeps its distance, and nothing jumps.
  const corner = frameToCanvas(frame, across, down);
  return beginTransform(core, first, ({ x, y }) =>
    resize(frame, across, down, { x: x + corner.x - start.x, y: y + corner.y - start.y }),
  );
}

/** By eighths of a turn. */
const RESIZE_CURSORS = ['ew-resize', 'nwse-resize', 'ns-resize', 'nesw-resize'];

/** Tells a mouse what it would take hold of. */
export function selectionCursor(core: Core, at: Vec): string {
  const frame = core.tools.selectionOverlayHidden ? null : frameOf(core, core.selection);
  if (!frame) return 'default';
  const handle = handleAt(core, at, frame);
  if (handle === 'turn') return 'grab';
  if (!handle) return isOnSelection(core, at) ? 'move' : 'default';
  const heading = Math.atan2(handle[1], handle[0]) + frame.rotation + core.view.rotation;
  return RESIZE_CURSORS[((Math.round(heading / (Math.PI / 4)) % 4) + 4) % 4];
}

function isOnSelection(core: Core, at: Vec): boolean {
  const frame = frameOf(core, core.selection);
  if (!frame) return false;
  const middle = core.view.toSurface(frame.center.x, frame.center.y);
  /** How far the point lies from the middle towards a side, and whether that is within. */
  const isBetween = (across: number, down: number) => {
    const side = frameToSurface(core, frame, across, down);
    const half = distance(side, middle);
    const toSide = ((at.x - middle.x) * (side.x - middle.x) + (at.y - middle.y) * (side.y - middle.y)) / half;
    return Math.abs(toSide) <= Math.max(half, HOLD * core.view.dpr);
  };
  return isBetween(1, 0) && isBetween(0, 1);
}

function beginMarquee(core: Core, tools: Tools, first: Sample, tap: () => void): Gesture {
  let outline: Vec[] = [first];
  let moved = false;
  const done = () => tools.overlay.setSketch(null);
  return {
    move(samples) {
      const last = samples[samples.length - 1];
      moved ||= distance(first, last) > FIRST_MOVE * core.view.dpr;
      if (!moved) return;
      if (core.tools.lasso) outline.push(...samples);
      else outline = [first, { x: last.x, y: first.y }, last, { x: first.x, y: last.y }];
      const shown = outline;
      tools.overlay.setSketch((context) => {
        context.beginPath();
        for (const { x, y } of shown) context.lineTo(x, y);
        context.closePath();
        context.fillStyle = 'rgb(59 130 246 / 0.1)';
        context.fill();
        context.strokeStyle = '#3b82f6';
        context.lineWidth = core.view.dpr;
        context.setLineDash([5 * core.view.dpr, 4 * core.view.dpr]);
        context.stroke();
      });
    },
    end() {
      done();
      if (!moved) {
        tap();
        return;
      }
      const polygon = outline.map(({ x, y }) => core.view.toCanvas(x, y));
      const chosen = new Set<Node>();
      if (polygon.length > 2) {
        for (const leaf of core.content.search(around(polygon), true)) {
          if (core.reachable(leaf) && isEnclosed(leaf, polygon)) chosen.add(outermost(leaf));
        }
      }
      core.select([...chosen].map((node) => node.id));
    },
    cancel: done,
  };
}

export function beginSelecting(core: Core, tools: Tools, first: Sample): Gesture {
  const handle = onHandle(core, first);
  if (handle) return handle;
  const hit = hitItem(core, first);
  const isOurs = isOnSelection(core, first);
  // On a full canvas every drag begins on some stroke: only what has a box follows the finger at once.
  const follows = hit !== null && hit.kind !== 'stroke' && !core.tools.lasso;
  if (!isOurs && !follows) return beginMarquee(core, tools, first, () => core.select(hit ? [hit.id] : []));
  if (!isOurs && hit) core.select([hit.id]);
  if (!core.tools.selectionDrag) return { move() {}, end() {}, cancel() {} };
  const start = core.view.toCanvas(first.x, first.y);
  // A tap within a selection means the one item that lies there.
  const tap = () => {
    if (isOurs) core.select(hit ? [hit.id] : []);
  };
  const ids = movable(core);
  const follow = (to: Vec) => {
    const way = { ...IDENTITY, cx: start.x, cy: start.y, tx: to.x - start.x, ty: to.y - start.y };
    return ids.length === 1 ? core.joinDragged(ids[0], way) : way;
  };
  return beginTransform(core, first, follow, tap);
}
