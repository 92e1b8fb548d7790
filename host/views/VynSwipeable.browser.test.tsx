/*
 * Drives the swipeable row with a simulated finger in a real browser and checks where the content
 * stands, what the panels look like and which callbacks fire. Sweeps take time, so their ends are
 * polled for, while positions under the finger are read at once.
 */
import { View } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { VynSwipeable, type VynSwipeConfig } from '#/native-package/views/VynSwipeable';
import { valueSlots } from '../slots';
import { finger } from './testFinger';

/**
 * The left panel is open at 112 and armed beyond 112 + 50 = 162, which is also where the icon's
 * opacity has gone from 1 to 0.
 */
const config: VynSwipeConfig = {
  leftNatural: 112,
  rightNatural: 44,
  leftThreshold: 56,
  rightThreshold: 40,
  armOvershoot: 50,
  overshootFriction: 4,
  sweepMs: 60,
  restColor: '#f3f4f6',
  leftArmedColor: '#1e1b4b',
  rightArmedColor: '#c0392b',
  bindings: [{ id: 'icon', prop: 'opacity', side: 0, inLo: 112, inHi: 162, outLo: 1, outHi: 0, clamp: true }],
};
const onWillOpen = vi.fn();
const onOpenChange = vi.fn();
const fill = { position: 'absolute', top: 0, bottom: 0, width: 112 } as const;
const Row = ({ command = '' }) => (
  <VynSwipeable {...{ config, command, onWillOpen, onOpenChange }} valueOut="row" style={{ width: 300, height: 50 }}>
    <View testID="swipeLeft" style={[fill, { left: 0 }]}>
      <View testID="icon" />
    </View>
    <View testID="swipeRight" style={[fill, { right: 0 }]} />
    <View testID="swipeContent" style={{ height: 50, backgroundColor: '#fff' }} />
  </VynSwipeable>
);
const element = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;
/**
 * A row at rest carries no translate, which reads as 0.
 */
const place = () => Number.parseFloat(element('swipeContent').style.translate || '0');

beforeEach(() => vi.clearAllMocks());

test('beyond its open width the row is damped and armed; the release tells and closes', async () => {
  await render(<Row />);
  const { left: x, top } = element('swipeContent').getBoundingClientRect();
  const y = top + 20;
  await finger.press(x + 20, y);
  await finger.move(x + 70, y);
  expect(place()).toBeCloseTo(50, 0);
  // The finger has gone 172: 60 beyond the open width, divided by the friction of 4, leaves 15.
  await finger.move(x + 20 + 112 + 60, y);
  expect(place()).toBeCloseTo(112 + 15, 0);
  expect(valueSlots.get('row:lsec')).toBeCloseTo(15, 0);
  expect(element('icon').style.opacity).toBe('0');
  expect(getComputedStyle(element('swipeLeft')).backgroundColor).toBe('rgb(30, 27, 75)');
  await finger.lift();
  // The direction is the finger's: going right uncovers the left panel.
  expect(onWillOpen).toHaveBeenCalledWith('right', true);
  await expect.poll(place).toBe(0);
  expect(onOpenChange).not.toHaveBeenCalled();
});

test('a release beyond the threshold opens; a repeated command closes again', async () => {
  const { rerender } = await render(<Row />);
  const { left: x, top } = element('swipeContent').getBoundingClientRect();
  // The number after the colon makes the second command a new text; the row ignores one equal to
  // the last.
  for (const n of [1, 2]) {
    // 45 to the left is beyond the right threshold of 40, so the row opens to its full 44.
    await finger.drag([x + 200, top + 20], [x + 180, top + 20], [x + 155, top + 20]);
    await expect.poll(place).toBe(-44);
    await rerender(<Row command={`close:${n}`} />);
    await expect.poll(place).toBe(0);
  }
  // 30 stays below the threshold: the row goes back, and no change of openness is told.
  await finger.drag([x + 200, top + 20], [x + 180, top + 20], [x + 170, top + 20]);
  await expect.poll(place).toBe(0);
  expect(onOpenChange.mock.calls.flat()).toEqual([true, false, true, false]);
  expect(onWillOpen).not.toHaveBeenCalled();
});
