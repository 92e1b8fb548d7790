import { useEffect, useRef } from 'react';
import { BackHandler } from 'react-native';
import { guardDoubleTap } from './DoubleTapGuard';

/** While `active`, the phone's back button does this and nothing else; of several, the one that came last. */
export function useBackButton(active: boolean, act: () => void) {
  const latest = useRef(act);
  latest.current = act;
  useEffect(() => {
    if (!active) return;
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      latest.current();
      return true;
    });
    return () => {
      subscription.remove();
      // All that the back button closes covers something.
      guardDoubleTap();
    };
  }, [active]);
}
