/** Asks the engine for the pictures that `VynBrushPreview` shows. */
import { useEffect } from 'react';
import { whenGate } from '#/lib/startup/bootGates';
import { whenIdle } from '#/lib/time/whenIdle';
import { useEngine, type VynEngine } from '#/native-package';

let getEngine: () => Partial<VynEngine> | null = () => null;
/** Brushes whose picture is there or on its way. */
const requested = new Set<string>();
let isPrimed = false;

/** Once per brush, until the engine has its picture. */
export async function requestBrushPreview(brushId: string) {
  const engine = getEngine();
  if (!brushId || !engine || requested.has(brushId)) return;
  requested.add(brushId);
  // Whatever went wrong, the next card of the brush asks again.
  const isThere = await engine.loadBakedBrushPreview?.(brushId).catch(() => false);
  if (!isThere) requested.delete(brushId);
}

/** Has all previews made ahead, once per run, when the start is over. */
export function useBrushPreviewPrime(brushes: readonly { id: string }[]) {
  const holder = useEngine();
  useEffect(() => {
    getEngine = holder.getEngine;
    if (brushes.length === 0 || isPrimed) return;
    isPrimed = true;
    let isCancelled = false;
    let frame = 0;
    const prime = () => {
      if (isCancelled) return;
      const engine = getEngine();
      if (engine) {
        // What is missing afterwards is asked for by the card that shows it.
        engine.loadBakedBrushPreviews?.(brushes.map(({ id }) => id).join('\n')).catch(() => {});
      } else frame = requestAnimationFrame(prime);
    };
    const stopWaiting = whenIdle(() => void whenGate('extras').then(prime));
    return () => {
      isCancelled = true;
      stopWaiting();
      cancelAnimationFrame(frame);
    };
  }, [brushes, holder.getEngine]);
}
