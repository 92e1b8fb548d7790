/** Joins people to the rooms without sockets, over a network that a test can cut, stall and slow down. */
import type { ClientConnection } from '#/lib/collab/hub';
import { type Clock, pause, systemClock } from '#/lib/time/clock';
import { MESSAGE_TYPE, SEPARATOR, toFrame } from './frames';
import type { Hub } from './hub';
import type { Connection, Person } from './room';

/** The way between one person and the server. */
export interface Network {
  delayMs: number;
  /** Messages stay on their way until this is false again. */
  isStalled: boolean;
  /** Whether a new connection can be made. */
  isUp: boolean;
  /** Ends every connection; whatever was on its way is lost. */
  cut(): void;
  /** Told when a cut is made. */
  readonly onCut: Set<() => void>;
}

export function createNetwork(): Network {
  const onCut = new Set<() => void>();
  const cut = () => {
    for (const end of [...onCut]) end();
  };
  return { delayMs: 5, isStalled: false, isUp: true, onCut, cut };
}

const STALL_STEP_MS = 20;
const RECONNECT_DELAYS = [0, 2000, 5000, 10_000, 30_000];

interface Options {
  hub: () => Hub;
  person: Person;
  network?: Network;
  clock?: Clock;
  onRetry?(pauseMs: number): void;
}

/** Behaves like the app's hub client. */
export function memoryConnection({ hub, person, network = createNetwork(), clock = systemClock, onRetry }: Options) {
  const listeners = new Map<string, (payload: never) => void>();
  const told = { reconnecting: () => {}, reconnected: () => {}, closed: (_error?: Error) => {} };
  const waiting = new Map<string, { resolve(result: unknown): void; reject(error: Error): void }>();
  let state = 'Disconnected';
  let calls = 0;
  let served: Connection | null = null;
  /** What was on its way on a former line never arrives. */
  let life = 0;

  /** Messages of one direction arrive in their order, each by itself. */
  const way = () => {
    const queue: (() => void)[] = [];
    let held = 0;
    const release = () => {
      if (network.isStalled) return void clock.after(STALL_STEP_MS, release);
      for (; held > 0; held--) clock.after(0, deliver);
    };
    const deliver = () => {
      if (!network.isStalled) return queue.shift()?.();
      held += 1;
      if (held === 1) clock.after(STALL_STEP_MS, release);
    };
    return (arrive: () => void) => {
      const mine = life;
      queue.push(() => {
        if (mine === life) arrive();
      });
      clock.after(network.delayMs, deliver);
    };
  };
  const toServer = way();
  const toClient = way();

  const receive = (frame: string) => {
    const message = JSON.parse(frame.replace(SEPARATOR, ''));
    if (message.type === MESSAGE_TYPE.Call) listeners.get(message.target)?.(message.arguments[0] as never);
    if (message.type === MESSAGE_TYPE.Close) lose(new Error('The server hung up'), false);
  };

  let opening: Promise<void> | undefined;
  const connect = () => {
    opening = open();
    return opening;
  };
  const open = async () => {
    const before = state;
    await pause(clock, network.delayMs);
    if (!network.isUp) throw new Error('No way to the server');
    if (state !== before) throw new Error('Stopped');
    const mine = life;
    // What the server still says to a lost connection reaches nobody.
    const send = (frame: string) => mine === life && toClient(() => receive(frame));
    served = hub().connect(person, send, () => send(toFrame({ type: MESSAGE_TYPE.Close })));
    network.onCut.add(cut);
  };

  const drop = () => {
    life += 1;
    network.onCut.delete(cut);
    if (served) hub().disconnect(served);
    served = null;
  };
  const failCalls = (error: Error) => {
    for (const { reject } of [...waiting.values()]) reject(error);
    waiting.clear();
  };
  const lose = (error: Error, comesBack: boolean) => {
    drop();
    failCalls(error);
    if (comesBack) return void reconnect();
    state = 'Disconnected';
    told.closed(error);
  };
  const cut = () => lose(new Error('The connection was lost'), state === 'Connected');

  const reconnect = async () => {
    state = 'Reconnecting';
    told.reconnecting();
    for (const delay of RECONNECT_DELAYS) {
      onRetry?.(delay);
      await pause(clock, delay);
      if (state !== 'Reconnecting') return;
      try {
        await connect();
        state = 'Connected';
        return told.reconnected();
      } catch {
        // The next one may find a way.
        if (state !== 'Reconnecting') return;
      }
    }
    state = 'Disconnected';
    told.closed();
  };

  const connection: ClientConnection = {
    get state() {
      return state;
    },
    async start() {
      state = 'Connecting';
      try {
        await connect();
        state = 'Connected';
      } catch (error) {
        state = 'Disconnected';
        throw error;
      }
    },
    async stop() {
      if (state === 'Disconnected') return;
      state = 'Disconnecting';
      // Like the library, which has no way out of an opening.
      await opening?.catch(() => {});
      state = 'Disconnected';
      drop();
      failCalls(new Error('Stopped'));
      told.closed();
    },
    async send(method, ...args) {
      if (state !== 'Connected') throw new Error('Not connected');
      const sent = JSON.stringify(args);
      toServer(() => {
        try {
          hub().call(served!, method, JSON.parse(sent));
        } catch {
          // Nobody waits for an answer.
        }
      });
    },
    invoke: <T>(method: string, ...args: unknown[]) =>
      new Promise<T>((resolve, reject) => {
        if (state !== 'Connected') throw new Error('Not connected');
        calls += 1;
        const id = String(calls);
        waiting.set(id, { resolve: resolve as (result: unknown) => void, reject });
        const sent = JSON.stringify(args);
        toServer(() => {
          const called = served!;
          const answer = (settle: () => void) => {
            const { calls } = called;
            toClient(() => {
              if (waiting.delete(id)) settle();
              toServer(() => hub().confirm(called, calls));
            });
          };
          try {
            const result = JSON.stringify(hub().call(served!, method, JSON.parse(sent)));
            answer(() => resolve(result === undefined ? (undefined as T) : JSON.parse(result)));
          } catch (error) {
            answer(() => reject(new Error(`HubException: ${(error as Error).message}`)));
          }
        });
      }),
    on: (event, listener) => void listeners.set(event, listener),
    onreconnecting(listener) {
      told.reconnecting = listener;
    },
    onreconnected(listener) {
      told.reconnected = listener;
    },
    onclose(listener) {
      told.closed = listener;
    },
  };
  return connection;
}
