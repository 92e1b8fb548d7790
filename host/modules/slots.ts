/** The slot module: the script's way to the slots, and the reports of native changes to the script. */
import { DeviceEventEmitter } from 'react-native';
import type { VynSlots } from '#/native-package/moduleTypes';
import { dataSlots, valueSlots } from '../slots';

/** A slot that the script knows but does not follow is reported once its native changes have rested this long. */
const REST_MS = 100;

interface Report {
  name: string;
  /** None = the slot's value at delivery: an older one would undo quick successive writes of the script. */
  value?: number;
}

export function createSlotModule(): VynSlots {
  const followed = new Set<string>();
  const known = new Set<string>();
  /** When each slot with a change still to be reported at rest has moved last. */
  const moving = new Map<string, number>();
  const reports = new Set<Report>();
  let scheduled = false;

  const deliver = () => {
    scheduled = false;
    try {
      for (const report of [...reports]) {
        // Gone when a listener of an earlier report has written the slot.
        if (!reports.delete(report)) continue;
        const { name, value = valueSlots.get(name) } = report;
        DeviceEventEmitter.emit('VynValueChanged', { name, value });
      }
    } finally {
      if (reports.size > 0) schedule();
    }
  };
  const schedule = () => {
    if (!scheduled) setTimeout(deliver);
    scheduled = true;
  };
  const report = (entry: Report) => {
    reports.add(entry);
    schedule();
  };
  const drop = (name: string, outdated: (entry: Report) => boolean) => {
    for (const entry of reports) if (entry.name === name && outdated(entry)) reports.delete(entry);
  };

  const waitForRest = (name: string, ms: number) => {
    setTimeout(() => {
      const movedAt = moving.get(name);
      if (movedAt === undefined) return;
      const left = movedAt + REST_MS - performance.now();
      if (left > 0) return waitForRest(name, left);
      moving.delete(name);
      report({ name });
    }, ms);
  };

  valueSlots.onWrite((name, value, byScript, changed) => {
    if (byScript) {
      moving.delete(name);
      known.add(name);
      drop(name, () => true);
      if (followed.has(name)) report({ name });
    } else if (changed && followed.has(name)) {
      drop(name, (entry) => entry.value === undefined);
      report({ name, value });
    } else if (changed && known.has(name)) {
      // One timer for all that a slot moves: some move with every frame.
      if (!moving.has(name)) waitForRest(name, REST_MS);
      moving.set(name, performance.now());
    }
  });

  return {
    get: (name) => (valueSlots.has(name) ? valueSlots.get(name) : undefined),
    set: (name, value) => valueSlots.set(name, value, true),
    subscribe(name) {
      followed.add(name);
      known.add(name);
      if (![...reports].some((entry) => entry.name === name)) report({ name });
    },
    unsubscribe: (name) => void followed.delete(name),
    getData: (name) => (dataSlots.has(name) ? dataSlots.get(name) : undefined),
    setData: (name, text) => dataSlots.set(name, text, true),
    // Nothing native writes texts, so there is nothing to report; an echo would undo fast typing.
    subscribeData() {},
    unsubscribeData() {},
  };
}
