/*
 * Checks that a drawing outlives a change of window and a change of screen. Pages in the first
 * test share one context and so one browser storage, which is why the second must wait for the
 * first to close. The second test draws the same stroke on three screens and reads from the engine
 * where each one begins.
 */
import { expect } from 'vitest';
import type { DocumentItem } from '../app/frontend/native-package/engineTypes.ts';
import { draw, slideIn, test } from './visit';

test('a second window waits, and finds what was drawn in the first', async ({ context, page }) => {
  await page.goto('/');
  await slideIn(page);
  await draw(page, [
    [100, 300],
    [250, 400],
  ]);
  const second = await context.newPage();
  await second.goto('/');
  await second.getByText('Vyn is open in another window of this browser.').waitFor();
  // The page is closed only after its notice of saving, since the second window can find nothing
  // but what was stored.
  await page.getByText(/^Saved/).waitFor();
  await page.close();
  await slideIn(second);
  await second.getByText(/^Saved/).waitFor();
  // `count` does not wait, so it is read after the second window has come to rest.
  expect(await second.getByText('another window').count()).toBe(0);
});

test('moved to a sharper screen, or zoomed, the drawing stays where it is among the buttons', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  const devTools = await page.context().newCDPSession(page);
  const screens = [
    { width: 412, height: 915, deviceScaleFactor: 1 },
    { width: 412, height: 915, deviceScaleFactor: 2 },
    { width: 330, height: 732, deviceScaleFactor: 2.5 },
  ];
  for (const screen of screens) {
    await devTools.send('Emulation.setDeviceMetricsOverride', { ...screen, mobile: false });
    // A browser without a window looks at its screen only for a picture.
    await devTools.send('Page.captureScreenshot');
    // The stroke must wait until the engine reports the new ratio, or it could be drawn by the
    // measure of the former screen.
    await page.waitForFunction((ratio) => window.engine.getDevicePixelRatio!() === ratio, screen.deviceScaleFactor);
    await draw(page, [
      [100, 300],
      [250, 400],
    ]);
  }
  const starts = await page.evaluate(() =>
    (JSON.parse(window.engine.getAllStrokesPayload!()) as DocumentItem[]).map(
      (item) => item.kind === 'stroke' && [item.points[0].x, item.points[0].y].map(Math.round),
    ),
  );
  // One stroke for each of the three screens, each starting at 100, 300 whatever the ratio. An
  // item of another kind would appear as `false` and fail the comparison.
  expect(starts).toEqual(screens.map(() => [100, 300]));
});
