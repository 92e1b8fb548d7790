/*
 * Picks a brush from a family that has to be fetched first, draws with it, then blocks the fetch
 * and reloads to show that the brush was kept.
 */
import { button, draw, drawingOn, expectDrawing, press, slideIn, test } from './visit.ts';

test('a brush family is downloaded when one picks from it, draws, and is there without the server', async ({
  page,
}) => {
  await page.goto('/');
  await slideIn(page);
  await press(page, page.getByTestId('puck-tool:brush1'));
  await press(page, page.getByTestId('puck').getByText('Pastels', { exact: true }));
  await button(page, 'Oil Pastel').click();
  const notice = page.getByText('Pastels ready');
  await notice.waitFor();
  // Beneath the notices, which lie on the canvas for a while.
  await draw(page, [
    [60, 450],
    [200, 650],
    [300, 450],
  ]);
  // The same locator is awaited twice, first shown and then gone, so that the picture is taken of
  // a clear canvas.
  await notice.waitFor({ state: 'hidden' });
  const drawn = await drawingOn(page);

  // Requests for brush packs fail from here on, so the reloaded page must draw the stroke without
  // them.
  await page.route('**/brushpacks/**', (route) => route.abort());
  await page.reload();
  await slideIn(page);
  await expectDrawing(page, drawn);
});
