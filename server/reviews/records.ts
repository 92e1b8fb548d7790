/*
 * Turns stored reviews into what one reader gets to see: a summary with average, histogram and
 * their own review, and a sorted list of those with text. The reader may be null, and then owns
 * nothing and has cast no vote. Nothing here changes the stored reviews.
 */
import type { Review, ReviewSort, ReviewSummary, StarHistogram } from '#/lib/reviews/records';
import type { Account } from '../store';

/** One person's rating of a thing, and what they wrote with it. */
export interface StoredReview {
  id: string;
  /** Kind and id of the thing. */
  target: string;
  userId: string;
  /** As of the last change: an account may be gone by now. */
  userName: string;
  userAvatar: string | null;
  stars: number;
  body: string | null;
  /** By user. */
  votes: Record<string, 1 | -1>;
  createdAt: string;
  updatedAt: string;
}

type Reader = Pick<Account, 'id'> | null;

export function summaryOf(reviews: readonly StoredReview[], reader: Reader): ReviewSummary {
  const histogram: StarHistogram = { _1: 0, _2: 0, _3: 0, _4: 0, _5: 0 };
  // Stars must be whole, from 1 to 5: 4 counts under `_4`, while 6 would add a key holding NaN.
  for (const { stars } of reviews) histogram[`_${stars}` as keyof StarHistogram] += 1;
  const sum = reviews.reduce((all, { stars }) => all + stars, 0);
  const own = reviews.find(({ userId }) => userId === reader?.id);
  // Rounded to two decimals: 5, 4 and 4 make 1300 / 3, so 433, so 4.33. No reviews give 0, not
  // NaN.
  return {
    average: reviews.length ? Math.round((100 * sum) / reviews.length) / 100 : 0,
    count: reviews.length,
    histogram,
    mine: own ? { id: own.id, stars: own.stars, body: own.body, updatedAt: own.updatedAt } : null,
  };
}

export function votesOf({ votes }: StoredReview, reader: Reader): Pick<Review, 'helpful' | 'notHelpful' | 'myVote'> {
  const all = Object.values(votes);
  const helpful = all.filter((vote) => vote === 1).length;
  // Both no reader and no vote end as 0.
  return { helpful, notHelpful: all.length - helpful, myVote: (reader && votes[reader.id]) ?? 0 };
}

/** The written ones as a reader sees them. */
export function listed(reviews: readonly StoredReview[], reader: Reader, sort: ReviewSort): Review[] {
  const written = reviews.flatMap((review) => {
    const { id, userId, userName, userAvatar, stars, body, createdAt, updatedAt } = review;
    const mine = userId === reader?.id;
    if (!body) return [];
    return { id, userId, userName, userAvatar, stars, body, ...votesOf(review, reader), mine, createdAt, updatedAt };
  });
  // ISO times in UTC sort as text. `flatMap` made a new array, so sorting in place leaves the
  // caller's alone.
  const newestFirst = written.sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  const worth = ({ helpful, notHelpful }: Review) => helpful - notHelpful;
  // Sorting is stable, so equal worth stays newest first.
  return sort === 'recent' ? newestFirst : newestFirst.sort((a, b) => worth(b) - worth(a));
}
