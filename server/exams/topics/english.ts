/*
 * Holds the English topics as pairs of words, which `pairs` turns into topics together with a
 * sentence for the explanation and the ways to ask. A form asks from the first word of a pair, or
 * from the second where isBackward is set. Forms with needsOptions are offered as multiple choice
 * only, whatever format a student wants to practise in.
 */
import { pairs, type Topic } from './topic';

/**
 * topicsOf compares this exactly, and the seed exams ask for it by the same text.
 */
const subject = 'English Language';

/**
 * The first topic also serves practice questions whose own topic and subject are both unknown.
 */
export const english: Topic[] = [
  pairs(
    { id: 'synonyms', name: 'Words of like meaning', subject },
    [
      ['rapid', 'quick'],
      ['ancient', 'very old'],
      ['brave', 'courageous'],
      ['reluctant', 'unwilling'],
      ['vacant', 'empty'],
      ['abundant', 'plentiful'],
      ['fragile', 'easily broken'],
      ['candid', 'frank'],
      ['scarce', 'rare'],
      ['weary', 'tired'],
    ],
    (word, other) => `“${word}” means ${other}.`,
    [
      {
        angle: 'Nearest in meaning',
        needsOptions: true,
        // Needs options because other words would fit as well: “fast” for “rapid” is not the
        // stored “quick”.
        ask: (word) => `Choose the option nearest in meaning to “${word}”.`,
      },
      {
        angle: 'The word for it',
        needsOptions: true,
        isBackward: true,
        ask: (other) => `Which word means “${other}”?`,
      },
    ],
  ),
  pairs(
    { id: 'opposites', name: 'Opposites', subject },
    [
      ['generous', 'mean'],
      ['expand', 'shrink'],
      ['shallow', 'deep'],
      ['arrival', 'departure'],
      ['permit', 'forbid'],
      ['temporary', 'lasting'],
      ['victory', 'defeat'],
      ['humble', 'proud'],
      ['transparent', 'opaque'],
      ['cheerful', 'gloomy'],
    ],
    (word, other) => `The opposite of “${word}” is “${other}”.`,
    [
      {
        angle: 'Opposite in meaning',
        needsOptions: true,
        ask: (word) => `Choose the option opposite in meaning to “${word}”.`,
      },
      {
        angle: 'The other way round',
        needsOptions: true,
        isBackward: true,
        ask: (other) => `“${other}” is the opposite of which word?`,
      },
    ],
  ),
  pairs(
    { id: 'past', name: 'Past forms', subject },
    [
      ['to bring', 'brought'],
      ['to choose', 'chose'],
      ['to swim', 'swam'],
      ['to teach', 'taught'],
      ['to fly', 'flew'],
      ['to lie (in bed)', 'lay'],
      ['to seek', 'sought'],
      ['to freeze', 'froze'],
    ],
    (verb, past) => `“${verb}” is irregular: its simple past is “${past}”.`,
    [
      { angle: 'Simple past', ask: (verb) => `Which is the simple past of “${verb}”?` },
      {
        angle: 'Back to the infinitive',
        isBackward: true,
        // A typed “bring” passes for “to bring”, and “lie” for “to lie (in bed)”, since marking
        // drops a leading “to” and anything in brackets.
        ask: (past) => `“${past}” is the simple past of which verb?`,
      },
    ],
  ),
];
