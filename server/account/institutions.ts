/*
 * Holds the list of institutions and their courses, and searches it. The list is built once, when
 * the module loads, from short rows whose course codes are looked up in a common table. Both
 * searches filter that list through `has` and keep its order, while `choiceOf` looks up ids in it
 * directly.
 */
import type { InstitutionRecord, ProgrammeRecord } from '#/lib/account/enrollment';
import { sameWords } from '#/lib/text/sameForm';

/**
 * `findInstitutions` searches the short name and the city too, but leaves them out of its answer,
 * as it does the courses.
 */
export interface Institution extends InstitutionRecord {
  short: string;
  city: string;
  programmes: ProgrammeRecord[];
}

/** Title, department, years. */
const COURSES = {
  ACC: ['Accounting', 'Management Sciences', 4],
  AGR: ['Agriculture', 'Agricultural Sciences', 5],
  ARC: ['Architecture', 'Environmental Design', 5],
  BIO: ['Biochemistry', 'Life Sciences', 4],
  CHE: ['Chemical Engineering', 'Engineering', 5],
  CIV: ['Civil Engineering', 'Engineering', 5],
  CSC: ['Computer Science', 'Computing', 4],
  ECO: ['Economics', 'Social Sciences', 4],
  EEE: ['Electrical Engineering', 'Engineering', 5],
  ENG: ['English Language', 'Arts', 4],
  LAW: ['Law', 'Law', 5],
  MAS: ['Mass Communication', 'Media Studies', 4],
  MED: ['Medicine and Surgery', 'Clinical Sciences', 6],
  MTH: ['Mathematics', 'Physical Sciences', 4],
  NUR: ['Nursing Science', 'Health Sciences', 5],
  PHA: ['Pharmacy', 'Pharmaceutical Sciences', 5],
  PHY: ['Physics', 'Physical Sciences', 4],
  SCI: ['Science Laboratory Technology', 'Applied Sciences', 2],
  TED: ['Teacher Education', 'Education', 3],
  TOU: ['Hospitality and Tourism', 'Management Sciences', 2],
} as const;

/**
 * Each course gets an id made of the institution's and its own code, so the same course has
 * another id at every institution. 'lcu' with 'CSC' gives 'lcu-csc', Computer Science, Computing,
 * '4 years'. The seeds name courses by these ids, so changing an id or a code here means changing
 * them there.
 */
const institution = (
  id: string,
  title: string,
  short: string,
  [city, state]: [string, string],
  [type, ownership]: [string, string],
  courses: string,
): Institution => ({
  id,
  title,
  short,
  city,
  state,
  type,
  ownership,
  programmes: courses.split(' ').map((code) => {
    // The cast keeps the compiler from checking the codes. One that is not in the table, or an
    // empty one from a doubled space, would throw here while the module loads.
    const [name, department, years] = COURSES[code as keyof typeof COURSES];
    return { id: `${id}-${code.toLowerCase()}`, title: name, department, duration: `${years} years` };
  }),
});

/** Invented, like everything on this server. */
export const INSTITUTIONS: Institution[] = [
  institution(
    'lcu',
    'Lagoon City University',
    'LCU',
    ['Yaba', 'Lagos'],
    ['University', 'Federal'],
    'ACC ARC BIO CHE CIV CSC ECO EEE ENG LAW MAS MED MTH PHA',
  ),
  institution(
    'shp',
    'Seven Hills Polytechnic',
    'SHP',
    ['Ibadan', 'Oyo'],
    ['Polytechnic', 'State'],
    'ACC ARC CIV CSC EEE SCI TOU',
  ),
  institution(
    'nsu',
    'Northern Savanna University',
    'NSU',
    ['Zaria', 'Kaduna'],
    ['University', 'Federal'],
    'AGR ARC CIV CSC ECO EEE LAW MED MTH NUR PHA PHY',
  ),
  institution(
    'cru',
    'Coal River University',
    'CRU',
    ['Enugu', 'Enugu'],
    ['University', 'State'],
    'ACC BIO CIV CSC ECO LAW MAS NUR',
  ),
  institution(
    'dut',
    'Delta University of Technology',
    'DUT',
    ['Warri', 'Delta'],
    ['University', 'Federal'],
    'CHE CIV CSC EEE MTH PHY',
  ),
  institution(
    'plc',
    'Plateau College of Education',
    'PLC',
    ['Jos', 'Plateau'],
    ['College of education', 'State'],
    'ENG MTH SCI TED',
  ),
  institution(
    'gcu',
    'Green Crescent University',
    'GCU',
    ['Kano', 'Kano'],
    ['University', 'Private'],
    'ACC CSC ECO MAS NUR PHA',
  ),
  institution(
    'hbu',
    'Harbour Bridge University',
    'HBU',
    ['Lekki', 'Lagos'],
    ['University', 'Private'],
    'ACC ARC CSC ECO LAW MAS MED',
  ),
  institution(
    'rvp',
    'River Valley Polytechnic',
    'RVP',
    ['Lokoja', 'Kogi'],
    ['Polytechnic', 'Federal'],
    'ACC CIV EEE SCI TOU',
  ),
];

/**
 * The query has to lie within a single text: words taken partly from the title and partly from the
 * city find nothing. Both sides go through `sameWords` before they are compared, and a missing
 * text counts as empty. A query with nothing left after trimming lies in every text, so it finds
 * the whole list.
 */
const has = (query: string, ...texts: (string | undefined)[]) =>
  texts.some((text) => sameWords(text ?? '').includes(sameWords(query).trim()));

export const findInstitutions = (query: string): InstitutionRecord[] =>
  INSTITUTIONS.filter(({ title, short, city, state }) => has(query, title, short, city, state)).map(
    ({ id, title, state, type, ownership }) => ({ id, title, state, type, ownership }),
  );

/**
 * An unknown institution has no courses to find, so the answer is an empty list, where `choiceOf`
 * would refuse.
 */
export const findProgrammes = (institutionId: string, query: string): ProgrammeRecord[] =>
  INSTITUTIONS.find(({ id }) => id === institutionId)?.programmes.filter(({ title, department }) =>
    has(query, title, department),
  ) ?? [];
