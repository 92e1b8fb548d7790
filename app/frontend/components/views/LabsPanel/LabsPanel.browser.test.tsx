/*
 * Drives the properties panel and the canvas handles in a real browser against a real engine, with
 * pointer and keyboard input. Each test starts with a new engine and an open panel, places pieces,
 * acts on them and then reads the registry, the engine's item info or the page. Much of it
 * concerns edits cut short: a piece, a layer or a selection that changes while a finger or a typed
 * value is still pending. Results that arrive asynchronously are polled with soon.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { Appearance } from '#/lib/labs/apparatusTypes';
import { labSet } from '#/lib/labs/edits';
import { makeWorldToScreen } from '#/lib/labs/geometry';
import { installLabsHooks } from '#/lib/labs/hooks';
import { readLabInfo } from '#/lib/labs/itemInfo';
import { placeApparatus } from '#/lib/labs/placement';
import { labItem } from '#/lib/labs/registry';
import { LABS_OVERLAY_HIDDEN } from '#/lib/labs/slots';
import {
  attachVynStoreKv,
  EngineProvider,
  getVynValue,
  installEngineEventMux,
  useEngine,
  type VynEngine,
} from '#/native-package';
import { LAB_PROPS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { createEngine } from '../../../../../host/engine/createEngine';
import { soon } from '../../../../../host/engine/testKit';
import { finger } from '../../../../../host/views/testFinger';
import { LabHandles } from './LabHandles';
import { LabPropertiesPanel } from './LabPropertiesPanel';
import { SpecControl } from './SpecControl';

/**
 * Shared by all tests because the hooks take a ref; its content is replaced with the new engine
 * before each one.
 */
const ref: { current: VynEngine | null } = { current: null };
let engine: VynEngine;

/**
 * Hands the engine over while rendering, before the handles and the panel beneath it render.
 */
function Canvas() {
  useEngine().setEngine(engine);
  return (
    <>
      <LabHandles />
      <LabPropertiesPanel openBind={LAB_PROPS_OPEN} onClose={() => setPanelSlots()} />
    </>
  );
}

// The order matters: Canvas reads the module's engine as it renders, so the engine must be made
// and wired up first.
beforeEach(async () => {
  await page.viewport(1000, 900);
  engine = createEngine();
  // With three device pixels to a layout unit, a conversion that is forgotten puts things visibly
  // in the wrong place.
  engine.setDevicePixelRatio(3);
  ref.current = engine;
  installEngineEventMux(engine);
  attachVynStoreKv(engine);
  installLabsHooks(ref);
  setPanelSlots(LAB_PROPS_OPEN);
  await render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <Canvas />
      </EngineProvider>
    </StyleProvider>,
  );
});
afterEach(cleanup);

/**
 * In layout units of the viewport, as the finger helper takes them, not in engine pixels.
 */
const middleOf = (element: Element) => {
  const { left, top, width, height } = element.getBoundingClientRect();
  return [left + width / 2, top + height / 2] as const;
};

test('a piece that goes away under the finger leaves neither an open edit nor hidden handles', async () => {
  // A placed piece becomes the selected one, so its slider appears without a further tap.
  const id = await placeApparatus(engine, 'beaker', { x: 600, y: 900 });
  const slider = page.getByRole('slider', { name: 'Size' });
  await expect.element(slider).toBeVisible();
  const [x, y] = middleOf(slider.element());
  await finger.press(x, y);
  await finger.move(x + 40, y);
  await soon(() => expect(labItem(id)!.appearance.size).toBeGreaterThan(1));
  // The drag is still open here: the handles are hidden and no lift has come.
  expect(getVynValue(LABS_OVERLAY_HIDDEN)).toBe(1);
  engine.removeItem(id);
  await expect.element(slider).not.toBeInTheDocument();
  // Checked before the lift, so it must be the removal that ended the drag and brought the handles
  // back.
  expect(getVynValue(LABS_OVERLAY_HIDDEN)).toBe(0);
  // Releases the pointer for the tests that follow.
  await finger.lift();
});

test('so does one whose handle is held', async () => {
  const id = await placeApparatus(engine, 'wire', { x: 600, y: 900 });
  const handle = page.getByTestId('lab-driver-0');
  await expect.element(handle).toBeInTheDocument();
  // Spied on before the press, so that a commit at any point of the drag is counted.
  const commit = vi.spyOn(engine, 'itemEditCommit');
  const [x, y] = middleOf(handle.element());
  await finger.press(x, y);
  // Two moves to the left, 20 and then 40, so the drag is under way when the piece is removed.
  for (const way of [20, 40]) await finger.move(x - way, y);
  await soon(() => expect(labItem(id)!.appearance.x1).toBeLessThan(-80));
  engine.removeItem(id);
  // The commit has to come while the finger is still down.
  await soon(() => expect(commit).toHaveBeenCalledWith(id));
  await finger.lift();
});

test('a button changes each of the selected pieces from its own state', async () => {
  const ids = [await placeApparatus(engine, 'beaker'), await placeApparatus(engine, 'beaker')];
  // Gives the first beaker a state that differs from the second in both size and text, so a result
  // copied from one to the other would show.
  await labSet(engine, ids[0], { appearance: { size: 0.5, text: 'acid' } });
  const onClick = ({ size, text }: Appearance) => ({ size: Number(size) * 2, text });
  // Takes down the tree from beforeEach, so that the button can be mounted next to a single
  // Canvas.
  await cleanup();
  await render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <SpecControl spec={{ spec: 'button', label: 'Grow', onClick }} item={labItem(ids[0])!} targets={ids} />
        <Canvas />
      </EngineProvider>
    </StyleProvider>,
  );
  await userEvent.click(page.getByRole('button', { name: 'Grow' }));
  const looks = () => ids.map((id) => labItem(id)!.appearance);
  // Sizes double from 0.5 to 1 and from 1 to 2. Had the first piece's state served for both, the
  // second would also read 1 and 'acid'.
  await soon(() =>
    expect(looks()).toMatchObject([
      { size: 1, text: 'acid' },
      { size: 2, text: '' },
    ]),
  );
});

test('a text field follows undo, and writes nothing by itself', async () => {
  const id = await placeApparatus(engine, 'beaker', { x: 600, y: 900 });
  const field = page.getByTestId('lab-text-text');
  await userEvent.fill(field, 'acid');
  await userEvent.keyboard('{Enter}');
  await soon(() => expect(readLabInfo(engine, id)!.src).toContain('acid'));
  // Changes the text from outside the field, which must then show it although it was typed into
  // before.
  await labSet(engine, id, { appearance: { text: 'base' } });
  await expect.element(field).toHaveValue('base');
  // Takes back the outside change, leaving the typed 'acid' as the latest text.
  engine.undoLayerOp!();
  await expect.element(field).toHaveValue('acid');
  // Focusing the field and leaving it for the size input gives it a chance to write, though
  // nothing was typed in it.
  await userEvent.click(field);
  await userEvent.click(page.getByTestId('lab-num-size-tap'));
  await userEvent.fill(page.getByTestId('lab-num-size-input'), '900');
  await userEvent.keyboard('{Enter}');
  // The number is typed in percent, so anything over 100 exceeds 1; the exact result is left open.
  await soon(() => expect(labItem(id)!.appearance.size).toBeGreaterThan(1));
  expect(labItem(id)!.appearance.text).toBe('acid');
});

test('what was typed for a piece stays with it when another is touched, as one undo step', async () => {
  const first = await placeApparatus(engine, 'beaker', { x: 600, y: 900 });
  const second = await placeApparatus(engine, 'beaker', { x: 1500, y: 900 });
  const looks = () => [first, second].map((id) => labItem(id)!.appearance);
  const before = looks();
  // Placing the second piece selected it, so the first has to be selected again before typing.
  engine.selectItems!([first]);
  await userEvent.fill(page.getByTestId('lab-text-text'), 'acid');
  // No Enter was pressed: the change of selection itself has to deliver the text, and to the piece
  // it was typed for.
  engine.selectItems!([second]);
  await soon(() => expect(looks()).toEqual([{ ...before[0], text: 'acid' }, before[1]]));
  engine.selectItems!([first]);
  await userEvent.click(page.getByTestId('lab-num-size-tap'));
  await userEvent.fill(page.getByTestId('lab-num-size-input'), '150');
  engine.selectItems!([second]);
  // 150 percent is stored as 1.5. The second piece must still equal its starting state.
  await soon(() => expect(looks()).toEqual([{ ...before[0], text: 'acid', size: 1.5 }, before[1]]));
  // Two undos for two typed values: the first takes back the size, the second the text. A value
  // written in several steps would leave a remainder.
  engine.undoLayerOp!();
  engine.undoLayerOp!();
  await soon(() => expect(looks()).toEqual(before));
});

test('what was typed for a piece that is gone writes nothing, and leaves Redo as it was', async () => {
  const id = await placeApparatus(engine, 'beaker', { x: 600, y: 900 });
  const field = page.getByTestId('lab-text-text');
  await userEvent.fill(field, 'acid');
  // Undoes the placement itself, so the field disappears with the text still pending.
  engine.undoLayerOp!();
  await expect.element(field).not.toBeInTheDocument();
  // A late write would have replaced the redo step; the piece coming back without 'acid' shows
  // that none was made.
  engine.redoLayerOp!();
  expect(readLabInfo(engine, id)!.src).not.toContain('acid');
});

test("a colour typed for a liquid's layer stays with it when the layer beneath goes", async () => {
  const id = await placeApparatus(engine, 'beaker', { x: 600, y: 900 });
  const colors = () => labItem(id)!.liquid!.layers.map(({ color }) => color);
  // Listed from the bottom up, at positions 0, 1/3 and 2/3, each with a colour that can be
  // recognised later.
  const layers = ['#111111', '#222222', '#333333'].map((color, at) => ({
    position: at / 3,
    color,
    alpha: 1,
    blending: 0,
  }));
  await labSet(engine, id, { liquid: { layers } });
  await userEvent.click(page.getByRole('tab', { name: 'Liquid' }));
  // The upper layers stand first.
  await userEvent.fill(page.getByTestId('lab-color-hex').nth(1), 'ffffff');
  // As a finger does on a phone: it takes no focus from a field.
  (page.getByTestId('lab-liquid-remove-layer').element() as HTMLElement).click();
  // The field at place 1 from the top edits '#222222', index 1 of three. Once '#111111' is removed
  // that layer has index 0, so the colour must land there and leave '#333333' alone.
  await soon(() => expect(colors()).toEqual(['#ffffff', '#333333']));
});

test('a handle goes where the finger goes, on a sharp screen too, as one undo step', async () => {
  const id = await placeApparatus(engine, 'wire', { x: 600, y: 900 });
  // Taken before the drag, to be compared whole after a single undo.
  const before = readLabInfo(engine, id);
  const handle = page.getByTestId('lab-driver-0');
  await expect.element(handle).toBeInTheDocument();
  const [x, y] = middleOf(handle.element());
  await finger.drag([x, y], [x - 15, y - 20], [x - 30, y - 60]);
  // The handle's middle has to end where the finger did, 30 to the left and 60 up, to within
  // rounding.
  await soon(() => {
    const [atX, atY] = middleOf(handle.element());
    expect([atX, atY]).toEqual([expect.closeTo(x - 30, 0), expect.closeTo(y - 60, 0)]);
  });
  engine.undoLayerOp!();
  expect(readLabInfo(engine, id)).toEqual(before);
});

test('on a short wire the finger catches the handle that it is nearest to', async () => {
  const id = await placeApparatus(
    engine,
    'wire',
    { x: 600, y: 900 },
    { appearance: { x1: -20, x2: 20, xA: -10, xB: 10 } },
  );
  // The wire's points lie only 10 to 20 units apart, so the touch areas of neighbouring handles
  // can overlap.
  const end = page.getByTestId('lab-driver-0');
  await expect.element(end).toBeInTheDocument();
  const [x, y] = middleOf(end.element());
  await finger.drag([x, y], [x - 15, y], [x - 40, y]);
  // The start is -20; had a neighbour caught the finger, x1 would not have moved this far.
  await soon(() => expect(Number(labItem(id)!.appearance.x1)).toBeLessThan(-50));
});

test('on a phone, a piece that the panel would cover moves into sight', async () => {
  await page.viewport(400, 800);
  // Closes the panel that beforeEach opened, so that the piece is placed first and the opening can
  // be observed.
  setPanelSlots();
  const id = await placeApparatus(engine, 'beaker', { x: 600, y: 2000 });
  // World to screen gives device pixels; dividing by the ratio of 3 makes them comparable with the
  // page's layout units.
  const heightOf = () => makeWorldToScreen(engine)(readLabInfo(engine, id)!).y / 3;
  expect(heightOf()).toBeGreaterThan(600);
  setPanelSlots(LAB_PROPS_OPEN);
  const title = page.getByText('Beaker', { exact: true });
  // The title stands at the panel's top, so the piece must end at least 50 above its middle. The
  // next check keeps it from being pushed out at the other end.
  await soon(() => expect(heightOf()).toBeLessThan(middleOf(title.element())[1] - 50));
  expect(heightOf()).toBeGreaterThan(100);
});
