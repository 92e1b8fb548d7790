/*
 * Runs two of the configurable tap actions: selecting everything against the host's engine, and
 * hiding the interface with no engine at all.
 */
import { expect, test, vi } from 'vitest';
import { settingsStore } from '#/components/views/SettingsPanel/settingsStore';
import { showChrome } from '#/components/views/SideBar/chromeRetract';
import { getVynValue } from '#/native-package';
import { createEngine } from '../../../../../host/engine/createEngine';
import { runMultiFingerTap } from './multiFingerTap';

// The real one draws toasts.
vi.mock('#/state/inbox/notifications', () => ({ pushNotification: vi.fn() }));

test('three fingers select what could be selected one by one', () => {
  const engine = createEngine();
  const write = () => engine.addRichText('a', 0, 0, 20, 0, 0, 0, 1, '');
  const home = engine.activeLayerId();
  const first = write();
  // Hidden, so it is left out. The text on the locked layer is visible and unlocked itself, but is
  // passed over with its layer, which leaves `first` and `last`.
  engine.setItemVisible(write(), 0);
  const locked = engine.createLayer('Locked');
  write();
  engine.setLayerLocked(locked, 1);
  engine.setActiveLayer(home);
  const last = write();
  const select = vi.spyOn(engine, 'selectItems');
  settingsStore.setTripleTapAction('SelectAll');
  runMultiFingerTap(3, engine);
  expect(select.mock.calls).toEqual([[[first, last]]]);
  expect(engine.selectionCount!()).toBe(2);
});

test('what is hidden by hand comes back by the same tap, or by a touch of the puck', () => {
  settingsStore.setTripleTapAction('ToggleInterface');
  const hides = (act: () => void) => {
    act();
    return getVynValue('ui:chromeRetract');
  };
  const tap = () => runMultiFingerTap(3, null);
  // The entries run from left to right on shared state: hide, show, hide again, and then
  // `showChrome` brings the interface back without a tap.
  expect([hides(tap), hides(tap), hides(tap), hides(showChrome)]).toEqual([1, 0, 1, 0]);
});
