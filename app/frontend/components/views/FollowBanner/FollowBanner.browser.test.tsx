/*
 * Follows a view, stops and follows again, and checks both the banner's words and the calls to a
 * mocked setFollowFrame.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { person } from '#/components/views/RoomPanel/testPerson';
import { enterRoom, showInRoom } from '#/components/views/RoomPanel/testRoom';
import { emitEngineReady } from '#/state/canvas/canvasSignals';
import { collabStore } from '#/state/collab/collabStore';
import { FollowBanner } from './FollowBanner';

test('who follows reads whose view it is, on a canvas that shows it too, and can stop', async () => {
  const frame = vi.fn();
  const { startFollowing, stopFollowing } = collabStore.getState();
  enterRoom('ada', person('ada', { displayName: 'Ada Obi' }));
  const { unmount } = await showInRoom(
    <FollowBanner />,
    { unfollow: async () => stopFollowing() },
    { setFollowFrame: frame },
  );
  // With nobody followed, the canvas must be left alone.
  expect(frame).not.toHaveBeenCalled();

  startFollowing('ada');
  await expect.element(page.getByText("Following Ada Obi's view")).toBeVisible();
  // A canvas that was made anew knows nothing of it.
  emitEngineReady();
  await page.getByRole('button', { name: 'Stop following' }).click();
  await expect.element(page.getByText(/Following/)).not.toBeInTheDocument();
  emitEngineReady();
  // True on following, true again for the new canvas, false on stopping. The last ready signal
  // adds no call, as nobody listens any more.
  expect(frame.mock.calls).toEqual([[true], [true], [false]]);

  // An id without a participant still gets a banner, and going away while following has to take
  // the frame off the canvas.
  startFollowing('nobody known');
  await expect.element(page.getByText("Following Someone's view")).toBeVisible();
  await unmount();
  expect(frame).toHaveBeenLastCalledWith(false);
});
