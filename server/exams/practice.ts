/** Questions to practise with, and what an answer to them is worth, as students type it. */
import type { CbtPracticeFormat, CbtPracticeItem } from '#/lib/cbt/records';
import { sameForm } from '#/lib/text/sameForm';
import { TOPICS, topicsOf, withOptions } from './questions';
import type { StoredQuestion } from './records';
import { type Draft, type Topic, tex, withoutTex } from './topics/topic';

export interface PracticeQuestion {
  userId: string;
  item: CbtPracticeItem;
  topic: Topic;
  /** Which of the topic's forms it has. */
  form: number;
  draft: Draft;
  /** Of the right option. */
  correctId?: string;
}

/** Whether somebody can type the answer, and a program can tell what it is worth. */
const isMarkable = ({ forms, keywords }: Topic, form: number, format: CbtPracticeFormat) =>
  format === 'mcq' || (!forms[form]!.needsOptions && (format === 'short_answer' || keywords.length > 0));

/**
 * A question on the same matter, from the angle after that of the user's last one. Where a topic can't be marked in
 * writing, it has options.
 */
export function practiceQuestion(
  id: string,
  userId: string,
  { topic: topicId, subject }: Pick<StoredQuestion, 'topic' | 'subject'>,
  wanted: CbtPracticeFormat,
  earlier: readonly PracticeQuestion[],
): PracticeQuestion {
  const topic = TOPICS.find((each) => each.id === topicId) ?? topicsOf(subject)[0] ?? TOPICS[0]!;
  const last = earlier.findLast((each) => each.userId === userId && each.topic === topic)?.form ?? 0;
  const inTurn = topic.forms.map((_, at) => (last + 1 + at) % topic.forms.length);
  const markable = inTurn.find((form) => isMarkable(topic, form, wanted));
  const format = markable === undefined ? 'mcq' : wanted;
  const form = markable ?? inTurn[0]!;
  const { angle, make } = topic.forms[form]!;
  const draft = make(Math.random);
  const question =
    format === 'essay' ? `${draft.question}\n\nExplain each step of your way to the answer.` : draft.question;
  const { options, correctId } = format === 'mcq' ? withOptions(draft, Math.random) : {};
  const item = { id, format, topic: topic.name, angle, question, ...(options && { options }) };
  return { userId, item, topic, form, draft, correctId };
}

/** The same question with its answer and marks. */
export function markPractice({ item, topic, draft, correctId }: PracticeQuestion, answer: string): CbtPracticeItem {
  const { explanation } = draft;
  const marked = { ...item, answer };
  if (item.format === 'mcq') {
    return { ...marked, correctId, correct: answer === correctId, correctText: draft.answer, explanation };
  }
  if (item.format === 'short_answer') {
    const correct = isRight(answer, draft);
    const unit = draft.answer.includes(tex`\mathrm`) ? ', unit included' : '';
    const feedback = correct ? 'That is right.' : `Compare your answer with the model answer${unit}.`;
    return {
      ...marked,
      correct,
      score: correct ? 1 : 0,
      maxScore: 1,
      feedback,
      modelAnswer: draft.answer,
      explanation,
    };
  }
  const advice = adviceOn(answer, draft, topic.keywords);
  const score = ESSAY_MARKS - advice.length;
  const feedback = advice.join(' ') || 'Complete and to the point.';
  return { ...marked, correct: !advice.length, score, maxScore: ESSAY_MARKS, feedback, modelAnswer: explanation };
}

const read = (text: string) =>
  sameForm(withoutTex(text))
    .replace(/\s*\/\s*/g, '/')
    .replace(/\s+/g, ' ')
    .trim();

// ---------------------------------------------------------------- short answers

const UNIT_WORDS: readonly [RegExp, string][] = [
  [/per ?cent/g, '%'],
  [/\bper\b/g, '/'],
  [/\b(?:square|sq\.?) (\w+)/g, '$1^2'],
  [/ squared\b/g, '^2'],
  [/\bkilos\b/g, 'kg'],
  [/kilo(?=[mg])/g, 'k'],
  [/centi(?=m)/g, 'c'],
  [/milli(?=m)/g, 'm'],
  [/met(?:re|er)s?\b/g, 'm'],
  [/(?:seconds?|secs?)(?![a-z])/g, 's'],
  [/(?:gram(?:me)?s?|(?<!k)gms?|gs)\b/g, 'g'],
  [/newtons?\b/g, 'n'],
  [/joules?\b/g, 'j'],
  [/mol(?:e?s|e)\b/g, 'mol'],
  [/[\s.*·×]|-(?=[a-z])/g, ''],
  [/([a-z])(-?\d)/g, '$1^$2'],
  [/^(.*m)s\^-(\d)$/, '$1/s^$2'],
  [/\/s\/s$/, '/s^2'],
  [/s\^1$/, 's'],
  [/^(?:times|x)$/, ''],
];

const unitOf = (text: string) => UNIT_WORDS.reduce((unit, [word, sign]) => unit.replace(word, sign), text);

/** A number with what stands behind it, if that is what the text is. */
function readQuantity(text: string) {
  const [, whole = '', top, bottom, rest = ''] =
    /^[x×]?\s*(?:([-+]?[\d.]+)(?![\d.]*\s*\/)[\s+]*)?(?:(\d+)\s*\/\s*(\d+))?(.*)$/.exec(
      text.replace(/(\d)[, ](?=\d{3}(?!\d))/g, '$1'),
    ) ?? [];
  if (!whole && !top) return null;
  const number = top ? `${Number(whole) * Number(bottom) + Number(top)}/${Number(bottom)}` : String(Number(whole));
  return { number, rest: rest.trim() };
}

/** Without articles, brackets and the ending of plurals. */
const wordsOf = (text: string) =>
  text
    .replace(/\(.*?\)/g, '')
    .replace(/^\s*(?:the|an?|to)\s+/, '')
    .replace(/s\b/g, '')
    .replace(/[^\p{L}\d]/gu, '');

/** What any answer may say besides: "It is called the heart". */
const COMMON_WORDS = 'a an the it its is are has have do does this that called of in at for'.split(' ');
const wordsIn = (question: string) =>
  new Set([...COMMON_WORDS, ...question.split(/\W+/)].map(wordsOf).filter((word) => word !== ''));

/** Of "The kidneys filter waste" only the kidneys, when the question is what filters waste. */
const withoutWordsOf = (question: string, text: string) => {
  const asked = wordsIn(question);
  return text.replace(/[\p{L}\d]+/gu, (word) => (asked.has(wordsOf(word)) ? '' : word));
};

/** Of "The bus gets 60 m in 10 s" only the 60 m, when the question is how far it gets in 10 s. */
const withoutNumbersOf = (question: string, text: string) => {
  const told = new Set(question.match(/(?<!\S)\d[\d./]*/g));
  return text.replace(/(?<!\S)(\d[\d./]*)(?! or ) ?[^\s\d]*/g, (all, number) => (told.has(number) ? '' : all));
};

/** Behind a number and its unit the question's words may follow: "12 m wide", "2 moles of water", "14 neutrons". */
function unitsIn(rest: string, question: string): string[] {
  const asked = wordsIn(question);
  // "28 protons" is no answer where the question tells the protons and asks for the electrons.
  const counted = new Set(question.match(/(?<=\d )[^\s.,?]+/g));
  const words = rest.split(' ');
  const units = [unitOf(rest)];
  while (asked.has(wordsOf(words.at(-1) ?? '')) && !(words.length === 1 && counted.has(words[0]!))) {
    words.pop();
    units.push(unitOf(words.join(' ')));
  }
  return units;
}

/** "It moves at" before a number, but nothing that changes what it says: "It is less than". */
const WORDS_BEFORE = /^ *(?:(?!(?:not?|or|minus|negative|less|more|half)\b|\w+n't)[a-z']+ +)+(?=[-+]?\d)/;

function isRight(typed: string, { question, answer, accepted = [] }: Draft): boolean {
  const plain = (text: string) =>
    read(text)
      .toLowerCase()
      .replace(/[.!,;]$/, '');
  const asked = plain(question);
  const whole = plain(typed).replace(/\s*=\s*[a-z]$/, '');
  // "x = 12", "Answer: 12", "It is the heart"
  const end = whole.replace(/^.*(?:=|:|\b(?:is|are|it's|equals)\b)\s*(?=\S)/, '');
  const ways = [end, whole, withoutNumbersOf(asked, whole)];
  return [answer, ...accepted].some((each) => ways.some((given) => isSame(given, plain(each), asked)));
}

function isSame(given: string, answer: string, question: string): boolean {
  const right = readQuantity(answer);
  if (!right) {
    const [one, other] = [given, answer].map((text) => wordsOf(withoutWordsOf(question, text)));
    return wordsOf(given) === wordsOf(answer) || (one !== '' && one === other);
  }
  const quantity = readQuantity(given.replace(WORDS_BEFORE, ''));
  if (quantity?.number !== right.number) return false;
  return !unitOf(quantity.rest) || unitsIn(quantity.rest, question).includes(unitOf(right.rest));
}

// ---------------------------------------------------------------- answers in sentences

const ESSAY_MARKS = 3;

const CALCULATIONS = ['divid', 'multipl', 'times', 'add', 'subtract', 'minus', 'plus'];

const numbersIn = (text: string) => new Set(read(text).match(/(?<![\p{L}^\d.])\d+(?:\.\d+)?/gu));

/** What is missing of the three things that earn a mark each: the result, the numbers on the way to it, and the reason. */
function adviceOn(typed: string, { question, answer, explanation }: Draft, keywords: readonly string[][]): string[] {
  const text = read(typed).replace(read(question), '');
  const given = numbersIn(question);
  const result = readQuantity(read(answer))!.number;
  const number = `(?<![\\p{L}^\\d./])${result}(?![./]?\\d)`;
  // A number of the question is the result only where it is said to be, or comes last.
  const place = given.has(result) ? `(?:^|=|\\b(?:is|are|gives?|get))\\s*${number}|${number}\\D*$` : number;
  const hasResult = new RegExp(place, 'iu').test(text);

  const way = numbersIn(explanation);
  const used = [...numbersIn(text)].filter((number) => !result.split('/').includes(number));
  const hasNumbers = used.some((number) => given.has(number) || way.has(number));

  const isNamed = [...keywords.flat(), ...CALCULATIONS].some((word) => new RegExp(`\\b${word}`, 'i').test(text));
  // "F = ma", "speed = distance/time"
  const hasFormula = /=[\s(]*(?:1\/2|0\.5)?\s*[a-z]+[^=\d]*(?:\^2)?\s*=/i.test(text);
  const hasStep = used.some((number) => way.has(number) && !given.has(number));
  const hasReason = isNamed || hasFormula || hasStep;

  return [
    hasResult ? '' : 'Check the result.',
    hasNumbers ? '' : 'Show the numbers that you work with.',
    hasReason ? '' : 'Say which rule you use, in words or in letters.',
  ].filter(Boolean);
}
