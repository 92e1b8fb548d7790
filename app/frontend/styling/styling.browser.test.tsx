/*
 * Runs the provider and its hooks in a real browser to check which components render after a
 * change, that an early theme switch isn't lost, and when the settled window moves. The memoised
 * components write their names to a shared list as they render, so a test empties the list, makes
 * a change and compares what was added.
 */
import { memo, useLayoutEffect } from 'react';
import { Text, View } from 'react-native';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { holdTimers } from '../../../host/views/testTimer';
import { StyleProvider, StyleSheet, useStyled, useTheme, useTokenDerived } from '.';
import { getSettledWindow, getWindow, SETTLE_MS } from './settledWindow';
import { setManualDark } from './tokenStore';

const styles = StyleSheet.create({
  colored: ({ colors }) => ({ backgroundColor: colors.surface }),
  spaced: ({ theme }) => ({ padding: theme.spacing.md }),
  wide: ({ breakpoint }) => ({ flexDirection: breakpoint.up('xl') ? 'row' : 'column' }),
  plain: { flex: 1 },
});

let renders: string[] = [];
const Box = memo(({ name }: { name: keyof typeof styles }) => {
  const styled = useStyled();
  renders.push(name);
  return <View testID={name} style={styled([styles[name]])} />;
});

const Label = memo(() => {
  // Derives a boolean, so going from 412 to 480 leaves the result as it was and 800 flips it.
  const wide = useTokenDerived(({ width }) => width > 500);
  renders.push('label');
  return <Text>{wide ? 'wide' : 'narrow'}</Text>;
});

/**
 * Carries the setter out of the tree, so that a test can switch the theme from outside.
 */
let setTheme: (dark: boolean) => void;
const Switch = () => {
  setTheme = useTheme().setTheme;
  return null;
};

/** Switches the theme before the effects of what stands beside it. */
const Early = () => {
  const { setTheme } = useTheme();
  // Layout effects of children run before those of the provider around them, so this switch comes
  // before the provider's first announcement.
  useLayoutEffect(() => setTheme(true), [setTheme]);
  return null;
};

const DarkOnly = () => {
  const styled = useStyled();
  return <Text>{styled.prop(({ dark }) => (dark ? 'dark' : 'light'))}</Text>;
};

// The manual choice lives in a module and outlasts a test, so it is reset along with the window.
beforeEach(async () => {
  setManualDark(false);
  await page.viewport(412, 915);
});

const app = (
  <StyleProvider>
    <Switch />
    <Box name="colored" />
    <Box name="spaced" />
    <Box name="wide" />
    <Box name="plain" />
    <Label />
  </StyleProvider>
);

test('a change renders exactly the components that read what changed', async () => {
  const screen = await render(app);
  const colored = screen.getByTestId('colored').element();
  expect(getComputedStyle(colored).backgroundColor).toBe('rgb(238, 240, 234)');

  renders = [];
  setTheme(true);
  await expect.poll(() => getComputedStyle(colored).backgroundColor).toBe('rgb(38, 42, 45)');
  expect(renders).toEqual(['colored']);

  renders = [];
  await page.viewport(480, 915);
  await page.viewport(800, 915);
  await expect.element(screen.getByText('wide')).toBeVisible();
  // Sorted, because the order of the two renders is not part of the promise. One entry each shows
  // that the stop at 480 rendered neither.
  expect(renders.sort()).toEqual(['label', 'wide']);
});

test('a theme switched between the first render and its effects is not missed', async () => {
  const screen = await render(
    <StyleProvider>
      <DarkOnly />
      <Early />
    </StyleProvider>,
  );
  await expect.element(screen.getByText('dark')).toBeVisible();
});

test('the settled window follows size classes at once and smaller changes after a pause', async () => {
  await render(app);
  await page.viewport(800, 1000);
  await expect.poll(() => getSettledWindow().width).toBe(800);
  const pause = holdTimers(SETTLE_MS);
  await page.viewport(780, 1000);
  // Waits until the new size has arrived; otherwise the next check could pass just because nothing
  // had happened yet.
  await expect.poll(() => getWindow().width).toBe(780);
  expect(getSettledWindow().width).toBe(800);
  // Ends the pause by hand, after which the smaller change is taken over.
  pause.fire();
  pause.release();
  await expect.poll(() => getSettledWindow().width).toBe(780);
});
