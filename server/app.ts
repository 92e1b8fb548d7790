import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { cors } from 'hono/cors';
import { etag } from 'hono/etag';
import { createHub, type Hub } from './hub/hub';
import { isOwnOrigin, ownMachineOnly } from './localOnly';
import { Refusal, reply } from './replies';
import { authRoutes } from './routes/auth';
import { enrollmentRoutes } from './routes/enrollment';
import { examinationRoutes } from './routes/examinations';
import { fileRoutes } from './routes/files';
import { hubRoutes } from './routes/hubs';
import { notificationRoutes } from './routes/notifications';
import { reviewRoutes } from './routes/reviews';
import { roomRoutes } from './routes/rooms';
import { userRoutes } from './routes/users';
import { createSessions } from './sessions';
import type { Store } from './store';

export interface ServerOptions {
  store: Store;
  /** The rooms. Whoever serves sockets shares it with them. */
  hub?: Hub;
  /** Holds the folders "brushpacks" and "static". */
  filesFolder: string;
  /** Anybody may sign in as anybody: only for a server that nobody else can reach. */
  acceptUnsignedIdTokens?: boolean;
}

const MEBIBYTE = 1024 * 1024;

/** In bytes. A file comes as text, which is a third longer. */
const bodyLimitOf = (path: string) => {
  if (path.startsWith('/collab/')) return 64 * MEBIBYTE;
  return (path === '/files/upload' ? 10 : 2) * MEBIBYTE;
};

/**
 * The app's server. A family of endpoints is one file in `routes/`, mounted here; a new first part of an address also
 * goes into `paths.ts`. Neither tokens nor addresses are logged.
 */
export function createServerApp({
  store,
  hub = createHub({ store }),
  filesFolder,
  acceptUnsignedIdTokens = false,
}: ServerOptions) {
  const app = new Hono();
  const sessions = createSessions(store);

  app.use(ownMachineOnly);
  app.use(
    cors({
      origin: (origin) => (isOwnOrigin(origin) ? origin : null),
      credentials: true,
      allowMethods: ['GET', 'POST', 'PUT', 'DELETE'],
    }),
  );
  const tooLarge = () => {
    throw new Refusal(413, 'The file is too large.');
  };
  app.use((c, next) => bodyLimit({ maxSize: bodyLimitOf(c.req.path), onError: tooLarge })(c, next));

  app.route('/auth', authRoutes(store, sessions, hub, acceptUnsignedIdTokens));
  app.route('/notifications', notificationRoutes(store, sessions));
  app.route('/examinations', examinationRoutes(store, sessions, hub));
  app.route('/users', userRoutes(store, sessions));
  app.route('/', enrollmentRoutes(store, sessions));
  app.route('/files', fileRoutes(store, sessions));
  app.route('/reviews', reviewRoutes(store, sessions));
  app.get('/config', (c) => reply(c, { config: store.data.config }));
  app.route('/hubs', hubRoutes(sessions));
  app.route('/', roomRoutes(store, hub, sessions));

  app.use('/brushpacks/*', etag(), async (c, next) => {
    await next();
    c.header('Cache-Control', 'no-cache');
  });
  app.use('/brushpacks/*', serveStatic({ root: filesFolder }));
  app.use('/static/*', serveStatic({ root: filesFolder }));

  // Without a message the app says in its own words that this server can't do it.
  app.notFound((c) => c.json({ success: false }, 404));
  app.onError((error, c) => {
    if (error instanceof Refusal) return c.json({ success: false, message: error.message }, error.status);
    console.error('[server]', error);
    return c.json({ success: false, message: 'Something went wrong on the server.' }, 500);
  });
  return app;
}
