/** Computer-based tests as app and server exchange them. Durations are in seconds unless a field says otherwise. */

export interface CbtOption {
  id: string;
  text: string;
}

/** Rules of one subject of a sitting; some servers use the second names. */
export interface CbtSubjectSitting {
  questionCountOptions?: number[] | null;
  minQuestions?: number | null;
  maxQuestions?: number | null;
  numberOfQuestions?: number | null;
  countEditable?: boolean | null;
  canEditCount?: boolean | null;
  shuffleToggle?: boolean | null;
  canToggleShuffle?: boolean | null;
  allowShuffleToggle?: boolean | null;
  shuffleQuestions?: boolean | null;
  shuffleOptions?: boolean | null;
}

export interface CbtSubject {
  id: string;
  name: string;
  /** How many questions there are to choose from. */
  questionCount?: number | null;
  sitting?: CbtSubjectSitting | null;
}

export interface CbtQuestionConfig {
  subjectSelection?: {
    /** Names of the compulsory subjects. */
    required?: string[] | null;
    /** How many others the candidate picks. */
    choose?: number | null;
    /** The first sitting's combination holds for all later ones. */
    lockAfterFirst?: boolean | null;
  } | null;
  numberOfQuestions?: number | null;
  showAnswer?: boolean;
  showExplanation?: boolean;
  negativeMarking?: { enabled: boolean; points: number } | null;
  timePerQuestion?: number | null;
  allowShuffleToggle?: boolean | null;
  shuffleQuestions?: boolean | null;
  shuffleOptions?: boolean | null;
}

/** The user's own attempts at an exam. */
export interface CbtMyStatus {
  attemptsLeft: number;
  attemptsUsed: number;
  bestPercentage?: number | null;
  lastPercentage?: number | null;
  lastAttemptId?: string | null;
  inProgressAttemptId?: string | null;
  /** At the exam's `fetchedAt`. */
  inProgressTimeRemaining?: number | null;
}

export interface CbtExam {
  id: string;
  name: string;
  /** "mcq", "theory" or "oral" */
  type: string;
  category?: string | null;
  /** Opens at `examDate`. */
  isPreset?: boolean;
  examDate?: string | null;
  description?: string | null;
  totalQuestions: number;
  /** Minutes. */
  duration: number;
  numberOfAttempts: number;
  /** Percent. */
  passingScore?: number | null;
  subjects?: CbtSubject[] | null;
  /** The combination that the first sitting fixed. */
  mySubjects?: string[] | null;
  questionConfig?: CbtQuestionConfig | null;
  securitySettings?: {
    lockdownMode?: boolean;
    preventScreenshot?: boolean;
    preventCopyPaste?: boolean;
    browserMode?: boolean;
    requireBatteryCharging?: boolean;
  } | null;
  proctorSettings?: { enabled?: boolean; streamCamera?: boolean } | null;
  instructions?: string | null;
  schedule?: {
    examDate?: string | null;
    examTime?: string | null;
    startWindow?: { start: string; end: string } | null;
  } | null;
  /** Only for those who may pass it on. */
  accessCode?: string | null;
  my: CbtMyStatus;
  /** When the app took this record from the server, in ms. */
  fetchedAt?: number;
}

export interface CbtSubjectChoice {
  questionCount?: number;
  shuffleQuestions?: boolean;
  shuffleOptions?: boolean;
}

export interface CbtSittingSetup {
  /** The subjects that the candidate picked, without the compulsory ones. */
  subjects?: string[];
  subjectChoices?: Record<string, CbtSubjectChoice>;
}

export interface CbtQuestion {
  id: string;
  index: number;
  /** "multiple_select", "short_answer" and "essay"; any other has one right option. */
  type: string;
  /** With formulas in TeX, as are the options' texts. */
  question: string;
  options: CbtOption[];
  points: number;
  subject?: string | null;
  tag?: string | null;
  mediaUrl?: string | null;
  /** Not served yet: only `id` and `index` hold. */
  pending: boolean;
}

export type CbtAnswerValue = null | string | string[];

interface AnswerCounters {
  flagged: boolean;
  /** On screen. */
  timeSpent: number;
  visits: number;
  /** How often a given answer was replaced. */
  changes: number;
  firstAnsweredAt: string | null;
  answeredAt: string | null;
}

export interface CbtAnswer extends AnswerCounters {
  questionId: string;
  answer: CbtAnswerValue;
}

/** The question moved to, from 0, and the second of the attempt. */
export type CbtMove = [index: number, second: number];

export interface CbtSitting {
  exam: Pick<CbtExam, 'securitySettings'> & Partial<CbtExam>;
  attempt: {
    id: string;
    examId: string;
    answers: (Pick<CbtAnswer, 'questionId'> & Partial<CbtAnswer>)[];
    timeRemaining: number;
    durationSeconds: number;
  };
  questions: CbtQuestion[];
}

export interface CbtSubjectScore {
  subjectId: string;
  subjectName: string;
  correctAnswers: number;
  totalQuestions: number;
  percentage: number;
  timeSpent: number;
  avgTimePerQuestion: number;
}

export interface CbtCorrection extends AnswerCounters {
  questionId: string;
  index: number;
  question: string;
  type: string;
  options?: CbtOption[] | null;
  mediaUrl?: string | null;
  subject?: string | null;
  tag?: string | null;
  points: number;
  earned?: number | null;
  /** "correct", "wrong", "skipped" or "needs_marking" */
  verdict?: string | null;
  yours: string[];
  yoursText: string[];
  correct?: string | string[] | null;
  correctText?: string[] | null;
  explanation?: string | null;
  /** Begins with "ai" when no person made the key. */
  answerSource?: string | null;
}

export interface CbtResult {
  id: string;
  examId: string;
  attemptId: string;
  examName?: string | null;
  percentage: number;
  score: number;
  totalScore: number;
  passed: boolean;
  passingScore: number;
  rank: number;
  attemptsInExam: number;
  attemptNumber: number;
  /** "submitted", or "auto_submitted" when the time ran out */
  status: string;
  timeTaken: number;
  timeAllowed: number;
  timeUnused: number;
  startTime: string;
  showAnswer: boolean;
  correctAnswers: number;
  wrongAnswers: number;
  unansweredQuestions: number;
  /** Written answers that somebody still has to mark. */
  needsMarking: number;
  subjectWiseScore?: CbtSubjectScore[] | null;
  corrections?: CbtCorrection[] | null;
  events?: CbtMove[] | null;
}

export interface TutorMessage {
  role: 'user' | 'assistant';
  content: string;
}

export type CbtPracticeFormat = 'mcq' | 'short_answer' | 'essay';

/** A practice question; the fields from `answer` on come with the marking. */
export interface CbtPracticeItem {
  id: string;
  format: CbtPracticeFormat;
  topic?: string | null;
  angle?: string | null;
  question: string;
  options?: CbtOption[] | null;
  answer?: string | null;
  correctId?: string | null;
  correct?: boolean | null;
  correctText?: string | null;
  score?: number | null;
  maxScore?: number | null;
  feedback?: string | null;
  modelAnswer?: string | null;
  explanation?: string | null;
}

/** Characters of a written answer. */
export const LONGEST_ANSWER = 20_000;

/** The record of a question that nobody has touched. */
export const NO_ANSWER: Omit<CbtAnswer, 'questionId'> = {
  answer: null,
  flagged: false,
  timeSpent: 0,
  visits: 0,
  changes: 0,
  firstAnsweredAt: null,
  answeredAt: null,
};
