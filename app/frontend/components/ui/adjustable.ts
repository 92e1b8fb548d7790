/** What makes a view adjustable without a finger on it: screen readers ask for steps, and so do the arrow keys. */
import type { ViewProps } from 'react-native';

const ACTIONS = [{ name: 'increment' }, { name: 'decrement' }];

const KEYS: Readonly<Record<string, number>> = {
  ArrowRight: 1,
  ArrowUp: 1,
  ArrowLeft: -1,
  ArrowDown: -1,
  PageUp: 10,
  PageDown: -10,
  Home: -Infinity,
  End: Infinity,
};

interface KeyEvent {
  nativeEvent: { key: string };
  target: unknown;
  currentTarget: unknown;
  preventDefault(): void;
}

/** The types of React Native don't name its keys yet. */
interface Adjustable extends ViewProps {
  onKeyDown?(event: KeyEvent): void;
}

/** `adjust` gets the number of steps, below 0 to make less of it. */
export const adjustable = (adjust: (steps: number) => void, disabled = false): Adjustable =>
  disabled
    ? {}
    : {
        tabIndex: 0,
        accessibilityActions: ACTIONS,
        onAccessibilityAction: ({ nativeEvent }) => adjust(nativeEvent.actionName === 'increment' ? 1 : -1),
        onKeyDown(event) {
          const steps = KEYS[event.nativeEvent.key];
          // A field inside has arrow keys of its own.
          if (!steps || event.target !== event.currentTarget) return;
          event.preventDefault();
          adjust(steps);
        },
      };
