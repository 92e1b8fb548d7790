/** The ways that reactions take over the canvas, as bindings to each one's own clock. */
import type { VynBinding } from '#/native-package';
import { type FloatingReaction, SHARD_MS } from '#/state/live/reactions';

export const LAYER_W = 248;
export const FLOAT_W = 48;
const LANES_LEFT = 30;
const LANES_W = 170;
const START = 330;
const SHARD_START = 370;
const FADE_FROM = 0.76;

/** Ends below the blocks at the top of the window. */
export const riseIn = (height: number) =>
  Math.max(200, Math.min(0.526 * height, height - START - Math.max(120, 0.2 * height)));

/** The same text always gives the same number from 0 to 1. */
export function fractionOf(text: string): number {
  let hash = 2166136261;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 16777619);
  return (hash >>> 0) / 4294967295;
}

const fade = Array.from({ length: 26 }, (_, at) => Math.min(1, (1 - at / 25) / (1 - FADE_FROM)));

export function pathOf({ id, durMs, lane, shard }: FloatingReaction, rise: number) {
  const value = `react:${id}`;
  const moves = (prop: VynBinding['prop'], from: number, to: number): VynBinding => ({
    value,
    target: 'self',
    prop,
    inMin: 0,
    inMax: 1,
    from,
    to,
  });
  const fades = (frames: readonly number[]): VynBinding => ({
    value,
    target: 'self',
    prop: 'opacity',
    inMin: 0,
    inMax: 1,
    frames,
  });
  const place = (x: number, bottom: number) => ({ left: LANES_LEFT + LANES_W * x, bottom });
  if (!shard) return { value, durMs, place: place(lane, START), bind: [moves('translateY', 0, -rise), fades(fade)] };
  const side = fractionOf(`${id}x`);
  return {
    value,
    durMs: SHARD_MS,
    place: place(side, SHARD_START),
    bind: [
      moves('translateY', 0, -(60 + 90 * fractionOf(id))),
      moves('translateX', 0, (side - 0.5) * 160),
      fades([1, 1, 0.8, 0]),
      moves('scale', 1.2, 0.6),
    ],
  };
}
