/** Speaks to the app's hub client: JSON messages, each ended by a separator, over one socket for each connection. */
import type { RawData, WebSocket } from 'ws';
import { Refusal } from '../replies';
import { MESSAGE_TYPE, SEPARATOR, toFrame } from './frames';
import { createGatherer } from './gather';
import type { Hub } from './hub';
import type { Person } from './room';

const PING_MS = 15_000;
/** The app pings every 15 s, too. */
const SILENCE_MS = 40_000;
const PING = toFrame({ type: MESSAGE_TYPE.Ping });

/** After these the whole room may go out. It does so once at a time: the next such call waits until all has arrived. */
const LARGE = new Set<unknown>(['JoinRoom', 'RejoinRoom', 'ResyncFrom']);
/** Bytes that may wait on either way, beside a whole room: one of 10,000 strokes has 44 million on a slow line. */
const MOST_WAITING = 128 * 1024 * 1024;

interface Message {
  type?: number;
  target?: unknown;
  arguments?: unknown;
  invocationId?: string;
}

/** Serves one connection of `person`; the result hangs up. */
export function serveSocket(hub: Hub, socket: WebSocket, person: Person) {
  const { clock, lived } = hub.state;
  const { add: send, flush } = createGatherer((text) => socket.send(text), clock);
  const connection = hub.connect(person, send, close);
  let isGreeted = false;
  const waiting: Message[] = [];
  let waitingSize = 0;
  /** The last large call, and what was unread after it. */
  let large = { call: 0, unread: 0 };

  const stopPings = clock.every(PING_MS, () => {
    const isSilent = lived() - connection.heardAt > SILENCE_MS;
    if (isSilent || socket.bufferedAmount > large.unread + MOST_WAITING) return socket.terminate();
    if (isGreeted) send(PING);
  });

  function close(error?: string) {
    flush();
    socket.send(toFrame({ type: MESSAGE_TYPE.Close, error, allowReconnect: false }));
    socket.close();
  }

  const answer = ({ target, arguments: args, invocationId }: Message) => {
    let reply: { result?: unknown; error?: string };
    try {
      reply = { result: hub.call(connection, target, Array.isArray(args) ? args : []) };
    } catch (error) {
      if (!(error instanceof Refusal)) console.error('[hub]', error);
      const reason = error instanceof Refusal ? error.message : 'Something went wrong on the server.';
      reply = { error: `HubException: ${reason}` };
    }
    const isLarge = LARGE.has(target);
    if (!invocationId && !isLarge) return;
    if (invocationId) send(toFrame({ type: MESSAGE_TYPE.Answer, invocationId, ...reply }));
    flush();
    if (isLarge) large = { call: connection.calls, unread: socket.bufferedAmount };
    // The other side answers a ping once it has received everything before it.
    socket.ping(connection.calls);
  };

  const mustWait = ({ target }: Message) => LARGE.has(target) && connection.confirmed < large.call;

  function answerWaiting() {
    while (waiting[0] && !mustWait(waiting[0])) answer(waiting.shift()!);
    if (waiting.length === 0) waitingSize = 0;
  }

  const read = (text: string) => {
    const message = JSON.parse(text) as Message & { protocol?: unknown; version?: unknown };
    if (!isGreeted) {
      isGreeted = message.protocol === 'json' && message.version === 1;
      socket.send(toFrame(isGreeted ? {} : { error: 'Only the JSON protocol is spoken here.' }));
      if (!isGreeted) socket.close();
    } else if (message.type === MESSAGE_TYPE.Call) {
      waiting.push(message);
      waitingSize += text.length;
      answerWaiting();
      if (waitingSize > MOST_WAITING) socket.terminate();
    } else if (message.type === MESSAGE_TYPE.Close) socket.close();
  };

  socket.on('message', (data: RawData) => {
    connection.heardAt = lived();
    try {
      for (const text of data.toString().split(SEPARATOR)) if (text) read(text);
    } catch {
      close('The message could not be read.');
    }
  });
  socket.on('pong', (data) => {
    const call = Number(data.toString());
    if (!(call > connection.confirmed)) return;
    hub.confirm(connection, call);
    answerWaiting();
  });
  // What ends a socket is followed by its close.
  socket.on('error', () => {});
  socket.on('close', () => {
    stopPings();
    // A connection that went silent was lost when it was last heard of.
    const isSilent = lived() - connection.heardAt > SILENCE_MS;
    hub.disconnect(connection, isSilent ? connection.heardAt : lived());
  });
}
