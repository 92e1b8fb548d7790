/*
 * Raises engine events by name and checks what reaches the canvas screen, the layer store, the
 * panels and the toasts. The engine and the screen are objects made of mocks, but the stores are
 * real, so an open panel or a layer list outlives its test and the next one sets up what it needs.
 * `raise` plays the engine: it serialises an object and passes a string through untouched, which
 * lets a test send a payload that can't be parsed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#/components/ui/toast/toast';
import { settingsStore } from '#/components/views/SettingsPanel/settingsStore';
import { type EngineEventName, getVynValue, setVynValue, type VynEngine } from '#/native-package';
import { onToggleColorWheel } from '#/state/canvas/canvasSignals';
import { BOOT_VEIL_RELEASE } from '#/state/canvas/uiSlots';
import { pushNotification } from '#/state/inbox/notifications';
import { layerMirror, receiveLayerActions, setPanelVisible } from '#/state/layerPanelStore';
import { CBT_OPEN, CBT_QUIZ_ACTIVE, LAYERS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { handleCanvasEngineEvent } from './engineEvents';

// The real one draws toasts.
vi.mock('#/state/inbox/notifications', () => ({ pushNotification: vi.fn() }));

const engine = {
  selectionGetImageFilter: vi.fn(() => 2),
  setLayerTreeDetail: vi.fn(),
  spendTap: vi.fn(),
  undoLayerOp: vi.fn(),
  guideIsVisible: () => 1,
  guideSetVisible: vi.fn(),
  // Together with `activeLayerId` this is what a resync finds after an unreadable list: one layer,
  // with id 7.
  getLayersJson: () => '[{"id":7}]',
  activeLayerId: () => 7,
  getActiveBrushId: () => 'soft-pencil',
};
let toolMode = 0;
const target = {
  getEngine: () => engine as unknown as VynEngine,
  getToolMode: () => toolMode,
  setToolModeFromEngine: vi.fn(),
  setActiveBrushId: vi.fn(),
  setSelection: vi.fn(),
  openPasteMenu: vi.fn(),
  onTextTap: vi.fn(),
  onHistory: vi.fn(),
};
const raise = (name: EngineEventName, payload: unknown = {}) =>
  handleCanvasEngineEvent(target, name, typeof payload === 'string' ? payload : JSON.stringify(payload));

beforeEach(() => {
  vi.clearAllMocks();
  toolMode = 0;
});

test('what is selected', () => {
  // With a count of 0 the group flag is dropped and the engine's filter, 2 here, is not used. An
  // unreadable payload clears the selection instead of keeping the old one.
  const cases: [payload: unknown, count: number, hasGroup: boolean, imageFilter: number][] = [
    [{ count: 3, hasGroup: true }, 3, true, 2],
    [{ count: 0, hasGroup: true }, 0, false, -1],
    ['not JSON', 0, false, -1],
  ];
  for (const [payload, count, hasGroup, imageFilter] of cases) {
    raise('selectionChanged', payload);
    expect(target.setSelection).toHaveBeenLastCalledWith({ count, hasGroup, imageFilter });
  }
});

test('taps and presses reach the tool that they are meant for', () => {
  // In pixels: at a `dpr` of 2 the menu has to open at 400 / 2 = 200 and 300 / 2 = 150.
  const press = { x: 400, y: 300, dpr: 2 };
  const tap = { hitId: 0, x: 1, y: 2 };
  // The loop assigns the outer `toolMode`, which `getToolMode` reads, so both events are raised in
  // each mode and each gets through in just one.
  for (toolMode of [0, 1, 2]) {
    raise('longPress', press);
    raise('textTap', tap);
  }
  expect(target.openPasteMenu.mock.calls).toEqual([[200, 150]]);
  expect(target.onTextTap.mock.calls).toEqual([[tap]]);
});

test('drawing closes the panels, but not the one in which a test is being sat', () => {
  setPanelSlots(LAYERS_OPEN);
  // The end of a stroke must leave the panel open.
  raise('strokeStateChanged', { isDrawing: false });
  expect(getVynValue(LAYERS_OPEN)).toBe(1);
  raise('strokeStateChanged', { isDrawing: true });
  // Closing the panels also tells the engine to stop listing the items inside the layers.
  expect([getVynValue(LAYERS_OPEN), engine.setLayerTreeDetail.mock.lastCall]).toEqual([0, [false]]);
  // Only the touch that has closed something is to leave no dot.
  raise('strokeStateChanged', { isDrawing: true });
  // `closePanels` ran for both strokes, but by the second one `ANY_PANEL` was no longer 1.
  expect(engine.spendTap).toHaveBeenCalledOnce();

  setPanelSlots(CBT_OPEN);
  setVynValue(CBT_QUIZ_ACTIVE, 1);
  raise('strokeStateChanged', { isDrawing: true });
  expect(getVynValue(CBT_OPEN)).toBe(1);
  // The value store is shared between tests: left at 1, this would keep later strokes from closing
  // panels.
  setVynValue(CBT_QUIZ_ACTIVE, 0);
});

test('brushes, the veil and skipped steps', () => {
  raise('brushChanged');
  // The payload is empty here, because the handler asks the engine for the id.
  expect(target.setActiveBrushId).toHaveBeenCalledWith('soft-pencil');
  raise('bootRefreshDone');
  expect(getVynValue(BOOT_VEIL_RELEASE)).toBe(1);
  raise('undoSkipped', { redo: false });
  raise('undoSkipped', { redo: true });
  expect(vi.mocked(pushNotification).mock.calls.map(([{ title }]) => title)).toEqual(['Undo skipped', 'Redo skipped']);
});

test('several fingers do what the settings say', () => {
  const toggled = vi.fn();
  const remove = onToggleColorWheel(toggled);
  settingsStore.setTripleTapAction('TogglePrecisionGuide');
  settingsStore.setQuadrupleTapAction('ToggleColorWheel');
  // Two fingers still have their default action, which is undo. Five have no setting of their own
  // and take the one for four.
  for (const count of [2, 3, 5]) raise('multiFingerTap', { count });
  expect(engine.undoLayerOp).toHaveBeenCalledOnce();
  // `guideIsVisible` answers 1, so toggling asks for 0.
  expect(engine.guideSetVisible).toHaveBeenCalledExactlyOnceWith(0);
  expect(toggled).toHaveBeenCalledOnce();
  settingsStore.setDoubleTapAction('ToggleLayers');
  raise('multiFingerTap', { count: 2 });
  // The listing of items follows the panel: on when it opens, off when it closes.
  expect([getVynValue(LAYERS_OPEN), engine.setLayerTreeDetail.mock.lastCall]).toEqual([1, [true]]);
  raise('multiFingerTap', { count: 2 });
  expect([getVynValue(LAYERS_OPEN), engine.setLayerTreeDetail.mock.lastCall]).toEqual([0, [false]]);
  remove();
});

test('the layer list follows, and its pictures are asked for at once and once more at the end', () => {
  vi.useFakeTimers();
  const thumbs = vi.fn();
  setPanelVisible(true);
  const remove = receiveLayerActions(({ type }) => type === 'BUMP_THUMB_KEY' && thumbs());
  const list = JSON.stringify([{ id: 3 }, { id: 4, active: true, visible: true, opacity: 1 }]);
  raise('layersChanged', list);
  raise('layersChanged', list);
  // The second list equals the first as text, so `takeLayerList` returns null and no further
  // pictures are asked for.
  expect([layerMirror.activeLayerId, thumbs.mock.calls.length]).toEqual([4, 1]);

  for (let n = 1; n <= 10; n++) {
    vi.advanceTimersByTime(10);
    // The first of these changes sets a timer for what is left of the 350 ms, and the others find
    // it pending. After 100 ms the store has the last opacity, but no second request has gone out.
    raise('layerPropertyChanged', { layerId: 4, property: 'opacity', value: n / 10 });
  }
  expect([layerMirror.layers[1].opacity, thumbs.mock.calls.length]).toEqual([1, 1]);
  vi.advanceTimersByTime(1000);
  expect(thumbs).toHaveBeenCalledTimes(2);

  // An unreadable list is asked for again.
  raise('layersChanged', '[');
  // '[' fails to parse before anything is stored, so the list and the active id come from the
  // engine itself.
  expect([layerMirror.activeLayerId, layerMirror.layers.length]).toEqual([7, 1]);
  remove();
  vi.useRealTimers();
});

test('what the engine tells of many items reaches the list as one change', async () => {
  const items = [1, 2, 3].map((id) => ({ id, type: 'stroke', visible: true, locked: false, opacity: 1 }));
  // Item 3 sits inside item 2, so a change to it has to be found below the first level.
  raise('layersChanged', JSON.stringify([{ id: 3, children: [items[0], { ...items[1], children: [items[2]] }] }]));
  const delivered = vi.fn();
  const remove = receiveLayerActions(({ type }) => type === 'SET_LAYERS' && delivered());
  for (const itemId of [1, 2, 3]) raise('itemPropertyChanged', { itemId, property: 'opacity', value: itemId / 10 });
  raise('itemPropertyChanged', { itemId: 3, property: 'locked', value: true });
  raise('itemPropertyChanged', { itemId: 3, property: 'imageFilter', value: 2 });
  // The first change queued a microtask that stores them all. It was queued before this await, so
  // it has run when the test goes on.
  await Promise.resolve();
  const [first, second] = layerMirror.layers[0].children;
  expect([first, second, second.children![0]]).toMatchObject([
    { opacity: 0.1 },
    { opacity: 0.2 },
    { ...items[2], opacity: 0.3, locked: true },
  ]);
  // Five events, three of them for item 3, were merged by id into one map and stored once.
  expect(delivered).toHaveBeenCalledOnce();
  remove();
});

test('why the pen leaves no ink is said once, and again after the layer was locked anew', () => {
  raise('layersChanged', JSON.stringify([{ id: 3, name: 'Sketch', children: [] }]));
  const said = vi.spyOn(toast, 'warning').mockReturnValue('');
  const draw = () => raise('strokeRefused', { layer: 3, why: 'locked' });
  draw();
  draw();
  expect(said).toHaveBeenCalledOnce();
  expect(said.mock.lastCall![0]).toBe('Sketch is locked');
  // A change of `locked` or `visible` calls `layerBarsChanged`, after which the same refusal is
  // explained again.
  raise('layerPropertyChanged', { layerId: 3, property: 'locked', value: true });
  draw();
  expect(said).toHaveBeenCalledTimes(2);
});

test('a layer that reads as before stays the very same record', () => {
  // `revision` has to be the first key, since `parseLayers` splits the text where a record begins
  // with it. This name imitates such a beginning, but JSON escapes its quotes and the split passes
  // over it.
  const tricky = { revision: 1, id: 1, name: '"},{"revision":2,' };
  const list = (revision: number) => [tricky, { revision, id: 2, name: '' }, { revision: 3, id: 3, name: '' }];
  raise('layersChanged', JSON.stringify(list(1)));
  const before = layerMirror.layers;
  raise('layersChanged', JSON.stringify(list(2)));
  expect(layerMirror.layers).toEqual(list(2));
  // Layers 1 and 3 have the same text in both lists and are taken from the previous records. Layer
  // 2 went from revision 1 to 2 and is parsed anew.
  expect(layerMirror.layers.map((layer, place) => layer === before[place])).toEqual([true, false, true]);
});
