/*
 * Drives the colour picker and the marker wheel in a real browser with a simulated finger and
 * mouse. Places are given as a ring and an angle and turned into screen points, so a test can
 * touch the arcs where they should be drawn. Results are read from the sliders' ARIA values, from
 * the mocks for picked colours and from the shared values the picker publishes. A profiler counts
 * renders, because dragging has to work without any.
 */
import { Profiler, useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { getVynData, getVynValue, setVynData, setVynValue } from '#/native-package';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { finger, mouse } from '../../../../../host/views/testFinger';
import { ColorController, type ColorControllerProps } from './ColorController';
import { CopicWheelNative } from './CopicWheelNative';

/**
 * The middle of the viewport of 800 by 800 that is set before each test.
 */
const CENTER = 400;
const TABS = ['hsl', 'hsv', 'rgb', 'oklch', 'copic'];
/**
 * Radii at scale 1. `placeOn` multiplies them by 0.9, which must stay equal to the `scale` given
 * to the picker below.
 */
const RINGS = { tabs: 230, recents: 186, band: 259.7, inner: 333.4, outer: 407.7, opacity: 135 };
const picked = vi.fn();
const pickedOpacity = vi.fn();
const rendered = vi.fn();
/**
 * Set anew by each render of `Picker`, so a test can change props from outside while the picker
 * stays mounted.
 */
let setProps: (props: Partial<ColorControllerProps>) => void;

/** The place at an angle clockwise from the top of the unturned picker. */
const placeOn = (turn: number) => (ring: keyof typeof RINGS, angle: number) => {
  // Zero is at the top and angles grow clockwise; as y grows downwards on the screen, the cosine
  // is negated.
  const radians = ((angle + turn) * Math.PI) / 180;
  const at = (middle: number, way: number): number => middle + 0.9 * RINGS[ring] * way;
  return [at(CENTER, Math.sin(radians)), at(CENTER, -Math.cos(radians))] as [number, number];
};
const place = placeOn(0);
const tap = (ring: keyof typeof RINGS, angle: number) => finger.tap(...place(ring, angle));
/**
 * Aims at the middle of a tab: five share 82 degrees from 184 on. 'rgb' is at index 2, so 184 +
 * 2.5 × 16.4 = 225.
 */
const openTab = (name: string) => tap('tabs', 184 + (TABS.indexOf(name) + 0.5) * (82 / 5));
/**
 * Arcs of other modes may still be mounted. Asking for an enabled slider finds the one in use.
 */
const ring = (name: string) => expect.element(page.getByRole('slider', { name, exact: true, disabled: false }));

function Picker(first: Partial<ColorControllerProps>) {
  const [props, change] = useState(first);
  setProps = (next) => change((known) => ({ ...known, ...next }));
  return (
    <StyleProvider config={appStyleConfig}>
      <Profiler id="picker" onRender={rendered}>
        <ColorController
          open
          centerX={CENTER}
          centerY={CENTER}
          scale={0.9}
          color="#336699"
          onPickColor={picked}
          opacity={1}
          onPickOpacity={pickedOpacity}
          busPrefix="test"
          {...props}
        />
      </Profiler>
    </StyleProvider>
  );
}

// The recent colours live outside the component and would otherwise carry over from one test to
// the next.
beforeEach(async () => {
  await page.viewport(800, 800);
  setVynData('chrome:recentColors', '');
});
// Unmounting comes first, so that a late render or call is not counted for the next test.
afterEach(async () => {
  await cleanup();
  vi.clearAllMocks();
});

test.each([0, -90, 90, 180])('arcs answer where they are drawn when the picker is turned by %d°', async (turn) => {
  const on = placeOn(turn);
  await render(<Picker orientDeg={turn} initialMode="hsv" />);
  // #336699 has the hue 210, and its green, 0x66, is the 102 expected after the switch to RGB.
  await ring('Hue').toHaveAttribute('aria-valuenow', '210');
  const [, , third] = [0, 1, 2].map((at) => on('tabs', 184 + (at + 0.5) * (82 / 5)));
  await finger.tap(...third);
  await ring('Green').toHaveAttribute('aria-valuenow', '102');

  // The slot moves on a spring, so the test waits for its end before it counts renders.
  await expect.poll(() => getVynValue('test_mode_rgb')).toBe(1);
  rendered.mockClear();
  await finger.press(...on('outer', 225));
  await finger.move(...on('outer', 240));
  await finger.move(...on('outer', 300));
  // While the finger is down nothing is rendered and nothing picked. Lifting it reports one
  // colour: red has gone to 255, and green and blue are as before.
  expect([rendered, picked].map((mock) => mock.mock.calls.length)).toEqual([0, 0]);
  await finger.lift();
  expect(picked.mock.calls).toEqual([['#ff6699']]);

  // The rings turn with a finger in the band, and answer where they are then.
  await new Promise((resolve) => setTimeout(resolve, 50));
  rendered.mockClear();
  // The drag turns the rings by 30 degrees, so the next places on the outer ring have 30 added.
  // Red then goes to 0, which gives #006699.
  await finger.drag(on('band', 300), on('band', 315), on('band', 330));
  expect(rendered).not.toHaveBeenCalled();
  await mouse.drag(on('outer', 230 + 30), on('outer', 220 + 30));
  expect(picked).toHaveBeenLastCalledWith('#006699');
  // 225 is the middle of the opacity arc, hence about a half.
  await finger.tap(...on('opacity', 225));
  expect(pickedOpacity.mock.calls).toEqual([[expect.closeTo(0.5, 1)]]);
});

test('models part when one is changed and meet at the switch, without picking a colour', async () => {
  await render(<Picker color="#1a1a2e" />);
  await openTab('copic');
  expect(getVynValue('test_copicActive')).toBe(1);
  await openTab('hsl');
  // The nearest marker is a grey.
  await ring('Hue').toHaveAttribute('aria-valuenow', '0');
  // The tab is already current, so this press must change nothing.
  await openTab('hsl');
  expect(picked).not.toHaveBeenCalled();
  expect(getVynValue('test_copicActive')).toBe(0);
});

test("takes the owner's colour, but not its own one back", async () => {
  await render(<Picker color="#336699" />);
  await tap('inner', 225);
  // The colour the picker has just reported. It is given back in capitals, as an owner might do,
  // and must be known again: the saturation may not jump through a conversion there and back.
  const [[own]] = picked.mock.calls;
  const saturation = page.getByRole('slider', { name: 'Saturation' }).element().getAttribute('aria-valuenow')!;
  setProps({ color: own.toUpperCase() });
  await new Promise((resolve) => setTimeout(resolve, 50));
  await ring('Saturation').toHaveAttribute('aria-valuenow', saturation);
  setProps({ color: '#00ff00' });
  await ring('Hue').toHaveAttribute('aria-valuenow', '120');
  setProps({ open: false });
  await expect.element(page.getByRole('slider')).not.toBeInTheDocument();
  // Closed, the tabs don't answer: after reopening there is still a Hue ring, which RGB doesn't
  // have.
  await openTab('rgb');
  setProps({ open: true });
  await ring('Hue').toHaveAttribute('aria-valuenow', '120');
});

test('a recent colour is one tap away', async () => {
  setVynData('chrome:recentColors', '["#ff0000","#0000ff"]');
  await render(<Picker />);
  // 250 degrees lies on the second of the two colours, blue, with the hue 240.
  await tap('recents', 250);
  await ring('Hue').toHaveAttribute('aria-valuenow', '240');
  expect(picked.mock.calls).toEqual([['#0000ff']]);
  // Neither the owner's colour nor picking one that is already listed makes the list longer.
  expect(JSON.parse(getVynData('chrome:recentColors'))).toHaveLength(2);
});

test('a closed marker wheel is not drawn at all', async () => {
  const { container } = await render(
    <CopicWheelNative size={400} innerRadius={80} outerRadius={180} revealBind="test:reveal" />,
  );
  // Without this option an element hidden by `visibility` would count as visible.
  const isDrawn = () => container.querySelector('text')!.checkVisibility({ visibilityProperty: true });
  expect(isDrawn()).toBe(false);
  // Already a small part of the reveal must show the wheel, and at once: nothing is awaited here.
  setVynValue('test:reveal', 0.1);
  expect(isDrawn()).toBe(true);
});

test('the marker wheel picks the colour under the finger, however it is turned', async () => {
  await render(
    <CopicWheelNative size={400} innerRadius={80} outerRadius={180} colorOut="test:wheel" onColorChange={picked} />,
  );
  // The wheel is 400 wide, so its centre is at 200.
  const at = (radius: number, angle: number): [number, number] => [
    200 + radius * Math.sin((angle * Math.PI) / 180),
    200 - radius * Math.cos((angle * Math.PI) / 180),
  ];
  await finger.tap(...at(84, 3));
  expect(picked).toHaveBeenLastCalledWith({ color: '#FFFFFF', code: '0', family: 'A' });
  await finger.tap(...at(84, 3));
  // The same chip tapped again is reported again.
  expect(picked).toHaveBeenCalledTimes(2);
  // This turns the wheel by 60 degrees and picks nothing. The press at 63 degrees then meets what
  // was at 3 before: family A again, further out.
  await finger.drag(at(150, 10), at(150, 40), at(150, 70));
  expect(picked).toHaveBeenCalledTimes(2);
  await mouse.drag(at(92, 63), at(92, 63));
  expect(picked).toHaveBeenLastCalledWith({ color: '#000000', code: '100', family: 'A' });
  expect(getVynValue('test:wheel')).toBe(0);
});
