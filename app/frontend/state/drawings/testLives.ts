/**
 * The app on a simulated disk and clock, and whole lives of it: drawings are drawn, opened and closed, and interrupted at
 * random moments. Nothing older than six seconds may be missing.
 */
import { afterAll, afterEach, beforeAll, expect, vi } from 'vitest';
import type { VynEngine } from '#/native-package';
import { type App, newDevice, startApp as startOn } from './testApp';

const disk = newDevice();

beforeAll(() => void vi.useFakeTimers());
afterEach(() => void vi.restoreAllMocks());
afterAll(() => void vi.useRealTimers());

const SAFE_AFTER_MS = 6000;
const EMPTY = JSON.stringify([['Layer 1'], []]);
const START = Date.UTC(2026, 0, 1);

/** The next process, after the end of the one before. */
export function startApp(prepare?: (engine: VynEngine) => void): Promise<App> {
  const now = Date.now();
  vi.clearAllTimers(); // sets the clock back too
  vi.setSystemTime(now);
  return startOn(disk, { prepare });
}

export function randomFrom(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}
type Random = ReturnType<typeof randomFrom>;

export function addStroke(engine: VynEngine, random: Random) {
  const points = [0, 1].map((step) => ({ x: random(1000) + step, y: random(1000), p: 0.5 }));
  return engine.applyCollabStroke!('pen', '{"width":4}', JSON.stringify(points));
}

/** What each drawing has looked like, and what must be there again: no less than the state `kept`. */
class Past {
  private readonly drawings = new Map<
    string,
    { states: { at: number; shown: string }[]; kept: number; lived: number }
  >();
  private refusedSince = 0;
  private acceptsSince = 0;

  note(id: string, shown: string) {
    // What was drawn before there was a drawing becomes the first one's.
    const past = this.drawings.get(id) ?? this.drawings.get('') ?? { states: [], kept: -1, lived: 0 };
    if (id) this.drawings.delete('');
    this.drawings.set(id, past);
    if (past.states.at(-1)?.shown !== shown) past.states.push({ at: Date.now(), shown });
  }

  /** What is drawn shortly before the device refuses to store may go with the app. */
  diskChanged() {
    const now = Date.now();
    if (!disk.refuses) this.acceptsSince = now;
    else if (now >= this.acceptsSince + SAFE_AFTER_MS) this.refusedSince = now;
  }

  interrupted() {
    const now = Date.now();
    const isRefused = disk.refuses || now < this.acceptsSince + SAFE_AFTER_MS;
    const safe = (isRefused && this.refusedSince ? this.refusedSince : now) - SAFE_AFTER_MS;
    for (const past of this.drawings.values()) {
      const kept = past.states.findLastIndex(({ at }) => at <= safe);
      if (kept >= past.lived) past.kept = kept;
      past.lived = past.states.length;
    }
  }

  forgetUnnamed = () => this.drawings.delete('');
  ids = () => [...this.drawings.keys()].filter(Boolean);
  mayBeGone = (id: string) => this.drawings.get(id)!.kept < 0;
  allowed(id: string) {
    const { states, kept } = this.drawings.get(id)!;
    const allowed = states.slice(Math.max(0, kept)).map(({ shown }) => shown);
    return kept < 0 ? [EMPTY, ...allowed] : allowed;
  }
  /** The items that were there all the time. */
  lasting(id: string) {
    const items = this.allowed(id).map((shown): string[] => shown.match(/"id":"[^"]+"/g) ?? []);
    return items[0]!.filter((item) => items.every((each) => each.includes(item)));
  }
}

const itemIds = (engine: VynEngine) =>
  (JSON.parse(engine.getAllStrokesPayload!()) as { lid: number }[]).map(({ lid }) => lid);

function edit({ engine: current }: App, random: Random) {
  const engine = current();
  if (random(3) > 0) return addStroke(engine, random);
  const items = itemIds(engine);
  const item = items[random(items.length)] ?? 0;
  const edits = [
    () => engine.removeItem(item),
    () => engine.setItemPosition(item, random(500), random(500)),
    () => engine.sendItemToBack(item),
    () => engine.setItemVisible(item, 0),
    () => engine.undoLayerOp!(),
    () => engine.createLayer(`Layer ${random(100)}`),
    () => engine.removeLayer(engine.activeLayerId()),
    () => random(4) === 0 && engine.clearAll!(),
    () => {
      for (const id of items.slice(0, 3)) engine.selectionAddItem(id);
      engine.groupSelectedItems();
    },
  ];
  return edits[random(edits.length)]!();
}

/** Opening may fail while the device takes nothing; the canvas then stays as it is. */
async function goElsewhere(app: App, random: Random, gone: Set<string>) {
  const ids = app.ids();
  const id = ids[random(ids.length)]!;
  const engine = app.engine();
  const moves = [
    () => app.newDrawing(engine),
    () => app.loadDrawing(engine, id),
    () => app.loadDrawing(engine, id),
    () => app.duplicateDrawing(engine, id),
    () => {
      gone.add(id);
      app.deleteDrawing(engine, id);
    },
  ];
  try {
    await moves[random(moves.length)]!();
  } catch {}
}

async function live(seed: number) {
  disk.rows.clear();
  disk.refuses = false;
  vi.setSystemTime(START);
  const random = randomFrom(seed);
  vi.spyOn(Math, 'random').mockImplementation(() => random(1e9) / 1e9);
  disk.slowness = random(3) * 1000;
  disk.textsOnly = random(3) === 0;
  const isHurried = random(4) === 0;
  const longestPause = isHurried ? 300 : 4000;
  const past = new Past();
  const gone = new Set<string>();
  let app = await startApp();

  let lastId = '';
  let lastEngine: VynEngine | undefined;
  /** Something was drawn while the canvas waited for its drawing, which it joins. */
  let drewEarly = false;
  const missing = (id: string, shown: string) => past.lasting(id).filter((item) => !shown.includes(item));
  const note = () => {
    const id = app.activeId();
    if (!app.mayDraw() || app.isSavingHeld(app.engine())) return;
    const shown = app.shown();
    if (id !== lastId && past.ids().includes(id) && !gone.has(id)) {
      const where = `seed ${seed}: ${id} as it opens`;
      if (drewEarly) expect(missing(id, shown), where).toEqual([]);
      else expect(past.allowed(id), where).toContain(shown);
    }
    drewEarly = false;
    lastId = id;
    lastEngine = app.engine();
    past.note(id, shown);
  };
  const check = (id: string, when: string) => {
    if (past.mayBeGone(id) && !app.ids().includes(id)) return;
    const shown = app.shown();
    const where = `seed ${seed}: drawing ${id} after ${when}`;
    // An engine that takes its memory along leaves what was copied of it, some of it newer than the rest.
    if (when === 'crash') expect(missing(id, shown), where).toEqual([]);
    else expect(past.allowed(id), where).toContain(shown);
  };

  const interruptions = Array.from({ length: 1 + random(3) }, () => INTERRUPTIONS[random(INTERRUPTIONS.length)]!);
  for (const kind of [...interruptions, 'reload']) {
    for (let step = random(isHurried ? 100 : 30); step > 0; step--) {
      if (app.mayDraw()) {
        drewEarly ||= app.isSavingHeld(app.engine());
        edit(app, random);
      }
      note();
      if (random(7) === 0 && app.ids().length > 0) {
        past.forgetUnnamed();
        void goElsewhere(app, random, gone);
        note();
      }
      if (random(30) === 0) {
        disk.refuses = !disk.refuses;
        past.diskChanged();
      }
      await vi.advanceTimersByTimeAsync(random(random(3) ? 300 : longestPause));
      // Whatever else appears by itself was noted as it was drawn.
      if (app.activeId() !== lastId || app.engine() !== lastEngine) note();
    }
    if (kind === 'background') {
      app.leave();
      await vi.advanceTimersByTimeAsync(50);
    }
    past.interrupted();
    if (kind === 'fault' || kind === 'crash') {
      const id = app.activeId();
      app[kind]();
      if (random(2)) continue;
      await app.ready();
      if (!past.ids().includes(id) || gone.has(id)) continue;
      expect(app.activeId(), `seed ${seed}: open after ${kind}`).toBe(id);
      check(id, kind);
    } else {
      app = await startApp();
    }
  }

  disk.refuses = false;
  await app.ready();
  for (const id of past.ids()) {
    if (gone.has(id)) continue;
    if (app.activeId() !== id)
      await Promise.all([app.loadDrawing(app.engine(), id), vi.advanceTimersByTimeAsync(3000)]);
    check(id, interruptions.join());
  }
}

const INTERRUPTIONS = ['fault', 'crash', 'reload', 'background'] as const;

export async function simulateLives(first: number, last: number) {
  // A full disk is told each time.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  for (let seed = first; seed <= last; seed++) await live(seed);
}

export { type App, disk };
