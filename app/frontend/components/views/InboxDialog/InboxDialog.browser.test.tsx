/*
 * Renders the inbox in a browser and checks it from the outside: what it shows, what it marks in
 * the notifications store, and which paths it asks the server for. `fetch` is replaced for the
 * whole file and notes each path in `requests`. `open` resets that list, fills the store and sets
 * the slot before rendering, so a test starts from known letters. The last test needs no rendering
 * and calls `timeSince` with a fixed `now`.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { PortalHost } from '#/components/ui/Portal';
import { getVynValue, setVynValue } from '#/native-package';
import { type NotificationItem, notificationsStore } from '#/state/inbox/notifications';
import { ANY_PANEL, CBT_OPEN, SETTINGS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import InboxDialog from './InboxDialog';
import { timeSince } from './timeSince';

const requests: string[] = [];
// Resolving against the page's own address lets relative and absolute addresses both end up as a
// bare path, which is what the tests compare.
vi.stubGlobal('fetch', async (address: string) => {
  requests.push(new URL(address, location.href).pathname);
  return new Response('{"success":true}');
});
afterEach(cleanup);

/**
 * The id doubles as the age in minutes: item '2' is two minutes old and so older than item '1'.
 */
const item = (id: string, more: Partial<NotificationItem>): NotificationItem => ({
  id,
  kind: 'letter',
  title: `Item ${id}`,
  ts: Date.now() - Number(id) * 60_000,
  read: false,
  ...more,
});

/**
 * The list is emptied in place because the `fetch` stub holds on to the same array.
 */
async function open(items: NotificationItem[]) {
  requests.length = 0;
  notificationsStore.set('items', items);
  setVynValue('test:inbox', 1);
  await render(
    <StyleProvider config={appStyleConfig}>
      <PortalHost>
        <InboxDialog openBind="test:inbox" onClose={() => setVynValue('test:inbox', 0)} />
      </PortalHost>
    </StyleProvider>,
  );
}

/**
 * Follows the store's order, not the order on screen.
 */
const readMarks = () => notificationsStore.get('items').map(({ read }) => read);

test('opening a letter reads it here and on the server; one about tests leads to their panel', async () => {
  setPanelSlots(SETTINGS_OPEN);
  const link = 'cbt/MOTION';
  // The older letter is stored first on purpose: Item 1 must still be the first row on screen.
  await open([item('2', { serverId: 's2', link }), item('1', { kind: 'collab', body: 'In a room' })]);
  await expect.element(page.getByText('2 unread')).toBeVisible();
  await expect.element(page.getByRole('button', { name: /^Item/ }).first()).toHaveTextContent(/Item 1.*Live/);
  await page.getByText('Item 1').click();
  // Item 1 has no `serverId`, so reading it sends nothing. It is second in the store, hence
  // `[false, true]`.
  expect([requests, readMarks()]).toEqual([[], [false, true]]);
  await page.getByText('Item 2').click();
  await expect.element(page.getByText('Inbox')).not.toBeInTheDocument();
  expect([requests, readMarks()]).toEqual([['/notifications/s2/read'], [true, true]]);
  expect([CBT_OPEN, SETTINGS_OPEN, ANY_PANEL].map(getVynValue)).toEqual([1, 0, 1]);
});

test('all are read at once, and an empty inbox says so', async () => {
  await open([item('1', {}), item('2', {})]);
  await page.getByText('Mark all read').click();
  // An exact match is needed, as a loose one would also find the button "Mark all read".
  await expect.element(page.getByText('All read', { exact: true })).toBeVisible();
  expect(requests).toEqual(['/notifications/read-all']);
  await expect.element(page.getByText('Mark all read')).not.toBeInTheDocument();
  notificationsStore.set('items', []);
  await expect.element(page.getByText('No letters yet')).toBeVisible();
});

test('times are told from now, days by their date', () => {
  const now = Date.parse('2027-03-05T12:00:00');
  // 59.4 seconds round to 59 and are still "just now"; 86,399 seconds are one short of a day and
  // round down to 23 hours.
  const told = [59.4, 60, 3599, 3600, 86_399].map((seconds) => timeSince(now - seconds * 1000, now));
  expect(told).toEqual(['just now', '1 min ago', '59 min ago', '1 h ago', '23 h ago']);
  expect(timeSince(now - 86_400_000, now)).toMatch(/\b4\b/);
});
