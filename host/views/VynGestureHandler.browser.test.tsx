/*
 * Drives the gesture handler with a finger and a mouse in page coordinates and checks its tracks,
 * slots, reported gestures and placement. `Handler` wraps the component and records track values
 * in `track` and gesture types, prefixed with a name, in `gestures`; both are emptied before each
 * test. Many boxes start at 50, 50, so a local point there is the page point less 50. Results that
 * may come later than the input, such as eases and presses, are polled for.
 */
import { useState } from 'react';
import { Pressable, ScrollView, View } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { VynBind } from '#/native-package/views/VynBind';
import { VynGestureHandler, type VynGestureHandlerProps } from '#/native-package/views/VynGestureHandler';
import { valueSlots } from '../slots';
import { pointAt } from './ring';
import { setSurface } from './surface';
import { finger, mouse } from './testFinger';
import { holdTimers } from './testTimer';

type Size = [left: number, top: number, width: number, height: number];
const box = (...[left, top, width, height]: Size) => ({ position: 'absolute', left, top, width, height }) as const;
const element = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;

const track = vi.fn<(value: number, phase: string) => void>();
const gestures: string[] = [];
/**
 * The props come last, so a test can replace the recording callbacks. Values are rounded to two
 * decimals so that they can be compared exactly.
 */
const Handler = ({ name = '', ...props }: VynGestureHandlerProps & { name?: string }) => (
  <VynGestureHandler
    onTrackValue={(value, phase) => track(Math.round(value * 100) / 100, phase)}
    onGesture={(event) => gestures.push(`${name}${event.type}`)}
    {...props}
  />
);

beforeEach(() => {
  track.mockClear();
  gestures.length = 0;
});

const renders = vi.fn();
function Counted() {
  renders();
  return <View testID="thumb" />;
}

test('a linear track follows the finger and writes slots without any render', async () => {
  renders.mockClear();
  await render(
    <VynBind bind={[{ value: 'g:x', target: 'thumb', prop: 'translateX', from: 0, to: 200 }]}>
      <Handler track="linearX" trackInset={11} valueOut="g:x" revealOut="g:r" value={0.25} style={box(50, 50, 222, 40)}>
        <Counted />
      </Handler>
    </VynBind>,
  );
  expect(valueSlots.get('g:x')).toBe(0.25);
  // Counted after mounting: the moves that follow must add no render.
  const before = renders.mock.calls.length;
  // The inset leaves a track of 200, from x 61 to 261, so 161 is 0.5 and puts the thumb at 100px.
  await finger.press(50 + 111, 70);
  await finger.move(50 + 91, 70);
  await finger.move(50 + 111, 70);
  expect(element('thumb').style.translate).toBe('100px');
  for (let x = 0; x < 20; x++) await finger.move(55 + x, 70);
  // Past the end and far below the handler: the held finger still counts, and the value stops at
  // 1.
  await finger.move(265, 300);
  expect(element('thumb').style.translate).toBe('200px');
  expect(renders).toHaveBeenCalledTimes(before);
  await expect.poll(() => valueSlots.get('g:r')).toBe(1);
  await finger.lift();
  expect(track.mock.calls[0]).toEqual([0.5, 'begin']);
  expect(track.mock.calls.at(-1)).toEqual([1, 'end']);
  expect(valueSlots.get('g:x')).toBe(1);
  await expect.poll(() => valueSlots.get('g:r')).toBe(0);
});

test('a panel full of sliders scrolls under the finger, which moves none of them', async () => {
  await render(
    <ScrollView testID="panel" style={box(50, 50, 200, 150)}>
      {[0, 1, 2, 3, 4, 5].map((row) => (
        <Handler key={row} track="linearX" style={{ height: 100 }} />
      ))}
    </ScrollView>,
  );
  // The first leg goes 3 across and 20 up, so the panel scrolls. The later, more sideways legs
  // must not wake a slider.
  await finger.drag([100, 180], [103, 160], [110, 120], [140, 80]);
  expect(element('panel').scrollTop).toBeGreaterThan(50);
  expect(track).not.toHaveBeenCalled();
  // Without an inset, x 150 lies 100 into a width of 200, hence 0.5.
  await finger.tap(150, 100);
  expect(track.mock.calls).toEqual([
    [0.5, 'begin'],
    [0.5, 'end'],
  ]);
});

test('a touch that is taken away ends with the last value', async () => {
  await render(<Handler track="panX" trackMin={-16} valueOut="g:pan" style={box(50, 50, 200, 100)} />);
  await finger.press(200, 90);
  // A way of -100, which is held at the minimum of -16.
  await finger.move(100, 90);
  await finger.cancel();
  expect(track.mock.calls.at(-1)).toEqual([-16, 'end']);
  expect(valueSlots.get('g:pan')).toBe(-16);
});

test('a held drag runs to its end though the handler is switched off', async () => {
  const screen = (enabled: boolean) => (
    <Handler enabled={enabled} track={enabled ? 'panX' : undefined} style={box(50, 50, 200, 100)} />
  );
  const { rerender } = await render(screen(true));
  await finger.press(100, 90);
  // Takes away both `enabled` and `track` in the middle of the drag, which must still report its
  // 30 pixels and its end.
  await rerender(screen(false));
  await finger.move(130, 90);
  await finger.lift();
  expect(track.mock.calls.at(-1)).toEqual([30, 'end']);
  track.mockClear();
  gestures.length = 0;
  await finger.drag([100, 90], [140, 90]);
  expect(gestures).toEqual([]);
});

test('of concentric rings each takes its own touches, in its own turned frame, and the rest falls through', async () => {
  // With a tolerance of 8 the rings take radii 72 to 88 and 32 to 48. A tap at 60 meets neither
  // and has to reach the button beneath.
  const ring = (name: string, r: number) => (
    <Handler
      name={name}
      track="angular"
      trackArc={{ cx: 100, cy: 100, r, start: 0, end: 90, tol: 8 }}
      style={box(0, 0, 200, 200)}
    />
  );
  const below = vi.fn();
  await render(
    <View style={box(50, 50, 200, 200)}>
      <Pressable onPress={below} style={box(0, 0, 200, 200)} />
      <View style={[box(0, 0, 200, 200), { transform: [{ rotate: '90deg' }] }]} pointerEvents="box-none">
        {ring('outer', 80)}
        {ring('inner', 40)}
      </View>
    </View>,
  );
  // The layer is turned by 90: what the handler calls 45 degrees lies at 135.
  const at = (r: number) => [150 + r * Math.SQRT1_2, 150 + r * Math.SQRT1_2] as const;
  await finger.tap(...at(80));
  expect(gestures).toEqual(['outer30', 'outer32']);
  // 45 degrees on an arc from 0 to 90 is half the track.
  expect(track.mock.calls[0][0]).toBe(0.5);
  await finger.tap(...at(40));
  expect(gestures.slice(2)).toEqual(['inner30', 'inner32']);
  await finger.tap(...at(60));
  expect(gestures).toHaveLength(4);
  await expect.poll(() => below.mock.calls.length).toBe(1);
});

test('where neighbouring arcs share the room around their ends, a touch belongs to the one drawn nearest', async () => {
  // Red covers 0 to 80 degrees and green 90 to 170, so the middle of the gap is 85. A tap at 84 is
  // 4 from red and 6 from green; at 86 it is the other way round. Green comes later in the tree,
  // so order alone must not decide.
  const arc = (name: string, start: number) => (
    <Handler
      name={name}
      track="angular"
      trackArc={{ cx: 100, cy: 100, r: 80, start, end: start + 80, tol: 20, fudge: 15 }}
      style={box(0, 0, 200, 200)}
    />
  );
  await render(
    <View style={box(50, 50, 200, 200)}>
      {arc('red', 0)}
      {arc('green', 90)}
    </View>,
  );
  const tap = (degrees: number) => {
    const { x, y } = pointAt(150, 150, 85, degrees);
    return finger.tap(x, y);
  };
  await tap(78);
  await tap(84);
  await tap(86);
  expect(gestures).toEqual(['red30', 'red32', 'red30', 'red32', 'green30', 'green32']);
});

test('a ring below a view without touches takes none', async () => {
  // The tap at 150, 70 is exactly on this ring, 80 above its middle at 150, 150. What is forbidden
  // two views further up must hold for the ring as well.
  const ring = { cx: 100, cy: 100, r: 80, start: 0, end: 360, tol: 10 };
  await render(
    <View pointerEvents="none">
      <View>
        <Handler trackArc={ring} style={box(50, 50, 200, 200)} />
      </View>
    </View>,
  );
  await finger.tap(150, 70);
  expect(gestures).toEqual([]);
});

test('the innermost handler owns a touch; a button in a track is pressed until the finger moves', async () => {
  const press = vi.fn();
  const release = vi.fn();
  await render(
    <Handler name="a" style={box(50, 50, 250, 200)}>
      <Handler name="b" track="panX" style={box(0, 0, 200, 100)}>
        <Pressable onPress={press} onPressOut={release} style={{ width: 100, height: 100 }} />
      </Handler>
    </Handler>,
  );
  await finger.tap(100, 100);
  expect(gestures).toEqual(['b30', 'b32']);
  await expect.poll(() => press.mock.calls.length).toBe(1);
  // The tap has released the button too, so only what the drag does counts from here.
  release.mockClear();
  await finger.press(100, 100);
  // After 6 pixels the button is still pressed, after 12 it is let go. Coming back to 4 from the
  // start must not press it again.
  await finger.move(106, 100);
  expect(release).not.toHaveBeenCalled();
  await finger.move(112, 100);
  expect(release).toHaveBeenCalled();
  await finger.move(104, 100);
  await finger.lift();
  // Ends where it began, which must still not count as a press after a way of 30.
  await mouse.drag([100, 100], [130, 100], [100, 100]);
  // Inside `a` but outside `b`, which ends at 250, 150.
  await finger.tap(275, 200);
  expect(gestures.at(-1)).toBe('a2');
  // Gives a late press the time to arrive before the count.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(press).toHaveBeenCalledTimes(1);
  // A mouse that slips by 3 pixels still presses the button.
  await mouse.drag([100, 100], [103, 100]);
  await expect.poll(() => press.mock.calls.length).toBe(2);
});

test('a dial turns with the finger, tells its turn with a tap, and returns when left alone', async () => {
  const onTap = vi.fn();
  const idle = holdTimers(150);
  await render(
    <Handler
      testID="dial"
      rotary
      rotationDeg={30}
      rotaryIdleResetMs={150}
      trackArc={{ cx: 100, cy: 100, r: 80, start: 0, end: 360, tol: 20 }}
      onTap={onTap}
      style={box(50, 50, 200, 200)}
    />,
  );
  expect(element('dial').style.rotate).toBe('30deg');
  // From the top to the right about 150, 150 is a quarter turn, which adds 90 to the initial 30.
  await finger.drag([150, 70], [200, 90], [230, 150]);
  await finger.tap(230, 150);
  const { rotation, x, y } = onTap.mock.calls[0][0];
  // The place is told in the unturned box: 230 and 150 less 50 give 180 and 100, although the dial
  // stands at 120 degrees.
  expect([rotation, x, y].map(Math.round)).toEqual([120, 180, 100]);
  idle.fire();
  idle.release();
  await expect.poll(() => element('dial').style.rotate).toBe('30deg');
});

test('after a change of size a dial turns about its present middle', async () => {
  const dial = (size: number) => (
    <Handler
      testID="dial"
      rotary
      rotationDeg={90}
      trackArc={{ cx: size / 2, cy: size / 2, r: 40, start: 0, end: 360, tol: 20 }}
      style={box(50, 50, size, size)}
    />
  );
  const { rerender } = await render(dial(200));
  await rerender(dial(100));
  const { left, top } = element('dial').getBoundingClientRect();
  // If it turned about the old middle at 100, 100, the smaller box would have its left edge at
  // 150.
  expect([left, top].map(Math.round)).toEqual([50, 50]);
});

const onPanEnd = vi.fn();
function Card() {
  const [snap, setSnap] = useState({ x: 20, y: 20 });
  return (
    <Handler
      testID="card"
      draggable
      snapX={snap.x}
      snapY={snap.y}
      dragHitRadius={30}
      onPanEnd={(event) => {
        onPanEnd(Math.round(event.x), Math.round(event.y));
        // The owner answers with a place other than the one where the card was dropped.
        setSnap({ x: 200, y: 20 });
      }}
      style={{ width: 100, height: 100 }}
    />
  );
}

test('a draggable handler reports where it was dropped and goes to the place its owner gives', async () => {
  await render(
    <View style={box(50, 50, 300, 300)}>
      <Card />
    </View>,
  );
  const place = () => element('card').style.translate;
  expect(place()).toBe('20px 20px');
  // The middle of the card is at 120, 120. This drag starts on the card but about 64 away from the
  // middle, beyond the radius of 30.
  await finger.drag([75, 75], [150, 150]);
  expect(onPanEnd).not.toHaveBeenCalled();
  // Moves by 80 and 20 from 20, 20, so the drop is at 100, 40.
  await finger.drag([120, 120], [170, 130], [200, 140]);
  expect(onPanEnd).toHaveBeenCalledWith(100, 40);
  await expect.poll(place).toBe('200px 20px');
});

test('without an answer it settles on the corner nearest to it', async () => {
  const corners = [
    { x: 0, y: 0 },
    { x: 200, y: 200 },
  ];
  await render(
    <View style={box(50, 50, 300, 300)}>
      <Handler testID="card" draggable snapX={0} snapY={0} snapCorners={corners} style={{ width: 100, height: 100 }} />
    </View>,
  );
  // A way of 130 on both axes ends 70 short of the far corner and 130 away from the near one.
  await finger.drag([100, 100], [200, 200], [230, 230]);
  await expect.poll(() => element('card').style.translate).toBe('200px 200px');
});

test('what is pushed along one way leaves every other touch to the canvas beneath, from its beginning', async () => {
  await render(
    <>
      <View testID="canvas" style={box(0, 0, 300, 300)} />
      <Handler track="panY" trackMax={16} style={box(50, 50, 200, 60)} />
    </>,
  );
  const canvasHost = element('canvas');
  setSurface({ canvasHost, width: 300, height: 300, scale: 1 });
  const heard: string[] = [];
  for (const type of ['pointerdown', 'pointermove', 'pointerup'] as const) {
    canvasHost.addEventListener(type, ({ clientX, clientY, pointerId }) => {
      // Capturing throws for a pointer that isn't active, so the press handed on must carry the id
      // of the real one.
      if (type === 'pointerdown') canvasHost.setPointerCapture(pointerId);
      heard.push(`${type.slice(7)} ${Math.round(clientX)} ${Math.round(clientY)}`);
    });
  }
  // A swipe, however steep, and a tap are the notice's own.
  await finger.drag([100, 80], [104, 60], [110, 40]);
  await finger.tap(100, 80);
  expect(heard).toEqual([]);

  track.mockClear();
  await finger.drag([100, 80], [112, 82], [150, 90]);
  // The canvas hears the press where the finger first came down, not where the handler gave it up,
  // and the track ends at 0.
  expect([heard[0], heard.at(-2), heard.at(-1)]).toEqual(['down 100 80', 'move 150 90', 'up 150 90']);
  expect(track.mock.calls.at(-1)).toEqual([0, 'end']);
  heard.length = 0;
  // Straight along the axis, but downwards: this too belongs to the canvas.
  await finger.drag([100, 80], [100, 100], [100, 140]);
  expect(heard[0]).toBe('down 100 80');
  // The surface outlives the test unless it is cleared.
  setSurface(null);
});
