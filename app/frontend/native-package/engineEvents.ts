/** One engine has one event callback; this fans it out to any number of listeners, which outlive every engine. */
import type { EngineEventName, EngineEvents } from './engineEventTypes';
import type { VynEngine } from './engineTypes';

type EngineEventListener = (name: EngineEventName, payload: string) => void;

const listeners = new Set<EngineEventListener>();
let installed: Pick<VynEngine, 'setOnEvent'> | null = null;

/** What an event tells; an unreadable text throws. */
export const readEngineEvent = <Name extends EngineEventName>(_name: Name, payload: string): EngineEvents[Name] =>
  JSON.parse(payload);

export function addEngineEventListener(listener: EngineEventListener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export function installEngineEventMux(engine: Pick<VynEngine, 'setOnEvent'>) {
  if (engine === installed) return;
  installed = engine;
  engine.setOnEvent((name, payload) => {
    // Late events of a dying engine would be taken for the new one's.
    if (engine !== installed) return;
    for (const listener of [...listeners]) {
      try {
        listener(name, payload);
      } catch (error) {
        // One broken listener must not cost the others the event.
        console.warn(`Engine event "${name}": a listener failed`, error);
      }
    }
  });
}
