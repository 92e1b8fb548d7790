/*
 * Checks that the settings store tells its followers only of real changes: equal values keep the
 * same state object, a setter that writes two keys is heard once, and an unsubscribed listener
 * hears nothing more.
 */
import { expect, test, vi } from 'vitest';
import { settingsStore as settings } from './settingsStore';

test('followers hear of a change once, and of nothing that was so already', () => {
  const heard = vi.fn();
  const unsubscribe = settings.subscribe(heard);
  const before = settings.getState();
  settings.setUiTheme(before.uiTheme);
  settings.hydrate({});
  expect(settings.getState()).toBe(before);
  expect(heard).not.toHaveBeenCalled();

  settings.setBackgroundCustomRgb([0, 0.5, 1]);
  expect(settings.getState()).toMatchObject({ backgroundId: 'custom', backgroundCustomRgb: [0, 0.5, 1] });
  // The state taken earlier keeps its values, because a change makes a new object.
  expect(before.backgroundId).toBe('white');
  expect(heard).toHaveBeenCalledTimes(1);
  unsubscribe();
  settings.setStylusButtonAction('d1-b32', 'Undo');
  settings.setStylusButtonAction('d1-b64', 'Pan');
  settings.removeStylusButton('d1-b32');
  expect(settings.getState().stylusButtonActions).toEqual({ 'd1-b64': 'Pan' });
  expect(heard).toHaveBeenCalledTimes(1);
});
