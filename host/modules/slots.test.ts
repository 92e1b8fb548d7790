/*
 * Checks when and with which value slot changes reach the script, by collecting the emitted events
 * under fake timers. The module and its slots live through all tests, so each test uses its own
 * slot names, and those that subscribe first mostly let the opening report pass and then empty the
 * list.
 */
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { valueSlots } from '../slots';
import { createSlotModule } from './slots';

const slots = createSlotModule();
let reports: unknown[][] = [];
DeviceEventEmitter.addListener('VynValueChanged', ({ name, value }) => reports.push([name, value]));

beforeEach(() => {
  vi.useFakeTimers();
  reports = [];
});
afterEach(() => {
  // Runs a delivery still pending; were it dropped, the module would go on believing one is
  // scheduled and never start another.
  vi.runAllTimers();
  vi.useRealTimers();
});

test('quick writes of the script are echoed later, with the newest value only', () => {
  slots.subscribe('a');
  vi.runAllTimers();
  reports = [];
  slots.set('a', 1);
  slots.set('a', 2);
  expect(slots.get('a')).toBe(2);
  expect(reports).toEqual([]);
  vi.runAllTimers();
  expect(reports).toEqual([['a', 2]]);
});

test('every native change is reported in order, none merged away', () => {
  slots.subscribe('device');
  slots.subscribe('button');
  vi.runAllTimers();
  reports = [];
  valueSlots.set('device', 7);
  valueSlots.set('button', 32);
  valueSlots.set('button', 0);
  vi.runAllTimers();
  expect(reports).toEqual([
    ['device', 7],
    ['button', 32],
    ['button', 0],
  ]);
});

test('a native change that the script has overwritten is not reported, even while reports go out', () => {
  slots.subscribe('b');
  slots.subscribe('c');
  vi.runAllTimers();
  reports = [];
  valueSlots.set('b', 1);
  valueSlots.set('c', 5);
  const overwrite = DeviceEventEmitter.addListener('VynValueChanged', ({ name }) => {
    // This write discards the waiting report of 5 and queues a new one, which reads 9 at its
    // delivery.
    if (name === 'b') slots.set('c', 9);
  });
  vi.runAllTimers();
  overwrite.remove();
  expect(reports).toEqual([
    ['b', 1],
    ['c', 9],
  ]);
});

test('a subscriber hears the present value, also of a slot that moved while nobody followed it', () => {
  slots.set('d', 0);
  valueSlots.set('d', 1);
  slots.subscribe('d');
  // One millisecond is far less than the rest time, so the report must come from subscribing.
  vi.advanceTimersByTime(1);
  expect(reports).toEqual([['d', 1]]);
});

test('a slot that the script knows but does not follow is reported once it rests', () => {
  slots.set('zoom', 1);
  valueSlots.set('zoom', 2);
  // The second change at 80 ms moves the end of the rest from 100 to 180 ms. Nothing is reported
  // by 160, and by 210 only the last value is.
  vi.advanceTimersByTime(80);
  valueSlots.set('zoom', 3);
  valueSlots.set('never asked for', 3);
  vi.advanceTimersByTime(80);
  expect(reports).toEqual([]);
  vi.advanceTimersByTime(50);
  expect(reports).toEqual([['zoom', 3]]);
});
