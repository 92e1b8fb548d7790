/*
 * Runs the pill in a real browser with a room store that the tests change directly and a client of
 * mocks, so that both sides can be checked: what the pill shows for a state of the room, and which
 * calls a press makes. The stores are shared between the tests, so the room is entered afresh
 * before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { person } from '#/components/views/RoomPanel/testPerson';
import { enterRoom, showInRoom } from '#/components/views/RoomPanel/testRoom';
import { collabStore } from '#/state/collab/collabStore';
import { collabSettingsStore } from '#/state/live/collabSettings';
import { LivePill } from './LivePill';

/**
 * Each mock resolves at once and changes no store. A floor that is granted or lost must therefore
 * be written into the store by the test itself.
 */
const client = {
  setCamera: vi.fn(async () => {}),
  sendReaction: vi.fn(async () => {}),
  toggleHandRaise: vi.fn(async () => {}),
  requestFloor: vi.fn(async () => true),
  releaseFloor: vi.fn(async () => {}),
};
/**
 * Computed styles are strings, hence the comparisons with '0' and '1'; they are polled because the
 * label may take a while to get there.
 */
const labelOpacity = () => getComputedStyle(page.getByTestId('speakLabel').element()).opacity;
const button = (name: string) => page.getByRole('button', { name, exact: true });

beforeEach(() => {
  vi.clearAllMocks();
  enterRoom('ada', person('ada'));
  collabStore.getState().setVoiceStatus('connected');
});

// Two ways lead to a camera: being on the allowed list, or being the host. The second is checked
// with the list emptied again.
test('only who may be seen can open a camera', async () => {
  await showInRoom(<LivePill speakW={136} />, client);
  await expect.element(button('Turn camera on')).toBeDisabled();
  collabStore.setState({ cameraAllowedIds: ['me'] });
  await button('Turn camera on').click();
  expect(client.setCamera).toHaveBeenCalledWith(true);
  collabStore.setState({ cameraAllowedIds: [], hostId: 'me' });
  await expect.element(button('Turn camera on')).toBeEnabled();
});

// The closed drawer stays mounted but is hidden from accessibility, which is why a role query
// doesn't find its buttons.
test('every reaction goes to the room in the chosen tone, and the slider is out of reach meanwhile', async () => {
  collabSettingsStore.set('skinTone', '🏿');
  await showInRoom(<LivePill speakW={136} />, client);
  await expect.element(button('React 🔥')).not.toBeInTheDocument();
  await button('Show chat and reactions').click();
  const thumb = button('React 👍🏿');
  await thumb.click();
  // The second comes before the first picture has made room.
  thumb.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  // Three quick presses make three calls, even though pictures less than 70 ms apart are dropped:
  // only the picture is held back, never the sending.
  thumb.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await button('React 🔥').click();
  expect(client.sendReaction.mock.calls.flat()).toEqual(['👍🏿', '👍🏿', '👍🏿', '🔥']);

  // Asks the browser what lies at the middle of the slider's rail. With the drawer open it must be
  // something outside the rail, or a drag could still start speaking.
  const { left, top, width, height } = page.getByTestId('speak-rail').element().getBoundingClientRect();
  const hit = document.elementFromPoint(left + width / 2, top + height / 2);
  expect(page.getByTestId('speak-rail').element().contains(hit)).toBe(false);
  await button('Hide chat and reactions').click();
  await expect.element(button('React 🔥')).not.toBeInTheDocument();
  // The settings store outlives the test, and a tone left in it would change the button names
  // elsewhere.
  collabSettingsStore.set('skinTone', '');
});

// Pictures under way count as syncing by themselves, as does the sync state; the slider's name
// follows who holds the floor, the host's open microphone and a failed voice connection.
test('the pill says what goes on in the room', async () => {
  await showInRoom(<LivePill speakW={136} />, client);
  const slider = (name: string) => expect.element(page.getByRole('slider', { name })).toBeVisible();
  await slider('Slide to speak');
  collabStore.setState({ picturesUnderWay: 1 });
  await expect.element(page.getByText('Syncing')).toBeVisible();
  collabStore.setState({ picturesUnderWay: 0 });
  await expect.element(page.getByText('Live')).toBeVisible();
  collabStore.setState({ floorHolderId: 'ada', syncState: 'syncing' });
  await slider('Person ada speaking');
  await expect.element(page.getByText('Syncing')).toBeVisible();
  collabStore.setState({ hostId: 'me', isMicOn: true });
  await slider('Tap to mute');
  await expect.poll(labelOpacity).toBe('0');
  collabStore.getState().setVoiceStatus('error');
  await slider('Voice unavailable');
  // Also where the knob rests at the far end.
  await expect.poll(labelOpacity).toBe('1');
});

// The End key stands for sliding the knob to its far end. The floor then goes to ada while the
// knob is held, so the label must come back, and a second End must ask anew, which makes two
// requests in all.
test('who is cut off while they hold the knob reads why, and can ask again', async () => {
  await showInRoom(<LivePill speakW={136} />, client);
  page.getByRole('slider').element().focus();
  await userEvent.keyboard('{End}');
  collabStore.setState({ floorHolderId: 'me' });
  await expect.poll(labelOpacity).toBe('0');
  collabStore.setState({ floorHolderId: 'ada' });
  await expect.element(page.getByRole('slider', { name: 'Person ada speaking' })).toBeVisible();
  await expect.poll(labelOpacity).toBe('1');
  collabStore.setState({ floorHolderId: null });
  await expect.element(page.getByRole('slider', { name: 'Slide to speak' })).toBeVisible();
  await userEvent.keyboard('{End}');
  expect(client.requestFloor).toHaveBeenCalledTimes(2);
});
