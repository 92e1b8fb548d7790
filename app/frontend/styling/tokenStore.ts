import { defaultCSSVariables } from './defaults';
import { resolveTokens } from './resolveTokens';
import type { TokenStore } from './tokens';

// Stands until a StyleProvider has rendered.
let current = resolveTokens({
  colorScheme: 'light',
  screenWidth: 375,
  screenHeight: 812,
  screenScale: 2,
  fontScale: 1,
  insets: { top: 0, bottom: 0, left: 0, right: 0 },
  reducedMotion: false,
  config: {},
  cssVars: defaultCSSVariables,
});
const tokenListeners = new Set<() => void>();

export const getTokenStore = (): TokenStore => current;

/** Makes a store current without telling anyone, so that it can happen during a render. */
export function setTokenStore(store: TokenStore) {
  current = store;
}

export function subscribeTokenStore(listener: () => void): () => void {
  tokenListeners.add(listener);
  return () => tokenListeners.delete(listener);
}

export function notifyTokenStoreListeners() {
  for (const listener of [...tokenListeners]) listener();
}

let manualDark: boolean | null = null;
const darkListeners = new Set<() => void>();

/** The appearance that the app chose; null follows the system. */
export const getManualDark = (): boolean | null => manualDark;

export function setManualDark(value: boolean | null) {
  if (value === manualDark) return;
  manualDark = value;
  for (const listener of [...darkListeners]) listener();
}

export function subscribeManualDark(listener: () => void): () => void {
  darkListeners.add(listener);
  return () => darkListeners.delete(listener);
}
