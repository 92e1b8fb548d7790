import { expect } from 'vitest';
import { difference, drawingOn, expectDrawing, itemsOf, pickTool, pictureOf, slideIn, test } from './visit.ts';

test('a flask is found, placed, filled, taken back a step, and there again another day', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  await pickTool(page, 'extensions');
  await page.getByTestId('ext-science-labs').click();
  await page.getByTestId('ext-open').click();
  await page.getByTestId('labsSearch').fill('conical');
  const flask = page.getByRole('button', { name: 'Add Conical flask', exact: true });
  // The network fails for a moment, in which the script is asked for twice: the next press finds it back.
  await page.route(/apparatus-.*js/, (route) => route.abort(), { times: 2 });
  await flask.click();
  await page.getByText("Couldn't place Conical flask").waitFor();
  // While the renderer is on its way, the tile is busy, and two taps mean one flask.
  let arrive = () => {};
  const isThere = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route('**/apparatus-*.js', (route) => isThere.then(() => route.continue()), { times: 1 });
  await flask.dblclick();
  await expect.poll(() => flask.getAttribute('aria-busy')).toBe('true');
  arrive();
  await page.getByRole('tab', { name: 'Liquid' }).click();
  expect(await itemsOf(page)).toHaveLength(1);
  const amount = page.getByRole('slider', { name: 'Amount' });
  const shown = page.getByTestId('lab-num-amount');
  await expect.poll(() => shown.textContent()).toBe('40');
  const before = await pictureOf(page);
  const { x, y, width, height } = (await amount.boundingBox())!;
  await page.mouse.move(x + 0.4 * width, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + 0.9 * width, y + height / 2, { steps: 12 });
  await page.mouse.up();
  await expect.poll(async () => Number(await shown.textContent())).toBeGreaterThan(80);
  const filled = await pictureOf(page);
  expect(await difference(page, before, filled)).toBeGreaterThan(0.05);

  await page.keyboard.press('Control+z');
  await expect.poll(() => shown.textContent()).toBe('40');
  await page.keyboard.press('Control+Shift+z');
  await expect.poll(async () => Number(await shown.textContent())).toBeGreaterThan(80);

  // A touch of the canvas beside it closes the panel.
  await page.mouse.click(60, 200);
  const drawn = await drawingOn(page);
  await page.getByText(/^Saved/).waitFor();
  await page.reload();
  await slideIn(page);
  await expectDrawing(page, drawn);
});
