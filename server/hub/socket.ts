/** Speaks to the app's hub client: JSON messages, each ended by a separator, over one socket for each connection. */
import type { RawData, WebSocket } from 'ws';
import { Refusal } from '../replies';
import type { Hub } from './hub';
import { type Person, SEPARATOR, toFrame } from './room';

const PING_MS = 15_000;
/** The app pings every 15 s, too. */
const SILENCE_MS = 40_000;
const PING = toFrame({ type: 6 });

interface Message {
  type?: number;
  target?: unknown;
  arguments?: unknown;
  invocationId?: string;
}

/** Serves one connection of `person`; the result hangs up. */
export function serveSocket(hub: Hub, socket: WebSocket, person: Person) {
  const { clock, lived } = hub.house;
  const line = hub.connect(person, (frame) => socket.send(frame), close);
  let isGreeted = false;

  const stopPings = clock.every(PING_MS, () => {
    if (lived() - line.heardAt > SILENCE_MS) return socket.terminate();
    if (isGreeted) socket.send(PING);
  });

  function close(error?: string) {
    socket.send(toFrame({ type: 7, error, allowReconnect: false }));
    socket.close();
  }

  const answer = ({ target, arguments: args, invocationId }: Message) => {
    let reply: { result?: unknown; error?: string };
    try {
      reply = { result: hub.call(line, target, Array.isArray(args) ? args : []) };
    } catch (error) {
      if (!(error instanceof Refusal)) console.error('[hub]', error);
      const reason = error instanceof Refusal ? error.message : 'Something went wrong on the server.';
      reply = { error: `HubException: ${reason}` };
    }
    if (!invocationId) return;
    socket.send(toFrame({ type: 3, invocationId, ...reply }));
    // The other side answers a ping once it has received everything before it.
    socket.ping(line.calls);
  };

  const read = (text: string) => {
    const message = JSON.parse(text) as Message & { protocol?: unknown; version?: unknown };
    if (!isGreeted) {
      isGreeted = message.protocol === 'json' && message.version === 1;
      socket.send(toFrame(isGreeted ? {} : { error: 'Only the JSON protocol is spoken here.' }));
      if (!isGreeted) socket.close();
    } else if (message.type === 1) answer(message);
    else if (message.type === 7) socket.close();
  };

  socket.on('message', (data: RawData) => {
    line.heardAt = lived();
    try {
      for (const text of data.toString().split(SEPARATOR)) if (text) read(text);
    } catch {
      close('The message could not be read.');
    }
  });
  socket.on('pong', (call) => hub.confirm(line, Number(call.toString())));
  // What ends a socket is followed by its close.
  socket.on('error', () => {});
  socket.on('close', () => {
    stopPings();
    // A connection that went silent was lost when it was last heard of.
    const isSilent = lived() - line.heardAt > SILENCE_MS;
    hub.disconnect(line, isSilent ? line.heardAt : lived());
  });
}
