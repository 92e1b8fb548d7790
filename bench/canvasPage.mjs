/** The page with nothing but a canvas, served and opened for whoever measures it. */
import { execFileSync } from 'node:child_process';
import { chromium } from 'playwright';
import { createServer, loadConfigFromFile } from 'vite';
import { findChromium } from '../tools/chromium.mjs';
import { root } from '../tools/prepare.mjs';

export const launch = () =>
  chromium.launch({
    executablePath: findChromium(),
    args: ['--disable-background-networking', '--disable-quic'],
  });

export async function serveCanvas() {
  const { config } = await loadConfigFromFile({ command: 'serve', mode: 'production' }, `${root}vite.config.ts`);
  const server = await createServer({
    ...config,
    configFile: false,
    root,
    plugins: [],
    cacheDir: `${root}node_modules/.vite-bench`,
    server: { port: 0, hmr: false },
    logLevel: 'error',
  });
  await server.listen();
  const address = `${server.resolvedUrls.local[0]}bench/canvas.html`;

  async function load(page) {
    await page.goto(address);
    await page.waitForFunction(() => document.title === 'Ready');
  }

  /** `busy` tells how long the main thread has been at work, in milliseconds. */
  async function openPage(viewport, deviceScaleFactor = 1) {
    const browser = await launch();
    const page = await browser.newPage({ viewport, deviceScaleFactor });
    await load(page);
    const session = await page.context().newCDPSession(page);
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    const busy = async () => {
      const { metrics } = await session.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'TaskDuration').value * 1000;
    };
    return { browser, page, session, busy };
  }

  return { openPage, load, close: () => server.close() };
}

/** The longest that the main thread is at work without a pause while `work` goes on, in milliseconds. */
export async function longestPiece(browser, page, work) {
  await browser.startTracing(page, { categories: ['toplevel'] });
  await work();
  const { traceEvents } = JSON.parse(await browser.stopTracing());
  const mains = traceEvents.filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain');
  const tasks = traceEvents.filter(
    ({ pid, tid, tdur }) => tdur && mains.some((main) => main.pid === pid && main.tid === tid),
  );
  return Math.max(...tasks.map(({ tdur }) => tdur)) / 1000;
}

/** Megabytes that the page's process holds; null where the system doesn't tell. */
export async function memory({ browser, session }) {
  await session.send('HeapProfiler.collectGarbage');
  const root = await browser.newBrowserCDPSession();
  const { processInfo } = await root.send('SystemInfo.getProcessInfo');
  const pages = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => String(id));
  try {
    const sizes = execFileSync('ps', ['-o', 'rss=', '-p', pages.join()], { encoding: 'utf8' });
    return Math.max(...sizes.trim().split(/\s+/).map(Number)) / 1024;
  } catch {
    // No `ps` here.
    return null;
  }
}
