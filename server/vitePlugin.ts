/*
 * Runs the API inside Vite's development server, for plain requests and for socket upgrades alike.
 * Both go through serve, which loads the server's modules by way of Vite and rebuilds the hub, the
 * app and the upgrade handler when the app's module has changed. The store is opened at the first
 * request that is meant for the server, and outlives those rebuilds.
 */
import type { IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { getRequestListener } from '@hono/node-server';
import type { Plugin } from 'vite';
import { SERVER_PATHS } from './paths.ts';
import { noteRunning, runningOn } from './runningServer.ts';
import type { Upgrade } from './sockets.ts';

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The app's server inside the development server, on the same address. Changes to its sources act at the next request. */
export function vynServer(): Plugin {
  return {
    name: 'vyn-server',
    apply: 'serve',
    async configureServer(vite) {
      // A relative VYN_DATA counts from the folder above this one; unset or empty, it means .vyn
      // there.
      const folder = resolve(here('..'), process.env.VYN_DATA || '.vyn');
      const other = await runningOn(folder);
      if (other) throw new Error(`Vyn is running already, at ${other}`);
      const { httpServer } = vite;
      // The port is known only once the server listens, so it can't be noted any earlier.
      httpServer?.once('listening', () => noteRunning(folder, (httpServer.address() as AddressInfo).port));

      const load = <T>(file: string) => vite.ssrLoadModule(here(file)) as Promise<T>;
      let store: ReturnType<typeof import('./store')['openStore']> | undefined;
      // There may be no store to close, if no request ever needed one.
      httpServer?.once('close', () => store?.close());
      let current: { module: unknown; listener: ReturnType<typeof getRequestListener>; upgrade: Upgrade } | undefined;

      const serve = async () => {
        store ??= (await load<typeof import('./store')>('./store.ts')).openStore(folder);
        const module = await load<typeof import('./app')>('./app.ts');
        // An unchanged source gives the same module object, so listener and hub are used again. A
        // new object means a new hub, and what the old one held in memory isn't handed on.
        if (current?.module !== module) {
          const hub = (await load<typeof import('./hub/hub')>('./hub/hub.ts')).createHub({ store });
          (await load<typeof import('./hub/partner')>('./hub/partner.ts')).invitePartner(hub);
          const { createUpgrade } = await load<typeof import('./sockets')>('./sockets.ts');
          const app = module.createServerApp({
            store,
            hub,
            filesFolder: here('./files'),
            acceptUnsignedIdTokens: true,
          });
          current = { module, listener: getRequestListener(app.fetch), upgrade: createUpgrade(hub) };
        }
        return current;
      };
      // Looks at the first part of the path: "/users/profile?x=1" splits into "", "users",
      // "profile" and "x=1", and "users" is looked up.
      const isMeant = ({ url }: IncomingMessage) => SERVER_PATHS.has(url?.split(/[/?]/)[1] ?? '');

      httpServer?.on('upgrade', (request, stream, head) => {
        // Other upgrades are left alone, as Vite's own socket for hot reloading uses the same
        // server.
        if (!isMeant(request)) return;
        // An upgrade has no next handler to pass an error to, so a failure is logged and the
        // socket closed; otherwise the client would be left waiting.
        serve()
          .then(({ upgrade }) => upgrade(request, stream, head))
          .catch((error) => {
            console.error('[server]', error);
            stream.destroy();
          });
      });
      vite.middlewares.use((request, response, next) => {
        if (!isMeant(request)) return next();
        serve()
          .then(({ listener }) => listener(request, response))
          .catch(next);
      });
    },
  };
}
