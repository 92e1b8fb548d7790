/*
 * Shows the user's own review as a card with edit and delete, or a text field to write one. The
 * saved text arrives through props while the draft, the edit mode and the busy flag are kept in
 * named Vyn state. Posting and deleting both go through one runner, which holds the busy flag and
 * reports the outcome as a toast. The review is sent together with the star rating given
 * elsewhere, so a rating has to exist before a post goes out.
 */
import { __iconData as editIcon } from 'lucide-react-native/icons/pencil';
import { __iconData as sendIcon } from 'lucide-react-native/icons/send';
import { __iconData as deleteIcon } from 'lucide-react-native/icons/trash';
import { View } from 'react-native';
import { Button, type ButtonProps } from '#/components/ui/Button';
import { Icon, type IconData } from '#/components/ui/Icon';
import { InputGroup, InputGroupTextarea } from '#/components/ui/InputGroup';
import { Text } from '#/components/ui/Text';
import { toast } from '#/components/ui/toast/toast';
import { useVynBoolState, useVynStringState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { deleteMyReview, submitReview } from './reviewsStore';
import { errText } from './reviewTexts';
import { Stars } from './Stars';

interface MyReviewProps {
  appId: string;
  /** 0 = not rated. */
  myStars: number;
  /** "" = nothing written. */
  myBody: string;
}

/** What the user has written, or the place to write it. */
export function MyReview({ appId, myStars, myBody }: MyReviewProps) {
  const styled = useStyled();
  const [draft, setDraft] = useVynStringState('chrome:ExtensionsPanel:reviewDraft', '');
  const [isEditing, setEditing] = useVynBoolState('chrome:ExtensionsPanel:reviewEditing', false);
  // True while a post or a delete is under way. It locks the text field and disables the Post and
  // Delete buttons, so a second request can't start from them.
  const [isBusy, setBusy] = useVynBoolState('chrome:ExtensionsPanel:reviewBusy', false);

  // Shared by Cancel and by a successful post: both drop the draft and leave edit mode.
  const writeNothing = () => {
    setDraft('');
    setEditing(false);
  };
  // Turns a failure into a toast instead of a rejection, which is why callers can drop the promise
  // with void. The finally block frees the controls after a failure too, so the user can try
  // again.
  const run = async (work: () => Promise<void>, done: string) => {
    setBusy(true);
    try {
      await work();
      toast(done);
    } catch (error) {
      toast(errText(error));
    } finally {
      setBusy(false);
    }
  };
  const post = () => {
    const text = draft.trim();
    if (!text || isBusy) return;
    // Comes after the empty check, so the hint appears only once there is something to post. Zero
    // stars means not rated.
    if (!myStars) return void toast('Tap the stars first — a review comes with a rating');
    // Clearing is part of the work and follows the await: if the submit is rejected it is skipped,
    // and the text stays in the field for another attempt.
    const send = async () => {
      await submitReview('extension', appId, myStars, text);
      writeNothing();
    };
    // The message is chosen before sending, from the body this render knows; any earlier text
    // makes it an update.
    void run(send, myBody ? 'Review updated' : 'Review posted');
  };

  // The card needs a saved text and no edit in progress. In every other case the composer below is
  // shown.
  if (myBody && !isEditing) {
    return (
      <View style={styled(styles.card)}>
        <View style={styled(styles.row)}>
          <Text style={styled(styles.title)}>Your review</Text>
          <CardButton
            icon={editIcon}
            accessibilityLabel="Edit your review"
            testID="ext-review-edit"
            onPress={() => {
              // Fills the field with the saved text, replacing whatever draft was left there,
              // before the composer takes the card's place.
              setDraft(myBody);
              setEditing(true);
            }}
          />
          <CardButton
            icon={deleteIcon}
            accessibilityLabel="Delete your review"
            testID="ext-review-delete"
            disabled={isBusy}
            onPress={() => void run(() => deleteMyReview('extension', appId), 'Review removed')}
          />
        </View>
        <Stars value={myStars} size={12} />
        <Text style={styled(styles.text)}>{myBody}</Text>
      </View>
    );
  }
  // One composer for both cases; Cancel and the 'Save' label appear only in edit mode. The limit
  // of 2000 characters applies to the raw draft, before post trims it.
  return (
    <View style={styled(styles.composer)}>
      <InputGroup size="sm">
        <InputGroupTextarea
          value={draft}
          onChangeText={setDraft}
          minHeight={64}
          maxLength={2000}
          editable={!isBusy}
          placeholder={myStars ? 'Write a review…' : 'Rate it above, then write a review…'}
          testID="ext-review-input"
        />
      </InputGroup>
      <View style={styled([styles.row, styles.end])}>
        {isEditing && (
          <Button variant="ghost" size="sm" accessibilityLabel="Cancel editing" onPress={writeNothing}>
            <Text>Cancel</Text>
          </Button>
        )}
        <Button
          size="sm"
          accessibilityLabel="Post review"
          testID="ext-review-post"
          disabled={!draft.trim() || isBusy}
          onPress={post}
        >
          <Icon as={sendIcon} size={14} />
          <Text>{isEditing ? 'Save' : 'Post'}</Text>
        </Button>
      </View>
    </View>
  );
}

/**
 * The fixed variant and size come after the spread, so they win over any that a caller passes in.
 */
function CardButton({ icon, ...button }: ButtonProps & { icon: IconData }) {
  return (
    <Button {...button} variant="ghost" size="icon-sm">
      <Icon as={icon} size={14} />
    </Button>
  );
}

const styles = StyleSheet.create({
  card: ({ theme, colors }) => ({
    gap: theme.spacing.sm,
    padding: theme.spacing.lg,
    backgroundColor: colors.hover,
    borderRadius: theme.borderRadius.md,
  }),
  composer: ({ theme }) => ({ gap: theme.spacing.md }),
  row: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.xs }),
  end: { justifyContent: 'flex-end' },
  // Takes up the free width, which pushes the edit and delete buttons to the right edge.
  title: ({ theme, colors }) => ({
    flex: 1,
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  text: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors.text }),
});
