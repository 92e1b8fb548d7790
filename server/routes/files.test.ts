/*
 * Checks uploading and downloading through the real routes: who may read a file, which content
 * type it comes back with, and which sizes and encodings are refused. The first test works on a
 * folder on disk, because it has to close the store and open it again.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openStore } from '../store';
import { visit } from '../testVisit';
import { LARGEST_FILE } from '../uploads';

/**
 * The given fields come last, so they override the defaults.
 */
const upload = (more: object) => ({
  fileName: 'slip.png',
  contentType: 'image/png',
  base64Content: btoa('bytes'),
  storageType: 1,
  accessLevel: 0,
  ...more,
});
const base64Of = (size: number) => Buffer.alloc(size).toString('base64');

test('private papers are for their owner, shared pictures for whoever has the id, also after a restart', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vyn-server-'));
  const store = openStore(folder);
  const { call } = await visit('u-bisi', store);
  const ids: string[] = [];
  for (const accessLevel of [0, 1]) {
    ids.push((await call<{ fileId: string }>('POST', '/files/upload', upload({ accessLevel }))).fileId);
  }
  store.close();
  // Opened from the same folder, so the reads below depend on what was written to disk.
  const again = openStore(folder);
  const [bisi, musa] = [await visit('u-bisi', again), await visit('u-musa', again)];
  // Left out, the headers are those of the signed-in user; an empty object sends the request
  // without a sign-in.
  const read = async ({ send }: typeof bisi, headers?: never) =>
    Promise.all(ids.map(async (id) => (await send('GET', `/files/download/${id}`, undefined, headers)).status));
  // Rows are the owner, another user and nobody signed in; columns are the private and the shared
  // file.
  expect([await read(bisi), await read(musa), await read(musa, {} as never)]).toEqual([
    [200, 200],
    [403, 200],
    [401, 200],
  ]);
  expect(await (await bisi.send('GET', `/files/download/${ids[0]}`)).text()).toBe('bytes');
  // The encoded slash reaches the route as '../server.json', which must count as an unknown id and
  // not as a path.
  expect((await bisi.send('GET', '/files/download/..%2Fserver.json')).status).toBe(404);
});

test('only pictures come back as what they were said to be', async () => {
  const { call, send } = await visit('u-bisi');
  const typeOf = async (contentType: string) => {
    const { fileId } = await call<{ fileId: string }>('POST', '/files/upload', upload({ contentType }));
    const { headers } = await send('GET', `/files/download/${fileId}`);
    expect(headers.get('Content-Security-Policy')).toBe('sandbox');
    return headers.get('Content-Type');
  };
  // An SVG keeps its type, while HTML comes back as plain bytes that a browser won't render as a
  // page.
  expect([await typeOf('image/svg+xml'), await typeOf('text/html')]).toEqual([
    'image/svg+xml',
    'application/octet-stream',
  ]);
});

// The limit itself is still allowed. It counts decoded bytes, not the base64 text, which is a
// third longer.
test.each([
  ['the largest file', base64Of(LARGEST_FILE), 200],
  ['one byte more', base64Of(LARGEST_FILE + 1), 413],
  ['more than a request may hold', base64Of(LARGEST_FILE * 1.5), 413],
  ['no base64', 'b-y-t-e-s!', 400],
])('%s', async (_, base64Content, status) => {
  const { send } = await visit('u-bisi');
  expect((await send('POST', '/files/upload', upload({ base64Content }))).status).toBe(status);
});
