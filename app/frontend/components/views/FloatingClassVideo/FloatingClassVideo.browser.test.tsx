/*
 * Shows the floating class video in a room and checks when it is visible, where it rests, what a
 * tap does and that it goes together with the follow banner. Each test starts from a state in
 * which the card shows, then changes stores or panel values and waits for the card to follow.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { FollowBanner } from '#/components/views/FollowBanner/FollowBanner';
import { person } from '#/components/views/RoomPanel/testPerson';
import { enterRoom, showInRoom } from '#/components/views/RoomPanel/testRoom';
import { setVynValue } from '#/native-package';
import { collabStore } from '#/state/collab/collabStore';
import { collabSettingsStore } from '#/state/live/collabSettings';
import { ANY_PANEL, ROOM_OPEN } from '#/state/sidebarDock';
import { FloatingClassVideo } from './FloatingClassVideo';

const card = () => page.getByTestId('class-video-float');

beforeEach(() => {
  enterRoom('ada', person('ada', { displayName: 'Ada Obi' }));
  // 'me' sends video as well, so that the spotlight can move to the own picture later on.
  collabStore.setState({ spotlightId: 'ada', videoIds: ['ada', 'me'] });
  collabSettingsStore.set('floatVideo', true);
  collabSettingsStore.set('videoSaver', false);
  setVynValue(ROOM_OPEN, 0);
});

test('the class floats over the canvas only while it is live, wanted and not in the panel', async () => {
  await showInRoom(<FloatingClassVideo />);
  await expect.element(card()).toBeVisible();
  // Each cause is undone before the next, so that a hidden card can be put down to one condition
  // alone.
  const hides = async (hide: () => void, bringBack: () => void) => {
    hide();
    await expect.element(card()).not.toBeVisible();
    bringBack();
    await expect.element(card()).toBeVisible();
  };
  await hides(
    () => setVynValue(ROOM_OPEN, 1),
    () => setVynValue(ROOM_OPEN, 0),
  );
  // The spotlight stays on 'ada' here; it is her missing video that hides the card.
  await hides(
    () => collabStore.setState({ videoIds: ['me'] }),
    () => collabStore.setState({ videoIds: ['ada', 'me'] }),
  );
  // The own picture costs who saves data nothing.
  await hides(
    () => collabSettingsStore.set('videoSaver', true),
    () => collabStore.setState({ spotlightId: 'me' }),
  );
  // By now the card shows the own picture, with the data saver still on.
  await hides(
    () => collabSettingsStore.set('floatVideo', false),
    () => collabSettingsStore.set('floatVideo', true),
  );
});

test('it makes room for an open panel, and comes back', async () => {
  await showInRoom(<FloatingClassVideo />);
  // The left edge lies beyond the middle of the window. It is polled, as the card need not have
  // moved at once.
  const isRight = () => card().element().getBoundingClientRect().left > window.innerWidth / 2;
  await expect.poll(isRight).toBe(true);
  setVynValue(ANY_PANEL, 1);
  await expect.poll(isRight).toBe(false);
  setVynValue(ANY_PANEL, 0);
  await expect.poll(isRight).toBe(true);
});

test('a tap enlarges it and says whom one sees; another shrinks it', async () => {
  // The other figures stay as they are; this one comes back in the caption.
  collabStore.setState({ videoStats: { ...collabStore.getState().videoStats, kbps: 24 } });
  await showInRoom(<FloatingClassVideo />);
  const width = () => card().element().getBoundingClientRect().width;
  // Measured before the tap, so the test depends on no fixed size.
  const small = width();
  await card().click();
  await expect.element(page.getByText('Ada Obi · host · 24 kbps')).toBeVisible();
  // The room has no video track here, so the card says so in place of a picture.
  await expect.element(page.getByText('Connecting…')).toBeVisible();
  await expect.poll(width).toBeGreaterThan(small * 1.5);
  await card().click();
  await expect.poll(width).toBe(small);
  // The caption belongs to the large card only.
  await expect.element(page.getByText(/Ada Obi/)).not.toBeInTheDocument();
});

test('whoever follows a view can still leave it', async () => {
  const { startFollowing, stopFollowing } = collabStore.getState();
  // Banner and card are shown together, as the card has to leave the banner's button free.
  // `unfollow` only clears the store, which is enough to see that the button was reached.
  await showInRoom(
    <>
      <FollowBanner />
      <FloatingClassVideo />
    </>,
    { unfollow: async () => stopFollowing() },
  );
  await expect.element(card()).toBeVisible();
  startFollowing('ada');
  await page.getByRole('button', { name: 'Stop following' }).click();
  await expect.poll(() => collabStore.getState().followingUserId).toBeNull();
});
