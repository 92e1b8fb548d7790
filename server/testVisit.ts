/*
 * Lets tests talk to the server without a network: it opens a session in a store, in memory unless
 * one is passed, and hands requests straight to an app on that same store.
 */
import { tmpdir } from 'node:os';
import { createServerApp } from './app';
import { createSessions } from './sessions';
import { memoryStore } from './store';

/** A signed-in person's requests; a refusal becomes an error with its status and message. */
export async function visit(userId: string, store = memoryStore()) {
  const { sessionToken } = await createSessions(store).open(userId);
  const app = createServerApp({ store, filesFolder: tmpdir(), acceptUnsignedIdTokens: true });
  const send = (method: string, path: string, body?: object, headers = { Authorization: `Bearer ${sessionToken}` }) =>
    app.request(`http://localhost:5208${path}`, { method, headers, body: body && JSON.stringify(body) });
  // Unwraps the reply's data; tests that need the raw reply or other headers use send.
  const call = async <T>(method: string, path: string, body?: object): Promise<T> => {
    const reply = await send(method, path, body);
    const { message, data } = await reply.json();
    if (!reply.ok) throw new Error(`${reply.status} ${message}`);
    return data;
  };
  return { store, send, call };
}
