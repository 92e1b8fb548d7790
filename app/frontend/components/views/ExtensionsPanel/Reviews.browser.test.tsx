/*
 * Checks that a failed first load offers a retry and makes no claim about missing reviews, and
 * that the claims appear once the server has answered.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AuthProvider } from '#/state/session/AuthContext';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { startTestServer } from '../AccountDialog/testServer';
import { Reviews } from './Reviews';
import { EMPTY_SUMMARY } from './reviewsStore';

test('without a connection nobody is told that there are no reviews, and can try again', async () => {
  const PAGE = 'GET /reviews/extension/cbt?page=1&pageSize=20&sort=helpful';
  // Rejects the way fetch does when the network is down, with a TypeError.
  const server = startTestServer({ [PAGE]: () => Promise.reject(new TypeError('Failed to fetch')) });
  await render(
    <StyleProvider config={appStyleConfig}>
      <AuthProvider>
        <Reviews appId="cbt" />
      </AuthProvider>
    </StyleProvider>,
  );
  const retry = page.getByRole('button', { name: 'Try again' });
  const claims = page.getByText(/No (ratings|written reviews) yet/);
  await expect.element(retry).toBeVisible();
  // Checked only after the retry button is visible, when the failure has reached the screen.
  expect(claims.elements()).toEqual([]);
  server.answers[PAGE] = { summary: EMPTY_SUMMARY, items: [], total: 0 };
  await retry.click();
  await expect.element(retry).not.toBeInTheDocument();
  // Two matches: the count in the rating card and the text for the empty list.
  await expect.poll(() => claims.elements().length).toBe(2);
});
