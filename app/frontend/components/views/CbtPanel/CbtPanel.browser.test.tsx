/*
 * Mounts the whole panel in a real browser against a test server and checks what someone tapping
 * it would meet: their own list after signing in, a panel that keeps its place while a test loads,
 * a double tap that picks nothing, and scrolling that shows the right end. The tests share the
 * mocked auth object and the sitting store, both of which live outside React, so what one test
 * leaves there is what the next one starts from.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DoubleTapGuard } from '#/components/ui/DoubleTapGuard';
import { attachVynStoreKv, EngineProvider, setVynValue } from '#/native-package';
import { setOwner } from '#/state/session/ownedStore';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { later, startTestServer } from '../AccountDialog/testServer';
import { CbtPanel } from './CbtPanel';
import { leaveSitting } from './sitting';
import { useSitting } from './sittingState';

/**
 * Hoisted because `vi.mock` is lifted above the imports and its factory needs this object. The
 * mock returns the same object each time, so replacing `auth.user` is how a test signs someone in.
 */
const auth = vi.hoisted(() => ({ user: { id: 'guest', isAnonymous: true } }));
vi.mock('#/state/session/AuthContext', () => ({ useAuth: () => auth }));

// As on the canvas.
attachVynStoreKv({ kvGet: async () => null, kvSet: async () => {} });

const panel = () => (
  <StyleProvider config={appStyleConfig}>
    <DoubleTapGuard>
      <EngineProvider>
        <CbtPanel openBind="open" onClose={() => {}} />
      </EngineProvider>
    </DoubleTapGuard>
  </StyleProvider>
);
/**
 * One attempt left and none used, so the card opens on a detail view whose start button can be
 * pressed.
 */
const exam = { id: 'e', name: 'Motion', type: 'mcq', duration: 9, my: { attemptsLeft: 1, attemptsUsed: 0 } };

test('a guest who signs in from the panel finds their tests there', async () => {
  startTestServer({ 'GET /examinations/mine': { exams: [exam] } });
  setVynValue('open', 1);
  setOwner('');
  const { rerender } = await render(panel());
  await expect.element(page.getByText('No CBTs yet.')).toBeVisible();

  // The store's owner and the auth user change together, as both decide whose tests are shown. The
  // mock notifies nobody, so the rerender is what makes the panel read the new user id and run its
  // loading effect again.
  setOwner('u-ada');
  auth.user = { id: 'u-ada', isAnonymous: false };
  await rerender(panel());
  await expect.element(page.getByText('Motion')).toBeVisible();
  await expect.element(page.getByTestId('cbt-list-error')).not.toBeInTheDocument();
});

test('the panel stays under the finger that starts a test', async () => {
  // This test never settles the start request, which holds the panel in its loading phase for the
  // measurements below.
  const start = later();
  startTestServer({ 'GET /examinations/mine': { exams: [exam] }, 'POST /examinations/e/start': start.answer });
  setVynValue('open', 1);
  await render(panel());
  await page.getByTestId('cbt-card-e').click();
  const button = page.getByTestId('cbt-start');
  // Measured before the click, since the button goes away with the detail view.
  const { top } = button.element().getBoundingClientRect();
  await button.click();
  await expect.element(page.getByText('Preparing your CBT…')).toBeVisible();
  // A hug top above the old button top means the panel still covers the place where the finger
  // was. Without the kept height, the short loading text would let the panel shrink below it.
  await expect.poll(() => page.getByTestId('kbtrace-hug').element().getBoundingClientRect().top).toBeLessThan(top);
});

/** Longer than the panel. */
const options = Array.from({ length: 30 }, (_, at) => ({ id: String(at), text: `Option ${at}` }));
const question = { id: 'q', index: 0, type: 'multiple_choice', question: 'Which?', options, points: 1 };
const attempt = { id: 'a', examId: 'e', answers: [], timeRemaining: 60, durationSeconds: 60 };

test('a double tap on Start answers nothing', async () => {
  // The test before this one stops in the middle of loading, so its sitting is dropped first;
  // otherwise the panel would not open on the list.
  leaveSitting();
  startTestServer({
    'GET /examinations/mine': { exams: [exam] },
    'POST /examinations/e/start': { attempt, questions: [question] },
  });
  await render(panel());
  await page.getByTestId('cbt-card-e').click();
  // The position is read once and kept, so all the taps hit the same point of the screen even
  // after the view beneath it has changed.
  const { left, top } = page.getByTestId('cbt-start').element().getBoundingClientRect();
  // Wherever the second one lands, there is an option.
  const tap = () => userEvent.click(document.body, { position: { x: left + 60, y: top + 10 }, force: true });
  // However long the machine takes for the two.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  // The faked `Date` does not move by itself, so the first two taps fall at the same instant
  // however slowly the question is drawn between them.
  await tap();
  await expect.element(page.getByTestId('cbt-opt-0')).toBeInTheDocument();
  await tap();
  // Timers set on the fake clock would never fire once the real one is back, so they are run
  // first.
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
  // `toBeNull` is stricter than it looks: a question that had not loaded would give undefined and
  // fail here.
  expect(useSitting.getState().answers.q?.answer).toBeNull();
  // The same tap now picks an option, which proves that the earlier one was held back and did not
  // merely miss.
  await tap();
  await expect.poll(() => useSitting.getState().answers.q?.answer).toBeTruthy();
});

test('a long question is read from its top, and what Submit asks is in view with its answers', async () => {
  await render(panel());
  const questions = [question, { ...question, id: 'next', index: 1 }];
  // The running sitting is written straight into the store, so no start request is needed; the
  // cast lets a partial attempt and question through.
  useSitting.setState({ phase: 'running', timeLeft: 60, sitting: { attempt, questions } as never });
  const boxOf = (id: string) => page.getByTestId(id).element().getBoundingClientRect();
  await page.getByTestId('cbt-next').click();
  // Next sits below thirty options, so clicking it leaves the view scrolled down. The stem only
  // comes below the panel's top edge if the new question is scrolled back to its start.
  await expect.poll(() => boxOf('cbt-stem').top).toBeGreaterThan(boxOf('kbtrace-hug').top);
  await page.getByTestId('cbt-submit').click();
  await expect.poll(() => boxOf('cbt-submit-confirm').bottom).toBeLessThan(boxOf('kbtrace-hug').bottom);
});
