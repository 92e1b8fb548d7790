import { HttpTransportType, type HubConnection, HubConnectionBuilder, LogLevel } from '@microsoft/signalr';
import { API_BASE_URL, getAccessToken } from '#/lib/api';

export interface ConnectionOptions {
  url?: string;
  logLevel?: LogLevel;
  /** Hears of each try to come back, which begins after this pause. */
  onRetry?(pauseMs: number): void;
}

const RECONNECT_DELAYS = [0, 2000, 5000, 10_000, 30_000];

/** A connection to the collaboration server that is yet to be started. */
export function createHubConnection({ url, logLevel, onRetry }: ConnectionOptions = {}): HubConnection {
  let socket: WebSocket | undefined;
  class OwnSocket extends WebSocket {
    constructor(...where: ConstructorParameters<typeof WebSocket>) {
      super(...where);
      socket = this;
    }
  }
  const options = {
    transport: HttpTransportType.WebSockets as const,
    accessTokenFactory: async () => (await getAccessToken()) ?? '',
    WebSocket: OwnSocket,
  };
  const connection = new HubConnectionBuilder()
    .withUrl(url ?? `${API_BASE_URL}/hubs/collaboration`, options)
    .withAutomaticReconnect({
      nextRetryDelayInMilliseconds({ previousRetryCount }) {
        const pauseMs = RECONNECT_DELAYS[previousRetryCount];
        if (pauseMs === undefined) return null;
        onRetry?.(pauseMs);
        return pauseMs;
      },
    })
    .configureLogging(logLevel ?? LogLevel.Warning)
    .build();
  const stop = connection.stop.bind(connection);
  connection.stop = () => {
    // The library only waits for the answer to an opening, and a browser opens no other socket to the server meanwhile.
    if (socket?.readyState === WebSocket.CONNECTING) socket.close();
    return stop();
  };
  return connection;
}
