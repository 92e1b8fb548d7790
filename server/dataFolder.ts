/** The server's database in its folder, in whatever state that is. */
import { closeSync, cpSync, existsSync, mkdirSync, mkdtempSync, openSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Database, openDatabase } from './database';
import { findFormerData } from './formerData';

const DATABASE = 'server.db';
/** What was written last may lie beside it. */
const DATABASE_FILES = [DATABASE, `${DATABASE}-wal`];

const BUSY = 5;
const DAMAGED = [11, 26];

/** Another server works on this folder. */
export class FolderTaken extends Error {}

export function openFolder(folder: string): Database {
  try {
    mkdirSync(folder, { recursive: true });
    const former = findFormerData(folder);
    const database = open(folder, former);
    former?.remove();
    return database;
  } catch (error) {
    const { rawCode, errcode } = error as { rawCode?: number; errcode?: number };
    const reason = (rawCode ?? errcode ?? 0) & 0xff;
    if (reason === BUSY) throw new FolderTaken();
    if (DAMAGED.includes(reason)) {
      setAside(folder);
      return openFolder(folder);
    }
    console.error(`Nothing can be saved in ${folder}, only read. ${error}`);
    return openCopy(folder);
  }
}

function open(folder: string, former: ReturnType<typeof findFormerData>): Database {
  const file = join(folder, DATABASE);
  // Nobody else on this machine is to read it.
  closeSync(openSync(file, 'a', 0o600));
  const database = openDatabase(file);
  try {
    // Damage shows in reading.
    const isNew = database.records().length === 0;
    if (isNew && former) database.write(former.rows());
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
  const database = open(copy, findFormerData(folder));
  database.freeze();
  return database;
}

/** Under a name of its own: what can't be read today may be rescued later. */
function setAside(folder: string) {
  const mark = `damaged-${new Date().toISOString().replace(/\W/g, '')}`;
  for (const name of DATABASE_FILES) {
    if (existsSync(join(folder, name))) renameSync(join(folder, name), join(folder, `${mark}-${name}`));
  }
  console.error(`The server's data could not be read, and was kept as ${mark}-${DATABASE}; starting afresh.`);
}
