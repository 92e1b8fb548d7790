/*
 * Presses the switch with a simulated finger in a real browser and reads sizes, offsets and
 * colours from its nested elements. The owner is played by hand: the value changes by a rerender
 * alone, which separates reporting a press from moving.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { finger } from '../../../../host/views/testFinger';
import { Switch } from './Switch';

const change = vi.fn<(value: boolean) => void>();

test('a switch stretches towards its other side, reports the press, and moves only when its owner says so', async () => {
  const drawn = (value: boolean) => (
    <Switch size="sm" value={value} onValueChange={change} trackColorOn="#ff0000" trackColorOff="#0000ff" />
  );
  const screen = await render(drawn(true));
  const control = screen.getByRole('switch').element();
  // From outside in: the track has the colour, the next element slides, and the innermost
  // stretches, so each movement has a translate of its own.
  const track = control.firstElementChild as HTMLElement;
  const place = track.firstElementChild as HTMLElement;
  const thumb = place.firstElementChild as HTMLElement;
  // Mounted on, it is there at once.
  expect([place.style.translate, track.style.backgroundColor]).toEqual(['14px 3px', 'rgb(255, 0, 0)']);
  expect([track.offsetWidth, track.offsetHeight]).toEqual([30, 19]);

  const { x, y } = track.getBoundingClientRect();
  await finger.press(x + 10, y + 10);
  // The stretch heads for minus 3.8, half the growth of 0.4 * 19, towards the off side.
  await expect.poll(() => Number.parseFloat(thumb.style.translate)).toBeLessThan(-3);
  await finger.lift();
  await expect.poll(() => change.mock.calls).toEqual([[false]]);
  // The press has been reported, but the value is still true, so the thumb stays on the right.
  expect(place.style.translate).toBe('14px 3px');
  await screen.rerender(drawn(false));
  await expect.poll(() => place.style.translate).toBe('3px 3px');
  expect(track.style.backgroundColor).toBe('rgb(0, 0, 255)');
});

test('a disabled switch takes no press', async () => {
  change.mockClear();
  const screen = await render(<Switch value={false} onValueChange={change} disabled accessibilityLabel="Grid" />);
  const { x, y } = screen.getByRole('switch', { name: 'Grid' }).element().getBoundingClientRect();
  await finger.tap(x + 10, y + 10);
  // Leaves time for a late report, which would otherwise come after the check.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(change).not.toHaveBeenCalled();
});
