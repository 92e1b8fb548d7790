/*
 * Plays two sign-in journeys in a browser page and checks which data follows the device and which
 * follows the account. Both take a picture of the drawing before a change of account or a reload
 * and compare the canvas with it afterwards. The second journey saves a changed profile first,
 * then cuts the profile requests, so that anything of the first person still on show would be a
 * leftover.
 */
import { expect } from 'vitest';
import { button, canvasReady, draw, drawingOn, expectDrawing, slideIn, test } from './visit.ts';

test('a guest signs in with an account, keeps what was drawn and stays signed in', async ({ page }) => {
  await page.goto('/');
  await slideIn(page);
  await draw(page, [
    [60, 200],
    [350, 500],
  ]);
  const drawn = await drawingOn(page);
  await page.reload();

  await button(page, 'Continue with Google').click();
  await page.getByLabel('Name').fill('Ada');
  await page.getByLabel('E-mail').fill('ada@school.test');
  await button(page, 'Sign in').click();
  await canvasReady(page);
  await expectDrawing(page, drawn);

  // Nobody signs in after this reload, so the account has to come from what the browser kept.
  await page.reload();
  await canvasReady(page);
  await expectDrawing(page, drawn);
});

test('two people share a phone: the drawing stays, the account does not', async ({ page }) => {
  const signIn = async (name: string) => {
    await button(page, 'Continue with Google').click();
    await page.getByLabel('Name').fill(name);
    await page.getByLabel('E-mail').fill(`${name.toLowerCase()}@example.test`);
    await button(page, 'Sign in').click();
    await canvasReady(page);
  };
  const openAccount = async (name: string) => {
    await button(page, 'More').click();
    await page.getByText(name).first().click();
  };
  await page.goto('/');
  await signIn('Bisi');
  await draw(page, [
    [60, 200],
    [350, 500],
  ]);
  const drawn = await drawingOn(page);
  await openAccount('Bisi Lark');
  await page.getByTestId('pf-first').fill('Bisi Ada');
  await page.getByTestId('pf-save').click();
  // Signing out before the save is confirmed could leave nothing behind to look for.
  await page.getByText('Profile saved').waitFor();
  await page.getByRole('tab', { name: 'Security' }).click();
  await button(page, 'Sign out').click();

  // What the first one left could only come from this device.
  await page.route('**/users/**', (route) => route.abort());
  await page.route('**/enrollment', (route) => route.abort());
  await signIn('Musa');
  await expectDrawing(page, drawn);
  await openAccount('Musa Finch');
  await page.getByText('Network error').first().waitFor();
  // inputValue reads the field once without retrying, so the wait for the error comes first. Until
  // then, an empty field could simply mean that loading goes on.
  expect(await page.getByTestId('pf-first').inputValue()).toBe('');
  await page.getByRole('tab', { name: 'Enrollment' }).click();
  await button(page, 'Upload slip').waitFor();
  // getByText matches parts of a text, so "Bisi" covers both "Bisi Lark" and "Bisi Ada". count
  // does not wait, which is why the tab's own button is awaited before it.
  expect(await page.getByText('Bisi').count()).toBe(0);
});
