/*
 * Tests the decoding of pictures in a real browser, against a shelf held in memory. The tests
 * share one pattern: asking for a picture gives null or an older one and starts the loading,
 * `settled` waits for that, and asking again shows the outcome. The list of drawn nodes records
 * which ones were reported as ready to be painted anew.
 */
import { expect, test, vi } from 'vitest';
import type { ImageNode, PictureShelf } from '../model';
import { createPictures } from './decodedPictures';

function shelfOf(sources: Record<string, Uint8Array>) {
  // Holds one listener, the last to subscribe; until then keep tells nobody.
  let tell = (_src: string) => {};
  const shelf: PictureShelf = {
    read: async (src) => sources[src] ?? null,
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

const image = (fields: Partial<ImageNode>) =>
  ({ kind: 'image', src: '', filter: 0, width: 10, height: 10, ...fields }) as ImageNode;

async function png(width: number, height: number) {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

test('pictures arrive late, once for all who wait, and huge ones are made smaller', async () => {
  const shelf = shelfOf({ bad: new Uint8Array(100), wide: await png(9000, 30) });
  const drawn: ImageNode[] = [];
  const pictures = createPictures(
    shelf,
    (nodes) => drawn.push(...nodes),
    () => true,
  );
  const [bad, wide, late, twin] = ['bad', 'wide', 'late', 'late'].map((src) => image({ src }));
  for (const node of [bad, wide, late, twin]) expect(pictures.of(node, 500)).toBeNull();
  await pictures.settled();
  // The bytes of `bad` are no image and `late` isn't on the shelf yet, so only `wide` is reported.
  expect(drawn).toEqual([wide]);
  expect((pictures.of(wide, 500) as ImageBitmap).width).toBe(4096);

  shelf.keep('late', await png(4, 4));
  // Both nodes with this source are reported as soon as the bytes are kept, before anything is
  // decoded. Below, only `late` asks, yet `twin` gets the picture too.
  expect(drawn.slice(1)).toEqual([late, twin]);
  pictures.of(late, 1);
  await pictures.settled();
  expect(pictures.of(twin, 1)).not.toBeNull();
});

test('a window full of pictures comes to rest; those out of sight are forgotten', async () => {
  const sources = Object.fromEntries(
    await Promise.all(Array.from({ length: 300 }, async (_, i) => [`${i}`, await png(i + 1, 9)] as const)),
  );
  const read = vi.fn(async (src: string) => sources[src] ?? null);
  const nodes = Object.keys(sources).map((src) => image({ src }));
  const seen = new Set(nodes);
  const isSeen = (node: ImageNode) => seen.has(node);
  // Serves as the redraw callback as well: each report asks for the pictures again, as a repaint
  // would. If pictures in sight pushed each other out, this would go round and read more than 300
  // times.
  const draw = (list: Iterable<ImageNode>) => [...list].map((node) => pictures.of(node, 1));
  const pictures = createPictures({ ...shelfOf({}), read }, draw, isSeen, 1000);
  draw(nodes);
  await pictures.settled();
  expect(draw(nodes)).not.toContain(null);
  expect(read).toHaveBeenCalledTimes(300);

  // Nothing is in sight from here on, so loading one more picture is enough to have some of the
  // first nine forgotten.
  seen.clear();
  sources.more = await png(1, 1);
  draw([image({ src: 'more' })]);
  await pictures.settled();
  expect(draw(nodes.slice(0, 9))).toContain(null);
});

test('a picture is as fine as it is seen, and stays while a finer one is made', async () => {
  const drawn: ImageNode[] = [];
  const pictures = createPictures(
    shelfOf({ a: await png(2000, 1000) }),
    (nodes) => drawn.push(...nodes),
    () => true,
  );
  const node = image({ src: 'a', width: 100, height: 50 });
  const widthAt = (scale: number) => (pictures.of(node, scale) as ImageBitmap | null)?.width;
  widthAt(1);
  await pictures.settled();
  // 100 units at scale 1 need 100 pixels and get 128. At scale 8 they need 800, but the 128 stay
  // until the finer picture is ready.
  expect([widthAt(1), widthAt(8)]).toEqual([128, 128]);
  await pictures.settled();
  // The finer one has 1024 and also serves scale 1 afterwards. Two reports, one for each decoding.
  expect([widthAt(8), widthAt(1), drawn.length]).toEqual([1024, 1024, 2]);
});

test('the last picture stays while the next one is decoded, and nothing in an SVG runs', async () => {
  const pictures = createPictures(
    shelfOf({}),
    () => {},
    () => true,
  );
  const svg = (more: string) => `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${more}</svg>`;
  // Were the SVG run as a document in a frame, `parent` would be this window and the mark would
  // show up here.
  const node = image({ svg: svg('<script>window.top.__ran = 1; parent.__ran = 1</script>') });
  pictures.of(node, 1);
  await pictures.settled();
  const first = pictures.of(node, 1);
  expect(first).toBeInstanceOf(HTMLImageElement);
  expect((window as { __ran?: number }).__ran).toBeUndefined();
  node.svg = svg('<g/>');
  // Asked at once after the change, so the new SVG can't be ready and the very same element must
  // come back.
  expect(pictures.of(node, 1)).toBe(first);
});
