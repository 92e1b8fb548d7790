/** Remote configuration: features that the server switches, and the class video policy. */
import { createVynStore } from '#/native-package';
import { apiJson } from './api';
import { setFetched } from './startup/fetchedValues';

export interface ClassVideoPolicy {
  enabled: boolean;
  codec: string;
  backupCodec: string;
  width: number;
  height: number;
  fps: number;
  maxKbps: number;
  audioKbps: number;
  audioPtimeMs: number;
  dtx: boolean;
  red: boolean;
  maxParticipantCameras: number;
  motionAdaptive: boolean;
  calmFps: number;
  calmKbps: number;
  /** Share of changed grid cells, in per cent, from which the picture is live, and below which it is calm. */
  motionHiPct: number;
  motionLoPct: number;
  /** A cell has changed when its value moved by more than this. */
  motionGate: number;
  calmHoldMs: number;
}

export interface ExtensionFlag {
  available: boolean;
  /** Why it is off. */
  note: string | null;
}

export interface RemoteConfig {
  extensions: Record<string, ExtensionFlag>;
  guestMode: boolean;
  maintenance: { enabled: boolean; message?: string };
  announcement: { text?: string; until?: string | null; url?: string | null };
  minClientVersion: string;
  classVideo: ClassVideoPolicy;
}

export const DEFAULT_CLASS_VIDEO: ClassVideoPolicy = {
  enabled: true,
  codec: 'av1',
  backupCodec: 'vp8',
  width: 240,
  height: 320,
  fps: 8,
  maxKbps: 80,
  audioKbps: 16,
  audioPtimeMs: 60,
  dtx: true,
  red: false,
  maxParticipantCameras: 3,
  motionAdaptive: true,
  calmFps: 2,
  calmKbps: 24,
  motionHiPct: 6,
  motionLoPct: 2,
  motionGate: 12,
  calmHoldMs: 2500,
};

export const DEFAULT_REMOTE_CONFIG: RemoteConfig = {
  extensions: {},
  guestMode: true,
  maintenance: { enabled: false, message: '' },
  announcement: { text: '', until: null, url: null },
  minClientVersion: '',
  classVideo: DEFAULT_CLASS_VIDEO,
};

export const remoteConfigStore = createVynStore(
  'remoteConfig',
  { config: DEFAULT_REMOTE_CONFIG, fetchedAt: 0, shownAnnouncement: '' },
  { persist: true },
);

/** `defaults` with the given fields laid over it; null counts as missing. */
function overlay<T extends object>(defaults: T, given: object | null | undefined): T {
  return { ...defaults, ...Object.fromEntries(Object.entries(given ?? {}).filter(([, value]) => value !== null)) };
}

/** Always starts from the built-in defaults, so that a field which the server no longer sends returns to its own. */
function mergeRemoteConfig(given: { [Key in keyof RemoteConfig]?: unknown }): RemoteConfig {
  const classVideo = overlay(DEFAULT_CLASS_VIDEO, given.classVideo as object | null | undefined);
  return { ...overlay(DEFAULT_REMOTE_CONFIG, given), classVideo };
}

let running: Promise<void> | null = null;

/** Fetches and applies the configuration; after a failure the last known one holds. */
export function refreshRemoteConfig(): Promise<void> {
  running ??= apiJson<{ config?: Partial<RemoteConfig> }>('/config', { unauthenticated: true })
    .then((data) => {
      if (!data?.config) return;
      setFetched(remoteConfigStore, { config: mergeRemoteConfig(data.config), fetchedAt: Date.now() });
    })
    .catch(() => {
      // Offline, or a server in trouble: nothing changes.
    })
    .finally(() => {
      running = null;
    });
  return running;
}

/** The announcement, the first time that it may be shown. */
export function takeAnnouncement(): { text: string; url: string | null } | null {
  const { text, until, url } = remoteConfigStore.get('config').announcement;
  if (!text || text === remoteConfigStore.get('shownAnnouncement')) return null;
  if (until && Date.parse(until) < Date.now()) return null;
  remoteConfigStore.set('shownAnnouncement', text);
  return { text, url: url ?? null };
}

export const useRemoteConfig = (): RemoteConfig => remoteConfigStore.use('config');

export const useClassVideoPolicy = (): ClassVideoPolicy => useRemoteConfig().classVideo ?? DEFAULT_CLASS_VIDEO;

export const useExtensionFlag = (id: string, available: boolean): ExtensionFlag =>
  useRemoteConfig().extensions[id] ?? { available, note: null };

export const extensionAvailable = (id: string, fallback: boolean): boolean =>
  remoteConfigStore.get('config').extensions[id]?.available ?? fallback;
