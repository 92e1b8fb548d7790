/**
 * The native modules that a phone (in the browser: `host/modules`) supplies to the script. What answers a promise
 * rejects on failure; the rest answers at once.
 */

/** "file://…", or "content://…" for what another app or a picker hands over. */
export type Uri = string;

/** Named cells that script and native views share: numbers, and texts beside them. */
export interface VynSlots {
  get(name: string): number | undefined;
  set(name: string, value: number): void;
  /** From now on every change comes as "VynValueChanged", beginning with the present value. */
  subscribe(name: string): void;
  unsubscribe(name: string): void;
  getData(name: string): string | undefined;
  setData(name: string, text: string): void;
  /** The same for texts, as "VynDataChanged". */
  subscribeData(name: string): void;
  unsubscribeData(name: string): void;
}

export interface VynSystemModule {
  /** A constant; ending in ".preview" on a preview build. */
  packageName: string;
  secureGet(key: string): Promise<string | null>;
  /** Rejects when the value was not stored. */
  secureSet(key: string, value: string): Promise<boolean>;
  secureDelete(key: string): Promise<void>;
  shareFile(uri: Uri, mime: string, title: string | null): Promise<void>;
  /** The place chosen; null = cancelled. */
  saveFileDialog(uri: Uri, name: string): Promise<string | null>;
  /** An empty list = cancelled, here and for images. */
  pickDocuments(types: string[], multiple: boolean): Promise<PickedDocument[]>;
  pickImages(multiple: boolean): Promise<{ uri: Uri; width?: number; height?: number; name: string }[]>;
  openWithViewer(uri: Uri, mime: string): Promise<void>;
  setSystemBars(mode: SystemBarMode): Promise<void>;
  isPowerSaveMode(): Promise<boolean>;
  /** On: the system makes no pictures of the screen. */
  setSecureScreen(on: boolean): Promise<boolean>;
  /** A short touch that the hand feels. */
  performHaptic(kind: HapticKind): Promise<void>;
  clipboardSetString(text: string): Promise<boolean>;
  createShortcut(id: string, label: string, link: string, icon: Uri | null): Promise<'created' | 'exists'>;
  /** True = texts may name the family now. */
  registerFont(family: string, source: string): Promise<boolean>;
}
export type PickedDocument = { uri: Uri; name: string; size: number };
/** Immersive = the system's bars are hidden. */
export type SystemBarMode = 'immersive' | 'normal';
export type HapticKind = 'success' | 'warning' | 'tick' | 'heavy';

export interface VynFs {
  /** Both end in "/". */
  dirs(): Promise<{ document: Uri; cache: Uri }>;
  /** Also reads "content://". A failure carries the code "vynfs_read". */
  read(uri: Uri, base64: boolean): Promise<string>;
  /** Creates or replaces the whole file, with missing parent folders. */
  write(uri: Uri, content: string, base64: boolean): Promise<void>;
  copy(from: Uri, to: Uri): Promise<void>;
  /** With all contents; what is missing is no failure. */
  remove(uri: Uri): Promise<void>;
  info(uri: Uri): Promise<{ exists: boolean; isDirectory: boolean; size: number }>;
  mkdir(uri: Uri): Promise<void>;
  /** An address that other apps may open. */
  contentUri(uri: Uri): Promise<string>;
  /**
   * Quality 0 to 100. The longer side is brought down to `maxDim` when it is larger; 0 = no limit.
   * Null = this picture cannot be converted.
   */
  transcodeImage(source: Uri, dest: Uri, format: string, quality: number, maxDim: number): Promise<true | null>;
}

export interface VynNotification {
  /** The address of this device for pushed letters; null = it takes none. */
  getToken(): Promise<string | null>;
  requestPermission(): Promise<boolean>;
  hasPermission(): Promise<boolean>;
  /** What was done to notifications while the app was away; each is handed over once. */
  consumePendingActions(): Promise<NotificationAction[]>;
  /** JSON text of a `PendingRing`, once; then "". */
  consumePendingRing(): Promise<string>;
  /** Silences a class call that rings. */
  stopRing(reason: string): Promise<void>;
  getRingCapabilities(): Promise<RingCaps | null>;
  /** True when the system's settings page was opened. */
  openRingSetting(kind: RingSetting): Promise<boolean>;
  createChannel?(id: string, name: string, description: string | null, importance: number): Promise<void>;
  show?(id: string, title: string, body: string, dataJson: string): Promise<unknown>;
  showCall?(payload: unknown): Promise<unknown>;
  cancel?(id: string): Promise<void>;
  cancelAll?(): Promise<void>;
  activeRing?(): Promise<string>;
}
export type PushData = Partial<
  Record<'notificationId' | 'link' | 'type' | 'ringId' | 'roomCode' | 'vyn_call' | 'vyn_call_id', string>
>;
/** `vyn_call` "1" or `type` "ring" is a class call, anything else a letter. */
export type PushMessage = { title?: string; body?: string; data: PushData };
export type NotificationAction = { action: 'answer' | 'decline'; data: PushData };
export type PendingRing = { roomCode: string; link?: string; ringId?: string; vyn_call_id?: string };
/** What the phone lets a class call do; `dnd` = pass Do Not Disturb, `channel` = its notifications may alert. */
export type RingCaps = Record<'notifications' | 'overlay' | 'fullScreen' | 'dnd' | 'channel', boolean>;
export type RingSetting = 'overlay' | 'fullScreen' | 'dnd' | 'channel';

export interface VynSplashScreen {
  /** Settles within 2000 ms, whatever happens. */
  hide(options: { policy?: 'finish' }): Promise<void>;
  setNightOverride?(night: boolean): Promise<void>;
  clearNightOverride?(): Promise<void>;
  animationDone?(): Promise<boolean>;
  isVisible?(): Promise<boolean>;
}

export interface VynFonts {
  registerFont(family: string, source: string, style: string): Promise<boolean>;
}

/** Tells how much a video track moves. */
export interface VynVideoMotion {
  /** "vynVideoMotion" then brings the brightness of each cell of a grid, every so many ms. False = no such track. */
  start(trackId: string, cols: number, rows: number, everyMs: number): Promise<boolean>;
  stop(): Promise<void>;
}

/** Writes how loud the microphone is into the slots "live:micLevel" and "live:micBand0" to "live:micBand15". */
export interface VynMicAnalyzer {
  /** Opens the microphone itself; `start` listens to a call's. False when there is none. */
  startMonitor(): Promise<boolean>;
  stopMonitorAsync(): Promise<void>;
  start(): Promise<void>;
  stop(): void;
}

/** A push service of its own, on hosts that have one. */
export interface VynMessaging {
  configure?(options: object): void;
  isSupported?(): boolean;
  getPermission?(): Promise<string>;
  getToken?(): Promise<string | null>;
  getSubscription?(): Promise<object | null>;
  subscribe?(): Promise<object | null>;
  unsubscribe?(): Promise<boolean>;
  deleteToken?(): Promise<boolean>;
}

/** The phone's sound during a call. */
export interface VynCallAudio {
  configure(options: object): Promise<void>;
  start(): Promise<void>;
  stop(): Promise<void>;
  /** Gives the script WebRTC's objects, "RTCPeerConnection" and "navigator.mediaDevices" among them, where it has none. */
  installWebRtc?(): void;
  /** Only where voices from the room are not heard by themselves; so are the next two. */
  play?(track: object): void;
  silence?(track: object): void;
  /** The room is heard from the next press on. */
  resumeAtPress?(room: object): void;
}
