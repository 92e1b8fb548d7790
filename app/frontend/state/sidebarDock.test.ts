/*
 * Checks through the shared value slots that opening a panel closes the others, that panels stand
 * away from the puck, and that a running test holds its panel only while that is open.
 */
import { expect, test } from 'vitest';
import { getVynData, getVynValue, setVynValue } from '#/native-package';
import { PUCK_CORNER } from './canvas/uiSlots';
import * as dock from './sidebarDock';

const open = () => dock.PANEL_SLOTS.filter((slot) => getVynValue(slot) === 1);

test('one panel at a time', () => {
  dock.setPanelSlots(dock.LAYERS_OPEN);
  dock.openChatPanel();
  expect(open()).toEqual([dock.CHAT_OPEN]);
  expect(getVynValue(dock.ANY_PANEL)).toBe(1);
  expect(getVynData(dock.CHAT_CONVERSATION)).toBe('general');
  dock.setPanelSlots();
  expect(open()).toEqual([]);
  expect(getVynValue(dock.ANY_PANEL)).toBe(0);
});

test.each([
  [0, 'right'],
  [1, 'left'],
  [2, 'right'],
  [2.6, 'left'],
])('with the puck in corner %s panels stand %s', (corner, side) => {
  // The corner is rounded first: 2.6 counts as 3, a right-hand corner, so panels go left.
  setVynValue(PUCK_CORNER, corner);
  expect(dock.getDockSide()).toBe(side);
});

test('a running test keeps its panel only while that is open', () => {
  setVynValue(dock.CBT_QUIZ_ACTIVE, 1);
  expect(dock.cbtSittingHoldsPanel()).toBe(false);
  dock.setPanelSlots(dock.CBT_OPEN);
  expect(dock.cbtSittingHoldsPanel()).toBe(true);
});
