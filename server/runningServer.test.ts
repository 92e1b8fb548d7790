/*
 * Checks how a server's note, its process and its port together tell whether a data folder is in
 * use, with small local servers that answer `{}`.
 */
import { mkdtempSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { listen } from './localOnly';
import { isVyn, noteRunning, runningOn } from './runningServer';

const servers: Server[] = [];
const open = () => {
  const server = createServer((_, response) => response.end('{}'));
  servers.push(server);
  return server;
};
/**
 * `splice` empties the list, so the run after each test doesn't close a server twice.
 */
const closeAll = () => Promise.all(servers.splice(0).map((server) => new Promise((done) => server.close(done))));
afterEach(closeAll);

test('a data folder tells which server works on it, as long as that runs', async () => {
  const folder = join(mkdtempSync(join(tmpdir(), 'vyn-running-')), 'data');
  expect(await runningOn(folder)).toBeNull();
  const port = await listen(open, 0);
  noteRunning(folder, port);
  // The note carries this very process, which doesn't count as another server.
  expect(await runningOn(folder)).toBeNull();
  // The parent process is alive and isn't this one, so the note now looks like another server's.
  // Once the port closes, the living process alone is no longer enough.
  writeFileSync(join(folder, 'running.json'), JSON.stringify({ pid: process.ppid, port }));
  expect(await runningOn(folder)).toBe(`http://localhost:${port}`);
  await closeAll();
  expect(await runningOn(folder)).toBeNull();
});

test('a taken port is refused, and not every program on it is Vyn', async () => {
  const port = await listen(open, 0);
  await expect(listen(open, port)).rejects.toMatchObject({ code: 'EADDRINUSE' });
  // `{}` has no `success`, so an answer alone doesn't make it Vyn.
  expect(await isVyn(`http://localhost:${port}`)).toBe(false);
});
