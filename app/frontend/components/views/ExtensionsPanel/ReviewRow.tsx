/*
 * Renders one written review with its author, age, stars and text, and lets other users vote on
 * whether it helped. The row holds no state: counts and the user's own vote are read from the
 * review record, and a press goes to the store. A changed vote therefore shows only when a new
 * record is passed in. The user's own review is marked as such and has no voting line.
 */
import { __iconData as downIcon } from 'lucide-react-native/icons/thumbs-down';
import { __iconData as upIcon } from 'lucide-react-native/icons/thumbs-up';
import { View } from 'react-native';
import { Avatar, AvatarFallback, AvatarImage, initialsFromName } from '#/components/ui/Avatar';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { toast } from '#/components/ui/toast/toast';
import type { Review } from '#/lib/reviews/records';
import { StyleSheet, useStyled } from '#/styling';
import { voteReview } from './reviewsStore';
import { errText, formatCount, timeAgo } from './reviewTexts';
import { Stars } from './Stars';

interface ReviewRowProps {
  appId: string;
  r: Review;
  /**
   * False doesn't hide the vote buttons; pressing one then asks the user to sign in.
   */
  canVote: boolean;
}

export function ReviewRow({ appId, r, canVote }: ReviewRowProps) {
  const styled = useStyled();
  // Sends the pressed value, 1 or -1, whether or not that vote is already set; the row doesn't
  // work out a toggle itself. A rejected request ends in a toast.
  const vote = (value: 1 | -1) => {
    if (!canVote) toast('Sign in to vote on reviews');
    else voteReview('extension', appId, r.id, value).catch((error) => toast(errText(error)));
  };
  // For the user's own review the name becomes 'You' and the avatar fallback takes the filled
  // tone. The voting line switches from a question to a count as soon as one person found the
  // review helpful.
  return (
    <View style={styled(styles.review)}>
      <View style={styled(styles.head)}>
        <Avatar size="sm">
          <AvatarFallback tone={r.mine ? 'filled' : 'wash'}>
            {initialsFromName(r.userName, r.userId || r.id)}
          </AvatarFallback>
          <AvatarImage src={r.userAvatar} alt={r.userName} />
        </Avatar>
        <View style={styles.copy}>
          <Text numberOfLines={1} style={styled(styles.name)}>
            {r.mine ? 'You' : r.userName}
          </Text>
          <Text style={styled(styles.meta)}>{timeAgo(r.updatedAt)}</Text>
        </View>
        <Stars value={r.stars} size={12} />
      </View>
      <Text style={styled(styles.text)}>{r.body}</Text>
      {!r.mine && (
        <View style={styled(styles.votes)}>
          <Text style={styled([styles.meta, styles.copy])}>
            {r.helpful > 0 ? `${formatCount(r.helpful)} found this helpful` : 'Was this helpful?'}
          </Text>
          <VoteButton label="Helpful" r={r} value={1} onVote={vote} />
          <VoteButton label="Not helpful" r={r} value={-1} onVote={vote} />
        </View>
      )}
    </View>
  );
}

interface VoteButtonProps {
  label: string;
  r: Review;
  /**
   * Decides everything that differs between the two buttons: 1 gives the thumbs-up, the helpful
   * count and the 'up' test id, -1 their opposites.
   */
  value: 1 | -1;
  onVote(value: 1 | -1): void;
}

function VoteButton({ label, r, value, onVote }: VoteButtonProps) {
  const styled = useStyled();
  // With myVote at 1 only the up button is marked; a myVote equal to neither value leaves both
  // unmarked.
  const isMine = r.myVote === value;
  // Resolved to a plain colour value because the icon takes it as a prop; the count beside it uses
  // the same one.
  const color = styled.prop(({ colors }) => colors[isMine ? 'active-foreground' : 'text-muted']);
  return (
    <Button
      variant="ghost"
      size="sm"
      accessibilityLabel={label}
      aria-pressed={isMine}
      testID={`ext-vote-${value === 1 ? 'up' : 'down'}-${r.id}`}
      onPress={() => onVote(value)}
      style={styled(isMine && styles.voted)}
    >
      <Icon as={value === 1 ? upIcon : downIcon} size={14} color={color} />
      <Text style={styled([styles.meta, { color }])}>{value === 1 ? r.helpful : r.notHelpful}</Text>
    </Button>
  );
}

/**
 * The copy entry serves twice: it stretches the name column and the helpful text, which moves the
 * stars and the vote buttons to the right.
 */
const styles = StyleSheet.create({
  // The line is on top, so each review is set off from whatever stands above it.
  review: ({ theme, colors }) => ({
    gap: theme.spacing.md,
    paddingTop: theme.spacing.lg,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.border,
  }),
  head: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  copy: { flex: 1 },
  name: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  meta: ({ theme, colors }) => ({ fontSize: theme.fontSize.meta, color: colors['text-muted'] }),
  text: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors.text }),
  votes: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.xs }),
  voted: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
});
