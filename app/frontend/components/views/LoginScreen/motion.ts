import { useEffect, useState } from 'react';
import { AccessibilityInfo } from 'react-native';

/** "pending" until the phone has said whether it wants less motion. */
type MotionState = 'pending' | 'still' | 'play';

/** Asks once. No answer counts as yes. */
export function useMotionState(): MotionState {
  const [state, setState] = useState<MotionState>('pending');
  useEffect(() => {
    let isMounted = true;
    const settle = (next: MotionState) => isMounted && setState(next);
    AccessibilityInfo.isReduceMotionEnabled().then(
      (reduced) => settle(reduced ? 'still' : 'play'),
      () => settle('play'),
    );
    return () => {
      isMounted = false;
    };
  }, []);
  return state;
}
