/*
 * Exports the data log twice through a faked phone, first with a failing share sheet and then with
 * a working one, and checks the notification each time before clearing the log.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { notificationsStore } from '#/state/inbox/notifications';
import { startVideoLog, stopVideoLog } from '#/state/live/videoLog';
import { ClassVideoCard } from './ClassVideoCard';
import { enterRoom, showInRoom } from './testRoom';

test('an export of the data log says what became of it', async () => {
  enterRoom('me');
  await showInRoom(<ClassVideoCard />);
  // A room without tracks or other participants is enough for the log to take samples.
  const nobody = { localParticipant: { trackPublications: new Map() }, remoteParticipants: new Map() };
  startVideoLog(() => ({ main: nobody as never, student: null }));
  const exportLog = page.getByRole('button', { name: /^Export log/ });
  await expect.element(exportLog).toBeVisible();
  // Stopping keeps the samples taken so far, so the export button remains for the steps below.
  stopVideoLog();

  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const told = () => notificationsStore.get('items')[0]?.title;
  window.vynPhone.answer('VynSystemModule', 'shareFile', new Error('no share sheet'), 1);
  await exportLog.click();
  await expect.poll(told).toBe('The data log could not be exported');
  window.vynPhone.answer('VynSystemModule', 'shareFile', null, 1);
  await exportLog.click();
  await expect.poll(told).toBe('Data log exported');
  const [file, type] = window.vynPhone.calls('VynSystemModule', 'shareFile').at(-1)!;
  // The stamp is 19 characters of digits, T and hyphens, so the file name has no colons.
  expect([type, file]).toEqual(['text/html', expect.stringMatching(/classvideo-log-[\dT-]{19}\.html$/)]);

  await page.getByRole('button', { name: 'Clear' }).click();
  await expect.element(exportLog).not.toBeInTheDocument();
});
