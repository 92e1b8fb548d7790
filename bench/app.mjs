/**
 * Measures the built app: how soon its canvas takes ink, the longest that drawing keeps the main thread from answering, and
 * what an open layers panel adds to the work.
 */
import { startServer } from '../tools/startServer.mjs';
import { longestPiece } from './canvasPage.mjs';
import { keepEngine, largeEditsCost, layersPanelCost } from './layersPanel.mjs';
import { measureReview } from './review.mjs';

const STARTS = 5;
const STROKES = 12;

/** Milliseconds since the page's start, when the veil has gone and the pen may draw. The splash's own delays come after. */
export const takesInk = () =>
  new Promise((resolve) => {
    const look = () => {
      if (window.vynPhone?.slot('boot:restored') >= 1) resolve(performance.now());
      else requestAnimationFrame(look);
    };
    look();
  });

export async function signIn(page, address, name = 'Ada') {
  await page.goto(address);
  await page.getByRole('button', { name: 'Continue with Google', exact: true }).click();
  await page.getByLabel('Name').fill(name);
  await page.getByLabel('E-mail').fill(`${name.toLowerCase()}@school.test`);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
  await page.getByTestId('puck-center').waitFor();
}

async function drawStrokes(page) {
  for (let i = 0; i < STROKES; i++) {
    await page.mouse.move(300, 120 + i * 40);
    await page.mouse.down();
    for (let k = 1; k <= 60; k++) await page.mouse.move(300 + k * 8, 120 + i * 40 + 15 * Math.sin(k / 5));
    await page.mouse.up();
  }
}

export async function measureApp(browser, size) {
  const { address, stop } = await startServer();
  try {
    const page = await browser.newPage({ viewport: size });
    await page.addInitScript(keepEngine);
    await signIn(page, address);
    const starts = [];
    for (let i = 0; i < STARTS; i++) {
      await page.reload();
      starts.push(await page.evaluate(takesInk));
    }
    await page.getByTestId('puck-center').waitFor();
    const longest = await longestPiece(browser, page, () => drawStrokes(page));
    const panel = await layersPanelCost(page);
    const edits = await largeEditsCost(page);
    const reader = await browser.newPage({ viewport: size });
    await signIn(reader, address);
    const review = await measureReview(reader);
    return { start: starts.sort((a, b) => a - b)[Math.floor(STARTS / 2)], longest, panel, edits, review };
  } finally {
    await stop();
  }
}
