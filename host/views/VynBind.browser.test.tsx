/*
 * Checks in a browser that slot values reach the DOM through a binding list and hold there against
 * React's own writes. Each test sets a slot, reads the element back and then disturbs it by a
 * render, a new list or an ease turned round midway. Each test uses a slot name of its own, so
 * values left by one don't reach another.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import { Circle, Svg, TSpan } from 'react-native-svg';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { VynBind, type VynBinding } from '#/native-package/views/VynBind';
import { valueSlots } from '../slots';
import { holdClock } from './testTimer';

const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;

/**
 * Holds the state setter of the mounted `Inside`, so a test can make React rewrite the subtree
 * while `VynBind` itself doesn't render.
 */
let update = (_: number) => {};
function Inside() {
  const [n, setN] = useState(0);
  update = setN;
  return (
    <View style={{ height: 100 }}>
      <View testID="box" style={{ opacity: 0.2 + n / 10, flex: 1 }} />
      <Text testID="label">first {n}</Text>
      <Svg>
        <Circle testID="dot" cx={n} cy={1} r={2} />
        <TSpan testID="word">a</TSpan>
      </Svg>
      {n > 0 && <Text testID="late">late</Text>}
    </View>
  );
}

test('targets follow their slot at once, and the framework does not take them back', async () => {
  const bind: VynBinding[] = [
    { value: 'b:x', target: 'self', prop: 'translateX' },
    { value: 'b:x', target: 'box', prop: 'opacity', inMin: 0, inMax: 10 },
    { value: 'b:x', target: 'box', prop: 'height', from: 20, to: 21 },
    { value: 'b:x', target: 'label', prop: 'text', suffix: ' <b>' },
    { value: 'b:x', target: 'dot', prop: 'cx' },
    { value: 'b:x', target: 'word', prop: 'color', packed: true },
    { value: 'b:x', target: 'late', prop: 'visible', from: 1, to: 0 },
    { value: 'b:x', target: 'missing', prop: 'scale' },
  ];
  valueSlots.set('b:x', 5);
  await render(
    <VynBind testID="root" bind={bind}>
      <Inside />
    </VynBind>,
  );
  // Nothing is awaited in here: a slot change has to show as soon as `set` returns. For 5 that is
  // an opacity of 0.5 (5 of 0 to 10) and a height of 25 (20 plus 5 steps of 1).
  const check = (x: number) => {
    expect(find('root').style.translate).toBe(`${x}px`);
    expect(find('box').style.opacity).toBe(`${x / 10}`);
    expect(find('box').offsetHeight).toBe(20 + x);
    expect(find('label').textContent).toBe(`${x} <b>`);
    expect(find('dot').getAttribute('cx')).toBe(`${x}`);
    expect(getComputedStyle(find('word')).fill).toBe(`rgb(0, 0, ${x})`);
  };
  check(5);
  valueSlots.set('b:x', 8);
  check(8);

  // React now writes an opacity of 0.3 and a `cx` of 1, and `late` mounts after its first lookup
  // found nothing. All of them must still follow 8.
  update(1);
  await expect.poll(() => find('late')).toBeTruthy();
  check(8);
  expect(getComputedStyle(find('late')).visibility).toBe('hidden');
});

test('a new list replaces the old one and gives properties back', async () => {
  const entry = (prop: VynBinding['prop']): VynBinding[] => [{ value: 'b:y', target: 'box', prop }];
  const screen = (bind: VynBinding[], opacity: number) => (
    <VynBind bind={bind}>
      <View testID="box" style={{ opacity }} />
    </VynBind>
  );
  valueSlots.set('b:y', 0.5);
  const { rerender } = await render(screen(entry('opacity'), 0.1));
  // The list is the same, but React's own opacity goes from 0.1 to 0.3 beneath the override, and
  // 0.3 is what must come back later.
  await rerender(screen(entry('opacity'), 0.3));
  expect(find('box').style.opacity).toBe('0.5');
  await rerender(screen(entry('scale'), 0.3));
  expect(find('box').style.opacity).toBe('0.3');
  expect(find('box').style.scale).toBe('0.5');
  // The slot is still followed for `scale`, yet must no longer reach the opacity.
  valueSlots.set('b:y', 0.7);
  expect(find('box').style.opacity).toBe('0.3');
});

test('an eased output runs from where it is and lasts as long as it says', async () => {
  await render(
    <VynBind
      testID="root"
      bind={[{ value: 'b:t', target: 'self', prop: 'translateY', tweenMs: 200, tweenSnap: 0.5 }]}
    />,
  );
  // A translate without a second part counts as a y of 0.
  const y = () => Number.parseFloat(find('root').style.translate.split(' ')[1] ?? '0');
  const clock = holdClock(200);
  valueSlots.set('b:t', 100);
  expect(y()).toBe(0);
  clock.pass(80);
  await expect.poll(y).toBeGreaterThan(10);
  const half = y();
  expect(half).toBeLessThan(100);
  // Turned round midway: the new ease has to start at the value shown, without a jump.
  valueSlots.set('b:t', 0);
  expect(y()).toBe(half);
  clock.pass(200);
  await expect.poll(y).toBe(0);
  clock.release();
});
