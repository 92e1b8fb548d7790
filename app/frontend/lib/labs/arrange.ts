/** Lines pieces up, by the boxes that they cover as they are turned. */
import type { VynEngine } from '#/native-package';
import { labEditBegin, labEditCommit } from './edits';
import { type LabItemInfo, readLabInfo } from './itemInfo';
import { publishHandles } from './selected';

export type LabAxis = 'x' | 'y';
export type LabEdge = 'left' | 'right' | 'top' | 'bottom';

/** A piece's extent along one axis. */
interface Span {
  info: LabItemInfo;
  start: number;
  end: number;
  middle: number;
}

/**
 * `x` and `y` are the middle of the piece, so the box reaches half its turned size to each side. A
 * piece of 100 by 20, turned by a quarter, covers 20 along x: (0 · 100 + 1 · 20) / 2 = 10 each
 * way.
 */
function spanOf(info: LabItemInfo, axis: LabAxis): Span {
  const [cos, sin] = [Math.abs(Math.cos(info.rotation)), Math.abs(Math.sin(info.rotation))];
  const half = (axis === 'x' ? cos * info.w + sin * info.h : sin * info.w + cos * info.h) / 2;
  return { info, start: info[axis] - half, end: info[axis] + half, middle: info[axis] };
}

const LEAST_MOVE = 1e-3;

/** Moves what is there along one axis. Fewer than `least` are left alone. */
function arrange(
  engine: VynEngine,
  ids: readonly number[],
  axis: LabAxis,
  least: number,
  moves: (spans: Span[]) => readonly (readonly [Span, number])[],
) {
  // Ids without lab info drop out before the count, so `least` refers to pieces that can really be
  // moved.
  const spans = ids.flatMap((id) => {
    const info = readLabInfo(engine, id);
    return info ? [spanOf(info, axis)] : [];
  });
  if (spans.length < least) return;
  for (const [{ info }, way] of moves(spans)) {
    // Pieces already in place are skipped before an edit is begun for them.
    if (Math.abs(way) < LEAST_MOVE) continue;
    const [dx, dy] = axis === 'x' ? [way, 0] : [0, way];
    labEditBegin(engine, info.id);
    // The position is the corner of the unturned box, hence the step back from the middle by half
    // the width and height.
    engine.setItemPosition(info.id, info.x - info.w / 2 + dx, info.y - info.h / 2 + dy);
    labEditCommit(engine, info.id);
  }
  publishHandles(engine);
}

export function labAlign(engine: VynEngine, ids: readonly number[], edge: LabEdge) {
  const axis = edge === 'left' || edge === 'right' ? 'x' : 'y';
  const isStart = edge === 'left' || edge === 'top';
  arrange(engine, ids, axis, 2, (spans) => {
    // The outermost edge is the target, so the piece that has it stays. Left edges at 10 and 30
    // give moves of 0 and −20.
    const target = isStart ? Math.min(...spans.map(({ start }) => start)) : Math.max(...spans.map(({ end }) => end));
    return spans.map((span) => [span, target - (isStart ? span.start : span.end)]);
  });
}

export function labAlignCenters(engine: VynEngine, ids: readonly number[], axis: LabAxis) {
  arrange(engine, ids, axis, 2, (spans) => {
    // The average of the middles: 0, 10 and 50 meet at 20.
    const target = spans.reduce((sum, { middle }) => sum + middle, 0) / spans.length;
    return spans.map((span) => [span, target - span.middle]);
  });
}

/**
 * Sorts a copy, because `sort` would reorder the caller's list.
 */
const inOrder = (spans: readonly Span[]) => [...spans].sort((a, b) => a.middle - b.middle);

export function labDistributeCenters(engine: VynEngine, ids: readonly number[], axis: LabAxis) {
  arrange(engine, ids, axis, 3, (spans) => {
    const sorted = inOrder(spans);
    const first = sorted[0].middle;
    // First and last stay where they are. Middles at 0, 10 and 100 give a pace of 50, so the
    // second moves by 40.
    const pace = (sorted.at(-1)!.middle - first) / (sorted.length - 1);
    return sorted.map((span, at) => [span, first + at * pace - span.middle]);
  });
}

export function labDistributeGaps(engine: VynEngine, ids: readonly number[], axis: LabAxis) {
  arrange(engine, ids, axis, 3, (spans) => {
    const sorted = inOrder(spans);
    // `slice(1)` shifts the index by one, so `sorted[at]` is the piece before. Overlaps count as
    // negative gaps.
    const gaps = sorted.slice(1).reduce((sum, { start }, at) => sum + start - sorted[at].end, 0);
    let cursor = sorted[0].start;
    return sorted.map((span) => {
      const way = cursor - span.start;
      // Steps over the piece and one equal gap. Pieces at 0–10, 15–25 and 50–60 have gaps of 5 +
      // 25 = 30, so 15 each: the starts become 0, 25 and 50.
      cursor += span.end - span.start + gaps / (sorted.length - 1);
      return [span, way] as const;
    });
  });
}
