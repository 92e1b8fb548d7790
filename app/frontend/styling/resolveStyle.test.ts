/*
 * Checks how the tokens are layered and how styles are turned into platform values, using the
 * app's own theme and variables. Styles are resolved against the module-wide token store, so a
 * known one is installed before each test: dark, 400 by 800.
 */
import { beforeEach, expect, test } from 'vitest';
import { __resolveStyle } from './resolveStyle';
import { resolveTokens } from './resolveTokens';
import { StyleSheet } from './styleSheet';
import { appCSSVariables, appStyleConfig } from './theme';
import { getTokenStore, setTokenStore } from './tokenStore';
import type { TokenReads } from './tracking';

beforeEach(() =>
  setTokenStore(
    resolveTokens({
      colorScheme: 'dark',
      screenWidth: 400,
      screenHeight: 800,
      screenScale: 2,
      fontScale: 1,
      insets: { top: 0, bottom: 0, left: 0, right: 0 },
      reducedMotion: false,
      config: appStyleConfig,
      cssVars: appCSSVariables,
    }),
  ),
);

test('the scheme colours win over the theme, the theme over the defaults', () => {
  const { colors, theme } = getTokenStore();
  expect([colors.text, colors['text/light'], colors['muted/light'], theme.colors.paper, colors.success]).toEqual([
    '#eceee8',
    '#212428',
    '#e6e9e2',
    '#ffffff',
    '#22c55e',
  ]);
  // The base size comes from the theme, as the default is 14; the spacing step "3" keeps its
  // default of 12.
  expect([theme.fontSize.base, theme.spacing['3']]).toEqual([13, 12]);
});

// 50vh of the height 800 is 400, and 1.5rem at 16 is 24. "16/9" looks like a fraction but has to
// survive as an aspect ratio. Values that aren't objects pass through.
test.each([
  [{ width: 'full' }, { width: '100%' }],
  [{ width: '1/3' }, { width: '33.33333333333333%' }],
  [
    { height: '50vh', marginTop: '1.5rem' },
    { height: 400, marginTop: 24 },
  ],
  [
    { aspectRatio: '16/9', width: '10px' },
    { aspectRatio: '16/9', width: '10px' },
  ],
  ['light-content', 'light-content'],
  [undefined, undefined],
  [false, false],
])('%j resolves to %j', (style, expected) => {
  expect(__resolveStyle(style)).toEqual(expected);
});

test('functions in a sheet and in a list are called, and what they read is noted', () => {
  const styles = StyleSheet.create({
    row: ({ theme, breakpoint }) => ({ gap: theme.spacing.md, flexDirection: breakpoint.up('lg') ? 'row' : 'column' }),
    plain: { flex: 1 },
  });
  const current: TokenReads = new Map();
  expect(__resolveStyle([styles.row, styles.plain, undefined], { current })).toEqual([
    { gap: 8, flexDirection: 'column' },
    { flex: 1 },
    undefined,
  ]);
  // Reads are noted by path with the value seen, a call together with its arguments. The plain
  // entry adds nothing.
  expect([...current]).toEqual([
    ['theme.spacing.md', 8],
    ['breakpoint.up(["lg"])', false],
  ]);
});
