/*
 * Makes the account data that the server starts with, for three people at different stages. Times
 * and exam years are reckoned from the moment passed in. The records and results come from the
 * same functions that "read" slips and report cards, and the choices pass through `choiceOf`, so
 * an id missing from the list of institutions would throw here.
 */
import type { InstitutionChoice } from '#/lib/account/enrollment';
import type { AccountProfile } from '#/lib/account/profile';
import type { ServerData } from '../store';
import { choiceOf } from './choices';
import { readReportCard, readSlip } from './slips';

type AccountData = Pick<ServerData, 'profiles' | 'preferences' | 'enrollments' | 'results' | 'choices' | 'files'>;

/** Bisi has a history, Tola a name, and Musa starts with nothing. */
export function seedAccounts(now: number): AccountData {
  const date = new Date(now);
  // A month is taken as 30 days, so 26 months are 780 days.
  const monthsAgo = (months: number) => new Date(now - months * 30 * 24 * 3_600_000).toISOString();
  const slip = readSlip(date.getFullYear(), 'Bisi Lark');
  const card = readReportCard(date, 'Bisi Lark');
  // Has a fixed id, unlike the other two records, and no results while it is pending.
  const waec = { id: 'waec-bisi', type: 'waec', examYear: String(date.getFullYear()), examType: 'May/June' } as const;
  return {
    profiles: {
      'u-tola': { firstName: 'Tola', lastName: 'Reed', points: 2310, rank: 4, accountCreated: monthsAgo(26) },
      'u-bisi': { ...BISI, points: 1240, rank: 12, accountCreated: monthsAgo(14) },
      'u-musa': { accountCreated: date.toISOString() },
    },
    preferences: {},
    enrollments: { 'u-bisi': [slip.record, { ...waec, status: 'pending' }, card.record] },
    results: { 'u-bisi': [...slip.results, ...card.results] },
    choices: {
      'u-bisi': [choiceOf(1, 'lcu', 'lcu-csc'), choiceOf(2, 'shp', 'shp-eee')] as InstitutionChoice[],
    },
    files: {},
  };
}

/**
 * Read only when `seedAccounts` is called, so it may stand below it. Five of the 25 counted fields
 * are missing, among them the middle name and the postal code, so `completeness` gives 80.
 */
const BISI: AccountProfile = {
  firstName: 'Bisi',
  lastName: 'Lark',
  phone: '+234 800 000 0000',
  dateOfBirth: '2009-03-05T00:00:00Z',
  gender: 'Female',
  nationality: 'Nigerian',
  stateOfOrigin: 'Ogun',
  address: { street: '12 Palm Street', city: 'Abeokuta', state: 'Ogun', country: 'Nigeria' },
  emergencyContact: { name: 'Kemi Lark', relationship: 'Mother', phone: '+234 800 000 0001' },
  academicProfile: {
    institutionName: 'Palm Grove Secondary School',
    department: 'Science',
    course: 'Sciences',
    level: 'SS3',
    admissionYear: 2023,
    studentId: 'PG-0412',
  },
};
