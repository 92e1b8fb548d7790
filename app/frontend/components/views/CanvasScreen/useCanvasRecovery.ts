import { useEffect, useRef } from 'react';
import { armCanvasChromeFallback, openCanvasRestored, openGate } from '#/lib/startup/bootGates';
import {
  getVynValue,
  setVynValue,
  useVynBoolState,
  useVynJsonState,
  useVynState,
  type VynEngine,
} from '#/native-package';
import { BOOT_VEIL_RELEASE } from '#/state/canvas/uiSlots';

const FIRST_LOOK_MS = 80;
const LOOK_MS = 120;
const VEIL_LIMIT_MS = 8000;
const REMOUNT_MS = 16;
const FAULT_WINDOW_MS = 30_000;
const FAULTS_ALLOWED = 2;

/** The start-up veil over each new engine, and the canvas that comes back by itself after a fault. */
export function useCanvasRecovery(boot: (engine: VynEngine) => void) {
  const [mountToken, setMountToken] = useVynState('screen:Canvas:canvasMountToken', 0);
  const [recovering, setRecovering] = useVynBoolState('screen:Canvas:canvasRecovering', true);
  const [unrecoverable, setUnrecoverable] = useVynJsonState<string | null>('screen:Canvas:canvasUnrecoverable', null);
  const faults = useRef({ count: 0, readyAt: 0 });
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const cancelChromeFallback = useRef<() => void>(undefined);

  useEffect(
    () => () => {
      clearTimeout(timer.current);
      cancelChromeFallback.current?.();
    },
    [],
  );

  const lookForRelease = (since: number) => {
    if (getVynValue(BOOT_VEIL_RELEASE) >= 1 || Date.now() - since > VEIL_LIMIT_MS) {
      setRecovering(false);
      void openCanvasRestored();
    } else {
      timer.current = setTimeout(lookForRelease, LOOK_MS, since);
    }
  };

  const onReady = (engine: VynEngine) => {
    // A release that an earlier engine left behind does not count.
    setVynValue(BOOT_VEIL_RELEASE, 0);
    boot(engine);
    openGate('engine');
    cancelChromeFallback.current = armCanvasChromeFallback();
    const now = Date.now();
    faults.current.readyAt = now;
    clearTimeout(timer.current);
    timer.current = setTimeout(lookForRelease, FIRST_LOOK_MS, now);
  };

  const onFault = (message: string) => {
    const { count, readyAt } = faults.current;
    // Only an engine that got ready, and then lasted, ends a row of faults; one that never starts must end in the message.
    const lasted = readyAt > 0 && Date.now() - readyAt > FAULT_WINDOW_MS;
    faults.current = { count: lasted ? 1 : count + 1, readyAt: 0 };
    clearTimeout(timer.current);
    if (faults.current.count > FAULTS_ALLOWED) {
      setRecovering(false);
      setUnrecoverable(message);
    } else {
      setRecovering(true);
      timer.current = setTimeout(() => setMountToken((token) => token + 1), REMOUNT_MS);
    }
  };

  return { canvasKey: `gpu-${mountToken}`, recovering, unrecoverable, onReady, onFault };
}
