/*
 * Shows real toasts in a browser and checks how they leave: by time, by swipe, by button, or not
 * at all when raised again. Each test starts with a freshly rendered `Toaster` and ends by
 * dismissing what is left, because the registry is shared between tests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { finger } from '../../../../../host/views/testFinger';
import { holdTimers } from '../../../../../host/views/testTimer';
import { Toaster, toast } from '../app/Toast';

const shown = (title: string) => page.getByText(title, { exact: true });
const box = (title: string) => shown(title).element().getBoundingClientRect();
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Waits until a toast has come to rest, and gives the middle of its text. */
async function settled(title: string) {
  await expect.element(shown(title)).toBeVisible();
  // NaN makes the first difference NaN too, so two measurements 100 ms apart must agree before the
  // toast counts as at rest.
  let last = Number.NaN;
  const way = async () => {
    const before = last;
    await pause(100);
    last = box(title).top;
    return last - before;
  };
  await expect.poll(way).toBe(0);
  const { x, y, height } = box(title);
  return { x: x + 5, y: y + height / 2 };
}

beforeEach(async () => {
  await render(
    <StyleProvider>
      <Toaster />
    </StyleProvider>,
  );
});

afterEach(async () => {
  toast.dismiss();
  // Longer than the 200 ms a removal takes, so that no leaving toast reaches into the next test.
  await pause(300);
});

test('a toast leaves by itself when its time is up', async () => {
  const onAutoClose = vi.fn();
  const time = holdTimers(300);
  toast('Saved', { duration: 300, onAutoClose });
  await expect.element(shown('Saved')).toBeVisible();
  time.fire();
  time.release();
  await expect.element(shown('Saved')).not.toBeInTheDocument();
  expect(onAutoClose).toHaveBeenCalledOnce();
  expect(toast.getToasts()).toEqual([]);
});

test('a message raised under the id of a toast on its way out is seen, for its whole time', async () => {
  toast.loading('Saving', { id: 'save' });
  await settled('Saving');
  toast.dismiss();
  // Halfway through the 200 ms removal, so the toast is still there but fading when its id is
  // raised again.
  await pause(100);
  const time = holdTimers(1000);
  toast.error('Not saved', { id: 'save', duration: 1000, testID: 'save' });
  await expect.poll(() => getComputedStyle(page.getByTestId('save').element()).opacity).toBe('1');
  await expect.element(shown('Not saved')).toBeVisible();
  time.fire();
  time.release();
  await expect.element(shown('Not saved')).not.toBeInTheDocument();
});

// Distance or speed is enough: 50 px in 400 ms leaves by distance, 30 px in 200 ms (0.15 px/ms) by
// speed, while 30 px in 400 ms (0.075 px/ms) does neither.
test.each([
  ['far towards its edge', -50, 400, true],
  ['quickly towards its edge', -30, 200, true],
  ['slowly and not far', -30, 400, false],
  ['away from its edge', 60, 100, false],
])('swiped %s', async (_, way, ms, leaves) => {
  const onDismiss = vi.fn();
  toast('Hello', { duration: 60_000, onDismiss });
  const { x, y } = await settled('Hello');
  const top = box('Hello').top;
  const start = Date.now();
  // The clock is set by hand, so the speed of the swipe doesn't depend on how fast the machine
  // runs the steps.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(start);
  await finger.press(x, y);
  await finger.move(x, y + way / 2);
  clock.mockReturnValue(start + ms);
  await finger.move(x, y + way);
  // Pulled the wrong way, the toast gives at most 16 px for 60 px of finger.
  if (way > 0) expect(box('Hello').top - top).toBeLessThanOrEqual(16);
  await finger.lift();
  clock.mockRestore();
  if (leaves) await expect.poll(toast.getToasts).toEqual([]);
  else await settled('Hello');
  expect(onDismiss).toHaveBeenCalledTimes(leaves ? 1 : 0);
  if (!leaves) expect(box('Hello').top).toBeCloseTo(top, 0);
});

test('a later notice leaves the buttons of an earlier one free', async () => {
  toast('Join the class?', { duration: 60_000, action: { label: 'Join', onClick: () => {} } });
  await settled('Join the class?');
  toast('Ben joined', { duration: 60_000 });
  await settled('Ben joined');
  await expect.poll(() => box('Join').top).toBeGreaterThan(box('Ben joined').bottom);
});

test('buttons close the toast unless they say otherwise', async () => {
  const onCancel = vi.fn();
  toast('Join class', {
    duration: 60_000,
    dismissible: false,
    action: { label: 'Join', onClick: (event) => event.preventDefault() },
    cancel: { label: 'Not now', onClick: onCancel },
  });
  await settled('Join class');
  await page.getByText('Join', { exact: true }).click();
  await page.getByText('Not now').click();
  await pause(300);
  expect(toast.getToasts()).toHaveLength(1);
  expect(onCancel).not.toHaveBeenCalled();
  // Raised again under its id, without `dismissible: false` and without `preventDefault`, the same
  // toast now closes at its button.
  toast('Join class', { id: toast.getToasts()[0].id, action: { label: 'Join now' } });
  await page.getByText('Join now').click();
  await expect.element(shown('Join class')).not.toBeInTheDocument();
});
