/** How loud the own microphone is: on air, and while it is only tried. */
import type { LocalParticipant } from 'livekit-client';
import { getVynModule, type VynMicAnalyzer } from '#/native-package';

export const BANDS = 16;
const SYNTHETIC_MS = 50;

export type LevelReport = (level: number, bands: Float32Array) => void;

const analyzer = () => getVynModule<VynMicAnalyzer>('VynMicAnalyzer');

export const canCheckMic = () => Boolean(analyzer()?.startMonitor);

/** The phone's own meter writes the levels by itself; without it a wave is made up from the voice's loudness. */
export function startLevelMeter(speaker: LocalParticipant, report: LevelReport): () => void {
  const native = analyzer();
  const bands = new Float32Array(BANDS);
  let stop: () => void;
  if (native) {
    native.start().catch(() => {});
    stop = () => native.stop();
  } else {
    let tick = 0;
    const timer = setInterval(() => {
      tick += 1;
      const level = Math.min(1, 1.8 * speaker.audioLevel);
      for (let band = 0; band < BANDS; band++) {
        const wave = 0.5 * Math.sin(tick * (0.35 + 0.07 * band) + 1.7 * band);
        const liveliness = 0.5 + 0.35 * (wave + 0.5) + 0.15 * Math.random();
        bands[band] = level * (1 - band / BANDS) ** 1.6 * liveliness;
      }
      report(level, bands);
    }, SYNTHETIC_MS);
    stop = () => clearInterval(timer);
  }
  return () => {
    stop();
    report(0, new Float32Array(BANDS));
  };
}

/** Measures the microphone of somebody who is not on air. */
export function createMicCheck(report: LevelReport) {
  let isActive = false;
  const stopNative = async () => {
    await analyzer()?.stopMonitorAsync();
  };
  return {
    /** Gives why the microphone can't be had; null when it can. */
    async start(): Promise<{ name?: string } | null> {
      if (isActive || !canCheckMic()) return null;
      isActive = true;
      try {
        const hasStarted = await analyzer()!.startMonitor();
        // Ended while it started.
        if (!isActive && hasStarted) await stopNative().catch(() => {});
        if (hasStarted) return null;
        isActive = false;
        return { name: 'NotFoundError' };
      } catch (error) {
        isActive = false;
        return error as Error;
      }
    },
    async stop() {
      if (!isActive) return;
      isActive = false;
      await stopNative().catch(() => {});
      report(0, new Float32Array(BANDS));
    },
  };
}
