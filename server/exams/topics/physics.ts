/*
 * Makes physics questions whose numbers are drawn anew each time a form's make is called. A form
 * draws small whole numbers, multiplies or adds them to get the other quantities, and writes the
 * same values into the question, the answer and the worked solution. Where the learner must
 * divide, the dividend was built from the answer, so the result comes out whole. The finished
 * texts go through numeric, which puts the unit on the answer and takes wrong values near it from
 * slips. No state is kept here: chance comes in only through the random that the caller passes.
 */
import { between } from '../random';
import { numeric, type Topic, tex } from './topic';

const subject = 'Physics';

/**
 * The ids acceleration, force and energy also stand as topic in the written questions, so a
 * renamed id has to be changed there as well. Inner keyword lists hold words that may stand for
 * one another.
 */
export const physics: Topic[] = [
  {
    id: 'speed',
    name: 'Speed',
    subject,
    keywords: [
      ['distance', 'far'],
      ['time', 'second'],
      ['divide', 'over', 'per'],
    ],
    forms: [
      {
        angle: 'Finding the speed',
        make(random) {
          // Speed and time come first and the distance is their product: 12 and 5 give 60 m, and
          // 60 / 5 leads back to 12. Drawing the distance itself would often leave a fraction.
          const [v, t] = [between(random, 3, 25), between(random, 4, 20)];
          return numeric(
            random,
            tex`A car covers $${v * t}\ \mathrm{m}$ in $${t}\ \mathrm{s}$. What is the average speed?`,
            v,
            'm/s',
            tex`Speed is distance over time: $$v = \frac{s}{t} = \frac{${v * t}}{${t}} = ${v}\ \mathrm{m/s}$$`,
          );
        },
      },
      {
        angle: 'Finding the distance',
        make(random) {
          const [v, t] = [between(random, 3, 25), between(random, 4, 20)];
          return numeric(
            random,
            tex`A bus moves at a steady $${v}\ \mathrm{m/s}$. How far does it get in $${t}\ \mathrm{s}$?`,
            v * t,
            'm',
            tex`Distance is speed times time: $s = v\,t = ${v} \times ${t} = ${v * t}\ \mathrm{m}$.`,
          );
        },
      },
      {
        angle: 'Finding the time',
        make(random) {
          // The time is drawn, not computed, so it can be the answer as it is: 12 m/s and 5 s
          // print 60 m, and 60 / 12 = 5.
          const [v, t] = [between(random, 3, 25), between(random, 4, 20)];
          return numeric(
            random,
            tex`How long does a car need for $${v * t}\ \mathrm{m}$ at $${v}\ \mathrm{m/s}$?`,
            t,
            's',
            tex`Time is distance over speed: $t = \dfrac{s}{v} = \dfrac{${v * t}}{${v}} = ${t}\ \mathrm{s}$.`,
          );
        },
      },
    ],
  },
  {
    id: 'acceleration',
    name: 'Acceleration',
    subject,
    keywords: [
      ['velocity', 'speed'],
      ['time', 'second'],
      ['change', 'increase', 'difference'],
    ],
    forms: [
      {
        angle: 'From two speeds',
        make(random) {
          // The first speed may be 0, a start from rest. The second is built from the
          // acceleration: 4 + 3 × 5 = 19, so (19 - 4) / 5 gives 3 again.
          const [u, a, t] = [between(random, 0, 8), between(random, 2, 6), between(random, 3, 9)];
          return numeric(
            random,
            tex`A car speeds up from $${u}\ \mathrm{m/s}$ to $${u + a * t}\ \mathrm{m/s}$ in $${t}\ \mathrm{s}$. Find its acceleration.`,
            a,
            'm/s^2',
            tex`Acceleration is the change of speed over the time it takes: $$a = \frac{v - u}{t} = \frac{${u + a * t} - ${u}}{${t}} = ${a}\ \mathrm{m/s^2}$$`,
          );
        },
      },
      {
        angle: 'Finding the final speed',
        make(random) {
          // Here the first speed starts at 1, because the question calls the scooter moving. With
          // 4, 3 and 5 the answer is 4 + 3 × 5 = 19.
          const [u, a, t] = [between(random, 1, 8), between(random, 2, 6), between(random, 3, 9)];
          return numeric(
            random,
            tex`A scooter moving at $u = ${u}\ \mathrm{m/s}$ accelerates at $${a}\ \mathrm{m/s^2}$ for $${t}\ \mathrm{s}$. How fast is it then?`,
            u + a * t,
            'm/s',
            tex`$v = u + a\,t = ${u} + ${a} \times ${t} = ${u + a * t}\ \mathrm{m/s}$.`,
          );
        },
      },
    ],
  },
  {
    id: 'force',
    name: 'Force and mass',
    subject,
    keywords: [
      ['mass', 'kilogram'],
      ['acceleration', 'accelerate'],
      ['force', 'newton'],
    ],
    forms: [
      {
        angle: 'Finding the force',
        make(random) {
          const [m, a] = [between(random, 2, 30), between(random, 2, 9)];
          return numeric(
            random,
            tex`What force gives a trolley of $${m}\ \mathrm{kg}$ an acceleration of $${a}\ \mathrm{m/s^2}$?`,
            m * a,
            'N',
            tex`By the second law of motion $F = m\,a = ${m} \times ${a} = ${m * a}\ \mathrm{N}$.`,
          );
        },
      },
      {
        angle: 'Finding the mass',
        make(random) {
          // The force shown is the product, so dividing it by the acceleration returns the drawn
          // mass: 12 kg and 5 m/s^2 print 60 N, and 60 / 5 = 12.
          const [m, a] = [between(random, 2, 30), between(random, 2, 9)];
          return numeric(
            random,
            tex`A net force of $${m * a}\ \mathrm{N}$ accelerates a crate at $${a}\ \mathrm{m/s^2}$. What is its mass?`,
            m,
            'kg',
            tex`$$m = \frac{F}{a} = \frac{${m * a}}{${a}} = ${m}\ \mathrm{kg}$$`,
          );
        },
      },
    ],
  },
  {
    id: 'energy',
    name: 'Energy and momentum',
    subject,
    keywords: [
      ['energy', 'joule'],
      ['speed', 'velocity', 'height'],
      ['mass', 'kilogram'],
    ],
    forms: [
      {
        angle: 'Energy of motion',
        make(random) {
          // Doubling the draw keeps the mass even, so half of m × v × v is whole: 6 kg at 5 m/s
          // gives 6 × 25 / 2 = 75 J, while 3 kg would give 37.5 J.
          const [m, v] = [2 * between(random, 1, 8), between(random, 2, 9)];
          const energy = (m * v * v) / 2;
          return numeric(
            random,
            tex`Find the kinetic energy of a ball of $${m}\ \mathrm{kg}$ that flies at $${v}\ \mathrm{m/s}$.`,
            energy,
            'J',
            tex`$$E_k = \tfrac{1}{2} m v^2 = \tfrac{1}{2} \times ${m} \times ${v}^2 = ${energy}\ \mathrm{J}$$`,
          );
        },
      },
      {
        angle: 'Momentum',
        make(random) {
          const [m, v] = [between(random, 2, 20), between(random, 2, 12)];
          // The unit goes through tex because a plain string would lose the backslash of the thin
          // space. The draft is held back since numeric has no parameter for accepted answers.
          const draft = numeric(
            random,
            tex`A cart of $${m}\ \mathrm{kg}$ moves at $${v}\ \mathrm{m/s}$. What is its momentum?`,
            m * v,
            tex`kg\,m/s`,
            tex`Momentum is mass times velocity: $p = m\,v = ${m} \times ${v} = ${m * v}\ \mathrm{kg\,m/s}$.`,
          );
          // A newton second is the same unit as kg m/s, so 5 kg at 4 m/s may also be answered as
          // 20 N s.
          return { ...draft, accepted: [`${m * v} N s`] };
        },
      },
    ],
  },
];
