/**
 * The phone's file store. Reads and writes are synchronous in memory, so that the engine can capture into a file that
 * the script reads at once; what makes them durable stands behind (`host/modules/fs.ts`).
 */
export const DOCUMENTS = 'file:///vyn/documents/';
export const CACHE = 'file:///vyn/cache/';
/** Read-only files shipped with the app. */
export const BUNDLE = 'file:///vyn/bundle/';

const files = new Map<string, Uint8Array>();
const listeners = new Set<(uri: string, bytes: Uint8Array | null) => void>();

/** An address counts with and without "file://"; "." and ".." are resolved. */
export function normalizeUri(uri: string): string {
  const path = decodeURI(uri.replace(/^file:\/\//, ''));
  const parts: string[] = [];
  for (const part of path.split('/')) {
    if (part === '..') parts.pop();
    else if (part !== '.' && part !== '') parts.push(part);
  }
  return `file:///${parts.join('/')}${path.endsWith('/') && parts.length ? '/' : ''}`;
}

export function readFile(uri: string): Uint8Array | null {
  return files.get(normalizeUri(uri)) ?? null;
}

export function writeFile(uri: string, bytes: Uint8Array) {
  const name = normalizeUri(uri);
  files.set(name, bytes);
  for (const listener of listeners) listener(name, bytes);
}

export function removeFile(uri: string) {
  const name = normalizeUri(uri);
  if (files.delete(name)) for (const listener of listeners) listener(name, null);
}

/** Every file below a folder, in no order. */
export function listFiles(folder: string): string[] {
  const start = normalizeUri(folder).replace(/\/?$/, '/');
  return [...files.keys()].filter((name) => name.startsWith(start));
}

/** Hears each change; null = removed. */
export function onFileChange(listener: (uri: string, bytes: Uint8Array | null) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
