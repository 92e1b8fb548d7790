/*
 * Runs the review routes against the seeded reviews, each test as one signed-in person. `send`
 * gives the raw response, while `call` gives the unwrapped data and throws an error that names the
 * status. The tests that write compare a reply with what an earlier call returned, so the order of
 * calls inside them matters.
 */
import { expect, test } from 'vitest';
import type { Review, ReviewSummary } from '#/lib/reviews/records';
import { visit } from '../testVisit';

interface Page {
  summary: ReviewSummary;
  items: Review[];
  total: number;
}

test('anybody reads the reviews, page by page, in either order', async () => {
  const { send } = await visit('u-musa');
  const read = async (query: string): Promise<Page> =>
    (await (await send('GET', `/reviews/extension/cbt?${query}`, undefined, {} as never)).json()).data;
  const first = await read('page=1&pageSize=20&sort=helpful');
  const second = await read('page=2&pageSize=20&sort=helpful');
  expect(first.summary).toMatchObject({ count: 31, mine: null });
  // The summary counts 31 ratings, but only the 24 with a text are listed: 20 on the first page
  // and 4 on the second.
  expect([first.items.length, second.items.length, first.total]).toEqual([20, 4, 24]);
  // 24 different ids prove that the pages neither overlap nor leave a review out.
  expect(new Set([...first.items, ...second.items].map(({ id }) => id)).size).toBe(24);
  const [newest, next] = (await read('sort=recent')).items;
  expect(newest!.updatedAt > next!.updatedAt).toBe(true);
  expect((await read('')).items[0]!.helpful).toBeGreaterThan(newest!.helpful);
  expect(await (await send('GET', '/reviews/extension/unheard-of')).json()).toMatchObject({ data: { total: 0 } });
});

test('a rating keeps the text, an empty text removes it, and deleting removes both', async () => {
  const { call } = await visit('u-musa');
  const put = (body: object) => call<{ summary: ReviewSummary }>('PUT', '/reviews/extension/science-labs', body);
  const page = () => call<Page>('GET', '/reviews/extension/science-labs');
  await put({ stars: 2, body: ' Good glass. ' });
  const { summary } = await put({ stars: 4 });
  // The second rating replaces the first, so the count stays at 4 instead of growing to 5. The
  // text comes back trimmed although this request sent none.
  expect(summary).toMatchObject({ count: 4, average: 4.5, mine: { stars: 4, body: 'Good glass.' } });
  expect((await page()).items.find(({ mine }) => mine)).toMatchObject({ stars: 4, userName: 'Musa Finch' });
  await put({ stars: 4, body: '' });
  expect(await page()).toMatchObject({ total: 2, summary: { count: 4 } });
  expect(await call('DELETE', '/reviews/extension/science-labs')).toMatchObject({ summary: { count: 3, mine: null } });
  // Each body breaks one rule: above five stars, not a whole number, one character over the limit.
  for (const body of [{ stars: 6 }, { stars: 2.5 }, { stars: 3, body: 'x'.repeat(2001) }]) {
    await expect(put(body)).rejects.toThrow('400');
  }
});

test('a vote sent again is taken back, and nobody votes on their own review', async () => {
  const { call } = await visit('u-bisi');
  const { items } = await call<Page>('GET', '/reviews/extension/cbt');
  const own = items.find(({ mine }) => mine)!;
  const [other] = items.filter(({ mine }) => !mine);
  const vote = (id: string, value: number) => call<Review>('POST', `/reviews/${id}/vote`, { value });
  expect(await vote(other!.id, 1)).toMatchObject({ helpful: other!.helpful + 1, myVote: 1 });
  // Switching from 1 to -1 moves the one vote, so `helpful` falls back to where it began. The
  // repeated -1 below then removes it, which brings `notHelpful` back too.
  expect(await vote(other!.id, -1)).toMatchObject({ helpful: other!.helpful, myVote: -1 });
  expect(await vote(other!.id, -1)).toMatchObject({ notHelpful: other!.notHelpful, myVote: 0 });
  await expect(vote(own.id, 1)).rejects.toThrow('403');
  // Plain objects inherit a member of this name; looking up a review by id must not find it.
  await expect(vote('constructor', 1)).rejects.toThrow('404');
});
