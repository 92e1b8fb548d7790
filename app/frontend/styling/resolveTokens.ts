/*
 * Merges defaults, theme and CSS variables into the one record that style functions read, and adds
 * helpers bound to the current window and rem size. It holds no state: a change of window, scheme
 * or theme needs a new record, and helpers taken from an old one go on computing with the old
 * size.
 */
import { createBreakpointQuery } from './breakpoints';
import { evaluateCalc, toDp } from './calc';
import { alpha, createColorsProxy } from './colors';
import { defaultCSSVariables, defaultTheme } from './defaults';
import type { ColorScheme, CSSVariableSet, Insets, StyleConfig, TokenStore } from './tokens';

export interface TokenInput {
  colorScheme: ColorScheme;
  screenWidth: number;
  screenHeight: number;
  screenScale: number;
  /**
   * Without it, the live size stands in for the settled one.
   */
  settled?: { width: number; height: number };
  fontScale: number;
  insets: Insets;
  reducedMotion: boolean;
  config: StyleConfig;
  cssVars: CSSVariableSet;
}

/** Builds the record that style functions read, from the theme, the colour scheme and the window. */
export function resolveTokens(input: TokenInput): TokenStore {
  const { colorScheme, config, cssVars, fontScale, insets, reducedMotion, screenScale: scale } = input;
  const theme = config.theme ?? {};
  const size = { width: input.screenWidth, height: input.screenHeight };
  const inlineRem = cssVars.inlineRem ?? 16;

  // Later layers win. The default theme's colours lie above the scheme defaults, so "primary" is
  // "#3b82f6" in dark too, unless the theme or the scheme's variables name it.
  const colorsOf = (scheme: ColorScheme): Record<string, string> => ({
    ...defaultCSSVariables[scheme],
    ...defaultTheme.colors,
    ...theme.colors,
    ...cssVars[scheme],
  });
  // Both schemes are built whichever is current, because names such as "text/light" may ask for
  // the other one.
  const light = colorsOf('light');
  const dark = colorsOf('dark');
  const colors = colorScheme === 'dark' ? dark : light;
  // A square window counts as landscape.
  const landscape = size.width >= size.height;

  // The plain map goes under theme.colors, while the top-level colors wraps the same map in the
  // proxy that understands suffixes. Border widths have no default layer.
  const tokens = {
    theme: {
      spacing: { ...defaultTheme.spacing, ...theme.spacing },
      fontSize: { ...defaultTheme.fontSize, ...theme.fontSize },
      borderRadius: { ...defaultTheme.borderRadius, ...theme.borderRadius },
      fontWeight: { ...defaultTheme.fontWeight, ...theme.fontWeight },
      opacity: { ...defaultTheme.opacity, ...theme.opacity },
      shadows: { ...defaultTheme.shadows, ...theme.shadows },
      borderWidth: { ...theme.borderWidth },
      colors,
    },
    colors: createColorsProxy(colors, light, dark),
    dark: colorScheme === 'dark',
    colorScheme,
    breakpoint: createBreakpointQuery(size.width, { ...defaultTheme.screens, ...theme.screens }),
    screen: { ...size, scale, fontScale },
    settled: input.settled ?? size,
    orientation: { landscape, portrait: !landscape },
    insets,
    reducedMotion,
    fontScale,
    ...size,
    inlineRem,
    // On a window 400 wide, vw(50) is 200.
    vw: (percent: number) => toDp(percent, 'vw', size, inlineRem),
    vh: (percent: number) => toDp(percent, 'vh', size, inlineRem),
    rem: (amount: number) => toDp(amount, 'rem', size, inlineRem),
    calc: (expression: string) => evaluateCalc(expression, size, inlineRem),
    alpha,
  };
  // The types promise the app's own token names; which theme comes in is known only here.
  return tokens as unknown as TokenStore;
}
