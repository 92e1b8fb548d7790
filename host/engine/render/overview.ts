/**
 * A small, plain picture of the whole drawing. It is there within a moment after opening and stands in wherever sharp
 * pictures are still missing: while zooming out, while panning fast.
 */
import { leavesOf } from '../document/order.ts';
import type { Change, Content, Leaf } from '../model.ts';
import { applyFrame, boxToPixels, createPicture, type Frame, finishDrawing, pixelsToBox } from './frame.ts';
import { type PaintLeaf, sketchStroke } from './paintItem.ts';

const LONGEST_SIDE = 1600;
/** Free space around the content, so that a few strokes at the edge need no new picture. */
const MARGIN = 0.25;
const PER_SLICE = 200;
/** So many items are sketched within a moment. */
const AT_ONCE = 3000;
/** Changes elsewhere than on top wait for a quiet moment. */
const QUIET = 1500;

export function createOverview(content: Content, paintLeaf: PaintLeaf) {
  let picture: CanvasRenderingContext2D | null = null;
  let frame: Frame | null = null;
  let job: { leaves: Leaf[]; next: number; picture: CanvasRenderingContext2D; frame: Frame } | null = null;
  let outdated = true;
  /** Finished, and shown nowhere yet. */
  let fresh = false;
  let changedAt = Number.NEGATIVE_INFINITY;

  function paint(context: CanvasRenderingContext2D, at: Frame, leaf: Leaf) {
    if (!leaf.layer.visible) return;
    if (leaf.kind === 'stroke') sketchStroke(context, leaf, at.scale, 4 + 30 * at.scale);
    else paintLeaf(context, leaf, at.scale);
  }

  function begin() {
    const leaves = content.layers.flatMap((layer) => layer.children.flatMap((node) => leavesOf(node)));
    const box = { minX: Infinity, minY: Infinity, maxX: -Infinity, maxY: -Infinity };
    for (const { bounds } of leaves) {
      box.minX = Math.min(box.minX, bounds.minX);
      box.minY = Math.min(box.minY, bounds.minY);
      box.maxX = Math.max(box.maxX, bounds.maxX);
      box.maxY = Math.max(box.maxY, bounds.maxY);
    }
    if (leaves.length === 0) {
      picture = null;
      return;
    }
    const width = (box.maxX - box.minX) * (1 + 2 * MARGIN) || 1;
    const height = (box.maxY - box.minY) * (1 + 2 * MARGIN) || 1;
    const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
    const at = {
      x: -(box.minX - (box.maxX - box.minX) * MARGIN) * scale,
      y: -(box.minY - (box.maxY - box.minY) * MARGIN) * scale,
      scale,
      rotation: 0,
    };
    job = { leaves, next: 0, picture: start(Math.ceil(width * scale), Math.ceil(height * scale), at), frame: at };
  }

  function start(width: number, height: number, at: Frame) {
    const next = createPicture(width, height);
    next.lineCap = 'round';
    next.lineJoin = 'round';
    applyFrame(next, at);
    return next;
  }

  return {
    /** A drawing that was just opened: nothing stands in for its sharp pictures yet. */
    get isMissing() {
      return picture === null && (outdated || job !== null);
    },
    /** What a picture of that size and place shows, or null when that is too much for a moment. */
    sketch(width: number, height: number, at: Frame) {
      const leaves = content.search(pixelsToBox(at, { x: 0, y: 0, width, height }), true);
      if (leaves.length > AT_ONCE) return null;
      const made = start(width, height, at);
      for (const leaf of leaves) paint(made, at, leaf);
      return made;
    },
    /** True = nothing is left to do that can't wait. */
    work(until: number): boolean {
      if (!job) {
        if (!outdated || (picture && performance.now() - changedAt < QUIET)) return true;
        outdated = false;
        begin();
      }
      while (job) {
        const end = Math.min(job.next + PER_SLICE, job.leaves.length);
        let leaf: Leaf;
        do {
          leaf = job.leaves[job.next++];
          paint(job.picture, job.frame, leaf);
          // A single text may take as long as hundreds of strokes.
        } while (job.next < end && (leaf.kind === 'stroke' || performance.now() < until));
        finishDrawing(job.picture);
        if (job.next >= job.leaves.length) {
          ({ picture, frame } = job);
          job = null;
          fresh = true;
        } else if (performance.now() > until) return false;
      }
      return true;
    },
    /** Once true for each new picture. */
    isNew() {
      const was = fresh;
      fresh = false;
      return was;
    },
    contentChanged(change: Change) {
      if (change.type === 'reset') {
        job = null;
        picture = null;
        outdated = true;
        changedAt = Number.NEGATIVE_INFINITY;
      } else if (change.type === 'appended' && picture && frame && !job) {
        for (const leaf of leavesOf(change.node)) {
          const place = boxToPixels(frame, leaf.bounds);
          const { width, height } = picture.canvas;
          if (place.minX < 0 || place.minY < 0 || place.maxX > width || place.maxY > height) outdated = true;
          paint(picture, frame, leaf);
        }
        if (outdated) changedAt = performance.now();
      } else {
        outdated = true;
        changedAt = performance.now();
      }
    },
    draw(target: CanvasRenderingContext2D, at: Frame) {
      if (!picture || !frame) return;
      target.save();
      applyFrame(target, at);
      target.scale(1 / frame.scale, 1 / frame.scale);
      target.drawImage(picture.canvas, -frame.x, -frame.y);
      target.restore();
    },
  };
}

export type Overview = ReturnType<typeof createOverview>;
