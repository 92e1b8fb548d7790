/**
 * The phone's file store. What is written can be read at once, so that the engine may capture into a file for the script;
 * `keepFiles` makes it durable behind. Of the kept files only those in use are in memory.
 */
import { type DiskStore, openDisk } from './durable';

export const DOCUMENTS = 'file:///vyn/documents/';
export const CACHE = 'file:///vyn/cache/';
/** Read-only files shipped with the app. */
export const BUNDLE = 'file:///vyn/bundle/';
/** The address under which other apps would open a file of this one. */
const SHARED = 'content://vyn.files/';

/** Null = on the disk alone. */
const files = new Map<string, Uint8Array | null>();
let disk: DiskStore<Uint8Array> | undefined;
const folders = new Set<string>();
const listeners = new Set<(uri: string, bytes: Uint8Array | null) => void>();

/**
 * An address counts with and without "file://", also with one too many; "." and ".." are resolved. Nothing is decoded:
 * names are what the app wrote, "%" included. A "content://" address of another app's file stays as it is.
 */
export function normalizeUri(uri: string): string {
  if (uri.startsWith('content://') && !uri.startsWith(SHARED)) return uri;
  const path = uri.startsWith(SHARED) ? uri.slice(SHARED.length) : uri.replace(/^(file:\/\/)+/, '');
  const parts: string[] = [];
  for (const part of path.split('/')) {
    if (part === '..') parts.pop();
    else if (part !== '.' && part !== '') parts.push(part);
  }
  return `file:///${parts.join('/')}${path.endsWith('/') && parts.length ? '/' : ''}`;
}

/** The address that other apps may open, and `readFile` too. */
export function sharedUri(uri: string): string {
  return SHARED + normalizeUri(uri).slice('file:///'.length);
}

/** Whether the address names something inside the two folders that the app may write to; their roots don't count. */
export function isOwnFile(uri: string): boolean {
  const name = normalizeUri(uri);
  return [DOCUMENTS, CACHE].some((root) => name.startsWith(root) && name.length > root.length);
}

/** How many files stay in memory that nobody holds, the latest ones. */
const RECENT = 24;
const recent = new Set<string>();
/** By name: how many need it in memory. */
const holders = new Map<string, number>();

function remember(name: string, bytes: Uint8Array) {
  files.set(name, bytes);
  if (!disk || !isOwnFile(name)) return;
  recent.delete(name);
  recent.add(name);
  forgetOld();
}

function forgetOld() {
  const idle = [...recent].filter((name) => !holders.has(name));
  for (const name of idle.slice(0, -RECENT)) {
    recent.delete(name);
    if (files.has(name)) files.set(name, null);
  }
}

/** Keeps a file in memory once it is there, until the answer is called. */
export function holdFile(uri: string): () => void {
  const name = normalizeUri(uri);
  holders.set(name, (holders.get(name) ?? 0) + 1);
  return () => {
    const left = holders.get(name)! - 1;
    if (left > 0) return void holders.set(name, left);
    holders.delete(name);
    forgetOld();
  };
}

/** Null also for a file that is on the disk alone: what was written, loaded or shown lately is at hand. */
export function readFile(uri: string): Uint8Array | null {
  return files.get(normalizeUri(uri)) ?? null;
}

export async function loadFile(uri: string): Promise<Uint8Array | null> {
  const name = normalizeUri(uri);
  if (files.get(name) === null) {
    const bytes = (await disk!.read([name])).get(name);
    // It may have been written or removed meanwhile.
    if (bytes && files.get(name) === null) remember(name, bytes);
  }
  return files.get(name) ?? null;
}

export const isFile = (uri: string) => files.has(normalizeUri(uri));

export function writeFile(uri: string, bytes: Uint8Array) {
  const name = normalizeUri(uri);
  remember(name, bytes);
  for (const listener of listeners) listener(name, bytes);
}

/** What stands behind another app's "content://" address. */
export function receiveContent(uri: string, bytes: Uint8Array) {
  files.set(uri, bytes);
}

export function removeFile(uri: string) {
  const name = normalizeUri(uri);
  if (files.delete(name)) for (const listener of listeners) listener(name, null);
}

/** Every file below a folder, in no order. */
export function listFiles(folder: string): string[] {
  const start = asFolder(folder);
  return [...files.keys()].filter((name) => name.startsWith(start));
}

const asFolder = (uri: string) => normalizeUri(uri).replace(/\/?$/, '/');

/** A folder exists when it was made, or holds something. */
export function isFolder(uri: string): boolean {
  const start = asFolder(uri);
  if ([DOCUMENTS, CACHE, BUNDLE].includes(start)) return true;
  return [...folders, ...files.keys()].some((name) => name.startsWith(start));
}

export function makeFolder(uri: string) {
  folders.add(asFolder(uri));
}

/** Removes a folder with all that it holds. */
export function removeFolder(uri: string) {
  const start = asFolder(uri);
  for (const folder of folders) if (folder.startsWith(start)) folders.delete(folder);
  for (const name of listFiles(start)) removeFile(name);
}

/** Hears each change; null = removed. */
export function onFileChange(listener: (uri: string, bytes: Uint8Array | null) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** After the disk has lost everything: what is in memory is there again. */
export function keepFilesAgain() {
  for (const [name, bytes] of files) if (bytes && isOwnFile(name)) disk?.set(name, bytes);
}

/** Finds the kept files, reads those in `folder` in for good, and keeps every change from now on. */
export async function keepFiles(folder: string): Promise<DiskStore<Uint8Array>> {
  const kept = openDisk<Uint8Array>('files');
  const [names, needed] = await Promise.all([kept.names(), kept.read([], [asFolder(folder)])]);
  for (const name of names) files.set(name, needed.get(name) ?? null);
  disk = kept;
  onFileChange((name, bytes) => {
    if (!isOwnFile(name)) return;
    if (bytes) kept.set(name, bytes);
    else kept.makeRoom(() => kept.delete(name));
  });
  return kept;
}
