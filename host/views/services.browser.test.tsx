/*
 * Renders views of the native package in a real browser and looks at what comes out of them: slot
 * writes, callbacks, markup and animations. Much of it arrives only after effects or frames, so
 * the tests poll for it. Motions that must be caught on their way get 100 seconds, so that they
 * are still running when looked at.
 */
import { Text, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { reactionLottie } from '#/components/views/Reactions/reactionLottie';
import { VynAccordion } from '#/native-package/views/VynAccordion';
import VynKeyboardProvider from '#/native-package/views/VynKeyboardProvider';
import { VynLayerThumb } from '#/native-package/views/VynLayerThumb';
import { VynLottie } from '#/native-package/views/VynLottie';
import { VynSurface } from '#/native-package/views/VynSurface';
import { setLayerPicture } from '../engine/madePictures';
import { driveKeyboard } from '../keyboard';
import { valueSlots } from '../slots';
import { currentSurface } from './surface';

test('the keyboard tells its goal first and its rest last', async () => {
  await render(
    <VynKeyboardProvider>
      <Text>app</Text>
    </VynKeyboardProvider>,
  );
  const name = '__vynKeyboardHeight';
  const writes: [string, number][] = [];
  // The prefix lets in the `:target` and `:settled` slots too, so their order among the heights
  // can be told.
  const stop = valueSlots.onWrite((slot, value) => slot.startsWith(name) && writes.push([slot, value]));
  driveKeyboard(300, 100_000);
  expect(writes).toEqual([[`${name}:target`, 300]]);
  await expect.poll(() => writes.some(([slot, height]) => slot === name && height > 0 && height < 300)).toBe(true);
  // Emptied in place, because the listener goes on pushing into this same array.
  writes.length = 0;
  driveKeyboard(0, 50);
  expect(writes).toEqual([[`${name}:target`, 0]]);
  await expect.poll(() => writes.at(-1)).toEqual([`${name}:settled`, 0]);
  // The height itself reaches 0 before the keyboard counts as settled.
  expect(writes.at(-2)).toEqual([name, 0]);
  stop();
});

test('the surface reports its first and every new size, and where the next engine draws', async () => {
  const onReady = vi.fn();
  const screen = (width: number) => <VynSurface onSurfaceReady={onReady} style={{ width, height: 50 }} />;
  const { rerender, unmount } = await render(screen(100));
  const scale = devicePixelRatio;
  // Reported in physical pixels: at a scale of 2 a view of 100 by 50 gives 200 by 100.
  await expect.poll(() => onReady.mock.calls.at(-1)).toEqual([{ width: 100 * scale, height: 50 * scale, scale }]);
  await rerender(screen(200));
  await expect.poll(() => onReady.mock.calls.length).toBe(2);
  expect(currentSurface()).toMatchObject({ width: 200 * scale, height: 50 * scale, scale });
  // The host is measured in CSS pixels, so the scale stays out of it.
  expect(currentSurface()!.canvasHost.clientWidth).toBe(200);
  await unmount();
  expect(currentSurface()).toBeNull();
});

test('a thumbnail shows the picture of its layer as soon as there is one', async () => {
  const { container } = await render(<VynLayerThumb layerId="7" style={{ width: 20, height: 20 }} />);
  expect(container.querySelector('img')).toBeNull();
  // The id has to be that of the thumbnail, which is already mounted and must pick the picture up
  // by itself.
  setLayerPicture('7', 'data:image/gif;base64,R0lGODlhAQABAAAAACw=');
  await expect.poll(() => container.querySelector('img')?.src).toContain('data:image/gif');
});

test('an accordion draws its children from their old places', async () => {
  const screen = (height: number) => (
    <VynAccordion durationMs={100_000}>
      <View style={{ height }} />
      <View testID="below" style={{ height: 10 }} />
    </VynAccordion>
  );
  const { rerender } = await render(screen(20));
  const below = document.querySelector<HTMLElement>('[data-testid="below"]')!;
  const top = () => Math.round(below.getBoundingClientRect().top);
  const before = top();
  // Only what has been drawn can glide.
  await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
  await rerender(screen(120));
  await expect.poll(() => below.getAnimations().length).toBe(1);
  // The layout has already moved it down; the animation, hardly begun, still draws it where it
  // was.
  expect(top()).toBe(before);
  below.getAnimations()[0].finish();
  // The view above grew from 20 to 120, which leaves it 100 lower once the glide is over.
  expect(top()).toBe(before + 100);
});

test('an animation plays while it can be seen, and rests while it can not', async () => {
  // A margin of 100 pushes the animation out of a box 40 wide that clips it: still mounted, but
  // not to be seen.
  const Hand = ({ away }: { away: number }) => (
    <View style={{ width: 40, height: 40, overflow: 'hidden' }}>
      <VynLottie source={reactionLottie('👋', '')!} style={{ width: 40, height: 40, marginLeft: away }} />
    </View>
  );
  const { rerender, container } = await render(<Hand away={0} />);
  /** Over a few frames. */
  const moves = async () => {
    // Any change of the markup within ten frames counts as playing.
    const before = container.innerHTML;
    for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
    return container.innerHTML !== before;
  };
  await expect.poll(moves).toBe(true);
  await rerender(<Hand away={100} />);
  await expect.poll(moves).toBe(false);
  await rerender(<Hand away={0} />);
  await expect.poll(moves).toBe(true);
});
