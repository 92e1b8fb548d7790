import type { TutorMessage } from '#/lib/cbt/records';
import type { StoredQuestion } from './records';

export const readMessages = (given: unknown): TutorMessage[] =>
  (Array.isArray(given) ? given : []).filter((message) => typeof message?.content === 'string');

/** This tutor knows the stored explanation, and how to lead up to it. */
export function tutorAnswer({ question, explanation }: StoredQuestion, messages: readonly TutorMessage[]): string {
  const asked = messages.findLast(({ role }) => role === 'user')?.content.trim();
  if (!asked) return `Let's solve it together.\n\n${explanation}\n\nDoes each step make sense to you?`;
  return `Good that you ask. Look at the question once more:\n\n${question}\n\nThis is the way through it: ${explanation}\n\nTry it now with other numbers, and tell me where it gets stuck.`;
}
