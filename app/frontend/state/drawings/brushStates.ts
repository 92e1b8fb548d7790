/** The user's settings of each brush, kept from run to run. */
import type { VynEngine } from '#/native-package';

const KEY = 'store:brushStates';
const LOOK_AGAIN_MS = 2500;
const MOST_LOOKS = 12;

interface BrushSettings {
  id: string;
}

/** What was kept when this run began, in its order. Brushes that aren't installed now keep their settings through it. */
let kept: BrushSettings[] = [];

function parseList(text: string | null | undefined): BrushSettings[] {
  const list: unknown = JSON.parse(text || '[]');
  return Array.isArray(list) ? list.filter((each) => each?.id) : [];
}

export function saveBrushStates(engine: VynEngine) {
  try {
    const current = engine.getUserBrushStates?.();
    if (!current || current.length < 2) return;
    const byId = new Map([...kept, ...parseList(current)].map((settings) => [settings.id, settings]));
    if (byId.size > 0) engine.kvSet?.(KEY, JSON.stringify([...byId.values()]));
  } catch {
    // Brushes at their usual settings are no reason to fail the drawing; the next save tries again.
  }
}

/** After a reset: else what was kept of the brush would come back with the next run. */
export function forgetBrushState(engine: VynEngine, brushId: string) {
  kept = kept.filter(({ id }) => id !== brushId);
  try {
    engine.kvSet?.(KEY, '[]');
  } catch {
    // The next save makes good for it.
  }
  saveBrushStates(engine);
}

function brushIds(engine: VynEngine): Set<string> {
  try {
    const catalogue = JSON.parse(engine.getBrushesJson?.() || '[]');
    const brushes: BrushSettings[] = Array.isArray(catalogue) ? catalogue : (catalogue?.brushes ?? []);
    return new Set(brushes.map(({ id }) => id));
  } catch {
    return new Set();
  }
}

export async function restoreBrushStates(engine: VynEngine) {
  try {
    const text = await engine.kvGet?.(KEY);
    if (!text || text.length <= 2) return;
    kept = parseList(text);
    const there = brushIds(engine);
    engine.applyUserBrushStates?.(text);
    applyToLateBrushes(engine, there);
  } catch {
    // As above.
  }
}

/** Brushes that were there already may have been changed since: these keep what the user made of them. */
function applyToLateBrushes(engine: VynEngine, there: ReadonlySet<string>) {
  let looks = 0;
  const timer = setInterval(() => {
    looks++;
    if (brushIds(engine).size === 0 && looks < MOST_LOOKS) return;
    clearInterval(timer);
    const late = kept.filter(({ id }) => !there.has(id));
    try {
      if (late.length > 0) engine.applyUserBrushStates?.(JSON.stringify(late));
    } catch {
      // The engine went; the next one starts with the brushes' usual settings.
    }
  }, LOOK_AGAIN_MS);
}
