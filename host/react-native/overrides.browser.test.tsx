import { Dimensions, Image, type LayoutRectangle, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { CACHE, writeFile } from '../files';

async function picture(width: number, height: number) {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

test('a view that only moves in its parent reports its new place, once', async () => {
  const layouts: LayoutRectangle[] = [];
  const row = (first: number) => (
    <View style={{ flexDirection: 'row', width: 300 }}>
      <View style={{ width: first, height: 10 }} />
      <View style={{ width: 20, height: 10 }} onLayout={(event) => layouts.push(event.nativeEvent.layout)} />
    </View>
  );
  const { rerender } = await render(row(10));
  await vi.waitFor(() => expect(layouts).toHaveLength(1));
  await rerender(row(50));
  await vi.waitFor(() => expect(layouts).toHaveLength(2));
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
    await vi.waitFor(() => expect(loaded).toHaveBeenCalled());
    expect(failed).not.toHaveBeenCalled();
    expect(await Image.getSize(uri)).toEqual({ width: 30, height: 20 });
  }
  await expect(Image.getSize(`${CACHE}none.png`)).rejects.toThrow('none.png');
});

test('the window is the layout viewport', () => {
  const { width, height } = Dimensions.get('screen');
  expect([width, height]).toEqual([window.innerWidth, window.innerHeight]);
  expect(Dimensions.get('window')).toBe(Dimensions.get('screen'));
});
