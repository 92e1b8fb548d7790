/*
 * Makes chemistry and biology questions in two ways. Calculations draw whole numbers, derive the
 * given quantities from them and let numeric add the unit and the wrong values. Lists of facts go
 * through pairs, which picks one pair at random, shows one side, asks for the other and takes the
 * wrong answers from the remaining pairs. Such a list therefore needs at least four entries, with
 * no side occurring twice, to offer three wrong answers that differ from the right one.
 */
import { between } from '../random';
import { numeric, pairs, type Topic, tex } from './topic';

/**
 * In the formulas topic, other spellings are looked up by the exact text of the answer. They are
 * found when a name is asked for, as under "sulphuric acid", but not when the answer is a formula.
 * A name changed in the list must be changed in that record too.
 */
export const chemistry: Topic[] = [
  {
    id: 'moles',
    name: 'Amount of substance',
    subject: 'Chemistry',
    keywords: [
      ['mass', 'gram'],
      ['molar', 'mole'],
      ['divide', 'over'],
    ],
    forms: [
      {
        angle: 'From mass to moles',
        make(random) {
          // The amount is drawn and the mass follows: 5 mol print 90 g, and 90 / 18 = 5. The 18
          // has to agree with the atomic masses given in the question.
          const n = between(random, 2, 12);
          return numeric(
            random,
            tex`How many moles are $${18 * n}\ \mathrm{g}$ of water, $\ce{H2O}$? $(\mathrm{H} = 1,\ \mathrm{O} = 16)$`,
            n,
            'mol',
            tex`One mole of $\ce{H2O}$ has a mass of $2 \times 1 + 16 = 18\ \mathrm{g}$: $$n = \frac{m}{M} = \frac{${18 * n}}{18} = ${n}\ \mathrm{mol}$$`,
          );
        },
      },
      {
        angle: 'From moles to mass',
        make(random) {
          // Multiplying needs no care for fractions: 3 mol give 3 × 44 = 132 g. The 44 stands in
          // the answer and in the solution, so another substance means changing both.
          const n = between(random, 2, 9);
          return numeric(
            random,
            tex`What is the mass of $${n}\ \mathrm{mol}$ of carbon dioxide, $\ce{CO2}$? $(\mathrm{C} = 12,\ \mathrm{O} = 16)$`,
            44 * n,
            'g',
            tex`$M = 12 + 2 \times 16 = 44\ \mathrm{g/mol}$, so $m = n\,M = ${n} \times 44 = ${44 * n}\ \mathrm{g}$.`,
          );
        },
      },
    ],
  },
  {
    id: 'atoms',
    name: 'Atoms',
    subject: 'Chemistry',
    keywords: [['proton'], ['neutron'], ['nucleus', 'mass number']],
    forms: [
      {
        angle: 'Counting neutrons',
        make(random) {
          const protons = between(random, 6, 30);
          // Neutrons are protons plus 0 to 6, so they are never fewer than the protons. With 12
          // and 2 there are 14, the mass number shown is 26, and 26 - 12 = 14.
          const neutrons = protons + between(random, 0, 6);
          return numeric(
            random,
            tex`An atom has the mass number $${protons + neutrons}$ and the atomic number $${protons}$. How many neutrons are in its nucleus?`,
            neutrons,
            '',
            tex`The mass number counts protons and neutrons: $${protons + neutrons} - ${protons} = ${neutrons}$.`,
          );
        },
      },
      {
        angle: 'Counting electrons',
        make(random) {
          // This is the count left in the ion; the atom's protons are found by adding the two lost
          // electrons. A draw of 18 shows 20 protons, and 20 - 2 = 18. Another charge would change
          // the 2 in the question, the sum and the solution.
          const electrons = between(random, 8, 30);
          return numeric(
            random,
            tex`A neutral atom has $${electrons + 2}$ protons. How many electrons are left once it is an ion $\mathrm{X}^{2+}$?`,
            electrons,
            '',
            tex`A neutral atom has as many electrons as protons; the ion has lost two: $${electrons + 2} - 2 = ${electrons}$.`,
          );
        },
      },
    ],
  },
  pairs(
    { id: 'formulas', name: 'Chemical formulas', subject: 'Chemistry' },
    [
      ['sulphuric acid', tex`$\ce{H2SO4}$`],
      ['hydrochloric acid', tex`$\ce{HCl}$`],
      ['nitric acid', tex`$\ce{HNO3}$`],
      ['ammonia', tex`$\ce{NH3}$`],
      ['methane', tex`$\ce{CH4}$`],
      ['calcium carbonate', tex`$\ce{CaCO3}$`],
      ['sodium hydroxide', tex`$\ce{NaOH}$`],
      ['magnesium oxide', tex`$\ce{MgO}$`],
    ],
    (name, formula) => `The formula of ${name} is ${formula}.`,
    [
      { angle: 'From name to formula', ask: (name) => `Which is the formula of ${name}?` },
      { angle: 'From formula to name', isBackward: true, ask: (formula) => `What is ${formula} called?` },
    ],
    { 'sulphuric acid': ['sulfuric acid'], 'hydrochloric acid': ['hydrogen chloride'] },
  ),
];

/**
 * The first side of each pair starts with a verb, so that it fits after "Which organ" as well as
 * into the explanation. The second side has a capital since it stands alone as an answer; the
 * cells topic lowers it inside its sentence.
 */
export const biology: Topic[] = [
  pairs(
    { id: 'organs', name: 'Organs', subject: 'Biology' },
    [
      ['pumps blood through the body', 'Heart'],
      ['takes oxygen out of the air', 'Lungs'],
      ['filters waste out of the blood', 'Kidneys'],
      ['makes bile', 'Liver'],
      ['makes insulin', 'Pancreas'],
      ['churns food with acid', 'Stomach'],
      ['takes up most of the digested food', 'Small intestine'],
      ['keeps the balance of the body while walking', 'Cerebellum'],
    ],
    (task, organ) => `${organ}: the organ that ${task}.`,
    [
      { angle: 'From task to organ', ask: (task) => `Which organ ${task}?` },
      {
        angle: 'From organ to task',
        needsOptions: true,
        isBackward: true,
        // Being backward, this form gets the organ and expects the task: "Liver" is shown and
        // "makes bile" is the answer. A task can be worded in many ways, hence needsOptions.
        ask: (organ) => `${organ}: what does this organ do?`,
      },
    ],
  ),
  pairs(
    { id: 'cells', name: 'Cells', subject: 'Biology' },
    [
      ['releases energy from food', 'Mitochondrion'],
      ['holds the genetic material', 'Nucleus'],
      ['catches light to make sugar', 'Chloroplast'],
      ['builds proteins', 'Ribosome'],
      ['controls what enters and leaves', 'Cell membrane'],
      ['gives a plant cell its firm shape', 'Cell wall'],
      ['stores sap in a plant cell', 'Vacuole'],
    ],
    (task, part) => `The part of a cell that ${task} is called the ${part.toLowerCase()}.`,
    [
      { angle: 'From task to part', ask: (task) => `Which part of a cell ${task}?` },
      {
        angle: 'From part to task',
        needsOptions: true,
        isBackward: true,
        // The extra names such as "mitochondria" don't apply here, because the answer looked up is
        // the task and not the name of the part.
        ask: (part) => `${part}: what does this part of a cell do?`,
      },
    ],
    { Mitochondrion: ['mitochondria'], 'Cell membrane': ['plasma membrane'] },
  ),
  {
    id: 'magnification',
    name: 'Magnification',
    subject: 'Biology',
    keywords: [
      ['image', 'drawing'],
      ['actual', 'real', 'object'],
      ['divide', 'over'],
    ],
    forms: [
      {
        angle: 'From two sizes',
        make(random) {
          // The magnification is a multiple of ten, and the drawn length is built from it: 4 mm at
          // 50 times is 200 mm, and 200 / 4 = 50. Both lengths are in mm, so the ratio has no unit
          // and numeric gets an empty one.
          const [size, times] = [between(random, 2, 9), 10 * between(random, 2, 20)];
          return numeric(
            random,
            tex`A leaf hair of $${size}\ \mathrm{mm}$ is drawn $${size * times}\ \mathrm{mm}$ long. What is the magnification?`,
            times,
            '',
            tex`$$\text{magnification} = \frac{\text{size of the drawing}}{\text{real size}} = \frac{${size * times}}{${size}} = ${times}$$`,
          );
        },
      },
      {
        angle: 'Back to the real size',
        make(random) {
          // The same draw read the other way: 200 mm at 50 times leads back to 4 mm. This answer
          // is a length, so it does carry a unit.
          const [size, times] = [between(random, 2, 9), 10 * between(random, 2, 20)];
          return numeric(
            random,
            tex`A seed is $${size * times}\ \mathrm{mm}$ long on a drawing that magnifies $${times}$ times. How long is it really?`,
            size,
            'mm',
            tex`Real size is drawn size over magnification: $${size * times} \div ${times} = ${size}\ \mathrm{mm}$.`,
          );
        },
      },
    ],
  },
];
