/** A file of records as rows, which are written all together or not at all. */
import { createRequire } from 'node:module';

/** `value` is a record as JSON or the bytes of a file; null takes the row out. */
export type Row = readonly [kind: string, id: string, value: string | Uint8Array | null];

/** What both libraries have in common. */
interface Connection {
  exec(sql: string): void;
  prepare(sql: string): { run(...values: unknown[]): unknown; get(...values: unknown[]): unknown; all(): unknown[] };
  close(): void;
}

const require = createRequire(import.meta.url);

function loadLibrary(): new (path: string) => Connection {
  try {
    return require('libsql');
  } catch (error) {
    try {
      // Not every machine has a build of the first.
      return require('node:sqlite').DatabaseSync;
    } catch {
      throw new Error('On this machine the server needs Node.js 22.13 or newer.', { cause: error });
    }
  }
}

const Library = loadLibrary();

export type Database = ReturnType<typeof openDatabase>;

/** Whoever has the file has it alone, until this process ends in whatever way. Without a path it lives in memory. */
export function openDatabase(path = ':memory:') {
  const connection = new Library(path);
  try {
    for (const mode of ['locking_mode = EXCLUSIVE', 'journal_mode = WAL']) connection.prepare(`PRAGMA ${mode}`).all();
    connection.exec(`PRAGMA synchronous = FULL; BEGIN IMMEDIATE;
      CREATE TABLE IF NOT EXISTS records (kind TEXT, id TEXT, value, PRIMARY KEY (kind, id)); COMMIT`);
  } catch (error) {
    connection.close();
    throw error;
  }
  const put = connection.prepare(
    'INSERT INTO records VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET value = excluded.value',
  );
  const remove = connection.prepare('DELETE FROM records WHERE kind = ? AND id = ?');
  const find = connection.prepare('SELECT value FROM records WHERE kind = ? AND id = ?');

  return {
    /** On the disk when it returns, even if the power fails then. When it throws, nothing was written. */
    write(rows: Iterable<Row>) {
      connection.exec('BEGIN IMMEDIATE');
      try {
        for (const [kind, id, value] of rows) {
          if (value === null) remove.run(kind, id);
          else put.run(kind, id, value);
        }
        connection.exec('COMMIT');
      } catch (error) {
        try {
          connection.exec('ROLLBACK');
        } catch {
          // A full disk has undone it already.
        }
        throw error;
      }
    },
    /** All records, the oldest first. */
    records: () =>
      connection.prepare("SELECT kind, id, value FROM records WHERE typeof(value) = 'text' ORDER BY rowid").all() as {
        kind: string;
        id: string;
        value: string;
      }[],
    bytes(kind: string, id: string): Uint8Array<ArrayBuffer> | null {
      const row = find.get(kind, id) as { value: ArrayBuffer } | undefined;
      return row ? new Uint8Array(row.value) : null;
    },
    /** It only reads, as on a disk that refuses. */
    freeze: (isFrozen = true) => connection.exec(`PRAGMA query_only = ${Number(isFrozen)}`),
    /** Leaves one whole file, which is free at once: a statement would hold it until it is collected. */
    close() {
      try {
        for (const mode of ['journal_mode = DELETE', 'locking_mode = NORMAL'])
          connection.prepare(`PRAGMA ${mode}`).all();
        find.get('', '');
      } catch {
        // On a full disk the next start puts the parts together.
      }
      connection.close();
    },
  };
}
