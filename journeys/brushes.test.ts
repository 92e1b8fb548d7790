import { expect } from 'vitest';
import { button, difference, draw, pictureOf, slideIn, test } from './visit.ts';

test('a brush family is downloaded when one picks from it, draws, and is there without the server', async ({
  page,
}) => {
  await page.goto('/');
  await slideIn(page);
  const family = page.getByTestId('puck').getByText('Pastels', { exact: true });
  await page.getByTestId('puck-tool:brush1').click({ force: true });
  await family.click({ force: true });
  await button(page, 'Oil Pastel').click();
  await page.getByText('Pastels ready').waitFor();
  await draw(page, [
    [60, 250],
    [200, 500],
    [350, 250],
  ]);
  const drawn = await pictureOf(page);

  await page.route('**/brushpacks/**', (route) => route.abort());
  await page.reload();
  await slideIn(page);
  expect(await difference(page, drawn, await pictureOf(page))).toBeLessThan(0.02);
});
