/** What the engine tells the script, and when. */
import type { BareEventName, EngineEventName, EngineEvents } from '#/native-package/engineEventTypes';

type Listener = (name: EngineEventName, payload: string) => void;

export type Told = { [Name in EngineEventName]: [name: Name, payload: EngineEvents[Name]] }[EngineEventName];

export type Events = ReturnType<typeof createEvents>;

export function createEvents() {
  let listener: Listener | null = null;
  let closed = false;
  const withheld = new Set<EngineEventName>();
  /** Told after the running script turn, once per name. */
  const later = new Map<EngineEventName, () => string | null>();
  let turnWatched = false;
  const waiting: [name: EngineEventName, payload: string][] = [];
  let telling = false;
  /** While set, events gather here instead of being told. */
  let held: Told[] | null = null;

  function tell(name: EngineEventName, payload: string) {
    waiting.push([name, payload]);
    // An event that a listener's own call causes waits until every listener has had the current one.
    if (telling) return;
    telling = true;
    try {
      while (waiting.length) {
        const [next, text] = waiting.shift()!;
        try {
          listener?.(next, text);
        } catch (error) {
          // A listener's fault must not leave an edit half done.
          console.error(error);
        }
      }
    } finally {
      telling = false;
    }
  }

  const isHeard = (name: EngineEventName) => listener !== null && !closed && !withheld.has(name);

  function emit(...[name, payload = {}]: Told | [name: BareEventName]) {
    if (!isHeard(name)) return;
    if (held) held.push([name, payload] as Told);
    else tell(name, JSON.stringify(payload));
  }

  return {
    emit,
    isHeard,
    hasListener: () => listener !== null,
    setListener(next: Listener) {
      listener = next;
    },
    forward(name: EngineEventName, on: boolean) {
      if (on) withheld.delete(name);
      else withheld.add(name);
    },
    /** Raises the event after this turn with the text of that moment; null = nothing to tell after all. */
    afterTurn(name: EngineEventName, payload: () => string | null) {
      later.set(name, payload);
      if (turnWatched) return;
      turnWatched = true;
      queueMicrotask(() => {
        turnWatched = false;
        const due = [...later];
        later.clear();
        for (const [each, write] of due) {
          if (!isHeard(each)) continue;
          const text = write();
          if (text !== null) tell(each, text);
        }
      });
    },
    /** What `work` would tell, for somebody who tells it later. */
    gather(work: () => void): Told[] {
      const gathered: Told[] = [];
      held = gathered;
      try {
        work();
      } finally {
        held = null;
      }
      return gathered;
    },
    close() {
      closed = true;
      later.clear();
    },
  };
}
