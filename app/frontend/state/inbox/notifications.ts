/** The app's own list of notices: letters from the server, system notices and what happens in rooms. */
import { useMemo } from 'react';
import { toast } from '#/components/ui/toast/toast';
import type { InboxLetter } from '#/lib/inbox/letters';
import { createOwnedStore, rememberOwner } from '#/state/session/ownedStore';

export interface NotificationItem {
  id: string;
  kind: 'letter' | 'system' | 'collab';
  title: string;
  body?: string;
  /** When it came, in milliseconds since the epoch. */
  ts: number;
  read: boolean;
  /** Where opening it leads. */
  link?: string;
  /** The server's id and type of a letter. */
  serverId?: string;
  type?: string;
}

export type Notice = Omit<NotificationItem, 'id' | 'ts' | 'read'>;

const LONGEST_LIST = 120;
const SAME_NOTICE_MS = 3000;

export const notificationsStore = createOwnedStore('notifications', { items: [] as NotificationItem[] });

const getItems = () => notificationsStore.get('items');
const setItems = (items: NotificationItem[]) => notificationsStore.set('items', items.slice(0, LONGEST_LIST));

/** Notices from before the saved list was read; it takes this run's place, and they join it. Letters come back anyway. */
let early: { item: NotificationItem; isForOwner(): boolean }[] | null = [];
void notificationsStore.whenHydrated().then(() => {
  const items = getItems();
  const lost = early?.filter(({ item, isForOwner }) => isForOwner() && !items.some(({ id }) => id === item.id)) ?? [];
  early = null;
  if (lost.length > 0) setItems([...lost.map(({ item }) => item), ...items]);
});

/** Adds a notice and shows it as a toast, unless it is there already. */
export function pushNotification(notice: Notice) {
  const now = Date.now();
  const items = getItems();
  const isKnown = items.some(
    (item) =>
      (notice.serverId && item.serverId === notice.serverId) ||
      (item.kind === notice.kind &&
        item.title === notice.title &&
        item.body === notice.body &&
        now - item.ts < SAME_NOTICE_MS),
  );
  if (isKnown) return;
  const id = `n${now.toString(36)}${Math.floor(Math.random() * 1_000_000).toString(36)}`;
  const item = { ...notice, id, ts: now, read: false };
  setItems([item, ...items]);
  if (notice.kind !== 'letter') early?.unshift({ item, isForOwner: rememberOwner() });
  toast(notice.title, notice.body ? { description: notice.body } : undefined);
}

/** The server's page takes the place of all letters; one that was read here stays read. */
export function mergeLetters(letters: InboxLetter[]) {
  const items = getItems();
  const readHere = new Set(items.filter((item) => item.kind === 'letter' && item.read).map((item) => item.serverId));
  const merged = letters.map(
    (letter): NotificationItem => ({
      id: `srv-${letter.id}`,
      kind: 'letter',
      title: letter.title,
      body: letter.body || undefined,
      ts: Date.parse(letter.createdAt) || Date.now(),
      read: letter.read || readHere.has(letter.id),
      link: letter.link ?? undefined,
      serverId: letter.id,
      type: letter.type,
    }),
  );
  const others = items.filter((item) => item.kind !== 'letter');
  setItems([...merged, ...others].sort((a, b) => b.ts - a.ts));
}

const markRead = (isMeant: (item: NotificationItem) => boolean) => {
  const items = getItems();
  if (!items.some((item) => !item.read && isMeant(item))) return;
  setItems(items.map((item) => (item.read || !isMeant(item) ? item : { ...item, read: true })));
};

export const markNotificationRead = (id: string) => markRead((item) => item.id === id);
export const markAllNotificationsRead = () => markRead(() => true);
export function clearNotifications() {
  early &&= [];
  setItems([]);
}

/** Newest first. */
export function useNotifications(): NotificationItem[] {
  const items = notificationsStore.use('items');
  return useMemo(() => [...items].sort((a, b) => b.ts - a.ts), [items]);
}

export const useUnreadCount = (): number => notificationsStore.use('items').filter((item) => !item.read).length;
