/*
 * Runs the app's insets hook and its appearance component in a browser and looks at what reaches
 * the screen. The first test drives the hook through the phone's slots; the second goes from the
 * stored boot preference to a rendered colour and back to storage.
 */
import { Text, View } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { settingsStore } from '#/components/views/SettingsPanel/settingsStore';
import { readBootPrefs, writeBootPrefs } from '#/lib/bootPrefs';
import { StyleProvider, StyleSheet, useStyled } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { useAppInsets } from './App';
import { AppearanceSync } from './AppearanceSync';

test('insets: the safe area until the phone has reported its own, also when those are 0', async () => {
  function Probe() {
    return <Text>{JSON.stringify(useAppInsets({ top: 24, bottom: 10, left: 0, right: 0 }))}</Text>;
  }
  window.vynPhone.slot('__vynInsetSeen', 0);
  window.vynPhone.slot('__vynInsetTop', 0);
  const screen = await render(<Probe />);
  await expect.element(screen.getByText('{"top":24,"bottom":10,"left":0,"right":0}')).toBeVisible();
  // Left is written while the seen slot is still 0, so this alone must not change the result. Once
  // seen is 1, the phone's zeros for top and bottom replace 24 and 10.
  window.vynPhone.slot('__vynInsetLeft', 31);
  window.vynPhone.slot('__vynInsetSeen', 1);
  await expect.element(screen.getByText('{"top":0,"bottom":0,"left":31,"right":0}')).toBeVisible();
});

test('the appearance setting colours the app, from the start the one of the last run', async () => {
  // Has to be stored before the render, since AppearanceSync reads the preferences once, when it
  // mounts.
  await writeBootPrefs({ uiTheme: 'dark' });
  const sheet = StyleSheet.create({ box: ({ colors }) => ({ height: 10, backgroundColor: colors.background }) });
  function Box() {
    return <View testID="box" style={useStyled()(sheet.box)} />;
  }
  const screen = await render(
    <StyleProvider config={appStyleConfig}>
      <AppearanceSync />
      <Box />
    </StyleProvider>,
  );
  const box = screen.getByTestId('box');
  await expect.element(box).toHaveStyle({ backgroundColor: 'rgb(27, 30, 33)' });
  settingsStore.setUiTheme('light');
  await expect.element(box).toHaveStyle({ backgroundColor: 'rgb(238, 240, 234)' });
  expect(await readBootPrefs()).toMatchObject({ uiTheme: 'light' });
});
