/*
 * Keeps one practice state per question id and takes it from idle through loading and ready to
 * grading and done. A failed start falls back to idle and a failed marking to ready, so that the
 * item stays and can be answered again. The writes share one merge function, bound to the question
 * id of the render that made it, and the returned object is the state of the question shown now.
 */
import { useRef, useState } from 'react';
import { toast } from '#/components/ui/toast/toast';
import { cbtPracticeAnswer, cbtPracticeStart } from '#/lib/cbt/examinations';
import type { CbtPracticeFormat, CbtPracticeItem } from '#/lib/cbt/records';
import { describeApiError } from './cbtTexts';

interface PracticeState {
  status: 'idle' | 'loading' | 'ready' | 'grading' | 'done';
  format: CbtPracticeFormat;
  item: CbtPracticeItem | null;
  error: string;
  /** The written answer. */
  draft: string;
}

const FRESH: PracticeState = { status: 'idle', format: 'mcq', item: null, error: '', draft: '' };

/** Practice on the matter of a reviewed question. Each question keeps its own for as long as the page is open. */
export function usePractice(examId: string, attemptId: string, questionId: string) {
  const [all, setAll] = useState<Readonly<Record<string, PracticeState>>>({});
  const state = all[questionId] ?? FRESH;
  // Lets `answer` read the state of the last render, even when it is called through an older
  // closure.
  const newest = useRef(state);
  newest.current = state;
  // Replies land where they were asked for, also when another question is on the page by now.
  const set = (change: Partial<PracticeState>) =>
    setAll((states) => ({ ...states, [questionId]: { ...(states[questionId] ?? FRESH), ...change } }));

  return {
    ...state,
    isBusy: state.status === 'loading' || state.status === 'grading',
    setFormat: (format: CbtPracticeFormat) => set({ format }),
    setDraft: (draft: string) => set({ draft }),

    async generate() {
      set({ status: 'loading', item: null, error: '', draft: '' });
      try {
        set({ status: 'ready', item: await cbtPracticeStart(examId, attemptId, questionId, state.format) });
      } catch (error) {
        set({ status: 'idle', error: describeApiError(error) });
      }
    },

    async answer(value: string) {
      const { item, status } = newest.current;
      if (!item || status !== 'ready') return;
      // Takes effect at once, before React renders again. A second tap in the same moment then
      // finds "grading" and sends nothing.
      newest.current = { ...newest.current, status: 'grading' };
      set({ status: 'grading', error: '' });
      try {
        set({ status: 'done', item: await cbtPracticeAnswer(item.id, value) });
      } catch (error) {
        const reason = describeApiError(error);
        set({ status: 'ready', error: reason });
        toast(`Marking failed: ${reason}`);
      }
    },
  };
}
