/** Makes questions out of the topics: for the seed exams, and new ones to practise with. */
import { type Random, seededRandom, shuffled } from './random';
import type { StoredQuestion } from './records';
import { english } from './topics/english';
import { mathematics } from './topics/mathematics';
import { physics } from './topics/physics';
import { biology, chemistry } from './topics/sciences';
import type { Draft, Topic } from './topics/topic';

export const TOPICS: readonly Topic[] = [...english, ...mathematics, ...physics, ...chemistry, ...biology];

export const topicsOf = (subject: string) => TOPICS.filter((topic) => topic.subject === subject);

/** Its options in a new order, under ids that don't tell the right one. */
export function withOptions(draft: Draft, random: Random) {
  const texts = shuffled([draft.answer, ...draft.wrong], random);
  const options = texts.map((text, at) => ({ id: 'abcdefgh'[at]!, text }));
  return { options, correctId: options[texts.indexOf(draft.answer)]!.id };
}

/** Different multiple-choice questions, the topics and their forms taking turns; the same ones for the same seed. */
export function drawQuestions(id: string, topics: readonly Topic[], count: number): StoredQuestion[] {
  const random = seededRandom([...id].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7));
  const questions = new Map<string, StoredQuestion>();
  for (let turn = 0; questions.size < count; turn++) {
    const topic = topics[turn % topics.length]!;
    const form = topic.forms[Math.floor(turn / topics.length) % topic.forms.length]!;
    const draft = form.make(random);
    if (questions.has(draft.question)) continue;
    const { options, correctId } = withOptions(draft, random);
    questions.set(draft.question, {
      id: `${id}-${questions.size + 1}`,
      type: 'multiple_choice',
      question: draft.question,
      options,
      points: 1,
      subject: topic.subject,
      topic: topic.id,
      key: [correctId],
      explanation: draft.explanation,
    });
  }
  return [...questions.values()];
}
