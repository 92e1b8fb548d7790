/** A page in the machine's Chromium in which the engine's own modules can be loaded, to draw with its brushes. */
import { chromium } from 'playwright';
import { createServer, loadConfigFromFile } from 'vite';
import { findChromium } from '../chromium.mjs';
import { root } from '../prepare.mjs';

export async function openStudio() {
  const { config } = await loadConfigFromFile({ command: 'serve', mode: 'production' }, `${root}vite.config.ts`);
  const settings = { configFile: false, root, plugins: [], server: { port: 0, hmr: false }, logLevel: 'error' };
  const server = await createServer({ ...config, ...settings, cacheDir: `${root}node_modules/.vite-previews` });
  await server.listen();
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--disable-background-networking', '--disable-quic'],
  });
  const page = await browser.newPage();
  await page.goto(`${server.resolvedUrls.local[0]}bench/canvas.html`);
  return {
    page,
    async close() {
      await browser.close();
      await server.close();
    },
  };
}
