/*
 * Checks how gesture events reach their handlers and how box-shadow styles become view props. The
 * gesture tests pass made-up events to routeVynGesture and record which handlers run. The shadow
 * test reads the props of the returned element, so nothing is rendered.
 */
import { expect, test, vi } from 'vitest';
import { routeVynGesture, type VynGestureEvent, VynGestureType } from './VynGestureHandler';
import { vynShadowFromBoxShadow } from './VynShadow';

const event = (type: VynGestureType, value = 0): VynGestureEvent => ({
  type,
  value,
  ...{ x: 1, y: 2, dx: 3, dy: 4, scale: 1, vx: 0, vy: 0, pointers: 1, rotation: 30 },
});

test.each([
  [VynGestureType.Tap, 'onTap'],
  [VynGestureType.LongTap, 'onLongPress'],
  [VynGestureType.LongPress, 'onLongPress'],
  [VynGestureType.ScrollEnd, 'onPanEnd'],
  [VynGestureType.PinchUpdate, 'onPinchUpdate'],
  [VynGestureType.Begin, null],
])('gesture %d goes to %s', (type, name) => {
  const heard: string[] = [];
  // Every listed handler records its name, so a call too many fails the test as well as a missing
  // one. onGesture hears each event, and before the specific handler.
  const names = ['onTap', 'onLongPress', 'onPanEnd', 'onPinchUpdate', 'onGesture'];
  routeVynGesture(event(type), Object.fromEntries(names.map((each) => [each, () => heard.push(each)])));
  expect(heard).toEqual(name ? ['onGesture', name] : ['onGesture']);
});

test('a track reports its value and phase', () => {
  const onTrackValue = vi.fn();
  routeVynGesture({ ...event(VynGestureType.TrackEnd, 0.5), target: 7 } as VynGestureEvent, { onTrackValue });
  expect(onTrackValue).toHaveBeenCalledExactlyOnceWith(0.5, 'end');
});

// The rows cover text and records: only the first shadow counts, a missing colour becomes opaque
// black, and an inset shadow, a single length or an empty list gives no view.
test.each([
  ['0 4px 12px rgba(0, 0, 0, 0.5), 0 0 3px red', { offsetX: 0, offsetY: 4, blurRadius: 12, shadowColor: '#80000000' }],
  ['1px 2px #abcd1280', { offsetX: 1, offsetY: 2, blurRadius: 0, shadowColor: '#80abcd12' }],
  ['1px 2px', { shadowColor: '#ff000000' }],
  ['inset 0 4px 12px black', null],
  ['12px', null],
  [[{ offsetX: '3', offsetY: 4, color: '#fff' }], { offsetX: 3, offsetY: 4, blurRadius: 0, shadowColor: '#ffffffff' }],
  [[{ offsetX: 0, offsetY: 0, color: -16777216 as never }], { shadowColor: '#ff000000' }],
  [[{ offsetX: 0, offsetY: 0, inset: true }], null],
  [[], null],
])('a shadow view from %o', (boxShadow, expected) => {
  const view = vynShadowFromBoxShadow(boxShadow, 8);
  if (expected) expect(view?.props).toMatchObject({ ...expected, cornerRadius: 8, shadowOpacity: 1 });
  else expect(view).toBeNull();
});
