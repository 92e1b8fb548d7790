/**
 * How settings go to the engine. What it was last told is remembered, and so is what was read from it: a setting is
 * handed over when it differs from that, and nothing goes back and forth.
 */
import type { VynEngine } from '#/native-package';
import { DEFAULT_SETTINGS, type SettingsState, settingsStore } from './settingsStore';

export interface EnginePush {
  /** Any of them has changed: the push runs. */
  keys: readonly (keyof SettingsState)[];
  push(engine: VynEngine, settings: SettingsState, before: SettingsState): void;
}

let told: SettingsState = DEFAULT_SETTINGS;

/** Takes over what the engine says of itself. */
export function adoptFromEngine(patch: Partial<SettingsState>) {
  told = { ...told, ...patch };
  settingsStore.hydrate(patch);
}

/** Hands over the settings that have changed. What the engine refuses is tried again with the next change. */
export function pushChanges(engine: VynEngine, pushes: readonly EnginePush[]) {
  const before = told;
  const settings = settingsStore.getState();
  told = settings;
  for (const { keys, push } of pushes) {
    if (keys.every((key) => settings[key] === before[key])) continue;
    try {
      push(engine, settings, before);
    } catch {
      told = { ...told, ...Object.fromEntries(keys.map((key) => [key, before[key]])) };
    }
  }
}

/** Hands over these settings as they stand, as a new engine needs it. */
export function pushAll(engine: VynEngine, pushes: readonly EnginePush[]) {
  const settings = settingsStore.getState();
  for (const { push } of pushes) {
    try {
      push(engine, settings, told);
    } catch {
      // An engine without this ability draws as well; the other settings still have to reach it.
    }
  }
}
