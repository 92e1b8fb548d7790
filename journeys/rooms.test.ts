import type { Page } from 'playwright';
import { expect } from 'vitest';
import { button, canvasReady, draw, pickTool, test } from './visit.ts';

async function signIn(page: Page, name: string) {
  await page.goto('/');
  await button(page, 'Continue with Google').click();
  await page.getByLabel('Name').fill(name);
  await page.getByLabel('E-mail').fill(`${name}@school.test`);
  await button(page, 'Sign in').click();
  await canvasReady(page);
}

test('two people draw together, and one leaves', async ({ page, browser }) => {
  await signIn(page, 'Ada');
  await draw(page, [
    [60, 220],
    [200, 260],
  ]);
  await pickTool(page, 'collab');
  await button(page, 'Start session').click();
  await page.getByPlaceholder('Drawing name').fill('Leaves');
  await button(page, 'Save and go live').click();
  const code = await page.getByText(/^[A-Z2-9]{6}$/).textContent();

  const address = new URL(page.url()).origin;
  const other = await browser.newContext({ baseURL: address, viewport: { width: 412, height: 915 } });
  const guest = await other.newPage();
  await signIn(guest, 'Ben');
  await pickTool(guest, 'collab');
  await guest.getByPlaceholder('Invite code').fill(code!);
  await button(guest, 'Join').click();
  await button(guest, 'Leave session').waitFor();
  await page.getByText('Ben', { exact: true }).waitFor();
  await page.screenshot({ path: '/tmp/sync/a1.png' });
  await guest.screenshot({ path: '/tmp/sync/b1.png' });

  await button(guest, 'Leave session').click();
  await button(guest, 'Leave session').waitFor({ state: 'detached' });
  await expect.poll(() => page.getByText('1 in room').first().isVisible()).toBe(true);
  await other.close();
});
