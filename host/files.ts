/**
 * The phone's file store. Reads and writes are synchronous in memory, so that the engine can capture into a file that
 * the script reads at once; `keepFiles` makes them durable behind.
 */
import { type Durable, openDurable } from './durable';

export const DOCUMENTS = 'file:///vyn/documents/';
export const CACHE = 'file:///vyn/cache/';
/** Read-only files shipped with the app. */
export const BUNDLE = 'file:///vyn/bundle/';
/** The address under which other apps would open a file of this one. */
const SHARED = 'content://vyn.files/';

const files = new Map<string, Uint8Array>();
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

export function readFile(uri: string): Uint8Array | null {
  return files.get(normalizeUri(uri)) ?? null;
}

export function writeFile(uri: string, bytes: Uint8Array) {
  const name = normalizeUri(uri);
  files.set(name, bytes);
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

/** Reads the kept files in, and keeps every change from now on. */
export async function keepFiles(): Promise<Durable<Uint8Array>> {
  const kept = await openDurable<Uint8Array>('files');
  for (const [name, bytes] of kept.entries()) files.set(name, bytes);
  onFileChange((name, bytes) => {
    if (!isOwnFile(name)) return;
    if (bytes) kept.set(name, bytes);
    else kept.free(name);
  });
  return kept;
}
