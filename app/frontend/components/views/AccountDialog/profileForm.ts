/*
 * Turns a stored profile into the texts of an edit form, and the edited texts back into a patch
 * that holds just the differences. One table of fields drives both directions: draftOf reads each
 * field's place in the profile, while readForm compares the form with a fresh draft, checks it and
 * writes the changed fields to the same places. Nothing is kept between calls, so readForm must
 * get the profile against which the changes are to be measured.
 */
import type { KeyboardTypeOptions } from 'react-native';
import type { AccountProfile, ProfilePatch } from '#/lib/account/profile';

type Part = 'address' | 'emergencyContact' | 'academicProfile';

interface ProfileField {
  label: string;
  /** The record it belongs to; without one, the profile itself. */
  part?: Part;
  /**
   * The key inside its record, not the key in the form: ecPhone and phone both have the name
   * phone, in different records.
   */
  name: string;
  placeholder?: string;
  keyboardType?: KeyboardTypeOptions;
  testID?: string;
}

interface FieldCard {
  title: string;
  description?: string;
  fields: Record<string, ProfileField>;
}

/** The form, card by card, each field under its name in the form. */
export const FIELD_CARDS: readonly FieldCard[] = [
  {
    title: 'Personal details',
    description: 'Your names as they appear on your exam registrations.',
    fields: {
      firstName: { label: 'First name', name: 'firstName', placeholder: 'First name', testID: 'pf-first' },
      lastName: { label: 'Last name', name: 'lastName', placeholder: 'Surname', testID: 'pf-last' },
      middleName: { label: 'Middle name', name: 'middleName', placeholder: 'Middle name' },
      phone: { label: 'Phone', name: 'phone', placeholder: '+234 …', keyboardType: 'phone-pad' },
      dateOfBirth: { label: 'Date of birth', name: 'dateOfBirth', placeholder: 'YYYY-MM-DD', keyboardType: 'numeric' },
      gender: { label: 'Gender', name: 'gender' },
      nationality: { label: 'Nationality', name: 'nationality', placeholder: 'Nigerian' },
      stateOfOrigin: { label: 'State of origin', name: 'stateOfOrigin', placeholder: 'Lagos' },
    },
  },
  {
    title: 'Address',
    fields: {
      street: { label: 'Street', part: 'address', name: 'street', placeholder: 'Street' },
      city: { label: 'City', part: 'address', name: 'city', placeholder: 'City' },
      state: { label: 'State', part: 'address', name: 'state', placeholder: 'State' },
      country: { label: 'Country', part: 'address', name: 'country', placeholder: 'Nigeria' },
      postalCode: {
        label: 'Postal code',
        part: 'address',
        name: 'postalCode',
        placeholder: '100001',
        keyboardType: 'numeric',
      },
    },
  },
  {
    title: 'Emergency contact',
    description: 'Who to reach if something happens during an exam or a class.',
    fields: {
      ecName: { label: 'Name', part: 'emergencyContact', name: 'name', placeholder: 'Full name' },
      ecRelationship: {
        label: 'Relationship',
        part: 'emergencyContact',
        name: 'relationship',
        placeholder: 'Parent, guardian…',
      },
      ecPhone: {
        label: 'Phone',
        part: 'emergencyContact',
        name: 'phone',
        placeholder: '+234 …',
        keyboardType: 'phone-pad',
      },
      ecEmail: {
        label: 'Email',
        part: 'emergencyContact',
        name: 'email',
        placeholder: 'name@example.com',
        keyboardType: 'email-address',
      },
    },
  },
  {
    title: 'Academic profile',
    description: 'Where you study now. Your exam enrollments live in the Enrollment tab.',
    fields: {
      institutionName: {
        label: 'Institution',
        part: 'academicProfile',
        name: 'institutionName',
        placeholder: 'School or university',
      },
      faculty: { label: 'Faculty', part: 'academicProfile', name: 'faculty', placeholder: 'Faculty' },
      department: { label: 'Department', part: 'academicProfile', name: 'department', placeholder: 'Department' },
      course: { label: 'Course', part: 'academicProfile', name: 'course', placeholder: 'Course of study' },
      level: { label: 'Level / class', part: 'academicProfile', name: 'level', placeholder: 'SS3, 200 level…' },
      admissionYear: {
        label: 'Admission year',
        part: 'academicProfile',
        name: 'admissionYear',
        placeholder: '2024',
        keyboardType: 'numeric',
      },
      expectedGraduation: {
        label: 'Expected graduation',
        part: 'academicProfile',
        name: 'expectedGraduation',
        placeholder: '2028',
      },
      studentId: {
        label: 'Student ID',
        part: 'academicProfile',
        name: 'studentId',
        placeholder: 'Matric / student number',
      },
    },
  },
];

/**
 * All cards flattened into one table. A form key used on two cards would lose its earlier field
 * here; the ec prefix keeps the contact's phone apart from the person's own.
 */
const FIELDS: Record<string, ProfileField> = Object.assign({}, ...FIELD_CARDS.map(({ fields }) => fields));

/** The form's texts, under the fields' names. */
export type ProfileDraft = Record<string, string>;

/**
 * Gives every field a text, also when there is no profile or a record is missing: the texts are
 * then empty, and a form can be filled and compared without further checks.
 */
export function draftOf(profile: AccountProfile | null): ProfileDraft {
  const textOf = ({ part, name }: ProfileField) => {
    const value = ((part ? profile?.[part] : profile) as Record<string, unknown> | null | undefined)?.[name];
    // Null, undefined and zero all become an empty text, the form's sign for no value.
    const text = value ? String(value) : '';
    // 2009-03-05T00:00:00Z becomes 2009-03-05, the form that readForm asks for; uncut, even an
    // untouched date would be refused.
    return name === 'dateOfBirth' ? text.slice(0, 10) : text;
  };
  return Object.fromEntries(Object.entries(FIELDS).map(([key, field]) => [key, textOf(field)]));
}

/** What the server needs to hear of a form, or why it can't be sent. */
export function readForm(
  draft: ProfileDraft,
  profile: AccountProfile | null,
): { patch: ProfilePatch } | { refusal: string } {
  const stored = draftOf(profile);
  // The raw texts are compared, so a city typed as Enugu with a space after it counts as changed
  // and goes out trimmed.
  const changed = Object.keys(FIELDS).filter((key) => draft[key] !== stored[key]);
  // Leading blanks are passed over, so " 2024" gives 2024, while "soon" gives NaN.
  const year = Number.parseInt(draft.admissionYear!, 10);
  if (!draft.firstName!.trim() || !draft.lastName!.trim()) return { refusal: 'First and last name are needed' };
  // An empty date passes, as it means removal. A filled one is checked even when it is untouched.
  if (draft.dateOfBirth && !/^\d{4}-\d{2}-\d{2}$/.test(draft.dateOfBirth)) {
    return { refusal: 'Date of birth as YYYY-MM-DD' };
  }
  // An empty year passes too and becomes null below; blanks alone are refused, since they parse to
  // NaN.
  if (changed.includes('admissionYear') && draft.admissionYear && Number.isNaN(year)) {
    return { refusal: 'Admission year must be a year' };
  }

  const patch: Record<string, unknown> = {};
  for (const key of changed) {
    const { part, name } = FIELDS[key]!;
    let value: string | number | null = draft[key]!.trim();
    // Midnight UTC is put back, and draftOf cuts it off again on the next read, so the day
    // survives the round trip.
    if (key === 'dateOfBirth') value = value ? `${value}T00:00:00Z` : null;
    if (key === 'admissionYear') value = value ? year : null;
    // Earlier changes to the same record are spread first: city and then state give one address
    // with both. For the first change there is nothing to spread yet, which adds no keys.
    if (part) patch[part] = { ...(patch[part] as object), [name]: value };
    else patch[name] = value;
  }
  return { patch };
}
