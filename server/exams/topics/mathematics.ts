/*
 * Makes mathematics questions from small random numbers, with the question, the answer and the
 * worked explanation all built from the same draw. Results that are one number go through
 * `numeric`, and those that may be fractions through fractionDraft, which finds its own wrong
 * options. Ranges and multiples are chosen so that the results come out whole or as plain
 * fractions. The numbers come from the `random` passed in, so a seeded one repeats its questions
 * as long as the order of draws stays the same.
 */
import { between, type Random } from '../random';
import { type Draft, numeric, type Topic, tex } from './topic';

const subject = 'Mathematics';

/**
 * Euclid's way: gcd(12, 42) goes to (42, 12), (12, 6) and (6, 0), which gives 6. A smaller first
 * number just costs one more round.
 */
const gcd = (a: number, b: number): number => (b === 0 ? Math.abs(a) : gcd(b, a % b));

/** In lowest terms; whole numbers without a line. */
function fraction(top: number, bottom: number): string {
  // 12 over 4 shares 4 and becomes 3 over 1, written as plain 3.
  const by = gcd(top, bottom);
  const [a, b] = [top / by, bottom / by];
  return b === 1 ? `$${a}$` : tex`$\dfrac{${a}}{${b}}$`;
}

/**
 * Expects the result unreduced, because the explanation names the factor that top and bottom still
 * share.
 */
function fractionDraft(question: string, top: number, bottom: number, way: string): Draft {
  const answer = fraction(top, bottom);
  const by = gcd(top, bottom);
  const slips = [
    [top + 1, bottom],
    [top, bottom + 1],
    [bottom, top],
    [top + 2, bottom],
    [top + 3, bottom],
  ] as const;
  // Reduced like the answer, so that equal values have equal texts and can be told apart from it
  // by comparing strings.
  const near = slips.map(([above, below]) => fraction(above, below));
  // 1/3 ÷ 2/6 gives 6 over 6, so the answer is 1. Swapping top and bottom gives 1 again and is
  // dropped, which leaves 7/6, 6/7 and 4/3. Three remain in any case: the slips with 1, 2 or 3
  // added to the top differ from the answer and from each other.
  const wrong = [...new Set(near)].filter((text) => text !== answer).slice(0, 3);
  const explanation = by === 1 ? way : `${way} Top and bottom share $${by}$: divided by it, they are ${answer}.`;
  return { question, answer, wrong, explanation };
}

/** Two proper fractions with different denominators. */
function twoFractions(random: Random) {
  // `d` is `b` plus 1 to 3, so the denominators differ. The tops start at 1, which matters for
  // dividing, where `c` ends up in the denominator. A fraction may be reducible, such as 2/4.
  const b = between(random, 3, 7);
  const d = b + between(random, 1, 3);
  return { a: between(random, 1, b - 1), b, c: between(random, 1, d - 1), d };
}

/**
 * Exported by itself as well, since the CLOCKS exam draws from it alone. In a practice essay one
 * word out of any of the keyword groups is enough to earn the mark for the reason.
 */
export const fractions: Topic = {
  id: 'fractions',
  name: 'Fractions',
  subject,
  keywords: [
    ['denominator', 'bottom'],
    ['numerator', 'top'],
    ['common', 'same', 'reciprocal'],
  ],
  forms: [
    {
      angle: 'Adding',
      make(random) {
        const { a, b, c, d } = twoFractions(random);
        // Over the product of the bottoms, not their least common multiple: 1/4 + 1/6 gives 10/24,
        // and fractionDraft then explains the step to 5/12.
        const sum = a * d + c * b;
        return fractionDraft(
          tex`Work out $\dfrac{${a}}{${b}} + \dfrac{${c}}{${d}}$ in lowest terms.`,
          sum,
          b * d,
          tex`Give both the same denominator first: $$\frac{${a}}{${b}} + \frac{${c}}{${d}} = \frac{${a * d}}{${b * d}} + \frac{${c * b}}{${b * d}} = \frac{${sum}}{${b * d}}$$`,
        );
      },
    },
    {
      angle: 'Multiplying',
      make(random) {
        const { a, b, c, d } = twoFractions(random);
        return fractionDraft(
          tex`Work out $\dfrac{${a}}{${b}} \times \dfrac{${c}}{${d}}$ in lowest terms.`,
          a * c,
          b * d,
          tex`Top times top, bottom times bottom: $$\frac{${a} \times ${c}}{${b} \times ${d}} = \frac{${a * c}}{${b * d}}$$`,
        );
      },
    },
    {
      angle: 'Dividing',
      // The result may be above one: 2/3 ÷ 1/4 is 8/3.
      make(random) {
        const { a, b, c, d } = twoFractions(random);
        return fractionDraft(
          tex`Work out $\dfrac{${a}}{${b}} \div \dfrac{${c}}{${d}}$ in lowest terms.`,
          a * d,
          b * c,
          tex`Dividing by a fraction is multiplying by its reciprocal: $$\frac{${a}}{${b}} \times \frac{${d}}{${c}} = \frac{${a * d}}{${b * c}}$$`,
        );
      },
    },
    {
      angle: 'Part of a whole',
      make(random) {
        const b = between(random, 3, 9);
        // The whole is a multiple of `b`, so both steps of the explanation stay whole: 3/5 of 35
        // is 35 ÷ 5 = 7, then 3 × 7 = 21.
        const [a, whole] = [between(random, 2, b - 1), b * between(random, 3, 12)];
        return numeric(
          random,
          tex`How much is $\frac{${a}}{${b}}$ of $${whole}$?`,
          (a * whole) / b,
          '',
          tex`Divide by the bottom, multiply by the top: $${whole} \div ${b} = ${whole / b}$, and $${a} \times ${whole / b} = ${(a * whole) / b}$.`,
        );
      },
    },
  ],
};

/**
 * Fractions come first and so stand in for a mathematics question whose topic is not found.
 */
export const mathematics: Topic[] = [
  fractions,
  {
    id: 'equations',
    name: 'Equations',
    subject,
    keywords: [['both sides', 'each side'], ['subtract', 'take away', 'add'], ['divide']],
    forms: [
      {
        angle: 'One unknown',
        make(random) {
          // The solution is drawn and the right side worked out from it, so `x` is whole: 3, 5 and
          // 7 make 3x + 7 = 22.
          const [a, x, b] = [between(random, 2, 9), between(random, 2, 12), between(random, 1, 20)];
          return numeric(
            random,
            tex`Solve $${a}x + ${b} = ${a * x + b}$ for $x$.`,
            x,
            '',
            tex`Take $${b}$ from both sides, then divide by $${a}$: $${a}x = ${a * x}$, so $x = ${x}$.`,
          );
        },
      },
      {
        angle: 'A square',
        make(random) {
          // Squaring a drawn root keeps the answer whole. The question says “positive” because -x
          // solves it too.
          const x = between(random, 3, 15);
          return numeric(
            random,
            tex`Which positive number solves $x^2 - ${x * x} = 0$?`,
            x,
            '',
            tex`Take the root of both sides: $x^2 = ${x * x}$ gives $x = \pm\sqrt{${x * x}} = \pm ${x}$; the positive one is $${x}$.`,
          );
        },
      },
    ],
  },
  {
    id: 'percent',
    name: 'Percentages',
    subject,
    keywords: [['hundred'], ['multiply', 'times', 'part']],
    forms: [
      {
        angle: 'Part of an amount',
        make(random) {
          // 5 × 20 is 100, so a multiple of 5 per cent of a multiple of 20 is a whole number: 35 %
          // of 240 is 84.
          const [p, whole] = [5 * between(random, 1, 15), 20 * between(random, 2, 20)];
          return numeric(
            random,
            tex`What is $${p}\,\%$ of $${whole}$?`,
            (p * whole) / 100,
            '',
            tex`Per cent means hundredths: $$\frac{${p}}{100} \times ${whole} = ${(p * whole) / 100}$$`,
          );
        },
      },
      {
        angle: 'What share is it?',
        make(random) {
          // The same multiples as above, here to get a whole number of pupils.
          const [p, whole] = [5 * between(random, 1, 15), 20 * between(random, 2, 20)];
          return numeric(
            random,
            tex`$${(p * whole) / 100}$ of $${whole}$ pupils walk to school. What percentage is that?`,
            p,
            tex`\%`,
            tex`Divide the part by the whole, and count in hundredths: $$\frac{${(p * whole) / 100}}{${whole}} \times 100 = ${p}\,\%$$`,
          );
        },
      },
    ],
  },
  {
    id: 'areas',
    name: 'Areas',
    subject,
    keywords: [
      ['length', 'base', 'side'],
      ['width', 'height'],
      ['multiply', 'times', 'product'],
    ],
    forms: [
      {
        angle: 'Triangle',
        make(random) {
          // The base is even, so half the product is whole: 10 and 7 give 35.
          const [base, height] = [2 * between(random, 2, 12), between(random, 3, 15)];
          return numeric(
            random,
            tex`A triangle has a base of $${base}\ \mathrm{cm}$ and a height of $${height}\ \mathrm{cm}$. Find its area.`,
            (base * height) / 2,
            'cm^2',
            tex`$$A = \tfrac{1}{2}\, b\, h = \tfrac{1}{2} \times ${base} \times ${height} = ${(base * height) / 2}\ \mathrm{cm^2}$$`,
          );
        },
      },
      {
        angle: 'Rectangle',
        make(random) {
          // Both sides are drawn and the area follows from them, so dividing it by the length
          // leaves no remainder: 60 ÷ 12 = 5.
          const [a, b] = [between(random, 4, 20), between(random, 3, 12)];
          return numeric(
            random,
            tex`A rectangle of area $${a * b}\ \mathrm{m^2}$ is $${a}\ \mathrm{m}$ long. How wide is it?`,
            b,
            'm',
            tex`The width is the area over the length: $${a * b} \div ${a} = ${b}$, so it is $${b}\ \mathrm{m}$ wide.`,
          );
        },
      },
    ],
  },
];
