/*
 * Mounts the brush dock in a real browser with a fake engine and checks what the user would see
 * and what the engine is told. `Dock` plays the owner: it keeps the props in state, and each test
 * changes them through `setProps` or moves shared slots such as `ANY_PANEL` and `PUCK_CORNER`. The
 * mocks and `setProps` are module variables, so the setup before each test has to clear the calls
 * and render again. Positions are polled, because the dock slides to its place and learns its own
 * height only after layout.
 */
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { TOAST_FREE } from '#/components/ui/app/Toast';
import type { BrushRow } from '#/lib/brushCatalog';
import { EngineProvider, getVynValue, setVynValue, useEngine, type VynEngine } from '#/native-package';
import { PUCK_CORNER_CODE } from '#/state/canvas/chromeGeometry';
import { PUCK_CORNER } from '#/state/canvas/uiSlots';
import { ANY_PANEL } from '#/state/sidebarDock';
import { reportMeasuredWindowSize, StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { BrushController, type BrushControllerProps } from './BrushController';

const names = ['Pen', 'Slice', 'Wire', 'Ink', 'Chalk', 'Oil', 'Gel'];
const brushes = names.map((name) => ({ id: name, name, packName: 'Basics', loaded: true }) as BrushRow);
const nudge = { id: '__nudge__', name: 'Nudge', packName: 'Tools', loaded: true } as BrushRow;

/**
 * The getters return fixed numbers and the setters only record, so a slider that reads the engine
 * again still finds 8, 0.25 or 120.
 */
const engine = {
  getWidth: () => 8,
  setWidth: vi.fn(),
  getSmoothness: () => 0.25,
  setSmoothness: vi.fn(),
  getNudgeRadius: () => 120,
  setNudgeRadius: vi.fn(),
  setSliceSettings: vi.fn(),
};
const changed = vi.fn();
const picked = vi.fn();
/**
 * Assigned anew on every render of `Dock`; usable once the first render is done.
 */
let setProps: (props: Partial<BrushControllerProps>) => void;

function Dock() {
  // Set while rendering, before the child renders, because the sliders call `getEngine()` in their
  // own render to find their starting value.
  useEngine().setEngine(engine as unknown as VynEngine);
  const [props, change] = useState<Partial<BrushControllerProps>>({});
  // Merges into what earlier calls set, and the spread comes last in the JSX, so these values win
  // over the defaults there.
  setProps = (next) => change((known) => ({ ...known, ...next }));
  return (
    <BrushController
      open
      onClose={() => setProps({ open: false })}
      familyName="Basics"
      brushes={brushes}
      activeBrushId="Pen"
      onPick={picked}
      onConfigChange={changed}
      {...props}
    />
  );
}
const dock = page.getByTestId('brush-dock');
const tab = (name: string) => dock.getByRole('tab', { name });
const slider = (name: string) => dock.getByRole('slider', { name });

beforeEach(async () => {
  vi.clearAllMocks();
  await page.viewport(900, 700);
  // The styling works with the reported size and the browser lays out with the viewport, so both
  // get the same numbers, here and wherever a test resizes.
  reportMeasuredWindowSize(900, 700);
  await render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <Dock />
      </EngineProvider>
    </StyleProvider>,
  );
});
afterEach(cleanup);

test('a slider gives the engine its value and tells the owner, but a nudge radius is no width', async () => {
  // A click lands in the middle of the track. The range for Pen is 0.3 to 100, so the middle is
  // about 50.15.
  await slider('Width').click();
  const [[width]] = engine.setWidth.mock.calls;
  expect(width).toBeCloseTo(50, 0);
  expect(changed.mock.calls).toEqual([[{ width }]]);
  await tab('Flexibility').click();
  await expect.element(slider('Flexibility')).toHaveAttribute('aria-valuenow', '0.25');
  await slider('Flexibility').click();
  expect(engine.setSmoothness).toHaveBeenCalledExactlyOnceWith(expect.closeTo(0.5, 1));

  // With a radius of 120 the upper end grows from 100 to 120, and the middle of the track becomes
  // about 60.
  setProps({ brushes: [nudge], activeBrushId: nudge.id });
  await expect.element(slider('Width')).toHaveAttribute('aria-valuenow', '120');
  await expect.element(tab('Flexibility')).toBeDisabled();
  await slider('Width').click();
  expect(engine.setNudgeRadius).toHaveBeenCalledExactlyOnceWith(expect.closeTo(60, 0));
  // The counts are those from before the nudge brush: one width, and two messages to the owner,
  // for width and for smoothness. The nudge click adds to neither.
  expect([engine.setWidth, changed].map((mock) => mock.mock.calls.length)).toEqual([1, 2]);
});

test('the slice brush has options in place of flexibility', async () => {
  setProps({ activeBrushId: 'Slice' });
  await tab('Options').click();
  await dock.getByRole('checkbox', { name: 'Active layer only' }).click();
  // One tick sends all three flags together, with 1 for the option that was ticked.
  expect(engine.setSliceSettings.mock.calls).toEqual([[0, 1, 0]]);
});

test('another family starts with its first brush, and a brush is picked by its card', async () => {
  const last = dock.getByRole('button', { name: 'Gel' });
  last.element().scrollIntoView();
  await last.click();
  expect(picked.mock.calls).toEqual([['Gel']]);
  // Looked up at each call, since the card moves with the scrolled list.
  const left = () => dock.getByRole('button', { name: 'Pen' }).element().getBoundingClientRect().left;
  expect(left()).toBeLessThan(dock.element().getBoundingClientRect().left);
  setProps({ familyName: 'Pens' });
  await expect.poll(() => left()).toBeGreaterThan(dock.element().getBoundingClientRect().left);
});

test('the dock leaves the window when closed and stands beside an open panel', async () => {
  // The count is measured and not the dock itself: an open panel moves the inner view, while
  // `brush-dock` is the outer one, which moves only on opening and closing.
  const header = dock.getByText('7 brushes');
  const left = () => header.element().getBoundingClientRect().left;
  const free = left();
  setVynValue(ANY_PANEL, 1);
  // 388 is `SIDEBAR_W + CHROME_GAP`, the whole shift of `besidePanel`.
  await expect.poll(() => left()).toBeCloseTo(free - 388, 0);
  setVynValue(ANY_PANEL, 0);
  await expect.poll(() => left()).toBeCloseTo(free, 0);
  await userEvent.click(dock.getByRole('button', { name: 'Close brushes' }));
  // The window is 900 wide, so the dock's left edge has to pass its right border. The header stays
  // mounted but must be hidden as well.
  await expect.poll(() => dock.element().getBoundingClientRect().left).toBeGreaterThan(900);
  await expect.element(header).not.toBeVisible();
});

test('in a narrow window the dock keeps to the half without the puck', async () => {
  setProps({ bottom: 180 });
  await page.viewport(393, 852);
  reportMeasuredWindowSize(393, 852);
  const edges = () => {
    const { top, bottom } = dock.element().getBoundingClientRect();
    return [Math.round(top), Math.round(bottom)];
  };
  // A puck in a bottom corner sends the dock to the top, 60 from the edge; with the puck at the
  // top the dock stands 180 above the bottom.
  setVynValue(PUCK_CORNER, PUCK_CORNER_CODE.br);
  await expect.poll(() => edges()[0]).toBe(60);
  setVynValue(PUCK_CORNER, PUCK_CORNER_CODE.tl);
  await expect.poll(() => edges()[1]).toBe(852 - 180);
});

test('on a phone that lies on its side the dock stays whole, below the top bar', async () => {
  // 336 from the bottom would leave only 54 of the 390 above that line, so the dock is held at the
  // top instead.
  setProps({ bottom: 336 });
  await page.viewport(844, 390);
  reportMeasuredWindowSize(844, 390);
  await expect.poll(() => dock.element().getBoundingClientRect().top).toBeCloseTo(60, 0);
  // Toasts stand beneath it, and come back up when it has gone.
  const { height } = dock.element().getBoundingClientRect();
  await expect.poll(() => getVynValue(TOAST_FREE)).toBeGreaterThan(height);
  setProps({ open: false });
  await expect.poll(() => getVynValue(TOAST_FREE)).toBe(0);
});
