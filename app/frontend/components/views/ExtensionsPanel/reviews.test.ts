/*
 * Drives the reviews store against a test server that answers by method and path, then reads the
 * stored target back. Before each test the server is started anew, the targets are emptied and
 * 'ada' becomes the owner, so a test adds just the answers it needs. Where order matters, `later`
 * holds a reply back while something else happens. The tests at the end check the texts for times,
 * counts and failures, without a request.
 */
import { beforeEach, expect, test } from 'vitest';
import { ApiError } from '#/lib/api';
import type { Review, ReviewSummary } from '#/lib/reviews/records';
import { leaveNothing, setOwner } from '#/state/session/ownedStore';
import { later, refuse, startTestServer } from '../AccountDialog/testServer';
import {
  deleteMyReview,
  EMPTY_SUMMARY,
  loadReviews,
  rateTarget,
  reviewsStore,
  submitReview,
  voteReview,
} from './reviewsStore';
import { errText, formatCount, timeAgo } from './reviewTexts';

const PATH = '/reviews/extension/cbt';
/**
 * Has to match the address that loadNow builds to the letter, order of parameters included, as it
 * serves both as the key of an answer and as the expected request.
 */
const page = (number: number, sort = 'helpful') => `GET ${PATH}?page=${number}&pageSize=20&sort=${sort}`;
const review = (id: string, more: Partial<Review> = {}): Review => ({
  id,
  userId: id,
  userName: id,
  userAvatar: null,
  stars: 3,
  body: 'Good.',
  helpful: 2,
  notHelpful: 0,
  myVote: 0,
  mine: false,
  createdAt: '',
  updatedAt: '',
  ...more,
});
/**
 * Ids run on from `from`: some(20, 19) gives r19 to r38.
 */
const some = (count: number, from = 0) => Array.from({ length: count }, (_, i) => review(`r${from + i}`));
/**
 * One rating of 2, the own one, and one of 4 make the average of 3, so a changed rating can be
 * worked out by hand.
 */
const summary: ReviewSummary = {
  ...EMPTY_SUMMARY,
  average: 3,
  count: 2,
  histogram: { ...EMPTY_SUMMARY.histogram, _2: 1, _4: 1 },
  mine: { id: 'own', stars: 2, body: 'Old words', updatedAt: '' },
};

let server: ReturnType<typeof startTestServer>;
beforeEach(() => {
  server = startTestServer({ [page(1)]: { summary, items: some(20), total: 45 } });
  leaveNothing();
  reviewsStore.set('targets', {});
  setOwner('ada');
});
const state = () => reviewsStore.get('targets')['extension/cbt']!;

test('a wish during a load is fulfilled after it, and the same wish joins it', async () => {
  const first = later();
  // Held back, so that the next calls find this load still running.
  server.answers[page(1)] = first.answer;
  server.answers[page(1, 'recent')] = { summary, items: some(1), total: 1 };
  const loads = [loadReviews('extension', 'cbt'), loadReviews('extension', 'cbt')];
  loads.push(loadReviews('extension', 'cbt', { sort: 'recent' }));
  first.give({ summary, items: some(20), total: 45 });
  await Promise.all(loads);
  // Three calls, two requests: the second call joined the first, the third waited for it.
  expect(server.asked()).toEqual([page(1), page(1, 'recent')]);
  expect([state().sort, state().items.length, reviewsStore.get('loading')]).toEqual(['recent', 1, '']);
});

test('the next page joins the list as it stands then: a vote cast meanwhile stays', async () => {
  await loadReviews('extension', 'cbt');
  const second = later();
  server.answers[page(2)] = second.answer;
  const load = loadReviews('extension', 'cbt', { more: true });
  server.answers['POST /reviews/r0/vote'] = { helpful: 3, notHelpful: 0, myVote: 1 };
  await voteReview('extension', 'cbt', 'r0', 1);
  // Repeats r19, which the first page already held, so 20 + 19 = 39 reviews remain. The vote on r0
  // came between request and reply and has to survive the merge.
  second.give({ summary, items: some(20, 19), total: 45 });
  await load;
  expect([state().items.length, state().items[0]!.myVote]).toEqual([39, 1]);
});

test('a rating shows at once, also on the own review, and is put back when the server refuses', async () => {
  server.answers[page(1)] = { summary, items: [review('own', { mine: true, stars: 2 })], total: 1 };
  await loadReviews('extension', 'cbt');
  const answer = later();
  server.answers[`PUT ${PATH}`] = answer.answer;
  const rating = rateTarget('extension', 'cbt', 4);
  // The old 2 gives way to the 4: (3 × 2 − 2 + 4) / 2 = 4, with the count still 2.
  expect(state().summary).toMatchObject({ average: 4, count: 2, histogram: { _2: 0, _4: 2 }, mine: { stars: 4 } });
  expect(state().items[0]!.stars).toBe(4);
  answer.give(refuse(500)());
  await expect(rating).rejects.toThrow();
  // The refusal brings back the old summary and the old stars on the own review.
  expect([state().summary, state().items[0]!.stars]).toEqual([summary, 2]);
});

test('the number of reviews follows the own text, whether its page is loaded or not', async () => {
  await loadReviews('extension', 'cbt');
  // The first page holds r0 to r19, so the own review is not among the loaded ones although the
  // summary knows of its text.
  const written = { id: 'own', stars: 2, body: 'New words', updatedAt: '2027' };
  const mine = { ...summary, mine: { ...written } };
  server.answers[`PUT ${PATH}`] = { summary: mine, review: written };
  await submitReview('extension', 'cbt', 2, 'New words');
  // 'Old words' were already counted, so the total stays 45, while the own review is put in front
  // of the list.
  expect([state().total, state().items[0]!.userName]).toEqual([45, 'You']);
  server.answers[`DELETE ${PATH}`] = { summary: { ...summary, mine: null } };
  await deleteMyReview('extension', 'cbt');
  // One text less in the total, and 21 loaded reviews fall back to 20.
  expect([state().total, state().items.length]).toEqual([44, 20]);
  await submitReview('extension', 'cbt', 2, 'New words');
  // After the deletion there is no own text, so this one counts as new.
  expect(state().total).toBe(45);
});

test('the next person on this phone finds neither stars, review nor votes of the last one', async () => {
  const items = [review('own', { mine: true }), review('r1', { myVote: 1 })];
  server.answers[page(1)] = { summary, items, total: 2 };
  await loadReviews('extension', 'cbt');
  setOwner('musa');
  // The count stays 2, as the ratings still exist on the server; only what belongs to 'ada' is
  // gone.
  expect(state()).toMatchObject({ summary: { count: 2, mine: null }, items: [{ id: 'r1', myVote: 0 }] });
});

test('an id leads to no other address', async () => {
  // The server has no answer for this path, so the load may fail; what matters is the address it
  // asked for, in which slash and question mark are encoded.
  await loadReviews('extension', '../users?x=').catch(() => {});
  expect(server.asked()).toEqual([`GET /reviews/extension/..%2Fusers%3Fx%3D?page=1&pageSize=20&sort=helpful`]);
});

const MINUTE = 60_000;
// The first age is negative, a time one minute ahead of this clock.
test.each([
  [-MINUTE, 'just now'],
  [59_000, 'just now'],
  [61_000, '1 min ago'],
  [25 * 60 * MINUTE, '1 day ago'],
  [45 * 24 * 60 * MINUTE, '1 month ago'],
  [400 * 24 * 60 * MINUTE, '1 yr ago'],
])('%i ms ago is "%s"', (age, text) => expect(timeAgo(new Date(Date.now() - age).toISOString())).toBe(text));

test('counts and failures in words', () => {
  expect([999, 1000, 9999, 12_500].map(formatCount)).toEqual(['999', '1.0k', '10.0k', '13k']);
  // Builds the error as a failed request would: message with status prefix, status, and a body or
  // none.
  const told = (status: number, message: string, body: object | null = null) =>
    errText(new ApiError(message, status, body as never));
  expect(told(400, 'API 400 x', { message: ' Too many reviews ' })).toBe('Too many reviews');
  expect(told(401, 'API 401 Unauthorized')).toBe('Please sign in again.');
  expect(told(500, 'API 500 Server trouble')).toBe('Server trouble');
  expect(told(500, 'API 500 ')).toBe('Request failed (500).');
  expect(errText(new TypeError('fetch failed'))).toBe('Network error — check your connection.');
});
