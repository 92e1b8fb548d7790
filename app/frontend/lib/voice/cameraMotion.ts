/** A still picture needs few frames: watches the own camera, and changes what the encoder spends on it. */
import type { ClassVideoPolicy } from '#/lib/config';
import { vynVideoMotion } from '#/native-package';

export type MotionMode = 'live' | 'calm';

const RAMP_MS = 700;
const REPORT_MS = 1000;

/** How many of a hundred cells have changed. */
export function motionScore(grid: Uint8Array, before: Uint8Array, gate: number): number {
  const least = Math.max(1, gate);
  const changed = grid.reduce((sum, value, at) => sum + Number(Math.abs(value - before[at]) > least), 0);
  return (changed / grid.length) * 100;
}

interface MotionParts {
  policy(): ClassVideoPolicy;
  applyEncoding(fps: number, kbps: number): void;
  onMode(mode: MotionMode | 'off', percent: number): void;
  onMoving(isMoving: boolean): void;
}

export function createCameraMotion({ policy, applyEncoding, onMode, onMoving }: MotionParts) {
  let stopGrids: (() => void) | null = null;
  let watchedId = '';
  let before: Uint8Array | null = null;
  let mode: MotionMode = 'live';
  let score = 0;
  /** When the picture became still; 0 while it moves. */
  let calmSince = 0;
  let toldAt = 0;
  let ramp: ReturnType<typeof setTimeout> | undefined;

  const tell = () => onMode(mode, Math.round(score * 10) / 10);

  function setMode(next: MotionMode) {
    const { fps, maxKbps, calmFps, calmKbps } = policy();
    mode = next;
    clearTimeout(ramp);
    if (mode === 'calm') applyEncoding(calmFps, calmKbps);
    else {
      // In two steps: a sudden flood would be held back on its way.
      const half = Math.round((calmKbps + maxKbps) / 2);
      applyEncoding(fps, Math.min(maxKbps, Math.max(calmKbps, half)));
      ramp = setTimeout(() => applyEncoding(fps, maxKbps), RAMP_MS);
    }
    onMoving(mode === 'live');
    tell();
  }

  function look(grid: Uint8Array) {
    const { motionGate, motionHiPct, motionLoPct, calmHoldMs } = policy();
    const former = before;
    before = grid;
    if (former?.length !== grid.length) return;
    score = motionScore(grid, former, motionGate);
    const now = Date.now();
    if (score >= motionLoPct) {
      calmSince = 0;
      if (score >= motionHiPct && mode !== 'live') setMode('live');
    } else if (calmSince === 0) calmSince = now;
    else if (now - calmSince >= calmHoldMs && mode !== 'calm') setMode('calm');
    if (now - toldAt < REPORT_MS) return;
    toldAt = now;
    tell();
  }

  const stop = () => {
    if (!stopGrids) return;
    stopGrids();
    stopGrids = null;
    void vynVideoMotion.stop();
    clearTimeout(ramp);
    const { fps, maxKbps } = policy();
    if (mode === 'calm') applyEncoding(fps, maxKbps);
    mode = 'live';
    onMode('off', 0);
    onMoving(false);
  };

  return {
    async start(trackId: string) {
      // A camera that was started anew has another track; the old one stands still.
      if (trackId !== watchedId) stop();
      if (stopGrids || !policy().motionAdaptive) return;
      watchedId = trackId;
      before = null;
      calmSince = 0;
      mode = 'live';
      score = 0;
      stopGrids = vynVideoMotion.onGrid(({ grid }) => look(grid));
      const mine = stopGrids;
      tell();
      if (!(await vynVideoMotion.start(trackId)) && stopGrids === mine) stop();
    },
    stop,
  };
}
