/** What this device has changed for the whole room, until nothing of the others can come before it any more. */
import type { CollabCalls, StampedMethod } from './protocol';

export type StampedCall = {
  [Method in StampedMethod]: { method: Method; args: Parameters<CollabCalls[Method]> };
}[StampedMethod];

export type OwnRecord = StampedCall & {
  /** Its place in the chain, once the server has given it one. */
  seq: number | null;
  /** The room it was made in. */
  roomId: string | null;
  /** Not sent yet, or in vain. */
  isWaiting: boolean;
  replays: number;
};

export interface RecordWatcher {
  made(record: OwnRecord): void;
  /** Nothing can come before it any more. */
  passed(record: OwnRecord): void;
}

/** `getRoomId` tells the room that this device is in now. */
export function createOwnRecords(getRoomId: () => string | null) {
  let records: OwnRecord[] = [];
  const holds = new Set<object>();
  let watcher: RecordWatcher | null = null;
  const keep = (isKept: (record: OwnRecord) => boolean) => {
    if (!records.every(isKept)) records = records.filter(isKept);
  };

  return {
    /** The seat in the room is lost: what is made from now on waits for its return too, so that the order stays. */
    isDetached: false,
    /** The replay that runs, or the last one: a new one begins after it. */
    replay: Promise.resolve(0),

    /** Until the result is called, or the room is left, nothing is sent. */
    hold(): () => void {
      const hold = {};
      holds.add(hold);
      return () => void holds.delete(hold);
    },
    get isHeld() {
      return holds.size > 0;
    },

    add(call: StampedCall): OwnRecord {
      const isWaiting = this.isDetached || this.isHeld;
      const record: OwnRecord = { ...call, seq: null, roomId: getRoomId(), isWaiting, replays: 0 };
      records.push(record);
      watcher?.made(record);
      return record;
    },
    drop: (record: OwnRecord) => keep((other) => other !== record),
    /** Whoever joins a room in which they are already: what is on its way there arrives. */
    clear(joinedId?: string) {
      keep(({ roomId, isWaiting, seq }) => roomId === joinedId && !isWaiting && seq === null);
      holds.clear();
      this.isDetached = false;
    },

    /** What waits to be sent in this room, oldest first; what was made in another one is forgotten. */
    waiting(): OwnRecord[] {
      const roomId = getRoomId();
      keep((record) => !record.isWaiting || record.roomId === roomId);
      return records.filter((record) => record.isWaiting);
    },

    /** Own changes that come after the room's record `seq`: the change of that record goes beneath them. */
    after: (seq: number) => records.filter((record) => record.seq === null || record.seq > seq),

    /** All that the others did up to `seq` has arrived here. */
    passed(seq: number) {
      const done = records.filter((record) => record.seq !== null && record.seq <= seq);
      if (done.length === 0) return;
      keep((record) => !done.includes(record));
      for (const record of done) watcher?.passed(record);
    },
    watch(next: RecordWatcher) {
      watcher = next;
    },
  };
}
export type OwnRecords = ReturnType<typeof createOwnRecords>;
