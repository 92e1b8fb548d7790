/*
 * Drives the engine through pointer input in a browser and judges it by its state, its events and
 * its pixels. Each test gets a canvas of its own, opened before it and closed after it. Input
 * comes either from touch, pen and drag, which are awaited, or from madePointer, whose function is
 * called without waiting and can be given times and pressure. Reading events with take uses them
 * up, so a later check sees what came since. Where timing decides, the tests set it themselves,
 * with mocked time stamps, given times, or delays that are very short or very long.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TOOL_MODE } from '#/native-package/engineCodes';
import {
  difference,
  drag,
  madePointer,
  nextFrame,
  openCanvas,
  paintedPixels,
  pen,
  shownPixels,
  touch,
} from '../testCanvas';

let canvas: ReturnType<typeof openCanvas>;

beforeEach(() => {
  canvas = openCanvas();
});

afterEach(() => canvas.close());

const rest = (ms: number) => new Promise((done) => setTimeout(done, ms));
/** The page shows the test's window a little smaller: places come back with noise. */
const rounded = (fields: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [
      name,
      typeof value === 'number' ? Math.round(value * 100) / 100 : value,
    ]),
  );
/**
 * The engine answers with both numbers in one string, parted by a comma.
 */
const worldAt = (x: number, y: number) => canvas.engine.screenToWorld(x, y).split(',').map(Number);

test('one finger draws, and a second one turns a stroke just begun into a pinch', async () => {
  const { engine, names } = canvas;
  await drag([50, 50], [90, 60], [140, 80]);
  expect(names()).toEqual(expect.arrayContaining(['strokeStateChanged', 'itemAdded']));
  expect(engine.itemCount!()).toBe(1);

  // The first finger has moved by just 4 when the second comes down, so the stroke it began is
  // given up and the count below stays at 1.
  await touch('touchStart', [100, 300]);
  await touch('touchMove', [104, 300]);
  await touch('touchStart', [104, 300], [200, 300]);
  await touch('touchMove', [94, 300], [210, 300]);
  // x = 152 is midway between 94 and 210, and (152, 300) is also the middle of the next two
  // places. There the fingers are some 282 apart instead of 116, about 2.4 times as far, which is
  // why the zoom must be above 2.
  const [x, y] = worldAt(152, 300);
  await touch('touchMove', [20, 250], [284, 350]);
  await touch('touchEnd');
  expect(engine.itemCount!()).toBe(1);
  expect(engine.getViewZoom!()).toBeGreaterThan(2);
  // The place between the fingers stays between them.
  const [atX, atY] = worldAt(152, 300);
  expect(Math.hypot(atX - x, atY - y)).toBeLessThan(1);
  expect(names()).toContain('viewTransformChanged');
});

test('what a tap opens under the finger is not pressed by it', async () => {
  const menu = document.createElement('button');
  menu.style.cssText = 'position:fixed;inset:0';
  const pressed = vi.fn();
  menu.addEventListener('click', pressed);
  // The button covers the page while pointerup is still being handled, before the browser sends
  // the click that belongs to the same tap. That click is the one that must not reach it.
  window.addEventListener('pointerup', () => document.body.append(menu), { once: true });
  await touch('touchStart', [120, 140]);
  await touch('touchEnd');
  // Gives a late click of the first tap time to arrive. Without the wait it could be mistaken for
  // the click of the second tap.
  await rest(50);
  expect(menu.isConnected).toBe(true);
  // The next tap is the menu's own.
  await touch('touchStart', [120, 140]);
  await touch('touchEnd');
  await expect.poll(() => pressed).toHaveBeenCalled();
  menu.remove();
  expect(pressed).toHaveBeenCalledOnce();
});

test('tapping and cancelled fingers leave nothing on the canvas', async () => {
  const { engine, take, names } = canvas;
  // On a busy machine a tap lasts longer than one may.
  const clock = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(10_000);
  await touch('touchStart', [100, 200], [160, 200], [220, 200]);
  await touch('touchEnd');
  clock.mockRestore();
  expect(take().find(({ name }) => name === 'multiFingerTap')?.text).toBe('{"count":3}');

  await touch('touchStart', [100, 200]);
  await touch('touchMove', [200, 220]);
  // Makes sure that a stroke was under way. Otherwise the empty canvas after the cancel would
  // prove nothing.
  expect(engine.isAnyGestureActive()).toBe(1);
  await touch('touchCancel');
  expect(names()).not.toContain('itemAdded');
  expect(engine.itemCount!()).toBe(0);
});

test('a hand that rests and then draws gets its line; one that lifts has held what lies there, or made a dot', async () => {
  const { engine, take } = canvas;
  // The number of points in each stroke, in the order drawn: [3, 3, 1] is two lines and a dot.
  const drawn = () => JSON.parse(engine.getAllStrokesPayload!()).map(({ points }: { points: [] }) => points.length);
  const press = () => take().find(({ name }) => name === 'longPress');
  const [finger, tip] = [madePointer('touch'), madePointer('pen', 8)];
  finger('down', [100, 200], { time: 1000 });
  finger('move', [150, 200], { time: 1010 });
  finger('move', [250, 200], { time: 1020 });
  finger('up', [250, 200], { time: 1030 });
  engine.setLongPressDelay!(0.05);
  finger('down', [150, 200], { time: 2000 });
  // The finger lies on the first line for longer than the delay, yet nothing is decided while it
  // is down: no gesture is active, and the moves that follow still make a line of three points.
  await rest(100);
  expect(engine.isAnyGestureActive()).toBe(0);
  finger('move', [150, 240], { time: 2100 });
  finger('move', [150, 280], { time: 2110 });
  finger('up', [150, 280], { time: 2120 });
  expect(press()).toBeUndefined();
  expect(drawn()).toEqual([3, 3]);

  finger('down', [250, 300], { time: 3000 });
  // No real time passes between these two calls. The given times, 100 apart, make this a long
  // press, and since nothing lies here the finger leaves a dot as well.
  finger('up', [250, 300], { time: 3100 });
  expect(JSON.parse(press()!.text)).toEqual({ x: 250, y: 300, dpr: 1 });
  expect(drawn()).toEqual([3, 3, 1]);

  // The same press on the first line, which runs along y = 200, selects that line and leaves no
  // dot.
  finger('down', [200, 200], { time: 4000 });
  finger('up', [200, 200], { time: 4100 });
  expect(press()).toBeDefined();
  expect(engine.selectionCount!()).toBe(1);
  expect(drawn()).toHaveLength(3);

  // A pen that shades a dot.
  engine.setToolMode(TOOL_MODE.Draw);
  tip('down', [200, 200], { time: 5000 });
  // The tip stays within 2 units: x changes between 200 and 202, y runs from 200 to 202. It is
  // down as long as a long press and above a line, but these small moves make it a stroke.
  for (let i = 0; i < 6; i++) tip('move', [200 + (i % 2) * 2, 200 + (i % 3)], { time: 5100 + i });
  tip('up', [200, 200], { time: 5200 });
  expect(press()).toBeUndefined();
  expect(drawn()).toHaveLength(4);
});

// Each row holds the pointer type, a name for the title, the button number that the events carry,
// and how many lines must result.
test.each([
  ['pen', 'the tip', 0, 1],
  ['pen', 'a button on the barrel', 2, 1],
  ['pen', 'the other button', 1, 1],
  ['pen', 'the far end', 5, 0],
  ['mouse', 'the left button', 0, 1],
  ['mouse', 'the right button', 2, 0],
  ['mouse', 'the wheel', 1, 0],
  ['mouse', '"Back"', 3, 0],
  ['mouse', '"Forward"', 4, 0],
] as const)('a %s with %s draws or not', (pointerType, _, button, lines) => {
  vi.spyOn(Element.prototype, 'setPointerCapture').mockImplementation(() => {});
  for (const [type, clientX] of [
    ['pointerdown', 100],
    ['pointermove', 200],
    ['pointerup', 200],
  ] as const) {
    const details = { pointerType, button, pointerId: 7, clientX, clientY: 200, bubbles: true };
    document.querySelector('canvas')!.dispatchEvent(new PointerEvent(type, details));
  }
  vi.restoreAllMocks();
  expect(canvas.engine.itemCount!()).toBe(lines);
});

test('a tap that has closed something draws nothing, and a line that has is whole', () => {
  const { engine } = canvas;
  const finger = madePointer('touch');
  finger('down', [100, 200]);
  // Called while the finger is down, so it concerns the touch under way: lifted without a move,
  // this one leaves nothing.
  engine.spendTap!();
  finger('up', [100, 200]);
  expect(engine.itemCount!()).toBe(0);
  finger('down', [100, 200]);
  // Spent in the same way, but this finger moves on. The line must then have all three points, the
  // one from before the call included.
  engine.spendTap!();
  finger('move', [150, 200]);
  finger('move', [200, 200]);
  finger('up', [200, 200]);
  // A plain tap afterwards makes a dot again, so a spent tap does not reach beyond its own touch.
  finger('down', [100, 200]);
  finger('up', [100, 200]);
  expect(JSON.parse(engine.getAllStrokesPayload!()).map(({ points }: { points: [] }) => points.length)).toEqual([3, 1]);
});

test('Undo in the middle of a line takes that one back, and leaves the one before', () => {
  const { engine } = canvas;
  const pen = madePointer('pen');
  // between runs while the pen is down, after the first move, so that more input of the same
  // stroke follows it.
  const line = (y: number, between = () => {}) => {
    pen('down', [100, y]);
    pen('move', [150, y]);
    between();
    pen('move', [200, y]);
    pen('up', [200, y]);
  };
  line(200);
  const first = engine.getAllStrokesPayload!();
  // The move and the lift after Undo must not begin the line anew. The payload is compared as a
  // whole, so the earlier line may not change either, and the line at 300 then shows that the pen
  // draws again.
  line(250, engine.undoLayerOp);
  expect(engine.getAllStrokesPayload!()).toBe(first);
  line(300);
  expect(engine.itemCount!()).toBe(2);
});

test('a button makes another brush of the pen until it moves on, and the line keeps that one', () => {
  const { engine } = canvas;
  const brushes: { id: string; name: string }[] = JSON.parse(engine.getBrushesJson());
  const [first, mask] = ['Pen', 'Soft Mask'].map((wanted) => brushes.find(({ name }) => name === wanted)!.id);
  engine.selectBrush(first);
  const tip = madePointer('pen');
  tip('down', [100, 200]);
  // Between the touch and the first move the stroke still takes on another brush. The change back
  // comes after two moves and is too late for it: the stroke keeps the mask and has all four
  // points.
  engine.selectBrush(mask);
  tip('move', [150, 200]);
  tip('move', [200, 200]);
  engine.selectBrush(first);
  tip('move', [250, 200]);
  tip('up', [250, 200]);
  const [{ brushId, points }] = JSON.parse(engine.getAllStrokesPayload!());
  expect([brushId, points.length]).toEqual([mask, 4]);
});

test('a pen moves the artboard by its frame, where that is wanted, and draws everywhere else', () => {
  const { engine } = canvas;
  engine.setArtboardCustomSize(200, 100);
  // The board now spans x from 50 to 250 and y from 200 to 300.
  engine.setArtboardPosition!(50, 200);
  engine.setArtboardEnabled(1);
  const tip = madePointer('pen');
  const pull = (x: number, y: number) => {
    tip('down', [x, y]);
    tip('move', [x + 20, y + 30]);
    tip('up', [x + 20, y + 30]);
    const { artboard } = JSON.parse(engine.getWorkspaceStateJson!());
    return [Math.round(artboard.x), Math.round(artboard.y), engine.itemCount!()];
  };
  // The pen comes down 2 inside the left edge, well within reach of the frame, but dragging is not
  // switched on yet, so it draws.
  expect(pull(52, 250)).toEqual([50, 200, 1]);
  engine.setArtboardDragEnabled!(true);
  expect(pull(52, 250)).toEqual([70, 230, 1]);
  // The board has moved by (20, 30) and spans 70 to 270 and 230 to 330. This press is in its
  // middle, 50 from the nearest edge, and the next one is 30 to the left of it: both are out of
  // the frame's reach and draw.
  expect(pull(170, 280)).toEqual([70, 230, 2]);
  expect(pull(40, 230)).toEqual([70, 230, 3]);
});

test('what is selected can be moved slowly, a little, and after a rest', async () => {
  const { engine } = canvas;
  const id = engine.addSvgItem('<svg xmlns="http://www.w3.org/2000/svg"/>', 150, 200, 100, 100, '');
  engine.setToolMode(TOOL_MODE.Select);
  engine.setLongPressDelay!(0.05);
  await touch('touchStart', [150, 200]);
  // A way of 6 is short enough to be taken for a tap, and the rest after it outlasts the long
  // press delay. The item must still end up 6 further on.
  await touch('touchMove', [156, 200]);
  await rest(100);
  await touch('touchEnd');
  expect(rounded(JSON.parse(engine.getItemInfo(id)))).toMatchObject({ x: 156 });
  await touch('touchStart', [150, 200]);
  // This time the rest comes before the move. From 156 a way of 40 leads to 196.
  await rest(100);
  await touch('touchMove', [190, 200]);
  await touch('touchEnd');
  expect(rounded(JSON.parse(engine.getItemInfo(id)))).toMatchObject({ x: 196 });
});

test('a palm that rests between two lines does nothing, and a broad finger that moves on draws its whole way', async () => {
  const { engine, names } = canvas;
  const line = async (y: number) => {
    await pen('mousePressed', [100, y]);
    await pen('mouseMoved', [200, y]);
    await pen('mouseReleased', [200, y]);
  };
  const clock = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(10_000);
  await line(200);
  engine.setLongPressDelay!(0.05);
  // A second after the pen a finger may draw again, so the time since the pen is not what holds
  // this touch back. Its breadth, the third number, and its short way are.
  clock.mockReturnValue(11_000);
  await touch('touchStart', [150, 200, 10]);
  // It comes down with its edge first, and never lies quite still.
  await touch('touchMove', [151, 201, 35]);
  clock.mockReturnValue(12_000);
  await touch('touchMove', [165, 205, 35]);
  await touch('touchEnd');
  await line(210);
  expect(engine.itemCount!()).toBe(2);
  expect(engine.selectionCount!()).toBe(0);
  expect(names()).not.toContain('longPress');

  clock.mockReturnValue(13_000);
  // Just as broad as the palm, but it goes on for 100 units. The points from before it had gone
  // far enough must be in the line as well, so all five are expected.
  await drag([100, 300, 35], [110, 310, 35], [120, 300, 35], [150, 300, 35], [200, 300, 35]);
  clock.mockRestore();
  const { points } = JSON.parse(engine.getAllStrokesPayload!())[2];
  expect(points.map(({ x }: { x: number }) => Math.round(x))).toEqual([100, 110, 120, 150, 200]);
});

test('a line held still becomes straight, and one that goes on after a pause is drawn to its end', async () => {
  const { engine } = canvas;
  const places = ({ points }: { points: { x: number; y: number }[] }) =>
    points.map(({ x, y }) => `${Math.round(x)},${Math.round(y)}`);
  const drawn = () => places(JSON.parse(engine.getActiveStrokePayload!()));
  // Both rounds draw the same bent line and hold it until it is straight. The first then ends 3.6
  // units from the held place, which counts as a tremble and is dropped. The second goes on for
  // 100, which brings the drawn points back.
  for (const end of [
    [223, 102],
    [220, 200],
  ] as [number, number][]) {
    engine.setDrawAndHoldDelay!(0.05);
    await pen('mousePressed', [100, 100]);
    for (const place of [
      [140, 104],
      [220, 100],
    ] as [number, number][]) {
      await pen('mouseMoved', place);
      // Waits until the engine has taken in the point before sending the next. An array turned
      // into a string reads "140,104", the form that places gives.
      await expect.poll(() => drawn().at(-1)).toBe(String(place));
    }
    // The point at (140, 104) lies 4 beside the line from (100, 100) to (220, 100). Once it is
    // gone, the stroke has become straight.
    await expect.poll(drawn).not.toContain('140,104');
    // However busy the machine is, the end is no pause.
    engine.setDrawAndHoldDelay!(10);
    await pen('mouseMoved', end);
    await pen('mouseReleased', end);
  }
  const [straight, whole] = JSON.parse(engine.getAllStrokesPayload!());
  expect(places(straight).at(-1)).toBe('220,100');
  expect(places(whole)).toEqual(expect.arrayContaining(['140,104', '220,100', '220,200']));
});

test('the palm does nothing while a pen draws', () => {
  const { engine } = canvas;
  const [tip, palm] = [madePointer('pen'), madePointer('touch', 8)];
  tip('down', [100, 100]);
  tip('move', [130, 110], { pressure: 0.9 });
  palm('down', [300, 400]);
  palm('move', [330, 430]);
  tip('move', [170, 120], { pressure: 0.9 });
  palm('up', [330, 430]);
  tip('up', [170, 120]);
  const drawn: { points: { p: number }[] }[] = JSON.parse(engine.getAllStrokesPayload!());
  // Pressure in tenths: the first point has the 0.5 of a pointer that was given none, the others
  // 0.9. Had the palm been let in, there would be a further stroke or further points.
  expect(drawn.map(({ points }) => points.map(({ p }) => Math.round(p * 10)))).toEqual([[5, 9, 9]]);
  expect(drawn[0].points.at(-1)).toMatchObject({ x: 170, y: 120 });
  // Two pointers are down at once here, yet a pen and a palm make no pinch.
  expect(engine.getViewZoom!()).toBe(1);
});

test('the palm does not draw right after the pen was lifted', async () => {
  const { engine } = canvas;
  // The clock stands still, so the drag below comes at the very moment the pen was lifted and is
  // ignored. The same drag a second later draws.
  const clock = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(10_000);
  await pen('mousePressed', [100, 100]);
  await pen('mouseMoved', [130, 110]);
  await pen('mouseReleased', [130, 110]);
  await drag([300, 400], [330, 430], [350, 440]);
  expect(engine.itemCount!()).toBe(1);
  clock.mockReturnValue(11_000);
  await drag([300, 400], [330, 430], [350, 440]);
  expect(engine.itemCount!()).toBe(2);
  clock.mockRestore();
});

test('two fingers that move side by side move the canvas as far, and neither zoom nor turn it', async () => {
  const { engine } = canvas;
  await touch('touchStart', [200, 300], [300, 300]);
  // Both fingers go equally far left and down, so they stay 100 apart and level. The view must
  // follow by the full 60, with nothing lost to the way it took to recognise the gesture.
  for (const way of [15, 30, 45, 60]) await touch('touchMove', [200 - way, 300 + way], [300 - way, 300 + way]);
  await touch('touchEnd');
  const view = { panX: engine.getViewPanX!(), panY: engine.getViewPanY!(), zoom: engine.getViewZoom!() };
  expect(rounded({ ...view, rotation: engine.getViewRotation!() })).toEqual({
    panX: -60,
    panY: 60,
    zoom: 1,
    rotation: 0,
  });
});

test('two fingers that zoom past the limit hold the picture where it is', async () => {
  const { engine } = canvas;
  // Begins just below the limit of 64. The fingers go from 100 to 200 apart, which would double
  // the zoom to 120, so the limit is reached before the place is noted.
  engine.setViewTransform(0, 0, 60, 0);
  await touch('touchStart', [100, 300], [200, 300]);
  await touch('touchMove', [90, 300], [210, 300]);
  await touch('touchMove', [50, 300], [250, 300]);
  const [x, y] = worldAt(150, 300);
  expect(engine.getViewZoom!()).toBe(64);
  // The fingers spread further around the same middle, 150. The zoom cannot follow, and the canvas
  // must not slide instead: at zoom 64, 0.05 units are about 3 pixels.
  await touch('touchMove', [10, 300], [290, 300]);
  expect(engine.getViewZoom!()).toBe(64);
  const [atX, atY] = worldAt(150, 300);
  expect(Math.hypot(atX - x, atY - y)).toBeLessThan(0.05);
  await touch('touchEnd');
});

test('a pen on a layer that takes no ink is told why, but two fingers only move the view', async () => {
  const { engine, take } = canvas;
  // Gives the refusals since the last reading and drops the other events.
  const refusals = () => take().flatMap(({ name, text }) => (name === 'strokeRefused' ? JSON.parse(text) : []));
  const layer = engine.activeLayerId();
  engine.setLayerVisible(layer, 0);
  await drag([100, 200], [150, 200], [250, 200]);
  expect(refusals()).toEqual([{ layer, why: 'hidden' }]);
  // The layer stays hidden and is now locked as well. Of the two reasons, the last check expects
  // the lock to be named.
  engine.setLayerLocked(layer, 1);
  // The first finger begins as if to draw, and the second turns it into a pinch. A refusal must
  // not be reported before it is clear that a stroke was meant.
  await touch('touchStart', [100, 300]);
  await touch('touchMove', [104, 300]);
  await touch('touchStart', [104, 300], [200, 300]);
  await touch('touchMove', [60, 300], [240, 300]);
  await touch('touchEnd');
  expect([refusals(), engine.itemCount!()]).toEqual([[], 0]);
  await drag([100, 200], [150, 200], [250, 200]);
  expect(refusals()).toEqual([{ layer, why: 'locked' }]);
});

test('what lies on a locked layer is out of reach of every tool', async () => {
  const { engine } = canvas;
  // A held finger can select too. With that switched off, just the tools named below are tried.
  engine.setLongPressEnabled!(false);
  await drag([100, 200], [150, 200], [250, 200]);
  const before = engine.getAllStrokesPayload!();
  const layer = engine.activeLayerId();
  engine.setLayerLocked(layer, 1);
  engine.setToolMode(TOOL_MODE.Select);
  // Both places are the same, so this is a tap on the line, and the lasso after it goes all the
  // way round the line.
  await drag([150, 200], [150, 200]);
  engine.setLassoMode(1);
  await drag([60, 130], [290, 130], [290, 270], [60, 270]);
  expect(engine.selectionCount!()).toBe(0);
  engine.setToolMode(TOOL_MODE.Nudge);
  await drag([150, 200], [150, 230], [150, 260]);
  expect(engine.getAllStrokesPayload!()).toBe(before);

  // The counter-check: the same nudge now changes the line, so the path did meet it and the lock
  // was what held it back.
  engine.setLayerLocked(layer, 0);
  await drag([150, 200], [150, 230], [150, 260]);
  expect(engine.getAllStrokesPayload!()).not.toBe(before);
});

test('a lasso selects, and what is selected moves, grows from the opposite side and turns', async () => {
  const { engine } = canvas;
  engine.setLongPressEnabled!(false);
  const id = engine.addSvgItem('<svg xmlns="http://www.w3.org/2000/svg"/>', 150, 200, 100, 60, '');
  const info = () => rounded(JSON.parse(engine.getItemInfo(id)));
  engine.setToolMode(TOOL_MODE.Select);
  engine.setLassoMode(1);
  await drag([60, 130], [250, 130], [250, 270], [60, 270]);
  expect(engine.selectionCount!()).toBe(1);

  await drag([150, 200], [160, 210], [180, 230]);
  expect(info()).toMatchObject({ x: 180, y: 230, w: 100, h: 60 });
  // The right side is at 180 + 50 = 230 and is pulled 50 outwards. The left side stays at 130, so
  // the width becomes 150 and the middle moves to 205.
  await drag([230, 230], [250, 230], [280, 230]);
  expect(info()).toMatchObject({ x: 205, y: 230, w: 150, h: 60 });
  // The handle above the frame, led a quarter round.
  await drag([205, 172], [250, 190], [263, 230]);
  expect(info().rotation).toBe(1.57);
  // The right side is below now: stretched along the item's own axis.
  await drag([205, 305], [205, 320], [205, 355]);
  expect(info()).toMatchObject({ w: 200, h: 60, y: 255 });
  // One step takes back the whole last drag, however many moves it had.
  engine.undoLayerOp!();
  expect(info()).toMatchObject({ w: 150, y: 230 });
});

test('a selected item moves when it is taken in the middle, however small it is', async () => {
  const { engine } = canvas;
  const id = engine.addSvgItem('<svg xmlns="http://www.w3.org/2000/svg"/>', 150, 200, 12, 12, '');
  engine.setToolMode(TOOL_MODE.Select);
  engine.selectionSelectItem(id);
  // The corners are just 6 from the middle in x and y, nearer than a finger can aim. The width
  // that stays 12 shows that this grip moved the item and did not stretch it.
  await drag([150, 200], [170, 200], [250, 200]);
  expect(rounded(JSON.parse(engine.getItemInfo(id)))).toMatchObject({ x: 250, y: 200, w: 12 });
});

test('a tap on what shows through the empty part of a large piece of apparatus means that', async () => {
  const { engine } = canvas;
  const piece = (name: string, w: number, h: number, path: string) => {
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100" viewBox="0 0 200 100" preserveAspectRatio="none"><g fill="none" stroke-linecap="round" stroke-linejoin="round">${path}</g></svg>`;
    return engine.addSvgItem(svg, 150, 200, w, h, `lab://${name}`);
  };
  const below = piece('bench', 240, 240, '<path fill="#ff0000" d="M0 0l200 0 0 100 -200 0z"/>');
  // Along its left side: mirrored and turned, it runs along the lower one.
  const wire = piece('wire', 200, 100, '<path stroke="#000000" stroke-width="2" d="M5 0l0 100"/>');
  // The line is drawn at x = 5 of 200, so it is 95 left of the middle. Mirrored it is 95 to the
  // right, and a quarter turn brings it to y = 295, from x = 100 to 200.
  engine.flipItem(wire, 0, 150, 200);
  engine.setItemRotation(wire, JSON.parse(engine.getItemInfo(wire)).rotation + Math.PI / 2);
  engine.setToolMode(TOOL_MODE.Select);
  const selectedAt = async (x: number, y: number) => {
    engine.selectionClear();
    // Throws away what clearing the selection reported, so that the ids below come from the tap
    // alone.
    canvas.take();
    await drag([x, y]);
    return canvas.take().flatMap(({ name, text }) => (name === 'selectionChanged' ? JSON.parse(text).ids : []));
  };
  // The wire was added later and covers this place with its empty part, so the tap goes through to
  // the filled bench. At (130, 295) it meets the wire's line itself.
  expect(await selectedAt(150, 200)).toEqual([below]);
  expect(await selectedAt(130, 295)).toEqual([wire]);
  engine.removeItem(below);
  // With nothing beneath it any more, the same tap on the empty part takes the wire.
  expect(await selectedAt(150, 200)).toEqual([wire]);
});

test('a flat line moves when it is taken in the middle, and keeps its shape', async () => {
  const { engine } = canvas;
  // x % 100 is 0 or 50, so y changes between 200 and 201: the line is 150 long and just 1 high.
  const points = [100, 150, 200, 250].map((x) => ({ x, y: 200 + (x % 100) / 50, p: 0.5 }));
  const id = engine.applyCollabStroke!('pen', '{"width":3}', JSON.stringify(points));
  engine.setToolMode(TOOL_MODE.Select);
  engine.selectionSelectItem(id);
  // Taken 8 below the line and let go 100 further down at the same x. The place halfway is off to
  // the side and must leave no trace.
  await drag([175, 208], [190, 230], [175, 308]);
  const moved = JSON.parse(engine.getItemWirePayload!(id)).points as typeof points;
  expect(moved.map(({ x, y }) => [Math.round(x), Math.round(y)])).toEqual(
    points.map(({ x, y }) => [x, Math.round(y) + 100]),
  );
});

test('the slice brush takes away what it passes over, as wide as it is, in one step', async () => {
  const { engine, take } = canvas;
  engine.setWidth(20);
  await drag([40, 200], [120, 200], [300, 200]);
  const slice = JSON.parse(engine.getBrushesJson()).find(({ isSlice }: { isSlice: boolean }) => isSlice);
  engine.selectBrush(slice.id);
  // Sets the width of the slice brush. The line was drawn 20 wide before the brush changed.
  engine.setWidth(6);
  take();
  await drag([150, 150], [150, 200], [150, 250]);
  await nextFrame();
  expect(engine.itemCount!()).toBe(2);
  expect(take().map(({ name }) => name)).toContain('itemsReplaced');
  const { data, width } = await shownPixels(engine);
  // Reads the red of the pixels from x = 50 to 249 along the middle of the line. Those above 128
  // are bare, and there should be about 6 of them, the width of the blade.
  const bare = Array.from({ length: 200 }, (_, x) => data[(200 * width + x + 50) * 4]).filter((red) => red > 128);
  expect(Math.abs(bare.length - 6)).toBeLessThan(3);
  engine.undoLayerOp!();
  expect(engine.itemCount!()).toBe(1);
});

test('in snapshot mode a moved view is drawn anew when the fingers let go, else while they move it', async () => {
  const { engine } = canvas;
  await drag([40, 300], [60, 320], [80, 300], [100, 320], [120, 300]);
  const { width, height } = document.querySelector('canvas')!;
  const shown = () => {
    const copy = new OffscreenCanvas(width, height).getContext('2d')!;
    copy.drawImage(document.querySelector('canvas')!, 0, 0);
    return copy.getImageData(0, 0, width, height);
  };
  // How far the canvas on the page is from the pixels that paintedPixels gives; 0 means that
  // nothing differs.
  const blur = async () => difference(shown(), await paintedPixels(engine));
  await expect.poll(blur).toBe(0);

  const [one, other] = [madePointer('touch'), madePointer('touch', 8)];
  // With snapshots on, the picture must stay different for as long as the fingers are down, so
  // they lift before the poll. With snapshots off it must become equal under the resting fingers,
  // so they lift after it.
  for (const snapshot of [1, 0] as const) {
    engine.setSnapshotMode(snapshot);
    const both = (phase: 'down' | 'move' | 'up', left: number, right: number) => {
      one(phase, [left, 300]);
      other(phase, [right, 300]);
    };
    both('down', 100, 200);
    both('move', 90, 210);
    both('move', 20, 320);
    if (snapshot) {
      // Long after a resting view would have been drawn.
      await rest(300);
      expect(await blur()).toBeGreaterThan(0);
      both('up', 20, 320);
    }
    await expect.poll(blur).toBe(0);
    if (!snapshot) both('up', 20, 320);
  }
});

test('predicted ink shows ahead of the pen, and never becomes part of the stroke', async () => {
  const { engine } = canvas;
  engine.setWidth(20);
  engine.setLivePrediction!(true);
  const next = new PointerEvent('pointermove', { clientX: 210, clientY: 200 });
  const predicted = vi.spyOn(PointerEvent.prototype, 'getPredictedEvents').mockReturnValue([next]);
  const later = window.setTimeout;
  let stop = () => {};
  const timers = vi.spyOn(window, 'setTimeout').mockImplementation(((run: () => void, ms?: number) => {
    // Timers of 50 ms are not started but kept in stop, so that the test decides when they fire.
    // Other timers run as usual.
    if (ms !== 50) return later(run, ms);
    stop = run;
    return 0;
  }) as typeof setTimeout);
  // Reads the pixel at (190, 200). The pen gets as far as 150 with ink 20 wide, which ends near
  // 160, so just the predicted place at 210 can bring ink here.
  const isInked = () => {
    const pixel = new OffscreenCanvas(1, 1).getContext('2d')!;
    // Beneath them lies the drawing.
    for (const ink of [...document.querySelectorAll('canvas')].slice(1)) pixel.drawImage(ink, -190, -200);
    return pixel.getImageData(0, 0, 1, 1).data[3]! > 0;
  };

  await touch('touchStart', [100, 200]);
  await touch('touchMove', [150, 200]);
  expect(isInked()).toBe(true);
  // Runs the timer that was held back: the prediction goes although the finger is still down.
  stop();
  expect(isInked()).toBe(false);
  await touch('touchMove', [155, 200]);
  await touch('touchEnd');
  await expect.poll(isInked).toBe(false);
  expect(JSON.parse(engine.getAllStrokesPayload!())[0].points.at(-1).x).toBeCloseTo(155);
  timers.mockRestore();
  predicted.mockRestore();
});

test('lines are nudged the same at every rate, and by a browser that joins moves', async () => {
  const { engine } = canvas;
  const results = [];
  const moves = [
    [150, 200],
    [155, 230],
    [160, 260],
  ] as const;
  // The same way is nudged at a rate of 120, at a rate of 5, and at 120 with its three moves
  // joined into one event.
  for (const [rate, areJoined] of [[120], [5], [120, true]] as const) {
    engine.clearAll!();
    engine.setToolMode(TOOL_MODE.Draw);
    await drag([50, 200], [120, 200], [190, 200], [260, 200]);
    engine.setNudgeFps!(rate);
    engine.setToolMode(TOOL_MODE.Nudge);
    const finger = madePointer('touch');
    finger('down', [150, 170]);
    const joined = vi.spyOn(PointerEvent.prototype, 'getCoalescedEvents');
    if (areJoined) {
      // The one event sent in this round carries the last place. The two before it can be learned
      // from this list alone, so an engine that ignored it would nudge differently.
      joined.mockReturnValue(moves.map(([clientX, clientY]) => new PointerEvent('pointermove', { clientX, clientY })));
    }
    for (const move of areJoined ? moves.slice(-1) : moves) {
      finger('move', move);
      await nextFrame();
    }
    joined.mockRestore();
    finger('up', [160, 260]);
    const [{ points }] = JSON.parse(engine.getAllStrokesPayload!());
    results.push(points.map(({ x, y }: { x: number; y: number }) => [Math.round(x), Math.round(y)]));
  }
  expect(results.slice(1)).toEqual([results[0], results[0]]);
});

test('what is enlarged grows sharp under the finger', async () => {
  const { engine } = canvas;
  engine.setWidth(4);
  await drag([60, 100], [70, 120], [80, 100], [90, 120], [100, 100]);
  const [{ lid }] = JSON.parse(engine.getAllStrokesPayload!());
  engine.setToolMode(TOOL_MODE.Select);
  engine.selectionSelectItem(lid);
  // The zigzag reaches to (100, 120) and its ink 2 further, so this is the lower right corner of
  // its frame. Pulling it to about (262, 332) makes the item more than four times as large.
  await touch('touchStart', [102, 122]);
  await touch('touchMove', [160, 200]);
  // Steps of 1 back and forth keep the gesture alive at its final size, which gives the engine
  // frames in which to draw the item anew.
  for (const x of [262, 263, 262, 263]) await touch('touchMove', [x, 332]);
  // Taken before the finger lifts, so that it shows the picture during the gesture and not the one
  // drawn after it.
  const live = await shownPixels(engine);
  await touch('touchEnd');
  // Blurred it would be some 2,800.
  expect(difference(live, await shownPixels(engine))).toBeLessThan(1500);
});

test('ink drawn at a low rate still has every point when the pen leaves', () => {
  const { engine } = canvas;
  // A frame takes 200 ms at this rate, while the events below follow one another without a wait,
  // so the pen lifts before its moves could be drawn one by one. The touch and three moves make 4
  // points; the lift at the last place adds none.
  engine.setTargetFps(5);
  const tip = madePointer('pen');
  tip('down', [50, 50]);
  for (const place of [
    [90, 60],
    [140, 80],
    [180, 60],
  ] as const)
    tip('move', place);
  tip('up', [180, 60]);
  expect(JSON.parse(engine.getAllStrokesPayload!())[0].points).toHaveLength(4);
});
