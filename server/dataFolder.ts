/** The server's database in its folder, in whatever state that is. */
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Database, openDatabase, type Row } from './database';

const DATABASE = 'server.db';
/** What was written last may lie beside it. */
const DATABASE_FILES = [DATABASE, `${DATABASE}-wal`];
/** Before there was a database: all records in one file, and a folder of uploads. */
const FORMER_FILES = ['server.json', 'files'];

const BUSY = 5;
const DAMAGED = [11, 26];

/** Another server works on this folder. */
export class FolderTaken extends Error {}

export function openFolder(folder: string): Database {
  try {
    mkdirSync(folder, { recursive: true });
    const database = open(folder, folder);
    for (const name of FORMER_FILES) rmSync(join(folder, name), { recursive: true, force: true });
    return database;
  } catch (error) {
    const { rawCode, errcode } = error as { rawCode?: number; errcode?: number };
    const reason = (rawCode ?? errcode ?? 0) & 0xff;
    if (reason === BUSY) throw new FolderTaken();
    if (DAMAGED.includes(reason)) {
      setAside(folder, DATABASE_FILES);
      return openFolder(folder);
    }
    console.error(`Nothing can be saved in ${folder}, only read. ${error}`);
    return openCopy(folder);
  }
}

function open(folder: string, formerFolder: string): Database {
  const database = openDatabase(join(folder, DATABASE));
  try {
    // Damage shows in reading.
    if (database.records().length === 0) database.write(formerRows(formerFolder));
    return database;
  } catch (error) {
    database.close();
    throw error;
  }
}

/** SQLite can't read without writing beside the file. */
function openCopy(folder: string): Database {
  const copy = mkdtempSync(join(tmpdir(), 'vyn-'));
  process.once('exit', () => rmSync(copy, { recursive: true, force: true }));
  for (const name of DATABASE_FILES) {
    if (existsSync(join(folder, name))) cpSync(join(folder, name), join(copy, name));
  }
  const database = open(copy, folder);
  database.freeze();
  return database;
}

function* formerRows(folder: string): Generator<Row> {
  const [file, uploads] = FORMER_FILES.map((name) => join(folder, name)) as [string, string];
  if (!existsSync(file)) return;
  let all: Record<string, Record<string, unknown>>;
  try {
    const { secret, ...rest } = JSON.parse(readFileSync(file, 'utf8'));
    all = { ...rest, secrets: { tokens: secret } };
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    return setAside(folder, FORMER_FILES);
  }
  for (const [kind, records] of Object.entries(all)) {
    for (const [id, record] of Object.entries(records)) yield [kind, id, JSON.stringify(record)];
  }
  for (const id of Object.keys(all.files ?? {})) {
    if (existsSync(join(uploads, id))) yield ['bytes', id, readFileSync(join(uploads, id))];
  }
}

/** Each under a name of its own: what can't be read today may be rescued later. */
function setAside(folder: string, names: string[]) {
  const mark = `damaged-${new Date().toISOString().replace(/\W/g, '')}`;
  for (const name of names)
    if (existsSync(join(folder, name))) renameSync(join(folder, name), join(folder, `${mark}-${name}`));
  console.error(
    `The server's data could not be read. It was kept as ${join(folder, `${mark}-${names[0]}`)}; starting afresh.`,
  );
}
