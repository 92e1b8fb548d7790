import { useEffect, useEffectEvent, useRef } from 'react';
import type { ToastData } from './registry';

interface Countdown {
  toast: ToastData;
  /** ms */
  time: number;
  stopped: boolean;
  leaving: boolean;
  onEnd: () => void;
}

/** Counts a toast's time down, but not while it is stopped. A changed toast goes on from where it last stopped. */
export function useCountdown({ toast, time, stopped, leaving, onEnd }: Countdown) {
  const remaining = useRef(time);
  const startedAt = useRef<number>(undefined);
  const end = useEffectEvent(onEnd);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a toast called back on its way out has its whole time again
  useEffect(() => {
    remaining.current = time;
    startedAt.current = undefined;
  }, [time, leaving]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the toast starts the timer again
  useEffect(() => {
    if (stopped || leaving) {
      if (startedAt.current !== undefined) remaining.current -= Date.now() - startedAt.current;
      startedAt.current = undefined;
      return;
    }
    if (remaining.current === Number.POSITIVE_INFINITY) return;
    startedAt.current = Date.now();
    const timer = setTimeout(end, remaining.current);
    return () => clearTimeout(timer);
  }, [toast, time, stopped, leaving]);
}
