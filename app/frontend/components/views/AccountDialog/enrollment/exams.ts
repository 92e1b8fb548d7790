/*
 * Holds the lists that the exam forms choose from, and the labels under which new results are
 * sent. The UTME subjects are derived from the secondary-school ones by leaving out some codes, so
 * a subject added there appears in both unless its code is excluded too.
 */
import type { EnrollmentType } from '#/lib/account/enrollment';

export interface ExamSubject {
  code: string;
  name: string;
}

const subject = (code: string, name: string): ExamSubject => ({ code, name });

/** Senior-secondary subjects, for WAEC and NECO. */
export const SSCE_SUBJECTS = [
  subject('ENG', 'English Language'),
  subject('MTH', 'Mathematics'),
  subject('PHY', 'Physics'),
  subject('CHM', 'Chemistry'),
  subject('BIO', 'Biology'),
  subject('FMT', 'Further Mathematics'),
  subject('AGR', 'Agricultural Science'),
  subject('ECO', 'Economics'),
  subject('GOV', 'Government'),
  subject('LIT', 'Literature in English'),
  subject('GEO', 'Geography'),
  subject('HIS', 'History'),
  subject('CRS', 'Christian Religious Studies'),
  subject('IRS', 'Islamic Religious Studies'),
  subject('COM', 'Commerce'),
  subject('ACC', 'Financial Accounting'),
  subject('CIV', 'Civic Education'),
  subject('CMP', 'Computer Studies'),
  subject('TD', 'Technical Drawing'),
  subject('FNT', 'Food and Nutrition'),
  subject('ART', 'Visual Art'),
  subject('MUS', 'Music'),
  subject('MKT', 'Marketing'),
  subject('DPR', 'Data Processing'),
  subject('PHE', 'Physical Education'),
  subject('YOR', 'Yoruba'),
  subject('IGB', 'Igbo'),
  subject('HAU', 'Hausa'),
  subject('FRE', 'French'),
];

/**
 * Matched by exact code: these nine leave 20 of the 29 subjects.
 */
const NOT_IN_UTME = new Set(['FNT', 'MUS', 'ART', 'PHE', 'TD', 'MKT', 'DPR', 'CIV', 'CMP']);
export const UTME_SUBJECTS = SSCE_SUBJECTS.filter(({ code }) => !NOT_IN_UTME.has(code));

export const SSCE_GRADES = ['A1', 'B2', 'B3', 'C4', 'C5', 'C6', 'D7', 'E8', 'F9', 'AR'];

/**
 * Read once, when the module loads. Loaded in 2026, the years run from '2026' down to '2007';
 * newest first matters, because the first entry serves as the default year elsewhere.
 */
const THIS_YEAR = new Date().getFullYear();
/** This year and the nineteen before it. */
export const EXAM_YEARS = Array.from({ length: 20 }, (_, back) => String(THIS_YEAR - back));

/** What new results call their exam. */
export const TYPE_LABELS: Record<Exclude<EnrollmentType, 'course'>, string> = {
  academic: 'Academic',
  waec: 'WAEC',
  neco: 'NECO',
  utme: 'UTME',
};
