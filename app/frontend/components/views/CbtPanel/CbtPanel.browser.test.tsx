import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { EngineProvider, setVynValue } from '#/native-package';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { later, refuse, startTestServer } from '../AccountDialog/testServer';
import { CbtPanel } from './CbtPanel';

const auth = vi.hoisted(() => ({ user: { id: 'guest', isAnonymous: true } }));
vi.mock('#/state/session/AuthContext', () => ({ useAuth: () => auth }));

const panel = () => (
  <StyleProvider config={appStyleConfig}>
    <EngineProvider>
      <CbtPanel openBind="open" onClose={() => {}} />
    </EngineProvider>
  </StyleProvider>
);
const exam = { id: 'e', name: 'Motion', type: 'mcq', duration: 9, my: { attemptsLeft: 1, attemptsUsed: 0 } };

test('a guest who signs in from the panel finds their tests there', async () => {
  const { answers } = startTestServer({ 'GET /examinations/mine': refuse(401, 'Please sign in again.') });
  setVynValue('open', 1);
  const { rerender } = await render(panel());
  await expect.element(page.getByTestId('cbt-list-error')).toBeVisible();

  answers['GET /examinations/mine'] = { exams: [exam] };
  auth.user = { id: 'u-ada', isAnonymous: false };
  await rerender(panel());
  await expect.element(page.getByText('Motion')).toBeVisible();
  await expect.element(page.getByTestId('cbt-list-error')).not.toBeInTheDocument();
});

test('the panel stays under the finger that starts a test', async () => {
  const start = later();
  startTestServer({ 'GET /examinations/mine': { exams: [exam] }, 'POST /examinations/e/start': start.answer });
  setVynValue('open', 1);
  await render(panel());
  await page.getByTestId('cbt-card-e').click();
  const button = page.getByTestId('cbt-start');
  const { top } = button.element().getBoundingClientRect();
  await button.click();
  await expect.element(page.getByText('Preparing your CBT…')).toBeVisible();
  await expect.poll(() => page.getByTestId('kbtrace-hug').element().getBoundingClientRect().top).toBeLessThan(top);
});
