/** What the test panel shows of an attempt that is being sat, or of a result. */
import type { CbtResult } from '#/lib/cbt/records';
import { create } from '#/native-package';
import { rememberOwner } from '#/state/session/ownedStore';
import type { AnswerSheet } from './answerSheet';

export interface SittingState extends AnswerSheet {
  phase: 'idle' | 'loading' | 'running' | 'submitting' | 'submitted' | 'error';
  examId: string;
  result: CbtResult | null;
  /** The last failure, in words for the user. */
  error: string;
  /** There is something that the server doesn't have yet. */
  dirty: boolean;
  saving: boolean;
  lastSavedAt: number;
  paletteOpen: boolean;
  confirmSubmit: boolean;
}

export const IDLE: SittingState = {
  phase: 'idle',
  examId: '',
  sitting: null,
  index: 0,
  answers: {},
  timeLeft: 0,
  result: null,
  error: '',
  dirty: false,
  saving: false,
  lastSavedAt: 0,
  paletteOpen: false,
  confirmSubmit: false,
  shownAt: 0,
  events: [],
};

export const useSitting = create<SittingState>(() => IDLE);

/** Grows with each new beginning: what was asked for before is no longer wanted. */
let beginnings = 0;
let isOwner = rememberOwner();

/** Whether whoever began this is still signed in. */
export const isForOwner = () => isOwner();

/** To be called before a request: whether its reply still concerns what is on the screen. */
export function stillWanted() {
  const own = beginnings;
  return () => own === beginnings && isForOwner();
}

export function beginAnew(next: Partial<SittingState>) {
  beginnings += 1;
  isOwner = rememberOwner();
  useSitting.setState({ ...IDLE, ...next });
}
