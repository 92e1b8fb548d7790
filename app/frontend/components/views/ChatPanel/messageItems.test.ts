/*
 * Checks how a list of messages is cut into runs of one sender, how a time is written, and how the
 * other side of a private conversation is found. The functions are called directly with small
 * made-up messages and rooms.
 */
import { expect, test } from 'vitest';
import type { ChatMessage } from '#/state/collab/collabStore';
import { buildMessageItems, formatTime, peerOf } from './messageItems';

/**
 * The text repeats the id and the time is fixed, so only the sender tells these messages apart.
 */
const message = (id: string, senderId: string, senderName = senderId): ChatMessage => ({
  id,
  senderId,
  senderName,
  text: id,
  sentAt: '2026-05-04T10:00:00Z',
});

test('messages in a row share one header, one tail and one end; private ones have no header', () => {
  const messages = [message('1', 'b'), message('2', 'b'), message('3', 'b'), message('4', 'me')];
  const shape = (isGeneral: boolean) =>
    buildMessageItems(messages, 'me', [], isGeneral).map(({ isMe, showHeader, showTail, runEnd }) =>
      [isMe && 'me', showHeader && 'header', showTail && 'tail', runEnd && 'end'].filter(Boolean).join(' '),
    );
  // A row begins where the sender differs from the message before and ends where the next one
  // differs. 'b' has three in a row: the first gets header and tail, the second nothing, the third
  // the end. The single message of 'me' gets both.
  expect(shape(true)).toEqual(['header tail', '', 'end', 'me header tail end']);
  expect(shape(false)).toEqual(['tail', '', 'end', 'me tail end']);
});

test('what is no date has no time', () => {
  expect(formatTime('soon')).toBe('');
  // A date-time without an offset is read as local time, so 10:05 comes out in whatever time zone
  // the test runs.
  expect(formatTime('2026-05-04T10:05:00')).toMatch(/10:05/);
});

test('somebody who has left keeps the name that the room or a message knows', () => {
  const room = { localUserId: 'me', participants: [], knownNames: { a: 'Ada' } };
  // The other id may stand on either side of the bar. Here it is the first, in the next line the
  // second.
  expect(peerOf('dm:a|me', [], room)).toMatchObject({ id: 'a', name: 'Ada' });
  expect(peerOf('dm:me|z', [message('1', 'z', 'Zoe')], room)).toMatchObject({ id: 'z', name: 'Zoe' });
  // One id alone leaves no second part, so there is no peer.
  expect(peerOf('dm:me', [], room)).toBeNull();
  expect(peerOf('general', [], room)).toBeNull();
});
