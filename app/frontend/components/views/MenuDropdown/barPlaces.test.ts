/*
 * Checks the arithmetic behind the bar without rendering it: wording of elapsed time, place of the
 * people, and distances to the puck.
 */
import { expect, test } from 'vitest';
import { besidePuck, besideTools, placePeople } from './barPlaces';
import { relativeTime } from './relativeTime';

const [SECOND, MINUTE, HOUR] = [1000, 60_000, 3_600_000];

// The rows sit on the rounding edges. 3570 seconds are 59.5 minutes, which round to 60 and so
// become '1 h ago'; a time 5 seconds in the future is raised to 0.
test.each([
  [-5 * SECOND, 'just now'],
  [44 * SECOND, 'just now'],
  [45 * SECOND, '1 min ago'],
  [89 * SECOND, '1 min ago'],
  [90 * SECOND, '2 min ago'],
  [3570 * SECOND, '1 h ago'],
  [23.5 * HOUR - MINUTE, '23 h ago'],
  [23.5 * HOUR, 'yesterday'],
  [36 * HOUR, '2 days ago'],
])('%d ms are "%s"', (ms, text) => {
  expect(relativeTime(1_700_000_000_000, 1_700_000_000_000 + ms)).toBe(text);
});

// 767 and 768 stand on either side of `BP.xl`.
test.each([
  [400, 'bottom', 'title'],
  [577, 'actions', 'actions'],
  [767, 'actions', 'actions'],
  [768, 'title', 'title'],
  [1024, 'actions', 'actions'],
])('in a window %d wide the people stand at "%s", with the title at the bottom at "%s"', (width, top, bottom) => {
  expect([placePeople(width, false), placePeople(width, true)]).toEqual([top, bottom]);
});

test('the actions clear the puck in their corner as far as the title lets them', () => {
  // The three results show the full wish of 162, a title that leaves just 106, and room below
  // zero, which becomes 0.
  const window = { width: 700, height: 900 };
  expect(besidePuck(window, 120, 160)).toBe(162);
  expect(besidePuck(window, 250, 300)).toBe(106);
  expect(besidePuck(window, 400, 300)).toBe(0);
});

test('people at the bottom never cover the puck', () => {
  const window = { width: 412, height: 915 };
  // The left end of the puck's zone, which is 150 wide here.
  const puck = 412 - 150;
  // Flat tools would need 12 + 160 + 8 + 180 = 360, more than 262, so the people go above them.
  // Upright tools, or none, leave them at the edge.
  const places = [
    { tools: { w: 160, h: 40 }, inset: 12, lift: 48 },
    { tools: { w: 40, h: 400 }, inset: 60, lift: 0 },
    { tools: null, inset: 20, lift: 0 },
  ];
  for (const { tools, ...place } of places) {
    expect(besideTools(window, tools)).toEqual({ ...place, maxWidth: puck - place.inset });
  }
});
