/** The native modules that a phone (or, in the browser, `host/modules`) supplies to the script. Methods not marked sync reject on failure. */

export type Uri = string;
export interface VynSlots {
  // all sync
  get(name: string): number | undefined;
  set(name: string, value: number): void;
  subscribe(name: string): void;
  unsubscribe(name: string): void;
  getData(name: string): string | undefined;
  setData(name: string, text: string): void;
  subscribeData(name: string): void;
  unsubscribeData(name: string): void;
}
export interface VynSystemModule {
  packageName: string; // constant; ending ".preview" = preview build
  secureGet(key: string): Promise<string | null>;
  secureSet(key: string, value: string): Promise<true>; // rejects when not stored, never false
  secureDelete(key: string): Promise<void>;
  shareFile(uri: Uri, mime: string, title: string | null): Promise<void>;
  saveFileDialog(uri: Uri, name: string): Promise<string | null>; // the place; null = cancelled
  pickDocuments(types: string[], multiple: boolean): Promise<{ uri: Uri; name: string; size: number }[]>; // [] = cancelled
  pickImages(multiple: boolean): Promise<{ uri: Uri; width: number; height: number; name: string }[]>; // [] = cancelled
  openWithViewer(uri: Uri, mime: string): Promise<void>;
  setSystemBars(mode: 'immersive' | 'normal'): Promise<void>;
  isPowerSaveMode(): Promise<boolean>;
  setSecureScreen(on: boolean): Promise<boolean>;
  performHaptic(kind: 'success' | 'warning' | 'tick' | 'heavy'): Promise<void>;
  clipboardSetString(text: string): Promise<boolean>;
  createShortcut(id: string, label: string, link: string, icon: Uri | null): Promise<'created' | 'exists'>;
  registerFont(family: string, source: string): Promise<boolean>;
}
export interface VynFs {
  dirs(): Promise<{ document: Uri; cache: Uri }>; // "file://…/", closing "/"
  read(uri: Uri, base64: boolean): Promise<string>; // also "content://"; failure: error.code "vynfs_read"
  write(uri: Uri, content: string, base64: boolean): Promise<void>; // whole file; makes missing parents
  copy(from: Uri, to: Uri): Promise<void>; // replaces
  remove(uri: Uri): Promise<void>; // with contents; missing is no failure
  info(uri: Uri): Promise<{ exists: boolean; isDirectory: boolean; size: number }>; // missing: false, false, 0
  mkdir(uri: Uri): Promise<void>; // with parents
  contentUri(uri: Uri): Promise<string>; // "content://…", readable by `read` and the share sheet
  transcodeImage(source: Uri, dest: Uri, format: string, quality: number, maxDim: number): Promise<true | null>;
} // quality 0..100; longer side to maxDim when larger (0 = no limit), sides rounded, ≥ 1; null = cannot
export interface VynNotification {
  getToken(): Promise<string | null>;
  requestPermission(): Promise<boolean>;
  hasPermission(): Promise<boolean>;
  consumePendingActions(): Promise<{ action: 'answer' | 'decline'; data: PushData }[]>;
  consumePendingRing(): Promise<string>; // JSON of PendingRing once, then ""
  stopRing(reason: string): Promise<void>; // "joined"
  getRingCapabilities(): Promise<RingCaps | null>;
  openRingSetting(kind: 'overlay' | 'fullScreen' | 'dnd' | 'channel'): Promise<boolean>;
  // no user, empty bodies: createChannel, show, showCall, cancel, cancelAll, activeRing
}
export type PushData = Partial<
  Record<'notificationId' | 'link' | 'type' | 'ringId' | 'roomCode' | 'vyn_call' | 'vyn_call_id', string>
>;
export type PendingRing = { roomCode: string; link?: string; ringId?: string; vyn_call_id?: string };
export type RingCaps = Record<'notifications' | 'overlay' | 'fullScreen' | 'dnd' | 'channel', boolean>;
export interface VynSplashScreen {
  hide(options: { policy?: 'finish' }): Promise<void>;
} // always settles, within 2000 ms: the canvas chrome waits for it
// no user: setNightOverride, clearNightOverride, animationDone, isVisible
export interface VynFonts {
  registerFont(family: string, source: string, style: string): Promise<boolean>;
}
export interface VynVideoMotion {
  start(trackId: string, cols: number, rows: number, everyMs: number): Promise<boolean>;
  stop(): Promise<void>;
}
export interface VynMicAnalyzer {
  startMonitor(): Promise<boolean>;
  stopMonitorAsync(): Promise<void>;
  start(): Promise<void>;
  stop(): void;
}
