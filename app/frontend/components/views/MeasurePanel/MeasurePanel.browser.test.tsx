/*
 * Drives the measure panel and the rotation dial in a real browser against an engine from the
 * host. The first two tests act on the panel and check the engine or the settings as well as the
 * texts shown. The third renders the dial alone on a slot of its own and follows the calls that a
 * drag makes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { settingsStore } from '#/components/views/SettingsPanel/settingsStore';
import { EngineProvider, getVynValue, setVynValue, useEngine, type VynEngine } from '#/native-package';
import { MEASURE_OPEN } from '#/state/sidebarDock';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { createEngine } from '../../../../../host/engine/createEngine';
import { finger } from '../../../../../host/views/testFinger';
import { MeasurePanel } from './MeasurePanel';
import { RotationKnobRing, rotationKnobBox } from './RotationKnobRing';

/**
 * Made anew before each test, so no view carries over. `Canvas` hands it to the provider.
 */
let engine: VynEngine;

/**
 * Has to be rendered within `EngineProvider`, as `inApp` does, for the panel to find the engine.
 */
function Canvas() {
  useEngine().setEngine(engine);
  return <MeasurePanel openBind={MEASURE_OPEN} onClose={() => setVynValue(MEASURE_OPEN, 0)} />;
}
const inApp = (content: React.ReactNode) =>
  render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>{content}</EngineProvider>
    </StyleProvider>,
  );
const text = (testID: string) => expect.element(page.getByTestId(testID));
const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * Goes the user's way: the tap swaps the readout for an input, and Enter is what commits. Leaving
 * the field wouldn't.
 */
async function type(field: string, value: string) {
  await userEvent.click(page.getByTestId(`${field}Tap`));
  await userEvent.fill(page.getByTestId(`${field}Input`), value);
  await userEvent.keyboard('{Enter}');
}

beforeEach(() => {
  engine = createEngine();
  // A ratio other than 1 shows whether points and pixels are kept apart.
  engine.setDevicePixelRatio(3);
  setVynValue(MEASURE_OPEN, 1);
});
afterEach(cleanup);

test('what is typed or picked reaches the canvas, and the readouts follow it', async () => {
  await inApp(<Canvas />);
  await userEvent.click(button('250%'));
  await text('msZoom').toHaveTextContent('250');
  expect(engine.getViewZoom!()).toBe(2.5);
  // The slider stands where the zoom is.
  await expect.poll(() => getVynValue('__viewZoomT')).toBeCloseTo(Math.log(250) / Math.log(1600), 2);

  // The comma counts as a decimal sign: the zoom becomes 0.404, while the readout rounds to 40.
  await type('msZoom', '40,4');
  await text('msZoom').toHaveTextContent('40');
  // An empty entry is no number and leaves the zoom as it was.
  await type('msZoom', '');
  expect(engine.getViewZoom!()).toBeCloseTo(0.404);

  await type('msRot', '450');
  await text('msRot').toHaveTextContent('90');
  await text('msRotBig').toHaveTextContent('90');
  // The engine keeps all 450 degrees, which are 2.5 * π; only the readouts wrap.
  expect(engine.getViewRotation!()).toBeCloseTo(2.5 * Math.PI);

  await type('msPanX', '100');
  await type('msPanY', '-20');
  // Points times the ratio of 3. Setting y has left x alone.
  expect([engine.getViewPanX!(), engine.getViewPanY!()]).toEqual([300, -60]);
  await text('msPanY').toHaveTextContent('-20');
});

test('a lock keeps fingers and panel from changing what it locks', async () => {
  await inApp(<Canvas />);
  await userEvent.click(button('Lock rotation'));
  expect(settingsStore.getState().twoFingerRotation).toBe(false);
  await expect.element(button('90°')).toBeDisabled();
  await expect.element(page.getByTestId('msRotTap')).toBeDisabled();
  await expect.element(button('100%')).toBeEnabled();
  // The settings store outlives a test, so unlocking also puts the rotation setting back.
  await userEvent.click(button('Unlock rotation'));
  expect(settingsStore.getState().twoFingerRotation).toBe(true);
});

test('the dial turns on across its top, and beyond a full turn', async () => {
  const spun = vi.fn();
  const size = { radius: 96, band: 24, scale: 1 };
  setVynValue('test:angle', 359.6);
  await inApp(<RotationKnobRing {...size} bus="test:angle" busToDeg={1} discTestID="disc" onSpin={spun} />);
  const middle = rotationKnobBox(96, 24, 1) / 2;
  // A point on the middle of the ring, with degrees clockwise from the top.
  const at = (degrees: number): [number, number] => [
    middle + 96 * Math.sin((degrees * Math.PI) / 180),
    middle - 96 * Math.cos((degrees * Math.PI) / 180),
  ];
  // Steps of 20, 120, 120 and 120 degrees add up to 380. Each is under half a turn, so its
  // direction is clear.
  await finger.drag(at(350), at(10), at(130), at(250), at(10));
  // 359.6 rounds to 360, which is the same place as 0.
  expect(spun.mock.calls[0]).toEqual([0, 'begin']);
  expect(spun.mock.calls[1][0]).toBeCloseTo(20, 0);
  expect(spun.mock.lastCall![0]).toBeCloseTo(380, 0);
  expect(spun.mock.lastCall![1]).toBe('end');
});
