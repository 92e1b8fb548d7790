/** Where people look, what lies below the drawing, and what it is called. */
import { engineDpr } from '#/lib/collab/engineDpr';
import type { CollabHub } from '#/lib/collab/hub';
import type { CollabEvents } from '#/lib/collab/protocol';
import type { RemoteViewport } from '#/lib/collab/wire';
import { attempt } from '#/lib/drawingDocument/attempt';
import type { Clock } from '#/lib/time/clock';
import { applyWorkspaceSnapshot, type WorkspaceState } from '#/lib/workspaceSnapshot';
import { bearableName, type EngineEvents, type VynEngine } from '#/native-package';
import { isRoomHost } from '../collabStore';
import type { CollabHandlers } from '../handlers';
import type { SharedCanvas } from './sharedCanvas';

/**
 * Each change starts this time anew, so moving the artboard about ends in one upload, 250 ms after
 * the last change.
 */
const WORKSPACE_MS = 250;

export interface SharedNames {
  /** Of the drawing on the canvas. */
  current(): { id: string; name: string } | null;
  /** The room's drawing has another name now. */
  renamed(change: CollabEvents['DrawingNameChanged']): void;
}

/** Zoom and turn, then lengths: smaller changes nobody sees. */
const isSame = (a: readonly number[], b: readonly number[]) =>
  a.every((value, index) => Math.abs(value - b[index]!) <= (index < 2 ? 0.001 : 0.5));

export type Views = ReturnType<typeof createViews>;

/**
 * Events of the own canvas go out through the hub, and what the room tells comes in through the
 * handlers. Between calls only the last view sent and a waiting workspace upload are kept.
 */
export function createViews(canvas: SharedCanvas, names: SharedNames, clock: Clock) {
  const { store, getEngine, getHub } = canvas;
  // In the order zoom, turn, panX, panY, width, height, on which isSame relies for its two
  // tolerances. While it is null, the next view goes out whatever it is.
  let lastSent: readonly number[] | null = null;
  let cancelWorkspace: (() => void) | null = null;

  // Without a hub the call is dropped, and a failed one is not tried again.
  const send = (call: (hub: CollabHub) => Promise<unknown>) => {
    const hub = getHub();
    // The next change tells it again.
    if (hub) call(hub).catch(() => {});
  };
  const isHost = () => store.getState().isInRoom && isRoomHost(store.getState());

  function show(engine: VynEngine | null, view: RemoteViewport) {
    const { canvasWidth, canvasHeight, translateX, translateY, scale, rotation = 0 } = view;
    engine?.applyRemoteViewport?.(canvasWidth, canvasHeight, translateX, translateY, scale, rotation);
  }

  function sendView(view: { width: number; height: number; panX: number; panY: number; zoom: number; turn: number }) {
    const { width, height, panX, panY, zoom, turn } = view;
    const all = [zoom, turn, panX, panY, width, height];
    // The negated comparisons also catch NaN. Returning before lastSent is set keeps a useless
    // view from becoming the measure for the next one.
    if (!(width > 0) || !(height > 0) || !all.every(Number.isFinite)) return;
    lastSent = all;
    send((hub) => hub.sendViewportUpdate(width, height, panX, panY, zoom, turn));
  }

  function publishViewport() {
    const engine = getEngine();
    if (!engine?.getViewPanX || !engine.getViewPanY || !engine.getViewZoom) return;
    const ratio = engineDpr(engine);
    // A missing getter or a scale of 0 counts as 1. With a render width of 1600, a render scale of
    // 1 and a ratio of 2, the width sent is 800. Pans are divided by the ratio alone.
    const scale = (engine.getRenderScale?.() || 1) * ratio;
    sendView({
      width: engine.getRenderWidth() / scale,
      height: engine.getRenderHeight() / scale,
      panX: engine.getViewPanX() / ratio,
      panY: engine.getViewPanY() / ratio,
      zoom: engine.getViewZoom(),
      turn: engine.getViewRotation?.() ?? 0,
    });
  }

  function publishWorkspace() {
    const engine = getEngine();
    // An engine that has no state to give yields null, and nothing is uploaded.
    const workspace = attempt(() => JSON.parse(engine?.getWorkspaceStateJson?.() || 'null'));
    // The ratio goes along because applyWorkspace on the other side needs it to place the
    // artboard.
    if (workspace) send((hub) => hub.uploadWorkspaceState(JSON.stringify({ ...workspace, dpr: engineDpr(engine) })));
  }

  // A name that is missing or only blanks becomes Untitled. The own store is set first and does
  // not wait for the hub.
  function publishDrawingName(given: string | undefined, drawingId: string | undefined) {
    const name = given?.trim() || 'Untitled';
    store.getState().setDrawingName(name);
    send((hub) => hub.updateDrawingName(name, drawingId));
  }

  function applyWorkspace(json: string) {
    const engine = getEngine();
    const given = attempt(() => JSON.parse(json)) as WorkspaceState | null | undefined;
    // Text that parses to a bare number or string is turned away here as well.
    if (!engine || !given || typeof given !== 'object') return;
    // The artboard lies in the pixels of the device that tells of it.
    const factor = engineDpr(engine) / (given.dpr && given.dpr > 0 ? given.dpr : 1);
    const { artboard } = given;
    // Without both coordinates the artboard is passed on as it came.
    const isPlaced = typeof artboard?.x === 'number' && typeof artboard.y === 'number';
    // An artboard at x = 300, told by a device with ratio 2, lies at 150 on one with ratio 1. A
    // ratio that is missing or not above 0 counts as 1.
    const placed = isPlaced ? { ...artboard, x: artboard.x! * factor, y: artboard.y! * factor } : artboard;
    applyWorkspaceSnapshot(engine, { ...given, artboard: placed });
  }

  const workspaceChanged = () => {
    if (!isHost()) return;
    cancelWorkspace?.();
    cancelWorkspace = clock.after(WORKSPACE_MS, () => {
      cancelWorkspace = null;
      // Asked again, because within the 250 ms the room may have been left or given to another
      // host.
      if (isHost()) publishWorkspace();
    });
  };

  const handlers: CollabHandlers = {
    onHostViewport: (view) => show(getEngine(), view),
    onViewportUpdated(view) {
      const { followingUserId, setFolloweeViewport } = store.getState();
      // Views of people who are not being followed are dropped.
      if (!followingUserId || view.senderId !== followingUserId) return;
      const { canvasWidth, canvasHeight, translateX, translateY, scale, rotation = 0 } = view;
      // Kept in the store so that viewportSizeChanged can fit the same view again when the own
      // window changes.
      setFolloweeViewport({ canvasWidth, canvasHeight, translateX, translateY, scale, rotation });
      show(getEngine(), view);
    },
    onWorkspaceState({ json }) {
      // A host who comes to the room from another device finds it there, too.
      if (!isHost() || canvas.isCatchingUp) applyWorkspace(json);
    },
    onDrawingNameChanged(change) {
      const drawingName = bearableName(change.drawingName);
      // The host is the source of the name and does not take it back from the room. A name of
      // which bearableName leaves nothing is ignored.
      if (!isHost() && drawingName) names.renamed({ ...change, drawingName });
    },
    onParticipantJoined() {
      if (isHost()) publishViewport();
    },
    // Everybody hears this, but only the new host goes on, and tells its background and view in
    // place of the former one's.
    onHostChanged() {
      if (!isHost()) return;
      publishWorkspace();
      publishViewport();
    },
  };

  return {
    handlers,
    /** All that the host tells of its drawing at the beginning. A room that is joined has a background already. */
    publish(joined?: { drawingName?: string; drawingId?: string }) {
      const drawing = names.current();
      // What the joined room says goes before the drawing on the canvas.
      publishDrawingName(joined?.drawingName || drawing?.name, joined?.drawingId || drawing?.id);
      if (!joined) publishWorkspace();
      publishViewport();
    },
    // A waiting upload must not reach the next room, and the first view there must go out even if
    // it equals the last one sent here.
    reset() {
      lastSent = null;
      cancelWorkspace?.();
      cancelWorkspace = null;
    },
    on: {
      viewTransformChanged(event: EngineEvents['viewTransformChanged']) {
        // While following, the canvas moves by somebody else's view, which is not sent on as one's
        // own.
        if (store.getState().followingUserId) return;
        const { zoom, rotation: turn = 0, panCssX: panX, panCssY: panY, cssW: width, cssH: height } = event;
        // Measured against the last view sent, not the last event, so slow moves add up: of three
        // pans by 0.2 the first two are held back, and the third, at 0.6, is sent.
        if (lastSent && isSame([zoom, turn, panX, panY, width, height], lastSent)) return;
        sendView({ width, height, panX, panY, zoom, turn });
      },
      viewportSizeChanged() {
        const { followingUserId, followeeViewport } = store.getState();
        if (followingUserId && followeeViewport) show(getEngine(), followeeViewport);
      },
      backgroundChanged: workspaceChanged,
      gridChanged: workspaceChanged,
      artboardChanged: workspaceChanged,
    },
  };
}
