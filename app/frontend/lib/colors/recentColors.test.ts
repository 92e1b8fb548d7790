/*
 * Checks the stored list of recent colours, first by pushing and seeding directly, then through
 * the engine event that feeds it. The tests read the slot itself, and each starts with it empty.
 */
import { beforeEach, expect, test } from 'vitest';
import { type EngineEventName, getVynData, installEngineEventMux, setVynData } from '#/native-package';
import { applyEngineColor } from './engineColor';
import { pushRecentColor, seedRecentColors } from './recentColors';

const SLOT = 'chrome:recentColors';
const recent = () => JSON.parse(getVynData(SLOT) || '[]');

beforeEach(() => setVynData(SLOT, ''));

test('the newest colour comes first, once, and the sixth falls out', () => {
  setVynData(SLOT, '{"not": "a list"}');
  // '#ABCDEF' replaces '#abcdef', because case does not count, and moves to the front in its new
  // spelling. '#000006' then makes six, and '#000001' falls out.
  for (const hex of ['#000001', '#abcdef', '#000003', '#000004', '#000005', '#ABCDEF', '#000006']) pushRecentColor(hex);
  expect(recent()).toEqual(['#000006', '#ABCDEF', '#000005', '#000004', '#000003']);
  seedRecentColors(['#ffffff']);
  expect(recent()).toHaveLength(5);
});

test('a colour is recent once a stroke has been drawn with it', () => {
  let raise: (name: EngineEventName, payload: string) => void = () => {};
  installEngineEventMux({
    setOnEvent: (listener) => {
      raise = listener!;
    },
  });
  const added = (type: string) => raise('itemAdded', JSON.stringify({ itemId: 7, type }));
  // No colour has been applied yet, so this stroke has none to add.
  added('stroke');
  expect(recent()).toEqual([]);
  applyEngineColor({ setColor() {} }, '#12AB34');
  added('text');
  added('strokeCopy');
  expect(recent()).toEqual([]);
  added('stroke');
  expect(recent()).toEqual(['#12AB34']);
});
