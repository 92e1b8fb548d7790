/** What is shown while somebody draws or drags, before it is a lasting change. */
import type { CollabHub } from '#/lib/collab/hub';
import type { CollabEvents, ItemsMoved } from '#/lib/collab/protocol';
import type { LiveStrokeTool, WirePoint } from '#/lib/collab/wire';
import { genWireId } from '#/lib/collab/wireId';
import { attempt } from '#/lib/drawingDocument/attempt';
import type { Clock } from '#/lib/time/clock';
import type { EngineEventName, EngineEvents, Point, VynEngine } from '#/native-package';
import type { SharedCanvas } from './sharedCanvas';

const TICK_MS = 16;
/** The engine tells of a finished stroke right after the pen went up. */
const FINISHED_MS = 100;

const toWirePoint = ({ p, x, y, s, al, az }: Point): WirePoint => ({ x, y, pressure: p, s, al, az });
const toPoint = ({ pressure = 0.5, x, y, s, al, az }: WirePoint): Point => ({ x, y, p: pressure, s, al, az });
const pointsText = (points: WirePoint[]) => JSON.stringify(points.map(toPoint));

interface ActiveStroke {
  brushId: string;
  brushState: object;
  points?: Point[];
}

export function createLive(canvas: SharedCanvas, clock: Clock, layerWire: () => string | undefined) {
  const { items, drafts } = canvas;
  let stroke: { id: string; tool: LiveStrokeTool; sent: number; stop: () => void } | null = null;
  let drawnId: string | null = null;
  /** The stroke under the pen belongs to a drawing that has gone. */
  let isLeftOver = false;
  /** Once it fails, whole strokes are read. */
  let canReadTail = true;
  let draggedAt = 0;
  let isDragShown = false;
  /** The running drags of the others, as last told. */
  const drags = new Map<string, ItemsMoved>();

  const send = (call: (hub: CollabHub) => Promise<unknown>) => {
    const hub = canvas.getHub();
    // The finished stroke or place follows in any case.
    if (hub) call(hub).catch(() => {});
  };

  const readStroke = (engine: VynEngine): ActiveStroke | null =>
    attempt(() => JSON.parse(engine.getActiveStrokePayload?.() || 'null')) ?? null;

  function readTail(engine: VynEngine, from: number): Point[] {
    if (canReadTail && engine.getActiveStrokePointsFrom) {
      try {
        return JSON.parse(engine.getActiveStrokePointsFrom(from) || '[]');
      } catch {
        canReadTail = false;
      }
    }
    return readStroke(engine)?.points?.slice(from) ?? [];
  }

  function sendTail() {
    const engine = canvas.getEngine();
    if (!stroke || !engine) return;
    const points = readTail(engine, stroke.sent);
    if (points.length === 0) return;
    stroke.sent += points.length;
    const { id } = stroke;
    send((hub) => hub.strokePoints(id, points.map(toWirePoint)));
  }

  function begin(engine: VynEngine) {
    if (stroke) return;
    const { brushId = '', brushState = {} } = readStroke(engine) ?? {};
    const tool = { brushId, brushState, layerWire: layerWire() };
    const id = genWireId();
    stroke = { id, tool, sent: 0, stop: clock.every(TICK_MS, sendTail) };
    send((hub) => hub.strokeBegin(id, tool));
  }

  function stop() {
    stroke?.stop();
    stroke = null;
  }

  /** The stroke under the pen will never be finished. */
  function abandon() {
    const id = stroke?.id;
    stop();
    if (id && canvas.isInRoom()) takeFromOthers(id);
  }

  function end(engine: VynEngine) {
    if (!stroke) return;
    const { id, tool } = stroke;
    const points = readStroke(engine)?.points ?? [];
    stop();
    send((hub) => hub.strokeEnd(id, points.map(toWirePoint), tool));
    dropUnfinished();
    drawnId = id;
    clock.after(FINISHED_MS, () => {
      if (drawnId === id) dropUnfinished();
    });
  }

  /** A second finger or a palm breaks a stroke off. The others have seen it grow. */
  function dropUnfinished() {
    const id = drawnId;
    drawnId = null;
    if (id) takeFromOthers(id);
  }

  /** One that a host has changed while it was drawn is an item by now, on this canvas, too. */
  function takeFromOthers(id: string) {
    if (!canvas.room.has(id)) send((hub) => hub.removeStrokes([id]));
  }

  function showDrags(engine: VynEngine) {
    engine.endPeerLiveTransform?.(0);
    for (const move of drags.values()) showDrag(engine, move);
  }

  function showDrag(engine: VynEngine, move: ItemsMoved) {
    const { itemIds, pivotX, pivotY, translateX, translateY, scaleX, scaleY, rotation } = move;
    const ids = itemIds.flatMap((id) => items.localOf(id) ?? []);
    if (ids.length === 0) return;
    const text = JSON.stringify(ids);
    engine.applyPeerLiveTransform(text, pivotX, pivotY, translateX, translateY, scaleX, scaleY, rotation);
  }

  function addDraft(engine: VynEngine, local: number, id: string, senderId?: string) {
    items.record(local, id);
    drafts.set(id, false);
    canvas.shown.append(id, 'stroke', canvas.activeLayer());
    if (senderId) engine.setItemOwner?.(local, senderId);
  }

  return {
    abandon,
    /** Another drawing comes onto the canvas, and the pen may still be down. */
    leaveStroke() {
      isLeftOver = stroke !== null;
    },
    /** Outside a room. */
    dropLeftOver: {
      strokeStateChanged({ isDrawing }: EngineEvents['strokeStateChanged']) {
        if (isDrawing) isLeftOver = false;
      },
      itemAdded({ itemId, type }: EngineEvents['itemAdded']) {
        if (!isLeftOver || type !== 'stroke') return;
        isLeftOver = false;
        queueMicrotask(() => canvas.apply((engine) => engine.removeItem(itemId)));
      },
    } as { [Name in EngineEventName]?: (event: EngineEvents[Name]) => void },
    /** Under which id the others have seen the last stroke grow. */
    takeDrawn() {
      const id = drawnId;
      drawnId = null;
      return id;
    },

    onStrokeState({ isDrawing, slice }: EngineEvents['strokeStateChanged']) {
      const engine = canvas.getEngine()!;
      if (isDrawing && !slice) begin(engine);
      if (!isDrawing) end(engine);
    },
    onReshape({ itemId, start, all, points }: EngineEvents['strokeGeometryLive']) {
      const wire = items.wireOf(itemId);
      if (wire && points.length > 0) {
        send((hub) => hub.strokeReshapeLive(wire, start, all, points.map(toWirePoint)));
      }
    },
    onDrag({ items: wires, pivotX, pivotY, tx, ty, sx, sy, rot }: EngineEvents['selectionTransformLive']) {
      const now = clock.now();
      const ids = wires.filter(Boolean);
      const isStill = tx === 0 && ty === 0 && sx === 1 && sy === 1 && rot === 0;
      if (now - draggedAt < TICK_MS || ids.length === 0 || isStill) return;
      draggedAt = now;
      isDragShown = true;
      send((hub) => hub.selectionLiveTransform(ids, pivotX, pivotY, tx, ty, sx, sy, rot));
    },
    onDragEnd() {
      if (isDragShown) send((hub) => hub.selectionLiveEnd(false));
      isDragShown = false;
    },

    // The others

    showStroke(engine: VynEngine, { strokeId, tool, senderId }: CollabEvents['StrokeBegun']) {
      if (items.localOf(strokeId)) return;
      const state = JSON.stringify(tool?.brushState ?? {});
      const local = engine.peerStrokeBegin?.(strokeId, tool?.brushId ?? '', state, '[]') ?? 0;
      if (!(local > 0)) return;
      addDraft(engine, local, strokeId, senderId);
      const layer = tool?.layerWire;
      if (!layer || !canvas.layers.localOf(layer)) return;
      engine.moveItemToLayer?.(local, canvas.localLayer(layer));
      canvas.shown.move(strokeId, layer, Number.POSITIVE_INFINITY);
    },
    growStroke(engine: VynEngine, { strokeId, points }: CollabEvents['StrokePointsReceived']) {
      if (drafts.has(strokeId)) engine.peerStrokeAddPoints?.(strokeId, pointsText(points));
    },
    /** The record that follows gives it its final look. Whoever has missed the beginning gets the whole stroke now. */
    endStroke(engine: VynEngine, { strokeId, allPoints, senderId }: CollabEvents['StrokeEnded']) {
      // The user has changed it, and the room is yet to hear of that.
      const isChanged = items.localOf(strokeId) !== undefined && !drafts.has(strokeId);
      if (isChanged || canvas.room.has(strokeId)) return;
      const local = engine.peerStrokeEnd?.(strokeId, pointsText(allPoints)) ?? 0;
      if (local > 0 && !items.localOf(strokeId)) addDraft(engine, local, strokeId, senderId);
    },
    reshape(engine: VynEngine, { itemId, start, all, points }: CollabEvents['StrokeReshapeLive']) {
      const local = items.localOf(itemId);
      if (local) engine.peerStrokeReshape(local, start ?? 0, all ? 1 : 0, pointsText(points));
    },

    drag(engine: VynEngine, move: ItemsMoved) {
      drags.set(move.senderId ?? '', move);
      showDrag(engine, move);
    },
    /** What the engine shows of drags ends for all at once: whoever still drags is shown again. */
    endDrag(engine: VynEngine, senderId = '') {
      if (drags.delete(senderId)) showDrags(engine);
    },
    forgetDrags(engine: VynEngine) {
      drags.clear();
      engine.endPeerLiveTransform?.(1);
    },
  };
}
