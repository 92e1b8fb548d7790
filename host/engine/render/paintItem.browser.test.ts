/*
 * Checks two awkward items by the colours that reach a canvas. An SVG with HTML inside goes
 * through a whole engine until its green shows. A stroke whose inker throws goes straight to a
 * leaf painter, followed by one that succeeds.
 */
import { expect, test, vi } from 'vitest';
import { newStroke } from '../document/nodes';
import type { BrushShelf, Inker } from '../model';
import { nextFrame, openCanvas, shownPixels } from '../testCanvas';
import type { Pictures } from './decodedPictures';
import { createPicture } from './frame';
import { createLeafPainter } from './paintItem';

/** Markup as diagram tools write it: its texts are pages of their own. */
const diagram = `<svg xmlns="http://www.w3.org/2000/svg" width="80" height="40"><rect width="80" height="40" fill="#0f0"/>
  <foreignObject width="80" height="40"><div xmlns="http://www.w3.org/1999/xhtml">Step 1</div></foreignObject></svg>`;

test('an SVG with HTML in it shows, and the canvas goes on', async () => {
  const { engine, close } = openCanvas();
  engine.addSvgItem(diagram, 100, 100, 80, 40, 'kv://diagram');
  const color = async () => {
    await nextFrame();
    const { data, width } = await shownPixels(engine);
    return [...data.subarray((110 * width + 130) * 4).subarray(0, 3)];
  };
  // The picture may need several frames to appear, so the colour is asked for again until it fits.
  await expect.poll(color).toEqual([0, 255, 0]);
  close();
});

test('what fails to paint is an empty box, and the next one stands where it belongs', () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const inker = {
    paint(context, { points }) {
      // Moves the context before it throws. If that shift outlived the failure, the second stroke
      // would start at 110, outside a picture 100 wide.
      context.translate(50, 0);
      if (points[0] === 0) throw new Error('expected by this test');
      context.fillRect(10, 10, 5, 5);
    },
  } as Partial<Inker>;
  // Strokes ask for no pictures, and at scale 1 the shelf isn't consulted either, so both can be
  // empty.
  const paintLeaf = createLeafPainter(inker as Inker, {} as Pictures, {} as BrushShelf);
  const picture = createPicture(100, 50);
  const stroke = (x: number) =>
    newStroke({
      brushId: '',
      state: { brushId: '', width: 1, opacity: 1, smoothness: 0, color: [0, 0, 0] },
      points: new Float64Array([x, 20, 1, 0, 0, 0]),
      isEraser: false,
    });
  paintLeaf(picture, Object.assign(stroke(0), { bounds: { minX: 10, minY: 10, maxX: 30, maxY: 30 } }), 1);
  paintLeaf(picture, stroke(1), 1);
  const alphaAt = (x: number, y: number) => picture.getImageData(x, y, 1, 1).data[3];
  // In turn: inside the empty box of the failed stroke, inside the square at 60 that the second
  // one fills, and between the two, where nothing may be.
  expect([alphaAt(20, 20) > 0, alphaAt(62, 12), alphaAt(40, 20)]).toEqual([true, 255, 0]);
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
});
