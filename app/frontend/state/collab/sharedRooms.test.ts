/*
 * Checks how the list of shared rooms merges entries of one drawing and where it ends.
 */
import { beforeEach, expect, test } from 'vitest';
import { recordSharedRoom, sharedRoomsStore } from './sharedRooms';

const names = () => sharedRoomsStore.get('rooms').map(({ roomId, drawingName }) => `${roomId} ${drawingName}`);
const room = (roomId: string, drawingName = 'Untitled', drawingId?: string) => ({
  roomId,
  inviteCode: '',
  drawingName,
  drawingId,
});

beforeEach(() => sharedRoomsStore.set('rooms', []));

test('a drawing stands in the list once, under the best name it had', () => {
  recordSharedRoom({ ...room('r1', 'Cells', 'd1'), inviteCode: 'CODE' });
  recordSharedRoom(room('r2'));
  recordSharedRoom(room('r3', 'Untitled', 'd1'));
  // r3 shares the drawing d1 with r1, so it takes its place and inherits both name and code.
  expect(names()).toEqual(['r3 Cells', 'r2 Untitled']);
  expect(sharedRoomsStore.get('rooms')[0]!.inviteCode).toBe('CODE');
  // The room gets to know its drawing later.
  recordSharedRoom(room('r2', 'Leaves', 'd1'));
  expect(names()).toEqual(['r2 Leaves']);
});

test('the oldest room makes room for a new one', () => {
  for (let i = 0; i < 25; i++) recordSharedRoom(room(`r${i}`));
  expect(names()).toHaveLength(24);
  // Of r0 to r24 the list holds 24, so r0 has dropped out.
  expect(names().at(-1)).toBe('r1 Untitled');
});
