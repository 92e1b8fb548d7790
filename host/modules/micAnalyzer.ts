/*
 * Turns the microphone's sound into numbers from 0 to 1 in the value slots, one for the loudness
 * and one for each frequency band, renewed with every animation frame. Opening the microphone
 * yields the function that closes it again. A meter keeps that pending or running result, so that
 * repeated starts share one run. The module holds two meters, and both write the same slots.
 */
import type { VynMicAnalyzer } from '#/native-package/moduleTypes';
import { valueSlots } from '../slots';

const BANDS = 16;
const TOP_HZ = 8000;
/** Speech at a desk reaches about a quarter of the full swing. */
const LEVEL_GAIN = 4;

/** Measures the microphone once per frame into the level slots; gives what ends it. */
async function measure(): Promise<() => void> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  const audio = new AudioContext();
  const analyser = new AnalyserNode(audio, { fftSize: 1024, smoothingTimeConstant: 0.6 });
  audio.createMediaStreamSource(stream).connect(analyser);

  const wave = new Float32Array(analyser.fftSize);
  const spectrum = new Uint8Array(analyser.frequencyBinCount);
  // Left as a fraction so that rounding doesn't add up. At 48,000 Hz a band of 500 Hz spans 10.67
  // bins: band 0 takes bins 0 to 9, band 1 bins 10 to 20.
  const binsPerBand = (TOP_HZ / BANDS / audio.sampleRate) * analyser.fftSize;
  let frame = requestAnimationFrame(function sample() {
    analyser.getFloatTimeDomainData(wave);
    const power = wave.reduce((sum, value) => sum + value * value, 0) / wave.length;
    // The root of the mean square: 0.1 shows as 0.4, and from 0.25 on the level stays at 1.
    valueSlots.set('live:micLevel', Math.min(1, Math.sqrt(power) * LEVEL_GAIN));
    analyser.getByteFrequencyData(spectrum);
    for (let band = 0; band < BANDS; band++) {
      const bins = spectrum.subarray(Math.floor(band * binsPerBand), Math.floor((band + 1) * binsPerBand));
      valueSlots.set(`live:micBand${band}`, bins.reduce((sum, value) => sum + value, 0) / bins.length / 255);
    }
    frame = requestAnimationFrame(sample);
  });

  return () => {
    cancelAnimationFrame(frame);
    for (const track of stream.getTracks()) track.stop();
    void audio.close();
    valueSlots.set('live:micLevel', 0);
    for (let band = 0; band < BANDS; band++) valueSlots.set(`live:micBand${band}`, 0);
  };
}

export function createMicAnalyzerModule(): VynMicAnalyzer {
  // The microphone check and the microphone on air may overlap; each ends its own measuring.
  const createMeter = () => {
    let run: Promise<() => void> | null = null;
    return {
      async start() {
        run ??= measure();
        const mine = run;
        try {
          await mine;
        } catch (error) {
          // A stop and a new start may have replaced the run meanwhile; that newer one must stay.
          if (run === mine) run = null;
          throw error;
        }
      },
      async stop() {
        const ended = run;
        // Cleared before the wait, so that a start right after this opens a run of its own. A run
        // still starting is awaited and then ended, or its microphone would stay open.
        run = null;
        // A start that failed has told its caller.
        await ended?.then((end) => end()).catch(() => {});
      },
    };
  };
  const check = createMeter();
  const air = createMeter();
  return {
    startMonitor: () =>
      check.start().then(
        () => true,
        (error: DOMException) => {
          // No microphone is an answer, false; other failures, such as a refused permission, reach
          // the caller.
          if (error.name === 'NotFoundError') return false;
          throw error;
        },
      ),
    stopMonitorAsync: check.stop,
    start: air.start,
    stop: () => void air.stop(),
  };
}
