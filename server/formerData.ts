/** What the server kept before it had a database: its records in one file, and a folder of uploads. */
import { existsSync, readFileSync, rmdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Row } from './database';

type Records = Record<string, Record<string, unknown>>;

/** Null when there is nothing of it in the folder. */
export function findFormerData(folder: string) {
  const file = join(folder, 'server.json');
  const uploads = join(folder, 'files');
  const all = read(file);
  if (!all) return null;
  const fileIds = Object.keys(all.files ?? {});

  return {
    *rows(): Generator<Row> {
      for (const [kind, records] of Object.entries(all)) {
        for (const [id, record] of Object.entries(records)) yield [kind, id, JSON.stringify(record)];
      }
      for (const id of fileIds) {
        if (existsSync(join(uploads, id))) yield ['bytes', id, readFileSync(join(uploads, id))];
      }
    },
    /** The records go last: whatever interrupts it, the next start goes on. */
    remove() {
      for (const id of fileIds) rmSync(join(uploads, id), { force: true });
      try {
        rmdirSync(uploads);
      } catch {
        // There was none, or something else lies in it.
      }
      rmSync(file);
    },
  };
}

function read(file: string): Records | null {
  if (!existsSync(file)) return null;
  try {
    const { secret, ...records } = JSON.parse(readFileSync(file, 'utf8'));
    // Anybody's file may have this name.
    return records.accounts ? { ...records, secrets: { tokens: secret } } : null;
  } catch (error) {
    console.error(`${file} could not be read and stays where it is. ${error}`);
    return null;
  }
}
