/** The settings in storage: read at the first engine of a run, saved after each change. */
import type { VynEngine } from '#/native-package';
import { StoredCopy } from '#/native-package/storedCopies';
import { pushAll } from './enginePush';
import { PERFORMANCE_PUSHES } from './performancePushes';
import { DEFAULT_SETTINGS, type SettingsState, settingsStore } from './settingsStore';

const SAVE_MS = 600;
const TRANSIENT = new Set(['isOpen', 'activeTab', 'texturesBase']);
/** Each drawing brings its own. */
const OF_THE_DRAWING = /^(artboard|grid|background)/;
/** 15 was their default once, and nobody's choice. */
const OLD_DEFAULT_FPS = new Set(['resizeFps', 'nudgeFps', 'sliceFps']);

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function isLoadable(key: string, value: unknown): boolean {
  if (TRANSIENT.has(key) || OF_THE_DRAWING.test(key)) return false;
  if (OLD_DEFAULT_FPS.has(key) && value === 15) return false;
  if (!(key in DEFAULT_SETTINGS)) return true;
  const standard = DEFAULT_SETTINGS[key as keyof SettingsState];
  return isRecord(standard) ? isRecord(value) : typeof value === typeof standard;
}

const persistableState = (state: SettingsState) =>
  Object.fromEntries(Object.entries(state).filter(([key]) => !TRANSIENT.has(key)));

let copy: StoredCopy | undefined;

/**
 * True when stored settings were read into the record; that happens once in a run, through the engine that the stores have.
 * Never rejects.
 */
export async function attachSettingsPersistence(engine: VynEngine): Promise<boolean> {
  if (copy || !engine.kvGet || !engine.kvSet) return false;
  const before = settingsStore.getState();
  let wereStored = false;
  let isRestoring = false;
  const attached = new StoredCopy('settings', SAVE_MS, {
    seed() {},
    collect: () => persistableState(settingsStore.getState()),
    restore(stored, isLate) {
      const current = settingsStore.getState();
      const isUntouched = (key: string) => current[key as keyof SettingsState] === before[key as keyof SettingsState];
      const isWanted = ([key, value]: [string, unknown]) => isLoadable(key, value) && (!isLate || isUntouched(key));
      isRestoring = true;
      settingsStore.hydrate(Object.fromEntries(Object.entries(stored).filter(isWanted)));
      isRestoring = false;
      wereStored = true;
    },
  });
  copy = attached;
  await attached.hydrated;
  settingsStore.subscribe(() => isRestoring || attached.changed());
  return wereStored;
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
