/** Serves Vyn on this machine: the built page and its server on one address. `--reset` brings the seed data back. */
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { serve } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { createServerApp } from './app';
import { openStore } from './store';

// This file runs as dist/server/main.js.
const root = fileURLToPath(new URL('../../', import.meta.url));

const store = openStore(resolve(root, process.env.VYN_DATA || '.vyn'), { reset: process.argv.includes('--reset') });
const app = createServerApp({ store, filesFolder: resolve(root, 'server/files'), acceptUnsignedIdTokens: true });
app.use(
  serveStatic({
    root: resolve(root, 'dist/web'),
    // A new build must show at the next visit.
    onFound: (_path, c) => c.header('Cache-Control', 'no-cache'),
  }),
);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => {
    store.flush();
    process.exit(0);
  });
}

listen(Number(process.env.PORT || 5208));

/** Takes the next port when this one is in use. Only this machine can reach it. */
function listen(port: number) {
  const server = serve({ fetch: app.fetch, port, hostname: '127.0.0.1' }, (address) => {
    console.log(`Vyn is at http://localhost:${address.port}`);
  });
  server.on('error', (error: NodeJS.ErrnoException) => {
    if (error.code !== 'EADDRINUSE') throw error;
    listen(port + 1);
  });
}
