/*
 * Checks what a person changes in their profile and measures how complete it is. `TEXTS` and
 * `RECORDS` steer both: a field added there can be changed, is checked as text and counts towards
 * the percentage. The date of birth and the admission year have rules of their own and are
 * therefore handled beside the tables. Any refusal is thrown before `patchProfile` returns, and
 * the profile it was given stays unchanged.
 */
import type { AccountProfile } from '#/lib/account/profile';
import { Refusal } from '../replies';

/** The fields that people fill in themselves, and what the screen calls them; nested ones belong to a record. */
const TEXTS = {
  firstName: 'First name',
  middleName: 'Middle name',
  lastName: 'Last name',
  phone: 'Phone',
  gender: 'Gender',
  nationality: 'Nationality',
  stateOfOrigin: 'State of origin',
};
const RECORDS = {
  address: { street: 'Street', city: 'City', state: 'State', country: 'Country', postalCode: 'Postal code' },
  emergencyContact: {
    name: 'Emergency contact: Name',
    relationship: 'Emergency contact: Relationship',
    phone: 'Emergency contact: Phone',
    email: 'Emergency contact: Email',
  },
  academicProfile: {
    institutionName: 'Institution',
    faculty: 'Faculty',
    department: 'Department',
    course: 'Course',
    level: 'Level / class',
    expectedGraduation: 'Expected graduation',
    studentId: 'Student ID',
  },
};
/**
 * Counted as JavaScript counts a string's length; exactly 200 still passes.
 */
const LONGEST = 200;
/** With or without a time behind it. */
const DATE = /^\d{4}-\d\d-\d\d(T[\d:.]+Z)?$/;

type Fields = Record<string, unknown>;
const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Lays the changed fields over the profile; what it does not know it leaves out. */
export function patchProfile(profile: AccountProfile, patch: Fields): AccountProfile {
  const next: AccountProfile = { ...profile, ...textsOf(patch, TEXTS) };
  // Left out, the date stays as it was; sent as null, it is cleared.
  if ('dateOfBirth' in patch) next.dateOfBirth = readDate(patch.dateOfBirth);
  for (const [name, fields] of Object.entries(RECORDS)) {
    const part = patch[name];
    // A part that is no record, null included, is passed over without a refusal, and the former
    // one stays.
    if (!isRecord(part)) continue;
    const key = name as keyof typeof RECORDS;
    next[key] = { ...profile[key], ...textsOf(part, fields) };
    if (key === 'academicProfile' && 'admissionYear' in part) {
      // Spreads the record from `next`, not from `profile`, or the texts laid over it just above
      // would be lost.
      next.academicProfile = { ...next.academicProfile, admissionYear: readYear(part.admissionYear) };
    }
  }
  return next;
}

function textsOf(from: Fields, labels: Record<string, string>): Record<string, string> {
  const texts: Record<string, string> = {};
  // Goes through the known labels, not through what was sent, so unknown fields never get in. An
  // empty text is accepted and empties the field; null is refused.
  for (const [name, label] of Object.entries(labels)) {
    const value = from[name];
    if (value === undefined) continue;
    if (typeof value !== 'string') throw new Refusal(400, `"${label}" is no text.`);
    if (value.length > LONGEST) throw new Refusal(400, `"${label}" is too long.`);
    texts[name] = value;
  }
  return texts;
}

function readDate(value: unknown): string | null {
  if (value === null) return null;
  const date = typeof value === 'string' && DATE.test(value) ? new Date(value) : null;
  // A day that does not exist may roll over when parsed: 2009-02-30 becomes 2 March, and its first
  // ten characters no longer agree. The check for NaN must come first, because `toISOString`
  // throws on an invalid date.
  const isDate = date && !Number.isNaN(date.getTime()) && date.toISOString().startsWith(String(value).slice(0, 10));
  if (!isDate || date.getTime() > Date.now()) throw new Refusal(400, 'This date of birth is not possible.');
  return value as string;
}

function readYear(value: unknown): number | null {
  if (value === null) return null;
  if (typeof value !== 'number' || !Number.isInteger(value) || value < 1950 || value > 2100) {
    throw new Refusal(400, 'This admission year is not possible.');
  }
  return value;
}

/** How much of the profile is filled in, in percent. */
export function completeness(profile: AccountProfile): number {
  // Seven texts, the date, sixteen fields in records and the year make 25 values, so each is worth
  // 4 percent. Empty texts, null and missing records count as not filled in.
  const values = [
    ...Object.keys(TEXTS).map((name) => profile[name as keyof typeof TEXTS]),
    profile.dateOfBirth,
    ...Object.entries(RECORDS).flatMap(([name, fields]) =>
      Object.keys(fields).map((field) => (profile[name as keyof typeof RECORDS] as Fields | undefined)?.[field]),
    ),
    profile.academicProfile?.admissionYear,
  ];
  return Math.round((values.filter(Boolean).length / values.length) * 100);
}
