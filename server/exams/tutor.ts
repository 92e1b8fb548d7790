import type { TutorMessage } from '#/lib/cbt/records';
import type { StoredQuestion } from './records';

export const readMessages = (given: unknown): TutorMessage[] =>
  (Array.isArray(given) ? given : []).filter((message) => typeof message?.content === 'string');

/** This tutor knows the stored solution, and says so when asked for more. */
export const tutorAnswer = ({ explanation }: StoredQuestion, messages: readonly TutorMessage[]): string =>
  messages.some(({ role }) => role === 'assistant')
    ? 'I know only the solution above, and can’t say more about it. Your teacher can. Or try another question on the same matter, under “Practise this concept”.'
    : `Let's solve it together.\n\n${explanation}`;
