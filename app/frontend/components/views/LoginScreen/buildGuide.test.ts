/*
 * Checks the geometry that buildGuide returns for two windows, and the reach and numbering of its
 * rulers. The compact window is the one where the lower limits bite: a scale of 412 / 800 = 0.515
 * would give a label of 4 and a side gap of 21, so 6 and 24 are expected.
 */
import { expect, test } from 'vitest';
import { buildGuide } from './buildGuide';

type Window = Parameters<typeof buildGuide>;

test.each([
  {
    window: [915, 412, 24, true] as Window,
    guide: { cx: 891, cy: 72, pR: 154.5, labelPx: 6, lblW: 20, lblH: 9, dialD: 409 },
    labels: 36,
    readout: ['100%  357.0°', '+16.8, +15.0 cm'],
  },
  {
    window: [1280, 800, 24, false] as Window,
    guide: { cx: 1240, cy: 64, pR: 300, labelPx: 8, lblW: 26, lblH: 12, dialD: 700 },
    labels: 72,
    readout: ['100%  357.0°', '+12.0, +11.5 cm'],
  },
])('the guide of a window of $window', ({ window, guide, labels, readout }) => {
  const built = buildGuide(...window);
  expect(built).toMatchObject(guide);
  expect(built.labels).toHaveLength(labels);
  expect(built.readout).toEqual(readout);
  // Every label and the north sign turn back against the dial.
  expect(built.labelBinds).toHaveLength(labels + 1);
});

test('ticks stop a little outside the window, and both rulers count from the centre', () => {
  const { cm, tick, cx, cy } = buildGuide(1280, 800, 24, false);
  const starts = [...`${tick.minor}${tick.mid}${tick.major}`.matchAll(/M(\S+) (\S+)L/g)];
  for (const [, x, y] of starts) {
    expect(Math.min(Number(x), Number(y))).toBeGreaterThan(-28);
    expect(Math.max(Number(x), Number(y))).toBeLessThan(1308);
  }
  // A centimetre is 50 units at this size. The label stands 13 units beside its tick, which
  // rounding removes; adding 0 turns the -0 that comes of it into 0, since toEqual tells them
  // apart.
  const at = (text: string) => cm.filter(({ t }) => t === text);
  // Left on one ruler, down on the other.
  expect(at('-2').map(({ x, y }) => [Math.round((x - cx) / 50) + 0, Math.round((y - cy) / 50) + 0])).toEqual([
    [-2, 0],
    [0, 2],
  ]);
});
