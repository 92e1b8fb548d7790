/** What the engine's tests share. */
import type { VynEngine } from '#/native-package/engineTypes';
import { createEngine } from './createEngine.ts';

export const endOfTurn = () => new Promise<void>((done) => setTimeout(done));

/** An engine, and a log of its events since the last `take`. */
export function listenedEngine() {
  const engine = createEngine();
  let log: { name: string; text: string }[] = [];
  engine.setOnEvent((name, text) => log.push({ name, text }));
  const take = () => {
    const taken = log;
    log = [];
    return taken;
  };
  return { engine, take };
}

export function addStroke(engine: VynEngine, x = 0, y = 0, length = 2) {
  const points = Array.from({ length }, (_, i) => ({ x: x + i * 10, y: y + i * 5, p: 0.5 }));
  return engine.applyCollabStroke!('pen', '{"width":4}', JSON.stringify(points));
}

/** The same numbers every time, so that a fault found once is found again. */
export function createRandom(seed: number) {
  let state = seed;
  const next = () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
  return {
    below: (end: number) => Math.floor(next() * end),
    pick: <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)],
    between: (low: number, high: number) => low + next() * (high - low),
  };
}
