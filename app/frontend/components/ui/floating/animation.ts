/*
 * Runs the opening and closing of a floating panel as a sequence over two pieces of state. Opening
 * mounts the panel at progress 0, and only once it has been measured does progress go to 1.
 * Closing sets progress to 0 at once and unmounts when the fade is over.
 */
import { useEffect } from 'react';
import { useVynBoolState, useVynState, type VynAnimConfig } from '#/native-package';

/**
 * Also the delay before unmounting, so the panel stays for the whole fade.
 */
const CLOSE_MS = 120;

const props = [
  { p: 'opacity', from: 0, to: 1 },
  { p: 'scale', from: 0.92, to: 1 },
] as const;
const opening: VynAnimConfig = { durationMs: 160, easing: 'easeOut', props };
const closing: VynAnimConfig = { durationMs: CLOSE_MS, easing: 'easeIn', props };

/** Keeps a floating panel mounted while it fades, and lets it in once it has been measured and placed. */
export function useFloatingAnimation({ open, measured }: { open: boolean; measured: boolean }) {
  const [mounted, setMounted] = useVynBoolState('ui:floatAnim:mounted', open);
  const [progress, setProgress] = useVynState('ui:floatAnim:progress', 0);

  useEffect(() => {
    if (open) setMounted(true);
    if (open || !mounted) return;
    setProgress(0);
    const timer = setTimeout(() => setMounted(false), CLOSE_MS);
    // Reopening within the 120 ms cancels the unmounting.
    return () => clearTimeout(timer);
  }, [open, mounted, setMounted, setProgress]);

  useEffect(() => {
    if (!open || !measured) return;
    // Waits a frame, so that measuring and the start of the animation don't fall together.
    const frame = requestAnimationFrame(() => setProgress(1));
    return () => cancelAnimationFrame(frame);
  }, [open, measured, setProgress]);

  return { mounted, animConfig: open ? opening : closing, progress };
}
