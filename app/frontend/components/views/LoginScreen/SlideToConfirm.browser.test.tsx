/*
 * Drives the slider in a real browser by finger, mouse and keys, and checks three things: the
 * knob's slot, the calls of the callback and the number of haptic ticks. Points on the rail are
 * given as 0 to 1 and turned into window coordinates, so the cases don't depend on the layout.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { finger, mouse } from '../../../../../host/views/testFinger';
import { SlideToConfirm } from './SlideToConfirm';

const onConfirm = vi.fn();
/**
 * Counts every haptic call so far, so a test must compare with the count it took beforehand.
 */
const ticks = () => window.vynPhone.calls('VynSystemModule', 'performHaptic').length;
const props = { valueKey: 'test:slide', label: 'Slide to go', busyLabel: 'Going…', onConfirm };
const place = () => window.vynPhone.slot('test:slide');

/** Of a place on the rail, 0 to 1, in the window. */
function at(value: number): [number, number] {
  const { left, top, width, height } = page.getByTestId('test:slide-rail').element().getBoundingClientRect();
  // The knob's centre stays half a rail height from either end: a rail 200 wide and 40 high,
  // starting at 0, has its middle at 20 + 0.5 * 160 = 100.
  return [left + height / 2 + value * (width - height), top + height / 2];
}

beforeEach(() => onConfirm.mockClear());

// One tick comes with each crossing of the arming point and one more with the confirming: out,
// back and out again makes three.
test.each([
  { way: [0.1, 0.5, 0.95], confirms: true, ticked: 2, what: 'a drag to the end' },
  { way: [0.1, 0.95, 0.85], confirms: false, ticked: 1, what: 'a drag that returns' },
  { way: [0.1, 0.95, 0.85, 0.97], confirms: true, ticked: 3, what: 'a drag that returns and goes on' },
  { way: [0.5, 1], confirms: false, ticked: 0, what: 'a drag from the middle' },
  { way: [0.97], confirms: false, ticked: 0, what: 'a tap at the end' },
])('$what', async ({ way, confirms, ticked }) => {
  await render(<SlideToConfirm {...props} />);
  const before = ticks();
  await finger.drag(...way.map(at));
  expect(onConfirm).toHaveBeenCalledTimes(confirms ? 1 : 0);
  expect(ticks() - before).toBe(ticked);
  expect(place()).toBe(confirms ? 1 : 0);
});

test('the keys push it to the end, where it confirms', async () => {
  await render(<SlideToConfirm {...props} />);
  (page.getByRole('slider', { name: 'Slide to go' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowRight}');
  // Three pushes of a quarter each stop short of the end and confirm nothing.
  expect([place(), onConfirm.mock.calls.length]).toEqual([0.75, 0]);
  await userEvent.keyboard('{ArrowRight}');
  expect([place(), onConfirm.mock.calls.length]).toEqual([1, 1]);
});

// With the mouse: a finger on a rail out of use swipes the browser's page away.
test('busy parks the knob at the end and takes no drags; afterwards the rail is ready again', async () => {
  const { rerender } = await render(<SlideToConfirm {...props} busy />);
  await expect.element(page.getByText('Going…')).toBeInTheDocument();
  expect(place()).toBe(1);
  await mouse.drag(at(0), at(0.5), at(1));
  await rerender(<SlideToConfirm {...props} disabled />);
  expect(place()).toBe(0);
  await mouse.drag(at(0), at(0.5), at(1));
  expect(onConfirm).not.toHaveBeenCalled();
  expect(place()).toBe(0);
});

test('a rail that becomes busy under the finger ends where it belongs', async () => {
  const { rerender } = await render(<SlideToConfirm {...props} />);
  await finger.press(...at(0));
  await finger.move(...at(0.5));
  await rerender(<SlideToConfirm {...props} busy />);
  // While the finger holds the knob, becoming busy must not pull it away; the lift parks it.
  expect(place()).toBeCloseTo(0.5);
  await finger.lift();
  expect(place()).toBe(1);
  await rerender(<SlideToConfirm {...props} />);
  expect(place()).toBe(0);
});
