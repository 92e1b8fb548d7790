/*
 * Checks the view through its public members. A helper builds a view with a given surface and
 * density and collects the zoom of every report, so the tests can tell a refused or withheld
 * change from one that was announced.
 */
import { expect, test } from 'vitest';
import { ViewState } from './view.ts';

function viewOf(width: number, height: number, dpr: number) {
  const reports: number[] = [];
  const view = new ViewState(({ zoom }) => reports.push(zoom));
  view.setDpr(dpr);
  view.setSurface(width, height);
  return { view, reports };
}

test("a followed view shows the sender's middle in the middle, as large as fits", () => {
  const sender = viewOf(800, 600, 2).view;
  sender.set(37, -80, 1.5, 0.7);
  const { view } = viewOf(300, 900, 3);
  // The sender's surface is 400 by 300 CSS pixels and this one 100 by 300, so width decides the
  // fit: 100 / 400. The pan is halved because the sender's density is 2.
  view.follow(400, 300, 37 / 2, -80 / 2, 1.5, 0.7);
  expect(view.zoom).toBeCloseTo(1.5 * (100 / 400));
  expect(view.centre().x).toBeCloseTo(sender.centre().x);
  expect(view.centre().y).toBeCloseTo(sender.centre().y);
});

test('a gesture reports once at its end, or at each frame when somebody follows', () => {
  const { view, reports } = viewOf(100, 100, 1);
  const pinch = () => {
    view.beginGesture();
    for (const zoom of [2, 3, 1000]) view.set(0, 0, zoom, 0);
    view.endGesture();
    // Empties the list as well, so the second pinch starts from nothing.
    return reports.splice(0);
  };
  expect(pinch()).toEqual([64]);
  view.streams = true;
  expect(pinch()).toEqual([2, 3, 64]);
});

test('an item out of sight is brought into view, one in sight leaves the view alone', () => {
  const { view, reports } = viewOf(200, 200, 2);
  view.bringIntoView({ minX: 10, minY: 10, maxX: 20, maxY: 20 });
  expect(reports).toEqual([]);
  // At density 2 the box is 800 pixels wide; fitted into 160 of the 200, it lies from 20 to 180.
  view.bringIntoView({ minX: 1000, minY: 0, maxX: 1400, maxY: 10 });
  const left = view.toSurface(1000, 0);
  const right = view.toSurface(1400, 10);
  expect(left.x).toBeGreaterThan(0);
  expect(right.x).toBeLessThan(200);
});

test('a place where no number moves on is not looked at, whoever sends it', () => {
  const { view, reports } = viewOf(400, 300, 2);
  view.set(0, 6e18, 1, 0);
  view.follow(400, 300, -6e18, 0, 1, 0);
  // Zoom stops at 0.01, which would still need a pan of about -3e14, so the move is refused.
  view.bringIntoView({ minX: 1e16, minY: 0, maxX: 2e16, maxY: 1 });
  expect([view.panX, view.panY, reports]).toEqual([0, 0, []]);
  view.set(1e12, 0, 1, 0);
  expect(view.panX).toBe(1e12);
});
