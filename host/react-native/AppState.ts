/** Tells of a page that is about to leave, too: what is stored then has more time than in one that goes. */
import type { AppStateStatus } from 'react-native';
import { AppState as Visibility } from 'react-native-web';

export const AppState = {
  get currentState() {
    return Visibility.currentState;
  },
  addEventListener(type: 'change', handler: (state: AppStateStatus) => void) {
    const visibility = Visibility.addEventListener(type, handler);
    const leaving = new AbortController();
    globalThis.addEventListener?.('beforeunload', () => handler('inactive'), { signal: leaving.signal });
    return {
      remove() {
        leaving.abort();
        visibility?.remove();
      },
    };
  },
};
