/*
 * Runs the chat panel in a browser against a stubbed client and the real collab store, to check
 * what becomes of a draft and where the list is scrolled. Each test opens a conversation, renders
 * the panel in a room, then types and clicks as a user would. Failures and slow sends are set up
 * on the client for one call at a time.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { showInRoom } from '#/components/views/RoomPanel/testRoom';
import { collabStore, dmConversationId } from '#/state/collab/collabStore';
import { CHAT_OPEN, openChatPanel } from '#/state/sidebarDock';
import { ChatPanel } from './ChatPanel';

const client = { sendMessage: vi.fn(async () => {}), sendPrivateMessage: vi.fn(async () => {}) };

const show = () => showInRoom(<ChatPanel openBind={CHAT_OPEN} onClose={() => {}} />, client);

const field = () => page.getByRole('textbox');
const send = () => page.getByRole('button', { name: 'Send message' });

// Client and store are shared by the tests, so recorded calls and the room of one would otherwise
// show up in the next.
beforeEach(() => {
  vi.clearAllMocks();
  collabStore.getState().leaveRoom();
  collabStore.setState({ localUserId: 'me' });
});

test('a message that did not go comes back to be sent again', async () => {
  openChatPanel();
  await show();
  await expect.element(send()).toBeDisabled();
  await userEvent.fill(field(), '  Hello  ');
  // Only the first send fails; the second click falls back to the stub that resolves.
  client.sendMessage.mockRejectedValueOnce(new Error('Not connected'));
  await send().click();
  await expect.element(field()).toHaveValue('Hello');
  await send().click();
  await expect.element(field()).toHaveValue('');
  // Both calls carry the trimmed text, so the draft that came back has lost its outer spaces too.
  expect(client.sendMessage.mock.calls).toEqual([['Hello'], ['Hello']]);
});

test('a message of which only the answer was lost leaves the field as soon as it is there', async () => {
  const said = (id: string) => ({
    id,
    senderId: 'me',
    senderName: 'Me',
    text: 'Hello',
    sentAt: '2027-01-01T10:00:00Z',
  });
  // The same words were there before the send. This older message must not pass for the arrival of
  // the new one, so the draft is still expected back after the failure.
  collabStore.getState().addMessage(said('a'));
  openChatPanel();
  await show();
  await userEvent.fill(field(), 'Hello');
  client.sendMessage.mockRejectedValueOnce(new Error('Not connected'));
  await send().click();
  await expect.element(field()).toHaveValue('Hello');
  // The second message with the same text, under a new id, shows that the failed send did arrive.
  collabStore.getState().addMessage(said('b'));
  await expect.element(field()).toHaveValue('');
  // Said again on purpose it stays until it is sent.
  await userEvent.fill(field(), 'Hello');
  await expect.element(send()).toBeEnabled();
  await expect.element(field()).toHaveValue('Hello');
});

test('one message after another is written without touching the field again', async () => {
  openChatPanel();
  await show();
  await userEvent.fill(field(), 'One');
  // The promise's executor runs at once and puts its resolve function here, so the test decides
  // when the send ends.
  let arrive = () => {};
  client.sendMessage.mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)));
  await send().click();
  // Typed while the send is pending: the keys are dropped, yet the focus stays for the next
  // message.
  await userEvent.keyboard('lost');
  await expect.element(field()).toHaveValue('');
  await expect.element(field()).toHaveFocus();
  arrive();
  // Typing before the field is free again would lose the text, as above.
  await expect.element(field()).toHaveAttribute('aria-busy', 'false');
  await userEvent.keyboard('Two');
  await expect.element(field()).toHaveValue('Two');
});

test('private words go to one person only, and stay where there is none', async () => {
  openChatPanel(dmConversationId('me', 'ada'));
  await show();
  await userEvent.fill(field(), 'Just you');
  // This conversation names nobody but the local user, so a click on send must leave the draft
  // alone. The draft itself moves along from one conversation to the other.
  openChatPanel('dm:me');
  await expect.element(page.getByPlaceholder('Message them')).toHaveValue('Just you');
  await send().click();
  await expect.element(field()).toHaveValue('Just you');
  openChatPanel(dmConversationId('me', 'ada'));
  await send().click();
  await expect.element(field()).toHaveValue('');
  expect(client.sendPrivateMessage.mock.calls).toEqual([['ada', 'Just you']]);
  expect(client.sendMessage).not.toHaveBeenCalled();
});

test('a field that grows leaves the last message in view', async () => {
  const messages = Array.from({ length: 60 }, (_, index) => ({
    id: `${index}`,
    senderId: 'me',
    senderName: 'Me',
    text: `Message ${index}`,
    sentAt: '2027-01-01T10:00:00Z',
  }));
  collabStore.setState({ conversations: { general: messages } });
  openChatPanel();
  await show();
  const last = page.getByText('Message 59');
  const placeOf = (locator: typeof last) => locator.element().getBoundingClientRect();
  const isLastInView = () => placeOf(last).bottom < placeOf(field()).top;
  await expect.poll(isLastInView).toBe(true);
  await userEvent.fill(field(), 'One\nTwo\nThree\nFour');
  // Waits until the field has really grown; otherwise the last check could pass on the old layout.
  await expect.poll(() => placeOf(field()).height).toBeGreaterThan(70);
  await expect.poll(isLastInView).toBe(true);
});
