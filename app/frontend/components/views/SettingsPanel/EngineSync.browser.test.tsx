/*
 * Runs EngineSync against a real engine and checks both directions: settings pushed to the engine,
 * and settings seeded from a drawing's state. Before each test the component is mounted, a new
 * engine is handed over and the settings are seeded from it, so that later differences come from
 * the test itself. Pushes happen in a timer, so a test waits for `flushed` between a change and
 * its check.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { EngineProvider, useEngine, type VynEngine, type Workspace } from '#/native-package';
import { createEngine } from '../../../../../host/engine/createEngine';
import { EngineSync } from './EngineSync';
import { seedInteractionToEngine, seedSettingsFromEngine } from './engineSeeding';
import { settingsStore } from './settingsStore';

let engine: VynEngine;
/**
 * Taken out of the React context by Holder, so that tests can swap the engine from outside a
 * component.
 */
let setEngine: (engine: VynEngine | null) => void;
/**
 * Parses the state anew at each call, so it shows what the engine holds now and not an earlier
 * copy.
 */
const workspace = (): Workspace => JSON.parse(engine.getWorkspaceStateJson!());
const settings = settingsStore;
/**
 * EngineSync pushes in a timer of 0 ms set at the first change; 10 ms let that timer run first.
 */
const flushed = () => new Promise((done) => setTimeout(done, 10));

function Holder() {
  setEngine = useEngine().setEngine;
  return null;
}

// The render comes first, because `setEngine` has no value until Holder has rendered.
beforeEach(async () => {
  await render(
    <EngineProvider>
      <Holder />
      <EngineSync />
    </EngineProvider>,
  );
  engine = createEngine();
  setEngine(engine);
  seedSettingsFromEngine(engine);
});
afterEach(cleanup);

test('backgrounds: colours, textures and the own colour', async () => {
  // The spy still calls the real method; it only counts.
  const loadTexture = vi.spyOn(engine, 'loadBackgroundTexture');
  settings.setBackgroundId('navy');
  await flushed();
  // A named colour arrives as its red, green and blue parts, each from 0 to 1.
  expect(workspace().background).toEqual({ type: 1, r: 0.06, g: 0.1, b: 0.18 });
  settings.setBackgroundId('crumpled');
  await flushed();
  expect(workspace().background).toEqual({ type: 3, r: 0, g: 0, b: 0 });
  expect(loadTexture).toHaveBeenCalledExactlyOnceWith(3, expect.stringMatching(/\/Background_Crumpled\.avif$/));
  settings.setBackgroundCustomRgb([0.1, 0.2, 0.3]);
  await flushed();
  expect(workspace().background).toEqual({ type: 1, r: 0.1, g: 0.2, b: 0.3 });
});

// The engine is changed directly here, as when a drawing is opened, and the settings have to
// follow without sending anything back.
test('a drawing brings its own background and artboard: the settings show them and any other can be chosen', async () => {
  engine.setBackground(1, 0.06, 0.1, 0.18);
  engine.setArtboardEnabled(1);
  engine.setArtboardPreset(1);
  engine.setArtboardShowBorder(0);
  // Set up after the direct calls above, so it sees only what the settings push.
  const push = vi.spyOn(engine, 'setBackground');
  seedSettingsFromEngine(engine);
  expect(settings.getState()).toMatchObject({
    backgroundId: 'navy',
    artboardEnabled: true,
    artboardPreset: 1,
    artboardOrientation: 'portrait',
    artboardShowBorder: false,
  });
  // Seeding changes the store and so may start a push of its own; waiting makes sure that an echo
  // would be noticed.
  await flushed();
  expect(push).not.toHaveBeenCalled();
  settings.setBackgroundId('white');
  await flushed();
  expect(workspace().background.type).toBe(0);

  // This grey is none of the named backgrounds, so it comes back as the custom one with its
  // values.
  engine.setBackground(1, 0.5, 0.5, 0.5);
  seedSettingsFromEngine(engine);
  expect(settings.getState()).toMatchObject({ backgroundId: 'custom', backgroundCustomRgb: [0.5, 0.5, 0.5] });
});

test('each type of grid keeps its look, and hiding the grid keeps its type', async () => {
  settings.hydrate({ gridEnabled: true, gridType: 0 });
  await flushed();
  // Changes the look of type 0 only. Type 2 then shows its own 1 and 0.4, and going back to type 0
  // brings 3 and 0.9 again.
  settings.hydrate({ gridSpacing: 3, gridOpacity: 0.9 });
  await flushed();
  settings.setGridType(2);
  await flushed();
  expect(settings.getState()).toMatchObject({ gridSpacing: 1, gridOpacity: 0.4 });
  settings.setGridEnabled(false);
  await flushed();
  // The engine knows a hidden grid as type -1, while the settings keep 2 so that it can be shown
  // again.
  expect(engine.getGridType!()).toBe(-1);
  expect(settings.getState().gridType).toBe(2);
  settings.hydrate({ gridEnabled: true, gridType: 0 });
  await flushed();
  expect(workspace().grid).toMatchObject({ type: 0, spacingCm: 3, opacity: 0.9 });
  expect(settings.getState()).toMatchObject({ gridSpacing: 3, gridOpacity: 0.9 });
});

test('a sheet in landscape is still that sheet when its drawing is opened again', async () => {
  // The engine is given a bare size, 29.7 by 21 cm. Seeding has to recognise it as preset 1 with
  // its sides swapped.
  engine.setArtboardPreset(99);
  engine.setArtboardCustomSizeCm!(29.7, 21);
  seedSettingsFromEngine(engine);
  expect(settings.getState()).toMatchObject({ artboardPreset: 1, artboardOrientation: 'landscape' });
});

test('an artboard switched on gets a size, and turns when the other orientation is chosen', async () => {
  settings.setArtboardEnabled(true);
  await flushed();
  expect(settings.getState()).toMatchObject({ artboardPreset: 1, artboardOrientation: 'portrait' });
  settings.setArtboardOrientation('landscape');
  await flushed();
  // The long side of the sheet is now its width.
  expect(engine.getArtboardWidthCm!()).toBeCloseTo(29.7);
});

test('one call that fails costs only its own setting, and that only until the next change', async () => {
  // Only the first call throws; later ones reach the real method.
  vi.spyOn(engine, 'setWetScale').mockImplementationOnce(() => {
    throw new Error('busy');
  });
  settings.hydrate({ wetScale: 0.5, targetFps: 60 });
  await flushed();
  // The other setting of the same push has arrived in spite of the error.
  expect(engine.getTargetFps!()).toBe(60);
  // An unrelated change starts the next push, which tries the failed 0.5 again; hence two calls in
  // all.
  settings.setMaxFps(60);
  await flushed();
  expect(engine.setWetScale).toHaveBeenCalledTimes(2);
  expect(engine.setWetScale).toHaveBeenLastCalledWith(0.5);
});

test('changes without an engine wait for the next one', async () => {
  // The change to 90 finds no engine and stays a difference. The next change, made with an engine,
  // sends both.
  setEngine(null);
  settings.setNudgeFps(90);
  await flushed();
  setEngine(engine);
  settings.setSliceFps(90);
  await flushed();
  expect([engine.getNudgeFps!(), engine.getSliceFps!()]).toEqual([90, 90]);
});

test('gestures, taps and stylus reach the engine in its own units and codes', async () => {
  const calls: unknown[] = [];
  const log =
    (name: string) =>
    (...values: unknown[]) =>
      calls.push([name, ...values]);
  // Answers every property with a function that records its name and arguments, so no method has
  // to be listed beforehand.
  const told = new Proxy({} as VynEngine, { get: (_, name) => log(String(name)) });
  settings.hydrate({ tapHoldBehavior: 'DoNothing', tapHoldActivationTime: 250, oneFingerAction: 'Nudge' });
  settings.hydrate({ twoFingerZoom: false, defaultSelectType: 'Lasso' });
  seedInteractionToEngine(told);
  // The hold time of 250 ms is expected as 0.25 s, and actions as number codes.
  const expected = [
    ['setViewLocks', 1, 0, 0],
    ['setLongPressEnabled', false],
    ['setLongPressDelay', 0.25],
    ['setLongPressAction', 0],
    ['setStrokeInputCapFps', 0],
    ['setLassoMode', 1],
    ['setFingerAction', 4],
  ];
  // Checks that these calls are among those made; their order and further calls do not matter.
  expect(calls).toEqual(expect.arrayContaining(expected));
});
