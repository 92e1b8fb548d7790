import type { AccountProfile } from '#/lib/account/profile';
import { Refusal } from '../replies';

/** The fields that people fill in themselves; nested ones belong to a record of that name. */
const TEXTS = ['firstName', 'middleName', 'lastName', 'phone', 'gender', 'nationality', 'stateOfOrigin'] as const;
const RECORDS = {
  address: ['street', 'city', 'state', 'country', 'postalCode'],
  emergencyContact: ['name', 'relationship', 'phone', 'email'],
  academicProfile: ['institutionName', 'faculty', 'department', 'course', 'level', 'expectedGraduation', 'studentId'],
} as const;
const LONGEST = 200;

type Fields = Record<string, unknown>;
const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Lays the changed fields over the profile; what it does not know it leaves out. */
export function patchProfile(profile: AccountProfile, patch: Fields): AccountProfile {
  const next: AccountProfile = { ...profile, ...textsOf(patch, TEXTS) };
  if ('dateOfBirth' in patch) next.dateOfBirth = readDate(patch.dateOfBirth);
  for (const [name, fields] of Object.entries(RECORDS)) {
    const part = patch[name];
    if (!isRecord(part)) continue;
    const key = name as keyof typeof RECORDS;
    next[key] = { ...profile[key], ...textsOf(part, fields) };
    if (key === 'academicProfile' && 'admissionYear' in part) {
      next.academicProfile = { ...next.academicProfile, admissionYear: readYear(part.admissionYear) };
    }
  }
  return next;
}

function textsOf(from: Fields, names: readonly string[]): Record<string, string> {
  const texts: Record<string, string> = {};
  for (const name of names) {
    const value = from[name];
    if (value === undefined) continue;
    if (typeof value !== 'string' || value.length > LONGEST) throw new Refusal(400, `"${name}" is too long.`);
    texts[name] = value;
  }
  return texts;
}

function readDate(value: unknown): string | null {
  if (value === null) return null;
  const date = typeof value === 'string' ? new Date(value) : null;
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
  const values = [
    ...TEXTS.map((name) => profile[name]),
    profile.dateOfBirth,
    ...Object.entries(RECORDS).flatMap(([name, fields]) =>
      fields.map((field) => (profile[name as keyof typeof RECORDS] as Fields | undefined)?.[field]),
    ),
    profile.academicProfile?.admissionYear,
  ];
  return Math.round((values.filter(Boolean).length / values.length) * 100);
}
