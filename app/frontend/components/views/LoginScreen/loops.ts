import type { VynAnimConfig } from '#/native-package';

/** Runs a slot from 0 to 1 over and over. */
export const loopConfig = (durationMs: number): VynAnimConfig => ({
  loop: true,
  durationMs,
  easing: 'linear',
  props: [],
});
