/** The slice brush: a blade that takes away what it passes over. */
import type { Item } from '#/native-package/engineTypes';
import { grow, join, meet, NO_BOX, type Vec } from '../document/geometry.ts';
import type { Box, Core, StrokeNode } from '../model.ts';
import { createPace, START_RATE } from '../render/pace.ts';
import { strength } from '../render/paintItem.ts';
import { cutStroke, partsOf } from './cut.ts';
import type { Tools } from './gestures.ts';
import type { Gesture, Sample } from './pointer.ts';

function isInReach(core: Core, stroke: StrokeNode): boolean {
  const { erasers, activeLayerOnly, locked } = core.tools.slice;
  if (stroke.isEraser && !erasers) return false;
  if (activeLayerOnly && stroke.layer !== core.content.activeLayer) return false;
  // With `locked` on, strokes that are not reachable are cut too, provided their layer is visible
  // and they have some strength.
  return core.reachable(stroke) || (locked && stroke.layer.visible && strength(stroke) > 0);
}

export function beginSlice(core: Core, tools: Tools, first: Sample): Gesture {
  const { view } = core;
  const radius = core.tools.brush.state.width / 2;
  // Kept in canvas units, so the path holds its place on the drawing if the view changes; `show`
  // converts it back at each drawing.
  const path: Vec[] = [view.toCanvas(first.x, first.y)];
  const pace = createPace(() => core.tools.rates.slice, START_RATE.preview);
  core.strokeBegan(true);

  function show() {
    tools.overlay.setSketch((context) => {
      context.beginPath();
      for (const point of path) {
        const { x, y } = view.toSurface(point.x, point.y);
        context.lineTo(x, y);
      }
      context.lineCap = context.lineJoin = 'round';
      context.strokeStyle = 'rgb(239 68 68 / 0.45)';
      // A thin blade seen from afar is still drawn one CSS pixel wide.
      context.lineWidth = Math.max(1, 2 * radius * view.zoom) * view.dpr;
      context.stroke();
    });
  }

  // Runs once, at the end. Each stroke is handled a single time, even if several parts of the path
  // find it, and the content changes only after all searches are done.
  function cut() {
    const parts = partsOf(path, radius);
    const pieces = new Map<Item, Float64Array[]>();
    const seen = new Set<StrokeNode>();
    for (const part of parts) {
      for (const leaf of core.content.search(part)) {
        if (leaf.kind !== 'stroke' || seen.has(leaf) || !isInReach(core, leaf)) continue;
        seen.add(leaf);
        // All parts that meet the stroke, not just the one that found it, because `seen` keeps it
        // from coming up again.
        const near = parts.filter((each) => meet(each, leaf.bounds));
        // The ends of what is left are round: without their room they would close the gap.
        const half = tools.thickness(leaf, near.reduce<Box>(join, NO_BOX));
        // With a blade radius of 5 and a `half` of 2 the cut reaches 7 from the path, so a round
        // end of 2 stops at 5, the blade's edge.
        const wider = near.map((each) => ({ ...each, ...grow(each, half) }));
        const left = cutStroke(leaf.points, wider, radius + half);
        // An empty list counts as a result too and is passed on; only a missing one leaves the
        // stroke out.
        if (left) pieces.set(leaf.id, left);
      }
    }
    if (pieces.size > 0) core.replaceStrokes(pieces);
  }

  show();
  return {
    leavesMarks: true,
    get firm() {
      // True from the thirteenth point on, the first one included.
      return path.length > 12;
    },
    move(samples) {
      for (const sample of samples) path.push(view.toCanvas(sample.x, sample.y));
      // Only the drawing is skipped here; the samples are already in the path, so the cut misses
      // none.
      if (pace.wait() > 0) return;
      pace.took();
      show();
    },
    end() {
      tools.overlay.setSketch(null);
      core.strokeEnded(null);
      cut();
    },
    // Nothing has to be restored, as strokes are not cut before `end`.
    cancel() {
      tools.overlay.setSketch(null);
      core.strokeEnded(null);
    },
  };
}
