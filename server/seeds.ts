/*
 * Builds the data of a new server: three accounts, letters for one of them, a class to call, and
 * what the exam, account and review seeds add. `seedData` turns ages in hours into dates counted
 * back from one `now`, which it also hands to the other seeds, so that all of them agree. The
 * constants below are read when it is called, so that must not happen before this module has
 * loaded.
 */
import { randomBytes } from 'node:crypto';
import type { InboxLetter } from '#/lib/inbox/letters';
import { seedAccounts } from './account/seeds';
import { seedExams } from './exams/seeds';
import { seedReviews } from './reviews/seeds';
import type { Account, ServerData } from './store';

const HOUR = 3_600_000;

/** What a new server starts with. People and their data are invented; dates count from now. */
export function seedData(now = Date.now()): ServerData {
  const hoursAgo = (hours: number) => new Date(now - hours * HOUR).toISOString();
  // The secret is drawn anew at each call, so access tokens signed with an earlier one don't
  // verify. Parts spread in further down replace entries of the same name above them.
  return {
    secrets: { tokens: randomBytes(32).toString('base64url') },
    accounts: Object.fromEntries(ACCOUNTS.map((account) => [account.id, account])),
    sessions: {},
    config: {
      extensions: { cbt: { available: true, note: null }, 'science-labs': { available: true, note: null } },
      guestMode: true,
      announcement: { text: 'Local server: data here is invented.', until: null, url: null },
    },
    letters: { 'u-bisi': LETTERS.map(({ hours, ...letter }) => ({ ...letter, createdAt: hoursAgo(hours) })) },
    pushTokens: {},
    pushPrefs: {},
    ...seedExams(now),
    invites: {
      // A class with people in it, so that calling one can be tried.
      CLASS2: {
        hostId: 'u-tola',
        drawingName: 'Motion and forces',
        drawingId: null,
        blocked: [],
        subscribers: ['u-bisi', 'u-musa'],
      },
    },
    ...seedAccounts(now),
    ...seedReviews(now),
  };
}

/**
 * The email is built from the first name alone, so two people with the same first name would share
 * one. It must stand above `ACCOUNTS`, which calls it while the module loads.
 */
const account = (id: string, name: string, image: string | null = null): Account => ({
  id,
  name,
  email: `${name.split(' ')[0]!.toLowerCase()}@example.test`,
  image,
  provider: 'google',
});

/**
 * Letters and invites refer to these ids as plain text, so a changed id has to be changed there
 * too.
 */
const ACCOUNTS = [
  account('u-tola', 'Tola Reed', '/static/portraits/tola.png'),
  account('u-bisi', 'Bisi Lark', '/static/portraits/bisi.png'),
  account('u-musa', 'Musa Finch'),
];

/**
 * `hours` is the letter's age and is taken out again when `createdAt` is set: 26 means 93,600,000
 * ms before `now`.
 */
const LETTERS: (Omit<InboxLetter, 'createdAt'> & { hours: number })[] = [
  {
    id: 'letter-class',
    title: 'Class starts soon',
    body: 'Tola Reed opens the room in ten minutes.',
    type: 'collab',
    link: null,
    read: false,
    hours: 1,
  },
  {
    id: 'letter-sign-in',
    title: 'New sign-in',
    body: 'Your account was used on a new device.',
    type: 'system',
    link: null,
    read: false,
    hours: 5,
  },
  {
    id: 'letter-result',
    title: 'Your result is ready',
    body: 'Motion and forces: see how you did.',
    type: 'cbt',
    link: 'cbt/MOTION',
    read: false,
    hours: 26,
  },
  {
    id: 'letter-welcome',
    title: 'Welcome to Vyn',
    body: 'Draw, learn and work together on one canvas.',
    type: 'admin',
    link: null,
    read: true,
    hours: 72,
  },
];
