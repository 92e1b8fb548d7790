/*
 * Drives the slider with a simulated finger and with keys in a real browser, and reads the result
 * from the DOM and from the callbacks. Owned plays the controlling parent: it stores what
 * onValueChange reports and passes it back as `value`. The shared mocks and the `heard` list
 * record renders, live values and the order of change and commit, so they are emptied before each
 * test. Positions are worked out from measured boxes, so a test must render before it can aim.
 */
import { Profiler, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { finger } from '../../../../host/views/testFinger';
import { Slider, type SliderProps } from './Slider';

const rendered = vi.fn();
const live = vi.fn();
/**
 * Change and commit go into one list, so that their order can be checked as well as their values.
 */
const heard: string[] = [];
const part = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;

/** A slider whose owner keeps the value. */
function Owned({ value, ...props }: SliderProps) {
  // The `value` prop is read at mount alone; a later one has no effect unless the key changes too.
  const [held, setHeld] = useState(value);
  return (
    <Profiler id="slider" onRender={rendered}>
      <Slider
        accessibilityLabel="Width"
        value={held}
        onValueChangeLive={live}
        onValueChange={(values) => {
          heard.push(`change ${values}`);
          setHeld(values);
        }}
        onValueCommit={(values) => heard.push(`commit ${values}`)}
        {...props}
      />
    </Profiler>
  );
}

beforeEach(() => {
  vi.clearAllMocks();
  heard.length = 0;
});

test('a thumb follows the finger without any render and comes to rest on the value', async () => {
  const screen = await render(
    <Owned value={[2]} min={0} max={4} step={1} length={100} thumbRadius={10} showDragBubble />,
  );
  const { left, top } = part('vyn-slider-thumb').getBoundingClientRect();
  // The thumb at 2 of 4 lies in the middle of the track, its centre 16 beside its edge.
  const at = (share: number) => [left + 16 + (share - 0.5) * 100, top + 10] as const;
  // 2 of 4 is half of the 100 long track.
  expect(part('vyn-slider-thumb').style.translate).toBe('50px');
  // Forgets the renders of mounting, so that the drag is judged by itself.
  rendered.mockClear();

  await finger.press(...at(0.5));
  await finger.move(...at(0.55));
  await finger.move(...at(0.6));
  // The thumb sits at the finger's own place, 0.6 of 100, though that is 2.4 and the step of 1
  // makes it 2.
  expect(Number.parseFloat(part('vyn-slider-thumb').style.translate)).toBeCloseTo(60, 1);
  await expect.poll(() => part('vyn-slider-bubble').style.opacity).toBe('1');
  expect(rendered).not.toHaveBeenCalled();
  expect(heard).toEqual([]);
  await finger.lift();
  expect(live).toHaveBeenCalledWith([2]);
  // One change, then one commit, and both wait for the release.
  expect(heard).toEqual(['change 2', 'commit 2']);
  // The owner has had 2 all along.
  expect(part('vyn-slider-thumb').style.translate).toBe('50px');

  // A tap on the far end picks the maximum, 4, with no drag.
  await finger.tap(...at(1));
  await expect.element(screen.getByRole('slider', { name: 'Width' })).toHaveAttribute('aria-valuenow', '4');
});

test('an arc turns its thumb without any render', async () => {
  await render(
    <Owned
      variant="circular"
      value={[0.5]}
      max={1}
      radius={90}
      thumbRadius={5}
      trackWidth={3}
      startAngle={280}
      endAngle={350}
    />,
  );
  const holder = part('vyn-arc-thumb');
  // Half of the way from 280 to 350 degrees is 315. The holder is as wide as the whole circle with
  // its thumb: 2 * (90 + 5) = 190.
  expect([holder.style.rotate, holder.offsetWidth]).toEqual(['315deg', 190]);
  const at = (angle: number) => {
    const { x, y } = holder.parentElement!.getBoundingClientRect();
    // The slider counts its angles from the top, cosine and sine from the right, hence the quarter
    // turn taken off.
    const turn = ((angle - 90) * Math.PI) / 180;
    return [x + 95 + 90 * Math.cos(turn), y + 95 + 90 * Math.sin(turn)] as const;
  };
  rendered.mockClear();
  await finger.press(...at(315));
  await finger.move(...at(325));
  await finger.move(...at(336));
  expect(Number.parseFloat(holder.style.rotate)).toBeCloseTo(336, 0);
  expect(rendered).not.toHaveBeenCalled();
  await finger.lift();
  // Cutting 7 characters drops "change ". The value is (336 - 280) / 70 = 0.8 of the arc.
  expect(Number.parseFloat(heard[0].slice(7))).toBeCloseTo(0.8, 1);
});

// The press at 60 is 40 away from the thumb at 20 but 20 away from the one at 80, so the upper
// thumb jumps to 60 and then follows to 70.
test('of two thumbs the nearer moves, and the release commits the last place', async () => {
  const screen = await render(<Owned value={[20, 80]} step={1} length={100} thumbRadius={10} />);
  const { x, y } = screen.getByRole('group', { name: 'Width' }).element().getBoundingClientRect();
  const at = (value: number): [number, number] => [x + 16 + value, y + 40];
  await finger.drag(at(60), at(70));
  expect(live.mock.calls[0]).toEqual([[20, 60]]);
  expect(heard).toEqual(['change 20,70', 'commit 20,70']);
});

test('a disabled slider hears nothing; one that its owner has emptied shows no old pick', async () => {
  // Both handlers are the same mock, so a single check covers live and final reports.
  const slider = (value: number[] | undefined, disabled: boolean) => (
    <Slider value={value} defaultValue={[70]} disabled={disabled} onValueChange={live} onValueChangeLive={live} />
  );
  const { rerender } = await render(slider(undefined, true));
  const { left, top } = part('vyn-slider-thumb').getBoundingClientRect();
  await finger.drag([left + 10, top + 5], [left + 40, top + 5]);
  expect(live).not.toHaveBeenCalled();
  await rerender(slider([50], false));
  // The owner withdraws its 50. The thumb must go to the minimum, neither staying at 50 nor
  // falling back to the default 70.
  await rerender(slider(undefined, false));
  expect(part('vyn-slider-thumb').style.translate).toBe('0px');
});

test('keys move a thumb as far as its neighbour, its end and its step let it', async () => {
  const screen = await render(<Owned value={[2]} min={0} max={40} step={1} />);
  const slider = screen.getByRole('slider', { name: 'Width' });
  (slider.element() as HTMLElement).focus();
  // From 2 the keys give 3, 4, 14 and 13: PageUp goes ten steps at once.
  await userEvent.keyboard('{ArrowRight}{ArrowUp}{PageUp}{ArrowLeft}');
  await expect.element(slider).toHaveAttribute('aria-valuenow', '13');
  // End goes to 40, and the arrow after it cannot pass the maximum.
  await userEvent.keyboard('{End}{ArrowRight}');
  await expect.element(slider).toHaveAttribute('aria-valuenow', '40');
  expect(heard.at(-1)).toBe('commit 40');
  expect(live).toHaveBeenLastCalledWith([40]);

  // The new key remounts Owned, so that it takes up the two new values.
  await screen.rerender(<Owned key="range" value={[2, 3]} min={0} max={40} step={1} minStepsBetweenThumbs={1} />);
  const low = screen.getByRole('slider').first();
  (low.element() as HTMLElement).focus();
  // With one step required between the thumbs, 2 is already as close to 3 as it may come. The
  // blocked presses leave the pair as it was.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  expect(heard.at(-1)).toBe('commit 2,3');
  await userEvent.keyboard('{ArrowLeft}');
  expect(heard.at(-1)).toBe('commit 1,3');
});
