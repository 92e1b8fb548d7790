import { expect } from 'vitest';
import { button, difference, draw, pickTool, pictureOf, signIn, test } from './visit.ts';

const LINES = [260, 380, 500, 620].map(
  (y) =>
    [
      [60, y],
      [200, y + 40],
      [330, y],
    ] as const,
);

test('two people draw on one canvas, and who leaves has the own drawing back', async ({ page, browser }) => {
  await signIn(page, 'Ada');
  await draw(page, LINES[0]!);
  await pickTool(page, 'collab');
  await button(page, 'Start session').click();
  const code = await page.getByText(/^[A-Z2-9]{6}$/).textContent();

  const address = new URL(page.url()).origin;
  const other = await browser.newContext({
    baseURL: address,
    viewport: page.viewportSize()!,
    reducedMotion: 'reduce',
  });
  const guest = await other.newPage();
  await signIn(guest, 'Ben');
  await draw(guest, LINES[3]!);
  const own = await pictureOf(guest);
  await pickTool(guest, 'collab');
  await guest.getByPlaceholder('Invite code').fill(code!);
  await button(guest, 'Join').click();
  await button(guest, 'Leave session').waitFor();
  await page.getByText('Ben', { exact: true }).waitFor();

  await button(page, 'Close panel').filter({ visible: true }).click();
  await draw(page, LINES[1]!);
  await draw(guest, LINES[2]!);
  // The first line came with the drawing, the others while it was open.
  await expect
    .poll(async () => difference(page, await pictureOf(page), await pictureOf(guest)), { timeout: 30_000 })
    .toBeLessThan(0.02);

  await button(guest, 'Leave session').click();
  await button(guest, 'Leave session').waitFor({ state: 'detached' });
  await expect.poll(() => page.getByText('1 in room').first().isVisible()).toBe(true);
  await expect.poll(async () => difference(page, own, await pictureOf(guest)), { timeout: 30_000 }).toBeLessThan(0.02);
  await other.close();
}, 240_000);
