/** A server that takes anybody at their word serves this machine alone: its own addresses, and pages that come from them. */
import { once } from 'node:events';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { HttpBindings } from '@hono/node-server';
import { createMiddleware } from 'hono/factory';
import { Refusal } from './replies';

/** A browser takes either for "localhost". */
const ADDRESSES = ['127.0.0.1', '::1'];
const OWN_HOST = /^(?:localhost|127\.0\.0\.1|\[::1\])(?::(\d+))?$/i;
const OWN_ORIGIN = /^https?:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

export const isOwnOrigin = (origin: string) => OWN_ORIGIN.test(origin);

/** Keeps out foreign pages, also those whose name leads to this machine. */
export const ownMachineOnly = createMiddleware<{ Bindings: Partial<HttpBindings> }>(async (c, next) => {
  const port = c.env?.incoming?.socket.localPort;
  const host = OWN_HOST.exec(c.req.header('Host') ?? new URL(c.req.url).host);
  const origin = c.req.header('Origin');
  if (!host || (port && Number(host[1] ?? 80) !== port) || (origin !== undefined && !isOwnOrigin(origin))) {
    throw new Refusal(403, 'This server answers only to Vyn on its own machine.');
  }
  await next();
});

/** Answers the port, which is a free one for 0. Rejects when it is taken. */
export async function listen(createServer: () => Server, port: number): Promise<number> {
  let taken = port;
  for (const address of ADDRESSES) {
    const server = createServer().listen(taken, address);
    try {
      await once(server, 'listening');
    } catch (error) {
      // Not every machine has both.
      if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE' || address === ADDRESSES[0]) throw error;
      continue;
    }
    taken = (server.address() as AddressInfo).port;
  }
  return taken;
}
