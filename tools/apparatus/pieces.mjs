/** Loads the renderer from its sources, and draws several pieces into one page. */
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright';
import { runnerImport } from 'vite';
import { findChromium } from '../chromium.mjs';

/**
 * Paths count from two folders above this module, not from the folder in which a tool is started.
 */
export const house = (path) => fileURLToPath(new URL(`../../${path}`, import.meta.url));
const load = async (path) => (await runnerImport(house(path), { logLevel: 'error' })).module;

/**
 * Top-level await makes importers such as sheet.mjs wait until the sources have loaded.
 */
export const renderer = await load('apparatus/index.ts');
export const { pieces, sections } = await load('apparatus/pieces/index.ts');

/** The picture as an image: what the canvas shows, too. */
export const image = (svg, style = '') =>
  `<img style="${style}" src="data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}">`;

export async function photograph(html, file, { width, height, scale = 1, clear = false }) {
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await browser.newPage({ viewport: { width, height }, deviceScaleFactor: scale });
    await page.setContent(html);
    // Waits until the pictures are decoded, so that none is blank in the screenshot; one that
    // fails to decode rejects here, and the browser still closes.
    await page.evaluate(() => Promise.all([...document.images].map((one) => one.decode())));
    // `clear` shows only where the page paints no background itself.
    await page.screenshot({ path: file, omitBackground: clear });
  } finally {
    await browser.close();
  }
}
