import { create } from '#/native-package';

export interface SettingsState {
  uiTheme: 'light' | 'dark' | 'system';
}

const store = create<SettingsState>(() => ({ uiTheme: 'light' }));

export const settingsStore = {
  getState: store.getState,
  subscribe: store.subscribe,
  setUiTheme: (uiTheme: SettingsState['uiTheme']) => store.setState({ uiTheme }),
};

export function useSettings<T>(selector: (state: SettingsState) => T): T {
  return store(selector);
}
