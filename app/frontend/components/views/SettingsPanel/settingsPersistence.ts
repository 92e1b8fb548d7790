/** The settings in storage: read at the first engine of a run, saved after each change. */
import type { VynEngine } from '#/native-package';
import { pushAll } from './enginePush';
import { PERFORMANCE_PUSHES } from './performancePushes';
import { DEFAULT_SETTINGS, type SettingsState, settingsStore } from './settingsStore';

const STORE_KEY = 'store:settings';
const SAVE_MS = 600;
const SAVE_AGAIN_MS = 5000;
const TRANSIENT = new Set(['isOpen', 'activeTab', 'texturesBase']);
/** Each drawing brings its own. */
const OF_THE_DRAWING = /^(artboard|grid|background)/;
/** 15 was their default once, and nobody's choice. */
const OLD_DEFAULT_FPS = new Set(['resizeFps', 'nudgeFps', 'sliceFps']);

let isAttached = false;
let savingEngine: VynEngine | undefined;
/** While the stored settings could not be read: the record of that time. */
let unreadSince: SettingsState | undefined;

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function isLoadable(key: string, value: unknown): boolean {
  if (TRANSIENT.has(key) || OF_THE_DRAWING.test(key)) return false;
  if (OLD_DEFAULT_FPS.has(key) && value === 15) return false;
  if (!(key in DEFAULT_SETTINGS)) return true;
  const standard = DEFAULT_SETTINGS[key as keyof SettingsState];
  return isRecord(standard) ? isRecord(value) : typeof value === typeof standard;
}

/** Nothing when nothing usable is stored; rejects when the store can't be read. */
async function readStored(engine: VynEngine): Promise<Partial<SettingsState> | undefined> {
  const text = await engine.kvGet?.(STORE_KEY);
  try {
    const stored: unknown = JSON.parse(text || 'null');
    if (isRecord(stored))
      return Object.fromEntries(Object.entries(stored).filter(([key, value]) => isLoadable(key, value)));
  } catch {
    // Broken text is worth nothing: the next save replaces it.
  }
  return undefined;
}

const persistableState = (state: SettingsState) =>
  Object.fromEntries(Object.entries(state).filter(([key]) => !TRANSIENT.has(key)));

/** What is stored must be known before it is replaced, and what the user has changed since wins over it. */
async function readLate(engine: VynEngine, since: SettingsState) {
  const stored = await readStored(engine);
  unreadSince = undefined;
  const current = settingsStore.getState();
  const isUntouched = (key: string) => current[key as keyof SettingsState] === since[key as keyof SettingsState];
  settingsStore.hydrate(Object.fromEntries(Object.entries(stored ?? {}).filter(([key]) => isUntouched(key))));
}

let timer: ReturnType<typeof setTimeout> | undefined;

function saveIn(ms: number) {
  clearTimeout(timer);
  timer = setTimeout(save, ms);
}

async function save() {
  try {
    if (unreadSince) await readLate(savingEngine!, unreadSince);
    savingEngine!.kvSet!(STORE_KEY, JSON.stringify(persistableState(settingsStore.getState())));
  } catch {
    // A full device may take it later.
    saveIn(SAVE_AGAIN_MS);
  }
}

/** True when stored settings were read into the record; that happens once in a run. Never rejects. */
export async function attachSettingsPersistence(engine: VynEngine): Promise<boolean> {
  if (isAttached) {
    if (engine.kvSet) savingEngine = engine;
    return false;
  }
  isAttached = true;
  savingEngine = engine;
  if (!engine.kvGet || !engine.kvSet) return false;

  const before = settingsStore.getState();
  let stored: Partial<SettingsState> | undefined;
  try {
    stored = await readStored(engine);
  } catch {
    unreadSince = before;
  }
  if (stored) settingsStore.hydrate(stored);

  settingsStore.subscribe(() => saveIn(SAVE_MS));
  return stored !== undefined;
}

export const applyPersistedPerfToEngine = (engine: VynEngine) => pushAll(engine, PERFORMANCE_PUSHES);

export function setSettingsViewLocks(
  engine: VynEngine | null | undefined,
  zoom: boolean,
  rotation: boolean,
  pan = false,
) {
  engine?.setViewLocks?.(zoom ? 1 : 0, rotation ? 1 : 0, pan ? 1 : 0);
}
