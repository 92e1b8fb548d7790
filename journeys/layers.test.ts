/*
 * Works the layers panel by swipes and judges the result by the canvas. Two pictures serve as
 * references: one with the zigzag on the first layer alone, one with a line on a second layer as
 * well. Hiding, showing, deleting and undoing must each lead back to one of them. The panel is
 * closed before every picture.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { button, difference, draw, pictureOf, press, slideIn, test } from './visit.ts';

const ZIGZAG = [
  [60, 200],
  [180, 320],
  [300, 180],
] as const;
const LINE = [
  [60, 500],
  [350, 540],
] as const;

async function openLayers(page: Page) {
  await button(page, 'More').click();
  await button(page, 'Layers').click();
}

async function closeLayers(page: Page) {
  await button(page, 'Close panel').click();
  await page.getByTestId('layers').waitFor({ state: 'hidden' });
}

/**
 * Drags a row sideways by `way` pixels, starting 5 pixels inside its name at half its height. In
 * the test below, 200 to the right hides a layer or shows it again, and -200 deletes it.
 */
async function swipe(page: Page, name: string, way: number) {
  const text = page.getByText(name, { exact: true });
  await press(page, text);
  const { x, y, height } = (await text.boundingBox())!;
  const at = y + height / 2;
  await draw(page, [
    [x + 5, at],
    [x + 5 + way, at],
  ]);
}

test('layers are hidden, deleted and brought back, and found so after a reload', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  await draw(page, ZIGZAG);
  const first = await pictureOf(page);
  await openLayers(page);
  await button(page, 'New Layer').click();
  await page.getByText('Layer 2', { exact: true }).waitFor();
  // Who needs the system's contrast colours sees which one is active, too.
  await page.emulateMedia({ forcedColors: 'active' });
  const outlines = () =>
    page.getByTestId('swipeContent').evaluateAll((rows) => rows.map((row) => getComputedStyle(row).outlineStyle));
  // Of the three rows found, the last alone has an outline. The outline is read as a computed
  // style, so it is polled until the style has changed.
  await expect.poll(outlines).toEqual(['none', 'none', 'solid']);
  await page.emulateMedia({ forcedColors: 'none' });
  await closeLayers(page);
  await draw(page, LINE);
  const both = await pictureOf(page);
  // Proves that the line shows in the picture. Otherwise the comparison after hiding its layer
  // would pass without the layer being hidden.
  expect(await difference(page, first, both)).toBeGreaterThan(0.1);

  await openLayers(page);
  await swipe(page, 'Layer 2', 200);
  await closeLayers(page);
  expect(await difference(page, first, await pictureOf(page))).toBeLessThan(0.02);
  await openLayers(page);
  // Layer 2 is shown again before Layer 1 goes, so that after the undo both must be visible, as in
  // `both`.
  await swipe(page, 'Layer 2', 200);
  await swipe(page, 'Layer 1', -200);
  await page.getByText('Layer 1', { exact: true }).waitFor({ state: 'detached' });
  await page.keyboard.press('Control+z');
  await page.getByText('Layer 1', { exact: true }).waitFor();
  await closeLayers(page);
  expect(await difference(page, both, await pictureOf(page))).toBeLessThan(0.02);

  await page.reload();
  await slideIn(page);
  expect(await difference(page, both, await pictureOf(page))).toBeLessThan(0.02);
  await openLayers(page);
  await page.getByText('Layer 2', { exact: true }).waitFor();
  // The zigzag is on one layer and the line on the other, so "1 item" must appear twice. This
  // shows that the reload did not merge them.
  await expect.poll(() => page.getByText('1 item', { exact: true }).count()).toBe(2);
});
