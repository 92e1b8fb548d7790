/*
 * Holds the colour, size-class and calc helpers to tables of literal inputs and results. The tests
 * share no state and can run in any order. The size classes are measured with the app's own
 * `screens`, so a change to that theme can fail them too.
 */
import { describe, expect, test } from 'vitest';
import { createBreakpointQuery } from './breakpoints';
import { evaluateCalc } from './calc';
import { alpha, createColorsProxy } from './colors';
import { appStyleConfig } from './theme';

// Amounts up to 1 are shares and larger ones percents: 0.5 and 50 both give 127.5 of 255, rounded
// to hex 80, while 1.5 gives 3.825, hence 04. Amounts beyond either end are clamped, and a text
// that isn't read as a colour gives black.
test.each([
  ['#eef0ea', 50, '#eef0ea80'],
  ['#eef0ea', 0.5, '#eef0ea80'],
  ['#eef0ea', 1, '#eef0eaff'],
  ['#eef0ea', 1.5, '#eef0ea04'],
  ['#eef0ea', 150, '#eef0eaff'],
  ['#eef0ea', -1, '#eef0ea00'],
  ['#eef0ea80', 1, '#eef0eaff'],
  [' #ABC ', 1, '#aabbccff'],
  ['rgb(255, 0, 0)', 0.25, '#ff000040'],
  ['rgba(120% 50% 0 / 3%)', 1, '#ff8000ff'],
  ['hsl(120deg, 100%, 25%)', 1, '#008000ff'],
  ['red', 0.5, '#00000080'],
  ['#12345', 0.5, '#00000080'],
])('alpha of %s with %s', (color, amount, expected) => {
  expect(alpha(color, amount)).toBe(expected);
});

test('colour names take a scheme and an opacity', () => {
  const colors = createColorsProxy({ primary: '#111111' }, { primary: '#111111' }, { primary: '#eeeeee' });
  const read = [
    'primary',
    'primary/dark',
    'primary/50%',
    'primary/dark/0.5',
    'primary/odd',
    'primary/odd/50',
    'none/50',
  ];
  expect(read.map((name) => colors[name])).toEqual([
    '#111111',
    '#eeeeee',
    '#11111180',
    '#eeeeee80',
    undefined,
    undefined,
    undefined,
  ]);
});

describe('size classes', () => {
  const { screens } = appStyleConfig.theme;

  test.each([
    [300, 'xs'],
    [375, 'sm'],
    [1024, '2xl'],
  ])('a window %i wide is %s', (width, name) => {
    expect(createBreakpointQuery(width, screens).current).toBe(name);
  });

  test('tests compare with the width at which a class begins; unknown names fail', () => {
    const at400 = createBreakpointQuery(400, screens);
    expect([at400.up('md'), at400.down('md'), at400.between('sm', 'md'), at400.not('sm')]).toEqual([
      false,
      true,
      true,
      false,
    ]);
    // The named class is the left side of the comparison: md begins above 400, as the false
    // `up('md')` shows.
    expect([at400.greaterThan('md', 400), at400.lessThan('md', 400)]).toEqual([true, false]);
    expect([at400.up('?'), at400.down('?'), at400.not('?'), at400.between('sm', '?')]).toEqual(Array(4).fill(false));
  });
});

// A rem counts 16 here, and the window of 400 by 800 makes 10vh 80, so 80 / 4 - 1 is 19.
test.each([
  ['calc(100vw - 32px)', 368],
  ['-10px + 5', -5],
  ['2 * -3', -6],
  ['8-3', 5],
  ['2*(3+4)', 14],
  ['(1 + 2', 3],
  ['', 0],
  ['1.5rem', 24],
  ['.5rem', 8],
  ['10vh / 4 - 1', 19],
  ['1 / 0', Number.POSITIVE_INFINITY],
])('%s is %d', (expression, expected) => {
  expect(evaluateCalc(expression, { width: 400, height: 800 })).toBe(expected);
});
