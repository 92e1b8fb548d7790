/*
 * Tries the reaction layer in a real browser: its labels and counts, when it shows a still emoji,
 * how a float rises and leaves, and how far it may go. The tests share the module-wide
 * reactionsStore, so it is emptied before each. Made-up floats last 60 seconds unless told
 * otherwise, so that they outlast the checks.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { showInRoom } from '#/components/views/RoomPanel/testRoom';
import { collabSettingsStore } from '#/state/live/collabSettings';
import { type FloatingReaction, reactionsStore } from '#/state/live/reactions';
import { riseIn } from './floatPath';
import { ReactionFloatLayer } from './ReactionFloatLayer';

const float = (id: string, more: Partial<FloatingReaction>): FloatingReaction => ({
  id,
  emoji: '👍🏽',
  senderId: id,
  senderName: 'Ada Obi',
  self: false,
  count: 1,
  bornAt: 0,
  durMs: 60_000,
  lane: 0,
  ...more,
});

beforeEach(() => reactionsStore.set('floating', []));

test('a reaction says who sent it and how many there were, and moves where the user likes that', async () => {
  const floats = [
    float('a', { count: 3 }),
    float('b', { self: true, lane: 0.4 }),
    float('c', { emoji: '👎', senderName: 'Zoe', lane: 0.8 }),
    float('d', { senderName: '', shard: true }),
  ];
  reactionsStore.set('floating', floats);
  await showInRoom(<ReactionFloatLayer />);
  for (const words of ['Ada', '×3', 'You', 'Zoe']) {
    await expect.element(page.getByText(words, { exact: true })).toBeInTheDocument();
  }
  // A thumb down has no moving picture, and neither has a piece of a burst.
  const still = async () => {
    // The piece is soon gone.
    reactionsStore.set('floating', floats);
    // Gives the layer a frame to draw the new list before the emoji are counted.
    await new Promise(requestAnimationFrame);
    return page.getByText(/^(👍🏽|👎)$/).elements().length;
  };
  // With animation on, only the thumb down and the shard are text; with it off, all four are.
  await expect.poll(still).toBe(2);
  collabSettingsStore.set('animateReactions', false);
  await expect.poll(still).toBe(4);
  // The setting outlives the test, so it is put back.
  collabSettingsStore.set('animateReactions', true);
});

test('a reaction rises, fades and is gone, and no touch ends in it', async () => {
  await showInRoom(<ReactionFloatLayer />);
  reactionsStore.set('floating', [float('a', { emoji: '👎', durMs: 3000 })]);
  const thumb = page.getByText('👎');
  await expect.element(thumb).toBeInTheDocument();
  const { left, top, height } = thumb.element().getBoundingClientRect();
  // Asks what lies under a point inside the emoji; the layer takes no pointer events, so it must
  // be something else.
  expect(thumb.element().contains(document.elementFromPoint(left + 5, top + height / 2))).toBe(false);
  await expect.poll(() => thumb.element().getBoundingClientRect().top).toBeLessThan(top - 20);
  await expect.poll(() => reactionsStore.get('floating')).toEqual([]);
});

test('reactions end below the blocks at the top of the window', () => {
  // For 800 the room left is 800 - 330 - 160 = 310, less than 0.526 × 800. For 400 it is -50, so
  // the floor of 200 holds.
  expect([800, 400].map(riseIn)).toEqual([310, 200]);
});
