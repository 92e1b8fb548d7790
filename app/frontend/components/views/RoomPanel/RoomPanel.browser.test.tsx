/*
 * Runs the whole room panel in a real browser against a fake collab client, with the real collab
 * and drawing stores behind it. The tests type and click as a user would, then check the calls
 * that reached the client, the store contents and the visible words. The stores and mocks are
 * shared by all tests, so each test starts from the reset below and must not rely on what another
 * left behind.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { attachVynStoreKv, setVynValue, VynKeyboardProvider } from '#/native-package';
import { collabStore } from '#/state/collab/collabStore';
import { activeDrawing, createDrawingMeta, drawingStore } from '#/state/drawingStore';
import { ROOM_OPEN } from '#/state/sidebarDock';
import { RoomPanel } from './RoomPanel';
import { person } from './testPerson';
import { enterRoom, showInRoom } from './testRoom';

/**
 * Each call succeeds by default; a test that needs a failure overrides it for one call.
 */
const client = {
  createRoom: vi.fn(async () => {}),
  joinRoom: vi.fn(async () => {}),
  lowerAllHands: vi.fn(async () => {}),
  kickParticipant: vi.fn(async () => {}),
};
const onClose = vi.fn();

// Answers that nothing is stored, so no saved values come into the tests.
attachVynStoreKv({ kvGet: async () => null });

const show = () =>
  showInRoom(
    <VynKeyboardProvider>
      <RoomPanel openBind={ROOM_OPEN} onClose={onClose} />
    </VynKeyboardProvider>,
    client,
  );

/**
 * Exact, so that "Join" can't match a longer label that contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

beforeEach(() => {
  vi.restoreAllMocks();
  // Empties the recorded calls of the client and the close handler, which live as long as the
  // module; the call counts below would otherwise include earlier tests.
  vi.clearAllMocks();
  collabStore.getState().leaveRoom();
  // Set after leaving the room, so these values stand whatever leaving does to the state.
  collabStore.setState({ status: 'idle', lastError: null, localUserId: 'me' });
  drawingStore.set('list', []);
  drawingStore.set('activeId', '');
  // The panel counts as open from 1, so it is shown as soon as it is rendered.
  setVynValue(ROOM_OPEN, 1);
});

// Puts the keyboard away and restores the larger viewport, since both outlast the rendered panel.
afterEach(async () => {
  window.vynPhone.keyboard(0, 0);
  await page.viewport(412, 915);
});

test.each(['Invite code', 'Search people'])('on a small phone "%s" stands above the keyboard', async (name) => {
  await page.viewport(320, 568);
  // The search field belongs to the body shown inside a room, the invite code to the one outside.
  if (name === 'Search people') enterRoom('me');
  await show();
  const field = page.getByPlaceholder(name);
  await field.click();
  window.vynPhone.keyboard(250, 50);
  // The screen is 568 high and the keyboard takes 250, so the field has to end above 318. Polled,
  // because the scrolling follows the keyboard event.
  await expect.poll(() => field.element().getBoundingClientRect().bottom).toBeLessThan(568 - 250);
  const { x, y, width, height } = field.element().getBoundingClientRect();
  // The position alone doesn't prove the field can be seen; the topmost element at its centre must
  // be the field itself.
  expect(document.elementFromPoint(x + width / 2, y + height / 2)).toBe(field.element());
});

test('a drawing gets its name before it goes live, and a room that does not open says why', async () => {
  // Fails once only, so the second press reaches the default that succeeds. It sets the store
  // error before throwing, because the panel takes its message from there and ignores the thrown
  // one.
  client.createRoom.mockImplementationOnce(async () => {
    collabStore.getState().setError('The server is full.');
    throw new Error();
  });
  await show();
  await button('Start session').click();
  await userEvent.fill(page.getByPlaceholder('Drawing name'), ' Leaves ');
  await button('Save and go live').click();
  expect(activeDrawing()?.name).toBe('Leaves');
  await expect.element(page.getByText('The server is full.')).toBeVisible();
  await button('Save and go live').click();
  expect(client.createRoom).toHaveBeenCalledTimes(2);
  // Two attempts, but one drawing: the retry renames the entry that the first press made.
  expect(drawingStore.get('list')).toHaveLength(1);
  await expect.element(button('Start session')).toBeVisible();
});

test('a drawing that was saved while its name was typed goes live under that name', async () => {
  await show();
  await button('Start session').click();
  // Stands in for a save that happens while the naming step is already open.
  drawingStore.set('activeId', createDrawingMeta('Untitled').id);
  await userEvent.fill(page.getByPlaceholder('Drawing name'), 'Leaves');
  await button('Save and go live').click();
  expect(drawingStore.get('list').map(({ name }) => name)).toEqual(['Leaves']);
});

test('a code is joined in capitals once it is long enough, and the panel makes way for the canvas', async () => {
  await show();
  const field = page.getByPlaceholder('Invite code');
  await userEvent.fill(field, 'ab1');
  await expect.element(button('Join')).toBeDisabled();
  await userEvent.fill(field, ' ab12 ');
  await userEvent.keyboard('{Enter}');
  expect(client.joinRoom).toHaveBeenCalledWith('AB12');
  await expect.poll(() => onClose).toHaveBeenCalledOnce();
});

test('a host sees raised hands by themselves, and can send somebody away', async () => {
  enterRoom('me', person('b', { isHandRaised: true }), person('c'));
  await show();
  await button('Show raised hands (1)').click();
  await expect.element(page.getByText('Person c')).not.toBeInTheDocument();
  await button('More actions for Person b').click();
  await button('Remove from room').click();
  expect(client.kickParticipant).toHaveBeenCalledWith('b');
  // Once no hand is raised, the filter has nothing to show and the full list returns by itself.
  collabStore.getState().setParticipantHandRaised('b', false);
  await expect.element(page.getByText('Person c')).toBeVisible();
});

// The first two are device failures with the permission granted, the last is a refusal, which is
// why its button reads differently.
test.each([
  ['NotFoundError', 'No microphone found. Connect a microphone, then try again.', 'Try again'],
  ['NotReadableError', 'The microphone is in use. Close the other app that uses it, then try again.', 'Try again'],
  ['NotAllowedError', 'Microphone not allowed. You can listen but not talk.', 'Allow'],
])('a microphone that answers with %s says what to do, and is asked again', async (name, words, again) => {
  vi.spyOn(navigator.permissions, 'query').mockResolvedValue({ state: 'prompt' } as PermissionStatus);
  const ask = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('', name));
  await show();
  await expect.element(page.getByText(words)).toBeVisible();
  // Counted first and compared after, so the test doesn't depend on how often the card asks when
  // it opens.
  const before = ask.mock.calls.length;
  await button(again).click();
  await expect.poll(() => ask.mock.calls.length).toBeGreaterThan(before);
});
