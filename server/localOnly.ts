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

/** Not from a foreign page, nor from one whose name leads to this machine. */
export function isOwnRequest(hostName = '', origin: string | undefined, port: number | undefined): boolean {
  const host = OWN_HOST.exec(hostName);
  if (!host || (port && Number(host[1] ?? 80) !== port)) return false;
  return origin === undefined || isOwnOrigin(origin);
}

export const ownMachineOnly = createMiddleware<{ Bindings: Partial<HttpBindings> }>(async (c, next) => {
  const host = c.req.header('Host') ?? new URL(c.req.url).host;
  if (!isOwnRequest(host, c.req.header('Origin'), c.env?.incoming?.socket.localPort)) {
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
