import { useEffect, useState } from 'react';
import { StatusBar, useColorScheme } from 'react-native';
import { type SettingsState, settingsStore, useSettings } from '#/components/views/SettingsPanel/settingsStore';
import { readBootPrefs, writeBootPrefs } from '#/lib/bootPrefs';
import { setSplashNight } from '#/native-package';
import { useTheme } from '#/styling';

/** Applies the chosen light or dark appearance to the styles and the status bar. */
export function AppearanceSync() {
  const uiTheme = useSettings((settings) => settings.uiTheme);
  const systemDark = useColorScheme() === 'dark';
  const { setTheme } = useTheme();
  const dark = uiTheme === 'system' ? systemDark : uiTheme === 'dark';

  useEffect(() => setTheme(dark), [dark, setTheme]);
  useStartTheme(uiTheme);

  return <StatusBar translucent backgroundColor="transparent" barStyle={dark ? 'light-content' : 'dark-content'} />;
}

type Theme = SettingsState['uiTheme'];

const isTheme = (value: unknown): value is Theme => value === 'light' || value === 'dark' || value === 'system';

/** The settings come with the canvas: what is on the screen before it goes by the theme of the last run. */
function useStartTheme(uiTheme: Theme) {
  const [isRestored, setRestored] = useState(false);
  useEffect(() => {
    void readBootPrefs().then((last) => {
      if (isTheme(last.uiTheme)) settingsStore.setUiTheme(last.uiTheme);
      setRestored(true);
    });
  }, []);
  useEffect(() => {
    if (!isRestored) return;
    void writeBootPrefs({ uiTheme });
    void setSplashNight(uiTheme === 'system' ? null : uiTheme === 'dark');
  }, [isRestored, uiTheme]);
}
