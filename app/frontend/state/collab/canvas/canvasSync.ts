/** Keeps the canvas and the room alike: what the user changes goes to the others, what they change comes here. */
import { arrange, layerOpsOf, type RoomChange, writtenItems } from '#/lib/collab/changes';
import type { OwnRecord, OwnRecords } from '#/lib/collab/ownRecords';
import type { CollabEvents, RecordEvent } from '#/lib/collab/protocol';
import type { RoomTools } from '#/lib/collab/roomTools';
import type { CollabRoom, GalleryItem, LayerOp, RecordStamp } from '#/lib/collab/wire';
import { isOwnCanvasChange } from '#/lib/drawingDocument/ownChanges';
import { type Clock, systemClock } from '#/lib/time/clock';
import type { EngineEventName, EngineEvents, VynEngine } from '#/native-package';
import { followView } from '#/state/canvas/viewEvents';
import type { CollabHandlers } from '../handlers';
import { createContents } from './contents';
import { createEntering, type EnteringParts } from './enterRoom';
import { createLive } from './liveChanges';
import type { RoomImages } from './pictures';
import { type CanvasParts, createSharedCanvas } from './sharedCanvas';
import { createShipping } from './shipping';
import { watchUndoAfterLeaving } from './undoAfterLeaving';
import { createViews, type SharedNames } from './views';

export interface SyncParts extends CanvasParts, EnteringParts {
  ownRecords: OwnRecords;
  images: RoomImages;
  names: SharedNames;
  /** A picture of the shared gallery came among the items. */
  showPicture?(item: GalleryItem, senderId?: string): void;
  clock?: Clock;
}

export type CanvasSync = ReturnType<typeof createCanvasSync>;

/**
 * Builds the parts around one shared canvas and joins them in both directions. Engine events come
 * in through onEvent and go out by way of shipping; records of the room come in through the
 * handlers and reach the engine in receive. The engine's events have to be connected to onEvent,
 * and engineReady has to be called when a new engine takes over, since messages that came while
 * there was none wait for that call.
 */
export function createCanvasSync({
  ownRecords,
  clock = systemClock,
  images,
  names,
  showPicture,
  drawings,
  giveUp,
  upload,
  onShared,
  ...parts
}: SyncParts) {
  const canvas = createSharedCanvas(parts);
  const contents = createContents(canvas);
  const shipping = createShipping(canvas, images, clock);
  const { items, layers, drafts } = canvas;
  const activeLayerWire = () => shipping.ensureLayerWire(canvas.getEngine()?.activeLayerId() ?? 0);
  const live = createLive(canvas, clock, activeLayerWire);
  // Shipping is made first because live needs it to name the active layer. What shipping needs of
  // live, the names of drawn strokes, is handed over afterwards.
  shipping.nameStrokesWith(live.takeDrawn);
  const views = createViews(canvas, names, clock);
  const afterLeaving = watchUndoAfterLeaving(canvas, (names) => drawings.keepUndone?.(names));

  ownRecords.watch({
    made({ method, args }: OwnRecord) {
      if (method === 'TextFinalized') shipping.texts.set(args[0], args[1].html);
      // Once there is a record, the text is no draft any more, and the clearing up of drafts after
      // a rejoin or a departure leaves it alone.
      if (method === 'TextFinalized' || method === 'TextRemoved') drafts.delete(args[0]);
      // A host may have changed what somebody else is still drawing.
      if (method === 'SendStroke') {
        drafts.delete(args[0].id);
        contents.keepPicture(args[0]);
      }
      if (method === 'RemoveStrokes') shipping.pictures.drop(args[0]);
    },
    passed: canvas.confirm,
  });

  // What others change

  function createLayer(engine: VynEngine, { layer, ...op }: LayerOp, own: readonly RoomChange[]) {
    // A layer that is known already is not made twice, as when the user's own creation comes back
    // from the room.
    if (op.op !== 'create' || layers.localOf(layer)) return;
    const { name = 'Layer', visible, locked, opacity, blend } = op;
    const local = engine.createLayer(name);
    // Without a positive number the engine has made no layer. It stays unnamed, and later changes
    // to it find nothing to change.
    if (!(local > 0)) return;
    layers.record(local, layer);
    // Added on top; the index that the op may carry is not used here.
    canvas.shown.addLayer(layer, canvas.shown.layers.length);
    if (visible === false) engine.setLayerVisible(local, 0);
    if (locked) engine.setLayerLocked(local, 1);
    // A hair below 1 counts as full: 0.9995 is not set, 0.99 is.
    if (typeof opacity === 'number' && opacity < 0.999) engine.setLayerOpacity(local, opacity);
    if (blend) engine.setLayerBlendMode(local, blend);
    // What the user has done to it is not known to the room yet.
    for (const each of own.flatMap(layerOpsOf)) if (each.layer === layer) changeLayer(engine, each);
  }

  function receiveLayer(engine: VynEngine, op: LayerOp, own: readonly RoomChange[]) {
    // One that the user has brought back since is as it came back.
    const isMine = own
      .flatMap(layerOpsOf)
      .some((each) => each.layer === op.layer && (each.op === op.op || each.op === 'create'));
    // A layer that the room had lost by then may be here again.
    if (!isMine && canvas.room.layers.includes(op.layer)) changeLayer(engine, op);
  }

  function changeLayer(engine: VynEngine, op: LayerOp) {
    const local = layers.localOf(op.layer);
    if (!local) return;
    if (op.op === 'rename') engine.renameLayer(local, op.name);
    if (op.op === 'visible') engine.setLayerVisible(local, op.visible ? 1 : 0);
    if (op.op === 'locked') engine.setLayerLocked(local, op.locked ? 1 : 0);
    if (op.op === 'opacity') engine.setLayerOpacity(local, op.opacity);
    if (op.op === 'blend') engine.setLayerBlendMode(local, op.blend);
  }

  /** The one layer of a fresh canvas gives way to those of the room. What was drawn on it meanwhile goes on the lowest. */
  function dropFreshLayer(engine: VynEngine) {
    const [first, lowest] = canvas.shown.layers;
    // A first layer with a wire id belongs to the room and stays; so does a layer that is the only
    // one.
    if (!first || !lowest || layers.localOf(first)) return;
    // The list of what is shown must hold the latest strokes, or they would go down with the
    // layer.
    canvas.readAgain();
    // A copy, because the loop takes the members out of the list that it reads.
    for (const id of [...canvas.shown.members(first)]) {
      // The end of the lowest layer: if 3 items lie there, the moved ones get 3, 4 and so on and
      // keep their order.
      const index = canvas.shown.members(lowest).length;
      engine.moveItemToParent(items.localOf(id)!, canvas.localLayer(lowest), 0, index);
      canvas.shown.move(id, lowest, index);
    }
    // The engine answers 0 when it has not removed the layer, which then stays in the list too.
    if (engine.removeLayer(canvas.localLayer(first)) !== 0) canvas.shown.removeLayer(first);
  }

  // The way of a record from the room to the canvas. The order matters: what the user has done
  // must be flushed before ownAfter collects what the room has not taken up yet, layers must exist
  // before contents are put on them, and settle comes last, when both the items and the room's
  // order are up to date.
  function receive(change: RoomChange) {
    entering.hear(change);
    shipping.flush();
    const { seq } = change.payload as Partial<RecordStamp>;
    // A record with a number shows that the user's records before it have arrived. One without a
    // number confirms nothing.
    if (seq !== undefined) canvas.confirmBefore(seq);
    const own = canvas.ownAfter(seq);
    canvas.apply((engine) => {
      const ops = layerOpsOf(change);
      // Two passes, so that in a batch each layer is made before any is changed.
      for (const op of ops) createLayer(engine, op, own);
      for (const op of ops) receiveLayer(engine, op, own);
      if (ops.some(({ op }) => op === 'create')) dropFreshLayer(engine);
      contents.receive(engine, change, own);
      for (const item of writtenItems(change)) {
        if (item.kind === 'text') shipping.texts.set(item.id, item.html);
        if (item.kind === 'media-library-item') showPicture?.(item);
      }
      dropDrafts(engine, change);
      // The room's order takes in the change only here. The checks above still read the room as it
      // was before.
      arrange(canvas.room, change);
      canvas.settle();
      shipping.pictures.hear(change);
    });
  }

  /** What was drawn or typed, and never finished. */
  function dropDrafts(engine: VynEngine, { event, payload }: RoomChange) {
    // A removal can name something that exists here only as a draft and that no record would take
    // away.
    const ids = event === 'StrokesRemoved' ? payload.itemIds : event === 'TextRemoved' ? [payload.textId] : [];
    for (const id of ids) {
      shipping.unfinished.delete(id);
      if (drafts.has(id)) dropDraft(engine, id);
    }
  }

  function dropDraft(engine: VynEngine, id: string) {
    drafts.delete(id);
    const local = items.localOf(id);
    if (!local) return;
    engine.removeItem(local);
    canvas.shown.remove(id);
  }

  const take =
    <Event extends RecordEvent | 'CanvasStateBatch' | 'LayerOpsBatch'>(event: Event) =>
    (payload: CollabEvents[Event]) =>
      receive({ event, payload } as RoomChange);

  // Entries stay when a text is finished, so whoever reads this has to ask drafts as well.
  const typists = new Map<string, string | undefined>();

  /** Typed on another device, and not finished yet. */
  function showTyping(engine: VynEngine, { textId, box, senderId }: CollabEvents['TextTyping']) {
    // A text that the room already holds as a record is not touched by typing.
    if (canvas.room.has(textId)) return;
    const { html = '', x = 0, y = 0, fontSize = 24, r = 0, g = 0, b = 0, a = 1, fontFamily = '' } = box;
    const local = engine.peerTextApply?.(textId, html, x, y, fontSize, r, g, b, a, fontFamily) ?? 0;
    // The engine has taken the new wording by now. Only the first message about a text goes
    // further and registers it: "H" does, "Hi" under the same id stops here.
    if (!(local > 0) || items.localOf(textId)) return;
    items.record(local, textId);
    // False marks it as somebody else's. A rejoin drops only such drafts.
    drafts.set(textId, false);
    typists.set(textId, senderId);
    if (senderId) engine.setItemOwner?.(local, senderId);
    canvas.shown.append(textId, 'other', canvas.activeLayer());
  }

  // Wraps a passing change in apply, during which onEvent ignores what the engine tells; otherwise
  // it would be sent back as the user's own.
  const show =
    <Payload>(change: (engine: VynEngine, payload: Payload) => void) =>
    (payload: Payload) =>
      void canvas.apply((engine) => change(engine, payload));

  const handlers: CollabHandlers = {
    onStrokeAdded: take('StrokeAdded'),
    onStrokesRemoved: take('StrokesRemoved'),
    onItemsReplaced: take('ItemsReplaced'),
    onTextFinalized: take('TextFinalized'),
    onTextRemoved: take('TextRemoved'),
    onItemTransformed: take('ItemTransformed'),
    onItemPropertyChanged: take('ItemPropertyChanged'),
    onItemReordered: take('ItemReordered'),
    onItemsFlipped: take('ItemsFlipped'),
    onSelectionTransform(move) {
      receive({ event: 'ApplyItemsTransform', payload: move });
      canvas.apply((engine) => live.endDrag(engine, move.senderId));
    },
    onLayerOp: take('LayerOp'),
    onLayerOpsBatch: take('LayerOpsBatch'),
    onCanvasStateBatch: take('CanvasStateBatch'),
    onCanvasCleared: take('CanvasCleared'),
    onItemOpsBatch({ ops }) {
      // One after the other, each settled before the next, so that an op can build on those before
      // it.
      for (const { event, dto } of ops) receive({ event, payload: dto } as RoomChange);
    },

    ...views.handlers,

    onStrokeBegun: show(live.showStroke),
    onStrokePoints: show(live.growStroke),
    onStrokeEnded: show(live.endStroke),
    onStrokeReshapeLive: show(live.reshape),
    onTextTyping: show(showTyping),
    onSelectionLiveTransform: show(live.drag),
    onSelectionLiveEnd: show((engine, { senderId }) => live.endDrag(engine, senderId)),
    onParticipantLeft: show((engine, userId) => {
      live.endDrag(engine, userId);
      for (const [id, typist] of typists) if (typist === userId && drafts.has(id)) dropDraft(engine, id);
    }),
    // What became of it meanwhile was not told here; what has been finished comes as a record.
    onRoomRejoined: show((engine) => {
      live.forgetDrags(engine);
      shipping.unfinished.clear();
      // Goes through a copy, since dropDraft takes entries out of the map.
      for (const [id, isOwn] of [...drafts]) if (!isOwn) dropDraft(engine, id);
    }),
  };

  const LIVE: { [Name in EngineEventName]?: (event: EngineEvents[Name]) => void } = {
    strokeStateChanged: live.onStrokeState,
    strokeGeometryLive: live.onReshape,
    selectionTransformLive: live.onDrag,
    selectionTransformEnded: live.onDragEnd,
    ...views.on,
  };

  const entering = createEntering({
    canvas,
    shipping,
    images,
    views,
    afterLeaving,
    drawings: {
      ...drawings,
      enter(engine, room) {
        // Pictures are kept while the engine still has them, before the drawing is exchanged. The
        // two functions below keep to the same order.
        contents.keepPictures(engine);
        drawings.enter(engine, room);
      },
      refill(engine) {
        contents.keepPictures(engine);
        drawings.refill(engine);
      },
      leave(engine) {
        contents.keepPictures(engine);
        const isGone = drawings.leave?.(engine) ?? false;
        // The stroke under the pen is given up only if the drawing has really gone; otherwise the
        // user draws on.
        if (isGone) live.leaveStroke();
        return isGone;
      },
    },
    giveUp,
    upload,
    onShared,
    redrawOwn: () =>
      void canvas.apply((engine) => {
        // All of the user's changes that the room has not confirmed. Layers come first again, as
        // the items need them.
        const own = canvas.ownAfter();
        for (const op of own.flatMap(layerOpsOf)) createLayer(engine, op, own);
        // What has come from the room took them on its way, but for groups.
        const here = new Set(items.all());
        contents.makeAgain(engine, own, (id) => !here.has(id) || canvas.shown.isGroup(id));
        canvas.settle();
        // Photos among them are yet to be uploaded.
        for (const change of own) shipping.pictures.hear(change);
      }),
  });
  // Object.assign replaces the handler of the same name, so the first one is held here and called
  // before the other: drafts go before the room is entered again.
  const { onRoomRejoined } = handlers;
  Object.assign(handlers, entering.handlers, {
    onRoomRejoined(room: CollabRoom) {
      onRoomRejoined?.(room);
      entering.handlers.onRoomRejoined?.(room);
    },
  });

  /** Guests change only what is their own. The others see where this user looks. */
  function claim() {
    const { isInRoom, localUserId, hostId } = parts.store.getState();
    const user = localUserId ?? '';
    // As guest b of host a the engine gets b, a and 1; as the host a, it gets a, a and 0. Outside
    // a room, or while no host is known, the user counts as host and nothing is restricted.
    const host = (isInRoom && hostId) || user;
    const engine = canvas.getEngine();
    engine?.setCollabOwnership?.(user, host, isInRoom && user !== '' && user !== host ? 1 : 0);
    if (!isInRoom) {
      views.reset();
      live.abandon();
    }
    // The view is followed or let go only when that changes, though claim also runs for a new host
    // or user.
    if (isInRoom === isWatched) return;
    isWatched = isInRoom;
    if (engine) followView(engine, 'room', isInRoom);
  }
  let isWatched = false;
  parts.store.subscribe((now, before) => {
    if (now.roomId !== before.roomId || now.hostId !== before.hostId || now.localUserId !== before.localUserId) claim();
  });

  /** What the tools of the canvas need of the room. */
  const tools: RoomTools = {
    expectText: shipping.expectText,
    recordItem: items.record,
    // For a change that the room has been told of in another way. It runs inside apply, so its
    // events are not sent. Outside a room, or without an engine, it simply runs.
    suppressed(change) {
      if (!canvas.isInRoom() || !canvas.getEngine()) return change();
      return canvas.apply((engine) => {
        // An undo brings everything back, for the others too.
        engine.setRemoteApply?.(false);
        const result = change();
        engine.setRemoteApply?.(true);
        // What the user has drawn since the room took that change stays.
        for (const id of items.all()) if (!engine.getItemInfo(items.localOf(id)!)) items.forget(items.localOf(id)!);
        canvas.readAgain();
        // What the change wiped but the room and the user's unconfirmed records still call for is
        // made again: a stroke drawn just after the room took a clearing goes with the engine's
        // clear and comes back here.
        const left = new Set(items.all());
        const want = canvas.expected();
        contents.makeAgain(engine, canvas.ownAfter(), (id) => !left.has(id) && want.has(id));
        canvas.settle();
        return result;
      })!;
    },
    isPeerApplied: () => canvas.isApplying,
    ensureLayerWire: (local) => (canvas.isInRoom() ? shipping.ensureLayerWire(local) : undefined),
    shipLayerOp: shipping.shipLayerOp,
  };

  /** What a room tells before there is a canvas waits for it. */
  const early: (() => void)[] = [];
  // Reads the handlers once, so it has to come after those of entering have been added.
  const patient = Object.fromEntries(
    Object.entries(handlers).map(([name, handle]) => [
      name,
      (payload: never) => {
        if (canvas.getEngine()) handle(payload);
        else early.push(() => handle(payload));
      },
    ]),
  ) as CollabHandlers;

  return {
    canvas,
    handlers: patient,
    shipping,
    tools,
    engineReady() {
      // First the watch over the time after leaving ends, then the new engine learns who owns
      // what, and only then do the waiting messages arrive, in the order in which they came.
      afterLeaving.end();
      // A new engine tells nothing of its view.
      isWatched = false;
      claim();
      for (const tell of early.splice(0)) tell();
    },
    /** A new canvas has taken over what the last one showed. */
    rebuildWireMapsAfterRestore(locals: ReadonlyMap<string, number>, layerIds: ReadonlyMap<number, number>) {
      if (!canvas.isInRoom()) return;
      // The live state and the item names belong to the canvas that is gone. Items come by wire id
      // with their new number, layers as pairs of old and new number.
      live.abandon();
      items.clear();
      for (const [wire, local] of locals) items.record(local, wire);
      // The wire ids are read before the list is cleared and recorded only after that. Old and new
      // numbers can overlap: with 1 becoming 2 and 2 becoming 3, renaming one at a time would
      // overwrite the second before it was read.
      const named = [...layerIds].flatMap(([before, now]) => {
        const wire = layers.wireOf(before);
        return wire ? [{ wire, now }] : [];
      });
      layers.clear();
      for (const { wire, now } of named) layers.record(now, wire);
      canvas.readAgain();
      const want = canvas.expected();
      // The place of a picture that is yet to come can't be restored. Nobody has removed it.
      const missing = want.layers.flatMap(want.within).filter((id) => !canvas.shown.has(id));
      for (const id of missing) canvas.room.remove(id);
      if (missing.length > 0) entering.refill();
    },
    /** From the engine's events. */
    onEvent(name: EngineEventName, text: string) {
      // Groups go by themselves when their last member does.
      if (canvas.isApplying && name === 'itemRemoved') items.forget(JSON.parse(text).itemId);
      // Stops the echo: what the room or the app itself has just changed on the canvas must not go
      // out as the user's work.
      if (canvas.isApplying || isOwnCanvasChange()) return;
      // The live part hears an event before shipping does, which asks it for the names of drawn
      // strokes. Outside a room other listeners take both places.
      const watching = canvas.isInRoom() ? LIVE : live.dropLeftOver;
      (watching[name] as ((event: unknown) => void) | undefined)?.(JSON.parse(text));
      (canvas.isInRoom() ? shipping : afterLeaving).onEvent(name, text);
    },
    drawingLeft: afterLeaving.end,
    stop: live.abandon,
  };
}
