/*
 * Renders the detail view alone with a spy for `onStart` and checks what it hands over: the chosen
 * setup for a new sitting, and nothing for one being resumed.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { CbtExam } from '#/lib/cbt/records';
import { EngineProvider } from '#/native-package';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { DetailBody } from './DetailBody';

afterEach(cleanup);

/**
 * English is compulsory and two more subjects are to be picked. Only Physics has settings of its
 * own, so the picks cover a subject with choices and one without.
 */
const exam: CbtExam = {
  id: 'mixed',
  name: 'Mixed',
  type: 'mcq',
  totalQuestions: 30,
  duration: 30,
  numberOfAttempts: 2,
  subjects: ['English', 'Physics', 'Art', 'Music'].map((name) => ({
    id: name,
    name,
    sitting: name === 'Physics' ? { questionCountOptions: [5, 10], shuffleToggle: true } : null,
  })),
  questionConfig: { subjectSelection: { required: ['English'], choose: 2, lockAfterFirst: true } },
  my: { attemptsLeft: 2, attemptsUsed: 0 },
};

/**
 * Changes are merged at the top level only, so a test that alters `my` has to spread the old one
 * itself.
 */
async function show(change: Partial<CbtExam> = {}) {
  const onStart = vi.fn();
  await render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <DetailBody exam={{ ...exam, ...change }} onStart={onStart} />
      </EngineProvider>
    </StyleProvider>,
  );
  return onStart;
}
const start = page.getByTestId('cbt-start');

test('a sitting starts with the subjects and numbers that were chosen, and not before', async () => {
  const onStart = await show();
  // The test itself allows an attempt here; it is the two missing picks that keep the button
  // disabled.
  await expect.element(start).toBeDisabled();
  const field = page.getByTestId('cbt-subject-combo-input');
  for (const subject of ['Physics', 'Art']) {
    await userEvent.click(field);
    await userEvent.click(page.getByTestId(`cbt-subject-combo-opt-${subject}`));
  }
  // With both picks made the search field is full and takes no more typing.
  await expect.element(page.getByPlaceholder('All 2 subjects picked')).toHaveAttribute('readonly');
  // One press moves Physics from 5 to 10, the next of its two offered counts.
  await userEvent.click(page.getByRole('button', { name: 'Physics questions: more' }));
  await userEvent.click(page.getByRole('switch', { name: 'Shuffle options' }));
  await userEvent.click(start);
  // English is left out of `subjects`, as it was never a choice, and Art has no entry in
  // `subjectChoices` because it offers no settings.
  expect(onStart).toHaveBeenCalledWith('mixed', {
    subjects: ['Physics', 'Art'],
    subjectChoices: { Physics: { questionCount: 10, shuffleQuestions: false, shuffleOptions: true } },
  });
});

test('an attempt in progress is resumed without any setup', async () => {
  // An attempt in progress makes the status live, which hides the setup section and lets the
  // button work with no subjects picked.
  const onStart = await show({ my: { ...exam.my, inProgressAttemptId: 'a', inProgressTimeRemaining: 60 } });
  await expect.element(page.getByText('Set up your sitting')).not.toBeInTheDocument();
  await userEvent.click(page.getByRole('button', { name: 'Resume CBT' }));
  expect(onStart).toHaveBeenCalledWith('mixed', undefined);
});
