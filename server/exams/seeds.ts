/** The exams that a new server has, and what its people have made of them. */
import type { CbtAnswer, CbtMove, CbtQuestionConfig } from '#/lib/cbt/records';
import type { ServerData } from '../store';
import { drawQuestions, topicsOf } from './questions';
import type { StoredAttempt, StoredExam, StoredQuestion } from './records';
import { fractions } from './topics/mathematics';
import { physics } from './topics/physics';
import { essayQuestions, motionQuestions, oralQuestions } from './writtenQuestions';

/**
 * In ms, like `now` and the times counted from it.
 */
const DAY = 86_400_000;
/**
 * Stands in exams that bring no questionConfig. One that does replaces the whole object, so MIXED4
 * spreads OPEN into its own to keep both fields.
 */
const OPEN: CbtQuestionConfig = { showAnswer: true, showExplanation: true };
/**
 * The order counts: it becomes that of the questions and so of the exam's subjects, to which the
 * sitting rules are dealt out by position.
 */
const MIXED_SUBJECTS = ['English Language', 'Mathematics', 'Physics', 'Chemistry', 'Biology'];

/**
 * `fields` is spread last, so what it names wins over defaults and derived values alike: MIXED4
 * states 40 as totalQuestions though it holds 5 × 20 = 100.
 */
const exam = (
  code: string,
  name: string,
  fields: Partial<StoredExam> & Pick<StoredExam, 'questions' | 'duration' | 'numberOfAttempts'>,
): StoredExam => {
  const subjects = [...new Set(fields.questions.map(({ subject }) => subject))];
  return {
    id: `exam-${code.toLowerCase()}`,
    code,
    name,
    ownerId: 'u-tola',
    type: 'mcq',
    category: 'class_test',
    isPreset: false,
    totalQuestions: fields.questions.length,
    passingScore: 50,
    subjects: subjects.map((subject) => ({
      id: subject.toLowerCase().replace(/\W+/g, '-'),
      name: subject,
      questionCount: fields.questions.filter((question) => question.subject === subject).length,
    })),
    questionConfig: OPEN,
    otherResults: [],
    ...fields,
  };
};

/**
 * Exams come first, as an attempt copies question and option ids from its exam. drawQuestions
 * takes its seed from the id it is given, so the same topics yield the same questions at each
 * start; `now` moves only the times of the closed attempts and the opening of SUNDAY.
 */
export function seedExams(now: number): Pick<ServerData, 'exams' | 'joinedExams' | 'attempts'> {
  const mixed = exam('MIXED4', 'Mixed practice', {
    category: 'exam_practice',
    description: 'English Language and three subjects of your choice.',
    duration: 45,
    numberOfAttempts: 3,
    questions: MIXED_SUBJECTS.flatMap((subject) => drawQuestions(`mixed-${subject}`, topicsOf(subject), 20)),
    totalQuestions: 40,
    otherResults: [41, 55.5, 62, 70, 74.5],
    questionConfig: {
      ...OPEN,
      numberOfQuestions: 20,
      subjectSelection: { required: ['English Language'], choose: 3, lockAfterFirst: true },
      negativeMarking: { enabled: true, points: 0.25 },
      allowShuffleToggle: true,
      shuffleQuestions: true,
      shuffleOptions: false,
    },
    instructions: 'A wrong answer costs a quarter of a mark. Leave out what you would only guess.',
  });
  const rules = [
    { questionCountOptions: [5, 10, 20], countEditable: true },
    { minQuestions: 5, maxQuestions: 15, countEditable: true },
    { numberOfQuestions: 10 },
  ];
  // English, at 0, reads rules[-1] and gets undefined. Mathematics, Physics and Chemistry get the
  // three rules in turn, and Biology, at 4, is past their end. Another subject in front would
  // shift them.
  mixed.subjects = mixed.subjects!.map((subject, at) => ({ ...subject, sitting: rules[at - 1] }));

  const exams = [
    exam('MOTION', 'Motion and forces', {
      description: 'Speed, acceleration and the laws of motion.',
      duration: 15,
      numberOfAttempts: 3,
      questions: [...motionQuestions, ...drawQuestions('moving', physics, 7)],
      otherResults: [33.3, 41.7, 50, 58.3, 58.3, 75, 83.3, 91.7],
      instructions: 'Use the canvas as rough paper. There is no calculator.',
    }),
    mixed,
    exam('ESSAY1', 'Energy at home', {
      type: 'theory',
      description: 'Explain in your own words.',
      duration: 30,
      numberOfAttempts: 2,
      questions: essayQuestions,
      otherResults: [45, 60, 72],
    }),
    exam('ORAL22', 'Reading aloud', {
      type: 'oral',
      duration: 10,
      numberOfAttempts: 5,
      questions: oralQuestions,
      otherResults: [50, 75, 100],
    }),
    exam('SUNDAY', 'Term mock', {
      category: 'mock_exam',
      isPreset: true,
      opensNextMorning: true,
      duration: 60,
      numberOfAttempts: 1,
      passingScore: 60,
      questions: drawQuestions('mock', [...topicsOf('Mathematics'), ...topicsOf('Chemistry')], 30),
      securitySettings: {
        lockdownMode: true,
        preventScreenshot: true,
        preventCopyPaste: true,
        browserMode: true,
        requireBatteryCharging: true,
      },
      proctorSettings: { enabled: true, streamCamera: true },
      instructions: 'Be at your place ten minutes before the start.',
    }),
    exam('SEALED', 'Entrance check', {
      category: 'entrance',
      duration: 10,
      numberOfAttempts: 1,
      questions: drawQuestions('entrance', [...topicsOf('English Language'), ...topicsOf('Mathematics')], 10),
      questionConfig: { showAnswer: false, showExplanation: false },
      securitySettings: { preventScreenshot: true },
      otherResults: [40, 50, 60, 70, 80, 90],
    }),
    exam('CLOCKS', 'Fractions', {
      duration: 20,
      numberOfAttempts: 2,
      questions: drawQuestions('fractions', [fractions], 20),
      otherResults: [55, 65, 80],
    }),
    exam('WELCOME', 'First steps', {
      description: 'Five easy questions to see how a test works.',
      duration: 5,
      numberOfAttempts: 9,
      questions: drawQuestions('first', topicsOf('Biology'), 5),
      otherResults: [80, 100],
    }),
  ];

  // Picks by position: places 0, 5 and 6 are MOTION, SEALED and CLOCKS. An exam inserted before
  // CLOCKS would put an attempt on the wrong one.
  const [motion, , , , , sealed, clocks] = exams as [StoredExam, ...StoredExam[]];
  const attempts = [
    sat(motion, { right: 8, wrong: 3, seconds: 610, closedAt: now - 1.1 * DAY }),
    sat(sealed!, { right: 6, wrong: 3, seconds: 480, closedAt: now - 6 * DAY }),
    { ...sat(clocks!, { right: 5, wrong: 2, seconds: 600, closedAt: null }), isWaiting: true },
  ];
  // An empty list of attempts will do for openNextMorning: the three above are on other exams than
  // SUNDAY, which alone has the flag.
  return {
    exams: Object.fromEntries(exams.map((each) => [each.id, openNextMorning(each, [], now)])),
    joinedExams: { 'u-bisi': exams.filter(({ code }) => code !== 'WELCOME').map(({ id }) => id) },
    attempts: Object.fromEntries(attempts.map((attempt) => [attempt.id, attempt])),
  };
}

/** An exam that is always still to come, until somebody has sat it: it opens at nine on the day after `now`. */
export function openNextMorning(exam: StoredExam, attempts: readonly StoredAttempt[], now: number): StoredExam {
  if (!exam.opensNextMorning || attempts.some(({ examId }) => examId === exam.id)) return exam;
  const opening = new Date(now);
  // Goes by calendar day in the server's time zone and carries over the end of a month. At 00:30
  // the opening is 32.5 hours off, at 23:30 only 9.5, unless the clocks change in between.
  opening.setDate(opening.getDate() + 1);
  opening.setHours(9, 0, 0, 0);
  const start = opening.toISOString();
  const startWindow = { start, end: new Date(opening.getTime() + 2 * DAY).toISOString() };
  // A copy, so the exam passed in keeps its old dates.
  return { ...exam, examDate: start, schedule: { examDate: start, examTime: '09:00', startWindow } };
}

/**
 * `right` and `wrong` together say how many questions from the start of the exam are answered.
 */
interface Course {
  right: number;
  wrong: number;
  /** From the start to the end, or to the pause in an attempt that is still open. */
  seconds: number;
  closedAt: number | null;
}

/** What Bisi did: the first questions right, some wrong, the rest not answered. */
function sat(exam: StoredExam, { right, wrong, seconds, closedAt }: Course): StoredAttempt {
  const durationSeconds = exam.duration * 60;
  // With closedAt null, time counts from zero instead: CLOCKS, paused after 600 of its 1200
  // seconds, starts at -600,000 ms, so its endsAt of 600,000 is just the time left.
  const startedAt = (closedAt ?? 0) - seconds * 1000;
  const questions = exam.questions.slice(0, right + wrong);
  // Now and then a question takes long.
  const pause = (at: number) => (at % 4 === 3 ? 8 : 1);
  // The seconds are shared out in beats, with one beat over after the last question. SEALED has 9
  // answers, two of them long: 7 + 2 × 8 + 1 = 24 beats in 480 seconds, so 20 seconds for a short
  // question and 160 for a long one.
  const beat = seconds / (questions.reduce((sum, _, at) => sum + pause(at), 0) + 1);
  const answers: Record<string, CbtAnswer> = {};
  const events: CbtMove[] = [];
  let second = 0;
  questions.forEach((question, at) => {
    events.push([at, Math.round(second)]);
    const timeSpent = Math.round(beat * pause(at));
    // Adds the unrounded time, so that rounding errors don't pile up over the questions.
    second += beat * pause(at);
    // Four seconds before moving on, which falls within the question only while a beat is longer
    // than that.
    const answeredAt = new Date(startedAt + (second - 4) * 1000).toISOString();
    // Wrong answers fall on places 2, 5, 8 and so on until `wrong` is used up: 8 right and 3 wrong
    // give 11 answers, wrong at 2, 5 and 8. This needs `right` to be at least 2 × wrong - 1, or
    // the list ends before the last wrong one.
    answers[question.id] = {
      questionId: question.id,
      // Every third or so is wrong.
      answer: at % 3 === 2 && Math.floor(at / 3) < wrong ? wrongAnswer(question) : rightAnswer(question),
      flagged: at === 4,
      timeSpent,
      visits: 1,
      changes: at % 5 === 1 ? 1 : 0,
      firstAnsweredAt: answeredAt,
      answeredAt,
    };
  });
  // The paper lists the whole exam in its stored order, while questions not reached have no entry
  // in `answers`. endsAt is when the allowed time runs out, not when the attempt was closed.
  return {
    id: `attempt-${exam.code.toLowerCase()}-1`,
    examId: exam.id,
    userId: 'u-bisi',
    subjects: exam.subjects!.map(({ name }) => name),
    paper: exam.questions.map(({ id, options }) => ({ id, options: options.map((option) => option.id) })),
    durationSeconds,
    endsAt: startedAt + durationSeconds * 1000,
    answers,
    events,
    earlierEvents: [],
    closed: closedAt === null ? null : { at: closedAt, status: 'submitted' },
    isOffered: false,
  };
}

const rightAnswer = ({ type, key }: StoredQuestion) => (type === 'multiple_select' ? key : key[0]!);

/**
 * The first option outside the key, or a fixed text where there is none, as in a question without
 * options.
 */
function wrongAnswer({ type, options, key }: StoredQuestion) {
  const other = options.find(({ id }) => !key.includes(id))?.id ?? 'No idea';
  return type === 'multiple_select' ? [other] : other;
}
