/*
 * Builds the reviews that a store can begin with, from two tables of short rows, one for each
 * reviewed thing. Each row becomes a full stored review: its age is counted back from the given
 * time, its vote counts become single votes, and its name leads to an account or a made-up reader
 * id. The result is keyed by review id, and the same time gives the same data.
 */
import type { ServerData } from '../store';
import type { StoredReview } from './records';

const HOUR = 3_600_000;

/** Stars, hours ago, votes for and against, and the text, if any. */
type Seed = readonly [name: string, stars: number, hours: number, helpful: number, not: number, text?: string];

/**
 * A row's place goes into its review's id, so a row put in between shifts the ids after it. For
 * display the order means little, since lists are sorted by time or votes: Bisi Lark stands late
 * but, at 26 hours, is the newest. Rows without text count towards the average and are not listed.
 */
const TESTS: readonly Seed[] = [
  [
    'Ada Finch',
    5,
    30,
    18,
    1,
    'I solve every question in ink right beside it. My working is still there when I check the answers.',
  ],
  ['Kola Wren', 5, 52, 15, 0, 'The timer made me faster. Two weeks ago I never got to question 40.'],
  ['Zainab Heron', 4, 75, 12, 1, 'Very good explanations in Physics. I would like more Government questions.'],
  ['Emeka Swift', 5, 90, 11, 0, 'Works on my old phone, and it kept my answers when the battery died.'],
  [
    'Funke Dove',
    4,
    120,
    9,
    0,
    'I use it with my SS2 class: everybody sits the test, then we go through the review together.',
  ],
  ['Ibrahim Crane', 3, 133, 8, 2, 'Good, but the list of subjects is long to scroll.'],
  ['Ngozi Teal', 5, 150, 7, 0, 'The tutor explained moments to me in three sentences. I finally see it.'],
  ['Tunde Rook', 4, 171, 7, 1, 'Practice mode is what I open every evening.'],
  ['Amina Starling', 5, 190, 6, 0, 'Formulas are clear even on a small screen.'],
  ['Chidi Martin', 2, 214, 6, 4, 'My first test did not open until I updated the app. Fine since then.'],
  ['Yewande Plover', 5, 240, 5, 0, 'Seeing how long I spent on each question changed how I revise.'],
  ['Sani Kestrel', 4, 262, 5, 0, 'Flagging questions and coming back to them is just like the real exam.'],
  ['Blessing Tern', 5, 300, 4, 0, 'My daughter studies without being told to.'],
  ['Uche Robin', 4, 330, 4, 1, 'Please add dark paper for the questions too.'],
  ['Halima Gull', 5, 365, 3, 0, 'Simple to join: my teacher gave us a code and we were in.'],
  ['Segun Hawk', 3, 400, 3, 1, 'Chemistry needs more calculation questions.'],
  ['Ify Sparrow', 5, 444, 3, 0, 'I passed my mock with 71. Thank you.'],
  ['Musa Egret', 4, 490, 2, 0, 'The countdown stays in sight without shouting at me.'],
  ['Rita Lapwing', 5, 540, 2, 0, 'Retaking a test with the questions shuffled is very useful.'],
  ['Obinna Quail', 4, 600, 1, 0, 'Good for group study. We each take a subject.'],
  ['Hauwa Ibis', 5, 660, 1, 0, 'Clear, quick, no advertisements.'],
  ['Dayo Falcon', 1, 720, 1, 5, 'I wanted games.'],
  ['Simi Oriole', 4, 800, 0, 0, 'English passages are well chosen.'],
  [
    'Bisi Lark',
    4,
    26,
    2,
    0,
    'The review of each answer is the best part. I learned more from my mistakes than from my notes.',
  ],
  ['Kunle Jay', 5, 100, 0, 0],
  ['Aisha Pipit', 5, 200, 0, 0],
  ['Femi Swan', 4, 280, 0, 0],
  ['Grace Avocet', 5, 350, 0, 0],
  ['Hassan Bunting', 3, 420, 0, 0],
  ['Nkechi Curlew', 5, 510, 0, 0],
  ['Wale Dunlin', 4, 700, 0, 0],
];

const LABS: readonly Seed[] = [
  ['Tola Reed', 5, 48, 3, 0, 'I drew the whole distillation for my worksheet in five minutes, and the joints fit.'],
  ['Emeka Swift', 4, 96, 1, 0, 'The liquid stays level when I tilt the flask!'],
  ['Ada Finch', 5, 160, 0, 0],
];

/**
 * Keyed by the exact name in the tables; these reviewers get a fixed user id and a picture.
 */
const ACCOUNTS: Readonly<Record<string, readonly [id: string, picture: string]>> = {
  'Bisi Lark': ['u-bisi', '/static/portraits/bisi.png'],
  'Tola Reed': ['u-tola', '/static/portraits/tola.png'],
};

export function seedReviews(now: number): Pick<ServerData, 'reviews'> {
  const review = (target: string, [name, stars, hours, helpful, not, body]: Seed, at: number): StoredReview => {
    // Other names get a one-item array, so the picture falls back to null. Ada Finch becomes
    // `reader-ada-finch` in both tables, one person with two reviews. Only the first space is
    // replaced, which is enough for a name of two words.
    const [userId, userAvatar = null] = ACCOUNTS[name] ?? [`reader-${name.toLowerCase().replace(' ', '-')}`];
    const written = new Date(now - hours * HOUR).toISOString();
    // The first voters are for, the rest against: 18 and 1 give `voter-0` to `voter-17` a 1 and
    // `voter-18` a -1. Each voter needs a name of their own, as votes are kept by user.
    const votes = Array.from({ length: helpful + not }, (_, i) => [`voter-${i}`, i < helpful ? 1 : -1] as const);
    return {
      id: `${target.replace('/', '-')}-${at}`,
      target,
      userId,
      userName: name,
      userAvatar,
      stars,
      body: body ?? null,
      votes: Object.fromEntries(votes),
      createdAt: written,
      updatedAt: written,
    };
  };
  // Places start from 0 in each table; the target in the id keeps `extension-cbt-0` apart from
  // `extension-science-labs-0`. Two equal ids would leave only the later review.
  const reviews = [
    ...TESTS.map((seed, at) => review('extension/cbt', seed, at)),
    ...LABS.map((seed, at) => review('extension/science-labs', seed, at)),
  ];
  return { reviews: Object.fromEntries(reviews.map((one) => [one.id, one])) };
}
