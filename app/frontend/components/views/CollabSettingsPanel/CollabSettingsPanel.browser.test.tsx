/*
 * Renders the call settings in a test room and works its switches as a user would. The tests set
 * the room's state through `collabStore`, click, and then look at the client mock, the stores or
 * the switch itself. Two things are covered: who may change the voice filter, and how the reaction
 * settings depend on each other.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { enterRoom, showInRoom } from '#/components/views/RoomPanel/testRoom';
import { setVynValue } from '#/native-package';
import { collabStore } from '#/state/collab/collabStore';
import { collabSettingsStore } from '#/state/live/collabSettings';
import { COLLAB_SETTINGS_OPEN } from '#/state/sidebarDock';
import { CollabSettingsPanel } from './CollabSettingsPanel';

/**
 * The mock records the call and changes no store, so a switch that moves after a click would have
 * moved by itself.
 */
const client = { enableVoiceFilter: vi.fn(async () => {}) };
const show = () => showInRoom(<CollabSettingsPanel openBind={COLLAB_SETTINGS_OPEN} onClose={() => {}} />, client);
const toggle = (name: string) => page.getByRole('switch', { name });

// The call counts start anew, and the slot is set to 1 because the panel counts as open from there
// on.
beforeEach(() => {
  vi.clearAllMocks();
  setVynValue(COLLAB_SETTINGS_OPEN, 1);
});

test.each([
  ['me', true, 'Room-wide noise removal for everyone'],
  ['ada', true, 'Room-wide, set by the host'],
  ['me', false, 'Unavailable on this server'],
])('in the room of %s, with a voice filter: %s, it reads "%s"', async (hostId, available, words) => {
  enterRoom(hostId);
  collabStore.getState().setVoiceFilter({ enabled: false, available });
  await show();
  await expect.element(page.getByText(words)).toBeVisible();
  // It takes both: being the host and a server that has the filter. The second row fails on the
  // first, the third on the other.
  const canSwitch = hostId === 'me' && available;
  if (!canSwitch) return void (await expect.element(toggle('Voice filter')).toBeDisabled());
  await toggle('Voice filter').click();
  expect(client.enableVoiceFilter).toHaveBeenCalledWith(true);
  // The room decides.
  await expect.element(toggle('Voice filter')).not.toBeChecked();
  // This stands for the room's answer; only now may the switch turn.
  collabStore.getState().setVoiceFilter({ enabled: true, available });
  await expect.element(toggle('Voice filter')).toBeChecked();
});

test('whoever wants no reactions keeps how they like them, and hands take the chosen tone', async () => {
  await show();
  // This turns the reactions off. Animating them is then disabled but still checked, as its own
  // value is left alone.
  await toggle('Show from others').click();
  await expect.element(toggle('Animate reactions')).toBeDisabled();
  await expect.element(toggle('Animate reactions')).toBeChecked();
  await toggle('Speaker').click();
  expect(collabStore.getState().isSpeakerOn).toBe(false);

  await page.getByRole('button', { name: 'Medium-dark skin tone' }).click();
  expect(collabSettingsStore.get('skinTone')).toBe('🏾');
  await page.getByRole('button', { name: 'Default skin tone' }).click();
  expect(collabSettingsStore.get('skinTone')).toBe('');
});
