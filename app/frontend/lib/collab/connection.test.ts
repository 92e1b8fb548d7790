/*
 * Starts a hub connection against a local HTTP server that answers the negotiate request and then
 * leaves the WebSocket upgrade hanging, and checks that stopping rejects the start and ends the
 * socket.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { LogLevel } from '@microsoft/signalr';
import { expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { createHubConnection } from './connection';

vi.mock('#/lib/api', () => ({ getAccessToken: async () => null }));

test('a connection whose opening gets no answer is stopped at once, and its socket with it', async () => {
  vi.stubGlobal('WebSocket', WebSocket);
  const availableTransports = [{ transport: 'WebSockets', transferFormats: ['Text'] }];
  const server = createServer((_, response) => {
    response.end(JSON.stringify({ negotiateVersion: 1, connectionId: 'a', connectionToken: 'a', availableTransports }));
  }).listen(0, 'localhost');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const connection = createHubConnection({ url: `http://localhost:${port}/rooms`, logLevel: LogLevel.None });
  const start = connection.start();
  // The upgrade request is here but unanswered, so the client's socket is still connecting: the
  // state in which `stop` closes it.
  const [, socket] = await once(server, 'upgrade');
  // Unless something reads the socket, Node does not emit `end`.
  const ended = once(socket.resume(), 'end');
  await Promise.all([expect(start).rejects.toThrow(), connection.stop(), ended]);
  server.close();
});
