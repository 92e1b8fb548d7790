/*
 * Drives the reaction queue through its exported functions under fake timers and reads back what
 * reached the store. The module keeps its queue, remembered lanes and last release time from one
 * test to the next, so the hook after each test empties the floats and lets time pass.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { splitSkinTone, withSkinTone } from './collabSettings';
import { addFloatingReaction, clearFloatingReactions, reactionsStore, removeFloatingReaction } from './reactions';

const react = (emoji: string, senderId = 'a') =>
  addFloatingReaction({ emoji, senderId, senderName: `Name ${senderId}` });
const shown = () => reactionsStore.get('floating').map(({ emoji, count, shard }) => `${emoji}${shard ? '*' : count}`);

// One clock for all of them: the pause after a release outlives a test.
beforeAll(() => void vi.useFakeTimers());
afterAll(() => void vi.useRealTimers());
afterEach(() => {
  clearFloatingReactions();
  // Ten seconds outlast the half second between releases and the 2.2 seconds a lane is remembered,
  // so the next test starts with an immediate release.
  vi.advanceTimersByTime(10_000);
});

test('the first floats at once, the next half a second later', () => {
  react('👍');
  vi.advanceTimersByTime(0);
  expect(shown()).toEqual(['👍1']);
  vi.advanceTimersByTime(100);
  react('🔥');
  vi.advanceTimersByTime(399);
  expect(shown()).toEqual(['👍1']);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual(['👍1', '🔥1']);
  removeFloatingReaction(reactionsStore.get('floating')[0].id);
  expect(shown()).toEqual(['🔥1']);
});

test('a flood becomes one burst, and names who came last', () => {
  // Claps 0 to 5 fill the queue of six; 6 to 9 join the newest, which ends with a count of 5,
  // sender 5 and the name of 9. The 🔥 finds none of its kind waiting and is dropped.
  for (let at = 0; at < 10; at++) react('👏', `${at}`);
  react('🔥');
  vi.advanceTimersByTime(1000);
  expect(shown()).toEqual(['👏1', '👏1', '👏1', '👏1', '👏1', '👏5']);
  expect(reactionsStore.get('floating').at(-1)).toMatchObject({ senderId: '5', senderName: 'Name 9' });

  clearFloatingReactions();
  vi.advanceTimersByTime(500);
  // Six wait and five join the last, whose count of 6 reaches the burst limit: five single floats,
  // then six pieces.
  for (let at = 0; at < 11; at++) react('👏');
  vi.advanceTimersByTime(1000);
  expect(shown().slice(5)).toEqual(Array(6).fill('👏*'));
});

test('floats keep away from each other', () => {
  // Each float draws its duration first, then its lane. The second draws 0.6, then lane 0.5, which
  // is taken; 0.1 lies 0.4 away, more than the gap of 0.28, so 0.9 stays undrawn.
  const drawn = [0.5, 0.5, 0.6, 0.5, 0.1, 0.9];
  vi.spyOn(Math, 'random').mockImplementation(() => drawn.shift() ?? 0);
  react('👍');
  react('👍');
  vi.advanceTimersByTime(0);
  expect(reactionsStore.get('floating').map(({ lane }) => lane)).toEqual([0.5, 0.1]);
  vi.restoreAllMocks();
});

test('only hands take a skin tone', () => {
  expect([withSkinTone('👍', '🏽'), withSkinTone('👍', ''), withSkinTone('💖', '🏽')]).toEqual(['👍🏽', '👍', '💖']);
  expect(splitSkinTone('👍🏽')).toEqual({ base: '👍', tone: '🏽' });
  expect(splitSkinTone('🙂')).toEqual({ base: '🙂', tone: '' });
});
