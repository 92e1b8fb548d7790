/** Measures the built app: how soon the answers of a long test are there to look through. */

const QUESTIONS = 50;
const RUNS = 5;

const corrections = Array.from({ length: QUESTIONS }, (_, index) => ({
  questionId: `q${index}`,
  index,
  question: `Find $x_{${index}} = \\frac{${index + 1}}{y} + \\sqrt{${index + 2}}$ for a given number.`,
  type: 'short_answer',
  points: 1,
  earned: 1,
  verdict: index % 3 ? 'correct' : 'wrong',
  yours: [],
  yoursText: ['1'],
  timeSpent: 20 + index,
  visits: 1,
  changes: 0,
  flagged: false,
  firstAnsweredAt: null,
  answeredAt: null,
}));

const exam = {
  id: 'long',
  name: 'Long test',
  type: 'mcq',
  totalQuestions: QUESTIONS,
  duration: 60,
  numberOfAttempts: 1,
  subjects: [],
  my: { attemptsLeft: 0, attemptsUsed: 1, lastPercentage: 66, lastAttemptId: 'attempt' },
};

const result = {
  ...{ id: 'result', examId: 'long', attemptId: 'attempt', percentage: 66, score: 33, totalScore: QUESTIONS },
  ...{ passed: true, passingScore: 50, rank: 1, attemptsInExam: 1, attemptNumber: 1, status: 'submitted' },
  ...{ timeTaken: 1800, timeAllowed: 3600, timeUnused: 1800, startTime: '2027-01-01T10:00:00Z', showAnswer: true },
  ...{
    correctAnswers: 33,
    wrongAnswers: 17,
    unansweredQuestions: 0,
    needsMarking: 0,
    subjectWiseScore: [],
    events: [],
  },
  corrections,
};

/** Milliseconds from the tap on the list until its first screen is painted with all formulas. */
const untilShown = (button) =>
  new Promise((resolve) => {
    const start = performance.now();
    button.click();
    const look = () => {
      const rows = [...document.querySelectorAll('[data-testid^="cbt-review-"][role="button"]')].slice(0, 8);
      const isThere = rows.length === 8 && rows.every((row) => row.querySelector('[aria-label="formula"]'));
      // What this frame shows is painted after it.
      requestAnimationFrame(isThere ? () => resolve(performance.now() - start) : look);
    };
    look();
  });

/** The middle one of several runs, for a signed-in page. */
export async function measureReview(page) {
  const answer = (data) => (route) => route.fulfill({ json: { success: true, data } });
  await page.route('**/examinations/mine', answer({ exams: [exam] }));
  await page.route('**/examinations/long/attempts/attempt', answer(result));
  const times = [];
  for (let run = 0; run < RUNS; run++) {
    await page.reload();
    await page.getByTestId('puck-center').waitFor();
    await page.evaluate(() => window.vynPhone.slot('ui:cbtOpen', 1));
    await page.getByTestId('cbt-card-long').click();
    await page.getByTestId('cbt-last-result').click();
    await page.getByTestId('cbt-tab-review').click();
    // The library behind formulas is there once the first one shows.
    await page.getByTestId('cbt-page-size-5').click();
    await page.getByLabel('formula').first().waitFor();
    times.push(await page.getByTestId('cbt-page-size-0').evaluate(untilShown));
  }
  return times.sort((a, b) => a - b)[Math.floor(RUNS / 2)];
}
