/*
 * Drives the module-wide listener set through fake engines that keep the last callback given to
 * them, so each raise runs the real fan-out.
 */
import { expect, test, vi } from 'vitest';
import { addEngineEventListener, installEngineEventMux } from './engineEvents';

function fakeEngine() {
  let callback: (name: string, payload: string) => void = () => {};
  return {
    setOnEvent: vi.fn((given: typeof callback) => {
      callback = given;
    }),
    raise: (name: string) => callback(name, '{}'),
  };
}

test('listeners outlive engines, a failing one costs the others nothing, and a replaced engine is no longer heard', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const heard: string[] = [];
  const removeOnce = addEngineEventListener((name) => {
    heard.push(`once ${name}`);
    removeOnce();
    // Added in mid-event, while the mux walks a copy of the set, so it first hears the next event.
    addEngineEventListener((later) => heard.push(`late ${later}`));
  });
  addEngineEventListener(() => {
    throw new Error('broken listener');
  });
  addEngineEventListener((name) => heard.push(`all ${name}`));

  const first = fakeEngine();
  installEngineEventMux(first);
  installEngineEventMux(first);
  expect(first.setOnEvent).toHaveBeenCalledTimes(1);
  first.raise('itemAdded');
  // splice(0) also empties the list, so later checks see only new events.
  expect(heard.splice(0)).toEqual(['once itemAdded', 'all itemAdded']);

  const second = fakeEngine();
  installEngineEventMux(second);
  // The first engine still holds its callback; the mux drops the event because another engine is
  // installed.
  first.raise('itemRemoved');
  expect(heard).toEqual([]);
  second.raise('canvasCleared');
  expect(heard).toEqual(['all canvasCleared', 'late canvasCleared']);
});
