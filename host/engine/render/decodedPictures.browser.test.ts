import { expect, test } from 'vitest';
import type { ImageNode, PictureShelf } from '../model';
import { createPictures } from './decodedPictures';

function shelfOf(sources: Record<string, Uint8Array>) {
  let tell = (_src: string) => {};
  const shelf: PictureShelf = {
    read: (src) => sources[src] ?? null,
    keep(src, bytes) {
      sources[src] = bytes;
      tell(src);
    },
    onChange(listener) {
      tell = listener;
      return () => {};
    },
  };
  return shelf;
}

const image = (fields: Partial<ImageNode>) => ({ kind: 'image', src: '', filter: 0, ...fields }) as ImageNode;

async function png(width: number, height: number) {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

test('pictures arrive late, once for all who wait, and huge ones are made smaller', async () => {
  const shelf = shelfOf({ bad: new Uint8Array(100), wide: await png(9000, 30) });
  const drawn: ImageNode[] = [];
  const pictures = createPictures(shelf, (nodes) => drawn.push(...nodes));
  const [bad, wide, late, twin] = ['bad', 'wide', 'late', 'late'].map((src) => image({ src }));
  for (const node of [bad, wide, late, twin]) expect(pictures.of(node)).toBeNull();
  await pictures.settled();
  expect(drawn).toEqual([wide]);
  expect((pictures.of(wide) as ImageBitmap).width).toBe(4096);

  shelf.keep('late', await png(4, 4));
  expect(drawn.slice(1)).toEqual([late, twin]);
  pictures.of(late);
  await pictures.settled();
  expect(pictures.of(twin)).not.toBeNull();
});

test('the last picture stays while the next one is decoded, and nothing in an SVG runs', async () => {
  const pictures = createPictures(shelfOf({}), () => {});
  const svg = (more: string) => `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${more}</svg>`;
  const node = image({ svg: svg('<script>window.top.__ran = 1; parent.__ran = 1</script>') });
  pictures.of(node);
  await pictures.settled();
  const first = pictures.of(node);
  expect(first).toBeInstanceOf(HTMLImageElement);
  expect((window as { __ran?: number }).__ran).toBeUndefined();
  node.svg = svg('<g/>');
  expect(pictures.of(node)).toBe(first);
});
