import { useEffect } from 'react';
import { useEngine } from '#/native-package';
import { pushChanges } from './enginePush';
import { INTERACTION_PUSHES } from './interactionPushes';
import { PERFORMANCE_PUSHES } from './performancePushes';
import { settingsStore } from './settingsStore';
import { WORKSPACE_PUSHES } from './workspacePushes';

const ALL_PUSHES = [...WORKSPACE_PUSHES, ...PERFORMANCE_PUSHES, ...INTERACTION_PUSHES];

/** Hands every change of the settings to the engine, once per turn. Draws nothing. */
export function EngineSync() {
  const { ref } = useEngine();

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const unsubscribe = settingsStore.subscribe(() => {
      timer ??= setTimeout(() => {
        timer = undefined;
        // Without an engine the differences wait for the next one.
        if (ref.current) pushChanges(ref.current, ALL_PUSHES);
      }, 0);
    });
    return () => {
      clearTimeout(timer);
      unsubscribe();
    };
  }, [ref]);

  return null;
}
