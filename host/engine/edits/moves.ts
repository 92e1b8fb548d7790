/** Moving, turning, resizing and flipping items: by calls, by hands and by peers. */
import type { Cu, Item, Rad } from '#/native-package/engineTypes';
import { type Context, isUndoable, mayChange } from '../context.ts';
import { center, compose, IDENTITY, isEmpty, isUsable, opposite, tidy } from '../document/geometry.ts';
import { boxOf, coveredBox, ownBox, rotationOf } from '../document/nodes.ts';
import { topmost, withMembers } from '../document/order.ts';
import { wireText } from '../document/record.ts';
import type { Change } from '../history/history.ts';
import type { LiveLooks } from '../labs/liveLooks.ts';
import type { Node, Transform, TransformSession } from '../model.ts';
import { flipNodes, transformNodes } from './bodies.ts';
import { present, reportMoved, reportTouched } from './reports.ts';

/**
 * The pivot is left out: without a turn or a scale it has no effect.
 */
const isIdentity = (t: Transform) => t.tx === 0 && t.ty === 0 && t.sx === 1 && t.sy === 1 && t.rotation === 0;

const described = (nodes: readonly Node[], t: Transform) => ({
  items: nodes.map(({ wire }) => wire),
  pivotX: tidy(t.cx),
  pivotY: tidy(t.cy),
  tx: tidy(t.tx),
  ty: tidy(t.ty),
  sx: t.sx,
  sy: t.sy,
  rot: t.rotation,
});

interface Move extends Change {
  transform: Transform;
}

/**
 * Holds ids instead of nodes, so each run works on those items that are present then. It answers
 * false if some are missing, though the rest have been transformed.
 */
function moveChange(context: Context, items: readonly Item[], transform: Transform): Move {
  const run = (t: Transform) => {
    const nodes = present(context, items);
    transformNodes(context, nodes, t);
    // Peers and apparatus follow the one event, not the single places.
    const payload = { ...described(nodes, t), itemIds: nodes.map(({ id }) => id), bake: true as const };
    if (nodes.length) context.events.emit('selectionTransformCommit', payload);
    reportMoved(context, nodes);
    return nodes.length === items.length;
  };
  return {
    items,
    transform,
    undo: () => run(opposite(transform)),
    redo: () => run(transform),
    // Joins two steps on the same items in the same order, so that one undo takes back both.
    // Otherwise, or if the transforms cannot be composed into one, the answer is null.
    join(next) {
      const same =
        'transform' in next && next.items.length === items.length && next.items.every((id, i) => id === items[i]);
      const joined = same ? compose(transform, (next as Move).transform) : null;
      return joined && moveChange(context, items, joined);
    },
  };
}

/**
 * Given when nothing may be transformed, so callers can use a session without checking; it sends
 * no events.
 */
const NO_SESSION: TransformSession = { update() {}, commit() {}, cancel() {} };

/** What happened to an item since its edit began. */
interface OpenEdit {
  /** How the item read then. */
  before: string;
  moved: boolean;
  touched: boolean;
  /**
   * The angle last set within this edit, used for strokes and groups alone.
   */
  turned: Rad;
}

/**
 * Covers members too, so a change deep inside a group makes its text differ.
 */
const textOf = (node: Node) => withMembers(node).map(wireText).join();

export type Moves = ReturnType<typeof createMoves>;

/**
 * Running transforms live in maps beside the drawing, and nodes change when one is finished. `own`
 * and `peers` are kept apart so that each can end without the other, and `previews` is what both
 * add up to.
 */
export function createMoves(context: Context, looks: LiveLooks) {
  const { drawing, history, events, mode } = context;
  const edits = new Map<Item, OpenEdit>();
  const own = new Map<Item, Transform>();
  const peers = new Map<Item, Transform>();
  // Refilled in place and never replaced, because the returned object hands out this very map.
  const previews = new Map<Item, Transform>();
  const previewListeners = new Set<() => void>();
  /** The group under a running transform. */
  let group: Item | 0 = 0;

  function previewsChanged() {
    previews.clear();
    for (const [id, t] of peers) previews.set(id, t);
    // Set after the peers' transforms, so the user's own wins where both drag one item.
    for (const [id, t] of own) previews.set(id, t);
    for (const listener of previewListeners) listener();
  }

  // A transform that changes nothing leaves no undo step.
  function apply(node: Node, t: Transform) {
    if (!isUsable(t)) return;
    transformNodes(context, [node], t);
    if (isUndoable(context) && !isIdentity(t)) history.record(moveChange(context, [node.id], t));
  }

  /** Inside an item edit the place is told once, at its end. */
  function placed(node: Node) {
    const edit = edits.get(node.id);
    if (edit && !mode.remote) edit.moved = true;
    else reportMoved(context, [node]);
  }

  function begin(ids: readonly Item[]): TransformSession {
    // An item whose group is chosen as well is left to the group, else it would be transformed
    // twice.
    const nodes = topmost(present(context, ids)).filter((node) => mayChange(context, node));
    const itemIds = nodes.map(({ id }) => id);
    if (nodes.length === 0) return NO_SESSION;
    group = nodes.length === 1 && nodes[0].kind === 'group' ? nodes[0].id : 0;
    const gid = group || undefined;
    let transform: Transform = IDENTITY;
    let running = true;
    events.emit('selectionTransformBegan', { gid });

    // Removes the preview before commit alters the nodes, so that no item shows the transform on
    // top of its new place. With `running` off, later calls on the session do nothing.
    const end = () => {
      running = false;
      for (const id of itemIds) own.delete(id);
      previewsChanged();
    };
    return {
      update(next) {
        if (!running || !isUsable(next)) return;
        // Counts from the beginning and replaces the last one: updates with tx 5 and then 9 move
        // by 9, not 14.
        transform = next;
        for (const id of itemIds) own.set(id, next);
        previewsChanged();
        events.emit('selectionTransformLive', { ...described(nodes, next), gid });
      },
      commit() {
        if (!running) return;
        end();
        // Looked up again, as items may have gone during the drag.
        const left = present(context, itemIds);
        // A drag that ends where it began records no step, but its closing events are still sent,
        // so listeners see each session end.
        if (isIdentity(transform)) looks.drop();
        else {
          looks.keep();
          transformNodes(context, left, transform);
          history.record(moveChange(context, itemIds, transform));
        }
        group = 0;
        events.emit('selectionTransformCommit', { ...described(left, transform), itemIds });
        reportMoved(context, left);
        events.emit('selectionTransformEnded', { itemIds });
      },
      // The nodes were untouched so far, so dropping the previews and live looks is all it takes.
      cancel() {
        if (!running) return;
        end();
        looks.drop();
        group = 0;
        events.emit('selectionTransformEnded', { itemIds });
      },
    };
  }

  /** One mirror image of them all, as one event. */
  function flip(nodes: readonly Node[], vertical: boolean, cx: Cu, cy: Cu) {
    const items = nodes.map(({ id }) => id);
    // Serves as undo and redo alike: mirroring twice about the same axis puts everything back. The
    // axis is therefore fixed here and not worked out anew.
    const run = () => {
      const left = present(context, items);
      flipNodes(context, left, vertical, cx, cy);
      const wires = left.map(({ wire }) => wire);
      events.emit('itemsFlipped', { items: wires, axis: vertical ? 'v' : 'h', cx: tidy(cx), cy: tidy(cy) });
      reportTouched(context, left);
      return left.length === items.length;
    };
    run();
    if (isUndoable(context)) history.record({ items, undo: run, redo: run });
  }

  return {
    previews: previews as ReadonlyMap<Item, Transform>,
    onPreview(listener: () => void) {
      previewListeners.add(listener);
      return () => {
        previewListeners.delete(listener);
      };
    },
    begin,

    /** The group under transform that holds the node, or 0. */
    transformedGroup(node: Node): Item | 0 {
      // Starts at the parent, so the transformed group itself gives 0.
      for (let at: Node | null = node.parent; at && group; at = at.parent) if (at.id === group) return group;
      return 0;
    },

    /** Whether it, or a group around it, is under a transform of the user's own. */
    isMoving(node: Node): boolean {
      for (let at: Node | null = node; at; at = at.parent) if (own.has(at.id)) return true;
      return false;
    },

    /** It is drawn otherwise. Within an edit that may be so at every frame: it is told once, at the end. */
    touched(node: Node) {
      const edit = edits.get(node.id);
      if (edit && !mode.remote) edit.touched = true;
      else reportTouched(context, [node]);
    },

    setPosition(id: Item, left: Cu, top: Cu) {
      const node = drawing.get(id);
      if (!node || !mayChange(context, node) || !Number.isFinite(left) || !Number.isFinite(top)) return;
      const box = ownBox(node);
      // Turns a wanted corner into a shift: with the box at 10 and `left` 25, tx is 15. An empty
      // box has no corner to move, so it stays.
      if (!isEmpty(box)) apply(node, { ...IDENTITY, tx: left - box.minX, ty: top - box.minY });
      placed(node);
    },

    setRotation(id: Item, rotation: Rad) {
      const node = drawing.get(id);
      if (!node || !mayChange(context, node) || !Number.isFinite(rotation)) return;
      // Strokes and groups keep no angle: within an edit theirs counts from its beginning.
      const edit = edits.get(id);
      // Turns by the difference to the present angle. A stroke set to 0.5 and then to 0.8 in one
      // edit turns by 0.3 the second time, since `turned` holds the 0.5.
      const before = rotationOf(node) + (edit?.turned ?? 0);
      const middle = center(coveredBox(node));
      apply(node, { ...IDENTITY, cx: middle.x, cy: middle.y, rotation: rotation - before });
      if (edit && (node.kind === 'stroke' || node.kind === 'group')) edit.turned = rotation;
      placed(node);
    },

    flipItem(id: Item, vertical: boolean, cx: Cu, cy: Cu) {
      const node = drawing.get(id);
      // The sum is finite only if both are, so one check is enough.
      if (node && mayChange(context, node) && Number.isFinite(cx + cy)) flip([node], vertical, cx, cy);
    },

    flipSelection(vertical: boolean) {
      const nodes = context.selection.nodes().filter((node) => mayChange(context, node));
      if (nodes.length === 0) return;
      // One middle for the whole selection, so items change sides with each other instead of
      // flipping each in its place.
      const middle = center(boxOf(nodes));
      flip(nodes, vertical, middle.x, middle.y);
    },

    /** A peer's finished transform. */
    transformItem(id: Item, t: Transform) {
      const node = drawing.get(id);
      if (!node || !isUsable(t) || !mayChange(context, node)) return;
      apply(node, t);
      // Told at once, even while the user has an edit open on the item.
      reportMoved(context, [node]);
    },

    /** A peer's running one, since it began; others may drag other items meanwhile. */
    previewPeer(ids: readonly Item[], t: Transform) {
      if (!isUsable(t)) return;
      // Ids that are not present here are skipped. The nodes stay as they are until the finished
      // transform arrives.
      for (const { id } of present(context, ids)) peers.set(id, t);
      previewsChanged();
    },
    /** Of all peers: whoever still drags is shown again by the next call. */
    endPeerPreviews() {
      peers.clear();
      previewsChanged();
    },

    beginEdit(id: Item) {
      const node = drawing.get(id);
      if (!node) return;
      // An edit still open on this item is closed first, so its report is sent and `before` is
      // read afresh. Because of `this`, the method has to be called on the returned object.
      this.endEdit(id);
      history.beginEdit(id);
      edits.set(id, { before: textOf(node), moved: false, touched: false, turned: 0 });
    },
    endEdit(id: Item) {
      const edit = edits.get(id);
      const node = drawing.get(id);
      edits.delete(id);
      // Tells the history whether the item reads just as it did at the start, as after a move
      // there and back. With no open edit, or with the item gone, that is false.
      history.endEdit(id, edit !== undefined && node !== undefined && textOf(node) === edit.before);
      // One report at most: a move outranks a mere change of looks.
      if (edit?.moved) reportMoved(context, present(context, [id]));
      else if (edit?.touched) reportTouched(context, present(context, [id]));
    },
  };
}
