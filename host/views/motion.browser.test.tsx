/*
 * Renders VynAnimatedView and VynTiming in a browser and checks what reaches the page and the
 * slots as time passes. Some tests hold the clock and pass time by hand to hit exact values on the
 * way; others wait in real time. Slots are shared by the whole module, so the tests use separate
 * names.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { VynAnimatedView, type VynAnimatedViewProps, type VynAnimConfig } from '#/native-package/views/VynAnimatedView';
import { VynTiming } from '#/native-package/views/VynTiming';
import { valueSlots } from '../slots';
import { holdClock } from './testTimer';

/**
 * Being linear from 0 to 1, the opacity equals the share of time gone: 60 of 120 ms read 0.5.
 */
const fade: VynAnimConfig = { durationMs: 120, easing: 'linear', props: [{ p: 'opacity', from: 0, to: 1 }] };
const shown = () => Number(document.querySelector<HTMLElement>('[data-testid="a"]')!.style.opacity);
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
/**
 * The props come last, so a test can replace the description, even with undefined.
 */
const Fade = (props: VynAnimatedViewProps) => <VynAnimatedView testID="a" animConfig={fade} {...props} />;

test.each([
  ['absent: plays', undefined, 0],
  ['true: plays', true, 0],
  ['false: starts there', false, 1],
])('mounting, flag %s', async (_, animateMount, first) => {
  const slot = `m:${animateMount}`;
  const clock = holdClock(120);
  await render(<Fade progress={1} animateMount={animateMount} valueOut={slot} />);
  expect(shown()).toBe(first);
  clock.pass(120);
  await expect.poll(shown).toBe(1);
  clock.release();
  expect(valueSlots.get(slot)).toBe(1);
});

test('a change on the way starts from where the view is, with the description of that moment', async () => {
  const clock = holdClock(120, 10_000);
  const { rerender } = await render(<Fade progress={1} />);
  clock.pass(60);
  await expect.poll(shown).toBeCloseTo(0.5);
  const slow = { ...fade, durationMs: 10_000 };
  await rerender(<Fade progress={0} animConfig={slow} />);
  clock.pass(1000);
  // It leaves from 0.5 and takes the new 10 000 ms: a tenth of the way to 0 gives 0.45.
  await expect.poll(shown).toBeCloseTo(0.45);
  clock.release();
  await rerender(
    <Fade progress={1} animConfig={{ spring: { damping: 30, stiffness: 280, mass: 1 }, props: fade.props }} />,
  );
  await expect.poll(shown).toBe(1);
});

test('a bound view rises at once and falls only after its wait', async () => {
  valueSlots.set('m:on', 1);
  // A slot of 1 lies only halfway through the range from 0.5 to 1.5, yet with bindSnap the view is
  // expected at a full 1.
  await render(<Fade progressBind="m:on" bindInMin={0.5} bindInMax={1.5} bindSnap bindReleaseMs={150} />);
  await expect.poll(shown).toBe(1);
  valueSlots.set('m:on', 0);
  await wait(60);
  valueSlots.set('m:on', 1);
  // Together with the 60 ms before, this exceeds the release wait of 150, so a fall that the
  // second rise had not called off would show by now.
  await wait(180);
  expect(shown()).toBe(1);
  valueSlots.set('m:on', 0);
  await expect.poll(shown).toBe(0);
});

test('a point near the view counts in pixels of the window', async () => {
  // Far off, so that the view starts outside the radius.
  valueSlots.set('m:px', -100_000);
  valueSlots.set('m:py', -100_000);
  const style = { position: 'absolute', left: 100, top: 100, width: 50, height: 50 } as const;
  const near = { progressBind: 'm:px', progressBind2: 'm:py', bindRadius: 30, bindSelfCenter: true, bindSnap: true };
  await render(<Fade {...near} style={style} />);
  const box = document.querySelector('[data-testid="a"]')!.getBoundingClientRect();
  // 25 is half the width, so the point lies 28 beside the centre, just within the radius of 30. At
  // a pixel ratio of 2 that is 56 in the slot's units, which would miss if the ratio were left
  // out.
  valueSlots.set('m:px', (box.left + 25 + 28) * devicePixelRatio);
  valueSlots.set('m:py', (box.top + 25) * devicePixelRatio);
  await expect.poll(shown).toBe(1);
  valueSlots.set('m:px', -100_000);
  await expect.poll(shown).toBe(0);
});

test('a loop turns about the centre until its description goes, and then stands', async () => {
  const turn: VynAnimConfig = {
    durationMs: 100,
    easing: 'linear',
    loop: true,
    props: [{ p: 'rotate', from: 0, to: 360 }],
  };
  const angle = () => getComputedStyle(document.querySelector('[data-testid="a"]')!).rotate;
  const { rerender } = await render(<Fade animConfig={turn} />);
  const seen = new Set<string>();
  // More than three different angles can only come from a view that keeps turning.
  await expect.poll(() => seen.add(angle()).size).toBeGreaterThan(3);
  await rerender(<Fade animConfig={undefined} />);
  const last = angle();
  await wait(50);
  expect(angle()).toBe(last);
});

test('a timing driver runs from what it wrote last, whatever others write', async () => {
  const { rerender } = await render(<VynTiming value="m:t" target={10} durationMs={100} easing="easeOut" />);
  expect(valueSlots.get('m:t')).toBe(10);
  const clock = holdClock(400);
  await rerender(<VynTiming value="m:t" target={110} durationMs={400} easing="easeOut" />);
  // Someone else puts the slot at the goal already. The driver must still leave from 10, its own
  // last value.
  valueSlots.set('m:t', 110);
  clock.pass(200);
  // Half the time eased out is 1 - 0.5³ = 0.875, and 10 + 100 × 0.875 = 97.5.
  await expect.poll(() => valueSlots.get('m:t')).toBe(97.5);
  clock.pass(200);
  await expect.poll(() => valueSlots.get('m:t')).toBe(110);
  clock.release();
});

test('a timing driver that plays at mount starts from the slot', async () => {
  valueSlots.set('m:u', 0.5);
  const seen: number[] = [];
  // Followed before the driver mounts, so that a first write below 0.5 would be caught.
  valueSlots.follow('m:u', (value) => seen.push(value));
  const { unmount } = await render(<VynTiming value="m:u" target={1} durationMs={10_000} animateMount />);
  await expect.poll(() => seen.length).toBeGreaterThan(2);
  expect(Math.min(...seen)).toBeGreaterThanOrEqual(0.5);
  await unmount();
  const left = valueSlots.get('m:u');
  await wait(50);
  // Most of the ten seconds are still to run, so a driver that outlived its view would have moved
  // the slot.
  expect(valueSlots.get('m:u')).toBe(left);
});
