/** What a topic is: a matter asked about in several forms, each with numbers or words drawn anew. */
import { between, type Random, shuffled } from '../random';

export interface Draft {
  question: string;
  answer: string;
  /** At least three. */
  wrong: string[];
  explanation: string;
  /** Other words for it. */
  accepted?: readonly string[];
}

export interface Topic {
  id: string;
  name: string;
  subject: string;
  /** What an answer in sentences should mention; none where there is nothing to explain. */
  keywords: string[][];
  forms: {
    angle: string;
    /** Many answers would do: only among options one is right. */
    needsOptions?: boolean;
    make(random: Random): Draft;
  }[];
}

export const tex = String.raw;

/** As it would be typed. */
export const withoutTex = (text: string) =>
  text
    .replace(/\\[dt]?frac\{([^{}]*)\}\{([^{}]*)\}/g, ' $1/$2 ')
    .replace(/\\(?:mathrm|ce|text)\b|[${}]/g, '')
    .replace(/\\sqrt/g, '√')
    .replace(/\\%/g, '%')
    .replace(/\\[a-z]+|\\./gi, ' ');

/** Three other numbers that a slip of the pen gives. */
export function slips(answer: number, random: Random): number[] {
  const step = answer >= 50 ? 5 : answer >= 10 ? 2 : 1;
  const candidates = [answer + step, answer - step, answer * 2, answer + 3 * step, answer + 10].filter(
    (value, at, all) => value > 0 && value !== answer && all.indexOf(value) === at,
  );
  return shuffled(candidates, random).slice(0, 3);
}

/** A question whose answer is a number with a unit in TeX. */
export function numeric(random: Random, question: string, answer: number, unit: string, explanation: string): Draft {
  const withUnit = (value: number) => (unit ? tex`$${value}\ \mathrm{${unit}}$` : `$${value}$`);
  return {
    question,
    answer: withUnit(answer),
    wrong: slips(answer, random).map(withUnit),
    explanation,
  };
}

interface PairForm {
  angle: string;
  needsOptions?: boolean;
  /** Shows the pair's second side and asks for its first. */
  isBackward?: boolean;
  ask(shown: string): string;
}

/** A topic of things that belong together: each form shows one side of a pair and asks for the other. */
export function pairs(
  about: Pick<Topic, 'id' | 'name' | 'subject'>,
  list: readonly (readonly [one: string, other: string])[],
  tell: (one: string, other: string) => string,
  forms: PairForm[],
  /** Other words for an answer. */
  also: Record<string, readonly string[]> = {},
): Topic {
  return {
    ...about,
    keywords: [],
    forms: forms.map(({ angle, needsOptions, isBackward, ask }) => ({
      angle,
      needsOptions,
      make(random) {
        const pair = list[between(random, 0, list.length - 1)]!;
        const [shown, asked] = isBackward ? [1, 0] : [0, 1];
        const others = list.filter((each) => each !== pair).map((each) => each[asked]!);
        return {
          question: ask(pair[shown]!),
          answer: pair[asked]!,
          wrong: shuffled(others, random).slice(0, 3),
          explanation: tell(...pair),
          accepted: also[pair[asked]!],
        };
      },
    })),
  };
}
