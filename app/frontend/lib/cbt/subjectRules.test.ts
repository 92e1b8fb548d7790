/*
 * Checks how many questions and which subjects a candidate ends up with before a sitting. Tables
 * of cases feed the clamp and the rules of a single subject, and the later tests pass an exam
 * through `subjectPicks` and hand its result to `setupRows`, as both depend on the same compulsory
 * and chosen names. The expected counts are worked out by hand, so a change to rounding or to the
 * order of rows shows up here.
 */
import { expect, test } from 'vitest';
import type { CbtExam, CbtSubject } from './records';
import { cbtSubjectRules, clampStepperValue, setupRows, subjectPicks } from './subjectRules';

// 7.5 lies as far from 5 as from 10, and the lower value wins. NaN is near to nothing, so it gives
// the smallest allowed value, else the minimum, else 0.
test.each([
  [7, { allowed: [10, 5, 10] }, 5],
  [7.5, { allowed: [5, 10] }, 5],
  [Number.NaN, { allowed: [10, 5] }, 5],
  [4.6, { min: 5, max: 10 }, 5],
  [12, { min: 5, max: 10 }, 10],
  [Number.NaN, { min: 3 }, 3],
  [Number.NaN, {}, 0],
])('%s under %o is %s', (value, rules, expected) => expect(clampStepperValue(value, rules)).toBe(expected));

const subject = (name: string, sitting?: CbtSubject['sitting'], questionCount?: number): CbtSubject => ({
  id: name,
  name,
  sitting,
  questionCount,
});

test.each([
  [{ questionCountOptions: [10, 5, 10, 0] }, { options: [5, 10], min: 5, max: 10, canEditCount: true }],
  [
    { questionCountOptions: [5], countEditable: false },
    { options: [5], canEditCount: false },
  ],
  [
    { minQuestions: 20, maxQuestions: 10 },
    { options: null, min: null, canEditCount: false },
  ],
  [{ shuffleToggle: false }, { canToggle: false, shuffleQuestions: true }],
])('rules of %o', (sitting, expected) => {
  const config = { allowShuffleToggle: true, shuffleQuestions: true };
  expect(cbtSubjectRules(subject('A', sitting), config)).toMatchObject(expected);
});

test('subjects are picked beside the compulsory ones, and share the questions', () => {
  const exam = {
    totalQuestions: 50,
    questionConfig: { subjectSelection: { required: [' english '], choose: 5, lockAfterFirst: true } },
    subjects: [
      subject('English'),
      subject('Maths', { numberOfQuestions: 30 }, 25),
      subject('Physics'),
      subject('Art', { questionCountOptions: [10, 20, 40], numberOfQuestions: 30 }),
      subject('Music'),
    ],
  } as CbtExam;
  const picks = subjectPicks(exam, ['Music', 'English', 'Gone', 'Maths', 'Physics', 'Art']);
  expect(picks).toMatchObject({ toPick: 4, chosen: ['Music', 'Maths', 'Physics', 'Art'] });
  // English, Music and Physics split all 50 as 17, 17 and 16. Maths wants 30 but has 25, and Art's
  // 30 ties between 20 and 40.
  const counts = setupRows(exam, picks, {}).map(({ name, count }) => `${name} ${count}`);
  expect(counts).toEqual(['english 17', 'Music 17', 'Maths 25', 'Physics 16', 'Art 20']);
  const later = subjectPicks({ ...exam, mySubjects: ['ART', 'english'] }, ['Music']);
  expect(later).toMatchObject({ isFixed: true, chosen: ['Art'] });
});

test('what a subject has too few questions for goes to the others', () => {
  const subjects = [subject('Maths', undefined, 18), subject('Physics', undefined, 4), subject('Art', undefined, 30)];
  const exam = { totalQuestions: 30, subjects } as CbtExam;
  // An even share is 10, Physics has 4, and the remaining 26 make 13 each.
  const counts = setupRows(exam, { compulsory: [], chosen: [] }, {}).map(({ count }) => count);
  expect(counts).toEqual([13, 4, 13]);
});
