/*
 * Makes exam records with their results and puts them among a person's others. Each reader builds
 * its record first, because `resultOf` copies the record's id, exam type and year into every
 * result. That id is what `keepEnrollment` later goes by to find the results that a new record
 * makes obsolete.
 */
import { randomBytes } from 'node:crypto';
import type { EnrollmentRecord, EnrollmentResult } from '#/lib/account/enrollment';
import type { Store } from '../store';

type Value = Pick<EnrollmentResult, 'grade' | 'score'>;

/** Puts the record in the place of the person's former one of that type; new results replace the former ones. */
export function keepEnrollment(
  { data, keep }: Store,
  userId: string,
  record: EnrollmentRecord,
  results?: EnrollmentResult[],
) {
  const records = data.enrollments[userId] ?? [];
  const former = records.find(({ type }) => type === record.type);
  // The new record takes the former one's position, so the order of the list stays; a type not yet
  // there goes to the end.
  const enrollments = {
    [userId]: former ? records.map((one) => (one === former ? record : one)) : [...records, record],
  };
  // Without new results, those already stored are left as they are.
  if (!results) return keep({ enrollments });
  // Goes by the former record's id, since the new record may have another. Results of other
  // enrollments stay.
  const others = (data.results[userId] ?? []).filter(({ enrollmentId }) => enrollmentId !== former?.id);
  keep({ enrollments, results: { [userId]: [...others, ...results] } });
}

/**
 * Twelve random bytes, written as 24 hexadecimal digits.
 */
export const newId = () => randomBytes(12).toString('hex');

export const resultOf = (
  { id: enrollmentId, examType, examYear }: EnrollmentRecord,
  [subjectName, subjectCode, value]: readonly [string, string, Value],
): EnrollmentResult => ({ id: newId(), subjectName, subjectCode, ...value, examType, examYear, enrollmentId });

/**
 * A slip gives points but no grade; a report card, through `marked`, gives both.
 */
const score = (score: number): Value => ({ score, grade: null });
const marked = (score: number, grade: string): Value => ({ score, grade });

/** What the assistant "reads" off any registration slip. */
export function readSlip(year: number, name: string) {
  const record: EnrollmentRecord = {
    id: newId(),
    type: 'utme',
    examYear: String(year),
    examType: 'UTME',
    registrationNumber: `${year}41873265KB`,
    status: 'active',
    candidateName: name,
    stateOfOrigin: 'Ogun',
  };
  const subjects = [
    ['English Language', 'ENG', score(64)],
    ['Mathematics', 'MTH', score(71)],
    ['Physics', 'PHY', score(66)],
    ['Chemistry', 'CHM', score(67)],
  ] as const;
  // Every result gets an id of its own, and all share the record's as `enrollmentId`.
  return { record, results: subjects.map((subject) => resultOf(record, subject)) };
}

/** And off any report card. */
export function readReportCard(now: Date, name: string) {
  // The school session ends in this year: 2025 gives '2024/2025'.
  const year = now.getFullYear();
  const record: EnrollmentRecord = {
    id: newId(),
    type: 'academic',
    examYear: String(year),
    examType: 'Academic',
    status: 'active',
    institution: 'Palm Grove Secondary School',
    currentClass: 'SS 3',
    term: 'Second',
    session: `${year - 1}/${year}`,
    studentName: name,
    department: 'Science',
    overallAverage: 74,
    classPosition: 3,
    totalStudents: 40,
    promotionStatus: 'On course',
    lastAnalyzedAt: now.toISOString(),
    recommendation: 'Strong in Physics and Mathematics. Ten minutes of vocabulary a day would lift English.',
  };
  // The six scores add up to 444, and 444 / 6 is the 74 given above as the overall average, so
  // they change together.
  const subjects = [
    ['English Language', 'ENG', marked(61, 'C4')],
    ['Mathematics', 'MTH', marked(82, 'A1')],
    ['Physics', 'PHY', marked(85, 'A1')],
    ['Chemistry', 'CHM', marked(73, 'B2')],
    ['Biology', 'BIO', marked(70, 'B3')],
    ['Economics', 'ECO', marked(73, 'B2')],
  ] as const;
  return { record, results: subjects.map((subject) => resultOf(record, subject)) };
}
