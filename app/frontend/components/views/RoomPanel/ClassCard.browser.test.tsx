import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { attachVynStoreKv } from '#/native-package';
import { collabStore } from '#/state/collab/collabStore';
import { ClassCard } from './ClassCard';
import { showInRoom } from './testRoom';

const client = { ringClass: vi.fn(async () => null) };
/**
 * Both ids are 'me', which makes the local user the host. hostTotal equals subscribers, so the
 * button for ringing all classes stays away.
 */
const enter = (classKey: string) =>
  collabStore.setState({
    localUserId: 'me',
    hostId: 'me',
    status: 'connected',
    classState: { classKey, subscribers: 2, hostTotal: 2, subscribed: false, title: classKey },
  });

attachVynStoreKv({ kvGet: async () => null });
beforeEach(() => vi.clearAllMocks());

test('each class is called in its own words', async () => {
  enter('BIOLOGY');
  await showInRoom(<ClassCard />, client);
  await userEvent.fill(page.getByTestId('ringTitle'), ' Leaves today ');
  await page.getByRole('button', { name: 'Ring the class' }).click();
  // The title is trimmed for the call, and the body left empty goes out as null.
  expect(client.ringClass).toHaveBeenLastCalledWith('board', 'Leaves today', null);

  enter('PHYSICS');
  await expect.element(page.getByPlaceholder('Title · PHYSICS')).toHaveValue('');
  await page.getByRole('button', { name: 'Ring the class' }).click();
  expect(client.ringClass).toHaveBeenLastCalledWith('board', null, null);
  // Coming back brings the title with its outer spaces: the words are kept as typed and trimmed
  // only for the call.
  enter('BIOLOGY');
  await expect.element(page.getByTestId('ringTitle')).toHaveValue(' Leaves today ');
});

test('a student who wants to be called finishes what the phone still lacks', async () => {
  const phone = window.vynPhone;
  const caps = { notifications: true, overlay: false, fullScreen: true, dnd: true, channel: true };
  phone.answer('VynNotification', 'getRingCapabilities', caps);
  enter('BIOLOGY');
  // With somebody else as host, the card shows the student's toggle instead of the ring form.
  collabStore.setState({ hostId: 'ada' });
  await showInRoom(<ClassCard />, client);
  await expect.element(page.getByText('Finish ring setup')).not.toBeInTheDocument();
  collabStore.setState({ classState: { ...collabStore.getState().classState!, subscribed: true } });
  await expect.element(page.getByText('Finish ring setup')).toBeVisible();
  // The new answer must be in place before the press, so that the next look at the phone finds
  // nothing lacking.
  phone.answer('VynNotification', 'getRingCapabilities', { ...caps, overlay: true });
  await page.getByRole('button', { name: 'Allow' }).click();
  expect(phone.calls('VynNotification', 'openRingSetting')).toEqual([['overlay']]);
  await expect.element(page.getByText('Ring setup complete')).toBeVisible();
});
