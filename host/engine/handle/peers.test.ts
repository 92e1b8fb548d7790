/*
 * Plays the part of a room towards the engine: strokes that arrive piece by piece, live drags,
 * texts known by a wire id, and input too large to take. What has come of it is read back through
 * getItemWirePayload or itemCount. Two tests build the modules themselves, because the length of a
 * stroke and the drag previews are read straight from there. Where setRemoteApply is used, it is
 * switched on before the first peer call.
 */
import { expect, test, vi } from 'vitest';
import { createModules } from '../assemble.ts';
import { createHandle } from '../createEngine.ts';
import { POINT_SIZE, type StrokeNode } from '../model.ts';
import { listenedEngine } from '../testKit.ts';

/**
 * Gives the JSON text that the peer calls parse. Only x differs from point to point, so a path can
 * be compared by its x values alone.
 */
const points = (...xs: number[]) => JSON.stringify(xs.map((x) => ({ x, y: 0, p: 0.5 })));

test("a peer's stroke grows, ends, takes its final look and is nudged", () => {
  const { engine } = listenedEngine();
  const content = (id: number) => {
    const item = JSON.parse(engine.getItemWirePayload!(id));
    return [item.brushId, item.brushState.width, item.points.map(({ x }: { x: number }) => x).join()];
  };
  engine.setRemoteApply!(true);
  // The stroke has its item id before it has any point. The calls that follow find it by 'wire',
  // not by that id.
  const id = engine.peerStrokeBegin!('wire', 'pen', '{"width":3}', '[]');
  engine.peerStrokeAddPoints!('wire', points(1, 2));
  engine.peerStrokeAddPoints!('wire', points(3));
  expect(content(id)).toEqual(['pen', 3, '1,2,3']);
  expect(engine.peerStrokeEnd!('wire', points(1, 2, 3, 4))).toBe(id);
  engine.peerStrokeFinalize!(id, '{"brushId":"marker","width":9}', points(5, 6, 7));
  expect(content(id)).toEqual(['marker', 9, '5,6,7']);
  // Start 1 with the whole-path flag off keeps the first point and puts the new ones after it:
  // 5,6,7 becomes 5,60,70.
  engine.peerStrokeReshape(id, 1, 0, points(60, 70));
  expect(content(id)).toEqual(['marker', 9, '5,60,70']);
  // No stroke goes by this wire id, so the end makes one from the points it brings. Without points
  // there is nothing to make, and the answer is 0.
  const late = engine.peerStrokeEnd!('unknown', points(8, 9));
  expect(content(late)[2]).toBe('8,9');
  expect(engine.peerStrokeEnd!('never begun', '')).toBe(0);
});

test('what no canvas could bear is refused, and nothing of it stays', () => {
  const { engine } = listenedEngine();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  engine.setRemoteApply!(true);
  const far = '[{"x":1,"y":1},{"x":1e12,"y":1}]';
  const id = engine.applyCollabStroke!('pen', '{}', points(1, 2));
  // Each is too much in its own way: a coordinate of 1e12, a state nested 100,000 deep, a stroke
  // end with that same coordinate, two million characters, a width of 1e300.
  const refused = [
    engine.applyCollabStroke!('pen', '{}', far),
    engine.applyCollabStroke!('pen', `${'{"a":'.repeat(1e5)}1${'}'.repeat(1e5)}`, points(1)),
    engine.peerStrokeEnd!('w', far),
    engine.peerTextApply!('t', 'x'.repeat(2e6), 0, 0, 24, 0, 0, 0, 1, ''),
    engine.peerImageApply!('https://a/b', 0, 0, 1e300, 1, 0, 1),
  ];
  expect(refused).toEqual([0, 0, 0, 0, 0]);
  // Changes to a stroke that is already there must leave it whole when they are refused.
  engine.peerStrokeReshape(id, 0, 1, far);
  engine.applyItemTransform(id, 0, 0, 1e300, 0, 1, 1, 0);
  expect(JSON.parse(engine.getItemWirePayload!(id)).points.map(({ x }: { x: number }) => x)).toEqual([1, 2]);
  expect(engine.itemCount!()).toBe(1);
  expect(warn).toHaveBeenCalled();
  warn.mockRestore();
});

test("a peer's stroke comes to an end, however long it is sent", () => {
  const { context, strokes } = createModules();
  const half = new Float64Array(600_000 * POINT_SIZE);
  const id = strokes.apply('pen', {}, half, 'wire');
  const length = () => (context.drawing.get(id) as StrokeNode).points.length;
  strokes.grow('wire', half);
  // Growing and reshaping would each bring the stroke to 1,200,000 points, and neither changes it.
  // One point more is still taken, so what counts is the length that would result.
  strokes.reshape(id, 600_000, half);
  expect(length()).toBe(half.length);
  strokes.grow('wire', half.subarray(0, POINT_SIZE));
  expect(length()).toBe(half.length + POINT_SIZE);
});

test('several people drag at once, each their own items', () => {
  const modules = createModules();
  const engine = createHandle(modules);
  const [a, b] = [1, 2].map((x) => engine.applyCollabStroke!('pen', '{}', points(x)));
  const shown = () => [...modules.core.previews].map(([id, { tx }]) => [id, tx]);
  const drag = (id: number, tx: number) => engine.applyPeerLiveTransform(`[${id}]`, 0, 0, tx, 0, 1, 1, 0);
  drag(a, 10);
  drag(b, 5);
  // The second drag of the same item replaces its preview, 12 and not 10 + 12, and leaves the
  // other item's alone.
  drag(a, 12);
  expect(shown()).toEqual([
    [a, 12],
    [b, 5],
  ]);
  engine.endPeerLiveTransform!(0);
  expect(shown()).toEqual([]);
});

test('a text of a room is found by its wire id; both ways to write colours are read', () => {
  const { engine } = listenedEngine();
  const read = (id: number) => JSON.parse(engine.getItemWirePayload!(id));
  engine.setRemoteApply!(true);
  const id = engine.peerTextApply!('t-1', 'a\nb', 1, 2, 24, 255, 51, 0, 1, '');
  expect(read(id)).toMatchObject({ html: 'a\nb', r: 1, g: 0.2, b: 0, a: 1 });
  // The same wire id changes the text that is there, so the same item id comes back. These colour
  // parts are fractions already, while the 51 above was divided by 255 to give 0.2.
  expect(engine.peerTextApply!('t-1', '<p>c<img src=x onerror=alert(1)></p>', 3, 4, 30, 1, 0.2, 0, 0.5, '')).toBe(id);
  expect(read(id)).toMatchObject({ html: '<p>c</p>', x: 3, y: 4, fontSize: 30, r: 1, g: 0.2, a: 0.5 });
  engine.peerTextRemove('t-1');
  expect(engine.itemCount!()).toBe(0);
});
