/*
 * Checks in a real browser what the host puts in place of parts of React Native: layout events,
 * pictures of the file store, sizes of the window and layout animations. The tests render views,
 * then read back what the page reports, polling where the answer comes some frames later.
 */
import { Dimensions, Image, LayoutAnimation, type LayoutRectangle, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { CACHE, writeFile } from '../files';

/**
 * Gives the bytes of a filled PNG of this size, so that a size read back can be told from a
 * default.
 */
async function picture(width: number, height: number) {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

test('a view that only moves in its parent reports its new place, once', async () => {
  const layouts: LayoutRectangle[] = [];
  // The width of the first view pushes the second: 10 puts it at x = 10, 50 at x = 50. Its own
  // size stays 20 by 10, so only the change of place can cause the second report.
  const row = (first: number) => (
    <View style={{ flexDirection: 'row', width: 300 }}>
      <View style={{ width: first, height: 10 }} />
      <View style={{ width: 20, height: 10 }} onLayout={(event) => layouts.push(event.nativeEvent.layout)} />
    </View>
  );
  const { rerender } = await render(row(10));
  await expect.poll(() => layouts).toHaveLength(1);
  await rerender(row(50));
  await expect.poll(() => layouts).toHaveLength(2);
  expect(layouts.map(({ x, width }) => [x, width])).toEqual([
    [10, 20],
    [50, 20],
  ]);
});

test('pictures of the file store show under both forms of their address, and have a size', async () => {
  writeFile(`${CACHE}a.png`, await picture(30, 20));
  for (const uri of [`${CACHE}a.png`, '/vyn/cache/a.png']) {
    const loaded = vi.fn();
    const failed = vi.fn();
    await render(<Image source={{ uri }} style={{ width: 30, height: 20 }} onLoad={loaded} onError={failed} />);
    await expect.poll(() => loaded).toHaveBeenCalled();
    expect(failed).not.toHaveBeenCalled();
    expect(await Image.getSize(uri)).toEqual({ width: 30, height: 20 });
  }
  // A file that was never written must reject, with its address in the message, and not stay
  // pending.
  await expect(Image.getSize(`${CACHE}none.png`)).rejects.toThrow('none.png');
});

test('the window is the layout viewport', () => {
  const { width, height } = Dimensions.get('screen');
  // The inner sizes of the window include scrollbars and the layout viewport does not, so this
  // holds while the page shows none.
  expect([width, height]).toEqual([window.innerWidth, window.innerHeight]);
  expect(Dimensions.get('window')).toBe(Dimensions.get('screen'));
});

test('a layout animation plays the change that follows it, and no later one', async () => {
  // At 100 seconds the motion has hardly left its start while the checks below run.
  const slow = LayoutAnimation.create(100_000, 'easeInEaseOut', 'opacity');
  const list = (...ids: string[]) => (
    <View>
      {ids.map((id) => (
        <View key={id} testID={id} style={{ height: 30 }} />
      ))}
    </View>
  );
  const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`);
  const top = (id: string) => Math.round(find(id)!.getBoundingClientRect().top);
  const { rerender } = await render(list('a', 'b', 'c'));
  // The rows are 30 px high, so the three tops lie 30 px apart.
  const before = ['a', 'b', 'c'].map(top);

  LayoutAnimation.configureNext(slow);
  await rerender(list('b', 'c', 'd'));
  // Whoever leaves is still seen where it stood, whoever comes fades in.
  expect(['a', 'b', 'c'].map(top)).toEqual(before);
  expect(Number(getComputedStyle(find('d')!).opacity)).toBeLessThan(0.1);
  // Finishing by hand spares the wait. The finish event arrives a little later and takes 'a' out
  // of the page, hence the poll.
  for (const id of ['a', 'b', 'c', 'd']) for (const motion of find(id)!.getAnimations()) motion.finish();
  await expect.poll(() => find('a')).toBeNull();
  // Each row has moved up by one: 'b' now stands where 'a' began.
  expect(['b', 'c', 'd'].map(top)).toEqual(before);

  // No new animation was asked for, so 'c' has to move up at once.
  await rerender(list('c', 'd'));
  expect(find('c')!.getAnimations()).toEqual([]);
});
