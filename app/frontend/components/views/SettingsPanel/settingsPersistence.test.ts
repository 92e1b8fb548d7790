/*
 * Tests how settings pass from one run to the next, and from one engine to another. Engines made
 * by `createEngine` share their storage, so what one writes is read back through another.
 * `startApp` begins a run by loading the modules afresh, which empties memory but not storage.
 * Timers are faked, and the record is deleted before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VynEngine } from '#/native-package';
import { createEngine } from '../../../../../host/engine/createEngine';

const KEY = 'store:settings';

/** The app as it starts: nothing in memory, storage as the last run left it. */
async function startApp() {
  // Without this the imports would return the modules of the last run, with their old store and a
  // `copy` that makes attaching return false at once.
  vi.resetModules();
  const { settingsStore } = await import('./settingsStore');
  const persistence = await import('./settingsPersistence');
  const seeding = await import('./engineSeeding');
  const stores = await import('#/native-package/storedCopies');
  return {
    settings: settingsStore,
    ...persistence,
    ...seeding,
    ...stores,
    // Stands after the spreads to replace the function of the same name. The stores must have the
    // engine first, since the settings are read through it.
    attachSettingsPersistence(engine: VynEngine) {
      stores.attachVynStoreKv(engine);
      return persistence.attachSettingsPersistence(engine);
    },
  };
}
/**
 * As long as the save delay, `SAVE_MS`; the async form also lets promises settle.
 */
const untilSaved = () => vi.advanceTimersByTimeAsync(600);
const stored = async () => JSON.parse((await createEngine().kvGet!(KEY))!);

beforeEach(() => {
  vi.useFakeTimers();
  createEngine().kvDelete(KEY);
});
afterEach(() => vi.useRealTimers());

test('the next run finds the settings, but not what belongs to the drawing', async () => {
  const first = await startApp();
  expect(await first.attachSettingsPersistence(createEngine())).toBe(false);
  first.settings.setUiTheme('dark');
  first.settings.setViewportFps(15);
  // This 15 is saved but dropped at loading as an old default, so the next run has 30.
  // `viewportFps` is not among those keys and keeps its 15.
  first.settings.setResizeFps(15);
  first.settings.setGridEnabled(true);
  first.settings.setActiveTab('account');
  first.settings.setStylusButtonAction('d1-b32', 'Undo');
  await untilSaved();
  // Grid settings are stored all the same and are filtered out only at loading; `activeTab` is
  // never written.
  expect(await stored()).toMatchObject({ uiTheme: 'dark', gridEnabled: true });
  expect(await stored()).not.toHaveProperty('activeTab');

  const next = await startApp();
  const engine = createEngine();
  const write = vi.spyOn(engine, 'kvSet');
  expect(await next.attachSettingsPersistence(engine)).toBe(true);
  expect(next.settings.getState()).toMatchObject({
    uiTheme: 'dark',
    viewportFps: 15,
    resizeFps: 30,
    gridEnabled: false,
    stylusButtonActions: { 'd1-b32': 'Undo' },
  });
  await untilSaved();
  // Restoring changes the store but is not a change by the user, so it must not cause a save.
  expect(write).not.toHaveBeenCalled();
});

test('a damaged record costs only its damaged entries', async () => {
  // The first three have a type other than their default's, so the defaults stay. `fromLater` has
  // no default to compare with and is kept.
  const damaged = { stylusButtonActions: null, wetScale: '1', twoFingerZoom: 0, uiTheme: 'dark', fromLater: [1] };
  createEngine().kvSet!(KEY, JSON.stringify(damaged));
  const { settings, attachSettingsPersistence } = await startApp();
  expect(await attachSettingsPersistence(createEngine())).toBe(true);
  expect(settings.getState()).toMatchObject({
    stylusButtonActions: {},
    wetScale: 1,
    twoFingerZoom: true,
    uiTheme: 'dark',
    fromLater: [1],
  });
});

test('settings that could not be read are not overwritten', async () => {
  createEngine().kvSet!(KEY, JSON.stringify({ uiTheme: 'dark', wetScale: 0.5, maxFps: 60 }));
  const { settings, attachSettingsPersistence } = await startApp();
  const engine = createEngine();
  const read = vi.spyOn(engine, 'kvGet').mockRejectedValue(new Error('busy'));
  expect(await attachSettingsPersistence(engine)).toBe(false);
  settings.setWetScale(0.25);
  await untilSaved();
  // Memory already has 0.25; the write is held back, as it would wipe out a record nobody has
  // read.
  expect(await stored()).toMatchObject({ uiTheme: 'dark', wetScale: 0.5 });

  read.mockRestore();
  settings.setTargetFps(60);
  await untilSaved();
  // The late restore takes only keys untouched since attaching: `maxFps` comes from storage, while
  // `wetScale` keeps the newer 0.25.
  const merged = { uiTheme: 'dark', wetScale: 0.25, maxFps: 60, targetFps: 60 };
  expect(settings.getState()).toMatchObject(merged);
  expect(await stored()).toMatchObject(merged);
});

test('what was set right before the app is left is saved, also when the device took it only at the second try', async () => {
  const { settings, attachSettingsPersistence, flushVynStores } = await startApp();
  const engine = createEngine();
  await attachSettingsPersistence(engine);
  vi.spyOn(engine, 'kvSet').mockImplementationOnce(() => {
    throw new Error('full');
  });
  settings.setWetScale(0.25);
  flushVynStores();
  // The first flush fails and has to leave the change pending. No time passes in between, so the
  // save cannot come from the timer.
  flushVynStores();
  expect(await stored()).toMatchObject({ wetScale: 0.25 });
});

test('an engine that takes over gets the quality that the user chose, and saves from then on', async () => {
  const app = await startApp();
  const first = createEngine();
  await app.attachSettingsPersistence(first);
  app.settings.setRenderScale(1.5);
  app.settings.setNudgeFps(60);

  const next = createEngine();
  // The save of the two changes is still waiting here; it must go to the new engine, not to this
  // one.
  const lateWrite = vi.spyOn(first, 'kvSet');
  // Pushed before seeding, so that the engine already holds the user's choice when the store is
  // seeded from it.
  app.applyPersistedPerfToEngine(next);
  app.seedSettingsFromEngine(next);
  // False because the record was attached earlier in this run; it is not read a second time.
  expect(await app.attachSettingsPersistence(next)).toBe(false);
  expect([next.getRenderScale!(), next.getNudgeFps!()]).toEqual([1.5, 60]);
  expect(app.settings.getState()).toMatchObject({ renderScale: 1.5, nudgeFps: 60 });
  await untilSaved();
  expect(lateWrite).not.toHaveBeenCalled();
  expect(await stored()).toMatchObject({ renderScale: 1.5, nudgeFps: 60 });
});
