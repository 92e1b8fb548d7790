import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { EnrollmentRecord, EnrollmentResult, InstitutionChoice } from '#/lib/account/enrollment';
import type { AccountPreferences } from '#/lib/account/preferences';
import type { AccountProfile } from '#/lib/account/profile';
import type { RemoteConfig } from '#/lib/config';
import type { InboxLetter, PushPrefs } from '#/lib/inbox/letters';
import type { AuthUser } from '#/lib/secureStore';
import type { StoredAttempt, StoredExam } from './exams/records';
import type { StoredReview } from './reviews/records';
import { seedData } from './seeds';
import { type FileBytes, filesIn, memoryFiles, type StoredFile } from './uploads';

export type Account = Omit<AuthUser, 'isAnonymous'>;

export interface StoredSession {
  userId: string;
  /** Digest of the refresh token, and of the one before until this one is used: its reply may have got lost. */
  refresh: string;
  former: string | null;
  expiresAt: number;
}

/** What outlives a room: whoever creates one with this invite code again finds it as it was. */
export interface Invite {
  hostId: string;
  drawingName: string;
  drawingId: string | null;
  /** User ids, as of `subscribers`: who wants to be called to this class. */
  blocked: string[];
  subscribers: string[];
}

/** All that outlives a restart. Each family of endpoints adds its own records here and to the seeds. */
export interface ServerData {
  /** Signs the access tokens. */
  secret: string;
  accounts: Record<string, Account>;
  sessions: Record<string, StoredSession>;
  config: Partial<RemoteConfig>;
  letters: Record<string, InboxLetter[]>;
  pushTokens: Record<string, { userId: string; model?: string }>;
  pushPrefs: Record<string, PushPrefs>;
  exams: Record<string, StoredExam>;
  /** By user, the newest join first. */
  joinedExams: Record<string, string[]>;
  attempts: Record<string, StoredAttempt>;
  /** By invite code. */
  invites: Record<string, Invite>;
  // Of each user.
  profiles: Record<string, AccountProfile>;
  preferences: Record<string, Partial<AccountPreferences>>;
  enrollments: Record<string, EnrollmentRecord[]>;
  results: Record<string, EnrollmentResult[]>;
  choices: Record<string, InstitutionChoice[]>;
  files: Record<string, StoredFile>;
  /** By id; one for each person and thing. */
  reviews: Record<string, StoredReview>;
}

export interface Store {
  readonly data: ServerData;
  readonly files: FileBytes;
  /** To be called after every change of `data`. */
  changed(): void;
}

const RETRY_MS = 5000;

export const memoryStore = (): Store => ({ data: seedData(), files: memoryFiles(), changed() {} });

/** Data that is kept as one JSON file in `folder`; `reset` starts over with the seeds. */
export function openStore(folder: string, { reset = false } = {}): Store & { flush(): void } {
  const file = join(folder, 'server.json');
  const data = { ...seedData(), ...(reset ? {} : readSaved(file)) };
  let timer: NodeJS.Timeout | undefined;
  let failing = false;

  const flush = () => {
    clearTimeout(timer);
    timer = undefined;
    try {
      mkdirSync(folder, { recursive: true });
      // Written beside and renamed, so that a crash leaves the old file whole.
      writeFileSync(`${file}.new`, JSON.stringify(data), { mode: 0o600 });
      renameSync(`${file}.new`, file);
      if (failing) console.log("The server's data is saved again.");
      failing = false;
    } catch (error) {
      if (!failing) console.error(`The server's data can't be saved now; it goes on and tries again. ${error}`);
      failing = true;
      timer = setTimeout(flush, RETRY_MS).unref();
    }
  };
  const changed = () => {
    timer ??= setTimeout(flush, 100);
  };
  return { data, files: filesIn(join(folder, 'files'), { reset }), changed, flush };
}

function readSaved(file: string): Partial<ServerData> {
  let text: string;
  try {
    text = readFileSync(file, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {};
    throw error;
  }
  try {
    return JSON.parse(text);
  } catch {
    renameSync(file, `${file}.damaged`);
    console.error(`The server's data could not be read and was kept as ${file}.damaged; starting afresh.`);
    return {};
  }
}
