/** What becomes of the stored drawings when a room is entered, shared and left. */
import { apiJson, pathPart } from '#/lib/api';
import { bytesToBase64 } from '#/lib/base64';
import type { CollabRoom } from '#/lib/collab/wire';
import { attempt } from '#/lib/drawingDocument/attempt';
import { readLayers } from '#/lib/drawingDocument/capture';
import type { DocumentItem, VynEngine } from '#/native-package';
import {
  activeDrawing,
  contentKey,
  drawingStore,
  findDrawing,
  patchDrawings,
  renameDrawing,
  setDrawingCollabCode,
  setDrawingCollabHost,
} from '#/state/drawingStore';
import { loadDrawing, storeCanvas } from '#/state/drawings/activeDrawing';
import { buildVynFile } from '#/state/drawings/files/build';
import { enterCollabDrawing, refillCollabDrawing } from '#/state/drawings/roomDrawing';
import { holdSaving } from '#/state/drawings/storedContent';
import { collabStore } from '../collabStore';
import type { RoomDrawings } from './enterRoom';
import type { SharedNames } from './views';

/** The drawing that was open before the room, and comes back after it. */
let preJoinDrawingId: string | null = null;

/**
 * Entering or opening a room wipes the marks of an earlier stay. returnToRoom skips a drawing that
 * has collabLeft, and compares the stored host with the local user to pick between retaking the
 * host seat and joining.
 */
function belongTo(hostId: string, id: string) {
  setDrawingCollabHost(id, hostId);
  patchDrawings([id], { collabLeft: undefined, collabUndone: undefined });
}

export const roomDrawings: RoomDrawings = {
  opened(engine, { inviteCode, hostId }) {
    // Whoever opens a room stays on the same drawing, so an id left from an earlier room must not
    // make leave switch away.
    preJoinDrawingId = null;
    // An app that starts again must know by name what it has shared, else the room gets it twice. Autosave tries again.
    attempt(() => storeCanvas(engine));
    const id = drawingStore.get('activeId');
    if (!id) return;
    setDrawingCollabCode(id, inviteCode);
    belongTo(hostId, id);
  },

  enter(engine: VynEngine, room: CollabRoom) {
    // Read before entering, since the room's drawing may be the active one afterwards.
    const before = activeDrawing();
    const { id } = enterCollabDrawing(engine, room);
    belongTo(room.hostId, id);
    if (!before) return;
    // Coming back into the same room must not make its own drawing the former one. If A was open
    // before room drawing R, and R is active on re-entry, A is taken from R's collabPreJoinId;
    // without one it is null.
    const wasOfRoom =
      before.id === id ||
      before.collabRoomId === room.roomId ||
      Boolean(room.drawingId && before.collabDrawingId === room.drawingId);
    preJoinDrawingId = wasOfRoom ? (before.collabPreJoinId ?? null) : before.id;
  },

  refill: refillCollabDrawing,
  hold: holdSaving,

  keepUndone: (names) => patchDrawings([drawingStore.get('activeId')], { collabUndone: names }),
  undone: () => activeDrawing()?.collabUndone ?? [],

  leave(engine: VynEngine) {
    const id = preJoinDrawingId;
    // Cleared before anything else, so a second call finds nothing and returns false.
    preJoinDrawingId = null;
    const drawing = id ? findDrawing(id) : undefined;
    if (!drawing || drawing.deletedAt || drawing.id === drawingStore.get('activeId')) return false;
    // Not awaited: true tells that loading has begun, and a failure is only logged.
    loadDrawing(engine, drawing.id).catch((error) => console.warn('[collab] the former drawing did not open', error));
    return true;
  },
};

/** Of the open drawing. The canvas may show less. */
export async function storedItems(engine: VynEngine | null): Promise<DocumentItem[]> {
  // The stored text is JSON with another JSON string inside, hence two parses. With no engine or
  // no text the parse throws, which ends as an empty list.
  const text = await engine?.kvGet?.(contentKey(drawingStore.get('activeId')));
  return attempt(() => JSON.parse(JSON.parse(text!).itemsPayloadJson)) ?? [];
}

export const sharedNames: SharedNames = {
  current: () => activeDrawing() ?? null,
  renamed({ drawingName, drawingId }) {
    const drawing = activeDrawing();
    const { roomId } = collabStore.getState();
    // Another drawing may be open when the name arrives; it must keep its own.
    const isRooms = drawing?.collabRoomId === roomId || Boolean(drawingId && drawing?.collabDrawingId === drawingId);
    if (!drawing || !isRooms) return;
    if (drawing.name !== drawingName) renameDrawing(drawing.id, drawingName);
    // Filled in once: an id that is already there stays, as enter recognises the drawing by it.
    if (drawingId && !drawing.collabDrawingId) patchDrawings([drawing.id], { collabDrawingId: drawingId });
  },
};

interface Taken {
  items?: number;
  layers?: number;
  images?: number;
}

/** Fails when the room did not take it. */
export async function uploadRoomDocument(engine: VynEngine, roomId: string, ready: Promise<unknown>) {
  const drawing = activeDrawing();
  const file = drawing && (await buildVynFile(engine, drawing));
  if (!file) throw new Error('There is no drawing to share');
  const layerWires = readLayers(engine).flatMap(({ id }) => {
    const wire = engine.getLayerCollabId?.(id);
    return wire ? [{ layerId: id, wire }] : [];
  });
  // File and layer ids are both taken before this wait, so what changes meanwhile is not in the
  // upload. If ready rejects, nothing is sent.
  await ready;
  const reply = await apiJson<Taken | undefined>(`/collab/rooms/${pathPart(roomId)}/document`, {
    method: 'POST',
    body: JSON.stringify({ base64: bytesToBase64(file), layerWires }),
    isLongWork: true,
  });
  const { items = '?', layers = '?', images = '?' } = reply ?? {};
  console.info(`[StrokeSync] room document: ${Math.round(file.length / 1024)} KB`, { items, layers, images });
}
