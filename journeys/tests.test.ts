/*
 * Takes one person through a test, from signing in to the chat about a skipped question. Both
 * pages belong to one browser context and so share its storage, which is how the second can resume
 * without signing in and with an answer the server had not confirmed.
 */
import { expect } from 'vitest';
import { button, canvasReady, kill, test } from './visit';

test('a test is joined, sat through a cut connection in which the app ends, marked, and talked about', async ({
  context,
}) => {
  let page = await context.newPage();
  await page.goto('/');
  await button(page, 'Continue with Google').click();
  await page.getByLabel('Name').fill('Musa');
  await page.getByLabel('E-mail').fill('musa@example.test');
  await button(page, 'Sign in').click();
  await canvasReady(page);

  const openTests = () =>
    page.evaluate(() => {
      const { vynPhone } = window as unknown as { vynPhone: { slot(name: string, value: number): void } };
      vynPhone.slot('ui:cbtOpen', 1);
    });
  await openTests();
  // The space is deliberate input: the code has to be accepted with it.
  await page.getByTestId('cbt-code').fill('wel come');
  await page.getByTestId('cbt-code').press('Enter');
  await button(page, 'Start CBT').click();
  await page.getByTestId('cbt-opt-0').click();
  // Who needs the system's contrast colours sees it, too.
  await page.emulateMedia({ forcedColors: 'active' });
  const mark = page.getByTestId('cbt-opt-0').locator(':empty');
  expect(await mark.evaluate((each) => getComputedStyle(each).backgroundColor)).toBe('rgb(0, 0, 0)');
  await page.emulateMedia({ forcedColors: 'none' });
  await page.getByTestId('cbt-next').click();
  const saveState = (text: string | RegExp) => page.getByTestId('cbt-save-state').filter({ hasText: text }).waitFor();
  // The first answer is saved before the connection goes, so just the second depends on what the
  // browser kept.
  await saveState(/^Saved$/);

  await context.setOffline(true);
  await page.getByTestId('cbt-opt-1').click();
  await saveState('Autosave failed');
  // The page ends while still offline, so it can't send the failed answer itself once the network
  // is back.
  await kill(page);
  await context.setOffline(false);

  page = await context.newPage();
  await page.goto('/');
  await canvasReady(page);
  await openTests();
  await page.getByTestId('cbt-card-exam-welcome').click();
  await button(page, 'Resume CBT').click();
  // One saved and one unsaved answer make 2, so it resumes at question 3 and leaves 5 - 2 = 3
  // unanswered.
  await page.getByText('Question 3 of 5').waitFor();
  await page.getByText('2 answered').waitFor();
  await page.getByTestId('cbt-submit').click();
  await page.getByText('Submit 2 of 5 answered — 3 unanswered?').waitFor();
  await page.getByTestId('cbt-submit-confirm').click();

  await page.getByText('attempt 1').waitFor();
  await page.getByTestId('cbt-tab-review').click();
  await page.getByTestId('cbt-review-3').click();
  await page.getByText('— skipped').waitFor();
  await page.getByTestId('cbt-explain').click();
  await button(page, 'Start the chat over').waitFor();
  await page.getByText("Let's solve it together.").waitFor();
});
