import { expect } from 'vitest';
import { button, canvasReady, difference, draw, pictureOf, slideIn, test } from './visit.ts';

test('a guest signs in with an account, keeps what was drawn and stays signed in', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  await draw(page, [
    [60, 200],
    [350, 500],
  ]);
  const drawn = await pictureOf(page);
  await page.reload();

  await button(page, 'Continue with Google').click();
  await page.getByLabel('Name').fill('Ada');
  await page.getByLabel('E-mail').fill('ada@school.test');
  await button(page, 'Sign in').click();
  await canvasReady(page);
  expect(await difference(page, drawn, await pictureOf(page))).toBeLessThan(0.02);

  await page.reload();
  await canvasReady(page);
  expect(await difference(page, drawn, await pictureOf(page))).toBeLessThan(0.02);
});
