/** A person at Vyn in a browser of their own, and what their hands do there. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, type BrowserContext, chromium, type Locator, type Page } from 'playwright';
import { test as base, expect, inject } from 'vitest';
import type { DocumentItem, VynEngine } from '../app/frontend/native-package/engineTypes.ts';
import { findChromium } from '../tools/chromium.mjs';
import { startServer } from '../tools/startServer.mjs';

declare global {
  interface Window {
    engine: VynEngine;
  }
}

const launchOptions = {
  executablePath: findChromium(),
  args: ['--disable-background-networking', '--disable-quic'],
};

/** On a busy machine what somebody waits for may come late. */
const bePatient = (context: BrowserContext) => context.setDefaultTimeout(120_000);

export async function openBrowser(...args: string[]) {
  const browser = await chromium.launch({ ...launchOptions, args: [...launchOptions.args, ...args] });
  browser.on('context', bePatient);
  return browser;
}

export const visitor = (baseURL = inject('address')) =>
  ({ baseURL, viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' }) as const;

/** One person's browser, closed and opened again. */
interface Lives {
  /** Ends the browser, whatever became of its page, and opens a new one on the same disk. */
  next(): Promise<Page>;
}

interface Fixtures {
  browser: Browser;
  context: BrowserContext;
  page: Page;
  lives: Lives;
  /** For a story that does not leave it alone. */
  server: Awaited<ReturnType<typeof startServer>>;
}

export const test = base.extend<Fixtures>({
  browser: [
    // biome-ignore lint/correctness/noEmptyPattern: the form of a fixture that needs no other
    async ({}, use) => {
      const browser = await openBrowser();
      await use(browser);
      await browser.close();
    },
    { scope: 'file' },
  ],
  context: async ({ browser }, use) => {
    const context = await browser.newContext(visitor());
    await showEngines(context);
    await use(context);
    await context.close();
  },
  page: async ({ context }, use) => use(await context.newPage()),
  // biome-ignore lint/correctness/noEmptyPattern: the form of a fixture that needs no other
  server: async ({}, use) => {
    const server = await startServer();
    await use(server);
    await server.stop();
  },
  // biome-ignore lint/correctness/noEmptyPattern: the form of a fixture that needs no other
  lives: async ({}, use) => {
    const disk = mkdtempSync(join(tmpdir(), 'vyn-browser-'));
    let context: BrowserContext | undefined;
    await use({
      async next() {
        await context?.close();
        context = await chromium.launchPersistentContext(disk, { ...launchOptions, ...visitor() });
        bePatient(context);
        return context.newPage();
      },
    });
    await context?.close();
    rmSync(disk, { recursive: true, force: true, maxRetries: 5 });
  },
});

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** The page's process ends without a word. */
export async function kill(page: Page) {
  const devTools = await page.context().newCDPSession(page);
  const crash = page.waitForEvent('crash');
  // Nobody is left to answer.
  devTools.send('Page.crash').catch(() => {});
  await crash;
  await page.close();
}

type Point = readonly [x: number, y: number];

/** The sign-in screen is there, and the canvas takes ink when this settles. */
export async function slideIn(page: Page) {
  const rail = page.getByTestId('login:guest-rail').filter({ visible: true });
  const { width } = (await rail.boundingBox())!;
  await rail.dragTo(rail, { sourcePosition: { x: 20, y: 16 }, targetPosition: { x: width - 5, y: 16 }, steps: 8 });
  await canvasReady(page);
}

export async function signIn(page: Page, name: string) {
  await page.goto('/');
  await button(page, 'Continue with Google').click();
  await page.getByLabel('Name').fill(name);
  await page.getByLabel('E-mail').fill(`${name}@school.test`);
  await button(page, 'Sign in').click();
  await canvasReady(page);
}

/** For pages that are opened later: `itemsOf` can read their canvases. */
export const showEngines = (context: BrowserContext) =>
  context.addInitScript(() => {
    window.vynPhoneSetup = (phone) => {
      const module = phone.module('VynEngine') as { create(): VynEngine };
      const { create } = module;
      module.create = () => {
        window.engine = create();
        return window.engine;
      };
    };
  });

/** Without what each device has its own numbers for. */
export const itemsOf = (page: Page): Promise<object[]> =>
  page.evaluate(() =>
    (JSON.parse(window.engine.getAllStrokesPayload!()) as DocumentItem[]).map(
      ({ lid: _, layerId: __, order: ___, ...item }) => item,
    ),
  );

export async function canvasReady(page: Page) {
  await page.getByTestId('puck-center').waitFor();
  await page.getByText('Recovering canvas…').waitFor({ state: 'detached' });
}

export async function draw(page: Page, [start, ...others]: readonly Point[]) {
  await page.mouse.move(...start);
  await page.mouse.down();
  for (const point of others) await page.mouse.move(...point, { steps: 8 });
  await page.mouse.up();
}

/** Presses what lies beneath the puck's own touch areas, once it has come to rest. */
export async function press(page: Page, target: Locator) {
  let before: string;
  let box = (await target.boundingBox())!;
  do {
    before = JSON.stringify(box);
    await page.waitForTimeout(60);
    box = (await target.boundingBox())!;
  } while (JSON.stringify(box) !== before);
  await page.mouse.click(box.x + box.width / 2, box.y + box.height / 2);
}

async function centreOf(page: Page, testId: string): Promise<Point> {
  const { x, y, width, height } = (await page.getByTestId(testId).boundingBox())!;
  return [x + width / 2, y + height / 2];
}

/** Turns the puck's tools until this one stands on the screen, and picks it. */
export async function pickTool(page: Page, tool: 'text' | 'select' | 'collab' | 'extensions' | 'brush1' | 'eraser') {
  const ring = tool === 'brush1' || tool === 'eraser' ? 'draw' : 'tools';
  await page.mouse.click(...(await centreOf(page, `puck-mode:${ring}`)));
  // Folded for a while after each stroke, the tools lie elsewhere.
  await page.getByTestId(`puck-tool:${tool}`).evaluate(async (element) => {
    const isFolded = (each: Element | null): boolean =>
      each !== null && (getComputedStyle(each).opacity !== '1' || isFolded(each.parentElement));
    while (isFolded(element)) await new Promise(requestAnimationFrame);
  });
  /** The tools may still be on their way to their places. */
  const turn = async () => {
    const [x, y] = await centreOf(page, 'puck-center');
    const [toolX, toolY] = await centreOf(page, `puck-tool:${tool}`);
    const radius = Math.hypot(toolX - x, toolY - y);
    const ring = (degrees: number): Point => {
      const angle = (degrees * Math.PI) / 180;
      return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
    };
    await draw(page, [ring(-90), ring(-112), ring(-135), ring(-157), ring(-180)]);
  };
  const { width, height } = page.viewportSize()!;
  const isOnScreen = async () => {
    const [x, y] = await centreOf(page, `puck-tool:${tool}`);
    return x < width && y < height;
  };
  do await turn();
  while (!(await isOnScreen()));
  await page.mouse.click(...(await centreOf(page, `puck-tool:${tool}`)));
}

export async function writeText(page: Page, at: Point, text: string) {
  await pickTool(page, 'text');
  await page.getByText('Tap to place text').waitFor();
  await page.mouse.click(...at);
  await page.frameLocator('iframe').locator('[contenteditable]:focus').waitFor();
  await page.keyboard.type(text);
  await button(page, 'Send').click();
  await button(page, 'Send').waitFor({ state: 'hidden' });
}

export interface SeenDrawing {
  items: object[];
  picture: Buffer;
}

export const drawingOn = async (page: Page): Promise<SeenDrawing> => ({
  picture: await pictureOf(page),
  items: await itemsOf(page),
});

/** All of it is there, and looks as it did. */
export async function expectDrawing(page: Page, { items, picture }: SeenDrawing) {
  await expect.poll(() => itemsOf(page)).toEqual(items);
  await expect.poll(async () => difference(page, picture, await pictureOf(page))).toBeLessThan(0.02);
}

/** The part of the canvas that neither the bars nor notices cover, a stack of them either. */
const SHEET = { x: 0, y: 200, width: 412, height: 520 };

/** Once nothing moves there any more. */
export async function pictureOf(page: Page): Promise<Buffer> {
  let before: Buffer;
  let picture = await page.screenshot({ clip: SHEET });
  do {
    before = picture;
    picture = await page.screenshot({ clip: SHEET });
  } while (!picture.equals(before));
  return picture;
}

/**
 * How much of what is drawn on either picture looks otherwise on the other, from 0 to 1. An exported picture shows the
 * whole window.
 */
export async function difference(page: Page, one: Buffer, other: Buffer): Promise<number> {
  const pictures = [one, other].map((picture) => picture.toString('base64'));
  return page.evaluate(
    async ({ pictures, sheet }) => {
      const [a, b] = await Promise.all(
        pictures.map(async (picture) => {
          const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${picture}`)).blob());
          const pen = new OffscreenCanvas(sheet.width, sheet.height).getContext('2d')!;
          pen.fillStyle = 'white';
          pen.fillRect(0, 0, sheet.width, sheet.height);
          const isSheet = image.height === sheet.height;
          pen.drawImage(image, isSheet ? 0 : -sheet.x, isSheet ? 0 : -sheet.y);
          return pen.getImageData(0, 0, sheet.width, sheet.height).data;
        }),
      );
      let drawn = 0;
      let different = 0;
      // The green of each pixel tells enough of dark ink on white.
      for (let at = 1; at < a.length; at += 4) {
        if (Math.min(a[at], b[at]) < 200) drawn++;
        if (Math.abs(a[at] - b[at]) > 60) different++;
      }
      return drawn ? different / drawn : 1;
    },
    { pictures, sheet: SHEET },
  );
}
