import { expect } from 'vitest';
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
  await page.getByText(/^Saved/).waitFor();
  await page.close();
  await slideIn(second);
  await second.getByText(/^Saved/).waitFor();
  expect(await second.getByText('another window').count()).toBe(0);
});
