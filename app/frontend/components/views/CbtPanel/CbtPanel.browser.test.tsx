import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { EngineProvider, setVynValue } from '#/native-package';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { refuse, startTestServer } from '../AccountDialog/testServer';
import { CbtPanel } from './CbtPanel';

const auth = vi.hoisted(() => ({ user: { id: 'guest', isAnonymous: true } }));
vi.mock('#/state/session/AuthContext', () => ({ useAuth: () => auth }));

test('a guest who signs in from the panel finds their tests there', async () => {
  const { answers } = startTestServer({ 'GET /examinations/mine': refuse(401, 'Please sign in again.') });
  const panel = () => (
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <CbtPanel openBind="open" onClose={() => {}} />
      </EngineProvider>
    </StyleProvider>
  );
  setVynValue('open', 1);
  const { rerender } = await render(panel());
  await expect.element(page.getByTestId('cbt-list-error')).toBeVisible();

  const exam = { id: 'e', name: 'Motion', type: 'mcq', my: { attemptsLeft: 1, attemptsUsed: 0 } };
  answers['GET /examinations/mine'] = { exams: [exam] };
  auth.user = { id: 'u-ada', isAnonymous: false };
  await rerender(panel());
  await expect.element(page.getByText('Motion')).toBeVisible();
  await expect.element(page.getByTestId('cbt-list-error')).not.toBeInTheDocument();
});
