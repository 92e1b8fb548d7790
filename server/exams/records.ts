/** Exams and attempts as the server keeps them. */
import type { CbtAnswer, CbtExam, CbtMove, CbtOption } from '#/lib/cbt/records';

export interface StoredQuestion {
  id: string;
  type: 'multiple_choice' | 'multiple_select' | 'short_answer' | 'essay';
  question: string;
  options: CbtOption[];
  points: number;
  subject: string;
  /** Where practice questions on the same matter come from. */
  topic: string;
  tag?: string;
  /** Address on this server. */
  media?: string;
  /** Ids of the right options, or the accepted short answers; an essay's model answer. */
  key: string[];
  /** Of an essay: each group that one of its words stands for earns a share of the points. */
  keywords?: string[][];
  explanation: string;
  answerSource?: string;
}

export interface StoredExam extends Omit<CbtExam, 'my' | 'mySubjects' | 'accessCode'> {
  ownerId: string;
  code: string;
  questions: StoredQuestion[];
  /** What others reached, in percent: an own result needs company to have a rank. */
  otherResults: number[];
  /** Its date moves on with each start of the server, until somebody has sat it. */
  opensNextMorning?: boolean;
}

export interface StoredAttempt {
  readonly id: string;
  readonly examId: string;
  readonly userId: string;
  /** Names of the sitting's subjects. */
  readonly subjects: string[];
  /** The questions in this candidate's order, each with its options'. */
  readonly paper: { id: string; options: string[] }[];
  readonly durationSeconds: number;
  /** In ms. */
  readonly endsAt: number;
  readonly answers: Record<string, CbtAnswer>;
  /** By question, the times of answers that others took the place of. */
  readonly replaced?: Record<string, string[]>;
  /** Of the sitting under way, and of those before it. */
  readonly events: readonly CbtMove[];
  readonly earlierEvents: readonly CbtMove[];
  readonly closed: null | { at: number; status: 'submitted' | 'auto_submitted' };
  /** The app may still offer to resume it. */
  readonly isOffered: boolean;
  /** An invented attempt, whose time begins to run when its candidate first looks after a start of the server. */
  readonly isWaiting?: boolean;
}
