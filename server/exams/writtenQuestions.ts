/** Questions of the seed exams that no template makes: one of each kind, and what is marked by reading. */
import type { StoredQuestion } from './records';
import { tex } from './topics/topic';

/**
 * Only the question, its key and its explanation must be given. Whatever else a question leaves
 * out is either filled in by write or stays unset.
 */
type Written = Partial<StoredQuestion> & Pick<StoredQuestion, 'question' | 'key' | 'explanation'>;

/** Options are named a, b, c … in the order given. */
function write(
  id: string,
  subject: string,
  topic: string,
  questions: (Omit<Written, 'options'> & { choices?: string[] })[],
): StoredQuestion[] {
  // The question's own fields are spread last and so win over the defaults: a topic or points
  // given there replace the shared ones. Even a field set to undefined would replace its default.
  // Choices are taken out first, so they end up only as options; without them the options are an
  // empty list. Ids count from 1 in list order, so a question put in the middle renumbers those
  // after it. The letters reach to n, which allows at most fourteen choices.
  return questions.map(({ choices = [], ...question }, at) => ({
    id: `${id}-${at + 1}`,
    type: 'multiple_choice',
    points: 1,
    subject,
    topic,
    options: choices.map((text, place) => ({ id: 'abcdefghijklmn'[place]!, text })),
    ...question,
  }));
}

/**
 * Keys of choice questions are letters by position, so reordering the choices means changing the
 * key: "20 m" stands second and is b, and "Newton" stands eleventh and is k. The short answer
 * lists accepted wordings instead, with and without the unit. Questions about forces set their own
 * topic, while the others keep acceleration.
 */
export const motionQuestions = write('motion', 'Physics', 'acceleration', [
  {
    question: tex`A ball is thrown straight up at $u = 20\ \mathrm{m/s}$. How high does it rise? Take $g = 10\ \mathrm{m/s^2}$ and use $$v^2 = u^2 - 2\,g\,h$$`,
    choices: [tex`$10\ \mathrm{m}$`, tex`$20\ \mathrm{m}$`, tex`$40\ \mathrm{m}$`, tex`$200\ \mathrm{m}$`],
    key: ['b'],
    tag: 'Mock 2026',
    explanation: tex`At the top $v = 0$, so $$h = \frac{u^2}{2g} = \frac{400}{20} = 20\ \mathrm{m}$$`,
  },
  {
    question: tex`A block slides down the smooth ramp in the picture. Which force component pulls it along the ramp?`,
    choices: [tex`$mg\sin\theta$`, tex`$mg\cos\theta$`, tex`$mg\tan\theta$`, tex`$mg$`],
    key: ['a'],
    topic: 'force',
    media: '/static/questions/ramp.png',
    explanation: tex`The weight $mg$ points straight down. Its part along a ramp of angle $\theta$ is $mg\sin\theta$, its part into the ramp $mg\cos\theta$.`,
  },
  {
    type: 'multiple_select',
    question: 'Which of these are vectors?',
    choices: ['Velocity', 'Mass', 'Force', 'Temperature', 'Displacement'],
    key: ['a', 'c', 'e'],
    topic: 'force',
    explanation: 'Velocity, force and displacement have a direction. Mass and temperature are only large or small.',
  },
  {
    type: 'short_answer',
    question: tex`A stone falls freely for $3\ \mathrm{s}$ from rest. How fast is it then, in $\mathrm{m/s}$? Take $g = 10\ \mathrm{m/s^2}$.`,
    key: ['30', '30 m/s'],
    explanation: tex`$v = g\,t = 10 \times 3 = 30\ \mathrm{m/s}$.`,
  },
  {
    question: 'Which unit does force have?',
    choices: ['Joule', 'Watt', 'Pascal', 'Volt', 'Ampere', 'Kelvin', 'Hertz', 'Ohm', 'Coulomb', 'Metre', 'Newton'],
    key: ['k'],
    topic: 'force',
    answerSource: 'ai',
    explanation: tex`Force is measured in newtons: $1\ \mathrm{N} = 1\ \mathrm{kg\,m/s^2}$.`,
  },
]);

/**
 * For an essay the key is a model answer in sentences, and the keywords list the ideas to be
 * mentioned, each with its alternatives. Some are only the beginning of a word, such as "carr" for
 * carry and carries, or "insulat" for insulate and insulation. Every question sets its own points
 * in place of the default 1, which makes 24 in all: 8 + 6 + 2 + 6 + 2. None has choices, so their
 * options stay empty.
 */
export const essayQuestions = write('essay', 'Physics', 'energy', [
  {
    type: 'essay',
    question: 'Describe how the energy in cooking gas becomes warm soup. Name every form of energy on the way.',
    key: ['Chemical energy of the gas becomes heat when it burns; the heat passes through the pot into the soup.'],
    keywords: [['chemical'], ['heat', 'thermal'], ['burn', 'combust'], ['pot', 'conduct']],
    points: 8,
    explanation:
      'Chemical energy is set free as heat when the gas burns. The heat is conducted through the pot into the soup.',
  },
  {
    type: 'essay',
    question: 'Why does a refrigerator make the kitchen warmer, although it is cold inside?',
    key: ['It pumps heat from its inside out into the room, and its motor adds more heat.'],
    keywords: [['pump', 'move', 'carr'], ['heat'], ['motor', 'compressor', 'electric', 'work']],
    points: 6,
    explanation:
      'It moves heat from inside to the grid at its back. The work of its compressor turns into heat as well.',
  },
  {
    type: 'short_answer',
    question: tex`A $60\ \mathrm{W}$ lamp burns for $2$ hours. How much energy does it use, in $\mathrm{Wh}$?`,
    key: ['120', '120 Wh', '120 watt hours', '120 watt-hours'],
    points: 2,
    explanation: tex`$E = P\,t = 60 \times 2 = 120\ \mathrm{Wh}$.`,
  },
  {
    type: 'essay',
    question: 'Suggest two ways to save energy at home, and say for each where the energy went before.',
    key: ['Insulate the roof: heat escaped through it. Use LED lamps: old lamps turned most energy into heat.'],
    keywords: [
      ['insulat', 'window', 'door', 'roof'],
      ['lamp', 'led', 'bulb', 'light'],
      ['heat', 'lost', 'waste', 'escape'],
    ],
    points: 6,
    explanation:
      'Good answers name the loss that they avoid: heat through roof and windows, heat of old lamps, standby power.',
  },
  {
    type: 'short_answer',
    question: 'What is the unit of power?',
    key: ['watt', 'W', 'watts'],
    points: 2,
    explanation: tex`Power is energy per time: $1\ \mathrm{W} = 1\ \mathrm{J/s}$.`,
  },
]);

/**
 * Shared by the two questions on syllables, which add a blank line and the divided word.
 */
const stress = 'Say the word aloud. Which syllable is spoken with the most weight?';

/**
 * A stressed syllable may be given as its letters, its number or its ordinal. In pho-tog-ra-phy
 * that is "tog", "2" or "second", so all three must change together if the word does. The other
 * two questions ask for a word from the text or its word class. No points are given, so each
 * counts 1.
 */
export const oralQuestions = write('oral', 'English Language', 'synonyms', [
  {
    type: 'short_answer',
    question: `${stress}\n\npho-to-graph`,
    key: ['pho', '1', 'first'],
    explanation: 'PHO-to-graph.',
  },
  {
    type: 'short_answer',
    question: `${stress}\n\npho-tog-ra-phy`,
    key: ['tog', '2', 'second'],
    explanation: 'pho-TOG-ra-phy: the longer word moves its weight.',
  },
  {
    type: 'short_answer',
    question: 'Read aloud: “though”, “tough”, “through”. Which one rhymes with “stuff”?',
    key: ['tough'],
    explanation: '“Tough” rhymes with “stuff”, “though” with “go” and “through” with “too”.',
  },
  {
    type: 'short_answer',
    question: 'Read aloud: “The farm was used to produce produce.” Is the second “produce” a noun or a verb?',
    key: ['noun', 'a noun'],
    explanation: 'The noun has its weight on the first syllable: PRO-duce.',
  },
]);
