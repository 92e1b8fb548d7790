/*
 * Renders the sitting's body in a real browser and checks that a double click on Submit opens the
 * confirmation without handing the test in. A separate click on the confirmation must then still
 * get through.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { DoubleTapGuard } from '#/components/ui/DoubleTapGuard';
import { EngineProvider } from '#/native-package';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { SittingBody } from './SittingBody';
import { useSitting } from './sittingState';

afterEach(cleanup);

test('a double tap on Submit only asks', async () => {
  const question = { id: 'q', index: 0, type: 'essay', question: 'Why?', options: [], points: 1, pending: false };
  const attempt = { id: 'a', examId: 'e', answers: [], timeRemaining: 60, durationSeconds: 60 };
  // The store is filled directly, so nothing is loaded. The cast lets the sitting carry just the
  // fields needed here.
  useSitting.setState({ phase: 'running', timeLeft: 60, sitting: { attempt, questions: [question] } as never });
  await render(
    <StyleProvider config={appStyleConfig}>
      <DoubleTapGuard>
        <EngineProvider>
          {/* As in the panel, what comes last stays at the bottom. */}
          <div style={{ position: 'fixed', bottom: 0, width: 356 }}>
            <SittingBody />
          </div>
        </EngineProvider>
      </DoubleTapGuard>
    </StyleProvider>,
  );
  // However long the machine takes for the two.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // At x 300 of a 356 wide box, the second click falls on the right half, where "Submit now"
  // appears after the first.
  await userEvent.dblClick(page.getByTestId('cbt-submit'), { position: { x: 300, y: 20 } });
  // Runs the timeouts still waiting after the double click, so the confirming click below need not
  // wait for them.
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
  await expect.element(page.getByTestId('cbt-submit-confirm')).toBeVisible();
  expect(useSitting.getState().phase).toBe('running');

  await userEvent.click(page.getByTestId('cbt-submit-confirm'));
  // Nobody is there to take it.
  await expect.element(page.getByText('Submit failed')).toBeInTheDocument();
});
