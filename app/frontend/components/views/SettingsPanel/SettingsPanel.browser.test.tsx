/*
 * Drives the whole settings panel in a browser with a real engine: clicks and typing on one side,
 * the engine's state, the settings store and spied calls on the other. The store and the value
 * slots live outside React and outlast a test, so they are reset before each one, and a new engine
 * is made and seeded from. A test then calls `open` with the tab it needs. Since changes reach the
 * engine with a delay, most checks poll or wait for an element.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { PortalHost } from '#/components/ui/Portal';
import {
  addEngineEventListener,
  EngineProvider,
  installEngineEventMux,
  setVynValue,
  useEngine,
  type VynEngine,
  type Workspace,
} from '#/native-package';
import { AuthProvider } from '#/state/session/AuthContext';
import { INSPECTOR_OPEN } from '#/state/sidebarDock';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { createEngine } from '../../../../../host/engine/createEngine';
import { seedSettingsFromEngine } from './engineSeeding';
import { STYLUS_BTN_DEVICE, STYLUS_BTN_STATE } from './interaction/stylusButtons';
import { SettingsPanel } from './SettingsPanel';
import { DEFAULT_SETTINGS, type SettingsState, settingsStore } from './settingsStore';
// Loaded before the tests begin, not within their time.
import './SettingsBar';

let engine: VynEngine;
/**
 * Shared by the tests and therefore cleared before each one.
 */
const togglePanel = vi.fn();
const workspace = (): Workspace => JSON.parse(engine.getWorkspaceStateJson!());
/**
 * Exact names, because otherwise a part of a longer name would match as well.
 */
const radio = (name: string) => page.getByRole('radio', { name, exact: true });
const toggle = (name: string) => page.getByRole('switch', { name, exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });

function Holder() {
  const { setEngine, getEngine } = useEngine();
  // Runs at each render, so it hands the engine over only when the provider does not hold it yet.
  if (getEngine() !== engine) setEngine(engine);
  return null;
}

beforeEach(() => {
  togglePanel.mockClear();
  // Defaults first, then seeding: what the engine knows has to win over the defaults, or the two
  // would differ from the start.
  settingsStore.hydrate(DEFAULT_SETTINGS);
  engine = createEngine();
  installEngineEventMux(engine);
  seedSettingsFromEngine(engine);
  // No button is held at the start, whatever the last test left pressed.
  for (const slot of [STYLUS_BTN_STATE, STYLUS_BTN_DEVICE]) setVynValue(slot, 0);
});
afterEach(cleanup);

/**
 * Sets the tab and the slot before rendering, so that the panel is open at the right tab from its
 * first render.
 */
async function open(activeTab: SettingsState['activeTab']) {
  settingsStore.setActiveTab(activeTab);
  setVynValue('test:settings', 1);
  await render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <Holder />
        <AuthProvider>
          <PortalHost>
            <SettingsPanel openBind="test:settings" onClose={() => {}} onTogglePanel={togglePanel} />
          </PortalHost>
        </AuthProvider>
      </EngineProvider>
    </StyleProvider>,
  );
}

test('the canvas follows the controls, and the controls the canvas', async () => {
  await open('workspace');
  await radio('Navy').click();
  await toggle('Enable grid').click();
  await radio('Isometric').click();
  await radio('Light').click();
  // "Light" is no setting of the engine; it shows there as white lines with an opacity of 0.8 and
  // the automatic colour off.
  await expect
    .poll(workspace)
    .toMatchObject({ background: { b: 0.18 }, grid: { type: 2, autoColor: false, majorColor: [1, 1, 1, 0.8] } });
  // Seeding from the colour that was just pushed has to lead back to the same choice.
  seedSettingsFromEngine(engine);
  await expect.element(radio('Light')).toBeChecked();

  // Another drawing.
  engine.setGridMajorColor(0, 0, 0, 0.5);
  // Changes the engine behind the controls' back; they follow only after the seeding below.
  engine.setBackground(0, 1, 1, 1);
  seedSettingsFromEngine(engine);
  await expect.element(radio('Dark')).toBeChecked();
  await expect.element(radio('White')).toBeChecked();
});

test('an artboard of typed size is that size, in centimetres, and "Square" is a square again', async () => {
  await open('workspace');
  await toggle('Enable artboard').click();
  const [width, height] = ['Width', 'Height'].map((name) => page.getByRole('textbox', { name }));
  await expect.element(width!).toHaveValue('21.0');
  // Notes the width at each change of the artboard, so a wrong size that lasted only a moment is
  // caught too.
  const sizes: number[] = [];
  const forget = addEngineEventListener((name) => {
    if (name === 'artboardChanged') sizes.push(engine.getArtboardWidthCm!());
  });
  // A width of 0 is no size: saving it must not reach the engine, which the list of widths shows
  // further down.
  await width!.fill('0');
  await button('Save artboard size').click();
  // A comma is taken as the decimal sign, and the field then shows 12.4.
  await width!.fill('12,4');
  await button('Save artboard size').click();
  await expect.element(width!).toHaveValue('12.4');
  // What is typed now equals what is saved, so there is nothing left to save.
  await expect.element(button('Save artboard size')).toBeDisabled();
  await expect.element(height!).toHaveValue('29.7');
  await expect.element(radio('Square')).toBeChecked();
  // Rounded, 12.4 gives 12. Any other number in the set would mean that the 0 or a size in another
  // unit got through.
  expect(new Set(sizes.map(Math.round))).toEqual(new Set([12]));
  forget();

  await radio('A4').click();
  await expect.element(width!).toHaveValue('21.0');
  await radio('Square').click();
  // Choosing "Square" afresh drops the typed 12.4 by 29.7 and gives equal sides, here read in the
  // engine's other unit.
  await expect.poll(() => [engine.getArtboardWidth!(), engine.getArtboardHeight!()]).toEqual([1080, 1080]);
});

test('clearing the cache leaves every drawing and setting', async () => {
  // Written straight to the engine's storage, to be found there again after the cache is cleared.
  await engine.kvSet!('drawing:a', 'ink');
  await open('workspace');
  await button('Storage').click();
  await button('Clear cache').click();
  await expect.element(button('Cache cleared ✓')).toBeVisible();
  expect(await engine.kvGet!('drawing:a')).toBe('ink');
});

test('a number is typed within its bounds', async () => {
  await open('interaction');
  const time = page.getByRole('textbox', { name: 'Tap and hold activation time' });
  // The rows build on each other: 5000 is held to 2000, an empty text then leaves that 2000 in
  // place, and 123 is taken as typed.
  for (const [typed, stored] of [
    ['5000', 2000],
    ['', 2000],
    ['123', 123],
  ] as const) {
    // The text field appears only after this button is pressed, so each round starts with it.
    await button('Type Tap and hold activation time').click();
    await time.fill(typed);
    await userEvent.keyboard('{Enter}');
    expect(settingsStore.getState().tapHoldActivationTime).toBe(stored);
  }
  await expect.element(button('Type Tap and hold activation time')).toHaveTextContent('123');
});

/**
 * The mask tells all buttons held at that moment, one bit each, not only the newest. The device is
 * set first, so whatever reacts to the mask finds the device it belongs to.
 */
const press = (mask: number, device = 7) => {
  setVynValue(STYLUS_BTN_DEVICE, device);
  setVynValue(STYLUS_BTN_STATE, mask);
};

test('a stylus button is registered by pressing it, and then does what is chosen for it', async () => {
  await open('interaction');
  // Button 64 is already down before the registration starts, so it must not be taken for the one
  // being added.
  press(64);
  await button('＋ Add stylus button').click();
  await expect.element(page.getByText('Press a stylus button')).toBeVisible();
  // 96 is 64 + 32: what is new is 32, which on device 7 gives the key "d7-b32".
  press(96);
  await button('No — nothing happened').click();
  await expect.element(page.getByText('Primary button')).toBeVisible();
  expect(settingsStore.getState()).toMatchObject({
    stylusButtonActions: { 'd7-b32': 'DoNothing' },
    stylusButtonSystemOverride: false,
  });
  // Let go first, so that pressing 32 below counts as a new press.
  press(0);
  // There are several groups of radios on the tab; the text "Soft Mask" picks the one with the
  // button's actions.
  await page.getByRole('radiogroup').filter({ hasText: 'Soft Mask' }).getByRole('radio', { name: 'Inspector' }).click();
  press(32);
  await expect.poll(() => togglePanel.mock.calls).toEqual([[INSPECTOR_OPEN]]);
});

test('what a held stylus button began ends, also when another one follows', async () => {
  const pan = vi.spyOn(engine, 'setSingleFingerPan');
  const tool = vi.spyOn(engine, 'setToolMode');
  settingsStore.hydrate({ stylusButtonActions: { 'd7-b32': 'Pan', 'd7-b64': 'Nudge' } });
  await open('workspace');
  // Panning is switched on with 1 while the button is held.
  press(32);
  await expect.poll(() => pan.mock.calls).toEqual([[1]]);
  // Button 32 stays down as 64 joins it. The pan has to end with 0 all the same before the other
  // action sets tool mode 3.
  press(96);
  await expect.poll(() => [pan.mock.calls, tool.mock.calls]).toEqual([[[1], [0]], [[3]]]);
  // Letting go of everything takes the tool back to 0; without that it would stay in the mode of
  // the held button.
  press(0);
  await expect.poll(() => tool.mock.calls).toEqual([[3], [0]]);
});
