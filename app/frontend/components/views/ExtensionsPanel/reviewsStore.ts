/** Ratings and written reviews of things in the app, as the server last told them. */
import { ApiError, apiJson, pathPart } from '#/lib/api';
import { histogramKey, type Review, type ReviewSort, type ReviewSummary } from '#/lib/reviews/records';
import { createOwnedStore, rememberOwner } from '#/state/session/ownedStore';

/**
 * What is held for one target. A rating without text counts in `summary` but not in `total`, so
 * the two numbers may differ.
 */
export interface ReviewTargetState {
  summary: ReviewSummary;
  /** Those loaded so far. */
  items: Review[];
  /** Written reviews on the server. */
  total: number;
  /**
   * The order of `items`, kept for a later load that names none.
   */
  sort: ReviewSort;
  /** Milliseconds since the epoch. */
  fetchedAt: number;
  /** This server has no reviews. */
  unavailable: boolean;
}

export const EMPTY_SUMMARY: ReviewSummary = {
  average: 0,
  count: 0,
  histogram: { _1: 0, _2: 0, _3: 0, _4: 0, _5: 0 },
  mine: null,
};
/**
 * Stands in for each target without an entry. All of them share this one object, so it must not be
 * changed in place; in return useReviews hands out the same reference on every render.
 */
const EMPTY: ReviewTargetState = {
  summary: EMPTY_SUMMARY,
  items: [],
  total: 0,
  sort: 'helpful',
  fetchedAt: 0,
  unavailable: false,
};
/**
 * Both the size asked for and the divisor that finds the next page.
 */
export const PAGE_SIZE = 20;

type Targets = Record<string, ReviewTargetState>;

/** What everybody may see of it. */
const anonymous = ({ summary, items, ...state }: ReviewTargetState): ReviewTargetState => ({
  ...state,
  summary: { ...summary, mine: null },
  items: items.filter(({ mine }) => !mine).map((review) => ({ ...review, myVote: 0 })),
});

export const reviewsStore = createOwnedStore(
  'reviews',
  {
    targets: {} as Targets,
    /** The thing whose reviews are on their way. */
    loading: '',
  },
  {
    // Ratings and other people's reviews outlive a change of owner, without the own review, stars
    // and votes.
    withoutOwner: ({ targets }) => ({
      targets: Object.fromEntries(Object.entries(targets).map(([key, state]) => [key, anonymous(state)])),
      loading: '',
    }),
    running: ['loading'],
    namesGuests: true,
  },
);

export const reviewTarget = (kind: string, id: string) => `${kind}/${id}`;
const stateOf = (key: string) => reviewsStore.get('targets')[key] ?? EMPTY;
export const useReviews = (kind: string, id: string) => reviewsStore.use('targets')[reviewTarget(kind, id)] ?? EMPTY;
export const useReviewsLoading = (kind: string, id: string) => reviewsStore.use('loading') === reviewTarget(kind, id);

/** A change of the target as it stands now, whatever it was when the request began. */
function patch(key: string, change: (state: ReviewTargetState) => Partial<ReviewTargetState>) {
  // `change` names just the fields that differ. Both levels are copied rather than altered, and a
  // target without an entry starts from EMPTY.
  const state = stateOf(key);
  reviewsStore.set('targets', { ...reviewsStore.get('targets'), [key]: { ...state, ...change(state) } });
}

/**
 * Each part is encoded by itself, so a slash in an id adds no step to the path.
 */
const pathOf = (kind: string, id: string) => `/reviews/${pathPart(kind)}/${pathPart(id)}`;
/**
 * JSON.stringify leaves out undefined fields, so a review sent without `body` carries only its
 * stars.
 */
const send = <T>(method: string, path: string, body?: object) =>
  apiJson<T>(path, { method, body: body && JSON.stringify(body) });

interface LoadOptions {
  sort?: ReviewSort;
  /** The next page. */
  more?: boolean;
}

/**
 * The last load in line for each key. One that waits takes the place of the one it waits for.
 */
const running = new Map<string, { wish: string; done: Promise<void> }>();

/** Who asks for the same while a load runs joins it; who asks for something else comes next. */
export function loadReviews(kind: string, id: string, options: LoadOptions = {}): Promise<void> {
  const key = reviewTarget(kind, id);
  const wish = JSON.stringify(options);
  const current = running.get(key);
  // A call without options is content with whatever load is last in line, even one for another
  // order or the next page.
  if (current && (current.wish === wish || wish === '{}')) return current.done;
  // A failed load must not fail the one that waits for it.
  const before = current?.done.catch(() => {}) ?? Promise.resolve();
  // loadNow starts after its predecessor has ended, so it reads the order and the number of items
  // that one left behind.
  const load = { wish, done: before.then(() => loadNow(kind, id, options)) };
  running.set(key, load);
  // `done` is replaced by the promise that also clears the entry. The check spares a newer load
  // that has taken the place in the meantime.
  load.done = load.done.finally(() => {
    if (running.get(key) === load) running.delete(key);
  });
  return load.done;
}

async function loadNow(kind: string, id: string, { sort, more = false }: LoadOptions) {
  const key = reviewTarget(kind, id);
  // Taken before the first await, so that a reply meant for the previous owner can be told apart
  // and dropped.
  const isForOwner = rememberOwner();
  const start = stateOf(key);
  const order = sort ?? start.sort;
  // 20 held items ask for page 2. 39, after a duplicate was dropped, ask for page 2 again, and
  // what is already held is filtered out below.
  const page = more ? Math.floor(start.items.length / PAGE_SIZE) + 1 : 1;
  reviewsStore.set('loading', key);
  try {
    const reply = await apiJson<{ summary?: ReviewSummary; items: Review[]; total: number }>(
      `${pathOf(kind, id)}?page=${page}&pageSize=${PAGE_SIZE}&sort=${order}`,
    );
    if (!isForOwner()) return;
    // The list is read now, not when the request began, so votes cast meanwhile stay when a page
    // is added. Page 1 replaces the list.
    patch(key, ({ items }) => {
      const held = new Set(items.map((review) => review.id));
      return {
        summary: reply.summary ?? EMPTY_SUMMARY,
        items: page > 1 ? [...items, ...reply.items.filter((review) => !held.has(review.id))] : reply.items,
        total: reply.total,
        sort: order,
        fetchedAt: Date.now(),
        unavailable: false,
      };
    });
  } catch (error) {
    // Only these two statuses mean that the server has no reviews; the error still reaches the
    // caller, and the next load that succeeds clears the mark.
    if (error instanceof ApiError && [404, 405].includes(error.status)) patch(key, () => ({ unavailable: true }));
    throw error;
  } finally {
    // A load of another target may have set the field since; it is left alone then.
    if (reviewsStore.get('loading') === key) reviewsStore.set('loading', '');
  }
}

/** As the server will tell it, if it accepts the rating. */
function rated({ average, count, histogram, mine }: ReviewSummary, stars: number): ReviewSummary {
  // 0 means no rating so far.
  const old = mine?.stars ?? 0;
  const next = { ...histogram };
  if (old) next[histogramKey(old)] = Math.max(0, next[histogramKey(old)] - 1);
  next[histogramKey(stars)] += 1;
  const ratings = count + (old ? 0 : 1);
  // The total of stars is regained from average and count. An average of 3 from 2 ratings, with
  // the own one going from 2 to 4: (6 − 2 + 4) / 2 = 4. A first rating divides by a count already
  // raised by one, so never by 0.
  return {
    average: Math.round((100 * (average * count - old + stars)) / ratings) / 100,
    count: ratings,
    histogram: next,
    mine: { id: mine?.id ?? '', stars, body: mine?.body ?? null, updatedAt: new Date().toISOString() },
  };
}

const withOwnStars = (items: readonly Review[], stars: number) =>
  items.map((review) => (review.mine ? { ...review, stars } : review));

/** Shows at once, and is put back when the server refuses. */
export async function rateTarget(kind: string, id: string, stars: number): Promise<void> {
  const key = reviewTarget(kind, id);
  const isForOwner = rememberOwner();
  const before = stateOf(key).summary;
  const shown = rated(before, stars);
  patch(key, ({ items }) => ({ summary: shown, items: withOwnStars(items, stars) }));
  try {
    const { summary } = await send<{ summary: ReviewSummary }>('PUT', pathOf(kind, id), { stars });
    // The server's numbers replace the estimate.
    if (isForOwner()) patch(key, () => ({ summary }));
  } catch (error) {
    // A load or another rating may have changed the summary since; putting the old one back would
    // then wipe out newer numbers.
    const isStillShown = JSON.stringify(stateOf(key).summary) === JSON.stringify(shown);
    if (isForOwner() && isStillShown) {
      patch(key, ({ items }) => ({ summary: before, items: withOwnStars(items, before.mine?.stars ?? stars) }));
    }
    throw error;
  }
}

interface SubmitReply {
  summary: ReviewSummary;
  review: Pick<Review, 'id' | 'stars' | 'body' | 'updatedAt'>;
}

/** The rating with its text; an empty one takes the text away, none keeps it. */
export async function submitReview(kind: string, id: string, stars: number, body?: string): Promise<void> {
  // Unlike a rating, the text shows only once the server has accepted it.
  const isForOwner = rememberOwner();
  const { summary, review } = await send<SubmitReply>('PUT', pathOf(kind, id), { stars, body });
  if (!isForOwner()) return;
  patch(reviewTarget(kind, id), (state) => {
    // Read before the new summary takes over: it tells whether `total` already counts a text of
    // one's own.
    const had = Boolean(state.summary.mine?.body);
    const others = state.items.filter(({ mine }) => !mine);
    // A rating without text is no written review, so it leaves the list.
    if (!review.body) return { summary, items: others, total: Math.max(0, state.total - (had ? 1 : 0)) };
    const isHeld = others.length < state.items.length;
    // The reply brings only id, stars, text and time. The rest is filled in until a load brings
    // the real record.
    const own: Review = {
      userId: '',
      userName: 'You',
      userAvatar: null,
      helpful: 0,
      notHelpful: 0,
      myVote: 0,
      mine: true,
      createdAt: review.updatedAt,
      ...review,
    };
    // A review already in the list keeps its place and its votes; otherwise it goes to the front.
    return {
      summary,
      items: isHeld ? state.items.map((each) => (each.mine ? { ...each, ...review } : each)) : [own, ...others],
      total: state.total + (had ? 0 : 1),
    };
  });
}

export async function deleteMyReview(kind: string, id: string): Promise<void> {
  const isForOwner = rememberOwner();
  const { summary } = await send<{ summary: ReviewSummary }>('DELETE', pathOf(kind, id));
  if (!isForOwner()) return;
  // The total falls only if a text was counted; a deleted rating without one leaves it as it is.
  patch(reviewTarget(kind, id), (state) => ({
    summary,
    items: state.items.filter(({ mine }) => !mine),
    total: Math.max(0, state.total - (state.summary.mine?.body ? 1 : 0)),
  }));
}

type Votes = Pick<Review, 'helpful' | 'notHelpful' | 'myVote'>;

/** 1 helpful, −1 not helpful; the present vote again takes it back. Shows at once. */
export async function voteReview(kind: string, id: string, reviewId: string, value: 1 | -1): Promise<void> {
  const key = reviewTarget(kind, id);
  // A vote on a review that is not loaded does nothing and sends nothing.
  const before = stateOf(key).items.find((review) => review.id === reviewId);
  if (!before) return;
  const isForOwner = rememberOwner();
  // Serves the estimate, the server's reply and the way back alike. It touches only the three vote
  // fields, and nothing once the owner has changed.
  const put = ({ helpful, notHelpful, myVote }: Votes) => {
    if (!isForOwner()) return;
    patch(key, ({ items }) => ({
      items: items.map((review) => (review.id === reviewId ? { ...review, helpful, notHelpful, myVote } : review)),
    }));
  };
  const myVote = before.myVote === value ? 0 : value;
  // From helpful to not helpful: change(1) is 0 − 1 = −1 and change(−1) is 1 − 0 = 1. Taking a
  // helpful vote back gives −1 and 0.
  const change = (side: 1 | -1) => Number(myVote === side) - Number(before.myVote === side);
  put({ helpful: before.helpful + change(1), notHelpful: before.notHelpful + change(-1), myVote });
  try {
    // Sends the value that was pressed, not the vote that results from it.
    put(await send<Votes>('POST', `/reviews/${pathPart(reviewId)}/vote`, { value }));
  } catch (error) {
    put(before);
    throw error;
  }
}
