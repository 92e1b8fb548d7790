/*
 * Checks what readForm makes of a form in which one field was retyped: the smallest patch for the
 * server, or the refusal given instead. Each case starts from the draft of one stored profile, so
 * a key missing from the expected patch proves that an untouched field is not sent.
 */
import { expect, test } from 'vitest';
import { draftOf, readForm } from './profileForm';

const profile = {
  firstName: 'Ada',
  lastName: 'Obi',
  gender: 'Female',
  dateOfBirth: '2009-03-05T00:00:00Z',
  address: { city: 'Enugu' },
  academicProfile: { admissionYear: 2023, level: 'SS3' },
};

test.each([
  ['one field of a record goes alone', { city: ' Lagos ' }, { patch: { address: { city: 'Lagos' } } }],
  ['a date is sent as a time', { dateOfBirth: '2009-04-01' }, { patch: { dateOfBirth: '2009-04-01T00:00:00Z' } }],
  ['an emptied date is taken away', { dateOfBirth: '' }, { patch: { dateOfBirth: null } }],
  ['a year is a number', { admissionYear: ' 2024' }, { patch: { academicProfile: { admissionYear: 2024 } } }],
  ['an emptied year is taken away', { admissionYear: '' }, { patch: { academicProfile: { admissionYear: null } } }],
  ['an emptied text is empty', { level: '' }, { patch: { academicProfile: { level: '' } } }],
  ['nothing changed', { city: 'Enugu' }, { patch: {} }],
  ['a blank name', { firstName: '  ' }, { refusal: 'First and last name are needed' }],
  ['another form of date', { dateOfBirth: '2009-4-1' }, { refusal: 'Date of birth as YYYY-MM-DD' }],
  ['no year', { admissionYear: 'soon' }, { refusal: 'Admission year must be a year' }],
])('%s', (_, typed, expected) => {
  // The typed texts are spread last; the other way round the stored texts would win and nothing
  // would seem changed.
  expect(readForm({ ...draftOf(profile), ...typed }, profile)).toEqual(expected);
});
