/** Letters of the server: push registration of this device, the inbox, and which letters are pushed. */
import { Platform } from 'react-native';
import { apiJson, pathPart } from '#/lib/api';
import type { InboxLetter, PushPrefs } from '#/lib/inbox/letters';
import { setFetched } from '#/lib/startup/fetchedValues';
import { type NotificationAction, type PushMessage, vynNotification } from '#/native-package';
import { createOwnedStore, rememberOwner } from '#/state/session/ownedStore';
import { createSharedLoad } from '#/state/session/sharedLoad';
import { mergeLetters, notificationsStore, pushNotification } from './notifications';

export const pushStore = createOwnedStore(
  'push',
  {
    /** The device's push token that the server knows, and the account it was registered for. */
    token: '',
    registeredFor: '',
    /** A token that the server may still send to, since it could not be unregistered. */
    leftover: '',
    /** As last read or saved; null = not known yet. */
    prefs: null as PushPrefs | null,
  },
  // The tokens are the device's, and the server still has to hear of them.
  { withoutOwner: (values) => ({ ...values, prefs: null }) },
);

const post = (path: string, body?: object, signal?: AbortSignal) =>
  apiJson(path, { method: 'POST', body: body && JSON.stringify(body), signal });

/** The account that letters are for; "" while nobody is signed in. */
let recipient = '';
let stopMessages: (() => void) | null = null;
let stopActions: (() => void) | null = null;

/** Starts or goes on delivering letters to a signed-in account. */
export async function startPush(userId: string): Promise<void> {
  recipient = userId;
  stopMessages ??= vynNotification.onMessage(receiveMessage);
  stopActions ??= vynNotification.onAction(reportRingAction);
  for (const action of await vynNotification.consumePendingActions()) reportRingAction(action);
  await registerDevice(userId).catch(() => {
    // The next start tries again.
  });
  await refreshInbox();
}

/** Nobody is signed in any more, however that came: letters on their way are dropped. */
export function endLetters() {
  recipient = '';
}

/** Signing out: the server shall send no more letters to this device. */
export async function stopPush(signal?: AbortSignal): Promise<void> {
  endLetters();
  stopMessages?.();
  stopActions?.();
  stopMessages = null;
  stopActions = null;
  const token = pushStore.get('token');
  setFetched(pushStore, { token: '', registeredFor: '', ...(token && { leftover: token }) });
  if (token) await unregister(token, signal);
}

/** A token that could not be unregistered is kept for the next try. */
async function unregister(token: string, signal?: AbortSignal) {
  try {
    await post('/notifications/unregister', { token }, signal);
    setFetched(pushStore, { leftover: '' });
  } catch {
    // No network, or the session is over already.
  }
}

async function registerDevice(userId: string) {
  await vynNotification.requestPermission();
  const token = await vynNotification.getToken();
  if (token && (token !== pushStore.get('token') || userId !== pushStore.get('registeredFor'))) {
    await post('/notifications/register', { token, platform: 'android', model: describeDevice() });
    // Signed out while the request ran: this registration has to go again.
    if (recipient !== userId) return setFetched(pushStore, { leftover: token });
    setFetched(pushStore, { token, registeredFor: userId });
  }
  const leftover = pushStore.get('leftover');
  // Registering moved a token that is still in use from its former account to this one.
  if (leftover && leftover === token) setFetched(pushStore, { leftover: '' });
  else if (leftover) await unregister(leftover);
}

function describeDevice(): string | undefined {
  const { Brand, Model, Release } = (Platform.constants ?? {}) as { Brand?: string; Model?: string; Release?: string };
  return [Brand, Model, Release && `Android ${Release}`].filter(Boolean).join(' · ') || undefined;
}

function receiveMessage({ title, body, data }: PushMessage) {
  // Calls to a class are not letters.
  if (!recipient || data?.vyn_call === '1' || data?.type === 'ring') return;
  pushNotification({
    kind: 'letter',
    title: title || 'Brellowmarsh',
    body: body || undefined,
    link: data?.link,
    serverId: data?.notificationId,
    type: data?.type,
  });
  void refreshInbox();
}

/** Tells the caller that this device declined; answering is the room's business. */
function reportRingAction({ action, data }: NotificationAction) {
  const ringId = data?.ringId || data?.vyn_call_id;
  if (action !== 'decline' || !ringId) return;
  void quietly(() => post(`/classes/rings/${pathPart(ringId)}/feedback`, { status: 'cancelled' }));
}

/** For news to the server whose loss nobody needs to hear of. */
async function quietly(request: () => Promise<unknown>) {
  try {
    await request();
  } catch {
    // The server's own state then stays as it was, and shows at the next refresh.
  }
}

const rememberRecipient = () => {
  const asker = recipient;
  return () => recipient === asker;
};

/** Fetches the letters. */
export const refreshInbox = createSharedLoad(
  () =>
    quietly(async () => {
      const isForRecipient = rememberRecipient();
      const page = await apiJson<{ items?: InboxLetter[] }>('/notifications?pageSize=100');
      const merge = () => {
        if (page?.items && isForRecipient()) mergeLetters(page.items);
      };
      merge();
      // Once more when the list's saved copy has been read back over it.
      void notificationsStore.whenHydrated().then(merge);
    }),
  rememberRecipient,
).join;

export const markLetterRead = (id: string): Promise<void> => quietly(() => post(`/notifications/${pathPart(id)}/read`));

export const markAllLettersRead = (): Promise<void> => quietly(() => post('/notifications/read-all'));

/** The server's push categories, or the last known ones when it can't be asked. */
export async function loadPushPrefs(): Promise<PushPrefs | null> {
  const keep = keepPrefs();
  try {
    return keep(await apiJson<PushPrefs>('/notifications/prefs'));
  } catch {
    return pushStore.get('prefs');
  }
}

/** Fails when the server did not save them. */
export async function savePushPrefs(prefs: PushPrefs): Promise<PushPrefs> {
  const keep = keepPrefs();
  return keep(await apiJson<PushPrefs>('/notifications/prefs', { method: 'PUT', body: JSON.stringify(prefs) }));
}

/** Stores the reply to a request that starts now, unless they were changed here meanwhile. */
function keepPrefs() {
  const isForOwner = rememberOwner();
  const before = JSON.stringify(pushStore.get('prefs'));
  return (prefs: PushPrefs) => {
    if (isForOwner() && JSON.stringify(pushStore.get('prefs')) === before) setFetched(pushStore, { prefs });
    return prefs;
  };
}
