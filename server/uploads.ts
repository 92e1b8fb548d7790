import { randomBytes } from 'node:crypto';
import { Refusal } from './replies';
import type { Store } from './store';

/** What people upload; its bytes are kept beside it. */
export interface StoredFile {
  ownerId: string;
  name: string;
  contentType: string;
  /** 0: only the owner may read it. 1: whoever has its id. */
  accessLevel: 0 | 1;
}

export const LARGEST_FILE = 7 * 1024 * 1024;
/** At 64 kbit/s the largest one takes 20 minutes, and the app waits a little longer. */
export const UPLOAD_LIMIT_MS = 25 * 60_000;

/** Keeps a file and gives its id, which nobody can guess. */
export function addFile({ keep }: Store, file: StoredFile, bytes: Uint8Array<ArrayBuffer>): string {
  if (bytes.length > LARGEST_FILE) throw new Refusal(413, 'The file is too large.');
  const id = randomBytes(16).toString('hex');
  keep({ files: { [id]: file }, bytes: { [id]: bytes } });
  return id;
}

export const findFile = ({ data }: Store, id: string): StoredFile | undefined => data.files[id];
