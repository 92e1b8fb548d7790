import { readFile } from 'node:fs/promises';
import { expect } from 'vitest';
import { button, difference, draw, pictureOf, slideIn, test, writeText } from './visit.ts';

const ZIGZAG = [
  [60, 200],
  [180, 320],
  [300, 180],
  [360, 330],
] as const;

test('a guest draws and writes, reloads at once, and finds it all', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  await writeText(page, [60, 450], 'Hello');
  await draw(page, ZIGZAG);
  const before = await pictureOf(page);

  await page.reload();
  await slideIn(page);
  expect(await difference(page, before, await pictureOf(page))).toBeLessThan(0.02);
  await page.getByText(/^Saved/).waitFor();
});

test('the exported picture is what the canvas shows', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  await draw(page, ZIGZAG);
  const canvas = await pictureOf(page);
  await button(page, 'Export').click();
  await page.getByText('Viewport', { exact: true }).click();
  const download = page.waitForEvent('download');
  await button(page, 'Save & Share').click();
  const file = await readFile(await (await download).path());
  expect((await download).suggestedFilename()).toMatch(/^vyn-export-\d+\.png$/);
  expect(await difference(page, canvas, file)).toBeLessThan(0.02);
});
