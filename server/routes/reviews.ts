/*
 * Lists, writes, deletes and votes on reviews, which live in one record by id and point to their
 * subject through a `kind/id` target. Reading is open to everybody, while the other routes pass
 * `isSignedIn` first. Changes build a new review and hand it to `keep`; summaries are then worked
 * out afresh from `data`, so a reply already contains the change it answers.
 */
import { randomBytes } from 'node:crypto';
import { Hono } from 'hono';
import { fullAddress, Refusal, readBody, reply } from '../replies';
import { listed, type StoredReview, summaryOf, votesOf } from '../reviews/records';
import { requireAccount, type Sessions, type SignedIn } from '../sessions';
import type { Store } from '../store';

const LONGEST_TEXT = 2000;
const LARGEST_PAGE = 100;

/** Ratings and written reviews of anything that has a kind and an id. Reading them needs no account. */
export function reviewRoutes({ data, keep }: Store, sessions: Sessions) {
  const routes = new Hono<SignedIn>();
  const isSignedIn = requireAccount(sessions);
  const reviewsOf = (target: string) => Object.values(data.reviews).filter((review) => review.target === target);

  routes.get('/:kind/:id', async (c) => {
    const header = c.req.header('Authorization');
    // Without a header the reader is null and sees no review as their own. A header that names no
    // open session makes `accountOf` throw, so the request fails instead of being read as a
    // stranger's.
    const reader = header ? await sessions.accountOf(header) : null;
    const { page, pageSize, sort } = c.req.query();
    // Nothing, text and 0 become 20; the rest is cut to a whole number from 1 to 100, so -5 gives
    // 1 and 500 gives 100.
    const size = Math.min(Math.max(Math.floor(Number(pageSize)) || 20, 1), LARGEST_PAGE);
    // Pages count from 1: page 3 of size 20 starts at index 40, and a page past the end is an
    // empty list.
    const first = (Math.max(Math.floor(Number(page)) || 1, 1) - 1) * size;
    const reviews = reviewsOf(targetOf(c.req.param()));
    const all = listed(reviews, reader, sort === 'recent' ? 'recent' : 'helpful');
    const items = all
      .slice(first, first + size)
      .map((review) => ({ ...review, userAvatar: fullAddress(c, review.userAvatar) }));
    return reply(c, { summary: summaryOf(reviews, reader), items, total: all.length });
  });

  routes.put('/:kind/:id', isSignedIn, async (c) => {
    const { account } = c.var;
    const target = targetOf(c.req.param());
    const { stars, body } = await readBody(c);
    // The integer check also turns away text such as "4", which is what makes the casts to number
    // hold.
    if (!Number.isInteger(stars) || (stars as number) < 1 || (stars as number) > 5) {
      throw new Refusal(400, 'A rating is one to five stars.');
    }
    // The length is measured before trimming. Null is refused as well; only leaving `body` out
    // means that the text stays.
    if (body !== undefined && (typeof body !== 'string' || body.length > LONGEST_TEXT)) {
      throw new Refusal(400, `A review has at most ${LONGEST_TEXT} characters.`);
    }
    const now = new Date().toISOString();
    // There is no `await` from here to `keep`, so two requests of one account can't both find
    // nothing and store two reviews for the same target.
    const own = reviewsOf(target).find(({ userId }) => userId === account.id);
    const review: StoredReview = {
      ...(own ?? {
        id: randomBytes(12).toString('hex'),
        target,
        userId: account.id,
        body: null,
        votes: {},
        createdAt: now,
      }),
      userName: account.name ?? '',
      userAvatar: account.image ?? null,
      stars: stars as number,
      // A mere rating leaves the text as it is.
      ...(typeof body === 'string' && { body: body.trim() || null }),
      updatedAt: now,
    };
    keep({ reviews: { [review.id]: review } });
    return reply(c, {
      summary: summaryOf(reviewsOf(target), account),
      review: { id: review.id, stars: review.stars, body: review.body ?? '', updatedAt: now },
    });
  });

  routes.delete('/:kind/:id', isSignedIn, (c) => {
    const target = targetOf(c.req.param());
    const own = reviewsOf(target).filter(({ userId }) => userId === c.var.account.id);
    keep({ reviews: Object.fromEntries(own.map(({ id }) => [id, null])) });
    return reply(c, { summary: summaryOf(reviewsOf(target), c.var.account) });
  });

  routes.post('/:id/vote', isSignedIn, async (c) => {
    const { account } = c.var;
    const { value } = await readBody(c);
    const id = c.req.param('id');
    const review = data.reviews[id];
    if (!review) throw new Refusal(404, 'This review is gone.');
    if (review.userId === account.id) throw new Refusal(403, "You can't vote on your own review.");
    if (value !== 1 && value !== -1) throw new Refusal(400, 'A review is helpful or not.');
    // Splits the reader's own vote from the rest without touching the stored review. With 1
    // present, another 1 leaves just `others`, while -1 takes its place; with none present, the
    // vote is added.
    const { [account.id]: present, ...others } = review.votes;
    // The present vote, sent again, is taken back.
    const votes: StoredReview['votes'] = present === value ? others : { ...others, [account.id]: value };
    const voted = { ...review, votes };
    keep({ reviews: { [id]: voted } });
    return reply(c, votesOf(voted, account));
  });

  return routes;
}

/**
 * Neither part may contain a slash, so two different pairs can't end up as the same target.
 */
function targetOf({ kind, id }: { kind: string; id: string }): string {
  if (![kind, id].every((part) => /^[\w-]{1,60}$/.test(part)))
    throw new Refusal(400, 'Nothing of that name can be rated.');
  return `${kind}/${id}`;
}
