/** The drawing that belongs to a room. */
import { attempt } from '#/lib/drawingDocument/attempt';
import type { VynEngine } from '#/native-package';
import { emitDrawingLeft } from '../canvas/canvasSignals';
import { type DrawingMeta, drawingStore, patchDrawings } from '../drawingStore';
import { clearCanvas, createOpen, expectFromRoom, markOpen, storeCanvas } from './activeDrawing';

export interface CollabRoom {
  roomId: string;
  drawingId?: string | null;
  inviteCode?: string | null;
  drawingName?: string | null;
}

function findRoomDrawing({ roomId, drawingId }: CollabRoom): DrawingMeta | undefined {
  const drawings = drawingStore.get('list').filter(({ deletedAt }) => !deletedAt);
  return (
    (drawingId && drawings.find(({ id }) => id === drawingId)) ||
    (drawingId && drawings.find(({ collabDrawingId }) => collabDrawingId === drawingId)) ||
    drawings.find(({ collabRoomId }) => collabRoomId === roomId)
  );
}

/** Empties the canvas of the room's drawing, which the room then fills anew. */
export function refillCollabDrawing(engine: VynEngine) {
  // A full disk keeps an older state, and the room has the rest.
  attempt(() => storeCanvas(engine));
  clearCanvas(engine);
  const id = drawingStore.get('activeId');
  if (id) expectFromRoom(engine, id);
}

/** Opens the room's drawing on an empty canvas, which the room then fills. */
export function enterCollabDrawing(engine: VynEngine, room: CollabRoom): { id: string; previousId: string } {
  storeCanvas(engine, true);
  const previousId = drawingStore.get('activeId');
  clearCanvas(engine);
  emitDrawingLeft();
  const { roomId, drawingId, inviteCode, drawingName } = room;
  const known = findRoomDrawing(room);
  if (!known) {
    const id = createOpen(drawingName || 'Shared drawing', drawingStore.get('currentFolderId'));
    patchDrawings([id], {
      collabRoomId: roomId,
      collabDrawingId: drawingId || undefined,
      collabPreJoinId: previousId,
      collabCode: inviteCode ?? null,
    });
    return { id, previousId };
  }
  markOpen(known.id);
  expectFromRoom(engine, known.id);
  if (known.id !== drawingId) {
    patchDrawings([known.id], {
      collabRoomId: roomId,
      collabDrawingId: known.collabDrawingId || drawingId || undefined,
      collabPreJoinId: previousId && previousId !== known.id ? previousId : known.collabPreJoinId,
      collabCode: inviteCode ?? known.collabCode,
      name: drawingName && drawingName !== 'Untitled' ? drawingName : known.name,
    });
  }
  return { id: known.id, previousId };
}
