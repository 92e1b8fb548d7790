/** Tells the room what the user changes on the canvas. */
import { inBatches } from '#/lib/collab/batches';
import { arrange, changeOf } from '#/lib/collab/changes';
import type { CollabHub } from '#/lib/collab/hub';
import type { StampedCall } from '#/lib/collab/ownRecords';
import { orderMembers } from '#/lib/collab/roomTree';
import type { LayerOp, TextBox, WireImage, WireItem } from '#/lib/collab/wire';
import { genLayerWireId, genWireId } from '#/lib/collab/wireId';
import { attempt } from '#/lib/drawingDocument/attempt';
import type { LayerOp as LocalLayerOp } from '#/lib/layers/layerOp';
import type { Clock } from '#/lib/time/clock';
import type { EngineEvents, LayerRecord } from '#/native-package';
import { createPictures, type RoomImages } from './pictures';
import type { SharedCanvas } from './sharedCanvas';

type Payload = Record<string, unknown> & { kind?: string; layerId: number; childIds?: number[]; children?: string[] };

const isIdentity = ({ tx, ty, sx, sy, rot }: EngineEvents['selectionTransformCommit']) =>
  tx === 0 && ty === 0 && Math.abs(sx - 1) < 1e-6 && Math.abs(sy - 1) < 1e-6 && Math.abs(rot) < 1e-6;

/** The engine tells the source of an image once its box is final. */
const SOURCE_MS = 50;
const MOST_READS = 41;

export type Shipping = ReturnType<typeof createShipping>;

export function createShipping(canvas: SharedCanvas, images: RoomImages, clock: Clock) {
  const { items, layers, drafts, store } = canvas;
  /** What the running turn has changed so far, in its order. It is sent at the end, when each item stands as it will. */
  let queue: (() => void)[] = [];
  /** Items that go whole in this turn: whatever else happened to them is in there. */
  const whole = new Set<string>();
  const removed: string[] = [];
  const replaced = new Set<number>();
  /** Just told by their transform. */
  const moved = new Set<number>();
  /** The order may be another than the room expects. */
  let isOrderUnsure = false;
  /** The text on the canvas, as it was last sent or received. */
  const texts = new Map<string, string>();
  /** What the apparatus here was last told to be. */
  const apparatus = new Map<string, string>();
  /** Drafts of others that the user has removed. As long as they are drawn, an undo brings them back as such. */
  const unfinished = new Set<string>();
  /** The next text is the text tool's own. */
  let expectedText: string | null = null;

  // What can't be sent now waits in the hub.
  const send = async (call: (hub: CollabHub) => Promise<unknown>) => {
    const hub = canvas.getHub();
    if (hub) await call(hub).catch(() => {});
  };

  function later(task?: () => void) {
    if (queue.length === 0) queueMicrotask(flush);
    queue.push(task ?? (() => {}));
  }

  function flush() {
    // What the room has must be here before anything is added to it.
    if (queue.length === 0 || canvas.isCatchingUp) return;
    const tasks = queue;
    queue = [];
    if (canvas.isInRoom()) {
      for (const task of tasks) task();
      sendRemoved();
      if (isOrderUnsure) shipOrder();
    }
    whole.clear();
    removed.length = 0;
    replaced.clear();
    moved.clear();
    isOrderUnsure = false;
  }

  /** Those of one turn go together. */
  function sendRemoved() {
    const ids = removed.splice(0);
    if (ids.length > 0) send((hub) => hub.removeStrokes(ids));
  }

  // Layers

  /** While the room's layers are on their way, none is named: the one that is here gives way to them. */
  function ensureLayerWire(local: number, isNew = !canvas.isCatchingUp): string | undefined {
    const known = layers.wireOf(local);
    if (known || !isNew || !(local > 0)) return known;
    const wire = canvas.getEngine()?.getLayerCollabId?.(local) || genLayerWireId();
    layers.record(local, wire);
    canvas.readAgain();
    return wire;
  }

  function publishLayer({ id, name, visible, locked, opacity, blend_mode: blend }: LayerRecord, index: number) {
    const layer = ensureLayerWire(id);
    return layer && send((hub) => hub.layerOp({ op: 'create', layer, name, index, visible, locked, opacity, blend }));
  }

  /** The room must have a layer before anything on it. */
  function shareLayer(local: number): string | undefined {
    const wire = ensureLayerWire(local);
    if (wire && !canvas.expected().layers.includes(wire)) {
      canvas.readLayers().forEach((layer, index) => {
        if (layer.id === local) publishLayer(layer, index);
      });
    }
    return wire;
  }

  // Items

  const read = (local: number): Payload | null =>
    attempt(() => JSON.parse(canvas.getEngine()?.getItemWirePayload?.(local) || 'null')) ?? null;

  /** As it stands on the canvas now; null when the room can't have it. */
  function describe(local: number, wire: string): WireItem | null {
    const payload = read(local);
    if (!payload) return null;
    const { layerId, childIds, order: _, lid: __, ...rest } = payload;
    const owner = (payload.owner as string) || store.getState().localUserId || undefined;
    const item = { ...rest, id: wire, kind: payload.kind ?? 'stroke', owner, layerWire: shareLayer(layerId) };
    if (item.kind !== 'group') return item as WireItem;
    const children = (childIds ?? []).flatMap((id) => items.wireOf(id) ?? []);
    return children.length < 2 ? null : ({ ...item, children } as WireItem);
  }

  /** Everything on the canvas: nobody can make a group before its members. */
  function describeAll(): WireItem[] {
    const all = canvas.readItems().flatMap(({ id }) => describe(id, items.wireOf(id) ?? '') ?? []);
    for (const item of all) if (item.kind === 'text') texts.set(item.id, item.html);
    return all;
  }

  /** What is left of a group that has lost all members but one: nobody can be told of it. */
  function dissolve(local: number) {
    items.forget(local);
    canvas.apply((engine) => engine.ungroupItem?.(local));
  }

  function shipWhole(local: number, wire: string) {
    const item = describe(local, wire);
    if (!item) return dissolve(local);
    sendRemoved();
    if (item.kind === 'image') return shipImage(local, wire, item);
    if (item.kind === 'text') {
      texts.set(wire, item.html);
      send((hub) => hub.textFinalized(wire, item as TextBox));
    } else {
      send((hub) => hub.sendStroke(item));
    }
  }

  function shipImage(local: number, wire: string, item: WireImage, reads = 1) {
    // Somebody else's has none while it is on its way.
    if (!item.src && item.owner === store.getState().localUserId) {
      if (reads >= MOST_READS) return;
      const { roomId } = store.getState();
      return void clock.after(SOURCE_MS, () => {
        const isStill = store.getState().roomId === roomId && items.wireOf(local) === wire;
        const now = isStill && describe(local, wire);
        if (now) shipImage(local, wire, now as WireImage, reads + 1);
      });
    }
    const placed = pictures.placeOf(item);
    send((hub) => hub.sendStroke(placed));
    if (placed.pending) void pictures.upload(wire);
  }

  const pictures = createPictures({ canvas, images, read, describe, send });

  const queueWhole = (local: number, wire: string) => {
    if (whole.has(wire)) return;
    whole.add(wire);
    later(() => shipWhole(local, wire));
  };

  const ship = (wires: readonly string[], call: (hub: CollabHub, ids: string[]) => Promise<unknown>) =>
    later(() => {
      const ids = canvas.shown.leaves(wires).filter((id) => !whole.has(id) && !drafts.has(id) && items.localOf(id));
      if (ids.length === 0) return;
      sendRemoved();
      send((hub) => call(hub, ids));
    });

  /** Places of strokes and groups say nothing of a turn: they go as they are. */
  function shipPlace(local: number) {
    const wire = items.wireOf(local);
    const payload = read(local);
    if (!wire || !payload || whole.has(wire) || drafts.has(wire)) return;
    if (payload.kind === 'group') for (const child of payload.childIds ?? []) shipPlace(child);
    else if (payload.kind === 'stroke') shipWhole(local, wire);
    else {
      const { x, y, rotation = 0 } = payload as unknown as { x: number; y: number; rotation?: number };
      send((hub) => hub.itemTransformed(wire, { x, y, rotation }));
    }
  }

  // Order

  /** Sends whatever moves lead from the order that the room expects to that on the canvas. */
  function shipOrder() {
    canvas.readAgain();
    const { shown } = canvas;
    const want = canvas.expected();
    const tell = (call: StampedCall) => {
      send((hub) => hub.stamped(call));
      arrange(want, changeOf(call));
    };
    const tellLayer = (op: LayerOp) => tell({ method: 'LayerOp', args: [op] });

    const gone = [...want.layers.flatMap(want.within)].filter((id) => !shown.has(id));
    if (gone.length > 0) tell({ method: 'RemoveStrokes', args: [gone] });
    for (const layer of want.layers.filter((each) => !shown.layers.includes(each))) tellLayer({ op: 'remove', layer });

    // One that came back by undo, without anything on it.
    for (const layer of shown.layers.filter((each) => layers.localOf(each))) shareLayer(canvas.localLayer(layer));

    const isAside = (id: string) => !want.has(id) || !shown.has(id);
    const move = (item: string, parent: string, index: number) => {
      const isEnd = index <= 0 || index >= want.members(parent).length;
      if (isEnd && want.parentOf(item) === parent) {
        const action = index <= 0 ? 'back' : 'front';
        return tell({ method: 'ItemReordered', args: [item, action] });
      }
      const group = shown.isGroup(parent) ? parent : undefined;
      let layer = parent;
      for (let at: string | undefined = parent; at; at = shown.parentOf(at)) layer = at;
      tellLayer({ op: 'moveItem', layer, item, index, ...(group && { group }) });
    };
    const parents = shown.layers.flatMap((layer) => [...shown.within(layer).filter(shown.isGroup).reverse(), layer]);
    for (const parent of parents) {
      // All that was in it has been cut: for the room it went with the last of them, before the pieces come into it.
      const isLost = shown.isGroup(parent) && !want.has(parent) && shown.members(parent).filter(want.has).length > 1;
      const group = isLost && describe(items.localOf(parent)!, parent);
      if (group) tell({ method: 'SendStroke', args: [group] });
      if (want.has(parent) || want.layers.includes(parent)) {
        orderMembers(want, shown, parent, { isAside, mayMove: canvas.mayChange, move });
      }
    }
  }

  // What the engine tells

  const on: { [Name in keyof EngineEvents]?: (event: EngineEvents[Name]) => void } = {
    itemAdded({ itemId, type }) {
      if (replaced.has(itemId)) return;
      isOrderUnsure ||= type !== 'stroke';
      const kept = canvas.nameOf(itemId);
      const isText = type === 'text' && expectedText !== null;
      const drawn = type === 'stroke' ? takeDrawn() : null;
      const isFree = (name: string | null | undefined) => name && !items.localOf(name);
      const wire = (isText && expectedText) || [drawn, kept].find(isFree) || genWireId();
      items.record(itemId, wire);
      if (unfinished.delete(wire) && !canvas.expected().has(wire)) {
        drafts.set(wire, false);
        return later();
      }
      // A stroke of the pen lies on top of its layer.
      if (type === 'stroke') {
        const layer = canvas.activeLayer();
        if (!canvas.shown.has(wire)) canvas.shown.append(wire, 'stroke', layer);
      }
      if (!isText) return queueWhole(itemId, wire);
      expectedText = null;
      drafts.set(wire, true);
      later();
    },
    itemRemoved({ itemId }) {
      const wire = items.wireOf(itemId);
      if (replaced.has(itemId) || !wire) return;
      items.forget(itemId);
      const isDraft = drafts.has(wire);
      if (drafts.get(wire) === false) unfinished.add(wire);
      drafts.delete(wire);
      if (canvas.shown.isGroup(wire)) isOrderUnsure = true;
      later(() => {
        canvas.shown.remove(wire);
        if (!isDraft) removed.push(wire);
      });
    },
    itemsReplaced({ removed: gone, added }) {
      const wires = gone.flatMap((id) => items.wireOf(id) ?? []).filter((wire) => !drafts.delete(wire));
      for (const id of gone) items.forget(id);
      for (const id of [...gone, ...added]) replaced.add(id);
      const named = added.map((id) => {
        const kept = canvas.nameOf(id);
        const wire = kept && !items.localOf(kept) ? kept : genWireId();
        items.record(id, wire);
        whole.add(wire);
        return { id, wire };
      });
      isOrderUnsure = true;
      later(() => {
        const pieces = named.flatMap(({ id, wire }) => describe(id, wire) ?? []);
        sendRemoved();
        if (wires.length + pieces.length === 0) return;
        // What was cut goes last: until then the others see it whole, however slowly the pieces of a shading come.
        const batches = inBatches(pieces);
        const last = batches.pop() ?? [];
        for (const added of batches) send((hub) => hub.replaceItems({ removed: [], added }));
        send((hub) => hub.replaceItems({ removed: wires, added: last }));
      });
    },
    itemReordered() {
      isOrderUnsure = true;
      later();
    },
    itemsPasted() {
      isOrderUnsure = true;
      later();
    },
    undoStateChanged() {
      isOrderUnsure = true;
      later();
    },
    layerAdded({ layerId }) {
      // One that an undo brings back has its name already.
      const kept = canvas.getEngine()?.getLayerCollabId?.(layerId);
      if (kept) layers.record(layerId, kept);
      canvas.shown.addLayer(canvas.layerKey(layerId), canvas.shown.layers.length);
    },
    layerRemoved({ layerId }) {
      layers.forget(layerId);
      isOrderUnsure = true;
      later();
    },
    itemPropertyChanged({ itemId, property, value }) {
      const wire = items.wireOf(itemId);
      if (!wire) return;
      later(() => {
        if (!whole.has(wire) && !drafts.has(wire)) {
          send((hub) => hub.itemPropertyChanged(wire, property, String(value)));
        }
      });
    },
    itemsTransformed({ items: places }) {
      for (const { id, width, height } of places) {
        if (moved.delete(id)) continue;
        if (width === 0 && height === 0 && !isDot(id)) touched(id);
        else later(() => shipPlace(id));
      }
    },
    itemsGeometryChanged({ items: ids }) {
      for (const id of ids) {
        const wire = items.wireOf(id);
        if (wire) queueWhole(id, wire);
      }
    },
    itemsFlipped({ items: wires, axis, cx, cy }) {
      ship(wires, (hub, ids) => hub.itemsFlipped(ids, axis, cx, cy));
    },
    selectionTransformCommit(event) {
      for (const id of event.itemIds) moved.add(id);
      later();
      if (isIdentity(event)) return;
      const { pivotX, pivotY, tx, ty, sx, sy, rot } = event;
      ship(event.items, (hub, ids) => hub.selectionTransform(ids, pivotX, pivotY, tx, ty, sx, sy, rot));
    },
  };

  /** The place of a single point, also as the last one of a group, has no size, as if it were only touched. */
  function isDot(local: number): boolean {
    const info = attempt(() => JSON.parse(canvas.getEngine()!.getItemInfo(local)));
    return (info?.kind === 'stroke' || info?.kind === 'group') && info.w === 0 && info.h === 0;
  }

  function apparatusOf(local: number): string | null {
    const info = attempt(() => JSON.parse(canvas.getEngine()!.getItemInfo(local)));
    return info?.src?.startsWith('lab://') ? info.src : null;
  }

  /** Read anew by whoever keeps copies: an undone correction of a text, or apparatus of another form. */
  function touched(local: number) {
    const wire = items.wireOf(local);
    const src = wire && !drafts.has(wire) ? apparatusOf(local) : null;
    if (wire && src && apparatus.get(wire) !== src) {
      apparatus.set(wire, src);
      return queueWhole(local, wire);
    }
    const before = wire && !drafts.has(wire) ? texts.get(wire) : undefined;
    if (wire === undefined || before === undefined) return;
    later(() => {
      const html = read(local)?.html;
      if (typeof html === 'string' && html !== before && !whole.has(wire)) queueWhole(local, wire);
    });
  }

  let takeDrawn: () => string | null = () => null;

  return {
    ensureLayerWire,
    dissolveRests() {
      for (const { id, children } of canvas.readItems()) if (children && children.length < 2) dissolve(id);
    },
    describeAll,
    publishLayers: () => Promise.all(canvas.readLayers().map(publishLayer)),
    flush,
    isWaiting: () => queue.length > 0,
    texts,
    unfinished,
    pictures,
    /** Under which wire id a stroke was shown while it was drawn. */
    nameStrokesWith(take: () => string | null) {
      takeDrawn = take;
    },
    expectText(wire: string | null) {
      expectedText = wire;
    },
    onEvent<Name extends keyof EngineEvents>(name: Name, text: string) {
      const listener = on[name];
      if (listener) listener(JSON.parse(text));
    },
    /** From the layers panel, with the engine's own ids. */
    shipLayerOp(op: LocalLayerOp) {
      if (canvas.isApplying || !canvas.getHub() || !canvas.isInRoom()) return;
      if (op.op === 'moveItem' || op.op === 'remove') {
        // It is told by what has become of the order.
        isOrderUnsure = true;
        return later();
      }
      const layer = ensureLayerWire(op.layer, op.op === 'create' || undefined);
      if (!layer) return;
      flush();
      send((hub) => hub.layerOp({ ...op, layer } as LayerOp));
    },
  };
}
