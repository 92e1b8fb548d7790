/**
 * Draws the product's name from the shipped fonts: the wordmark and the plate beneath it, two masks for one box, and
 * the larger picture that stands on the screen while the app starts. Run it after a change: node tools/buildBrand.mjs
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright';
import { findChromium } from './chromium.mjs';

const require = createRequire(import.meta.url);
const font = readFileSync(require.resolve('@expo-google-fonts/caveat/700Bold/Caveat_700Bold.ttf')).toString('base64');

/** In the units of the box, 65 x 26. */
const word =
  '<text x="32.5" y="18.8" text-anchor="middle" font-family="Hand" font-size="26" letter-spacing="0.6">Vyn</text>';
const plate =
  '<path d="M8 15.4 C18 12.4 42 11.2 57.4 12.6 C58.8 14.8 58.2 18 56.8 19.8 C42 18.4 20 19.4 9.2 21.6 C7 20 6.8 17.4 8 15.4 Z"/>';

const pictures = [
  { file: 'app/frontend/assets/brand/vyn-wordmark.png', art: word, scale: 4 },
  { file: 'app/frontend/assets/brand/vyn-wordmark-i.png', art: plate, scale: 4 },
  { file: 'host/splash.png', art: word, scale: 12 },
];

const browser = await chromium.launch({ executablePath: findChromium() });
try {
  for (const { file, art, scale } of pictures) {
    const page = await browser.newPage({ viewport: { width: 65, height: 26 }, deviceScaleFactor: scale });
    await page.setContent(`
      <style>
        @font-face { font-family: Hand; src: url(data:font/ttf;base64,${font}); }
        body { margin: 0; } svg { display: block; }
      </style>
      <svg width="65" height="26" viewBox="0 0 65 26">${art}</svg>`);
    await page.evaluate(() => document.fonts.load('26px Hand'));
    writeFileSync(
      fileURLToPath(new URL(`../${file}`, import.meta.url)),
      await page.screenshot({ omitBackground: true }),
    );
    await page.close();
  }
} finally {
  await browser.close();
}
