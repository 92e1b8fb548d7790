/*
 * Drives the rendered puck with mouse and finger gestures, then reads the outcome from the puck's
 * store, the engine's getters and the shared Vyn slots. The brush dock and the colour picker are
 * replaced by stubs that draw nothing and keep their latest props, so a test can see what the puck
 * hands them and call their callbacks in the user's place. Places are given as a radius and an
 * angle about the puck's centre, with 0 to the right and 90 downwards. Much of the puck's work
 * happens after a gesture has returned, so such results are polled; a bare expect demands that the
 * change is there at once.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { BrushController } from '#/components/views/BrushDock/BrushController';
import type { ColorController } from '#/components/views/ColorController/ColorController';
import { settingsStore } from '#/components/views/SettingsPanel/settingsStore';
import { TOOL_DRAW, TOOL_SELECT } from '#/lib/canvas/toolModes';
import { captureDrawingDocument } from '#/lib/drawingDocument/capture';
import { openGate } from '#/lib/startup/bootGates';
import { getVynValue, installEngineEventMux, setVynValue } from '#/native-package';
import { emitCanvasTouch, emitDocumentApplied, emitHoldTool } from '#/state/canvas/canvasSignals';
import { PUCK_CORNER_CODE } from '#/state/canvas/chromeGeometry';
import { PEN_COLOR, PUCK_CORNER } from '#/state/canvas/uiSlots';
import { emptySlot, puckStore } from '#/state/puckStore';
import { finger, mouse } from '../../../../../host/views/testFinger';
import { holdTimers } from '../../../../../host/views/testTimer';
import { renderPuck } from './testPuck';
import { KEEP_DELAY_MS } from './useColorPicking';

/**
 * The props of a component. `never` as the parameter lets a component with any props meet the
 * constraint.
 */
type Shown<Component extends (props: never) => unknown> = Parameters<Component>[0];
/**
 * The mock factories below run while the imports load, before ordinary constants of this module
 * exist, hence the hoisting. Both entries are undefined until the puck has rendered.
 */
const around = vi.hoisted(() => ({}) as { dock: Shown<typeof BrushController>; picker: Shown<typeof ColorController> });
vi.mock('#/components/views/BrushDock/BrushController', () => ({
  BrushController: (props: typeof around.dock) => {
    // Replaced at every render, so read `around.dock` afresh at each use: a copy kept aside would
    // hold the callbacks of an older render.
    around.dock = props;
    return null;
  },
}));
vi.mock('#/components/views/ColorController/ColorController', () => ({
  ColorController: (props: typeof around.picker) => {
    around.picker = props;
    return null;
  },
}));

beforeEach(() => {
  // The puck mounts its colour picker behind this gate, and `around.picker` is filled only when
  // the picker renders.
  openGate('extras');
  puckStore.set('mode', 'draw');
  // The store outlives a single test, so slots filled by the one before must go. `emptySlot` is
  // called for each of the six entries.
  puckStore.set('slots', Array.from({ length: 6 }, emptySlot));
  puckStore.set('selectedSlot', 0);
  puckStore.set('activeToolIdx', -1);
  puckStore.set('guideOn', false);
});

const click = (place: [number, number]) => mouse.drag(place);
const touch = (place: [number, number]) => finger.tap(...place);

// The corner, the angle from there to the middle of the window, the tool expected at that angle,
// and the kind of pointer. In the top left corner the middle lies right and down, at 45; in the
// bottom right one left and up, at 225.
test.each([
  ['tl', 45, 'collab', click],
  ['tr', 135, 'extensions', click],
  ['bl', 315, 'text', touch],
  ['br', 225, 'redo', touch],
] as const)('in the corner %s every ring answers where it is drawn', async (corner, inward, key, tap) => {
  const onTool = vi.fn();
  const { at, isPuckAt } = await renderPuck({ initialCorner: corner, onTool });
  await tap(at(24, inward + 20));
  await expect.poll(() => puckStore.get('mode')).toBe('tools');
  // Two radii on the same ray must give the same tool. The mock is cleared in between, so that
  // each tap has to account for exactly one call.
  for (const radius of [66, 100]) {
    onTool.mockClear();
    await tap(at(radius, inward));
    expect(onTool).toHaveBeenCalledExactlyOnceWith(key);
  }
  // A tap at 62 changes the mode while one at 66 has just reached a tool: the border between the
  // two rings lies between these radii.
  await tap(at(62, inward - 20));
  await expect.poll(() => puckStore.get('mode')).toBe('draw');
  // The family ring is folded: the pen may draw there, and in the empty corner of the puck's square.
  expect([isPuckAt(...at(90, inward)), isPuckAt(...at(110, inward)), isPuckAt(...at(160, inward))]).toEqual([
    true,
    false,
    false,
  ]);
});

test('a turned ring answers where its entries are now, and renders nothing on the way', async () => {
  puckStore.set('mode', 'tools');
  const onTool = vi.fn();
  const { at, renders } = await renderPuck({ initialCorner: 'bl', onTool });
  const before = renders.count;
  // The outer ring goes from 0 back to 270, a quarter turn against the clock, and the inner one
  // from 270 on to 0. The steps in between keep each move well below half a turn, so its direction
  // is plain.
  await mouse.drag(at(83, 0), at(83, 340), at(83, 315), at(83, 290), at(83, 270));
  await finger.drag(at(42, 270), at(42, 290), at(42, 315), at(42, 340), at(42, 0));
  // Once, when the tools have come to rest: their labels are read upright.
  expect(renders.count).toBe(before + 1);
  expect(onTool).not.toHaveBeenCalled();

  // The tools have gone a quarter back, the modes a quarter on.
  await click(at(83, 270));
  // 'select' stood at 0 before the drag, and 0 - 90 is 270.
  expect(onTool).toHaveBeenCalledExactlyOnceWith('select');
  await click(at(42, 0));
  await expect.poll(() => puckStore.get('mode')).toBe('draw');
});

test('the puck is dragged by its centre into another corner of its window, which the chrome hears of', async () => {
  // A window beside another one, narrower than the screen.
  const { at } = await renderPuck({ width: 500, height: 650 });
  const [x, y] = at(0, 0);
  // With no corner asked for, the puck starts at the bottom right, its centre 26 from both edges.
  expect([500 - x, 650 - y]).toEqual([26, 26]);
  await mouse.drag([x, y], [x - 50, y - 50], [x - 200, 60], [60, 60]);
  // The slot is written by the puck itself, so this checks what the rest of the chrome reads and
  // not merely where the puck is drawn.
  await expect.poll(() => getVynValue(PUCK_CORNER)).toBe(PUCK_CORNER_CODE.tl);
  await expect.poll(() => at(0, 0)).toEqual([26, 26]);

  // With something open around it, it steps out of the corner and stays there.
  await click(at(0, 0));
  // The tap opens the picker, which moves the centre 45 further in on both axes, from 26 to 71.
  // Dragging is switched off while something is open, so the long drag that follows changes
  // nothing.
  await expect.poll(() => at(0, 0)).toEqual([71, 71]);
  await mouse.drag([71, 71], [200, 300], [450, 600]);
  expect(at(0, 0)).toEqual([71, 71]);
});

test('each slot brings its brush back with the width, colour, opacity and smoothness used last', async () => {
  const { at, engine, brushes } = await renderPuck({ initialCorner: 'bl' });
  // Calls `engine()` each time and reads the live values, so two results can be compared as a
  // whole.
  const settings = () => {
    const { getActiveBrushName, getWidth, getOpacity, getSmoothness, getColorR } = engine();
    return [getActiveBrushName(), getWidth(), getOpacity(), getSmoothness(), getColorR()];
  };
  await expect.poll(() => puckStore.get('slots')[0].brushId).not.toBeNull();
  const pen = settings();
  // Slots stand 45 degrees apart, the first one straight up: slot 0 is at 270 and slot 1 at 315.
  const slot = (n: number) => click(at(83, 270 + 45 * n));

  // An empty slot opens the dock.
  await slot(1);
  await expect.poll(() => around.dock).toMatchObject({ open: true, familyName: 'Basics' });
  const other = brushes.find(({ name, packName }) => packName === 'Basics' && name !== 'Pen')!;
  around.dock.onPick(other.id);
  // The stub has no hold on the engine, so the test plays the dock's part: it sets the value there
  // and then reports it to the puck, which has to remember it for the slot.
  engine().setWidth(21);
  around.dock.onConfigChange({ width: 21 });
  engine().setSmoothness(0.4);
  around.dock.onConfigChange({ smoothness: 0.4 });
  await click(at(0, 0));
  await expect.poll(() => [around.picker.open, around.dock.open]).toEqual([true, false]);
  around.picker.onPickOpacity(0.5);
  around.picker.onPickColor('#ff0000');

  // Back and forth at once, before the picked colour has been put away.
  await slot(0);
  // Not polled: the pen's values must be back by the time the click has returned.
  expect(settings()).toEqual(pen);
  await slot(1);
  // The last 1 is the red part of #ff0000, which the engine counts from 0 to 1.
  expect(settings()).toEqual([other.name, 21, 0.5, 0.4, 1]);
  await expect.poll(() => around.picker.color).toBe('#ff0000');
});

test('a pen whose colour nobody has chosen can be seen on each canvas, and a chosen colour stays', async () => {
  const { engine, restartEngine } = await renderPuck({});
  // The engine's parts run from 0 to 1; times 255 they can be compared with the bytes of a hex
  // colour.
  const ink = () => [engine().getColorR(), engine().getColorG(), engine().getColorB()].map((part) => part * 255);
  const memory = () => Object.values(puckStore.get('slots')[0].memory)[0];
  await expect.poll(memory).toBeDefined();
  const { brushId } = memory();
  // Puts a dark ink into the memory, #1a1a2e or 26, 26, 46, without going through the picker, so
  // that it does not count as chosen by the user.
  puckStore.set('slots', [{ brushId, memory: { [brushId]: { ...memory(), color: '#1a1a2e' } } }]);
  restartEngine();
  // Registered before the background changes, so that white comes back even if an expectation
  // below fails.
  onTestFinished(() => settingsStore.setBackgroundId('white'));
  settingsStore.setBackgroundId('navy');
  await expect.poll(ink).toEqual([248, 241, 227]);
  expect(getVynValue(PEN_COLOR)).toBe(0xf8f1e3);
  // The slot still remembers the dark one.
  restartEngine();
  expect(ink()).toEqual([248, 241, 227]);
  settingsStore.setBackgroundId('cream');
  await expect.poll(ink).toEqual([26, 26, 46]);

  // Chosen, the same light ink stays.
  around.picker.onPickColor('#f8f1e3');
  for (const background of ['black', 'white']) {
    settingsStore.setBackgroundId(background);
    // The ink is expected not to change, and a poll would pass at once on the old value. The wait
    // gives a wrong change time to show itself.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(ink()).toEqual([248, 241, 227]);
  }
  restartEngine();
  await expect.poll(ink).toEqual([248, 241, 227]);
});

test('a colour taken from the canvas stays with the pen, and among the recent ones', async () => {
  const { at, engine } = await renderPuck({ initialCorner: 'bl' });
  await expect.poll(() => puckStore.get('slots')[0].brushId).not.toBeNull();
  installEngineEventMux({ setOnEvent: (tell) => tell('colorPicked', '{"r":0.2,"g":0.4,"b":0.6}') });
  installEngineEventMux(engine());
  expect(puckStore.get('slots')[0].memory).toMatchObject({ [engine().getActiveBrushId!()]: { color: '#336699' } });
  await click(at(0, 0));
  await expect.poll(() => around.picker.color).toBe('#336699');
});

test('an empty eraser slot erases, and an empty brush slot draws after it', async () => {
  const { at, engine, brushes } = await renderPuck({ initialCorner: 'br' });
  const isErasing = () => brushes.find(({ name }) => name === engine().getActiveBrushName())?.isEraser;
  // Names of the brushes that a slot remembers, whichever of them is active.
  const held = (n: number) => Object.values(puckStore.get('slots')[n].memory).map(({ name }) => name);
  // A colour chosen a moment before stays with the pen it was chosen for.
  puckStore.set('selectedSlot', 1);
  around.picker.onPickColor('#00ff00');
  // Turns the ring 72 degrees on to bring further slots within the window. The taps at 207 and 162
  // are 45 apart, so they reach two neighbours.
  await mouse.drag(at(83, 190), at(83, 215), at(83, 240), at(83, 262));
  await click(at(83, 207));
  await expect.poll(() => around.dock).toMatchObject({ open: true, familyName: 'Eraser' });
  expect(isErasing()).toBe(true);
  // The colour was picked with slot 1 selected. Choosing the eraser right after must not file it,
  // or the eraser, under that slot.
  expect(held(1)).toEqual(['Pen']);
  await click(at(83, 162));
  await expect.poll(() => around.dock.familyName).toBe('Basics');
  expect(isErasing()).toBe(false);
});

test('a colour is kept some time after the picker has closed, or when the app is left', async () => {
  const { at, engine } = await renderPuck({ initialCorner: 'bl' });
  const kept = () => Object.values(puckStore.get('slots')[0].memory)[0]?.color;
  await expect.poll(() => kept()).toBeDefined();
  // With the clock standing still, the two taps on the centre fall at the same moment however slow
  // the browser is.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  await click(at(0, 0));
  await expect.poll(() => around.picker.open).toBe(true);
  around.picker.onPickColor('#00ff00');
  // Two taps in a row are one.
  await click(at(0, 0));
  expect(around.picker.open).toBe(true);
  clock.mockRestore();
  // Holds back the timers of this length until `fire`, so the test can look at the memory before
  // and after the delay without waiting for it.
  const delay = holdTimers(KEEP_DELAY_MS);
  const spend = vi.spyOn(engine(), 'spendTap');
  emitCanvasTouch();
  // The touch that closes the picker is used up by doing so; the engine is told to spend it once.
  expect(spend).toHaveBeenCalledOnce();
  await expect.poll(() => around.picker.open).toBe(false);
  expect(kept()).not.toBe('#00ff00');
  delay.fire();
  delay.release();
  expect(kept()).toBe('#00ff00');

  // At once when the app goes out of sight: it may not come back.
  around.picker.onPickColor('#0000ff');
  // The page can't really be hidden here, so the getter is overridden while the event is sent. The
  // colour is then expected with no timer having run.
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  visibility.mockRestore();
  expect(kept()).toBe('#0000ff');
});

test('tools follow the ring, the ring follows the engine, and a new engine follows both', async () => {
  // `engine` is declared in the next statement. That works because the callback looks it up when
  // called, which must not happen before `renderPuck` has resolved.
  const onToolMode = vi.fn((mode) => engine().setToolMode(mode));
  const { at, engine, restartEngine } = await renderPuck({ initialCorner: 'bl', onToolMode });
  await expect.poll(() => puckStore.get('slots')[0].brushId).not.toBeNull();
  const active = () => [puckStore.get('mode'), puckStore.get('activeToolIdx')];

  engine().setToolMode(TOOL_SELECT);
  // Tool 2 stands at 270 + 2 * 45 = 360, that is at 0, where it is tapped further down.
  await expect.poll(active).toEqual(['tools', 2]);
  const pan = vi.spyOn(engine(), 'setSingleFingerPan');
  await click(at(83, 270));
  expect(pan).toHaveBeenLastCalledWith(1);
  // The engine's report that it draws again does not end panning.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(active()).toEqual(['tools', 0]);
  await click(at(83, 270));
  expect(pan).toHaveBeenLastCalledWith(0);
  await expect.poll(active).toEqual(['tools', -1]);

  await click(at(83, 0));
  puckStore.set('guideOn', true);
  onToolMode.mockClear();
  // Set in the engine alone, so the puck does not know of it: the new engine gets the remembered 8
  // and not 3.
  engine().setWidth(3);
  restartEngine();
  expect(onToolMode).toHaveBeenLastCalledWith(TOOL_SELECT);
  expect([engine().getActiveBrushName(), engine().getWidth(), engine().guideIsVisible!()]).toEqual(['Pen', 8, 1]);

  await click(at(42, 300));
  expect(onToolMode).toHaveBeenLastCalledWith(TOOL_DRAW);
});

test('a held button makes another tool of the pen, which no drawing remembers, and the one before comes back', async () => {
  const { engine, brushes } = await renderPuck({});
  const id = (wanted: string) => brushes.find(({ name }) => name === wanted)!.id;
  const mode = vi.spyOn(engine(), 'setToolMode');
  await expect.poll(() => puckStore.get('slots')[0].brushId).toBe(id('Pen'));
  for (const [tool, name] of [
    ['SoftMask', 'Soft Mask'],
    ['HardMask', 'Hard Mask'],
    ['Slice', 'Slice'],
  ] as const) {
    emitHoldTool(tool);
    expect(engine().getActiveBrushName()).toBe(name);
    // While the button is held the engine draws with the mask, yet a drawing saved now must name
    // the pen.
    expect(captureDrawingDocument(engine()).brush?.id).toBe(id('Pen'));
    // Another drawing has come, with its own brush.
    engine().selectBrush(id('Marker'));
    emitDocumentApplied();
    expect(engine().getActiveBrushName()).toBe(name);
    emitHoldTool(null);
    expect(engine().getActiveBrushName()).toBe('Pen');
  }
  // This one changes the tool mode instead of the brush. The ring must not follow it as it follows
  // a mode set in the engine: it stays at 'draw' with no tool active.
  emitHoldTool('Picker');
  expect(mode).toHaveBeenLastCalledWith(TOOL_SELECT);
  emitHoldTool(null);
  expect(mode).toHaveBeenLastCalledWith(TOOL_DRAW);
  expect([puckStore.get('mode'), puckStore.get('activeToolIdx')]).toEqual(['draw', -1]);
});

test('during a stroke only the tools are deaf, and they hear again as soon as it ends', async () => {
  const onTool = vi.fn();
  const { at, isPuckAt } = await renderPuck({ initialCorner: 'br', onTool });
  setVynValue('__strokeActive', 1);
  await click(at(83, 190));
  // The ring of modes still listens during the stroke, unlike the outer ring tapped just before.
  await click(at(42, 250));
  await expect.poll(() => puckStore.get('mode')).toBe('tools');
  expect(onTool).not.toHaveBeenCalled();
  // Folded away by now; a hand may rest there.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(isPuckAt(...at(98, 190))).toBe(true);
  setVynValue('__strokeActive', 0);
  await click(at(98, 190));
  expect(onTool).toHaveBeenCalledExactlyOnceWith('undo');
});
