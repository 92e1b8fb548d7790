/** Serves Vyn on this machine: the built page and its server on one address. `--reset` brings the seed data back. */
import type { Server } from 'node:http';
import { resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { createAdaptorServer } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { createServerApp } from './app';
import { FolderTaken } from './dataFolder';
import { createHub } from './hub/hub';
import { invitePartner } from './hub/partner';
import { listen } from './localOnly';
import { addressOf, isVyn, noteRunning, runningOn } from './runningServer';
import { createUpgrade, type Upgrade } from './sockets';
import { openStore, type Store } from './store';
import { UPLOAD_LIMIT_MS } from './uploads';

// This file runs as dist/server/main.js.
const root = fileURLToPath(new URL('../../', import.meta.url));
const folder = resolve(root, process.env.VYN_DATA || '.vyn');
const wantedPort = Number(process.env.PORT || 5208);

const store = await openAlone();

interface Served {
  app: ReturnType<typeof createServerApp>;
  upgrade: Upgrade;
}
let begin!: (served: Served) => void;
/** Whoever asks while the server starts waits for it. */
const served = new Promise<Served>((resolve) => {
  begin = resolve;
});
const createServer = () =>
  (
    createAdaptorServer({
      fetch: async (...call) => (await served).app.fetch(...call),
      serverOptions: { requestTimeout: UPLOAD_LIMIT_MS },
    }) as Server
  ).on('upgrade', async (...call) => (await served).upgrade(...call));
const port = await listen(createServer, wantedPort).catch(async (error) => {
  if (error.code !== 'EADDRINUSE') throw error;
  const address = addressOf(wantedPort);
  if (await isVyn(address)) giveUp(`Vyn is running already, at ${address}`);
  giveUp(
    `Port ${wantedPort} is taken by another program. Name a free one in PORT and keep to it, since a browser keeps drawings by address.`,
  );
});
noteRunning(folder, port);

// Only now: whoever gives up leaves everything as it was.
if (process.argv.includes('--reset')) store.reset();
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

begin({ app, upgrade: createUpgrade(hub) });
console.log(`Vyn is at ${addressOf(port)}`);

// What goes wrong in a timer or a listener is one person's trouble; the others' rooms and tests go on.
process.on('uncaughtException', (error) => console.error('[server]', error));
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => {
    store.close();
    process.exit(0);
  });
}

/** The data, for this server and no other. */
async function openAlone(): Promise<Store> {
  const other = await runningOn(folder);
  if (other) giveUp(`Vyn is running already, at ${other}`);
  try {
    return openStore(folder);
  } catch (error) {
    if (!(error instanceof FolderTaken)) throw error;
    // It is just starting, too.
    for (let tries = 0; tries < 20; tries++) {
      await wait(250);
      const address = await runningOn(folder);
      if (address) giveUp(`Vyn is running already, at ${address}`);
    }
    giveUp(`Another program works with the data in ${folder}.`);
  }
}

function giveUp(why: string): never {
  console.error(why);
  process.exit(1);
}
