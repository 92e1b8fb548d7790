import type { ToolSettings } from '../model.ts';

const STEPS = [1, 0.75, 0.5, 0.25];

/**
 * How fine the stroke under the pen is painted, as a share of the screen: coarser for a brush that took longer than a
 * frame, finer again once it is quick.
 */
export function createWetQuality(tools: ToolSettings) {
  /** Places in `STEPS`, by brush. */
  const learned = new Map<string, number>();
  let spent = 0;
  let frames = 0;
  const stepOf = (brushId: string) => (tools.adaptsWet ? (learned.get(brushId) ?? 0) : 0);
  return {
    of: (brushId: string) => Math.min(tools.wetScale, STEPS[stepOf(brushId)]),
    /** The stroke has grown by what came within one frame. */
    note(ms: number) {
      spent += ms;
      frames += 1;
    },
    /** The next stroke of this brush is painted accordingly. */
    learn(brushId: string) {
      const share = frames > 0 ? (spent / frames) * (tools.rates.target / 1000) : 0.5;
      const change = share > 1 ? 1 : share < 0.2 ? -1 : 0;
      learned.set(brushId, Math.min(STEPS.length - 1, Math.max(0, stepOf(brushId) + change)));
      [spent, frames] = [0, 0];
    },
  };
}
