/** What is shown while somebody draws, drags or types. None of it is kept. */
import { isBehind } from './recordLog';
import { mayChange, ownerOf } from './records';
import { eventFrame, type RoomMethods, type Seat, tellOthers } from './room';

const toWatchers = (seat: Seat, strokeId: string, frame: string) => {
  for (const connection of seat.drafts.get(strokeId)?.watchers ?? []) connection.send(frame);
};

/** Takes away what somebody was drawing or dragging; with `all`, also strokes whose record never came. */
export function endLive(seat: Seat, all = false) {
  const itemIds = [...seat.drafts].filter(([, { isOpen }]) => isOpen || all).map(([id]) => id);
  for (const id of itemIds) seat.drafts.delete(id);
  if (itemIds.length > 0) tellOthers(seat, 'StrokesRemoved', { itemIds });
  if (seat.isDragging) endDrag(seat, true);
}

function endDrag(seat: Seat, cancelled: boolean) {
  seat.isDragging = false;
  tellOthers(seat, 'SelectionLiveEnd', { cancelled, senderId: seat.person.id });
}

export const liveMethods = {
  StrokeBegin(seat, strokeId, tool) {
    if (ownerOf(seat.room, strokeId) !== undefined) return;
    // Who is yet to hear what was missed may never hear how this one ended.
    const others = [...seat.room.seats.values()].flatMap((other) =>
      other !== seat && other.connection && !isBehind(other) ? [other.connection] : [],
    );
    seat.drafts.set(strokeId, { isOpen: true, watchers: new Set(others) });
    toWatchers(seat, strokeId, eventFrame('StrokeBegun', { strokeId, tool, senderId: seat.person.id }));
  },
  // Whoever heard of it before its beginning would drop the finished stroke.
  StrokePoints(seat, strokeId, points) {
    const payload = { strokeId, points, senderId: seat.person.id };
    toWatchers(seat, strokeId, eventFrame('StrokePointsReceived', payload));
  },
  StrokeEnd(seat, strokeId, allPoints) {
    const stroke = seat.drafts.get(strokeId);
    if (!stroke) return;
    stroke.isOpen = false;
    toWatchers(seat, strokeId, eventFrame('StrokeEnded', { strokeId, allPoints, senderId: seat.person.id }));
  },
  StrokeReshapeLive(seat, itemId, start, all, points) {
    if (!mayChange(seat, [itemId])) return;
    tellOthers(seat, 'StrokeReshapeLive', { itemId, start, all, points, senderId: seat.person.id });
  },
  TextTyping(seat, textId, box) {
    if (!mayChange(seat, [textId])) return;
    if (ownerOf(seat.room, textId) === undefined) seat.drafts.set(textId, { isOpen: false, watchers: new Set() });
    tellOthers(seat, 'TextTyping', { textId, box, senderId: seat.person.id });
  },
  SelectionLiveTransform(seat, itemIds, pivotX, pivotY, translateX, translateY, scaleX, scaleY, rotation) {
    if (!mayChange(seat, itemIds)) return;
    seat.isDragging = true;
    const move = { pivotX, pivotY, translateX, translateY, scaleX, scaleY, rotation };
    tellOthers(seat, 'SelectionLiveTransform', { itemIds, ...move, senderId: seat.person.id });
  },
  SelectionLiveEnd: endDrag,
} satisfies Partial<RoomMethods>;
