/*
 * Moves drawings in and out of the library: as a file between two browsers, through a shortcut's
 * link, and by switching between drawings with different tools in hand. The helpers treat the
 * library's "Close" button as the sign of its state: it appears when the library is open and is
 * detached once a drawing has taken over. Strokes may begin only after that, or they would land on
 * the library. Each test then checks both the drawing that was opened and the one that was left.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { button, draw, drawingOn, expectDrawing, itemsOf, pickTool, showEngines, slideIn, test } from './visit.ts';

const ZIGZAG = [
  [60, 200],
  [180, 320],
  [300, 180],
  [360, 330],
] as const;
const LINE = [
  [60, 500],
  [350, 560],
] as const;

async function openLibrary(page: Page) {
  await button(page, 'Menu').click();
  await button(page, 'Open').click();
  await button(page, 'Close').waitFor();
}

async function startDrawing(page: Page, name: string) {
  await openLibrary(page);
  await button(page, 'New Drawing').first().click();
  await page.getByPlaceholder('Drawing name').fill(name);
  await page.keyboard.press('Enter');
  await button(page, 'Close').waitFor({ state: 'detached' });
}

async function openDrawing(page: Page, name: string) {
  await button(page, name).click();
  await button(page, 'Close').waitFor({ state: 'detached' });
}

test('one saves a drawing as a file, another drops it on the window and goes on with it', async ({ page, browser }) => {
  await page.goto('/');
  await slideIn(page);
  await startDrawing(page, 'Optics');
  await draw(page, ZIGZAG);
  const sent = await drawingOn(page);
  await openLibrary(page);
  await button(page, 'Optics').click({ button: 'right' });
  const download = page.waitForEvent('download');
  await page.getByRole('menuitem', { name: 'Save to Device' }).click();
  expect((await download).suggestedFilename()).toBe('Optics.vyn');
  // Spread into a plain array of numbers, which can be handed to the page. The page builds the
  // bytes again from it.
  const file = [...(await readFile(await (await download).path()))];

  // A new context shares no storage with the first, so the file is the only way for the drawing to
  // get there. The same viewport size keeps the pictures comparable.
  const context = await browser.newContext({ baseURL: page.url(), viewport: page.viewportSize() });
  await showEngines(context);
  const other = await context.newPage();
  await other.goto('/');
  await slideIn(other);
  // Gives the receiver a drawing of their own, which must still be in the library as "Untitled"
  // after the file is opened.
  await draw(other, LINE);
  await other.evaluate((bytes) => {
    const dataTransfer = new DataTransfer();
    // The ending is in capitals, unlike that of the saved file, so the drop must not depend on its
    // case.
    dataTransfer.items.add(new File([new Uint8Array(bytes)], 'Optics.VYN'));
    // The event is made up and sent straight to the window. It has to be cancelable, or
    // preventDefault in a listener would do nothing.
    window.dispatchEvent(new DragEvent('drop', { dataTransfer, cancelable: true }));
  }, file);
  await openDrawing(other, 'Optics');
  await expectDrawing(other, sent);
  await openLibrary(other);
  await button(other, 'Untitled').waitFor();
  await context.close();
});

test('a shortcut starts the app with its drawing, and the one that was open is as it was', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  await startDrawing(page, 'First');
  await draw(page, ZIGZAG);
  const first = await drawingOn(page);
  await openLibrary(page);
  await button(page, 'First').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Create Shortcut' }).click();
  // Takes the third argument of the first recorded createShortcut call, which is the link that the
  // shortcut would open.
  const link = await page.evaluate(() => window.vynPhone.calls('VynSystemModule', 'createShortcut')[0]![2] as string);
  await button(page, 'Close').click();
  await startDrawing(page, 'Second');
  await draw(page, LINE);
  const second = await drawingOn(page);

  // Encoded, so that any "&" or "?" within the link stays part of this one parameter. Loading the
  // address starts the app anew, with "Second" as the drawing open last.
  await page.goto(`/?link=${encodeURIComponent(link)}`);
  await slideIn(page);
  await page.getByText('First', { exact: true }).waitFor();
  await expectDrawing(page, first);
  await openLibrary(page);
  await openDrawing(page, 'Second');
  await expectDrawing(page, second);
});

test('a drawing that was left with the eraser in hand opens with the pen that the puck shows', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  await startDrawing(page, 'Rubbed');
  await draw(page, ZIGZAG);
  await pickTool(page, 'eraser');
  await draw(page, LINE);
  await startDrawing(page, 'Next');
  // The pen is chosen in another drawing, so the puck and the tool last used in "Rubbed" disagree
  // when that drawing is opened again.
  await pickTool(page, 'brush1');
  await draw(page, LINE);

  await openLibrary(page);
  await openDrawing(page, 'Rubbed');
  await page.getByTestId('puck-tool:brush1').getByText('Pen', { exact: true }).waitFor();
  await draw(page, LINE);
  // An item without a brush gives false here instead of being dropped, so the list keeps one entry
  // for each item.
  const brushes = (await itemsOf(page)).map((item) => 'brushId' in item && item.brushId);
  // Expects exactly three strokes: pen, eraser, pen. The second must differ from the first, and
  // the third, drawn after reopening, must have the first one's brush again.
  expect(brushes).toEqual([brushes[0], expect.not.stringMatching(String(brushes[0])), brushes[0]]);
});
