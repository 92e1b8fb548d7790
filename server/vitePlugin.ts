import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { getRequestListener } from '@hono/node-server';
import type { Plugin } from 'vite';
import { SERVER_PATHS } from './paths.ts';
import { noteRunning, runningOn } from './running.ts';

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The app's server inside the development server, on the same address. Changes to its sources act at the next request. */
export function vynServer(): Plugin {
  return {
    name: 'vyn-server',
    apply: 'serve',
    async configureServer(vite) {
      const folder = resolve(here('..'), process.env.VYN_DATA || '.vyn');
      const other = await runningOn(folder);
      if (other) throw new Error(`Vyn is running already, at ${other}`);
      const { httpServer } = vite;
      httpServer?.once('listening', () => noteRunning(folder, (httpServer.address() as AddressInfo).port));

      const load = <T>(file: string) => vite.ssrLoadModule(here(file)) as Promise<T>;
      let store: ReturnType<typeof import('./store')['openStore']> | undefined;
      let current: { module: unknown; listener: ReturnType<typeof getRequestListener> } | undefined;

      const listener = async () => {
        store ??= (await load<typeof import('./store')>('./store.ts')).openStore(folder);
        const module = await load<typeof import('./app')>('./app.ts');
        if (current?.module !== module) {
          const app = module.createServerApp({ store, filesFolder: here('./files'), acceptUnsignedIdTokens: true });
          current = { module, listener: getRequestListener(app.fetch) };
        }
        return current.listener;
      };

      vite.middlewares.use((request, response, next) => {
        if (!SERVER_PATHS.has(request.url?.split(/[/?]/)[1] ?? '')) return next();
        listener()
          .then((answer) => answer(request, response))
          .catch(next);
      });
    },
  };
}
