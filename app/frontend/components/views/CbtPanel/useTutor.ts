import { useLayoutEffect, useRef } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView } from 'react-native';
import { toast } from '#/components/ui/toast/toast';
import { useVynStringState } from '#/native-package';
import { askTutor, clearTutorChat, useTutorChat } from '#/state/cbtStore';
import { describeApiError } from './cbtTexts';

/** This near to its end, a page follows the answer that grows there. */
const FOLLOW_DISTANCE = 48;

export type Tutor = ReturnType<typeof useTutor>;

/** The talk about one question, and the page that follows it. */
export function useTutor(examId: string, attemptId: string, questionId: string) {
  const { messages, isAnswering, isBusy } = useTutorChat(attemptId, questionId);
  const [draft, setDraft] = useVynStringState('views:CbtPanel:tutorDraft', '');
  const scroll = useRef<ScrollView>(null);
  const place = useRef({
    y: 0,
    isAtEnd: true,
    isNewMessage: false,
    wasAnswering: false,
    questionId,
    count: messages.length,
  });

  const ask = async (text?: string) => {
    try {
      await askTutor(examId, attemptId, questionId, text);
    } catch (error) {
      if ((error as { aborted?: boolean }).aborted) return;
      if (text) setDraft(text);
      toast(`The tutor couldn't answer: ${describeApiError(error)}`);
    }
  };

  const count = messages.length;
  // Before the page tells its new size.
  useLayoutEffect(() => {
    const { current } = place;
    // Another question's page begins at its top.
    const isSameQuestion = current.questionId === questionId;
    if (!isSameQuestion) scroll.current?.scrollTo({ y: 0, animated: false });
    else if (count > current.count) current.isNewMessage = current.isAtEnd = true;
    Object.assign(current, { questionId, count });
  }, [count, questionId]);

  return {
    messages,
    isAnswering,
    isBusy,
    draft,
    setDraft,
    explain: () => ask(),
    send() {
      const text = draft.trim();
      if (!text || isBusy) return;
      setDraft('');
      void ask(text);
    },
    startOver: () => clearTutorChat(attemptId, questionId),
    scrollProps: {
      ref: scroll,
      scrollEventThrottle: 16,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
        const { current } = place;
        const isNear = contentSize.height - contentOffset.y - layoutMeasurement.height <= FOLLOW_DISTANCE;
        // The end may run ahead of the page; only who scrolls up wants to stay.
        if (isNear || contentOffset.y < current.y) current.isAtEnd = isNear;
        current.y = contentOffset.y;
      },
      onContentSizeChange() {
        const { current } = place;
        // The finished answer is laid out once more, with its formulas.
        const isGrowing = isAnswering || current.wasAnswering;
        current.wasAnswering = isAnswering;
        if (!current.isNewMessage && !(isGrowing && current.isAtEnd)) return;
        current.isNewMessage = false;
        scroll.current?.scrollToEnd({ animated: false });
      },
    },
  };
}
