/*
 * Shrinks the browser's storage quota until saving fails, checks the warnings and the reload, then
 * lifts the limit and checks that saving catches up.
 */
import { inject } from 'vitest';
import { draw, drawingOn, expectDrawing, slideIn, test } from './visit.ts';

test('on a full device Vyn says that nothing is kept, until it is, and a reload loses nothing', async ({ page }) => {
  await page.goto('/');
  const devTools = await page.context().newCDPSession(page);
  // Called without a size, it takes the override away and the browser's normal quota applies
  // again.
  const allow = (quotaSize?: number) =>
    devTools.send('Storage.overrideQuotaForOrigin', { origin: inject('address'), quotaSize });
  // One byte leaves no room for a drawing.
  await allow(1);
  await slideIn(page);
  await draw(page, [
    [60, 200],
    [350, 500],
  ]);
  const notice = page.getByText("Your drawing isn't saved");
  await notice.waitFor();
  await page.getByText('Not saved yet').waitFor();
  await draw(page, [
    [60, 500],
    [350, 200],
  ]);
  // Both strokes were made while nothing could be stored, and the reload below must still bring
  // them back.
  const refused = await drawingOn(page);
  await page.reload();
  await slideIn(page);
  await expectDrawing(page, refused);

  await allow();
  await page.getByText(/^Saved/).waitFor();
  await notice.waitFor({ state: 'detached' });
  const drawn = await drawingOn(page);
  await page.reload();
  await slideIn(page);
  await expectDrawing(page, drawn);
});
