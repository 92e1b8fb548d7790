import type { EnrollmentRecord, EnrollmentResult, InstitutionChoice } from '#/lib/account/enrollment';
import type { AccountPreferences } from '#/lib/account/preferences';
import type { AccountProfile } from '#/lib/account/profile';
import type { RemoteConfig } from '#/lib/config';
import type { InboxLetter, PushPrefs } from '#/lib/inbox/letters';
import type { AuthUser } from '#/lib/secureStore';
import { type Database, openDatabase, type Row } from './database';
import { openFolder } from './dataFolder';
import type { StoredAttempt, StoredExam } from './exams/records';
import { Refusal } from './replies';
import type { StoredReview } from './reviews/records';
import { seedData } from './seeds';
import type { StoredFile } from './uploads';

export type Account = Omit<AuthUser, 'isAnonymous'>;

export interface StoredSession {
  userId: string;
  /** Digest of the refresh token, and of the one before until this one is used: its reply may have got lost. */
  refresh: string;
  former: string | null;
  /** Of other tokens that were given out for the former one, the newest first. */
  others?: readonly string[];
  expiresAt: number;
}

/** What outlives a room: whoever creates one with this invite code again finds it as it was. */
export interface Invite {
  readonly hostId: string;
  readonly drawingName: string;
  readonly drawingId: string | null;
  /** User ids of those who may not come in any more. */
  readonly blocked: readonly string[];
  /** User ids of those who want to be called to this class. */
  readonly subscribers: readonly string[];
}

/** All that outlives a restart: records by kind and id. Each family of endpoints adds its own here and to the seeds. */
export interface ServerData {
  secrets: {
    /** Signs the access tokens. */
    tokens: string;
  };
  accounts: Record<string, Account>;
  sessions: Record<string, StoredSession>;
  config: Partial<RemoteConfig>;
  letters: Record<string, readonly InboxLetter[]>;
  pushTokens: Record<string, { userId: string; model?: string }>;
  pushPrefs: Record<string, PushPrefs>;
  exams: Record<string, StoredExam>;
  /** By user, the newest join first. */
  joinedExams: Record<string, readonly string[]>;
  attempts: Record<string, StoredAttempt>;
  /** By invite code. */
  invites: Record<string, Invite>;
  // Of each user.
  profiles: Record<string, AccountProfile>;
  preferences: Record<string, Partial<AccountPreferences>>;
  enrollments: Record<string, readonly EnrollmentRecord[]>;
  results: Record<string, readonly EnrollmentResult[]>;
  choices: Record<string, readonly InstitutionChoice[]>;
  files: Record<string, StoredFile>;
  /** By id; one for each person and thing. */
  reviews: Record<string, StoredReview>;
}

/** Records are replaced, never changed in place: what is in memory is on the disk. */
export type Kept<T> = T extends (infer One)[]
  ? number extends T['length']
    ? Kept<One>[]
    : T
  : T extends object
    ? { readonly [Key in keyof T]: Kept<T[Key]> }
    : T;

type Kind = keyof ServerData;

/** New records in place of those of the same kind and id; null takes one out. */
export type Changes = {
  readonly [K in Kind]?: { readonly [id: string]: Kept<ServerData[K][keyof ServerData[K]]> | null };
} & {
  /** Of uploaded files. They are read from the disk each time. */
  readonly bytes?: { readonly [id: string]: Uint8Array | null };
};

export interface Store {
  readonly data: Kept<ServerData>;
  /** On the disk when it returns: all of it, or nothing where the disk refuses, which it says by a `Refusal`. */
  keep(changes: Changes): void;
  /** For what must go on when the disk refuses: it is in memory then, and written as soon as that works again. */
  hold(changes: Changes): void;
  bytesOf(fileId: string): Uint8Array<ArrayBuffer> | null;
  /** Starts over with the seeds. */
  reset(): void;
  close(): void;
}

export const openStore = (folder: string): Store => createStore(openFolder(folder));
export const memoryStore = (): Store => createStore(openDatabase());

export function createStore(database: Database): Store {
  const data: Record<string, Record<string, unknown>> = {};
  const put = (kind: string, id: string, record: unknown) => {
    // An id may be any text that somebody sends.
    data[kind] ??= Object.create(null) as Record<string, unknown>;
    if (record === null) delete data[kind][id];
    else data[kind][id] = record;
  };
  /** What the disk has not taken yet. */
  const unsaved = new Map<string, Row>();
  let isFailing = false;

  const write = (rows: Iterable<Row>) => {
    try {
      database.write(rows);
      if (isFailing) console.log("The server's data is saved again.");
      isFailing = false;
    } catch (error) {
      if (!isFailing) console.error(`The server's data can't be saved now. ${error}`);
      isFailing = true;
      throw new Refusal(503, "The server can't save anything right now. Try again later.");
    }
  };
  const saveRest = () => {
    if (unsaved.size === 0) return;
    try {
      write(unsaved.values());
      unsaved.clear();
    } catch {
      // The next change tries again.
    }
  };
  const apply = (changes: Changes) => {
    const { bytes: _, ...records } = changes;
    for (const [kind, byId] of Object.entries(records)) {
      for (const [id, record] of Object.entries(byId)) put(kind, id, record);
    }
  };

  const keep = (changes: Changes) => {
    const rows = rowsOf(changes);
    write(rows);
    for (const [kind, id] of rows) unsaved.delete(`${kind} ${id}`);
    apply(changes);
    saveRest();
  };
  const hold = (changes: Changes) => {
    for (const row of rowsOf(changes)) unsaved.set(`${row[0]} ${row[1]}`, row);
    apply(changes);
    saveRest();
  };

  for (const { kind, id, value } of database.records()) {
    try {
      put(kind, id, JSON.parse(value));
    } catch {
      console.error(`One record of the server's data is damaged and left out: ${kind} ${id}`);
    }
  }
  // All of them for a new server, else those of a kind that it did not have yet.
  const seeds = Object.entries(seedData()).filter(([kind]) => !data[kind]);
  for (const [kind] of seeds) data[kind] = Object.create(null);
  if (seeds.length > 0) hold(Object.fromEntries(seeds));

  return {
    data: data as unknown as Kept<ServerData>,
    keep,
    hold,
    bytesOf: (fileId) => database.bytes('bytes', fileId),
    reset() {
      const seeds = seedData() as unknown as Record<string, object>;
      const none = (records: object = {}) => Object.fromEntries(Object.keys(records).map((id) => [id, null]));
      const all = Object.entries(data).map(([kind, records]) => [kind, { ...none(records), ...seeds[kind] }]);
      keep({ ...Object.fromEntries(all), bytes: none(data.files) });
    },
    close() {
      saveRest();
      database.close();
    },
  };
}

function rowsOf(changes: Changes): Row[] {
  return Object.entries(changes).flatMap(([kind, records]) =>
    Object.entries(records).map(([id, record]): Row => {
      const isPlain = record === null || record instanceof Uint8Array;
      return [kind, id, isPlain ? record : JSON.stringify(record)];
    }),
  );
}
