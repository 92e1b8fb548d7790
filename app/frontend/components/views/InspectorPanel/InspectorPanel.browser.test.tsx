/*
 * Runs the panel against an engine from `createEngine` with the bundled brush packs loaded.
 * `Panel` hands its setters out to module variables, so a test can choose the brush and supply the
 * engine at the moment it wants. That makes the order testable: a brush before the engine, a list
 * that fills late, a reset after a change. Most checks read the text on screen, and a few look at
 * the engine, the puck's slots or the saved states.
 */
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { PortalHost } from '#/components/ui/Portal';
import { EngineProvider, setVynValue, useEngine, type VynEngine } from '#/native-package';
import { emitEngineReady } from '#/state/canvas/canvasSignals';
import { saveBrushStates } from '#/state/drawings/brushStates';
import { puckStore } from '#/state/puckStore';
import { INSPECTOR_OPEN } from '#/state/sidebarDock';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { createEngine } from '../../../../../host/engine/createEngine';
import { rememberInSlot } from '../Puck/brushSlots';
import { InspectorPanel } from './InspectorPanel';

/**
 * Made anew before each test, so spies and changed widths do not carry over.
 */
let engine: VynEngine;
/**
 * Filled when `Panel` renders, which `beforeEach` waits for; calling them earlier would fail.
 */
let setEngine: (engine: VynEngine) => void;
let show: (brushId: string | null) => void;

/**
 * Stands in for the app around the panel: it owns the active brush id, which starts as `null`.
 */
function Panel() {
  const [brushId, setBrushId] = useState<string | null>(null);
  show = setBrushId;
  setEngine = useEngine().setEngine;
  return <InspectorPanel openBind={INSPECTOR_OPEN} onClose={() => {}} activeBrushId={brushId} />;
}
/**
 * Reads through `getBrushesJson`, so it sees what a spy returns. A name that is not in the list
 * throws.
 */
const idOf = (name: string) =>
  JSON.parse(engine.getBrushesJson()).find((brush: { name: string }) => brush.name === name).id;
/**
 * Takes the first match, because a brush's name stands both in the header and in the "Name" row.
 */
const text = (words: string) => expect.element(page.getByText(words, { exact: true }).first());
const slider = (name: string) => page.getByRole('slider', { name, exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });

beforeEach(async () => {
  engine = createEngine();
  // Loads the engine but does not give it to the panel; a test does that with `setEngine`.
  engine.loadBrushPacks(engine.getBundledBrushPacksPath());
  // The slot lives outside React and would otherwise keep the value of the test before.
  setVynValue(INSPECTOR_OPEN, 0);
  await render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <PortalHost>
          <Panel />
        </PortalHost>
      </EngineProvider>
    </StyleProvider>,
  );
});
afterEach(cleanup);

test('shows a brush as soon as there is an engine, and keeps changes until a reset or another brush', async () => {
  setVynValue(INSPECTOR_OPEN, 1);
  await text('No brush selected.').toBeVisible();
  await expect.element(button('Reset brush')).toBeDisabled();
  // The panel has an id but no engine yet, so it can only say that it is loading.
  show(idOf('Watercolor'));
  await text('Loading brush…').toBeVisible();
  setEngine(engine);
  emitEngineReady();
  await text('Basics').toBeVisible();

  // Compared again after the edit, to prove that the change stays in the panel and does not reach
  // the engine's list.
  const before = engine.getBrushesJson();
  await expect.element(slider('Scale')).toBeInTheDocument();
  const scale = () => slider('Scale').element().getAttribute('aria-valuenow');
  const own = scale();
  await slider('Scale').click({ position: { x: 30, y: 20 } });
  await expect.poll(() => scale()).not.toBe(own);
  expect(engine.getBrushesJson()).toBe(before);
  const reset = vi.spyOn(engine, 'resetBrush');
  await button('Reset brush').click();
  await expect.poll(() => scale()).toBe(own);
  // The reset reaches the engine exactly once, with the brush on show.
  expect(reset.mock.calls).toEqual([[idOf('Watercolor')]]);

  // Changes again without a reset: going to another brush and back must drop the edit just the
  // same.
  await slider('Scale').click({ position: { x: 30, y: 20 } });
  show(idOf('Pen'));
  await text('Pen').toBeVisible();
  show(idOf('Watercolor'));
  await text('Watercolor').toBeVisible();
  expect(scale()).toBe(own);
});

test('shows the width in hand, which a reset takes back for good', async () => {
  setEngine(engine);
  const id = idOf('Pen');
  engine.selectBrush(id);
  const own = engine.getWidth();
  const config = { brushId: id, name: 'Pen', color: '#000000', opacity: 1, smoothness: 0, width: own };
  // The slot remembers the width per brush, so a reset has to correct this memory as well as the
  // engine.
  puckStore.set('slots', [{ brushId: id, memory: { [id]: config } }]);
  show(id);
  setVynValue(INSPECTOR_OPEN, 1);
  await text(`${own.toFixed(1)} px`).toBeVisible();
  // The new width is put in three places: the engine, the slot's memory and the saved states.
  // Changing the slot is also what makes the panel redraw.
  engine.setWidth(31);
  rememberInSlot(engine, 0, { width: 31 });
  saveBrushStates(engine);
  await text('31.0 px').toBeVisible();

  await button('Reset brush').click();
  await text(`${own.toFixed(1)} px`).toBeVisible();
  expect(puckStore.get('slots')[0].memory[id].width).toBe(own);
  // A leftover 31 here would bring the old width back with the saved states.
  expect(await engine.kvGet!('store:brushStates')).not.toContain('31');
});

test('a brush that arrived after the list was read shows when the panel opens', async () => {
  const list = engine.getBrushesJson();
  // The first read finds no brushes. The full list is put back before `idOf` is called, as that
  // uses the same spied method.
  const read = vi.spyOn(engine, 'getBrushesJson').mockReturnValue('[]');
  setEngine(engine);
  emitEngineReady();
  read.mockReturnValue(list);
  show(idOf('Pen'));
  setVynValue(INSPECTOR_OPEN, 1);
  await text('Basics').toBeVisible();
});

test('a curve is changed sample by sample', async () => {
  // Empties the curve of each brush, so the editor starts from the identity whatever the packs
  // contain.
  const brushes = JSON.parse(engine.getBrushesJson()).map((brush: object) => ({ ...brush, sizePressure: [] }));
  vi.spyOn(engine, 'getBrushesJson').mockReturnValue(JSON.stringify(brushes));
  setEngine(engine);
  show(brushes[0].id);
  setVynValue(INSPECTOR_OPEN, 1);
  await text('#1/25 · 1.00 · identity').toBeVisible();
  const curve = page.getByTestId('curve');
  // Left of the bars, so the selection must stay at the first sample.
  await curve.click({ position: { x: 10, y: 60 } });
  await text('#1/25 · 1.00 · identity').toBeVisible();
  const { width } = curve.element().getBoundingClientRect();
  // The bars begin at 22 and the two margins together take 26 pixels. With a width of 326 a cell
  // is 12 wide, and the middle of the third bar lies at 22 + 2.5 × 12 = 52.
  const cell = (width - 26) / 25;
  await curve.click({ position: { x: 22 + 2.5 * cell, y: 60 } });
  await text('#3/25 · 1.00 · identity').toBeVisible();
  // The slider is three quarters of the width long; a click just past its end gives the maximum of
  // 2.
  await slider('Size ← Pressure').click({ position: { x: 0.75 * width + 8, y: 20 } });
  await text('#3/25 · 2.00').toBeVisible();

  const follow = async (axis: string) => {
    await userEvent.click(button('Follows'));
    await button(axis).click();
  };
  await follow('Speed');
  await text('Size ← Speed').toBeVisible();
  await follow('Pressure');
  // Coming back to the axis starts at sample 1 again, but the curve is kept: it is no longer
  // called identity, and sample 3 is still 2.00.
  await text('#1/25 · 1.00').toBeVisible();
  await curve.click({ position: { x: 22 + 2.5 * cell, y: 60 } });
  await text('#3/25 · 2.00').toBeVisible();
  await button('Reset brush').click();
  // The reset brings the curve back to the identity and leaves the selection where it was.
  await text('#3/25 · 1.00 · identity').toBeVisible();
});
