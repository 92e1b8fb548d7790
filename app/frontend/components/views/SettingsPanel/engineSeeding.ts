import type { VynEngine } from '#/native-package';
import { adoptFromEngine, pushAll } from './enginePush';
import { INTERACTION_PUSHES } from './interactionPushes';
import { readEngine } from './readEngine';

/** The settings follow what the engine shows, as after a drawing has brought its own background and grid. */
export function seedSettingsFromEngine(engine: VynEngine | null | undefined) {
  if (!engine) return;
  try {
    adoptFromEngine(readEngine(engine));
  } catch {
    // Half an answer would mix two states: the settings stay as they are.
  }
}

/** Every engine starts with its own idea of gestures, taps and stylus. */
export function seedInteractionToEngine(engine: VynEngine | null | undefined) {
  if (engine) pushAll(engine, INTERACTION_PUSHES);
}
