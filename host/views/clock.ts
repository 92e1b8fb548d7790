/** Motion by the clock: a run lasts exactly as long as it says, however many frames the page draws. */
import type { VynEasing } from '#/native-package/views/VynAnimatedView';
import { valueSlots } from '../slots';
import { writeNatively } from './frameworkWrites';

export type Ease = (u: number) => number;

export const easings: Readonly<Record<VynEasing, Ease>> = {
  linear: (u) => u,
  easeIn: (u) => u ** 3,
  easeOut: (u) => 1 - (1 - u) ** 3,
  easeInOut: (u) => (u < 0.5 ? 4 * u ** 3 : 1 - (2 - 2 * u) ** 3 / 2),
  backOut: (u) => 1 + 2.70158 * (u - 1) ** 3 + 1.70158 * (u - 1) ** 2,
};

const moving = new Set<() => void>();
let drawing = false;

function drawFrame() {
  drawing = moving.size > 0;
  if (!drawing) return;
  requestAnimationFrame(drawFrame);
  writeNatively(() => {
    for (const draw of [...moving]) if (moving.has(draw)) draw();
  });
}

/** Calls `draw` on every frame, in one go with all that moves, until it is stopped. */
export function onFrame(draw: () => void): () => void {
  moving.add(draw);
  if (!drawing) requestAnimationFrame(drawFrame);
  drawing = true;
  return () => moving.delete(draw);
}

/** Calls `step` with 0 to 1 on every frame, with 1 at the end, also when the page draws none. Gives the stop. */
export function run(ms: number, step: (u: number) => void): () => void {
  if (ms <= 0) {
    step(1);
    return () => {};
  }
  const start = performance.now();
  const stop = () => {
    leave();
    clearTimeout(timer);
  };
  const end = () => {
    stop();
    step(1);
  };
  const leave = onFrame(() => {
    const u = (performance.now() - start) / ms;
    if (u >= 1) end();
    else step(u);
  });
  const timer = setTimeout(end, ms);
  return stop;
}

const sliding = new Map<string, () => void>();

/** Moves a slot to a value; goes on when the view that asked for it is gone. */
export function slideSlot(name: string, to: number, ms: number) {
  sliding.get(name)?.();
  const from = valueSlots.get(name);
  sliding.set(
    name,
    run(ms, (u) => {
      if (u === 1) sliding.delete(name);
      valueSlots.set(name, from + (to - from) * easings.easeOut(u));
    }),
  );
}
