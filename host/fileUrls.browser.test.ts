/*
 * Loads a small SVG and one that unfolds enormously through `withFileUrl`, once by a file address
 * and twice by web addresses, and tells them apart by the width the image ends up with.
 */
import { expect, test, vi } from 'vitest';
import { CACHE, writeFile } from './files';
import { withFileUrl } from './fileUrls';

const svg = (shapes: string) =>
  new TextEncoder().encode(`<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${shapes}</svg>`);
/**
 * Each group refers ten times to the one before, so the ninth stands for 10^9 references in about
 * two kilobytes.
 */
const PICTURES = {
  good: svg('<path d="M0 0h9v9z"/>'),
  // Ten times as many copies at each level.
  bad: svg(
    Array.from({ length: 9 }, (_, of) => `<g id="a${of + 1}">${`<use href="#a${of}"/>`.repeat(10)}</g>`).join(''),
  ),
};

test.each([
  ['a file', `${CACHE}a.svg`],
  ["a peer's picture on the server", `${location.origin}/files/download/1`],
  ['a picture on the web', 'https://elsewhere.test/a.svg'],
])('%s shows, unless it would end the page', async (_, address) => {
  const show = async (bytes: Uint8Array) => {
    writeFile(`${CACHE}a.svg`, bytes);
    const reply = new Response(bytes as BodyInit, { headers: { 'Content-Type': 'image/svg+xml' } });
    const ask = vi.spyOn(window, 'fetch').mockResolvedValue(reply);
    const image = new Image();
    await withFileUrl(address, (url) => {
      image.src = url;
      // A refused picture fails to decode; swallowed here, it shows as a width of 0.
      return image.decode().catch(() => {});
    });
    ask.mockRestore();
    return image.naturalWidth;
  };
  expect([await show(PICTURES.good), await show(PICTURES.bad)]).toEqual([9, 0]);
});
