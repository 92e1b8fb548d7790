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
export const createHubConnection = ({ url, logLevel, onRetry }: ConnectionOptions = {}): HubConnection =>
  new HubConnectionBuilder()
    .withUrl(url ?? `${API_BASE_URL}/hubs/collaboration`, {
      transport: HttpTransportType.WebSockets,
      accessTokenFactory: async () => (await getAccessToken()) ?? '',
    })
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
