/*
 * Shows the same SVG in two ways and compares the results: the leaf painter draws it from its
 * paths, and the browser draws it as a decoded image. The painter's picture source gives null, so
 * only the path drawing can put the SVG on the paper. Both ways start from an equal white square
 * and use the same place and turn, so their pixel arrays can be compared index by index. The
 * second test reads one pixel in the middle while the item is see-through or filtered.
 */
import { expect, test } from 'vitest';
import { defaultItem, liquidTools, renderApparatus } from '../../../apparatus';
import { pieces } from '../../../apparatus/pieces';
import { newLeaf } from '../document/nodes';
import type { BrushShelf, ImageNode, Inker } from '../model';
import type { Pictures } from './decodedPictures';
import { createPicture } from './frame';
import { lineArtOf } from './lineArt';
import { createLeafPainter } from './paintItem';

const SIDE = 200;

function paper() {
  const picture = createPicture(SIDE, SIDE);
  picture.fillStyle = '#fff';
  picture.fillRect(0, 0, SIDE, SIDE);
  return picture;
}

type Box = Pick<ImageNode, 'width' | 'height'> & { svg: string };

/** Drawn by the painter, which gets no decoded pictures here. */
function painted(fields: Partial<ImageNode>): ImageData {
  const paintLeaf = createLeafPainter(
    {} as Inker,
    { of: () => null } as Partial<Pictures> as Pictures,
    {} as BrushShelf,
  );
  const picture = paper();
  // Position and turn must agree with the numbers in `shown`, which puts the centre at 10 + width
  // / 2 and turns by 0.1. If only one side changes, the comparison fails.
  const node = {
    kind: 'image',
    src: 'lab://',
    x: 10,
    y: 10,
    width: 170,
    height: 170,
    rotation: 0.1,
    filter: 0,
  } as const;
  paintLeaf(picture, newLeaf<ImageNode>({ ...node, ...fields }), 1);
  return picture.getImageData(0, 0, SIDE, SIDE);
}

/** The same as the browser shows it. */
async function shown({ svg, width, height }: Box): Promise<ImageData> {
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  await image.decode();
  const picture = paper();
  picture.translate(10 + width / 2, 10 + height / 2);
  picture.rotate(0.1);
  picture.drawImage(image, -width / 2, -height / 2, width, height);
  return picture.getImageData(0, 0, SIDE, SIDE);
}

test('apparatus is drawn without becoming an image, and looks the same', async () => {
  const layers = liquidTools.createSimpleGradient('#ca57a4', 0.6);
  for (const [i, { type }] of pieces.entries()) {
    const { appearance, liquid } = defaultItem(type);
    const wet = liquid ? { ...liquid, layers } : null;
    const pose = { rotation: 0, flipped: false, engineLiquid: true, mesh3d: true } as const;
    const { svg, w, h } = renderApparatus(type, { appearance, liquid: wet, ...pose })!;
    expect(lineArtOf({ svg } as ImageNode), type).not.toBeNull();
    // Each piece has to be readable as line art, but only those at index 0, 15, 30 and so on go
    // through the slower comparison of pixels.
    if (i % 15) continue;
    // The longer side becomes 160, which still fits the paper of 200 with the offset of 10 and the
    // slight turn.
    const scale = 160 / Math.max(w, h);
    const box = { svg, width: w * scale, height: h * scale };
    const [own, other] = [painted(box).data, (await shown(box)).data];
    // Counts colour values, not pixels, so one pixel can count more than once. The tolerance of 40
    // leaves room for edges that are smoothed differently.
    const differing = own.filter((value, at) => Math.abs(value - other[at]) > 40).length;
    expect(differing, type).toBeLessThan(20);
  }
});

test('see-through or inverted, its lines are still one picture', () => {
  const red = '<path fill="#ff0000" d="M0 0l10 0 0 10-10 0z"/>';
  // The same red square lies there twice. Faded one by one at 0.5, the two would leave a green of
  // about 64 from the white paper; faded as one picture they leave about 128.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="10" height="10" viewBox="0 0 10 10" preserveAspectRatio="none"><g fill="none" stroke-linecap="round" stroke-linejoin="round">${red}${red}</g></svg>`;
  const middle = (fields: Partial<ImageNode>) =>
    painted({ svg, ...fields })
      .data.slice(4 * (95 * SIDE + 95))
      .slice(0, 3);
  expect([...middle({})]).toEqual([255, 0, 0]);
  expect(middle({ opacity: 0.5 })[1]).toBeCloseTo(128, -1);
  expect([...middle({ filter: 1 })]).toEqual([54, 54, 54]);
  expect([...middle({ filter: 2 })]).toEqual([0, 255, 255]);
});
