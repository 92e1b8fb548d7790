/** Strokes: drawn by the pen, cut, nudged, and growing under the pens of peers. */
import { LONGEST_LIST } from '#/native-package/bearable';
import type { Item, Wire } from '#/native-package/engineTypes';
import { valueSlots } from '../../slots.ts';
import { type Context, isUndoable, mayChange } from '../context.ts';
import { pointsBox } from '../document/geometry.ts';
import { isRecord, text } from '../document/members.ts';
import { newStroke } from '../document/nodes.ts';
import { siblingIndex } from '../document/order.ts';
import { joinPoints, listPoints, roundPoints } from '../document/points.ts';
import { type Ink, POINT_SIZE, type StrokeNode } from '../model.ts';
import { addOnTop, removeEmptied } from './presence.ts';
import { reportTouched } from './reports.ts';

/** Where no pen is. */
const NOWHERE = -100_000;
/** Of a stroke's points, in numbers. */
const LONGEST = LONGEST_LIST * POINT_SIZE;

/**
 * `Object.is` takes NaN as equal to NaN, which `===` does not. Points can hold NaN, and with `===`
 * an untouched stroke would look changed.
 */
const samePoints = (a: Float64Array, b: Float64Array) =>
  a.length === b.length && a.every((value, index) => Object.is(value, b[index]));

export type Strokes = ReturnType<typeof createStrokes>;

/**
 * Holds three things between calls: whether the current stroke slices, which brushes were known
 * last, and the points from before a running nudge. The local pen's strokes, slices and nudges can
 * be undone; what peers send changes the drawing directly.
 */
export function createStrokes(context: Context) {
  const { drawing, maker, history, events, selection, shelf } = context;
  let slicing = false;
  let listed = new Set(shelf.brushes.map(({ id }) => id));
  /** The points from before a nudge, of every stroke that it has changed so far. */
  const nudged = new Map<Item, Float64Array>();

  const strokeOf = (id: Item): StrokeNode | null => {
    const node = drawing.get(id);
    return node?.kind === 'stroke' ? node : null;
  };

  // The box is computed anew with the points, as the two have to fit each other. False means that
  // there is no such stroke any more, which undo and redo pass on to the history.
  function setPoints(id: Item, points: Float64Array, live = false) {
    const stroke = strokeOf(id);
    if (stroke) drawing.reshape(stroke, { points, box: pointsBox(points) }, live);
    return stroke !== null;
  }

  // Lifting the pen also moves its last known position far away, so that nothing reading those
  // slots finds the pen where it was.
  function penIsDown(down: boolean) {
    valueSlots.set('__strokeActive', down ? 1 : 0);
    if (down) return;
    valueSlots.set('__strokeX', NOWHERE);
    valueSlots.set('__strokeY', NOWHERE);
  }

  /** Old strokes and what is left of them change places. */
  function exchange(gone: StrokeNode[], come: StrokeNode[]) {
    // Some of the old strokes may have gone in the meantime. They are neither removed nor told
    // again, and the false returned at the end lets the history know that the step was carried out
    // in part.
    const removed = gone.filter(drawing.has);
    drawing.batch(() => {
      // Each stroke carries its own layer, parent and order, so the same line puts new pieces into
      // their slots and, on undo, the old strokes back where they lay.
      for (const stroke of come) drawing.insert(stroke, drawing.placeOf(stroke));
      for (const stroke of removed) drawing.remove(stroke);
    });
    const ids = (strokes: StrokeNode[]) => strokes.map(({ id }) => id);
    events.emit('itemsReplaced', { removed: ids(removed), added: ids(come) });
    for (const itemId of ids(removed)) events.emit('itemRemoved', { itemId });
    for (const itemId of ids(come)) events.emit('itemAdded', { itemId, type: 'strokeCopy' });
    // The groups around the pieces have changed too; the set names each of them once, however many
    // pieces it holds.
    const groups = come.flatMap((stroke) => stroke.parent ?? []);
    reportTouched(context, [...new Set([...come, ...groups])]);
    selection.dropMissing();
    return removed.length === gone.length;
  }

  return {
    began(slice: boolean) {
      slicing = slice;
      penIsDown(true);
      events.emit('strokeStateChanged', { isDrawing: true, slice });
    },

    ended(ink: Ink | null) {
      penIsDown(false);
      events.emit('strokeStateChanged', { isDrawing: false, slice: slicing });
      // The pen is up and told of by now, so a stroke that was called off or has no points ends
      // properly and just leaves no item.
      if (!ink || ink.points.length === 0) return;
      addOnTop(context, maker.stroke(ink.brushId, ink.state, roundPoints(ink.points)), true);
    },

    /** Each listed stroke gives way to its pieces, right where it lay. */
    replace(pieces: ReadonlyMap<Item, Float64Array[]>) {
      const gone: StrokeNode[] = [];
      const come: StrokeNode[] = [];
      for (const [id, parts] of pieces) {
        const stroke = strokeOf(id);
        // One stroke that is gone or may not be changed doesn't stop the slice for the others.
        if (!stroke || !mayChange(context, stroke)) continue;
        gone.push(stroke);
        const { brushId, state, isEraser, owner, visible, locked, opacity } = stroke;
        const look = { brushId, state, isEraser, owner, visible, locked, opacity };
        const kept = parts.filter((points) => points.length > 0);
        const above = drawing.placeAt(stroke.layer, stroke.parent, siblingIndex(stroke) + 1);
        // Spreads the pieces over the room between the stroke and the place right above it. With
        // orders 4 and 6 and two pieces the gap is 1, so they get 5 and 6. Without any piece the
        // division gives no usable number, but then the loop below doesn't run either.
        const gap = (above.order - stroke.order) / kept.length;
        kept.forEach((points, index) => {
          const piece = newStroke({ ...look, points: roundPoints(points) });
          // Gives the piece its layer and parent now, because `exchange` reads the place from the
          // piece itself.
          come.push(Object.assign(piece, above, { order: stroke.order + gap * (index + 1) }));
        });
      }
      if (gone.length === 0) return;
      exchange(gone, come);
      const items = [...gone, ...come].map(({ id }) => id);
      if (isUndoable(context)) {
        // Undo is the same exchange with the two sides swapped. It keeps the node objects
        // themselves, so their ids survive undo and redo.
        history.record({ items, undo: () => exchange(come, gone), redo: () => exchange(gone, come) });
      }
      removeEmptied(context);
    },

    /** New points from `start` on, while a nudge goes on. */
    nudge(id: Item, start: number, points: Float64Array) {
      const stroke = strokeOf(id);
      if (!stroke) return;
      if (nudged.size === 0) penIsDown(true);
      // Kept at the first change alone, so that undo goes back to before the whole nudge and not
      // to its last move. The `slice` below makes a copy, which leaves these points as they were.
      if (!nudged.has(id)) nudged.set(id, stroke.points);
      const next = stroke.points.slice(0, start * POINT_SIZE);
      setPoints(id, joinPoints(next, roundPoints(points)), true);
      // Read back after the change, so listeners get the rounded points that the stroke now has,
      // from `start` on.
      const live = { itemId: id, start, all: start === 0, points: listPoints(stroke.points, start) };
      events.emit('strokeGeometryLive', live);
    },

    nudgeEnded() {
      penIsDown(false);
      // A stroke may vanish while it is being nudged. Leaving it out here is what lets the lines
      // below count on finding each one.
      const before = new Map([...nudged].filter(([id]) => strokeOf(id)));
      nudged.clear();
      if (before.size === 0) return;
      drawing.listChanged();
      const after = new Map([...before.keys()].map((id) => [id, strokeOf(id)!.points]));
      const items = [...before.keys()];
      const tell = (ids: Item[]) => {
        events.emit('itemsGeometryChanged', { items: ids });
        reportTouched(
          context,
          ids.flatMap((id) => strokeOf(id) ?? []),
        );
      };
      const put = (shapes: Map<Item, Float64Array>) => () => {
        // Strokes that still exist get their points even if others are gone; the comparison of the
        // two counts then tells the history whether all of them did.
        const left = items.filter((id) => setPoints(id, shapes.get(id)!));
        tell(left);
        return left.length === items.length;
      };
      // A cancelled nudge has put everything back.
      const moved = items.some((id) => !samePoints(before.get(id)!, after.get(id)!));
      if (moved) history.record({ items, undo: put(before), redo: put(after) });
      // Told after a cancelled nudge as well, since listeners have seen its live points and need
      // the final ones.
      tell(items);
    },

    // ------------------------------------------------------------- peers

    apply(brushId: string, state: unknown, points: Float64Array, wire: Wire = ''): Item {
      const stroke = maker.stroke(brushId, state, points);
      // Set before the stroke joins the drawing; `grow` later finds the stroke by this wire id.
      stroke.wire = wire;
      addOnTop(context, stroke);
      return stroke.id;
    },

    grow(wire: Wire, points: Float64Array) {
      const stroke = drawing.byWire(wire);
      if (stroke?.kind !== 'stroke' || points.length === 0) return;
      // An addition that would pass the limit is dropped whole, and the stroke stays as it is.
      // Growth raises no item event here; `finish` reports the stroke.
      if (stroke.points.length + points.length <= LONGEST) drawing.extend(stroke, points);
    },

    reshape(id: Item, start: number, points: Float64Array) {
      const stroke = strokeOf(id);
      // A negative start counts as 0. Otherwise `slice` would count from the end, and -1 would
      // keep all points but the last.
      const path = stroke && joinPoints(stroke.points.slice(0, Math.max(0, start) * POINT_SIZE), points);
      if (!path || path.length > LONGEST) return;
      setPoints(id, path);
      reportTouched(context, [stroke]);
    },

    /** The final look and points of a stroke. */
    finish(id: Item, state: unknown, points: Float64Array | null) {
      const stroke = strokeOf(id);
      if (!stroke) return;
      // An empty state, or one that is no record, leaves the look alone; the points can still
      // change. A state without a brush id keeps the stroke's own brush.
      const named = isRecord(state) && Object.keys(state).length > 0;
      const look = named ? maker.look(text(state.brushId) || stroke.brushId, state) : {};
      const shape = points ? { points, box: pointsBox(points) } : {};
      drawing.reshape(stroke, { ...look, ...shape });
      reportTouched(context, [stroke]);
    },

    /** A pack has come: strokes that waited for its brushes take their look. */
    brushesChanged() {
      const before = listed;
      listed = new Set(shelf.brushes.map(({ id }) => id));
      drawing.batch(() => {
        for (const node of drawing.nodes()) {
          // Concerns just the strokes whose brush was missing before and is listed now; those with
          // a brush known all along are not touched.
          const isNew = node.kind === 'stroke' && listed.has(node.brushId) && !before.has(node.brushId);
          if (isNew) drawing.refresh(node, { isEraser: maker.isEraser(node.brushId) });
        }
      });
    },
  };
}
