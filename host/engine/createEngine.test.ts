/*
 * Drives the engine through its public handle alone and compares what calls return with what
 * events tell. The first test follows the same places through world units, points and pixels on a
 * single engine, so its steps build on each other. The second compares export sizes before and
 * after unseen ink is added.
 */
import { expect, test } from 'vitest';
import { createEngine } from './createEngine.ts';

/** A canvas of 400 × 300 points whose view is moved, enlarged and turned a quarter. */
function turnedEngine() {
  // Density 2 makes 800 × 600 pixels 400 × 300 points. The listener comes last, so `last` finds
  // only events sent after this setup.
  const engine = createEngine();
  const events: [string, unknown][] = [];
  engine.setDevicePixelRatio(2);
  engine.initGLES(800, 600);
  engine.setRenderScale!(0.5);
  engine.setViewTransform(10, 20, 2, Math.PI / 2);
  engine.setOnEvent((name, payload) => events.push([name, JSON.parse(payload)]));
  return { engine, events, last: (name: string) => events.findLast(([each]) => each === name)?.[1] };
}

test('every unit of the seam, on one turned view', () => {
  const { engine, last } = turnedEngine();
  expect([engine.getRenderWidth(), engine.getRenderHeight(), engine.getRenderScale!()]).toEqual([400, 300, 0.5]);
  // Less the pan and divided by the zoom, the point is (195, 140); turning it back a quarter gives
  // (140, −195).
  expect(engine.screenToWorld(400, 300)).toBe('140,-195');

  const text = engine.addRichText('<p>x</p>', 140, -195, 48, 0, 0, 0, 1, '');
  expect(JSON.parse(engine.getItemWirePayload!(text))).toMatchObject({ x: 70, y: -97.5, fontSize: 48 });

  // The svg is placed by its centre: the payload's corner is (140 − 100, −195 − 50) = (40, −245),
  // halved to (20, −122.5).
  const id = engine.addSvgItem('<svg/>', 140, -195, 200, 100, 'lab://x');
  expect(JSON.parse(engine.getItemInfo(id))).toMatchObject({ x: 140, y: -195, w: 200, h: 100, svg: 1 });
  expect(JSON.parse(engine.getItemWirePayload!(id))).toMatchObject({ x: 20, y: -122.5, width: 100, height: 50 });

  // This call takes the corner, here the one the item already has, and the event is still
  // expected.
  engine.setItemPosition(id, 40, -245);
  const place = { x: 40, y: -245, cssX: 20, cssY: -122.5, width: 200, height: 100 };
  expect(last('itemsTransformed')).toEqual({ items: [{ id, live: false, ...place, rotation: 0 }] });

  engine.flipItem(id, 0, 140, -195);
  expect(last('itemsFlipped')).toMatchObject({ axis: 'h', cx: 70, cy: -97.5 });
  // In remote mode the pivot is given in points already, so it must not be halved again.
  engine.setRemoteApply!(true);
  engine.flipItem(id, 0, 70, -97.5);
  engine.setRemoteApply!(false);
  expect(last('itemsFlipped')).toMatchObject({ cx: 70, cy: -97.5 });

  engine.selectionSelectItem(id);
  expect(engine.exportPixelSize!(0, 0, 0, 0, 0, 1)).toBe('800,600');
  expect(engine.exportPixelSize!(3, 0, 0, 0, 0, 1)).toBe('200,100');

  engine.setViewTransform(10, 20, 2, 0);
  const view = { panX: 10, panY: 20, zoom: 2, rotation: 0, cssW: 400, cssH: 300, panCssX: 5, panCssY: 10 };
  expect(last('viewTransformChanged')).toEqual(view);
});

test('what nobody sees makes an export of everything no larger', () => {
  const engine = createEngine();
  const draw = (x: number) => engine.applyCollabStroke!('pen', '{"width":2}', JSON.stringify([{ x, y: 0 }]));
  draw(0);
  const size = () => engine.exportPixelSize!(1, 0, 0, 0, 0, 1);
  const before = size();
  // The far strokes lie at 5000 and 9000, so counting either would enlarge the export. One is
  // hidden itself, the other is drawn after a layer was hidden.
  engine.setItemVisible(draw(5000), 0);
  engine.setLayerVisible(engine.createLayer('hidden'), 0);
  draw(9000);
  expect(size()).toBe(before);
});
