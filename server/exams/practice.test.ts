/*
 * Checks how practice answers are marked when typed freely, and how practice questions are made
 * and varied. Drafts are either written by hand with `word` and `quantity` or made by the forms of
 * the topics from a seeded random source, so that runs repeat. `ask` wraps a draft as a question
 * for `markPractice`, which gives both the verdict and the score. The tables list answers to
 * accept beside near misses to refuse, so loosening a rule for one side shows up on the other.
 */
import { expect, test } from 'vitest';
import type { CbtPracticeFormat } from '#/lib/cbt/records';
import { markPractice, type PracticeQuestion, practiceQuestion } from './practice';
import { drawQuestions, TOPICS } from './questions';
import { seededRandom } from './random';
import { type Draft, numeric, tex, withoutTex } from './topics/topic';

/**
 * Fills in only the parts that these tests need, hence the cast. Without `keywords` the topic has
 * none, and a test that needs a real topic puts it over this one.
 */
const ask = (draft: Draft, format: 'short_answer' | 'essay', keywords: string[][] = []) =>
  ({ item: { id: 'p', format, question: draft.question }, draft, topic: { keywords } }) as unknown as PracticeQuestion;

/** A question with a number and its unit for an answer. */
const quantity = (answer: number, unit = '', question = '') => numeric(seededRandom(1), question, answer, unit, '');
/**
 * An answer in words, with no wrong options because it is typed and not chosen. `accepted` adds
 * other spellings.
 */
const word = (answer: string, accepted?: string[]): Draft => ({
  question: '',
  answer,
  wrong: [],
  explanation: '',
  accepted,
});

// Each row has a draft, the answers that must count as right and those that must not. The refused
// ones differ in one respect, such as the sign ('negative 14'), the unit ('1200 kg' for 1200 g), a
// denial ("It isn't 14") or a fraction not reduced (22/30 for 11/15).
test.each([
  [word(tex`$\ce{HCl}$`), ['HCl', 'hcl', 'It is HCl.'], ['HF', 'H']],
  [word(tex`$\ce{H2SO4}$`), ['H2SO4', 'H₂SO₄', '$H_2SO_4$'], ['H2SO3']],
  [word('Heart'), ['the heart', 'Heart.', "it's the heart"], ['the lungs', 'art']],
  [word('Lungs'), ['the lungs', 'lung'], ['long']],
  [word('to lie (in bed)'), ['lie', 'to lie'], ['lay']],
  [word('Mitochondrion', ['mitochondria']), ['Mitochondria', 'the mitochondrion'], ['nucleus']],
  [
    { ...word('Kidneys'), question: 'Which organ filters waste out of the blood?' },
    ['The kidneys filter waste out of the blood.', 'kidneys'],
    ['The heart filters waste', 'waste'],
  ],
  [
    { ...word('calcium carbonate'), question: 'What is CaCO3 called?' },
    ['It is called calcium carbonate'],
    ['calcium'],
  ],
  [
    quantity(12),
    ['12', 'x = 12', '12 = x', 'x equals 12', '１２', '12.0', 'Answer: 12'],
    ['x = -12', '121', '12 m', 'twelve-ish', '12%'],
  ],
  [
    { ...word('Cell wall'), question: 'Which part of a cell gives a plant cell its firm shape?' },
    ['The cell wall gives it its shape', 'It has a cell wall for that'],
    ['The cell membrane does', 'It is not the cell wall', 'a cell'],
  ],
  [
    quantity(14, '', 'An atom has 13 protons and the mass number 27. How many neutrons are left in its nucleus?'),
    ['14', '14 neutrons are left', 'Its nucleus has 14 neutrons.', 'The mass number is 27, so there are 14 neutrons'],
    ['14 protons', '14 electrons are left', '- 14', 'negative 14', "It isn't 14", 'It has no 14 neutrons', '13 or 14'],
  ],
  [
    quantity(60, 'm', 'How far does a bus get in 10 s at 6 m/s?'),
    ['The bus gets 60 m in 10 s', 'In 10 s it gets 60 m', 'It travels 60 metres.'],
    ['The bus gets 60 s far', 'It gets 10 m in 60 s', 'It gets less than 60 m'],
  ],
  [quantity(12, 'm', 'How wide is it?'), ['12 m wide', '12 metres wide.'], ['12 cm wide', '12 m deep']],
  [quantity(2, 'mol', 'How many moles are 36 g of water?'), ['2 moles of water'], ['2 g of water']],
  [quantity(220, 'g', 'What is the mass of 5 mol of CO2?'), ['220 g of CO2', '220 grammes'], ['220 mol']],
  [quantity(1200, 'g'), ['1,200 g', '1,200g', '1 200 grams', '1200 gm', '1200'], ['1200 kg', '1.2 g']],
  [quantity(150), ['×150', '150 times', '150x'], ['15 times']],
  [quantity(65, tex`\%`), ['65 %', '65%', '65 per cent', '65 percent'], ['65 m']],
  [quantity(4, 'mol'), ['4 moles', '4 mol', '4 mole', 'n = 4 mol'], ['4 g']],
  [
    quantity(3, 'm/s^2'),
    ['3 m/s^2', '3m/s2', '3 m/s²', '3 metres per second squared', '3 ms-2', '3 m s^-2', '3 m/sec2', 'a = 3 m/s/s'],
    ['3 m/s', '3 m', '32'],
  ],
  [quantity(15, 'm/s'), ['15 m/s', '15 ms^-1', '15 meters per second', 'The speed is 15 m/s.'], ['15 km/s', '15 s']],
  [quantity(30, 'cm^2'), ['30 cm2', '30 square centimetres', '30 sq cm'], ['30 cm']],
  [quantity(119, tex`kg\,m/s`), ['119 kgm/s', '119 kg m/s', '119 kg-m/s', '119 kg ms-1'], ['119 kg']],
  [word(tex`$\dfrac{11}{15}$`), ['11/15', '11 / 15'], ['22/30', '11', '1/15']],
  [word(tex`$\dfrac{3}{2}$`), ['3/2', '1 1/2', '1½'], ['11/2']],
])('%#: as typed by students', (draft, right, wrong) => {
  const isRight = (answer: string) => markPractice(ask(draft, 'short_answer'), answer).correct;
  // Collects the answers that were marked wrongly on either side, so a failing row names all of
  // them at once and not just the first.
  expect([right.filter((answer) => !isRight(answer)), wrong.filter(isRight)]).toEqual([[], []]);
});

test('the key of a question is the option that its explanation gives', () => {
  // Drops everything but letters, digits and underscores, so spaces, signs and punctuation can't
  // keep an option from being found in its explanation.
  const plain = (text: string) => withoutTex(text).toLowerCase().replace(/\W+/g, '');
  // Draws many questions from all topics, as the values change from one to the next.
  for (const { question, options, key, explanation } of drawQuestions('every topic', TOPICS, 200)) {
    const right = options.find(({ id }) => id === key[0])!.text;
    expect(plain(explanation!), question).toContain(plain(right));
  }
});

test('every model answer earns all marks, and what says nothing earns none', () => {
  const random = seededRandom(3);
  for (const topic of TOPICS) {
    for (const [form, { make, needsOptions, angle }] of topic.forms.entries()) {
      // Twenty drafts for each form of each topic, from one random source that goes on through all
      // of them.
      for (let turn = 0; turn < 20; turn++) {
        const draft = make(random);
        // The real topic and form replace the stub from `ask`, so that the topic's own keywords
        // are used.
        const marks = (format: 'short_answer' | 'essay', answer: string) =>
          markPractice({ ...ask(draft, format), topic, form }, answer).score;
        const about = `${topic.name}, ${angle}: ${draft.explanation}`;
        // A form that needs its options can't be answered in writing, so it is left out here.
        if (!needsOptions) expect(marks('short_answer', draft.answer), about).toBe(1);
        // Without keywords there is nothing to mark an essay by.
        if (topic.keywords.length === 0) continue;
        // Three marks are the full score. The explanation must reach it, while long filler and a
        // copy of the question must get nothing.
        expect(marks('essay', draft.explanation), about).toBe(3);
        expect(marks('essay', 'blah blah blah blah blah blah'), about).toBe(0);
        expect(marks('essay', draft.question), about).toBe(0);
        // Naming all the keywords beside a wrong number earns one mark, so a list of words can't
        // pass for a solution.
        expect(marks('essay', `${topic.keywords.flat().join(' ')} 987654`), about).toBe(1);
      }
    }
  }
});

// Third row: (29 − 5) / 8 = 3, so method and result are right and all 3 marks are given. In the
// fourth the working is right but (21 − 5) / 8 is 2 and not 7, which costs one mark. The second
// has a wrong result and a wrong reason and keeps 1.
test.each([
  [quantity(3, '', 'Solve 8x + 3 = 27.'), 'Take 3 from both sides and divide by 8: x = 3', 3],
  [quantity(3, '', 'Solve 8x + 3 = 27.'), 'x = 4 because 27 + 3 = 30', 1],
  [quantity(3, 'm/s^2', 'From 5 m/s to 29 m/s in 8 s?'), 'a = (v-u)/t = (29-5)/8 = 3 m/s^2', 3],
  [quantity(2, 'm/s^2', 'From 5 m/s to 21 m/s in 8 s?'), 'a = (v-u)/t = (21-5)/8 = 7 m/s^2', 2],
])('%#: a way to the answer earns its marks, a wrong result none', (draft, answer, score) => {
  expect(markPractice(ask(draft, 'essay', [['both sides']]), answer).score).toBe(score);
});

test('the angle changes from question to question, and what can’t be marked in writing comes with options', () => {
  // The questions asked so far, shared by the calls below. Each call reads the list before its own
  // question is added, which is how the angle can change.
  const earlier: PracticeQuestion[] = [];
  const practise = (topic: string, format: CbtPracticeFormat) => {
    earlier.push(practiceQuestion('p', 'ada', { topic, subject: '' }, format, earlier));
    return earlier.at(-1)!.item;
  };
  // Two matters in turn.
  const angles = [1, 2, 3].flatMap(() => [practise('areas', 'mcq').angle, practise('percent', 'essay').angle]);
  // The two topics take turns, so the previous question on the same topic is two places away. The
  // last two have no successor and are compared with `undefined`.
  for (const [at, angle] of angles.entries()) expect(angle).not.toBe(angles[at + 2]);
  // Asked for in writing, but given as a choice of four.
  expect(practise('synonyms', 'short_answer')).toMatchObject({ format: 'mcq', options: { length: 4 } });
  // One topic can differ by format: as an essay it falls back to options, while a short answer is
  // kept as asked.
  expect(practise('organs', 'essay').format).toBe('mcq');
  expect(practise('organs', 'short_answer')).toMatchObject({ format: 'short_answer', angle: 'From task to organ' });
});
