import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { Refusal } from './replies';
import type { Store } from './store';

/** What people upload: the record in the data, the bytes in a file of their own. */
export interface StoredFile {
  ownerId: string;
  name: string;
  contentType: string;
  /** 0: only the owner may read it. 1: whoever has its id. */
  accessLevel: 0 | 1;
}

export interface FileBytes {
  write(id: string, bytes: Uint8Array<ArrayBuffer>): void;
  read(id: string): Uint8Array<ArrayBuffer>;
}

export const LARGEST_FILE = 7 * 1024 * 1024;

export function memoryFiles(): FileBytes {
  const files = new Map<string, Uint8Array<ArrayBuffer>>();
  return { write: (id, bytes) => void files.set(id, bytes), read: (id) => files.get(id)! };
}

export function filesIn(folder: string, { reset = false } = {}): FileBytes {
  if (reset) rmSync(folder, { recursive: true, force: true });
  return {
    write(id, bytes) {
      mkdirSync(folder, { recursive: true });
      writeFileSync(join(folder, id), bytes, { mode: 0o600 });
    },
    read: (id) => new Uint8Array(readFileSync(join(folder, id))),
  };
}

/** Keeps a file and gives its id, which nobody can guess. */
export function addFile({ data, files, changed }: Store, file: StoredFile, bytes: Uint8Array<ArrayBuffer>): string {
  if (bytes.length > LARGEST_FILE) throw new Refusal(413, 'The file is too large.');
  const id = randomBytes(16).toString('hex');
  files.write(id, bytes);
  data.files[id] = file;
  changed();
  return id;
}

export const findFile = ({ data }: Store, id: string): StoredFile | undefined =>
  Object.hasOwn(data.files, id) ? data.files[id] : undefined;
