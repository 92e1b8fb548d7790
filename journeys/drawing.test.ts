/*
 * Draws on the canvas and then puts the drawing at risk: by a reload, a lost canvas, cleared
 * browser storage and a page killed while saving. Each test keeps a picture as a reference and
 * compares a later one with it. A difference below 0.02 counts as the same drawing, while one
 * above 0.1 proves that something new was drawn. Storage is written some time after a stroke, so
 * the tests poll or steer the clock where the moment of saving matters.
 */
import { readFile } from 'node:fs/promises';
import { expect, inject } from 'vitest';
import {
  button,
  canvasReady,
  difference,
  draw,
  drawingOn,
  expectDrawing,
  kill,
  pictureOf,
  slideIn,
  test,
  writeText,
} from './visit.ts';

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
  const before = await drawingOn(page);

  await page.reload();
  await slideIn(page);
  await expectDrawing(page, before);
  await page.getByText(/^Saved/).waitFor();
});

test('the exported picture is what the canvas shows', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  await draw(page, ZIGZAG);
  const canvas = await pictureOf(page);
  await button(page, 'Export').click();
  await page.getByText('Viewport', { exact: true }).click();
  // The wait starts before the click, since a download that began earlier would be missed. The
  // promise is awaited twice below, which gives the same download both times.
  const download = page.waitForEvent('download');
  await button(page, 'Save & Share').click();
  const file = await readFile(await (await download).path());
  expect((await download).suggestedFilename()).toMatch(/^vyn-export-\d+\.png$/);
  expect(await difference(page, canvas, file)).toBeLessThan(0.02);
});

test('the canvas is lost in the middle of work, the next one fails, and everything comes back', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  await writeText(page, [60, 450], 'Hello');
  await draw(page, ZIGZAG);
  const before = await drawingOn(page);

  await page.evaluate(() => {
    // Makes one coming call of the engine's create fail. It has to be set before the slot below
    // changes, because that change is what brings about the next create.
    window.vynPhone.answer('VynEngine', 'create', new Error('Out of memory'), 1);
    const names = window.vynPhone.calls('VynSlots').map(([name]) => String(name));
    // The full slot name is looked up among the calls made so far, as only its beginning is known
    // here. Raising the number by one makes the app mount a new canvas.
    const mountToken = names.find((name) => name.startsWith('screen:Canvas:canvasMountToken'))!;
    window.vynPhone.slot(mountToken, window.vynPhone.slot(mountToken) + 1);
  });
  // The first create belongs to the start, the second fails as arranged and the third is the new
  // attempt, which makes three.
  await page.waitForFunction(() => window.vynPhone.calls('VynEngine', 'create').length === 3);
  await canvasReady(page);
  await expectDrawing(page, before);

  await draw(page, [
    [60, 600],
    [350, 640],
  ]);
  const after = await drawingOn(page);
  // Without this check, a new canvas that shows the old drawing but takes no strokes would pass.
  expect(await difference(page, before.picture, after.picture)).toBeGreaterThan(0.1);
  await page.reload();
  await slideIn(page);
  await expectDrawing(page, after);
});

test("whoever clears the browser's data in the middle of work keeps the open drawing and its photo", async ({
  page,
}) => {
  await page.goto('/');
  await slideIn(page);
  await draw(page, ZIGZAG);
  await button(page, 'Import').click();
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Import image').first().click();
  // The picture of the canvas serves as the photo, which saves a fixture file.
  await (await chooser).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: await pictureOf(page) });
  await button(page, 'photo.png').click();
  await button(page, 'photo.png').waitFor({ state: 'hidden' });

  /** Of the drawing's first item and of the photo. */
  const isKept = async () => {
    const state = JSON.stringify(await page.context().storageState({ indexedDB: true }));
    // Looks for keys in the stored state written out as text: one that starts with "item:" or
    // "page:" and ends in ":1", and one that starts with "file:" and ends in "photo.png".
    return /"(item|page):[^"]+:1"/.test(state) && /"file:[^"]+photo.png"/.test(state);
  };
  await expect.poll(isKept).toBe(true);
  const devTools = await page.context().newCDPSession(page);
  // Empties the storage of this origin while the page stays open, so the drawing lives on in the
  // page's memory alone.
  await devTools.send('Storage.clearDataForOrigin', { origin: inject('address'), storageTypes: 'all' });
  await draw(page, [
    [60, 600],
    [350, 640],
  ]);
  // The stroke just drawn is not enough here: the first item and the photo, both stored before the
  // clearing, must be written again.
  await expect.poll(isKept).toBe(true);
  const before = await drawingOn(page);
  await page.reload();
  await slideIn(page);
  await expectDrawing(page, before);
});

test('a page that dies while it saves leaves the drawing whole', async ({ lives }) => {
  let page = await lives.next();
  await page.goto('/');
  await slideIn(page);
  await draw(page, ZIGZAG);
  let expected = [await pictureOf(page)];
  // With runBeforeUnload, close returns before the page is gone, so the event is awaited, and its
  // listener is set up before the call.
  const closed = page.waitForEvent('close');
  await page.close({ runBeforeUnload: true });
  await closed;

  for (const y of [400, 500, 600]) {
    page = await lives.next();
    // Installed before the page loads, so that the app's timers run on the steered clock from the
    // start.
    await page.clock.install();
    await page.goto('/');
    await slideIn(page);
    const found = await pictureOf(page);
    const differences = await Promise.all(expected.map((picture) => difference(page, picture, found)));
    // One match is enough. From the second round on there are two candidates, the drawing without
    // the last line and the one with it, and the smaller difference decides.
    expect(Math.min(...differences)).toBeLessThan(0.02);
    await draw(page, [
      [60, y],
      [350, y + 40],
    ]);
    // The last line may be lost or not, but nothing else.
    expected = [found, await pictureOf(page)];
    // Fires the timers that fall due within 1.5 seconds. The kill follows at once, without waiting
    // for writes that these timers began.
    await page.clock.runFor(1500);
    await kill(page);
  }
});
