/*
 * Drives a FloatingCard in a browser with finger gestures and checks its place, its renders and
 * its size. Screen owns the position and size state, and the steps build on each other: the card
 * grows from where the drag left it.
 */
import { Profiler, useState } from 'react';
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { finger } from '../../../../host/views/testFinger';
import { FloatingCard } from './FloatingCard';

const rendered = vi.fn();

function Screen() {
  const [pos, setPos] = useState<{ x: number; y: number }>();
  const [big, setBig] = useState(false);
  return (
    <View style={{ width: 400, height: 800 }}>
      <Profiler id="card" onRender={rendered}>
        <FloatingCard testID="card" bigFixed {...{ pos, setPos, big, setBig }} winW={400} winH={800} />
      </Profiler>
    </View>
  );
}

test('a card is dragged without any render, settles inside the window and grows with a tap', async () => {
  await render(<Screen />);
  const card = document.querySelector<HTMLElement>('[data-testid="card"]')!;
  expect(card.style.translate).toBe('252px 684px');
  // Drops the renders of mounting, so that the zero below counts the drag alone.
  rendered.mockClear();
  await finger.press(300, 700);
  await finger.move(200, 400);
  // Since the press the finger went -280 and -400: 252 - 280 = -28 and 684 - 400 = 284, past the
  // left edge until it lifts.
  await finger.move(20, 300);
  expect([card.style.translate, rendered.mock.calls.length]).toEqual(['-28px 284px', 0]);
  await finger.lift();
  await expect.poll(() => card.style.translate).toBe('12px 284px');

  await finger.tap(60, 320);
  await expect.poll(() => card.offsetWidth).toBe(264);
  await expect.poll(() => card.style.translate).toBe('12px 236px');
  // This one stays where it is while it is big.
  await finger.drag([60, 320], [100, 420], [100, 500]);
  await expect.poll(() => card.style.translate).toBe('12px 236px');
});
