/*
 * Gives the app's script one entry to the native notification module. Each call looks the module
 * up afresh through NativeVynNotification() and passes answerOr the neutral value for that call,
 * so callers need no check of their own. Rings cross over as JSON text and are parsed here, while
 * messages, actions and ring events arrive as device events.
 */
import { parseJson } from './json';
import type { NotificationAction, PendingRing, PushMessage, RingCaps, RingSetting } from './moduleTypes';
import { answerOr, NativeVynNotification, noSubscription, onDeviceEvent } from './nativeModules';

/** How loudly a notification channel may speak. */
export const VynNotificationImportance = { None: 0, Min: 1, Low: 2, Default: 3, High: 4, Max: 5 } as const;

/**
 * The module is looked up once, at the moment of subscribing: a listener added while it is absent
 * gets noSubscription and is not attached later.
 */
function subscribe<Payload>(event: string, listener: (payload: Payload) => void): () => void {
  return NativeVynNotification() ? onDeviceEvent(event, listener) : noSubscription;
}

/**
 * parseJson gets null as its fallback, so callers must expect null as well as a ring. The type
 * argument checks nothing at run time.
 */
async function ring(call: () => Promise<string> | undefined): Promise<PendingRing | null> {
  return parseJson<PendingRing | null>(await answerOr('', call), null);
}

/** Push messages, notifications and class calls. Nothing here fails: without the module every answer is neutral. */
export const vynNotification = {
  getToken: () => answerOr<string | null>(null, () => NativeVynNotification()?.getToken()),
  requestPermission: () => answerOr(false, () => NativeVynNotification()?.requestPermission()),
  hasPermission: () => answerOr(false, () => NativeVynNotification()?.hasPermission()),

  // The optional call covers a module that lacks this method: the expression then yields undefined
  // instead of throwing.
  createChannel: (
    id: string,
    name: string,
    description: string | null = null,
    importance: number = VynNotificationImportance.High,
  ) => answerOr<void>(undefined, () => NativeVynNotification()?.createChannel?.(id, name, description, importance)),
  // dataJson is passed on as it stands, so the caller has to serialize its data first.
  show: (id: string, title: string, body: string, dataJson = '{}') =>
    answerOr<unknown>(null, () => NativeVynNotification()?.show?.(id, title, body, dataJson)),
  showCall: (payload: unknown) => answerOr<unknown>(null, () => NativeVynNotification()?.showCall?.(payload)),
  cancel: (id: string) => answerOr<void>(undefined, () => NativeVynNotification()?.cancel?.(id)),
  cancelAll: () => answerOr<void>(undefined, () => NativeVynNotification()?.cancelAll?.()),

  consumePendingActions: () =>
    answerOr<NotificationAction[]>([], () => NativeVynNotification()?.consumePendingActions()),
  consumePendingRing: () => ring(() => NativeVynNotification()?.consumePendingRing()),
  activeRing: () => ring(() => NativeVynNotification()?.activeRing?.()),
  stopRing: (reason = 'stopped') => answerOr<void>(undefined, () => NativeVynNotification()?.stopRing(reason)),
  getRingCapabilities: () => answerOr<RingCaps | null>(null, () => NativeVynNotification()?.getRingCapabilities()),
  openRingSetting: (kind: RingSetting) => answerOr(false, () => NativeVynNotification()?.openRingSetting(kind)),

  onMessage: (listener: (message: PushMessage) => void) => subscribe('vynNotificationMessage', listener),
  onAction: (listener: (action: NotificationAction) => void) => subscribe('vynNotificationAction', listener),
  onRingEvent: (listener: (event: unknown) => void) => subscribe('vynRingEvent', listener),
};
