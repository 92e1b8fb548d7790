/** What stays connected to the server. */
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { Hub } from './hub/hub';
import { serveSocket } from './hub/socket';
import { isOwnRequest } from './localOnly';
import { readMediaToken } from './media/tokens';
import { createSessions } from './sessions';

const LARGEST_MESSAGE = 64 * 1024 * 1024;

export type Upgrade = (request: IncomingMessage, stream: Duplex, head: Buffer) => void;

/** Opens sockets to the rooms, and to their voice and video, for signed-in people only. */
export function createUpgrade(hub: Hub): Upgrade {
  const sessions = createSessions(hub.state.store);
  const sockets = new WebSocketServer({ noServer: true, maxPayload: LARGEST_MESSAGE });

  // What carries voice and video is large, and comes with the first who wants it.
  let media: Promise<ReturnType<typeof import('./media/media')['createMedia']>> | undefined;
  const loadMedia = async () => (await import('./media/media')).createMedia(hub.state);

  const open = async (request: IncomingMessage, stream: Duplex, head: Buffer, refuse: (status: string) => void) => {
    const { host, origin, authorization } = request.headers;
    if (!isOwnRequest(host, origin, request.socket.localPort)) return refuse('403 Forbidden');
    if (!URL.canParse(request.url ?? '', 'http://localhost')) return refuse('400 Bad Request');
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://localhost');
    if (pathname === '/rtc') {
      const claims = await readMediaToken(hub.state, searchParams.get('access_token'));
      if (!claims) return refuse('401 Unauthorized');
      media ??= loadMedia();
      const serve = await media;
      const isEager = searchParams.get('auto_subscribe') !== '0';
      return sockets.handleUpgrade(request, stream, head, (socket) => serve(socket, claims, isEager));
    }
    if (pathname !== '/hubs/collaboration') return refuse('404 Not Found');
    // A browser can't send a header with it.
    const token = authorization ?? `Bearer ${searchParams.get('access_token')}`;
    const account = await sessions.accountOf(token).catch(() => null);
    if (!account) return refuse('401 Unauthorized');
    hub.state.address = `http://${host}`;
    sockets.handleUpgrade(request, stream, head, (socket) => serveSocket(hub, socket, account));
  };

  return (request, stream, head) => {
    const refuse = (status: string) => stream.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`);
    // Whoever gives up in the middle must not end the server, nor may a fault of its own.
    stream.on('error', () => stream.destroy());
    open(request, stream, head, refuse).catch((error) => {
      console.error('[server]', error);
      refuse('500 Internal Server Error');
    });
  };
}
