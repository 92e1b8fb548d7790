/** Draws with the machine's Chromium what needs a canvas: patterns from their SVG, and pictures in a packed format. */
import { chromium } from 'playwright';
import { findChromium } from '../chromium.mjs';

/**
 * One browser and one page serve all calls. The caller has to call `close` after the last picture,
 * as build.mjs does.
 */
export async function openPainter() {
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--disable-background-networking', '--disable-quic'],
  });
  const page = await browser.newPage();
  return {
    close: () => browser.close(),

    /** A pattern's cell as brightness from 0 to 1, its longer side 512 pixels long. */
    async pattern({ w, h, body }) {
      // A cell of 64 × 96 has the scale 5.33 and becomes 341 × 512 pixels. As the width is
      // rounded, the SVG is told to ignore proportions and fill the pixels exactly, which keeps
      // the edges meeting.
      const scale = 512 / Math.max(w, h);
      const width = Math.round(w * scale);
      const height = Math.round(h * scale);
      // Nine copies, shifted by whole cells: what one copy draws beyond its edge lands in its
      // neighbour.
      const around = [-1, 0, 1].flatMap((i) => [-1, 0, 1].map((j) => `<use href="#cell" x="${i * w}" y="${j * h}"/>`));
      const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${w} ${h}"
        preserveAspectRatio="none"><defs><g id="cell" fill="none" stroke="#fff" stroke-linecap="round"
        stroke-linejoin="round">${body}</g></defs>${around.join('')}</svg>`;
      // The function runs in the page and sees no variables from here, so its input is passed
      // along and its result is a plain array.
      const alpha = await page.evaluate(
        async ({ svg, width, height }) => {
          const image = new Image();
          image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
          await image.decode();
          const context = new OffscreenCanvas(width, height).getContext('2d');
          context.drawImage(image, 0, 0, width, height);
          // Keeps each pixel's fourth byte, alpha: on the empty canvas it tells how far the lines
          // cover the pixel.
          return [...context.getImageData(0, 0, width, height).data.filter((_, i) => i % 4 === 3)];
        },
        { svg, width, height },
      );
      return { width, height, values: alpha.map((value) => value / 255) };
    },

    /** Packs a picture of red, green, blue and alpha bytes as WebP. */
    async webp(size, bytes, quality) {
      // The bytes travel as base64 text in both directions, one character per byte once decoded.
      const packed = await page.evaluate(
        async ({ size, text, quality }) => {
          const data = Uint8ClampedArray.from(atob(text), (char) => char.charCodeAt(0));
          const canvas = new OffscreenCanvas(size, size);
          canvas.getContext('2d').putImageData(new ImageData(data, size, size), 0, 0);
          const blob = await canvas.convertToBlob({ type: 'image/webp', quality });
          const packed = new Uint8Array(await blob.arrayBuffer());
          let out = '';
          for (const byte of packed) out += String.fromCharCode(byte);
          return btoa(out);
        },
        { size, text: Buffer.from(bytes).toString('base64'), quality },
      );
      return Buffer.from(packed, 'base64');
    },
  };
}
