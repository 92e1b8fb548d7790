/** Serves Vyn on this machine: the built page and its server on one address. `--reset` brings the seed data back. */
import type { Server } from 'node:http';
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { createAdaptorServer } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { createServerApp } from './app';
import { createHub } from './hub/hub';
import { invitePartner } from './hub/partner';
import { listen } from './ownMachine';
import { addressOf, isVyn, noteRunning, runningOn } from './running';
import { createUpgrade } from './sockets';
import { openStore } from './store';

// This file runs as dist/server/main.js.
const root = fileURLToPath(new URL('../../', import.meta.url));
const folder = resolve(root, process.env.VYN_DATA || '.vyn');
const wantedPort = Number(process.env.PORT || 5208);

const other = await runningOn(folder);
if (other) giveUp(`Vyn is running already, at ${other}`);

const store = openStore(folder, { reset: process.argv.includes('--reset') });
const hub = createHub({ store });
invitePartner(hub);
const app = createServerApp({ store, hub, filesFolder: resolve(root, 'server/files'), acceptUnsignedIdTokens: true });
// A browser keeps drawings by address: the page has one.
app.use(async (c, next) => {
  const url = new URL(c.req.url);
  if (url.hostname === 'localhost') return next();
  url.hostname = 'localhost';
  return c.redirect(url.href);
});
app.use(
  serveStatic({
    root: resolve(root, 'dist/web'),
    // A new build must show at the next visit. What changes in it has another name.
    onFound: (path, c) =>
      c.header('Cache-Control', /[\\/]assets[\\/]/.test(path) ? 'max-age=31536000, immutable' : 'no-cache'),
  }),
);

const upgrade = createUpgrade(hub);
const createServer = () => (createAdaptorServer({ fetch: app.fetch }) as Server).on('upgrade', upgrade);
const port = await listen(createServer, wantedPort).catch(async (error) => {
  if (error.code !== 'EADDRINUSE') throw error;
  const address = addressOf(wantedPort);
  if (await isVyn(address)) giveUp(`Vyn is running already, at ${address}`);
  giveUp(
    `Port ${wantedPort} is taken by another program. Name a free one in PORT and keep to it, since a browser keeps drawings by address.`,
  );
});
noteRunning(folder, port);
console.log(`Vyn is at ${addressOf(port)}`);

// What goes wrong in a timer or a listener is one person's trouble; the others' rooms and tests go on.
process.on('uncaughtException', (error) => console.error('[server]', error));
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => {
    store.flush();
    process.exit(0);
  });
}

function giveUp(why: string): never {
  console.error(why);
  process.exit(1);
}
