/*
 * Shows the ratings and reviews of one extension: the average with its distribution, the user's
 * own rating and review, and the list of written reviews. Data comes from the review store through
 * hooks, and the actions here call the store and wait for it to change. A failed first load is
 * kept as a flag and shown in place with a retry button, while failures of later actions appear as
 * toasts. Whether the user may write is worked out once and passed down to the rating stars and
 * the vote buttons.
 */
import { useEffect } from 'react';
import { Pressable, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Spinner } from '#/components/ui/Spinner';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { toast } from '#/components/ui/toast/toast';
import { LABS_PAD, OptionTabs } from '#/components/views/SideBar/panelParts';
import { histogramKey, type ReviewSort } from '#/lib/reviews/records';
import { useVynBoolState } from '#/native-package';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet, useStyled } from '#/styling';
import { MyReview } from './MyReview';
import { ReviewRow } from './ReviewRow';
import { loadReviews, type ReviewTargetState, rateTarget, useReviews, useReviewsLoading } from './reviewsStore';
import { errText, formatCount } from './reviewTexts';
import { AMBER, STARS, Star, Stars } from './Stars';

/**
 * The values go to the store as the sort of the next load.
 */
const SORTS: { value: ReviewSort; label: string }[] = [
  { value: 'helpful', label: 'Most helpful' },
  { value: 'recent', label: 'Newest' },
];

/**
 * For sorting and paging, where the reviews already on screen stay and a toast is enough. The
 * first load sets a flag instead, since there may be nothing else to show.
 */
const tellFailure = (error: unknown) => void toast(errText(error));

/** What people think of an extension, and the user's own word on it. */
export function Reviews({ appId }: { appId: string }) {
  const styled = useStyled();
  const { user } = useAuth();
  // An anonymous session counts as not signed in. It hides the review composer, while rating and
  // voting stay visible and answer with a request to sign in.
  const canWrite = Boolean(user && !user.isAnonymous);
  const reviews = useReviews('extension', appId);
  const { summary, items, total, unavailable, sort } = reviews;
  const isLoading = useReviewsLoading('extension', appId);
  const [hasFailed, setFailed] = useVynBoolState('chrome:ExtensionsPanel:reviewsFailed', false);

  // Runs for each new app id and again from the retry button. The flag is cleared first, so the
  // failure message goes away while the new attempt is under way. It returns nothing, as an effect
  // without cleanup must.
  const load = () => {
    setFailed(false);
    loadReviews('extension', appId).catch(() => setFailed(true));
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each extension
  useEffect(load, [appId]);

  // Zero gives the bare word 'Reviews', and exactly one drops the plural s.
  const title = total === 0 ? 'Reviews' : `${formatCount(total)} review${total === 1 ? '' : 's'}`;
  // A server without ratings has its own message, so a failure is reported only when that one
  // isn't shown.
  const isLost = hasFailed && !unavailable;
  // The text for an empty list waits until loading is over and hasn't failed, because before that
  // an empty list proves nothing. 'Show more' depends on the total: with 20 of 45 reviews loaded
  // it is there, with all 45 it is gone. Picking the sort that is already active loads nothing.
  return (
    <View style={styled(styles.section)}>
      <View style={styled(styles.titleRow)}>
        <Text style={styled(settingsStyles.sectionTitle)}>Ratings and reviews</Text>
        {isLoading && <Spinner size={14} />}
      </View>
      <RatingCard reviews={reviews} />
      {unavailable && <Text variant="muted">Ratings aren't available on this server yet.</Text>}
      {isLost && (
        <View style={styled(styles.titleRow)}>
          <Text variant="muted" style={styles.grow}>
            Ratings and reviews couldn't be loaded.
          </Text>
          <Button variant="outline" size="sm" testID="ext-reviews-retry" onPress={load}>
            <Text>Try again</Text>
          </Button>
        </View>
      )}
      <RateRow appId={appId} mine={summary.mine?.stars ?? 0} canWrite={canWrite} />
      {canWrite && <MyReview appId={appId} myStars={summary.mine?.stars ?? 0} myBody={summary.mine?.body ?? ''} />}
      <View style={styled(styles.sortRow)}>
        <Text style={styled([settingsStyles.sectionTitle, styles.grow])}>{title}</Text>
        <View>
          <OptionTabs
            value={sort}
            options={SORTS}
            onChange={(next) => next !== sort && loadReviews('extension', appId, { sort: next }).catch(tellFailure)}
          />
        </View>
      </View>
      {items.map((review) => (
        <ReviewRow key={review.id} appId={appId} r={review} canVote={canWrite} />
      ))}
      {items.length === 0 && !isLoading && !isLost && (
        <Text variant="muted">No written reviews yet — be the first.</Text>
      )}
      {items.length < total && (
        <Button
          variant="ghost"
          size="sm"
          accessibilityLabel="Show more reviews"
          testID="ext-reviews-more"
          onPress={() => loadReviews('extension', appId, { more: true }).catch(tellFailure)}
        >
          <Text>Show more</Text>
        </Button>
      )}
    </View>
  );
}

/** The figure, and how many ratings stand behind it. */
export function ratingTexts({ summary, fetchedAt, unavailable }: ReviewTargetState) {
  // Everything else hangs on this: with a count of zero the average is not shown at all.
  const isRated = summary.count > 0;
  // Until the server has answered nobody knows.
  const none = fetchedAt || unavailable ? 'No ratings yet' : '\u00a0';
  // An average of 4.26 reads '4.3', and without ratings the score is a dash. The non-breaking
  // space used before the first answer keeps the height of the line, so the layout doesn't jump
  // when the text arrives.
  return {
    isRated,
    score: isRated ? summary.average.toFixed(1) : '–',
    count: isRated ? `${formatCount(summary.count)} ratings` : none,
  };
}

function RatingCard({ reviews }: { reviews: ReviewTargetState }) {
  const styled = useStyled();
  const { summary } = reviews;
  const { isRated, score, count } = ratingTexts(reviews);
  // The share is computed only when there are ratings, since dividing by a count of zero would
  // give NaN as a width. toReversed makes a copy, so five stars come on top while the shared STARS
  // array keeps its order for the others that use it.
  return (
    <View style={styled(styles.card)}>
      <View style={styled(styles.score)}>
        <Text style={styled(styles.figure)}>{score}</Text>
        <Stars value={isRated ? summary.average : 0} size={14} />
        <Text variant="muted" style={styled(styles.small)}>
          {count}
        </Text>
      </View>
      <View style={styled(styles.bars)}>
        {STARS.toReversed().map((n) => (
          <RatingBar key={n} n={n} share={isRated ? summary.histogram[histogramKey(n)] / summary.count : 0} />
        ))}
      </View>
    </View>
  );
}

/**
 * The share runs from 0 to 1 and becomes a whole percentage of the track: 3 of 8 ratings is 0.375
 * and gives 38%.
 */
function RatingBar({ n, share }: { n: number; share: number }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.bar)}>
      <Text style={styled(styles.digit)}>{n}</Text>
      <View style={styled(styles.track)}>
        <View style={[styles.fill, { width: `${Math.round(share * 100)}%` }]} />
      </View>
    </View>
  );
}

interface RateRowProps {
  appId: string;
  /** 0 = not rated. */
  mine: number;
  canWrite: boolean;
}

/**
 * The filled stars follow the rating passed in, so a tap shows only after the store has taken it
 * over. With a rating of 3, stars 1 to 3 are filled.
 */
function RateRow({ appId, mine, canWrite }: RateRowProps) {
  const styled = useStyled();
  const rate = (stars: number) => {
    // The sign-in check comes before the comparison, so a signed-out tap gets an answer whichever
    // star it hits. Tapping the current rating again sends nothing.
    if (!canWrite) toast('Sign in to rate this app');
    else if (stars !== mine) {
      rateTarget('extension', appId, stars).catch((error) => toast(`Rating not saved: ${errText(error)}`));
    }
  };
  // The star is drawn at 24 in a box of 32, and the hitSlop of 4 on each side brings the touch
  // area to 40.
  return (
    <View style={styled(styles.rate)}>
      <Text variant="muted">{mine ? 'Your rating' : canWrite ? 'Tap to rate' : 'Sign in to rate this app'}</Text>
      <View style={styled(styles.rateStars)}>
        {STARS.map((n) => (
          <Pressable
            key={n}
            role="button"
            accessibilityLabel={`Rate ${n} star${n === 1 ? '' : 's'}`}
            testID={`ext-rate-${n}`}
            hitSlop={4}
            onPress={() => rate(n)}
            style={styles.rateStar}
          >
            <Star filled={n <= mine} size={24} />
          </Pressable>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  section: ({ theme, colors }) => ({
    gap: theme.spacing.lg,
    paddingHorizontal: LABS_PAD,
    paddingVertical: theme.spacing.lg,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.border,
  }),
  titleRow: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  // Wraps, so the sort tabs move below the title when both don't fit on one line.
  sortRow: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md, flexWrap: 'wrap' }),
  grow: { flexGrow: 1, flexShrink: 1 },
  card: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.lg,
    padding: theme.spacing.lg,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.md,
  }),
  // The minimum width keeps the bars from shifting when the score is only a dash.
  score: ({ theme }) => ({ minWidth: 88, alignItems: 'center', gap: theme.spacing.xs }),
  figure: ({ theme, colors }) => ({
    fontSize: 36,
    lineHeight: 42,
    fontWeight: theme.fontWeight.bold,
    color: colors.text,
  }),
  small: ({ theme }) => ({ fontSize: theme.fontSize.meta }),
  bars: ({ theme }) => ({ flex: 1, gap: theme.spacing.xs }),
  bar: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  // A fixed width lets all five bars start at the same place, whatever the digit.
  digit: ({ theme, colors }) => ({ width: 8, fontSize: theme.fontSize.meta, color: colors['text-muted'] }),
  // Clips the fill, so a very short bar still follows the rounded end.
  track: ({ colors }) => ({
    flex: 1,
    height: 6,
    overflow: 'hidden',
    borderRadius: 3,
    backgroundColor: colors.muted,
  }),
  fill: { height: '100%', borderRadius: 3, backgroundColor: AMBER },
  rate: ({ theme }) => ({ alignItems: 'center', gap: theme.spacing.sm }),
  rateStars: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing.md }),
  rateStar: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center' },
});
