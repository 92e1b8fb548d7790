import { useEffect } from 'react';
import { StatusBar, useColorScheme } from 'react-native';
import { useSettings } from '#/components/views/SettingsPanel/settingsStore';
import { useTheme } from '#/styling';

/** Applies the chosen light or dark appearance to the styles and the status bar. */
export function AppearanceSync() {
  const uiTheme = useSettings((settings) => settings.uiTheme);
  const systemDark = useColorScheme() === 'dark';
  const { setTheme } = useTheme();
  const dark = uiTheme === 'system' ? systemDark : uiTheme === 'dark';

  useEffect(() => setTheme(dark), [dark, setTheme]);

  return <StatusBar translucent backgroundColor="transparent" barStyle={dark ? 'light-content' : 'dark-content'} />;
}
